// What U, REDO and a save find of the user's, whatever the product keeps for itself meanwhile.

#include <gmock/gmock.h>

#include "drawing/styles/layers.h"
#include "platform/host/database/symbol_table.h"
#include "tests/support/host/stored_drawing.h"
#include "tests/support/product/network_builder.h"
#include "tests/support/product/product_fixture.h"
#include "tests/support/product/requests.h"

namespace {

/// In a connected drawing, and in a new one.
constexpr const char* kChangeNothing[] = {
    "VPORTS ?",
    "LAYOUT Set Layout1",
    "LAYOUT Set Layout1\nLAYOUT Set Model",
    "SETVAR TILEMODE 0",
    "REGEN",
    "ZOOM Extents",
    "UCS World",
    "LIST 50,0 \"\"",
    "ZIRNVPO\npress 2",
    "ZOOM Center 5,5 70\nZIRNVPO\npress 2",
    "ZIRNDWGPREF\npress 2",
    "ZIRNWRN",
    "ZIRNHID ^C",
    "ZIRNUCLR",
    "ZIRNPPR ^C",
    "ZIRNCOLLIDE ^C",
    "ZIRNCHVM Yes",
    "ITAV prj_startExternalCommand 1 0\nITAV prj_endExternalCommand 1 0",
};

class UndoSteps : public ProductFixture {
protected:
    /// On the layer A, with angles clockwise.
    UndoSteps() { run("LAYER Make A \"\"\nSETVAR ANGDIR 1\nQSAVE"); }

    // Opens the drawing as it was last saved, with an empty undo history. What an earlier pass of
    // a loop has saved is therefore still in it.
    static void reopen() { run("CLOSE\nOPEN C:\\p\\a.dwg"); }

    static bool hasLine() {
        return std::ranges::any_of(modelSpaceEntities(), [](AcDbObjectId id) {
            return AcDbObjectPointer<AcDbEntity>(id)->isA()->name() == std::string("AcDbLine");
        });
    }

