// Whatever runs of a main and its branches are moved twice, and then back at once: all lies as
// before.

#include "tests/editing/move/move_fixture.h"
#include "tests/editing/random/chance.h"

namespace {

constexpr int kUsualSeeds = 20;
constexpr int kLargestOffset = 400;
constexpr double kPlay = 0.01;

class RandomMains : public MoveFixture, public testing::WithParamInterface<int> {
protected:
    // The + 1 makes the range symmetric: 801 possible draws, shifted down by 400, run from -400 to
    // 400.
    int offset() { return chance_.below(2 * kLargestOffset + 1) - kLargestOffset; }

    Chance chance_{GetParam()};
};

TEST_P(RandomMains, LieAsBeforeWhenAllIsMovedBack) {
    const AcDbObjectId main = network::run({0, 0, 0}, {8000, 0, 0});
    // Half the seeds or so lean the first branch, which then ends at x = 7000 instead of 5000.
    const double slant = chance_.oneIn(2) ? 2000 : 0;
    network::tee(main, {5000, 0, 0}, {5000 + slant, 2000, 0}, network::spiro(160));
    network::tee(main, {3000, 0, 0}, {3000, 2000, 0}, network::spiro(160));
    Ids moved;
    // An empty pick would leave nothing to move, so it is redrawn; as the loop ends at the first
    // non-empty pass, no run is listed twice.
    while (moved.empty()) {
        std::ranges::copy_if(network::runs(), std::back_inserter(moved),
                             [this](AcDbObjectId) { return chance_.oneIn(2); });
    }
    const auto poses = [&] {
        std::vector<EntityPose> poses;
        std::ranges::transform(network::runs(), std::back_inserter(poses),
                               [](AcDbObjectId id) { return openForRead<ZIRNPart>(id)->pose(); });
        return poses;
    };
    const std::vector<EntityPose> before = poses();

    AcGeVector3d sum;
    // Offsets (100, -50) and (20, 30) sum to (120, -20), so the third move goes by (-120, 20).
    for (const bool isBack : {false, false, true}) {
        const AcGeVector3d way = isBack ? -sum : AcGeVector3d(offset(), offset(), 0);
        // Whole offsets, at most 800 when summed, fit the six digits of %g exactly.
        move(moved, formatText("%g,%g", way.x, way.y));
        sum += way;
        EXPECT_EQ(warn_count(), 0);
        EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
    }

    const std::vector<EntityPose> after = poses();
    // Poses are paired by index, so network::runs() must keep its order and count across the
    // moves.
    for (std::size_t index = 0; index < before.size(); ++index) {
        EXPECT_LT(after[index].firstPoint.distanceTo(before[index].firstPoint), kPlay);
        EXPECT_LT(after[index].secondPoint.distanceTo(before[index].secondPoint), kPlay);
    }
}

INSTANTIATE_TEST_SUITE_P(Seeds, RandomMains, testing::Range(0, seedCount(kUsualSeeds)));

}  // namespace
