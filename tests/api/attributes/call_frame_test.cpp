/*
 * Checks the frame around the exports: how XML requests are parsed, when an edit may run, what
 * becomes of a fault, and how the last error is told. The frame tests hand a function to
 * runRequest or runEditRequest and compare the returned code with the XML of lastError. The others
 * go beneath and above the frame: the request reader alone, the numbered byte buffers, and the
 * ITAV command that calls the exports from typed lines. Reading the last error resets it, so the
 * order of the checks matters.
 */
#include "api/call_frame.h"

#include "api/binary_variables.h"
#include "api/xml_request.h"
#include "drawing/text/text_conversion.h"
#include "platform/libraries/qgeom/model.h"
#include "platform/windows/faults.h"
#include "store/open_guards.h"
#include "tests/api/attributes/call_fixture.h"
#include "tests/support/product/network_builder.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

using CallFrame = InterfaceCall;

// Accepts whatever it is given, so a code other than 0 comes from the frame itself.
std::int32_t succeed(XmlRequestReader&) {
    return 0;
}

TEST_F(CallFrame, TheLastErrorIsEscapedXmlAndIsToldOnce) {
    EXPECT_EQ(lastError(), "<Korvex><Error></Error></Korvex>");
    std::int32_t code = 0;

    // The root is Other, so enterRoot fails and sets the error, and the function passes that code
    // on as its result.
    api::runEditRequest(u"<Other/>", &code, [](XmlRequestReader& request) {
        request.enterRoot("CreatePart");
        return lastErrorCode();
    });
    // This call in between must leave the stored error in place for the reading below.
    ITAVGetVersion(nullptr);

    EXPECT_EQ(code, -1007);
    EXPECT_EQ(lastError(),
              "<Korvex><Error><ErrorCode>-1007</ErrorCode><ErrorMsg>Error parsing XML</ErrorMsg>"
              "<Param>&lt;CreatePart&gt; missing</Param></Error></Korvex>");
    // The reading above has used the error up, so only code 0 is left.
    EXPECT_EQ(lastError(), "<Korvex><Error><ErrorCode>0</ErrorCode></Error></Korvex>");

    setLastErrorObject(ApiError::kPlacementFailed, {});
    EXPECT_EQ(lastError(),
              "<Korvex><Error><ErrorCode>9999</ErrorCode>"
              "<ObjectsInvolved></ObjectsInvolved></Error></Korvex>");
    // Both the angle brackets of the message and the ampersand of the parameter must come out
    // escaped.
    setLastErrorText(ApiError::kUnknownHostSelectionMethod, "a&b");
    EXPECT_THAT(lastError(), HasSubstr("in &lt;SSGetMethod&gt;</ErrorMsg><Param>a&amp;b<"));
}

TEST_F(CallFrame, AnEditNeedsAProjectAndTheLeaveToRunACommand) {
    EXPECT_EQ(api::runEditRequest(u"<A/>", nullptr, succeed), 0);
    drawing().setLimcheck(true);
    EXPECT_EQ(api::runEditRequest(u"<A/>", nullptr, succeed), -1018);

    run("NEW");
    // Drops the boxes that NEW may have raised, so the last check sees only those of the refused
    // edit.
    takeBoxes();
    EXPECT_EQ(api::runEditRequest(u"<A/>", nullptr, succeed), -1017);
    EXPECT_THAT(takeBoxes(), ElementsAre());
}

TEST_F(CallFrame, AFaultIsTakenBackAndLeavesTheUsersLayerCurrent) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {1000, 0, 0});
    const AcDbObjectId usersLayer = drawing().clayer();

    const std::int32_t code = api::runEditRequest(u"<A/>", nullptr, [&](XmlRequestReader&) {
        // Inside the frame the document is locked and another layer is current; the way out has to
        // undo both, even after a fault.
        EXPECT_TRUE(curDoc()->isLocked());
        EXPECT_NE(drawing().clayer(), usersLayer);
        TransactionGuard transaction;
        transaction.start();
        // The write belongs to a transaction that is still open when the fault comes, so the
        // description must read empty afterwards.
        actrWrite<ZIRNPart>(duct)->setDescription(u"half done");
        win::provokeAccessViolation();
        return 0;
    });

    EXPECT_EQ(code, -1042);
    EXPECT_THAT(lastError(), HasSubstr("<Param>&lt;A/&gt;</Param>"));
    EXPECT_EQ(drawing().clayer(), usersLayer);
    EXPECT_EQ(get(duct, "/part/description"), "");
    // A further edit succeeds, so the faulted call leaves nothing behind that blocks the next one.
    EXPECT_EQ(api::runEditRequest(u"<A/>", nullptr, succeed), 0);
}

