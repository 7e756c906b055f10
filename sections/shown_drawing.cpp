#include "sections/shown_drawing.h"

#include <algorithm>
#include <optional>
#include <unordered_set>

#include "annotations/section/section.h"
#include "annotations/section/section_mark.h"
#include "annotations/section/section_part.h"
#include "drawing/database_queries.h"
#include "drawing/text/text_conversion.h"
#include "drawing/user/command_environment.h"
#include "platform/host/database/clone/id_mapping.h"
#include "platform/host/database/database.h"
#include "platform/host/database/open_object.h"
#include "platform/host/editor/documents.h"
#include "platform/libraries/util/file_names.h"
#include "project/xrefs.h"
#include "sections/files_with_marks.h"
#include "store/transaction.h"

namespace {

struct Parent {
    ustr drawing;  ///< Its stored path.
    AcDbHandle mark;
};

Parent parentOf(const ZIRNSection& section) {
    Parent parent;
    section.getParentInfo(parent.drawing, parent.mark);
    return parent;
}

bool hasMark(const AcDbDatabase& drawing, AcDbHandle mark) {
    return static_cast<bool>(AcDbObjectPointer<ZIRNSectionMark>(drawing.idOfHandle(mark)));
}

/// As against one that has come from another drawing without its mark. A mark of this drawing may
/// have the same handle as that, since floors are often made of one another.
bool belongsToItsDrawing(const ZIRNSection& section) {
    if (const std::optional<ustr> origin = section.origin()) {
        return !origin->empty();
    }
    // Older releases have noted no origin.
    const ustr parent = parentOf(section).drawing;
    AcDbDatabase& drawing = *section.database();
    const ustr file = fileOfStoredPath(parent, &drawing);
    return parent.empty() || FileNamesAreSame(file, getDrawingFileName(&drawing)) ||
           std::ranges::any_of(filesWithMarksOf(drawing), [&](const FileWithMarks& known) {
               return FileNamesAreSame(file, known.file);
           });
}

/// Null when it is gone, or stands in another drawing.
AcDbObjectId ownMarkOf(const ZIRNSection& section) {
    const AcDbObjectId id = section.database()->idOfHandle(parentOf(section).mark);
    const AcDbObjectPointer<ZIRNSectionMark> mark(id);
    // What lies in a block has marks only there.
    return mark && mark->ownerId() == section.ownerId() && belongsToItsDrawing(section)
               ? id
               : AcDbObjectId();
}

/// Where a mark may be that is gone from the section's own drawing, the first place first.
std::vector<ustr> filesThatMayHaveMarkOf(const ZIRNSection& section) {
    const auto [parent, mark] = parentOf(section);
    AcDbDatabase& drawing = *section.database();
    if (!belongsToItsDrawing(section)) {
        return {fileOfStoredPath(parent, &drawing)};
    }
    std::vector<ustr> files;
    for (const FileWithMarks& known : filesWithMarksOf(drawing)) {
        if (std::ranges::count(known.marks, mark)) {
            files.push_back(known.file);
        }
    }
    // By the names alone: to ask the disk for all that a drawing has had would take too long.
    const auto isListed = [&](const ustr& file) {
        return std::ranges::any_of(
            files, [&](const ustr& listed) { return qm_wcsicmp(listed, file) == 0; });
    };
    // Older releases have stored no list.
    for (const ustr& stored : {parent, section.origin().value_or(ustr())}) {
        const ustr file = fileOfStoredPath(stored, &drawing);
        if (!stored.empty() && !isListed(file) &&
            !FileNamesAreSame(file, getDrawingFileName(&drawing))) {
            files.push_back(file);
        }
    }
    return files;
}

std::vector<AcDbIdPair> copiedSections(const AcDbIdMapping& mapping) {
    std::vector<AcDbIdPair> sections;
    for (const AcDbIdPair& pair : mapping) {
        if (pair.isCloned() && AcDbObjectPointer<ZIRNSection>(pair.key())) {
            sections.push_back(pair);
        }
    }
    return sections;
}

/// What is shown by the parts of sections that were copied with their marks: its copies, or nothing
/// where it was left behind in another drawing. There its handle names something else.
void followCopiedSources(const AcDbIdMapping& mapping,
                         const std::unordered_set<AcDbObjectId>& sections) {
    for (const AcDbIdPair& pair : mapping) {
        const AcDbObjectPointer<ZIRNSectionPart> original(pair.key());
        if (!original || !pair.isCloned() || !sections.contains(original->section())) {
            continue;
        }
        ustr reference;
        AcDbHandle source;
        original->getSourceFile(reference, source);
        const AcDbObjectId copy = mapping.valueOf(original->database()->idOfHandle(source));
        const auto part = openCopy<ZIRNSectionPart>(pair.value());
        if (part && reference.empty() &&
            (!copy.isNull() || part->database() != original->database())) {
            part->setSource(copy.handle());
        }
    }
}

}  // namespace

