// How the commands come to an object, and what other modules do within them.

#include "drawing/extended_data.h"
#include "drawing/modules/index_notifications.h"
#include "drawing/text/text_conversion.h"
#include "parts/running_index.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/editor/dynamic_linker.h"
#include "store/open_guards.h"
#include "tests/editing/properties/properties_fixture.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class PropertyCommands : public PropertiesFixture {
protected:
    // The guard closes the part when this returns, so the command that follows can open it.
    // Modules are a list separated by semicolons, and the function is one name looked up in them.
    void nameFunction(ustr modules, ustr function) const {
        const auto duct = openForWrite<ZIRNPathwayObject>(c.a);
        duct->writableVariables().set(Var::kPropertiesModule, std::move(modules));
        duct->writableVariables().set(Var::kPropertiesFunction, std::move(function));
    }

    // Built before the body of each test, so every test of this class starts with the same
    // connected parts.
    const Corner c = corner();
};

TEST_F(PropertyCommands, OnePickEditsOneObjectAfterAnother) {
    // The point 3000,3000 meets no part and opens no dialog, yet the prompt goes on to the next
    // pick; the empty answer ends it.
    run(R"(ZIRNPPR 1000,0
        field description = A
        button OK
        3000,3000
        2000,1000
        field description = B
        button OK
        "")");

    EXPECT_EQ(part(c.a)->description(), u"A");
    EXPECT_EQ(part(c.b)->description(), u"B");
}

TEST_F(PropertyCommands, OfSeveralSelectedObjectsTheUserChoosesOneOfOurs) {
    const AcDbObjectId line = appendNew<AcDbLine>(AcGePoint3d(0, 900, 0), AcGePoint3d(9, 900, 0));
    const AcDbObjectId labelled = appendNew<AcDbLine>();
    // The system id alone makes this line one of ours, while the other line carries no such data
    // and must be left out of the choice.
    setXDataInt(openForWrite<AcDbEntity>(labelled).get(), XDataKey::kSystemId, 1);

    std::string handles;
    for (const AcDbObjectId id : {c.a, line, labelled, c.label, c.b}) {
        handles += " Handle " + id.handle().ascii();
    }
    // Five objects are selected and four are listed. Rows count from 0 in the order of the handles
    // without the plain line, so row 3 is c.b.
    run("SELECT" + handles + R"( ""
        ZIRNPPX2
        expect rows = 4
        field row = 3
        button OK
        field description = B
        button OK)");

    EXPECT_EQ(part(c.b)->description(), u"B");
    // Emptied first, so that an empty transcript afterwards proves that the plain line opened no
    // dialog.
    win::clearTranscript();
    edit(line, "");
    EXPECT_THAT(win::transcript(), IsEmpty());
}

TEST_F(PropertyCommands, APartOfAReferenceIsOnlyShown) {
    run("QSAVE\nCLOSE\nNEW");
    connect("C:\\p\\b.dwg");
    run("XREF Attach C:\\p\\a.dwg 0,0,0 1 1 0\nZOOM Center 0,0 4000");
    const AcDbObjectId own = network::run({0, -1500, 0}, {1000, -1500, 0});

    // The position can still be read, but the entry is refused and there is no Size button. Two
    // refusals are expected from four lines, so the first and the last must pass.
    EXPECT_THAT(refusalsOf({"expect position = 875,0,1500", "field description = x", "button Size",
                            "button OK"},
                           "ZIRNPPR Xref 1000,0 \"\""),
                ElementsAre(HasSubstr("read-only"), HasSubstr("the buttons are OK, Cancel")));

    // One command goes from the referenced part, which is just shown, to a part of the drawing
    // itself, which must be editable again.
    run("ZIRNETAVPPR Xref 1000,0\nbutton OK\n500,-1500\nfield description = x\nbutton OK\n\"\"");
    EXPECT_EQ(part(own)->description(), u"x");
}

TEST_F(PropertyCommands, CancelTakesBackTheCustomFunctionButNotTheEntriesBeforeIt) {
    ASSERT_GT(acedArxLoad("CustomProperties.arx"), 0);
    // The first module is not loaded, so the search has to go on to the second one to find the
    // function.
    nameFunction(u"Missing.arx;CustomProperties.arx", u"noteHandle");
    const std::string custom =
        "field description = Kept\nbutton Custom\nexpect description = Kept\n"
        "expect userVariable1 = " +
        c.a.handle().ascii() + '\n';

    // Custom writes the entries made so far into the part before it calls the function, hence Kept
    // is there for the function and outlasts Cancel. What the function itself wrote goes.
    edit(c.a, custom + "button Cancel");
    EXPECT_EQ(part(c.a)->description(), u"Kept");
    EXPECT_EQ(part(c.a)->userVariable1(), u"");

    edit(c.a, custom + "button OK");
    EXPECT_NE(part(c.a)->userVariable1(), u"");
    // A single undo is enough to take back what the function wrote.
    run("U");
    EXPECT_EQ(part(c.a)->userVariable1(), u"");
}

