#include "platform/libraries/duc/fitting_calculation.h"

#include <gmock/gmock.h>

#include <cmath>
#include <limits>
#include <random>

#include "platform/records/part_types.h"

namespace {

using Point = AcGePoint3d;

MATCHER_P3(At, x, y, z, "") {
    *result_listener << "at (" << arg.x << ", " << arg.y << ", " << arg.z << ")";
    return arg.distanceTo(Point(x, y, z)) < 0.01;
}

SizeTriple duct(uint16_t diameter) {
    return {SizeShape::kRound, diameter, diameter};
}

/// A fitting with its neighbours, filled in as a connector does it.
struct Fitting {
    FittingCalculationRecord record;
    std::vector<RunEnds> ends;

    explicit Fitting(const Point& position, char type = PartType::kOpenEnd) {
        record.position = position;
        record.direction = AcGeVector3d::kZAxis;
        record.typeCode = type;
        record.reductionLength = -1;
        record.bendRd = -1;
    }

    Fitting& run(const Point& near, const Point& far, SizeTriple size, bool seated = false) {
        return add({true, record.count, seated, near, far, far}, (far - near).normal(), size);
    }

    Fitting& device(const Point& port, const AcGeVector3d& facing, SizeTriple size) {
        return add({false, record.count, false, port, port, port}, facing, size);
    }

    Fitting& add(const RunEnds& where, const AcGeVector3d& direction, SizeTriple size) {
        record.neighbours[record.count++] = {.kind = PartType::kSegment,
                                             .size = size,
                                             .direction = direction,
                                             .second = AcGeVector3d::kZAxis};
        ends.push_back(where);
        return *this;
    }

    Fitting& calculate() {
        duc_calculateFitting(record, ends);
        return *this;
    }

    Point position() const { return record.position; }

