#include "sections/section_sources.h"

#include <map>

#include "annotations/section/section.h"
#include "annotations/section/section_part.h"
#include "drawing/database_queries.h"
#include "drawing/drawing_paths.h"
#include "platform/host/database/open_object.h"

namespace {

/// Also on a locked layer: the user sees no change.
template <class T>
AcDbObjectPointer<T> openForPath(AcDbObjectId id) {
    return AcDbObjectPointer<T>(id, AcDb::kForWrite, /*openErased=*/false,
                                /*openOnLockedLayer=*/true);
}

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

}  // namespace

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
        const auto [known, isNew] = files.try_emplace(stored);
        if (isNew) {
            known->second = fromProjectRelativePath(stored);
        }
        sources_.push_back({id, known->second});
    }
}

void SectionSources::storeAgain() const {
    for (const auto& [id, file] : sources_) {
        if (const auto section = openForPath<ZIRNSection>(id)) {
            section->setParentDrawing(toProjectRelativePath(file));
        } else if (const auto part = openForPath<ZIRNSectionPart>(id)) {
            part->setSourceFile(toProjectRelativePath(file));
        }
    }
}
