/*
 * Times how ZIRNCollect walks a chain of connected parts, once as a network and once as a path
 * between its ends. The chain is built directly in a database, without the product fixture.
 * secondsToCollect takes the walk as a callable, so both promises share the chain and the check of
 * the result, and tenTimesAsLong turns two such times into a ratio.
 */
#include <stdexcept>

#include "bench/promise.h"
#include "pathway/connector/connector.h"
#include "pathway/segment/segment.h"
#include "pathway/walks/collect.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/open_object.h"
#include "platform/host/host_context.h"

namespace {

constexpr int kCalls = 5;

/// Runs and fittings by turns.
AcDbObjectIdArray fillWithChain(AcDbDatabase& drawing, int count) {
    const AcDbObjectPointer<AcDbBlockTableRecord> space(drawing.modelSpaceId(), AcDb::kForWrite);
    AcDbObjectIdArray ids;
    AcDbObjectPointer<ZIRNPathwayObject> previous;
    for (int index = 0; index < count; ++index) {
        AcDbObjectPointer<ZIRNPathwayObject> part;
        index % 2 ? part.acquire(new ZIRNPathwayConnector) : part.acquire(new ZIRNPathwaySegment);
        // Comes before the connections, because a part has no object id until it is in the
        // database.
        space->appendAcDbEntity(part.get());
        // The first part has no predecessor. Each later link is entered on both of its parts, so
        // it can be followed from either end.
        if (previous) {
            previous->addConnection(part->objectId());
            part->addConnection(previous->objectId());
        }
        ids.append(part->objectId());
        // The part is kept for one more pass, which still has to add its second connection.
        previous = std::move(part);
    }
    return ids;
}

template <class Collect>
double secondsToCollect(int parts, Collect collect) {
    const HostContext host;
    for (AcRxClass* descriptor : {ZIRNPart::desc(), ZIRNPathwayObject::desc(),
                                  ZIRNPathwaySegment::desc(), ZIRNPathwayConnector::desc()}) {
        // The classes are registered before the first part is made, and after the host context
        // exists.
        acrxRegisterClass(descriptor);
    }
    AcDbDatabase drawing;
    const AcDbObjectIdArray chain = fillWithChain(drawing, parts);

    const auto walk = [&] {
        // A new collector for each call, so that none starts with parts collected by the call
        // before.
        const auto collector = ZIRNCollect::createBranch(chain[0], chain[parts - 1]);
        collect(*collector, chain[0]);
        AcDbObjectIdArray ids;
        // The count shows that the walk went through the whole chain and did not stop early.
        if (!collector->result(ids) || ids.length() != parts) {
            throw std::runtime_error("The chain was not collected");
        }
    };
    return bestSeconds(kCalls, walk, emptyCaches);
}

template <class Collect>
double tenTimesAsLong(Collect collect) {
    // 80,000 parts against 8,000: a walk that searched its result for each part would take about
    // 100 times as long, not 10.
    return secondsToCollect(80'000, collect) / secondsToCollect(8'000, collect);
}

}  // namespace

BENCH_PROMISE(collect_a_network_ten_times_as_long, 15) {
    return tenTimesAsLong(
        [](ZIRNCollect& collector, AcDbObjectId first) { collector.collectNetwork(first); });
}

// The path needs no starting part here, since createBranch was given both ends of the chain.
BENCH_PROMISE(collect_a_path_ten_times_as_long, 15) {
    return tenTimesAsLong([](ZIRNCollect& collector, AcDbObjectId) { collector.collectPath(); });
}
