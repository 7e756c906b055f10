/*
 * Compares the time of 2000 clicks among a million lines with that among 10,000; the ratio may be
 * 3 at most. The lines stand in a square grid, and each click at the start of a line has to answer
 * that line's id.
 */
#include <stdexcept>
#include <vector>

#include "bench/promise.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/graphics/picking.h"
#include "platform/host/host_context.h"

namespace {

constexpr double kSpacing = 100;
constexpr int kPicks = 2000;

// Counts along x first: index 250 with a side of 100 is column 50 of row 2, at 5000,200.
AcGePoint3d placeOf(int index, int side) {
    return {index % side * kSpacing, index / side * kSpacing, 0};
}

/// Clicks all over a square field of `side` × `side` lines.
double secondsToPickInField(int side) {
    const HostContext host;
    AcDbDatabase drawing;
    std::vector<AcDbObjectId> ids(side * side);
    {
        // The block closes model space, which is open for writing, before the first pick.
        const AcDbObjectPointer<AcDbBlockTableRecord> space(drawing.modelSpaceId(),
                                                            AcDb::kForWrite);
        for (int index = 0; index < side * side; ++index) {
            const AcGePoint3d start = placeOf(index, side);
            space->appendAcDbEntity(
                ids[index], acdbNewObject<AcDbLine>(start, start + AcGeVector3d(60, 40, 0)).get());
        }
    }
    const GraphicsView plan;
    // Not timed, so that anything the first pick has to set up stays out of the figure.
    pickEntity(drawing, plan, {});

    constexpr int kStride = 7919;  // A prime: each round clicks on other lines, far apart.
    int index = 0;
    return bestSeconds(10, [&] {
        for (int pick = 0; pick < kPicks; ++pick) {
            index = (index + kStride) % (side * side);
            if (pickEntity(drawing, plan, placeOf(index, side)) != ids[index]) {
                throw std::runtime_error("A click missed its line");
            }
        }
    });
}

}  // namespace

BENCH_PROMISE(pick_among_a_million, 3) {
    return secondsToPickInField(1000) / secondsToPickInField(100);
}
