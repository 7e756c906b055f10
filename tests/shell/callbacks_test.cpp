#include <gmock/gmock.h>

#include <cstring>

#include "drawing/text/text_conversion.h"
#include "drawing/user/module_instance.h"
#include "editing/dialogs/drawing_options_dialog.h"
#include "parts/part_class_letter.h"
#include "parts/part_dwp.h"
#include "pathway/flow_node/flow_node.h"
#include "platform/host/editor/command_line.h"
#include "platform/libraries/duc/zirn_duc.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/util/callbacks.h"
#include "platform/libraries/util/part_operations.h"
#include "platform/libraries/zor/settings.h"
#include "platform/windows/ui/controls.h"
#include "platform/windows/ui/dialog.h"
#include "project/vyl_glob.h"
#include "shell/callbacks/automation_hook.h"
#include "tests/shell/test_duct.h"
#include "tests/support/product/network_builder.h"
#include "tests/support/product/product_fixture.h"
#include "tests/support/product/stream.h"

using namespace PartOperation;
using namespace PartOperationResult;
using testing::ElementsAre;

namespace {

class LibraryCallbacks : public ProductFixture {
protected:
    template <class Buffer>
    int ask(int code, Buffer& buffer, int size = sizeof(Buffer)) {
        return util_partOperation(*part, code, &buffer, size);
    }

