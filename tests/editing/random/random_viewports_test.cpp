// Whatever a planner does at random, a viewport shows one record, or the defaults.
//
// KORVEX_EDIT_SEEDS=500 tries that many seeds, and --gtest_filter=*/123 one of them.

#include <set>

#include "tests/editing/hide/hide_fixture.h"
#include "tests/editing/random/chance.h"

namespace {

// Edits viewports at random and checks after each round that a picture depends on nothing but the
// options in force and whether lines are hidden. The expected options are worked out from the
// project's records, not from the commands, so U and REDO may land anywhere. The first picture
// seen for a combination is kept, and later ones must equal it. Some rounds also take a change
// back and redo it, comparing the pictures or the number of entities. The commands are logged for
// the message of a failing seed.
constexpr int kUsualSeeds = 4;
constexpr int kEdits = 60;

using Commands = std::vector<std::string>;
const Commands kOptionButtons{
    "press 11", "press 12\nanswer yes", "press 121", "press 122", "press 123", "press 101",
    "press 102"};
const Commands kModes{"1D", "2D", "3D", "2D_2D", "2D_3D"};
// Half of the entries hide everything, and the other half are the two forms of ZIRNRHI.
const Commands kHiding{"ZIRNHID All", "ZIRNHID All", "ZIRNRHI C", "ZIRNRHI A"};
// An entry may hold several commands, one to a line, and is entered as a whole.
const Commands kAnywhere{"U",
                         "REDO",
                         "U\nU",
                         "REDO\nREDO",
                         "LINE 0,0 1,1 \"\"",
                         "QSAVE",
                         "NEW\nVPORTS 2 Vertical\nZIRNVPO\npress 42\npress 1\nCLOSE",
                         "UCS 3point 500,0 1000,700 -1000,1000",
                         "UCS World"};
const Commands kInModelSpace{"VPORTS 2 Vertical", "VPORTS 2 Horizontal",
                             "VPORTS 3 Vertical", "VPORTS SIngle",
                             "VPORTS ?",          "LAYOUT Set Sheet\nMSPACE"};
/// These change nothing that U would take back.
const Commands kNoSteps{"VPORTS 2 Vertical", "VPORTS SIngle", "VPORTS ?",
                        "ZIRNVPO\npress 2",  "ZOOM Extents",  "ZIRNWRN",
                        "ZIRNHID ^C",        "QSAVE",         "REGEN"};

class RandomViewports : public HideFixture, public testing::WithParamInterface<int> {
protected:
    using Pictures = std::map<int, std::string>;

    /// Tile 2 is the main viewport and tile 3 follows it. Tile 4 and the layout's have no record.
    RandomViewports() {
        crossing();
        run("LAYOUT New Sheet\nLAYOUT Set Sheet\nMVIEW 0,0 200,200\nLAYOUT Set Model\n"
            "VPORTS 3 Vertical\n"
            "SETVAR CVPORT 2\nZIRNVPO\ncheck 42\npress 1\n"
            "SETVAR CVPORT 3\nZIRNVPO\ncheck 41\npress 1");
        // U goes no further back.
        reopen();
    }

    void enter(const std::string& lines) {
        script += lines + '\n';
        run(lines);
    }

    // Turns the drawn primitives into text, always in the order lower, upper, pipe, so that
    // pictures can be compared as strings. The stream writes six significant digits: 1234.567 and
    // 1234.568 both become 1234.57 and count as equal.
    std::string pictureIn(const EditorViewport& viewport) const {
        std::ostringstream picture;
        for (const AcDbObjectId id : {lower, upper, pipe}) {
            for (const DrawnPrimitive& drawn : recordEntity(id, graphicsViewOf(viewport))) {
                picture << static_cast<int>(drawn.kind) << isDashed(drawn);
                for (const AcGePoint3d& point : drawn.points) {
                    picture << ' ' << point.x << ',' << point.y << ',' << point.z;
                }
                picture << '\n';
            }
        }
        return picture.str();
    }

