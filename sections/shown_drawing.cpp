#include "sections/shown_drawing.h"

#include <algorithm>
#include <exception>
#include <map>
#include <optional>
#include <unordered_map>
#include <utility>
#include <vector>

#include "annotations/section/section.h"
#include "annotations/section/section_mark.h"
#include "annotations/section/section_part.h"
#include "drawing/database_queries.h"
#include "drawing/drawing_paths.h"
#include "drawing/text/text_conversion.h"
#include "gs/filters/line_filter.h"
#include "parts/part.h"
#include "platform/host/database/clone/id_mapping.h"
#include "platform/host/database/database.h"
#include "platform/host/database/open_object.h"
#include "platform/host/database/unasked_change.h"
#include "platform/libraries/util/file_names.h"
#include "project/xrefs.h"
#include "sections/section_volume.h"
#include "sections/volume_search.h"

namespace {

/// Whether any of these parts stands in a volume. On a sheet the same handles may be those of a
/// legend's parts.
bool holdsAny(AcDbDatabase& drawing, const SectionVolume& volume,
              const std::vector<AcDbHandle>& parts) {
    GS::LineFilter filter(volume.outline, volume.lowerLevel, volume.upperLevel, &drawing,
                          GS::FilterFlag::kParts, /*testVolume=*/true);
    return std::ranges::any_of(parts, [&](AcDbHandle handle) {
        const AcDbObjectPointer<ZIRNPart> part(drawing.idOfHandle(handle));
        return part && part->ownerId() == drawing.modelSpaceId() &&
               filter.reaches(part->objectId(), &drawing, AcGeMatrix3d::kIdentity);
    });
}

/// A save and a copy spare the search where a part that the section has shown is still there, be
/// its layer shown or not. An update must find what it can show now.
enum class Search { kAlways, kUnlessPartsAreKnown };

/// Answers for the sections of one drawing which drawings they show.
class ShownDrawings {
public:
    ShownDrawings(AcDbDatabase& drawing, Search search)
        : drawing_(drawing), file_(getDrawingFileName(&drawing)), search_(search) {}

    /// The stored paths of others, the last first; none for the drawing itself.
    std::vector<ustr> of(const ZIRNSection& section);
    /// Whether a stored path means the drawing itself.
    bool isItself(const ustr& stored);
    /// Whether a drawing has the section's mark and, in its volume, something of what is wanted.
    bool isShowable(AcDbDatabase& model, const ZIRNSection& section, Wanted wanted);

private:
    struct Content {
        std::vector<AcDbHandle> parts;  ///< Of the product, in the drawing that it shows.
        bool hasPartsOfReferences = false;
    };

    std::uint32_t flagsOfContent(const ZIRNSection& section);
    const Content& contentOf(const ZIRNSection& section);