    /// Where the neighbour on this port is to end.
    Point end(int port) const {
        Point point = position() + record.ports[port].offset;
        for (const PortReduction& reduction : std::span(record.reductions, record.reductionCount)) {
            if (reduction.portIndex == port) {
                point += reduction.offset;
            }
        }
        return point;
    }
};

Fitting corner(const Point& away, SizeTriple size) {
    const Point at(1000, 0, 0);
    return Fitting(at).run(at, {0, 0, 0}, size).run(at, away, size);
}

Fitting tee(SizeTriple secondMain = duct(250)) {
    const Point at(500, 0, 0);
    return Fitting(at)
        .run(at, {0, 0, 0}, duct(250))
        .run(at, {1000, 0, 0}, secondMain)
        .run(at, {500, 1000, 0}, duct(200));
}

TEST(FittingCalculation, BendTakesItsRadiusFromBothRuns) {
    const Fitting bend = corner({1000, 1000, 0}, duct(250)).calculate();

    EXPECT_EQ(bend.record.typeCode, PartType::kBend);
    EXPECT_EQ(bend.record.direction.get(), AcGeVector3d::kZAxis);
    EXPECT_THAT(bend.end(0), At(750, 0, 0));
    EXPECT_THAT(bend.end(1), At(1000, 250, 0));
}

TEST(FittingCalculation, BendLegsFollowAngleRadiusShapeAndRoom) {
    constexpr SizeTriple kFlat{SizeShape::kRectangular, 600, 300};
    const struct {
        Point away;
        SizeTriple size;
        double bendRd;
        double leg;
    } cases[] = {
        {{2000, 1000, 0}, duct(200), 1.5, 124.26},
        {{2000, 0, 0}, duct(200), 1.0, 0},
        {{1000, 2000, 0}, kFlat, 1.0, 600},
        {{1000, 101, 0}, duct(250), 1.0, 100},
        {{0, 0, 0}, duct(250), 1.0, 0},
    };
    for (const auto& each : cases) {
        Fitting bend = corner(each.away, each.size);
        bend.record.bendRd = each.bendRd;
        bend.calculate();
        EXPECT_NEAR(bend.end(0).distanceTo(bend.position()), each.leg, 0.01);
        EXPECT_NEAR(bend.end(1).distanceTo(bend.position()), each.leg, 0.01);
    }
}

TEST(FittingCalculation, FlatDuctBendsUpOverItsHeight) {
    Fitting bend = corner({1000, 0, 2000}, {SizeShape::kRectangular, 600, 300});
    bend.record.neighbours[1].second = -AcGeVector3d::kXAxis;

    EXPECT_THAT(bend.calculate().end(0), At(700, 0, 0));
}

TEST(FittingCalculation, TeeClearsBranchAndMain) {
    const Fitting fitting = tee().calculate();

    EXPECT_EQ(fitting.record.typeCode, PartType::kTee);
    EXPECT_THAT(fitting.end(0), At(350, 0, 0));
    EXPECT_THAT(fitting.end(1), At(650, 0, 0));
    EXPECT_THAT(fitting.end(2), At(500, 175, 0));
    EXPECT_EQ(fitting.record.reductionCount, 0);
}

TEST(FittingCalculation, SmallerMainGetsAReductionBehindTheTee) {
    const Fitting fitting = tee(duct(160)).calculate();

    EXPECT_EQ(fitting.record.ports[1].size, duct(250));
    EXPECT_EQ(fitting.record.reductions[0].reducedSize, duct(160));
    EXPECT_THAT(fitting.end(1), At(740, 0, 0));
}

TEST(FittingCalculation, CollarTakesTheCodeOfItsShapes) {
    constexpr SizeTriple kFlat{SizeShape::kRectangular, 400, 200};
    const struct {
        SizeTriple main;
        SizeTriple branch;
        int16_t given;
        int16_t code;
    } cases[] = {{duct(250), duct(200), 913, 902},
                 {duct(250), kFlat, 902, 922},
                 {kFlat, duct(200), 902, 932},
                 {kFlat, kFlat, 902, 912},
                 {kFlat, kFlat, 914, 914}};
    for (const auto& each : cases) {
        Fitting collar({500, 0, 0});
        collar.run({500, 0, 0}, {0, 0, 0}, each.main).run({500, 0, 0}, {1000, 0, 0}, each.main);
        collar.run({500, 0, 0}, {500, 1000, 0}, each.branch);
        collar.record.subtype = each.given;

        EXPECT_EQ(collar.calculate().record.subtype, each.code);
    }
}

TEST(FittingCalculation, CollarLeavesTheMainWhole) {
    Fitting collar = tee();
    collar.record.subtype = 902;
    collar.calculate();

    EXPECT_THAT(collar.end(0), At(500, 0, 0));
    EXPECT_THAT(collar.end(1), At(500, 0, 0));
    EXPECT_THAT(collar.end(2), At(500, 175, 0));
}

TEST(FittingCalculation, SeatedCollarSlidesAlongItsCarrierToTheBranch) {
    const Fitting collar = Fitting({300, 0, 0}, PartType::kCollar)
                               .run({0, 0, 0}, {1000, 0, 0}, duct(250))
                               .run({700, 300, 0}, {700, 1000, 0}, duct(200))
                               .calculate();

    EXPECT_EQ(collar.record.typeCode, PartType::kCollar);
    EXPECT_THAT(collar.end(0), At(700, 0, 0));
    EXPECT_THAT(collar.end(1), At(700, 175, 0));
}

TEST(FittingCalculation, ThreeRunsAtEqualAnglesMakeAWye) {
    const Point at;
    const Fitting wye = Fitting(at)
                            .run(at, {1000, 0, 0}, duct(200))
                            .run(at, {-500, 866, 0}, duct(200))
                            .run(at, {-500, -866, 0}, duct(200))
                            .calculate();

    EXPECT_EQ(wye.record.typeCode, PartType::kWye);
}

TEST(FittingCalculation, TwoSizesInLineMakeAReduction) {
    const struct {
        uint16_t second;
        int16_t length;
        char type;
        double leg;
    } cases[] = {{200, -1, PartType::kReduction, 25},
                 {200, 120, PartType::kReduction, 60},
                 {250, 120, PartType::kBend, 0}};
    for (const auto& each : cases) {
        Fitting joint = corner({2000, 0, 0}, duct(250));
        joint.record.neighbours[1].size = duct(each.second);
        joint.record.reductionLength = each.length;
        joint.calculate();
        EXPECT_EQ(joint.record.typeCode, each.type);
        EXPECT_THAT(joint.end(0), At(1000 - each.leg, 0, 0));
        EXPECT_THAT(joint.end(1), At(1000 + each.leg, 0, 0));
    }
}

TEST(FittingCalculation, AxesThatMissMeetHalfWay) {
    const Fitting bend = Fitting({1000, 0, 0})
                             .run({1000, 0, 0}, {0, 0, 0}, duct(200))
                             .run({1000, 0, 10}, {1000, 2000, 10}, duct(200))
                             .calculate();

    EXPECT_THAT(bend.position(), At(1000, 0, 5));
    EXPECT_THAT(bend.end(0), At(800, 0, 4));
    EXPECT_THAT(bend.end(1), At(1000, 200, 5.5));
}

TEST(FittingCalculation, BendSlidesAlongTheSeatedRunToTheMovedOne) {
    const Fitting bend = Fitting({1500, 0, 0})
                             .run({1100, 0, 0}, {0, 0, 0}, duct(400), true)
                             .run({1700, 400, 0}, {1700, 1500, 0}, duct(400))
                             .calculate();

    EXPECT_THAT(bend.position(), At(1700, 0, 0));
}

TEST(FittingCalculation, EndPieceTakesItsRunAlongButALabelDoesNot) {
    const auto endOf = [](char type, double x) {
        return Fitting({x, 40, 0}, type).run({1000, 0, 0}, {0, 0, 0}, duct(100)).calculate().end(0);
    };
    EXPECT_THAT(endOf(PartType::kPlug, 1300), At(1300, 0, 0));
    EXPECT_THAT(endOf(PartType::kPlug, -200), At(1000, 0, 0));
    EXPECT_THAT(endOf(PartType::kLabel, 700), At(1000, 0, 0));
}

TEST(FittingCalculation, LockedFittingOnlyGetsReductions) {
    Fitting manifold = Fitting({0, 0, 0}, PartType::kManifold);
    manifold.run({100, 30, 0}, {900, 30, 0}, duct(100));
    manifold.ends[0].port = 3;
    manifold.record.typeLocked = 1;
    manifold.record.ports[0] = {{100, 0, 0}, {1, 0, 0}, 0, duct(200), 0, 3};
    manifold.calculate();

    EXPECT_THAT(manifold.position(), At(0, 0, 0));
    ASSERT_EQ(manifold.record.reductionCount, 1);
    EXPECT_EQ(manifold.record.reductions[0].portIndex, 3);
    EXPECT_EQ(manifold.record.reductions[0].offset.get(), AcGeVector3d(100, 0, 0));
}

TEST(FittingCalculation, LostNeighbourTakesNoPart) {
    Fitting fitting = tee();
    fitting.record.neighbours[0].clear();
    fitting.calculate();

    EXPECT_THAT(fitting.end(0), At(500, 0, 0));
    EXPECT_THAT(fitting.end(1), At(750, 0, 0));
}

TEST(FittingCalculation, AnswerThatIsNotFiniteChangesNothing) {
    Fitting bend = corner({1000, std::numeric_limits<double>::infinity(), 0}, duct(250));
    const FittingCalculationRecord before = bend.record;

    EXPECT_TRUE(std::ranges::equal(bytesOfRecord(bend.calculate().record), bytesOfRecord(before)));
}

TEST(FittingCalculation, AnyFittingInSpaceClosesInOnePass) {
    std::mt19937 random(7);
    const auto anyVector = [&] {
        std::normal_distribution<double> normal;
        return AcGeVector3d{normal(random), normal(random), normal(random)}.normal();
    };
    for (int round = 0; round < 500; ++round) {
        SCOPED_TRACE(round);
        Fitting fitting({0, 0, 0});
        for (int arm = 0; arm < 2 + round % 5; ++arm) {
            const AcGeVector3d way = anyVector();
            const Point near = Point() + way * 300 + anyVector() * 40;
            const SizeTriple size = duct(100 + 50 * (random() % 4));
            if (arm == 0 && round % 2 == 1) {
                fitting.device(near, -way, size);
            } else {
                fitting.run(near, near + way * 3000, size);
            }
        }
        fitting.calculate();
        const Fitting first = fitting;

        for (RunEnds& ends : fitting.ends) {
            const Point end = first.end(ends.port);
            const AcGeVector3d direction = first.record.ports[ends.port].direction;
            if (ends.isRun) {
                ASSERT_LT((ends.farEnd - end).angleTo(direction), 1e-6);
                ends.nearEnd = end;
            } else {
                ASSERT_LT(end.distanceTo(ends.nearEnd), 1e-6);
            }
            ends.seated = true;
        }
        fitting.calculate();
        for (const RunEnds& ends : fitting.ends) {
            ASSERT_LT(fitting.end(ends.port).distanceTo(first.end(ends.port)), 1e-7);
        }
    }
}

}  // namespace