ShownDrawings::ShownDrawings() = default;

ShownDrawings::~ShownDrawings() = default;

AcDbDatabase* ShownDrawings::of(const ZIRNSection& section) {
    return ownMarkOf(section).isNull()
               ? firstWithMark(filesThatMayHaveMarkOf(section), parentOf(section).mark)
               : section.database();
}

AcDbDatabase* ShownDrawings::withoutOwnMark(const ZIRNSection& section) {
    if (ownMarkOf(section).isNull()) {
        return nullptr;
    }
    std::vector<ustr> files = filesThatMayHaveMarkOf(section);
    std::erase_if(files, [own = getDrawingFileName(section.database())](const ustr& file) {
        return FileNamesAreSame(file, own);
    });
    return firstWithMark(files, parentOf(section).mark);
}

ustr ShownDrawings::fileOf(const ZIRNSection& section) {
    if (!ownMarkOf(section).isNull()) {
        return getDrawingFileName(section.database());
    }
    const std::vector<ustr> files = filesThatMayHaveMarkOf(section);
    const AcDbDatabase* shown =
        files.size() > 1 ? firstWithMark(files, parentOf(section).mark) : nullptr;
    return shown || files.empty() ? getDrawingFileName(shown) : files.front();
}

/// One that cannot be read may have the mark, so it ends the search.
AcDbDatabase* ShownDrawings::firstWithMark(const std::vector<ustr>& files, AcDbHandle mark) {
    for (const ustr& file : files) {
        const AcApDocument* document = acDocManager()->documentOfFile(wideToAstr(file));
        if (document && hasMark(*document->database(), mark)) {
            return document->database();
        }
        // Whoever has a drawing open keeps its file from others, and so do we.
        AcDbDatabase* saved = read(file, document ? AcDb::kDenyNone : AcDb::kDenyWrite);
        if (!saved || hasMark(*saved, mark)) {
            return saved;
        }
    }
    return nullptr;
}

AcDbDatabase* ShownDrawings::read(const ustr& file, int shareMode) {
    const auto [known, isNew] = read_.try_emplace(file);
    if (isNew) {
        auto database = std::make_unique<AcDbDatabase>(/*buildDefaultDrawing=*/false);
        if (database->readDwgFile(wideToAstr(file), shareMode) == Acad::eOk) {
            known->second = std::move(database);
        }
    }
    return known->second.get();
}

void noteShownDrawing(ZIRNSection& section, const AcDbDatabase& shown) {
    const ustr drawing = storedPathOf(getDrawingFileName(&shown));
    // The user may have let it show a mark of this drawing, whatever it has shown until now.
    if (&shown == section.database() && section.origin().value_or(ustr()).empty()) {
        section.setOrigin(drawing);
    }
    section.setParentDrawing(drawing);
}

void followCopiedMarks(const AcDbIdMapping& mapping) {
    AcDbDatabase* source = nullptr;
    AcDbDatabase* destination = nullptr;
    if (mapping.origDb(source) != Acad::eOk || mapping.destDb(destination) != Acad::eOk) {
        return;
    }
    const std::vector<AcDbIdPair> sections = copiedSections(mapping);
    if (sections.empty()) {
        return;  // Where the project is away, the way home asks the disk.
    }
    const ustr home = storedPathOf(getDrawingFileName(destination), destination);
    std::unordered_set<AcDbObjectId> withTheirMarks;
    ShownDrawings drawings;
    for (const AcDbIdPair& pair : sections) {
        const AcDbObjectPointer<ZIRNSection> original(pair.key());
        const auto copy = openCopy<ZIRNSection>(pair.value());
        if (!copy) {
            continue;
        }
        if (const AcDbObjectId mark = mapping.valueOf(ownMarkOf(*original)); !mark.isNull()) {
            withTheirMarks.insert(pair.key());
            copy->setMark(mark.handle());
            // The clipboard has no name, nor has a file that WBLOCK is about to write.
            copy->setParentDrawing(home);
            copy->setOrigin(home.empty() ? std::nullopt : std::optional(home));
        } else if (source != destination) {
            const ustr file = drawings.fileOf(*original);
            // What is on the clipboard may go to another job. What WBLOCK writes moves with its
            // own.
            const bool isOnClipboard = home.empty() && runningCommandName() != "WBLOCK";
            const ustr shown = isOnClipboard ? file : storedPathOf(file, destination);
            copy->setParentDrawing(shown);
            copy->setOrigin(qm_wcsicmp(shown, home) == 0 ? home : ustr());
        }
    }
    if (!withTheirMarks.empty()) {
        followCopiedSources(mapping, withTheirMarks);
    }
}
