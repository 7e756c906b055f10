/*
 * Checks what a part draws for different regeneration types, views and layer states, and when
 * ready lines are used in place of a newly built body. The fixture places one part at the start of
 * a test; the test then changes the part, its layer or the view, and drawn() records what comes
 * out. Ready lines come from two places, the outline cached in the part and the hidden-line model
 * stored in the project. The part's bodiesBuilt list shows whether a body was built on the way.
 */
#include "gs/hide/hide_model_store.h"
#include "parts/part_pick.h"
#include "platform/libraries/qgeom/building.h"
#include "platform/libraries/qgeom/views.h"
#include "project/project.h"
#include "project/viewports/viewport_options.h"
#include "tests/parts/part_fixture.h"
#include "tests/support/draw_list.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

namespace {

const AcGePoint3d kOrigin;
const AcGePoint3d kAlongX(70, 0, 0);
const AcGeVector3d kDown(0, 0, -1);

class PartDrawing : public PartFixture {
protected:
    DrawList drawn(RegenType regenType = RegenType::kDisplay, bool plotting = false) const {
        DrawOptions options;
        options.regenType = regenType;
        options.plotting = plotting;
        return recordEntity(id, view, options);
    }

    // Runs along X, whereas the axis of an empty part is drawn along kDown, so a match on this
    // line proves that the stored model was drawn and not the axis.
    static GeometryModel line() {
        GeometryModel model;
        gm_addLine(model, LineKind::kOutline, kOrigin, kAlongX);
        return model;
    }

    /// As the hide command does, for the plan in the current viewport.
    void storeHiddenLines(const gm_model& model) const {
        refreshTiledViewportList();
        ZIRNProject::ofDatabase()->hideModelStore().storeModel(
            read(id).get(), getCurrentViewportRecord(false, true), kDown, model, {});
    }

