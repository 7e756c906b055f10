// A piece of a main that is moved aside twice, and then back at once, lies as before, and so does
// all that has followed it. Branches may also be moved along their main.

#include "tests/editing/move/move_fixture.h"
#include "tests/editing/random/chance.h"

namespace {

constexpr int kUsualSeeds = 20;
constexpr int kLargestOffset = 400;
constexpr double kPlay = 0.01;

class RandomMains : public MoveFixture, public testing::WithParamInterface<int> {
protected:
    int offset() { return chance_.below(2 * kLargestOffset + 1) - kLargestOffset; }

    Chance chance_{GetParam()};
};

TEST_P(RandomMains, LieAsBeforeWhenAllIsMovedBack) {
    using namespace network;
    const Tee far =
        tee(network::run({0, 0, 0}, {8000, 0, 0}), {5000, 0, 0}, {5000, 3000, 0}, spiro(160));
    const Tee near = tee(far.before, {3000, 0, 0}, {3000, 3000, 0}, spiro(160));
    const Ids pieces{near.before, near.after, far.after};
    const Ids branches{near.branch, far.branch};
    const bool isBranch = chance_.oneIn(2);
    const Ids moved = !isBranch          ? Ids{chance_.oneOf(pieces)}
                      : chance_.oneIn(2) ? Ids{chance_.oneOf(branches)}
                                         : branches;
    const auto poses = [&] {
        std::vector<EntityPose> poses;
        std::ranges::transform(network::runs(), std::back_inserter(poses),
                               [](AcDbObjectId id) { return openForRead<ZIRNPart>(id)->pose(); });
        return poses;
    };
    const std::vector<EntityPose> before = poses();

    AcGeVector3d sum;
    for (const bool isBack : {false, false, true}) {
        const AcGeVector3d way = isBack ? -sum : AcGeVector3d(isBranch ? offset() : 0, offset(), 0);
        move(moved, formatText("%g,%g", way.x, way.y));
        sum += way;
        EXPECT_EQ(warn_count(), 0);
        EXPECT_THAT(workingDrawing(), IsSoundNetwork());
    }

    const std::vector<EntityPose> after = poses();
    for (std::size_t index = 0; index < before.size(); ++index) {
        EXPECT_LT(after[index].firstPoint.distanceTo(before[index].firstPoint), kPlay);
        EXPECT_LT(after[index].secondPoint.distanceTo(before[index].secondPoint), kPlay);
    }
}

INSTANTIATE_TEST_SUITE_P(Seeds, RandomMains, testing::Range(0, seedCount(kUsualSeeds)));

}  // namespace