    const AcDbObjectId duct = appendDuct();
    const std::unique_ptr<PartDwp> part = std::make_unique<PartDwp>(duct, RecordMode::kProperties);
};

TEST_F(LibraryCallbacks, RefuseWhatDoesNotFit) {
    GeometryModel model;
    SprinklerPort port;
    EXPECT_EQ(ask(kProductGeometry, model), kOk);
    EXPECT_EQ(ask(kProductGeometry, model, sizeof model + 4), kBadModelBuffer);
    EXPECT_EQ(ask(kSprinklerPort, port), kNoSuchPart);
    EXPECT_EQ(ask(kSprinklerPort, port, 8), kBadBuffer);
    EXPECT_EQ(ask(9999, model), kUnknownOperation);

    openForWrite(duct)->erase();
    EXPECT_EQ(ask(kProductGeometry, model), kCannotOpen);
    part->handle = "FFFFF";
    EXPECT_EQ(ask(kProductGeometry, model), kNoSuchPart);
}

TEST_F(LibraryCallbacks, TellTheTextsOfAPartButMakeNoModelOfProductData) {
    const network::RunKind insulated = network::spiro(250).insulated();
    const PartDwp spiral(network::run({0, 2000, 0}, {1000, 2000, 0}, insulated),
                         RecordMode::kProperties);
    const auto textOf = [&](int code, int room) {
        std::vector<char16_t> text(room, u'#');
        EXPECT_EQ(util_partOperation(spiral, code, text.data(), room), kOk);
        return wideToAstr(text.data());
    };

    EXPECT_EQ(textOf(kDescriptionText, 80), "D-100");
    EXPECT_EQ(textOf(kMaterial, 80), "Stone wool");
    EXPECT_EQ(textOf(kSerieProductText, 80), "Spiral duct");
    EXPECT_EQ(textOf(kSerieProductText, 7), "Spiral");
    GeometryModel model;
    EXPECT_EQ(util_modelFromProductData(spiral, model), -1);
}

TEST_F(LibraryCallbacks, ATriedRecordGivesItsPortsAndLeavesThePart) {
    const std::string before = filedFields(*openForRead(duct));
    const auto record = std::make_unique<PartDwp>(*part);
    record->size = {SizeShape::kRound, 315, 315};

    ASSERT_EQ(ask<dwptype>(kTryRecord, *record), kOk);

    ASSERT_EQ(record->portCount, 2);
    EXPECT_EQ(record->ports[1].size, record->size);
    EXPECT_EQ(filedFields(*openForRead(duct)), before);
}

TEST_F(LibraryCallbacks, TellOfTheDrawingAndOfOthers) {
    char16_t shortName[5];
    EXPECT_EQ(ask(kDrawingFileName, shortName, 5), kOk);
    EXPECT_EQ(ustr(shortName), u"C:\\p");
    std::vector<ustr> styles;
    EXPECT_EQ(ask(kTextStyles, styles), kOk);
    EXPECT_EQ(std::count(styles.begin(), styles.end(), u"Standard"), 1);
    EXPECT_FALSE(util_isSystemUndefined(1));
    EXPECT_TRUE(util_isSystemUndefined(999));

    run("NEW");
    connect("C:\\p\\b.dwg");
    openForWrite<ZIRNPathwayFlowNode>(appendNew<ZIRNPathwayFlowNode>())->setNodeId(7);
    const auto isTheNode = ElementsAre(testing::Field(&FlowNodeRequest::Node::nodeId, 7));
    FlowNodeRequest flowNodes{.drawingFile = u"C:\\p\\b.dwg", .nodes = {}};
    EXPECT_EQ(ask(kFlowNodesOfDrawing, flowNodes), kOk);
    EXPECT_THAT(flowNodes.nodes, isTheNode);
    run("QSAVE\nCLOSE");
    EXPECT_EQ(ask(kFlowNodesOfDrawing, flowNodes), kOk);
    EXPECT_THAT(flowNodes.nodes, testing::IsEmpty());
    EXPECT_EQ(ask(kFlowNodesOfFile, flowNodes), kOk);
    EXPECT_THAT(flowNodes.nodes, isTheNode);

    ProjectNameRequest name{.drawingFile = u"C:\\p\\b.dwg", .projectName = {}};
    EXPECT_EQ(ask(kProjectNameOfFile, name), kOk);
    EXPECT_EQ(name.projectName, u"office");
    name.drawingFile = u"C:\\absent.dwg";
    EXPECT_EQ(ask(kProjectNameOfFile, name), kNoProjectName);
}

TEST_F(LibraryCallbacks, TheDrawingKeepsTheActiveDimensionFormat) {
    DimensionTextFormat format;
    format.kind = 4;
    EXPECT_FALSE(ser_readActiveDimFormat(4, format));
    EXPECT_TRUE(ser_storeActiveDimFormat(format));

    saveAndRestart();

    DimensionTextFormat read;
    EXPECT_TRUE(ser_readActiveDimFormat(4, read));
    EXPECT_EQ(read.kind, 4);
}

TEST_F(LibraryCallbacks, AFixedSystemTypeGoesBeforeTheCatalogue) {
    VyhGlob selection;
    EXPECT_EQ(selection.systemTypeOf(1), SystemType::kSupplyAir);
    selection.setFixedSystemType(SystemType::kHeatingReturn);
    EXPECT_EQ(selection.systemTypeOf(1), SystemType::kHeatingReturn);
    EXPECT_EQ(selection.lookupSeries(1), -1);
}

TEST_F(LibraryCallbacks, ClassLettersDependOnTheDiscipline) {
    EXPECT_EQ(partClassLetter(openForRead(duct).get()), 'D');
    EXPECT_EQ(partClassLetter(nullptr), 0);
    EXPECT_EQ(partClassLetter(PartType::kExtractAirDevice, SystemType::kExtractAir), 'S');
    EXPECT_EQ(partClassLetter(PartType::kRadiatorValve, SystemType::kHeatingReturn), 'd');
    EXPECT_EQ(partClassLetter(PartType::kBend, SystemType::kHotWater), 'k');
    EXPECT_EQ(partClassLetter(PartType::kZoneValve, SystemType::kSprinkler), '!');
    EXPECT_EQ(partClassLetter(PartType::kLabel, 50), 'L');
}

class AutomationHook : public ProductFixture {
protected:
    struct Message {
        std::int32_t words[4] = {};
        char16_t text[40] = {};
    };

    static void setWords(const char* word, const char* given) {
        vyp_setTextSetting("Developer/Word", word);
        vyp_setTextSetting("Developer/UseIDrawing", given);
    }

    static Message about(AcDbObjectId id) {
        Message request;
        QM_wcscpy_s(request.text, narrowToUstr(id.handle().ascii()));
        return request;
    }

    int call(AutomationCode code, const Message& request) {
        return comGetData(static_cast<int>(code), &request, &answer, sizeof answer);
    }

    /// What the answer's first word is.
    std::int32_t act(AutomationCode code, const Message& request) {
        EXPECT_EQ(call(code, request), 0);
        return answer.words[0];
    }

