// Which options and hidden lines a viewport shows: its own, the main viewport's or the defaults.

#include <gmock/gmock.h>

#include "tests/editing/hide/hide_fixture.h"

using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

/// Tile 2 is the main viewport, in which the crossing is hidden. Tile 3 has no record.
class ShownViewport : public HideFixture {
protected:
    ShownViewport() {
        crossing();
        run("VPORTS 2 Vertical\nSETVAR CVPORT 2\nZIRNVPO\ncheck 42\npress 1\nZIRNHID All");
    }

    /// What the lower duct shows along one of its sides; 1D has no sides.
    std::string sideIn(int tile) const {
        run("SETVAR CVPORT " + std::to_string(tile));
        return linesOn(atY(125), drawn(lower));
    }

    static constexpr char kSingleLine[] = "";
};

TEST_F(ShownViewport, WithoutARecordItIsThatOfTheDefaults) {
    EXPECT_EQ(sideIn(2), kLowerHidden);
    EXPECT_EQ(sideIn(3), kLowerWhole);

    // The mark of the main viewport is no preference, so nothing follows for having the defaults.
    run("SETVAR CVPORT 2\nZIRNVPO\npress 12\nanswer yes\npress 2");
    EXPECT_EQ(sideIn(3), kLowerWhole);
    takeBoxes();
    run("ZIRNHID All");
    EXPECT_THAT(takeBoxes(), IsEmpty());
    EXPECT_EQ(sideIn(3), kLowerHidden);
}

TEST_F(ShownViewport, AFollowerChangesTheMainViewportWithItsLines) {
    run("SETVAR CVPORT 3\nZIRNVPO\ncheck 41\npress 1");
    EXPECT_EQ(sideIn(2), kLowerHidden);
    EXPECT_EQ(sideIn(3), kLowerHidden);

    run("ZIRNCHVM On D 1D");
    EXPECT_EQ(sideIn(2), kSingleLine);
    EXPECT_EQ(sideIn(3), kSingleLine);
    run("ZIRNCHVM On D 2D");
    EXPECT_EQ(sideIn(2), kLowerWhole);
    EXPECT_EQ(sideIn(3), kLowerWhole);
}

TEST_F(ShownViewport, WithoutAMainViewportAFollowerIsOnItsOwn) {
    run("SETVAR CVPORT 3\nZIRNVPO\ncheck 41\npress 1\n"
        "SETVAR CVPORT 2\nZIRNVPO\nuncheck 42\npress 1\n"
        "SETVAR CVPORT 3\nZIRNVPO\nexpect 41 checked\ncheck 121\npress 1");
    EXPECT_EQ(sideIn(3), kSingleLine);

    run("ZIRNCHVM On D 2D\nZIRNHID All");
    EXPECT_EQ(sideIn(3), kLowerHidden);
}

TEST_F(ShownViewport, ATileThatBecomesTheMainViewportForgetsTheLinesOfItsOwnOptions) {
    run("ZIRNCHVM On D 1D\nSETVAR CVPORT 3\nZIRNHID All\nLINE 0,0 1,1 \"\"\n"
        "SETVAR CVPORT 2\nVPORTS 2 Horizontal");
    EXPECT_EQ(sideIn(3), kLowerHidden);
    // The record that this brings back is that of a tile which has been divided since.
    run("U");
    EXPECT_EQ(sideIn(3), kSingleLine);
}

TEST_F(ShownViewport, IsKnownInPlanBeforeAnyoneHasSeenTheTiles) {
    run("LAYOUT New Sheet\nLAYOUT Set Sheet");
    saveAndRestart();
    EXPECT_THAT(run("DRAWLIST Plan"), HasSubstr("linetype=HIDDEN"));
}

TEST_F(ShownViewport, ItsHiddenLinesAreInTheSavedPicturesFromTheNextSaveOn) {
    const auto savedPicture = [this] {
        restartWithoutProduct();
        run("OPEN C:\\p\\a.dwg");
        const std::string picture = run("DRAWLIST Plan");
        loadProduct();
        return picture;
    };
    run("ZIRNRHI C\nQSAVE\nZIRNHID All\nQSAVE");
    EXPECT_THAT(savedPicture(), HasSubstr("linetype=HIDDEN"));
    run("QSAVE\nZIRNRHI C\nQSAVE");
    EXPECT_THAT(savedPicture(), Not(HasSubstr("linetype=HIDDEN")));
    run("ZIRNHID All\nQSAVE\nU\nQSAVE");
    EXPECT_THAT(savedPicture(), Not(HasSubstr("linetype=HIDDEN")));
}

}  // namespace