    /// By number, without the paper.
    Pictures pictures() const {
        // Keyed by number, two snapshots compare equal whatever order the viewports are listed in.
        Pictures all;
        for (const EditorViewport& viewport : activeViewports()) {
            if (viewport.number != kPaperViewportNumber) {
                all[viewport.number] = pictureIn(viewport);
            }
        }
        return all;
    }

    // A tile has a null id and is found by its corners among the records of model space, a
    // layout's viewport by its object id. The default record is passed over, so null means that
    // the defaults apply. The result points to one of the project's records, so look it up again
    // after a command instead of keeping it.
    static const ViewportRecord* recordOf(const EditorViewport& viewport) {
        const ViewportCorners corners{viewport.lowerLeft, viewport.upperRight};
        for (const ViewportRecord& record : project().viewportRecords()) {
            const bool isTile = spaceOf(record) == ViewportSpace::kModel;
            if (record.number != kDefaultViewportRecord &&
                (viewport.id.isNull() ? isTile && cornersOf(record).matches(corners)
                                      : !isTile && AcDbObjectId(record.viewport) == viewport.id)) {
                return &record;
            }
        }
        return nullptr;
    }
    // A main number of zero or less finds nothing, even if a record bears it.
    static const ViewportRecord* mainRecord() {
        for (const ViewportRecord& record : project().viewportRecords()) {
            if (record.number > 0 && record.number == project().mainViewportNumber()) {
                return &record;
            }
        }
        return nullptr;
    }

    /// Equal options and hidden lines make equal pictures, in whichever viewport and at any time.
    void expectThatEachShowsItsRecord() {
        // With a main record and the tiles current, one of the tiles has to be the main viewport.
        // In a layout, or without a main record, there is nothing to demand.
        bool hasMainTile = !mainRecord() || !drawing().tilemode();
        for (const EditorViewport& viewport : activeViewports()) {
            if (viewport.number == kPaperViewportNumber) {
                continue;
            }
            const ViewportRecord* shown = recordOf(viewport);
            hasMainTile |= shown && shown == mainRecord();
            // A follower is judged by the main record. If there is no main record, its own options
            // count although followMain is set.
            if (shown && shown->options.followMain && mainRecord()) {
                shown = mainRecord();
            }
            ViewportOptions options;
            // The defaults stay in force only for a viewport that has no record.
            getViewportOptions(options);
            if (shown) {
                options = shown->options;
            }
            // The flag tells where options come from, not how they look. Cleared, it lets tile 3
            // share a key with the tile 2 that it follows, so their pictures must agree.
            options.followMain = 0;
            // This asks for the number of the record in force, so a follower is looked up under
            // the main viewport's hidden lines.
            const bool isHidden = shown && project().hideModelStore().hasModelsIn(shown->number);
            // Taking the bytes of the whole struct makes a new option part of the key without a
            // change here.
            const std::string bytes(reinterpret_cast<const char*>(&options), sizeof options);
            const std::string picture = pictureIn(viewport);
            // try_emplace leaves a known picture alone. A new key is compared with itself and
            // passes, so a difference shows from the second viewport or round on.
            const auto [known, isNew] = pictureOf_.try_emplace({bytes, isHidden}, picture);
            EXPECT_EQ(known->second, picture) << "viewport " << viewport.number;
        }
        EXPECT_TRUE(hasMainTile);
    }