    // Initialised after the PartFixture base has been constructed, which is what lets place() run
    // in a member initialiser.
    const AcDbObjectId id = place();
    GraphicsView view;
};

TEST_F(PartDrawing, DisplayIsDrawnForEachViewportAndShadingOnceAsASolid) {
    std::vector<GraphicsView> views(2);
    views[1].number = 3;
    const auto bodiesBuilt = [&](RegenType regenType) {
        DrawOptions options;
        options.regenType = regenType;
        regenerateViews(drawing(), views, options);
        // Taking the list and leaving it empty keeps the bodies of the display pass out of the
        // count for the shaded pass.
        return std::exchange(read(id)->bodiesBuilt, {});
    };

    const auto display = bodiesBuilt(RegenType::kDisplay);
    const auto shaded = bodiesBuilt(RegenType::kRender);

    ASSERT_EQ(display.size(), 2u);
    EXPECT_EQ(int{display[0].presentation}, Presentation::kDoubleLine);
    ASSERT_EQ(shaded.size(), 1u);
    EXPECT_EQ(int{shaded[0].presentation}, Presentation::kSolid);
    EXPECT_TRUE(shaded[0].options & DisplayOption::kShaded);
}

TEST_F(PartDrawing, CancelledPartDrawsNothing) {
    for (const RegenType regenType :
         {RegenType::kDisplay, RegenType::kHideOrShade, RegenType::kRender, RegenType::kExplode,
          RegenType::kProxyGraphics}) {
        // Drawing with the flag off first proves that this regeneration type does produce output,
        // so the empty list further down can only come from the cancel flag.
        read(id)->setCancelDraw(false);
        EXPECT_THAT(drawn(regenType), Not(IsEmpty()));
        read(id)->setCancelDraw(true);
        EXPECT_THAT(drawn(regenType), IsEmpty());
    }
}

TEST_F(PartDrawing, NoProxyGraphicsUnlessTheDrawingSavesThem) {
    drawing().setSaveproxygraphics(false);
    EXPECT_THAT(drawn(RegenType::kProxyGraphics), IsEmpty());
}

TEST_F(PartDrawing, EmptyBodyShowsItsAxisOnScreenOnly) {
    read(id)->hasBody = false;
    EXPECT_THAT(drawn(), ElementsAre(DrawsLine(kOrigin, kOrigin + kDown)));
    EXPECT_THAT(drawn(RegenType::kDisplay, true), IsEmpty());
}

TEST_F(PartDrawing, LinesTakeTheColourOfTheirLayer) {
    run("LAYER New DUCT Color 3 DUCT \"\"");
    write(id)->setLayer("DUCT");
    EXPECT_EQ(drawn().at(0).traits.color, 3);
}

TEST_F(PartDrawing, ViewportDecidesUnlessThePartHasAPresentationOfItsOwn) {
    za2optionstype options;
    options.ductPresentation = Presentation::kSingleLine;
    options.ductInsulation = InsulationMode::kAlone;
    options.centreLines = CentreLines::kPipes | CentreLines::kRoundDucts;
    // With 0 the part has no presentation of its own and the viewport's values stand.
    // buildDrawModel changes options in place, which is why they are examined after the call: of
    // the two centre line flags only kRoundDucts is left.
    read(id)->ownPresentation = 0;

    GeometryModel model;
    read(id)->buildDrawModel({}, RegenType::kDisplay, model, options, false);

    EXPECT_EQ(int{options.presentation}, Presentation::kSingleLine);
    EXPECT_EQ(int{options.insulationMode}, InsulationMode::kAlone);
    EXPECT_EQ(int{options.centreLines}, CentreLines::kRoundDucts);
}

TEST_F(PartDrawing, CachedOutlineServesWithinOneDegree) {
    write(id)->setCachedOutline(kDown, Presentation::kDoubleLine, OutlineState::kComplete, line());

    // The tilt is the arctangent of x over z: 0.017 gives about 0.97 degrees and reuses the
    // outline, 0.018 gives about 1.03 degrees and has a body built.
    view.direction = AcGeVector3d(0.017, 0, 1).normal();
    EXPECT_THAT(drawn(), ElementsAre(DrawsLine(kOrigin, kAlongX)));
    EXPECT_THAT(read(id)->bodiesBuilt, IsEmpty());

    view.direction = AcGeVector3d(0.018, 0, 1).normal();
    drawn();
    EXPECT_THAT(read(id)->bodiesBuilt, Not(IsEmpty()));
}

TEST_F(PartDrawing, HiddenLinesShowInTheirViewUntilThePartChanges) {
    const auto showsHiddenLines = ElementsAre(DrawsLine(kOrigin, kAlongX));
    storeHiddenLines(line());
    EXPECT_THAT(drawn(), showsHiddenLines);
    EXPECT_THAT(drawn(RegenType::kProxyGraphics), showsHiddenLines);

    view.direction = AcGeVector3d::kYAxis;
    EXPECT_THAT(drawn(), Not(showsHiddenLines));

    // Going back to the default view, where the lines were shown before, leaves invalidateCaches
    // as the only reason for them to be gone.
    view = {};
    write(id)->invalidateCaches();
    EXPECT_THAT(drawn(), Not(showsHiddenLines));
}

TEST_F(PartDrawing, WhollyHiddenPartKeepsItsAxisOnScreen) {
    // An empty stored model is not the same as no stored model: it means that nothing of the part
    // is visible, and the axis is drawn instead.
    storeHiddenLines({});
    EXPECT_THAT(drawn(), ElementsAre(DrawsLine(kOrigin, kOrigin + kDown)));
    EXPECT_THAT(drawn(RegenType::kDisplay, true), IsEmpty());
}

TEST_F(PartDrawing, PartOnALockedLayerIsNotPicked) {
    // Seen along Z, the point (3, 4) is 5 away from the axis and its height of 900 does not count.
    // A reach of 5.1 finds the part and a reach of exactly 5 does not.
    EXPECT_TRUE(read(id)->isNearLineIfEditable({3, 4, 900}, 5.1, kDown));
    EXPECT_FALSE(read(id)->isNearLineIfEditable({3, 4, 900}, 5, kDown));

    run("LAYER LOck 0 \"\"");

    // The default point is the origin, which lies on the part, so distance cannot be why
    // isEditable refuses it.
    AcGePoint3d point;
    PartPick pick;
    EXPECT_FALSE(read(id)->isNearLineIfEditable({3, 4, 900}, 5.1, kDown));
    EXPECT_FALSE(read(id)->isEditable(point, 5, kDown, pick, true, true));
}

TEST_F(PartDrawing, LocalFrameTurnsWithThePart) {
    TestPart part('M', {10, 20, 30});
    // The direction becomes the local Z axis and its length of 4 does not scale anything. Local
    // (1, 2, 3) is 1 along world X, 2 along world Z and 3 along negative Y, so (10, 20, 30)
    // becomes (11, 17, 32).
    part.setDirection({0, -4, 0});
    EXPECT_THAT(part.toWorldPoint({1, 2, 3}), IsAt(11, 17, 32));
    EXPECT_THAT(part.toLocalPoint({11, 17, 32}), IsAt(1, 2, 3));
}

}  // namespace
