#include "platform/libraries/duc/zirn_duc.h"

#include <gmock/gmock.h>

#include "platform/libraries/duc/warnings.h"
#include "platform/libraries/frame/library_dialog.h"
#include "platform/records/part_record.h"
#include "platform/records/part_types.h"
#include "platform/records/system_types.h"

namespace {

TEST(PartClasses, EveryDefineLeadsBackToItsClass) {
    for (int id = 1; id < 128; ++id) {
        const astr define = dwp_class_define(id);
        EXPECT_EQ(dwp_class_ID_from_define(define), define.empty() ? -1 : id);
    }
    EXPECT_EQ(dwp_class_define(PartType::kCustom), "VYLPART_CUSTOM");
    EXPECT_EQ(dwp_class_define(256 + PartType::kCustom), "");
}

TEST(PartClasses, RadiatorsOfWaterSystemsHaveAClassOfTheirOwn) {
    EXPECT_EQ(duc_productClassText(PartType::kRadiator, SystemType::kHeatingFlow), "HHR");
    EXPECT_EQ(duc_productClassText(PartType::kRadiator, SystemType::kHotWater), "WRD");
}

TEST(NamedAttributes, VelocityIsFlowOverInnerArea) {
    dwptype duct;
    duct.size = {SizeShape::kRectangular, 200, 100};
    duct.sizingFlow = 50;

    EXPECT_EQ(duc_attributeText(duct, duc_attributeId("att_v_sizing_ms")), u"2.50");
    EXPECT_EQ(duc_attributeText(duct, duc_attributeId("ATT_V_FIREP_MS")), u"");
    EXPECT_EQ(duc_attributeText(duct, duc_attributeId("ATT_NONE")), u"");
}

TEST(Warnings, KeepNoPointerIntoThePart) {
    warn_reset();
    dwptype part;
    part.object = &part;

    const int number = warn_setTypeMsgDwp(kNewWarning, 1004, u"Too short", &part);

    EXPECT_EQ(warn_at(number)->part->object, nullptr);
    EXPECT_FALSE(warn_setMsgID(number + 1, 1));
}

TEST(Warnings, AreNewUntilTheDialogHasShownThem) {
    warn_reset();
    warn_setTypeMsgDwp(kNewWarning, 1001, u"Earlier", nullptr);
    warn_startNewCommand();
    warn_setPosition(warn_setTypeMsgDwp(kNewWarning, 1004, u"Later", nullptr), {1, -0.3, 2.6});
    EXPECT_TRUE(warn_hasNewWarnings());

    int chosen = -1;
    LibraryDialogScript::push({{{"index", "1"}}, WarningDialogResult::kMarkChosen});
    EXPECT_EQ(warn_showDialog(nullptr, 0, chosen), WarningDialogResult::kMarkChosen);

    EXPECT_EQ(chosen, 1);
    EXPECT_FALSE(warn_hasNewWarnings());
    EXPECT_EQ(warn_dialogRows(), std::vector<ustr>{u"Later (1, 0, 3)"});
    warn_showDialog(nullptr, kShowAllWarnings, chosen);
    EXPECT_EQ(warn_dialogRows().size(), 2u);
}

}  // namespace
