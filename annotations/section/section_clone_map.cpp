/*
 * Pairs each cloned object with its source and uses the pairs to hand copied section parts over to
 * the copied section. The record is made from the host's id mapping, and the module keeps the
 * latest one in a shared pointer. The repair takes two passes, because a part can come before its
 * section in the map.
 */
#include "annotations/section/section_clone_map.h"

#include <unordered_map>

#include "annotations/section/section.h"
#include "annotations/section/section_part.h"
#include "platform/host/database/clone/id_mapping.h"
#include "platform/host/database/open_object.h"
#include "store/unload_step.h"

namespace {

std::shared_ptr<SectionCloneMap> latestCloneMap;

}  // namespace

SectionCloneMap::SectionCloneMap(const AcDbIdMapping& mapping) {
    for (const AcDbIdPair& pair : mapping) {
        cloneBySource_[pair.key()] = pair.value();
    }
}

void SectionCloneMap::fixSectionParts() const {
    std::unordered_map<AcDbObjectId, AcDbObjectId> copiedSections;
    for (const auto& [source, clone] : cloneBySource_) {
        if (const AcDbObjectPointer<ZIRNSection> section{clone}) {
            copiedSections.emplace(source, clone);
        }
    }
    if (copiedSections.empty()) {
        return;
    }
    for (const auto& [source, clone] : cloneBySource_) {
        const AcDbObjectPointer<ZIRNSectionPart> part(clone);
        // The lookup is by source id, so a part whose section was not copied finds nothing and is
        // left alone.
        const auto copied = part ? copiedSections.find(part->section()) : copiedSections.end();
        if (copied != copiedSections.end() && part->upgradeOpen() == Acad::eOk) {
            part->replaceSection(copied->first, copied->second);
        }
    }
}

std::shared_ptr<SectionCloneMap> beginSectionCloneMap(const AcDbIdMapping& mapping) {
    latestCloneMap = std::make_shared<SectionCloneMap>(mapping);
    return latestCloneMap;
}

// Ends only the module's own hold; a caller that still has the pointer keeps its record.
const UnloadStep dropAtUnload([] { latestCloneMap.reset(); });
