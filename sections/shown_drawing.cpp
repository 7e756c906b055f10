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
#include "platform/host/database/xref/xref.h"
#include "platform/host/editor/documents.h"
#include "platform/libraries/util/file_names.h"
#include "project/xrefs.h"
#include "sections/section_volume.h"

namespace {

/// How thoroughly a drawing is searched for what its sections show. To search the volumes of
/// hundreds of sections among thousands of parts takes half a minute, so a save and a copy first
/// look for the parts that a section has shown. An update must find what it can show now.
enum class Search { kWholeVolume, kKnownPartsFirst };

/// Answers for the sections of one drawing which drawings they show.
class ShownDrawings {
public:
    ShownDrawings(AcDbDatabase& drawing, Search search)
        : drawing_(drawing), file_(getDrawingFileName(&drawing)), search_(search) {}

    /// The stored path; empty for the drawing itself.
    ustr of(const ZIRNSection& section);
    /// Whether a stored path means the drawing itself.
    bool isItself(const ustr& stored);

private:
    struct Content {
        std::vector<AcDbHandle> parts;  ///< Of the product, in the drawing that it shows.
        bool hasPartsOfReferences = false;
    };

    bool hasWhatItShows(const ZIRNSection& section, AcDbHandle mark);
    bool finds(const SectionVolume& volume, std::uint32_t filterFlags,
               const std::vector<AcDbHandle>& knownParts);
    const Content& contentOf(const ZIRNSection& section);

    AcDbDatabase& drawing_;
    ustr file_;
    Search search_;
    std::map<ustr, bool> areItself_;  ///< By stored path: each look asks the disk.
    std::optional<std::unordered_map<AcDbObjectId, Content>> contents_;
};

ustr ShownDrawings::of(const ZIRNSection& section) {
    ustr other;
    AcDbHandle mark;
    section.getParentInfo(other, mark);
    const std::optional<ustr> origin = section.origin();
    if (isItself(other)) {
        other = origin.value_or(ustr());
    }
    const bool showsItself = isItself(other) || (origin && hasWhatItShows(section, mark));
    return showsItself ? ustr() : other;
}

bool ShownDrawings::isItself(const ustr& stored) {
    const auto [known, isNew] = areItself_.try_emplace(stored);
    if (isNew) {
        known->second = stored.empty() || FileNamesAreSame(fileOfStoredPath(stored), file_);
    }
    return known->second;
}

bool ShownDrawings::hasWhatItShows(const ZIRNSection& section, AcDbHandle mark) {
    const AcDbObjectId markId = drawing_.idOfHandle(mark);
    if (!AcDbObjectPointer<ZIRNSectionMark>(markId)) {
        return false;
    }
    const std::optional<SectionVolume> volume = volumeOfMark(markId);
    if (!volume) {
        return true;  // The update tells of the mark.
    }
    using namespace GS::FilterFlag;
    const Content& content = contentOf(section);
    if (!content.parts.empty()) {
        return finds(*volume, kParts, content.parts);
    }
    return finds(*volume,
                 content.hasPartsOfReferences ? kParts | kExternalReferences
                                              : filterFlagsOf(section.getOptions()),
                 {});
}

bool ShownDrawings::finds(const SectionVolume& volume, std::uint32_t filterFlags,
                          const std::vector<AcDbHandle>& knownParts) {
    if ((filterFlags & GS::FilterFlag::kExternalReferences) &&
        !acDocManager()->document(&drawing_)) {
        resolveXrefs(drawing_);  // INSERT reads a file without its references.
    }
    GS::LineFilter filter(volume.outline, volume.lowerLevel, volume.upperLevel, &drawing_,
                          filterFlags, /*testVolume=*/true);
    const auto isThere = [&](AcDbHandle part) {
        const AcDbObjectId id = drawing_.idOfHandle(part);
        return AcDbObjectPointer<ZIRNPart>(id) && filter.reaches(id);
    };
    try {
        return (search_ == Search::kKnownPartsFirst && std::ranges::any_of(knownParts, isThere)) ||
               filter.findsAny();
    } catch (const std::exception&) {
        return true;  // The update tells that a part cannot be drawn. A save goes on.
    }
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

ustr shownDrawing(const ZIRNSection& section) {
    return ShownDrawings(*section.database(), Search::kWholeVolume).of(section);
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
    ShownDrawings drawings(drawing, Search::kKnownPartsFirst);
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
            const ustr other = drawings.of(*section);
            last = last.afterShowing(other.empty() ? itself : other);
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
    ShownDrawings drawings(*source, Search::kKnownPartsFirst);
    for (const AcDbIdPair& pair : mapping) {
        AcDbObjectPointer<ZIRNSection> original(pair.key());
        if (!original || !pair.isCloned()) {
            continue;
        }
        const ustr other = drawings.of(*original);
        original.close();
        LastShown{other.empty() ? storedPathOf(getDrawingFileName(source)) : other, std::nullopt}
            .storeIn(pair.value());
    }
}