TEST_F(PropertyCommands, ACustomFunctionThatFailsIsNamedAndLeavesNothingBehind) {
    ASSERT_GT(acedArxLoad("CustomProperties.arx"), 0);
    for (const auto& [function, reason] :
         {std::pair(u"throwHalfway", "The custom function gave up."),
          {u"faultHalfway", "access violation"}}) {
        nameFunction(u"CustomProperties.arx", function);
        // Taken after the function is named, because naming it changes the part as well.
        const auto before = filed();

        EXPECT_THAT(
            edit(c.a, "button Custom"),
            HasSubstr("CustomProperties.arx / " + wideToAstr(function) + " failed: " + reason));

        EXPECT_EQ(currentTransactionManager()->numActiveTransactions(), 0);
        EXPECT_EQ(filed(), before);
    }
    // The part must be open to a normal edit after both failures, with no transaction or lock left
    // on it.
    edit(c.a, "field description = x\nbutton OK");
    EXPECT_EQ(part(c.a)->description(), u"x");
}

TEST_F(PropertyCommands, OnlyAFunctionOfAnotherLoadedApplicationIsCalled) {
    ASSERT_GT(acedArxLoad("Qme17.arx"), 0);
    const struct {
        ustr modules;
        ustr function;
        const char* box;
    } cases[] = {
        {u"ZirnConnect.arx", u"", "No function defined for this part"},
        {u"libc.so.6", u"abort", "Required module not loaded: \n libc.so.6"},
        {u"ZirnConnect.arx", u"abort", "not found in module: \n ZirnConnect.arx / abort"},
        {u"QmtavEnabler16.arx", u"ITAVGetPartAtt",
         "not found in module: \n QmtavEnabler16.arx / ITAVGetPartAtt"},
        {u"Qme17.arx", u"qme_get_entity_type", "not found in module"},
        {u"QMCommon17.arx", u"ZipArchive_GetFileW", "not found in module"},
        {u"ZirnConnect.arx", u"_Z11itavCommandv", "not found in module"},
    };
    // Each pair must end in exactly one box, and OK must still close the dialog afterwards. A
    // library that the process may well have in memory, such as libc, does not count as a loaded
    // module, and a symbol exported for other purposes is reported as not found.
    for (const auto& [modules, function, box] : cases) {
        nameFunction(modules, function);
        edit(c.a, "button Custom\nbutton OK");
        EXPECT_THAT(takeBoxes(), ElementsAre(HasSubstr(box)));
    }
}

constexpr char kGiveIndex[] =
    "button Index\nfield template = 1\nfield index = 7\nbutton OK\n"
    "expect runningIndex = G1 TK-007\n";

TEST_F(PropertyCommands, AnIndexStaysOnlyWithOk) {
    for (const AcDbObjectId id : {c.a, network::radiator({0, 1000, 500})}) {
        // Three endings are tried: Cancel in both dialogs, OK for the index but Cancel for the
        // part, and OK in both. The first two must leave no index, so the index is held by the
        // part's dialog and not by its own.
        edit(id, "button Index\nbutton Cancel\nbutton Cancel");
        edit(id, std::string(kGiveIndex) + "button Cancel");
        EXPECT_FALSE(hasObjectRunningIndex(id));

        edit(id, std::string(kGiveIndex) + "button OK");
        EXPECT_TRUE(hasObjectRunningIndex(id));
    }
    EXPECT_THAT(takeBoxes(), IsEmpty()) << "no command was left open";

    // On a locked layer the index can't be written, which must show as one message and not pass
    // silently.
    lockLayerOf(c.a);
    edit(c.a, "button Index\nfield index = 8\nbutton OK\nbutton OK");
    EXPECT_THAT(takeBoxes(), ElementsAre(HasSubstr("Couldn't update the running index!")));
}

TEST_F(PropertyCommands, TheCommonModulePutsIndexesBackByItself) {
    edit(c.a, std::string(kGiveIndex) + "button OK");
    // Answers for three index dialogs, one for each notification below: 8 and 9 for the first
    // part, a plain OK for the second.
    win::queueScript({"field index = 8", "button OK", "field index = 9", "button OK", "button OK"});

    EXPECT_EQ(riStartAppCommand(2, 0), 0);
    EXPECT_EQ(riNotifyChange(c.a), 0);
    EXPECT_EQ(riNotifyChange(c.a), 0);
    EXPECT_EQ(riNotifyChange(c.b), 0);
    // Aborting goes back to the state before the command and not by one step: the part changed
    // twice returns to 007 and not to 8, and the part that had no index has none again.
    EXPECT_EQ(riAbortAppCommand(2, 0), 0);

    edit(c.a, "expect runningIndex = G1 TK-007\nbutton Cancel");
    EXPECT_FALSE(hasObjectRunningIndex(c.b));
}

}  // namespace