    Message answer;
};

TEST_F(AutomationHook, OpensOnlyForTheDevelopersWord) {
    const Message duct = about(appendDuct());
    EXPECT_EQ(call(AutomationCode::kClassName, duct), -1);
    for (const auto& [word, given] :
         {std::pair("", ""), std::pair("no", "no"), std::pair("Staircase", "Staircase"),
          std::pair("staircase", "stairwell")}) {
        setWords(word, given);
        EXPECT_EQ(call(AutomationCode::kClassName, duct), -1) << word;
    }
    EXPECT_EQ(takePrintedText(), "");

    setWords("staircase", "staircase");
    EXPECT_EQ(call(AutomationCode::kClassName, duct), 0);
    EXPECT_EQ(ustr(answer.text), u"ZIRNPathwaySegment");
    EXPECT_THAT(takePrintedText(), testing::HasSubstr("comGetData(3)"));
}

TEST_F(AutomationHook, StaysWithinItsBuffers) {
    setWords("staircase", "staircase");
    const Message duct = about(appendDuct());

    for (const int code : {1, 3}) {
        for (const int size : {1, 8, 17, 21}) {
            std::string buffer(64, '#');
            EXPECT_EQ(comGetData(code, &duct, buffer.data(), size), 0);
            EXPECT_EQ(buffer[size - 1], '\0');
            EXPECT_EQ(buffer.substr(size), std::string(64 - size, '#'));
        }
    }
    EXPECT_EQ(comGetData(3, nullptr, &answer, sizeof answer), -1);
    EXPECT_EQ(comGetData(3, &duct, nullptr, 0), -1);
    EXPECT_EQ(comGetData(10, nullptr, nullptr, 0), -3);
    EXPECT_EQ(call(AutomationCode::kClassName, {}), -1);
    EXPECT_EQ(call(AutomationCode::kClassName, {.text = u"FFFFF"}), -2);
}

TEST_F(AutomationHook, FindsPartsAndDrivesTheHost) {
    setWords("staircase", "staircase");
    appendDuct();
    const AcDbObjectId far = appendDuct({0, 5000, 0});
    openForWrite<ZIRNPathwayObject>(far)->setSizingFlow(42);

    const double point[] = {0, 4000, 0};
    EXPECT_EQ(comGetData(2, point, &answer, sizeof answer), 0);
    EXPECT_EQ(ustr(answer.text), ustr(about(far).text));

    const double rectangle[] = {900, 5500, 500, 4500};
    std::string handles(8, '#');
    const std::string farHandle = far.handle().ascii();
    EXPECT_EQ(comGetData(20, rectangle, handles.data(), handles.size()), 0);
    EXPECT_STREQ(handles.c_str(), farHandle.c_str());
    EXPECT_EQ(comGetData(20, rectangle, handles.data(), farHandle.size()), -1);
    EXPECT_THAT(handles, testing::Each('\0'));

    Message flow = about(far);
    flow.words[0] = duc_attributeId("ATT_QV_SIZING_LS");
    EXPECT_EQ(call(AutomationCode::kIntegerAttribute, flow), 0);
    EXPECT_EQ(answer.words[0], 42);

    Message command{.text = u"LINE 0,0 1,1 \"\""};
    command.words[0] =
        static_cast<std::int32_t>(reinterpret_cast<std::intptr_t>(adsw_acadMainWnd()));
    const std::size_t before = modelSpaceEntities().size();
    EXPECT_EQ(call(AutomationCode::kSendCommand, command), 0);
    EXPECT_EQ(modelSpaceEntities().size(), before + 1);
}

TEST_F(AutomationHook, WorksADialogAsItsUserWould) {
    using enum AutomationCode;
    setWords("staircase", "staircase");
    constexpr int kAutoHide = 208;
    const auto closeWhenAsked = [](HWND dialog, unsigned message, WPARAM wParam, LPARAM) {
        const bool isAsked = message == WM_COMMAND && win::lowWord(wParam) == IDCANCEL;
        return LRESULT{isAsked && DestroyWindow(dialog)};
    };
    const HWND options = CreateDialogParamW(getModuleInstance(), CDrawingOptionsDlg::kTemplateId,
                                            nullptr, closeWhenAsked);
    win::showWindow(options, true);

    const std::int32_t dialog = act(kFindByCaption, {.words = {0, 1}, .text = u"drawing pref"});
    const std::int32_t checkBox = act(kFindById, {.words = {dialog, kAutoHide}});
    EXPECT_GT(act(kWindowText, {.words = {checkBox}}), 0);
    EXPECT_THAT(wideToAstr(answer.text), testing::HasSubstr("Enable auto hide"));
    EXPECT_EQ(act(kSetCheckBox, {.words = {dialog, kAutoHide, 1}}), 1);
    EXPECT_TRUE(win::isChecked(win::dialogItem(options, kAutoHide)));

    EXPECT_EQ(act(kCloseWindow, {.words = {dialog}}), 1);
    EXPECT_EQ(act(kFindById, {.words = {dialog, kAutoHide}}), 0);
}

}  // namespace
