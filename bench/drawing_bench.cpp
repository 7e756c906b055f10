/*
 * Times two helpers of the drawing code: the conversion from floor coordinates, with and without a
 * floor origin, and ZIRNObjRefArray as a list without duplicates. Both measurements check their
 * results inside the timed code, so a fast but wrong answer ends the benchmark.
 */
#include <stdexcept>

#include "bench/promise.h"
#include "drawing/appending.h"
#include "drawing/coordinates/floor_frame.h"
#include "drawing/object_arrays.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/host_context.h"
#include "tests/support/posed_entity.h"

namespace {

constexpr int kConversions = 20'000;
constexpr double kFloorLevel = 3000;

double secondsToConvertAmong(int entities, bool withFloorOrigin) {
    const HostContext host;
    AcDbDatabase drawing;
    // Set before the first entity is posted: neither postToModelSpace nor fromFloorPoint is told
    // which drawing is meant.
    const WorkingDatabaseScope working(&drawing);
    for (int count = 0; count < entities; ++count) {
        postToModelSpace(new AcDbLine);
    }
    // Posted after the lines, so a search from the front would have to pass them all.
    if (withFloorOrigin) {
        const AcGePoint3d position(0, 0, kFloorLevel);
        postToModelSpace(new PosedEntity(EntityKind::kFloorOrigin, {0, position, position}));
    }
    return bestSeconds(10, [&] {
        for (int count = 0; count < kConversions; ++count) {
            if (fromFloorPoint({}).z != (withFloorOrigin ? kFloorLevel : 0)) {
                throw std::runtime_error("the conversion is wrong");
            }
        }
    });
}

double secondsToRecord(int objects) {
    return bestSeconds(20, [&] {
        // Starts empty in each call; otherwise the ids would already be there and nothing would be
        // appended.
        ZIRNObjRefArray recorded;
        for (int number = 1; number <= objects; ++number) {
            const AcDbObjectId id = AcDbObjectId::fromValue(number);
            // With a search from the front, 100,000 objects would need about 5 billion comparisons
            // and 10,000 about 50 million, a ratio of 100.
            if (!recorded.contains(id)) {
                recorded.append(id, {});
            }
        }
        if (recorded.count() != objects) {
            throw std::runtime_error("not all objects were recorded");
        }
    });
}

}  // namespace

BENCH_PROMISE(floor_conversion_with_origin_last, 2) {
    return secondsToConvertAmong(100'000, true) / secondsToConvertAmong(100, true);
}

// Without an origin a search cannot stop early, so finding none has to be as cheap as finding one.
BENCH_PROMISE(floor_conversion_without_origin, 2) {
    return secondsToConvertAmong(100'000, false) / secondsToConvertAmong(100, false);
}

BENCH_PROMISE(record_many_objects, 20) {
    return secondsToRecord(100'000) / secondsToRecord(10'000);
}