    AcDbDatabase& drawing_;
    ustr file_;
    Search search_;
    std::map<ustr, bool> areItself_;  ///< By stored path: each look asks the disk.
    std::optional<std::unordered_map<AcDbObjectId, Content>> contents_;
    std::map<std::pair<AcDbDatabase*, std::uint32_t>, VolumeSearch> searches_;  ///< With flags.
};

std::vector<ustr> ShownDrawings::of(const ZIRNSection& section) {
    ustr parent;
    AcDbHandle mark;
    section.getParentInfo(parent, mark);
    const std::optional<ustr> origin = section.origin();
    std::vector<ustr> others;
    if (!isItself(parent)) {
        others.push_back(parent);
    }
    if (origin && *origin != parent && !isItself(*origin)) {
        others.push_back(*origin);
    }
    const bool showsItself =
        others.empty() || (origin && isShowable(drawing_, section, Wanted::kWhatItShows));
    return showsItself ? std::vector<ustr>() : others;
}

bool ShownDrawings::isItself(const ustr& stored) {
    const auto [known, isNew] = areItself_.try_emplace(stored);
    if (isNew) {
        known->second = stored.empty() || FileNamesAreSame(fileOfStoredPath(stored), file_);
    }
    return known->second;
}

bool ShownDrawings::isShowable(AcDbDatabase& model, const ZIRNSection& section, Wanted wanted) {
    ustr parent;
    AcDbHandle mark;
    section.getParentInfo(parent, mark);
    const AcDbObjectId markId = model.idOfHandle(mark);
    if (!AcDbObjectPointer<ZIRNSectionMark>(markId)) {
        return false;
    }
    const std::optional<SectionVolume> volume = volumeOfMark(markId);
    if (!volume) {
        return true;  // The update tells of the mark.
    }
    const std::uint32_t flags = wanted == Wanted::kAnythingChosen
                                    ? filterFlagsOf(section.getOptions())
                                    : flagsOfContent(section);
    try {
        return (search_ == Search::kUnlessPartsAreKnown &&
                holdsAny(model, *volume, contentOf(section).parts)) ||
               searches_.try_emplace({&model, flags}, model, flags).first->second.finds(*volume);
    } catch (const std::exception&) {
        return true;  // The update tells that a part cannot be drawn. A save goes on.
    }
}

/// Parts of the drawing itself, else those of references, else all that the options choose.
std::uint32_t ShownDrawings::flagsOfContent(const ZIRNSection& section) {
    using namespace GS::FilterFlag;
    const std::uint32_t chosen = filterFlagsOf(section.getOptions());
    const Content& content = contentOf(section);
    if (!(chosen & kParts)) {
        return chosen;
    }
    if (!content.parts.empty()) {
        return kParts;
    }
    const std::uint32_t partsOfReferences = kParts | (chosen & kExternalReferences);
    return content.hasPartsOfReferences ? partsOfReferences : chosen;
}

const ShownDrawings::Content& ShownDrawings::contentOf(const ZIRNSection& section) {
    if (!contents_) {
        contents_.emplace();
        AcDbObjectIdArray ids;
        collectModelSpaceIds(ids, ZIRNSectionPart::desc(), false, false, &drawing_);
        for (const AcDbObjectId id : ids) {
            const AcDbObjectPointer<ZIRNSectionPart> part(id);
            if (!part || !part->fromTav()) {
                continue;
            }
            ustr file;
            AcDbHandle source;
            part->getSourceFile(file, source);
            Content& content = (*contents_)[part->section()];
            if (file.empty()) {
                content.parts.push_back(source);
            } else {
                content.hasPartsOfReferences = true;
            }
        }
    }
    return (*contents_)[section.objectId()];
}

bool isSameFile(const ustr& stored, const ustr& otherStored) {
    return stored == otherStored ||
           FileNamesAreSame(fileOfStoredPath(stored), fileOfStoredPath(otherStored));
}

/// What a section remembers.
struct LastShown {
    ustr parent;
    std::optional<ustr> origin;

    bool operator==(const LastShown&) const = default;

    static LastShown of(const ZIRNSection& section) {
        LastShown last{{}, section.origin()};
        AcDbHandle mark;
        section.getParentInfo(last.parent, mark);
        return last;
    }
    /// Nothing for what is no live section.
    static std::optional<LastShown> of(AcDbObjectId id) {
        const AcDbObjectPointer<ZIRNSection> section(id);
        return section ? std::optional(of(*section)) : std::nullopt;
    }
    void storeIn(ZIRNSection& section) const {
        section.setParentDrawing(parent);
        section.setOrigin(origin);
    }
    /// Also on a locked layer: what the user sees stays as it is.
    void storeIn(AcDbObjectId id) const {
        if (of(id) == *this) {
            return;  // To open it for write would have it drawn anew.
        }
        if (const AcDbObjectPointer<ZIRNSection> section{id, AcDb::kForWrite, /*openErased=*/false,
                                                         /*openOnLockedLayer=*/true}) {
            storeIn(*section);
        }
    }