    /// In the current viewport. What a follower refuses is left out.
    std::string nextEdit() {
        const ViewportRecord* record = recordOf(currentViewport());
        const bool isMain = record && record == mainRecord();
        // The main viewport doesn't count as its own follower, and a follower without a main
        // record is free to be edited.
        const bool follows = record && record->options.followMain && mainRecord() && !isMain;
        if (!follows && chance.oneIn(3)) {
            return chance.oneOf(kHiding);
        }
        // A follower gets here each time, others two times in three. For those the three kinds of
        // edit, hiding, ZIRNCHVM and ZIRNVPO, are thus about equally likely.
        if (chance.oneIn(2)) {
            return std::string("ZIRNCHVM ") + (chance.oneIn(4) ? "Off" : "On") +
                   (chance.oneIn(2) ? " D " : " P ") + chance.oneOf(kModes);
        }
        std::string press = chance.oneOf(kOptionButtons);
        if (follows || chance.oneIn(3)) {
            // The main viewport only gets 42, a follower only 41. Another tile may get either,
            // while a layout's viewport that is not the main one gets 41.
            const bool mayBeMain = isMain || (!follows && drawing().tilemode());
            press = mayBeMain && (isMain || chance.oneIn(2)) ? "press 42" : "press 41";
        }
        return "ZIRNVPO\n" + press + "\npress 1";
    }

    std::string nextView() {
        if (chance.oneIn(2)) {
            return chance.oneOf(kAnywhere);
        }
        // From a layout this half of the draws leads back to the tiles, so a run doesn't stay on
        // the sheet for long.
        return drawing().tilemode() ? chance.oneOf(kInModelSpace) : "LAYOUT Set Model";
    }

    void changeOneViewport() {
        // The paper comes first.
        const std::vector<EditorViewport> viewports = activeViewports();
        // In a layout the list starts with the paper, which is left out: of three viewports,
        // below(2) then picks index 1 or 2.
        const int first = drawing().tilemode() ? 0 : 1;
        const int number = viewports[first + chance.below(viewports.size() - first)].number;
        enter("SETVAR CVPORT " + std::to_string(number));
        // The snapshot follows SETVAR and precedes the edit, so it holds what a single U has to
        // restore.
        const Pictures before = pictures();
        enter(nextEdit());
        const Pictures after = pictures();
        // An edit that changes no picture may have left no step, and U would then take back
        // something older.
        if (after != before && chance.oneIn(3)) {
            enter("U");
            EXPECT_EQ(pictures(), before);
            enter("REDO");
            EXPECT_EQ(pictures(), after);
        }
    }

    // The two commands after LINE must leave no step of their own, so that a single U still
    // reaches the line. REDO then brings it back, and each call leaves one more line in model
    // space. The pictures don't change by that, since they record three fixed entities.
    void drawLineAndTakeItBack() {
        const std::size_t count = modelSpaceEntities().size();
        enter("LINE 0,0 1,1 \"\"");
        enter(chance.oneOf(kNoSteps));
        enter(chance.oneOf(kNoSteps));
        enter("U");
        EXPECT_EQ(modelSpaceEntities().size(), count);
        enter("REDO");
        EXPECT_EQ(modelSpaceEntities().size(), count + 1);
    }

    Chance chance{GetParam()};
    std::string script;

private:
    // Kept through the whole run, reopenings included, so that pictures from different times are
    // compared too.
    std::map<std::pair<std::string, bool>, std::string> pictureOf_;
};

// The line is drawn only while the tiles are current, because the check counts the entities of
// model space.
TEST_P(RandomViewports, ShowOneRecordOrTheDefaults) {
    for (int count = 0; count < kEdits && !HasFailure(); ++count) {
        if (drawing().tilemode() && chance.oneIn(8)) {
            drawLineAndTakeItBack();
        } else if (chance.oneIn(20)) {
            script += "(reopened)\n";
            reopen();
        } else if (chance.oneIn(3)) {
            enter(nextView());
        } else {
            changeOneViewport();
        }
        expectThatEachShowsItsRecord();
    }
    EXPECT_FALSE(HasFailure()) << "seed " << GetParam() << ", after\n" << script;
}

INSTANTIATE_TEST_SUITE_P(Seeds, RandomViewports, testing::Range(0, seedCount(kUsualSeeds)));

}  // namespace
