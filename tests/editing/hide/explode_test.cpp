/*
 * Checks how parts are turned into block references by the scripted command ZIRNEXPS and by
 * ZIRNEXP, which asks and takes a selection. The tests compare the drawn lines of the references
 * with those of the original parts, and look at what stays behind: locked parts, accessories,
 * parts that fail, and the network around an exploded duct. After each test the flag that marks a
 * running explode command must be down again, also when the command was cancelled or a part threw.
 */
#include "gs/explode/explode.h"

#include "drawing/appending.h"
#include "drawing/database_queries.h"
#include "drawing/drawing_state.h"
#include "platform/host/database/entities/block_reference.h"
#include "tests/editing/hide/hide_fixture.h"
#include "tests/support/product/network_devices.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;

namespace {

class Explode : public HideFixture {
protected:
    static Ids references() {
        AcDbObjectIdArray ids;
        collectModelSpaceIds(ids, AcDbBlockReference::desc());
        return ids;
    }
    static Ids parts() { return network::partsOfClass(ZIRNPathwayObject::desc()); }

    void labelLowerDuct() {
        run("ZIRNADDDIM" + selection(lower) + "300,0,2000 300,600,2000 \"{DD}\" 175 0 0 1 0 0 0");
    }

    void TearDown() override { EXPECT_FALSE(isExplodeCommandRunning()); }
};

// Three runs with two open ends each and one label make ten references, so the lower duct is
// number 0 and the pipe number 6. Answering yes twice also puts the picture at height 0.
TEST_F(Explode, ScriptKeepsThePictureWithHiddenLinesAndLabels) {
    crossing();
    labelLowerDuct();
    run("ZIRNHID A");
    const Ids before = modelSpaceEntities();

    run("ZIRNEXPS yes Y");

    ASSERT_THAT(references(), SizeIs(10));
    EXPECT_THAT(parts(), IsEmpty());
    // They stand in the order of their originals, each run before its two open ends.
    for (const double y : {-125, 0, 125}) {
        EXPECT_EQ(linesOn(atY(y), drawn(references()[0])), kLowerHidden) << y;
    }
    EXPECT_EQ(linesOn(atX(500), drawn(references()[6])), kPipeHidden);
    DrawList pieces;
    for (const AcDbObjectId id : references()) {
        std::ranges::copy(drawn(id), std::back_inserter(pieces));
    }
    EXPECT_THAT(textsOf(pieces), ElementsAre("Ø250"));
    for (const DrawnPrimitive& piece : pieces) {
        const std::string layer = acdbSymbolName(piece.traits.layer);
        EXPECT_EQ(piece.points.back().z, 0) << piece;
        EXPECT_EQ(layer.ends_with("-Hidden"), isDashed(piece)) << piece;
        EXPECT_THAT(layer, Not(HasSubstr("GARBAGE")));
        // The pipe lies at x = 500 and its dashes stay near there. Dashes beyond 700 belong to the
        // lower duct, which is covered from 800 to 1200.
        if (isDashed(piece) && piece.points.back().x > 700) {
            EXPECT_EQ(layer, "ZIRN_DUCTWORK_DUCTS-Hidden");
        }
    }

    // A single undo must bring back the parts, their hidden lines and a sound network.
    run("U");
    EXPECT_EQ(Ids(modelSpaceEntities()), before);
    EXPECT_EQ(linesOn(atY(125), drawn(lower)), kLowerHidden);
    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
}

// The ducts are frozen and still exploded, while the pipe on the locked layer stays a part.
// Answering no twice keeps the height of 2000.
TEST_F(Explode, ScriptTakesFrozenPartsAndLeavesAccessoriesAndWhatIsLocked) {
    crossing();
    const AcDbObjectId accessory = network::accessory(lower, {300, 0, 2000});
    run("LAYER Freeze ZIRN_DUCTWORK_DUCTS \"\"\nLAYER New Locked \"\"");
    run("CHPROP" + selection(pipe) + "LAyer Locked \"\"\nLAYER LOck Locked \"\"");

    run("ZIRNEXPS no No");

    EXPECT_THAT(references(), SizeIs(9));
    EXPECT_THAT(parts(), ElementsAre(pipe));
    EXPECT_FALSE(accessory.isErased());
    // The references are drawn on the layer of their originals, so it must be thawed before their
    // lines can be read.
    run("LAYER Thaw ZIRN_DUCTWORK_DUCTS \"\"");
    EXPECT_EQ(linesOn(atY(125), drawn(references().front())), kLowerWhole);
    EXPECT_EQ(drawn(references().front()).front().points.front().z, 2000);
}

TEST_F(Explode, WithoutAClearAnswerNothingChanges) {
    crossing();

    EXPECT_THAT(run("ZIRNEXPS \"\""), HasSubstr("Unidentified answer, command cancelled"));
    EXPECT_THAT(run("ZIRNEXPS y maybe"), HasSubstr("Unidentified answer, command cancelled"));
    // Cancelling at the second question, declining in the dialog and cancelling the selection all
    // end without a change. So do both commands on a layout.
    run("ZIRNEXPS y ^C\nZIRNEXP\nanswer no\nZIRNEXP\nanswer yes\n^C");
    run("LAYOUT Set Layout1\nZIRNEXP\nZIRNEXPS");

    EXPECT_THAT(references(), IsEmpty());
    EXPECT_THAT(parts(), SizeIs(9));
}

// With one leg of the corner gone, the bend becomes an open end at the corner point 2000,0, and
// the other leg is lengthened back to that point.
TEST_F(Explode, NetworkIsRepairedBehindASelectedDuct) {
    const network::Route route = corner();

    run("ZIRNEXP\nanswer yes\n" + selection(route.runs[0]));

    ASSERT_THAT(references(), SizeIs(1));
    EXPECT_THAT(drawn(references()[0]), SizeIs(5));
    EXPECT_TRUE(route.runs[0].isErased());
    EXPECT_EQ(network::typeOf(route.joints[0]), PartType::kOpenEnd);
    EXPECT_THAT(openForRead<ZIRNPart>(route.joints[0])->position(), IsAt(2000, 0, 2000));
    EXPECT_THAT(route.runs[1], RunsBetween({2000, 0, 2000}, {2000, 2000, 2000}));
    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
}

TEST_F(Explode, OptionsOfTheSelectionFlatten) {
    crossing();

    // The upper duct lies at 2500, so a height of 0 can only come from the option.
    run("ZIRNEXP\nanswer yes\nO\nfield setZToZero = 1\nbutton OK\n" + selection(upper));

    ASSERT_THAT(references(), SizeIs(1));
    for (const DrawnPrimitive& piece : drawn(references()[0])) {
        EXPECT_EQ(piece.points.front().z, 0);
    }
}

// Throws only while the explode command runs, so the part can be added to the drawing and shown
// normally before that.
class RunThatThrows : public ZIRNPathwaySegment {
    void buildBodyModel(gm_model&, const ModelView&, const za2optionstype&) const override {
        if (isExplodeCommandRunning()) {
            throw std::runtime_error("damaged");
        }
    }
};

TEST_F(Explode, PartWhoseDrawingThrowsStays) {
    AcDbObjectId damaged;
    ASSERT_EQ(appendToModelSpaceAndClose(new RunThatThrows, damaged), Acad::eOk);
    const network::Route route = corner();

    // The first handle has no closing empty answer, so both parts end up in one selection. The
    // failure of one must not stop the other.
    run("ZIRNEXP\nanswer yes\nHandle " + damaged.handle().ascii() + selection(route.runs[0]));

    EXPECT_FALSE(damaged.isErased());
    EXPECT_TRUE(route.runs[0].isErased());
    EXPECT_THAT(references(), SizeIs(1));
    EXPECT_EQ(network::typeOf(route.joints[0]), PartType::kOpenEnd);
}

}  // namespace
