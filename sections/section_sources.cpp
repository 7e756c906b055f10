/*
 * Keeps the paths that sections and section parts store usable while the drawing is written for
 * another project. The constructor pairs each stored path with its file, `storeFor` writes the
 * files back as seen from the project open by then, and `settleSectionSources` undoes that unless
 * the drawing has taken the new name. The old paths wait between the two in an attachment of the
 * database.
 */
#include "sections/section_sources.h"

#include <map>
#include <utility>

#include "annotations/section/section.h"
#include "annotations/section/section_part.h"
#include "drawing/database_queries.h"
#include "drawing/drawing_paths.h"
#include "platform/host/database/open_object.h"
#include "platform/host/database/unasked_change.h"
#include "platform/libraries/util/file_names.h"
#include "project/xrefs.h"

namespace {

/// Also on a locked layer: the user sees no change.
template <class T>
AcDbObjectPointer<T> openForPath(AcDbObjectId id) {
    return AcDbObjectPointer<T>(id, AcDb::kForWrite, /*openErased=*/false,
                                /*openOnLockedLayer=*/true);
}

// Empty for an id that opens as neither type, which the constructor then skips.
ustr storedPathOf(AcDbObjectId id) {
    ustr path;
    AcDbHandle handle;
    if (const AcDbObjectPointer<ZIRNSection> section(id); section) {
        section->getParentInfo(path, handle);
    } else if (const AcDbObjectPointer<ZIRNSectionPart> part(id); part) {
        part->getSourceFile(path, handle);
    }
    return path;
}

void storePath(AcDbObjectId id, const ustr& path) {
    if (const auto section = openForPath<ZIRNSection>(id)) {
        section->setParentDrawing(path);
    } else if (const auto part = openForPath<ZIRNSectionPart>(id)) {
        part->setSourceFile(path);
    }
}

}  // namespace

/// What the drawing had before it was written under a name that it may not take.
struct SectionSources::Former : DatabaseAttachment {
    explicit Former(AcDbDatabase&) {}
    std::string fileName;
    std::vector<Source> sources;
};

SectionSources::SectionSources() {
    AcDbObjectIdArray ids;
    collectModelSpaceIds(ids, ZIRNSection::desc());
    collectModelSpaceIds(ids, ZIRNSectionPart::desc());
    std::map<ustr, ustr> files;  // Each look asks the disk.
    for (const AcDbObjectId id : ids) {
        const ustr stored = storedPathOf(id);
        if (stored.empty()) {
            continue;
        }
        // When three parts store one path, the first makes the entry and fills it, and the other
        // two reuse its file.
        const auto [known, isNew] = files.try_emplace(stored);
        if (isNew) {
            known->second = fileOfStoredPath(stored);
        }
        // The stored text is kept beside the file because it has to come back exactly as it was.
        sources_.push_back({id, stored, known->second});
    }
}

void SectionSources::storeFor(std::string_view fileName) const {
    Former& former = acdbWorkingDatabase()->attachment<Former>();
    former.fileName = fileName;
    former.sources = sources_;
    for (const Source& source : sources_) {
        storePath(source.id, toProjectRelativePath(source.file));
    }
}

void settleSectionSources() {
    AcDbDatabase* drawing = acdbWorkingDatabase();
    auto* former = drawing ? drawing->findAttachment<SectionSources::Former>() : nullptr;
    if (!former || former->sources.empty()) {
        return;
    }
    // Emptying the list makes this happen once: the end of a later command finds nothing and
    // leaves newer paths alone.
    const auto sources = std::exchange(former->sources, {});
    // The drawing now is that file, so the new paths stay.
    if (FileNamesAreSame(former->fileName, getDrawingFileName(drawing))) {
        return;
    }
    const UnaskedChange unasked(*drawing);
    for (const auto& source : sources) {
        storePath(source.id, source.stored);
    }
}