    LastShown afterShowing(const ustr& drawing) const {
        return {drawing, isSameFile(parent, drawing) ? origin : parent};
    }
    bool has(const ustr& drawing) const {
        return isSameFile(parent, drawing) || (origin && isSameFile(*origin, drawing));
    }
};

/// As the last save under another name has left them, by section.
struct NotedAtSave : DatabaseAttachment {
    explicit NotedAtSave(AcDbDatabase&) {}
    std::unordered_map<AcDbObjectId, LastShown> sections;
};

}  // namespace

std::vector<ustr> shownDrawings(const ZIRNSection& section) {
    return ShownDrawings(*section.database(), Search::kAlways).of(section);
}

bool isShowable(AcDbDatabase& model, const ZIRNSection& section, Wanted wanted) {
    return ShownDrawings(*section.database(), Search::kAlways).isShowable(model, section, wanted);
}

void noteShownDrawing(ZIRNSection& section, const AcDbDatabase& shown) {
    LastShown::of(section).afterShowing(storedPathOf(getDrawingFileName(&shown))).storeIn(section);
}

void noteShownDrawings(std::string_view fileName) {
    AcDbDatabase& drawing = *acdbWorkingDatabase();
    const ustr file = getDrawingFileName(&drawing);
    // An automatic save goes once the drawing has another name.
    const ustr itself =
        storedPathOf(isAutomaticSave(wideToAstr(file)) ? narrowToUstr(fileName) : file);
    const bool isOtherFile = !FileNamesAreSame(fileName, file);
    ShownDrawings drawings(drawing, Search::kUnlessPartsAreKnown);
    AcDbObjectIdArray ids;
    collectModelSpaceIds(ids, ZIRNSection::desc());
    const UnaskedChange unasked(drawing);
    for (const AcDbObjectId id : ids) {
        AcDbObjectPointer<ZIRNSection> section(id);
        LastShown last = LastShown::of(*section);
        if (drawings.isItself(last.parent)) {
            last.parent = itself;
            // Older releases have noted no origin.
            const bool hasOther = last.origin && !drawings.isItself(*last.origin);
            last.origin = hasOther ? last.origin : itself;
        }
        if (isOtherFile) {
            const std::vector<ustr> others = drawings.of(*section);
            last = last.afterShowing(others.empty() ? itself : others.front());
        }
        section.close();
        last.storeIn(id);
        if (isOtherFile) {
            drawing.attachment<NotedAtSave>().sections[id] = last;
        }
    }
}

void noteShownDrawingsAgain() {
    const auto* noted = acdbWorkingDatabase()->findAttachment<NotedAtSave>();
    if (!noted) {
        return;
    }
    for (const auto& [id, last] : noted->sections) {
        const std::optional<LastShown> now = LastShown::of(id);
        // Since that save, the section may have shown this drawing too, but no third one.
        if (now && (!now->has(last.parent) || (last.origin && !now->origin))) {
            last.storeIn(id);
        }
    }
}

void nameDrawingsOfCopies(const AcDbIdMapping& mapping) {
    AcDbDatabase* source = nullptr;
    AcDbDatabase* destination = nullptr;
    if (mapping.origDb(source) != Acad::eOk || mapping.destDb(destination) != Acad::eOk ||
        source == destination) {
        return;
    }
    ShownDrawings drawings(*source, Search::kUnlessPartsAreKnown);
    for (const AcDbIdPair& pair : mapping) {
        AcDbObjectPointer<ZIRNSection> original(pair.key());
        if (!original || !pair.isCloned()) {
            continue;
        }
        const std::vector<ustr> others = drawings.of(*original);
        original.close();
        const ustr shown =
            others.empty() ? storedPathOf(getDrawingFileName(source)) : others.front();
        LastShown{shown, std::nullopt}.storeIn(pair.value());
    }
}
