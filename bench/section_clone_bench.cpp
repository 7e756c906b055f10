/*
 * Times how long SectionCloneMap takes to point copied section parts at the copied sections, for
 * 200 sections against 20. Originals and copies are made by hand in one drawing and paired in an
 * id mapping, from which the clone map is built once. Linear work gives a quotient near 10.
 */
#include <stdexcept>

#include "annotations/section/section.h"
#include "annotations/section/section_clone_map.h"
#include "annotations/section/section_part.h"
#include "bench/promise.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/clone/id_mapping.h"
#include "platform/host/database/database.h"
#include "platform/host/database/open_object.h"
#include "platform/host/host_context.h"

namespace {

constexpr int kCalls = 9;
constexpr int kPartsPerSection = 100;

template <class Entity>
AcDbObjectId add(AcDbDatabase& drawing) {
    // The entity gets its object id from being appended, so the id is read last.
    const AcDbObjectPointer<AcDbBlockTableRecord> space(drawing.modelSpaceId(), AcDb::kForWrite);
    const auto entity = acdbNewObject<Entity>();
    space->appendAcDbEntity(entity.get());
    return entity->objectId();
}

double secondsToFixCopiesOf(int sections) {
    const HostContext host;
    AcDbDatabase drawing;
    AcDbIdMapping mapping;
    std::vector<std::pair<AcDbObjectId, AcDbObjectId>> clonesWithOldSection;
    for (int count = 0; count < sections; ++count) {
        const AcDbObjectId section = add<ZIRNSection>(drawing);
        mapping.assign({section, add<ZIRNSection>(drawing), true});
        for (int part = 0; part < kPartsPerSection; ++part) {
            const AcDbObjectId clone = add<ZIRNSectionPart>(drawing);
            mapping.assign({add<ZIRNSectionPart>(drawing), clone, true});
            clonesWithOldSection.emplace_back(clone, section);
        }
    }
    const SectionCloneMap record(mapping);
    // A fix leaves the copies with their new sections, so they have to be set back before the next
    // timed call, or it would find nothing to change.
    const auto pointAtOldSections = [&] {
        for (const auto& [clone, section] : clonesWithOldSection) {
            AcDbObjectPointer<ZIRNSectionPart>(clone, AcDb::kForWrite)->setSection(section);
        }
    };
    const double seconds = bestSeconds(
        kCalls, [&] { record.fixSectionParts(); }, pointAtOldSections);

    // Checked outside the timing: a fix that did nothing would otherwise pass as a fast one.
    const auto& [clone, section] = clonesWithOldSection.back();
    if (AcDbObjectPointer<ZIRNSectionPart>(clone)->section() != mapping.valueOf(section)) {
        throw std::runtime_error("A copied part names the old section");
    }
    return seconds;
}

}  // namespace

BENCH_PROMISE(fix_copied_section_parts, 12) {
    return secondsToFixCopiesOf(200) / secondsToFixCopiesOf(20);
}