TEST_F(CallFrame, WhatIsNoXmlIsRefused) {
    std::u16string deep;
    // Builds 300,000 characters of nested elements that are never closed. The parser must refuse
    // them and not run out of stack.
    for (int depth = 0; depth < 100'000; ++depth) {
        deep += u"<a>";
    }
    const char16_t* const texts[] = {nullptr, u"", u"<A><B>1</B>", u"<A></B>", deep.c_str()};
    for (const char16_t* text : texts) {
        EXPECT_EQ(api::runRequest(text, nullptr, succeed), -1007);
        EXPECT_THAT(lastError(), HasSubstr("XML not wellformed"));
    }
}

TEST(XmlRequest, FindsValuesByPath) {
    auto request = XmlRequestReader::parse(
        u"<!-- first --><root><N> <!-- a --> 1<!-- b -->2 </N><Name> Büro Ω </Name>"
        u"<Nest><Inner/></Nest><Bad>nan</Bad><P><At>1e9 2 -3</At></P><P><At>1 2</At></P>"
        u"<P><At>1e10 0 0</At></P><P><At>0 nan 0</At></P></root>");
    ASSERT_TRUE(request);
    // Before enterRoot has accepted the root no path is found, not even one that exists.
    EXPECT_FALSE(request->hasElement("/Root/N"));
    ASSERT_TRUE(request->enterRoot("Root"));

    // The comments split the text of N into pieces that join to 12 once the blanks around them are
    // dropped. Doubled and trailing slashes in the path do no harm.
    EXPECT_EQ(request->readDouble("Root//N/"), 12.0);
    // The root was matched without regard to case, root against Root, but the names below it are
    // not.
    EXPECT_FALSE(request->hasElement("/Root/n"));
    EXPECT_FALSE(request->readDouble("/Root/Bad"));
    EXPECT_EQ(request->readText("/Root/Name"), u"Büro Ω");
    // Nest holds no text of its own, so the name of its child is the answer.
    EXPECT_EQ(request->readText("/Root/Nest"), u"Inner");
    ustr text;
    // readTextTo keeps the blanks that readText trims.
    EXPECT_TRUE(request->readTextTo("/Root/Name", 0, text));
    EXPECT_EQ(text, u" Büro Ω ");
    // Empty brackets are filled from the index argument, which is 0 when left out. A coordinate of
    // 1e9 is still accepted.
    EXPECT_EQ(request->readPoint("/Root/P[]/At"), AcGePoint3d(1e9, 2, -3));
    EXPECT_EQ(request->readText("/Root/P[]/At", 1), u"1 2");
    // Index 1 has only two numbers, 2 reaches 1e10, 3 holds a nan, and 4 lies behind the last P.
    for (int index = 1; index <= 4; ++index) {
        EXPECT_FALSE(request->readPoint("/Root/P[]/At", index)) << index;
    }
}

TEST_F(CallFrame, OnlyElementsWithATextMustBeAllowed) {
    constexpr std::string_view kAllowed[] = {"/move/list"};
    const auto check = [&](XmlRequestReader& request) { return request.checkPaths(kAllowed); };

    // Line breaks between elements are no text, and Other is empty, so only /Move/List is checked.
    // It matches /move/list in spite of the case.
    EXPECT_EQ(api::runRequest(u"<Move>\n <List>1</List> <Other/>\n</Move>", nullptr, check), 0);
    // Allowing /move/list does not allow what lies below it. A comes before B, so A is the one
    // reported.
    EXPECT_EQ(api::runRequest(u"<Move><List><A>1</A><B>2</B></List></Move>", nullptr, check),
              -1005);
    EXPECT_THAT(lastError(), HasSubstr("<Param>/Move/List/A</Param>"));
}

using ByteBuffers = InterfaceCall;

TEST_F(ByteBuffers, APieceThatIsRefusedChangesNothing) {
    ASSERT_EQ(ITAVSetBinVariableSize(3, 28, nullptr), 0);
    EXPECT_EQ(ITAVSetBinVariableData(3, 0, u"0a1B", nullptr), 0);
    // One byte at offset 27 just fits into the 28 bytes.
    EXPECT_EQ(ITAVSetBinVariableData(3, 27, u"ff", nullptr), 0);

    // The text holds two bytes: 27 + 2 passes 28, and 2147483647 + 2 would overflow a 32-bit sum,
    // so the check must not rely on one.
    for (const std::int32_t offset : {27, -1, 2147483647}) {
        EXPECT_EQ(ITAVSetBinVariableData(3, offset, u"0a1B", nullptr), -1054) << offset;
    }
    // Several texts begin with the good pair 11. Had it been stored before the rest was checked,
    // byte 0 would read 17 and not 10.
    for (const char16_t* text : {u"", u"1", u"123", u"111g", u"11-1", u"11 1", u"11ä"}) {
        EXPECT_EQ(ITAVSetBinVariableData(3, 0, text, nullptr), -1056) << wideToAstr(text);
    }

    std::vector<std::uint8_t> expected(28);
    expected[0] = 10;
    expected[1] = 27;
    expected[27] = 255;
    EXPECT_THAT(getBinaryVariable(3).value(), testing::ElementsAreArray(expected));
}

