#pragma once

#include <functional>

#include "platform/host/editor/command_stack.h"
#include "platform/host/editor/selection.h"
#include "project/floor_origin.h"
#include "tests/editing/move/move_fixture.h"

/// The floor lies at 1000, and the view is a plan in which the pick radius is 50.
class PickFixture : public MoveFixture {
protected:
    /// At 2500, `a` leads to a tee at (2000, 0), `b` to a bend at (4000, 0) and `c` to (4000,
    /// 2000); `d` from the tee to a terminal at (2000, -2400). `x`, of another system, crosses `a`
    /// at 3000.
    struct Floor {
        network::Route main = network::route({{0, 0, 2500}, {4000, 0, 2500}, {4000, 2000, 2500}});
        network::Tee split =
            network::tee(main.runs[0], {2000, 0, 2500}, {2000, -2000, 2500}, network::spiro(160));
        AcDbObjectId a = split.before;
        AcDbObjectId tee = split.fitting;
        AcDbObjectId b = split.after;
        AcDbObjectId bend = main.joints[0];
        AcDbObjectId c = main.runs[1];
        AcDbObjectId d = split.branch;
        AcDbObjectId terminal = network::terminalOn(d, {2000, -2000, 2500});
        AcDbObjectId endOfA = openEnd(a, {0, 0, 2500});
        AcDbObjectId endOfC = openEnd(c, {4000, 2000, 2500});
        AcDbObjectId x = network::run({1000, -1000, 3000}, {1000, 1000, 3000},
                                      network::rectangular(400, 200).inSystem(2));
        AcDbObjectId startOfX = openEnd(x, {1000, -1000, 3000});
        AcDbObjectId endOfX = openEnd(x, {1000, 1000, 3000});

        Ids supply() const { return {a, tee, b, bend, c, d, terminal, endOfA, endOfC}; }
    };

    /// A riser from the origin to a bend at 2500, and a duct from there to x = 3000.
    struct Upright {
        network::Route route = network::route({{0, 0, 0}, {0, 0, 2500}, {3000, 0, 2500}});
        AcDbObjectId riser = route.runs[0];
        AcDbObjectId bend = route.joints[0];
        AcDbObjectId duct = route.runs[1];
        AcDbObjectId foot = openEnd(riser, {0, 0, 0});
        AcDbObjectId end = openEnd(duct, {3000, 0, 2500});
    };

    PickFixture() {
        ZIRNFloorOrigo::removeFromModelSpace();
        connect(kDrawing, {0, 0, 1000});
        run(kPlan);
        acedRegCmds()->addCommand("Test", "TRY", "TRY", ACRX_CMD_MODAL, [] { (*tried)(); });
    }

    static constexpr char kPlan[] = "VIEW Top ZOOM Center 0,0 4000";

    static AcDbObjectId openEnd(AcDbObjectId duct, const AcGePoint3d& at) {
        return network::cap(duct, at, PartType::kOpenEnd);
    }

    /// Runs `body` as a command whose prompts get these answers.
    static std::string inCommand(const std::string& answers, const std::function<void()>& body) {
        tried = &body;
        return run("TRY " + answers);
    }

    static Ids highlighted() {
        Ids ids = modelSpaceEntities();
        std::erase_if(ids, [](auto id) { return !openForRead<AcDbEntity>(id)->isHighlighted(); });
        return ids;
    }

    void TearDown() override {
        EXPECT_THAT(highlighted(), IsEmpty());
        EXPECT_EQ(acedSSGetKwordCallbackPtr(), nullptr);
    }

    /// The body of the command TRY.
    static inline const std::function<void()>* tried = nullptr;
};