    // Gives the layer by name, since a saved file is read into a database of its own, where object
    // ids differ from those of the open drawing.
    static std::pair<std::string, bool> settingsOf(const AcDbDatabase& database) {
        return {acdbSymbolName(database.clayer()), database.angdir()};
    }
    // The database is made without default contents, as readDwgFile requires, and without a
    // document, so the open drawing stays untouched.
    static std::pair<std::string, bool> savedSettings() {
        AcDbDatabase file(false, true);
        EXPECT_EQ(file.readDwgFile(kDrawing, AcDb::kDenyNone), Acad::eOk);
        return settingsOf(file);
    }
};

TEST_F(UndoSteps, ACommandThatChangesNothingOfTheUsersIsNone) {
    for (const std::string command : kChangeNothing) {
        for (const std::string drawing : {"OPEN C:\\p\\a.dwg\n", "NEW\n"}) {
            // The line is drawn before the command, so a single U reaches it only if the command
            // left no step on top of it.
            run("CLOSE\n" + drawing + "LINE 0,0 100,0 \"\"\n" + command + "\nU");
            EXPECT_FALSE(hasLine()) << drawing << command;
            // The command is played again between U and REDO, where a recorded change would throw
            // away what can be redone.
            run(command + "\nREDO");
            EXPECT_TRUE(hasLine()) << drawing << command;
        }
    }
}

TEST_F(UndoSteps, WhoHasOnlyLookedIsAskedAboutNoChanges) {
    for (const std::string command : kChangeNothing) {
        for (const std::string drawing : {"OPEN C:\\p\\a.dwg\n", "NEW\n"}) {
            run("CLOSE\n" + drawing + command + "\nSAVE C:\\copy.dwg");
            EXPECT_FALSE(acdbWorkingDatabase()->isModified()) << drawing << command;
        }
    }
}

TEST_F(UndoSteps, ALinetypeThatIsBackAfterAPurgeIsNoChange) {
    network::run({0, 1000, 2500}, {3000, 1000, 2500});
    run("ZIRNADDMARK \"\"\nfield depth = 3000\nbutton OK\n-500,0 3500,0 \"\" 3500,500");
    run("ZIRNADDSECTION \"\" 1500,0\nbutton OK\n0,-9000");
    const auto isBack = [] {
        return !acdbSymbolId(drawing().linetypeTableId(), "UnderCeiling").isNull();
    };
    for (const std::string look : {"REGEN", "ZOOM Extents", "COPYCLIP ALL \"\"",
                                   "WBLOCK C:\\copy.dwg \"\" 0,0 ALL \"\" No"}) {
        // The second save clears the modified flag after the purge, so that the flag tells of the
        // look alone. That the linetype is gone is checked first, or finding it afterwards would
        // prove nothing.
        run("QSAVE\nPURGE All * No\nQSAVE");
        EXPECT_FALSE(isBack());
        run(look);
        EXPECT_TRUE(isBack()) << look;
        EXPECT_FALSE(drawing().isModified()) << look;
    }
}

TEST_F(UndoSteps, TheLayerOfMarksIsThereOnceAfterAPurge) {
    // Goes through all records of the table, because a lookup by name would give one id and hide a
    // duplicate.
    const auto garbageLayers = [] {
        return std::ranges::count_if(
            openForRead<AcDbSymbolTable>(drawing().layerTableId())->memberIds(),
            [](AcDbObjectId layer) { return acdbSymbolName(layer) == "ZIRN_GARBAGE"; });
    };
    // The layer is turned off before it is purged, so the check that it is shown proves that it
    // was made afresh.
    run("ZIRNVPO\npress 2\nLAYER OFf ZIRN_GARBAGE \"\"\nPURGE All * No");
    EXPECT_EQ(garbageLayers(), 0);
    run("ZIRNVPO\npress 2");
    EXPECT_EQ(garbageLayers(), 1);
    EXPECT_TRUE(isLayerShown(acdbSymbolId(drawing().layerTableId(), "ZIRN_GARBAGE")));
    for (const std::string step : {"U", "REDO", "U"}) {
        run(step);
        EXPECT_EQ(garbageLayers(), 1) << step;
    }
}

TEST_F(UndoSteps, WhatGoesWithALayoutLeavesRedo) {
    // REGEN stands between U and REDO, where a recorded change would lose the redo. Setting Sheet
    // current presupposes that REDO has brought the layout back.
    run("LAYOUT New Sheet\nU\nREGEN\nREDO\nLAYOUT Set Sheet");
}

TEST_F(UndoSteps, ARefusedCreationIsNone) {
    using namespace request;
    const Xml refused[] = {
        part({'S'}, ""),
        terminal(999, {}, {1, 0, 0}),
    };
    for (const Xml& creation : refused) {
        reopen();
        run("LINE 0,0 100,0 \"\"");
        run("ITAV ITAVCreatePart <<END\n" + creation + "\nEND");
        // Had the refused request left a step, U would take back that one and the line would still
        // be there.
        run("U");
        EXPECT_FALSE(hasLine()) << creation;
        run("REDO");
        EXPECT_TRUE(hasLine()) << creation;
    }
}

TEST_F(UndoSteps, TheSettingsOfACommandThatLastsAreNeverTheUsers) {
    const std::string start = "ITAV prj_startExternalCommand 1 0\n";
    const std::string end = "ITAV prj_endExternalCommand 1 0\n";
    const std::string line = "LINE 0,0 777,0 \"\"\n";
    // Undo, redo and save fall inside the running command as well as after it. In the third
    // sequence the line is undone while the command runs and redone once it has ended.
    const std::string sequences[] = {
        start + "QSAVE\n" + end,
        start + line + "QSAVE\nU\nREDO\n" + end,
        start + line + "U\n" + end + "REDO\n",
        start + line + end + "U\n",
        start + line + end + "U\nREDO\nQSAVE\nU\n",
        line + start + end + "U\nREDO\n",
        line + start + "U\nQSAVE\n" + end + "REDO\nU\n",
    };
    for (const std::string& sequence : sequences) {
        reopen();
        run(sequence);
        EXPECT_EQ(settingsOf(drawing()), std::pair(std::string("A"), true)) << sequence;
        EXPECT_EQ(savedSettings(), std::pair(std::string("A"), true)) << sequence;
    }
}

TEST_F(UndoSteps, ACommandGivesWayToLayerZeroWhenTheUsersLayerIsTakenBack) {
    // B is current when the command starts, and U then takes B itself back. At the end there is no
    // B to return to, and layer 0 is the one that every drawing has.
    run("LAYER Make B \"\"\nITAV prj_startExternalCommand 1 0\nU\nITAV prj_endExternalCommand 1 0");
    EXPECT_EQ(settingsOf(drawing()).first, "0");
}

TEST_F(UndoSteps, WhatASaveMakesIsThereOnce) {
    const auto storedRecords = [] {
        return StoredDrawing(kDrawing).objectsOfClass("DataObject2").size();
    };
    run("LINE 0,0 100,0 \"\"\nQSAVE");
    const std::size_t once = storedRecords();
    // Saves once without the line and once with it again. A record added by each save, or one that
    // REDO brings back beside a newer one, would raise the count.
    run("U\nQSAVE\nREDO\nQSAVE");
    EXPECT_EQ(storedRecords(), once);
}

}  // namespace