TEST_F(ByteBuffers, HaveLimitsAndCanBeEmpty) {
    // Variable 10 is already past the last one, and -1 below lies before the first.
    EXPECT_EQ(ITAVSetBinVariableSize(10, 1, nullptr), -1053);
    EXPECT_EQ(ITAVSetBinVariableData(-1, 0, u"00", nullptr), -1053);
    EXPECT_EQ(ITAVFreeBinVariable(10, nullptr), -1053);
    // The largest size taken is 10 * 1024 * 1024 bytes. One byte more is refused and leaves
    // variable 0 without a value.
    EXPECT_EQ(ITAVSetBinVariableSize(0, 10485760, nullptr), 0);
    EXPECT_EQ(ITAVSetBinVariableSize(0, 10485761, nullptr), -1055);
    EXPECT_THAT(lastError(), HasSubstr("<Param>10485761</Param>"));
    EXPECT_FALSE(getBinaryVariable(0));

    GeometryModel model;
    // These 83 bytes are two whole records of 28 and a rest of 27, which makes no third record.
    ITAVSetBinVariableSize(0, 2 * 28 + 27, nullptr);
    EXPECT_TRUE(copyBinaryVariableToModel(0, model));
    EXPECT_EQ(gm_records(model).size(), 2U);
    EXPECT_EQ(ITAVFreeBinVariable(0, nullptr), 0);
    EXPECT_FALSE(copyBinaryVariableToModel(0, model));
    EXPECT_EQ(lastErrorCode(), -1063);
}

using ItavCommand = InterfaceCall;

TEST_F(ItavCommand, PrintsNameCodeAndAnswer) {
    const std::string duct = handleOf(network::run({0, 0, 0}, {1000, 0, 0}));

    // A typed line prints the name, the code and the answer; a failing call adds its message on a
    // line of its own and does not stop the lines after it. Points are typed as three words and
    // come back with six decimals.
    EXPECT_THAT(linesOf(run("ITAV ITAVGetVersion\n"
                            "ITAV ITAVGetPartAttDouble " +
                            duct +
                            " /part/length\n"
                            "ITAV ITAVGetPartAttPoint " +
                            duct +
                            " /part/endpoint/wcs\n"
                            "ITAV ITAVSetPartAttPoint " +
                            duct +
                            " /part/custom/At 1 2.5 -3\n"
                            "ITAV ITAVGetPartAtt " +
                            duct +
                            " /part/custom/At\n"
                            "ITAV ITAVSetPartAttDouble " +
                            duct +
                            " /part/length 5\n"
                            "ITAV ITAVSetBinVariableSize 0 28\n"
                            "ITAV ITAVSetBinVariableData 0 2147483647 0a\n"
                            "ITAV ITAVFreeBinVariable 0")),
                ElementsAre("getTavVersion(20080500)", "ITAVGetVersion 0 -20080500",
                            "ITAVGetPartAttDouble 0 1000.000000",
                            "ITAVGetPartAttPoint 0 1000.000000 0.000000 0.000000",
                            "ITAVSetPartAttPoint 0", "ITAVGetPartAtt 0 1.000000 2.500000 -3.000000",
                            "ITAVSetPartAttDouble -1028", "Attribute is Read-Only",
                            "ITAVSetBinVariableSize 0", "ITAVSetBinVariableData -1054",
                            "Binary variable data offset out of range", "ITAVFreeBinVariable 0"));
}

TEST_F(ItavCommand, KeepsAnswersForLaterLines) {
    const network::Route route = network::route({{0, 0, 0}, {3000, 0, 0}, {3000, 2000, 0}});
    network::cap(route.runs[0], {0, 0, 0});
    const std::string longLine(200, 'x');

    // The first answer is kept as bend and replaces $bend, both as an argument and inside the text
    // between <<END and END. The cap takes the start of the run, so connection[1] is the bend.
    run("ITAV bend=ITAVGetPartAtt " + handleOf(route.runs[0]) +
        " /part/connection[1]/connectedto\n"
        "ITAV ITAVSetPartAtt $bend /part/description <<END\nBend $bend\n" +
        longLine + "\nEND");

    EXPECT_THAT(get(route.joints[0], "/part/description"),
                testing::StartsWith("Bend " + handleOf(route.joints[0]) + "\n" + longLine));
    // The failed call stores nothing under lost, so the line below that uses $lost fails and names
    // it.
    EXPECT_THAT(run("ITAV lost=ITAVGetPartAtt $bend /nothing\nITAV ITAVGetLastError"),
                HasSubstr("<ErrorCode>-1003<"));
    EXPECT_THAT(runFailing("ITAV ITAVGetPartAtt $lost /part/length"), HasSubstr("lost"));
    // An unknown function name ends the input, so the version on the next line must not be
    // printed.
    EXPECT_THAT(runFailing("ITAV ITAVNothing\nITAV ITAVGetVersion"), Not(HasSubstr("20080500")));
}

}  // namespace
