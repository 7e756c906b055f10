/*
 * Lays out the dialogs for parts, external connectors and revision objects, and fills the list of
 * part facts. Each form call takes a value from the record and hands back the value to keep, which
 * is stored there at once. Which fields appear depends on the record's filled-by flags, its type
 * letter or its external function. `PartDialog::show` lays out the common fields first, then a
 * box's dimensions, the values of pathway objects and the action buttons. The code of a pressed
 * button goes back to the caller, who acts on it and calls `show` again on the same object.
 */
#include "platform/libraries/duc/part_dialogs.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <optional>
#include <string>
#include <vector>

#include "platform/libraries/duc/internal/library.h"
#include "platform/libraries/duc/zirn_duc.h"
#include "platform/libraries/frame/library_dialog.h"
#include "platform/libraries/ser/part_fields.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/util/classify.h"
#include "platform/records/external_function.h"
#include "platform/records/part_flags.h"
#include "platform/records/part_types.h"
#include "platform/windows/text.h"
#include "platform/windows/ui/controls.h"

namespace {

constexpr double kLargestDimension = 99999;
constexpr double kLongestCollar = 32767;
constexpr double kLargestSetting = 9999;
constexpr std::size_t kLongestRevisionVariable = 20;
constexpr double kLeastTextHeight = 0.1;
constexpr int kLastMarkType = 3;

// The order is that of the record's dimensions: length is at index 0, width at 1, height at 2.
constexpr std::array kDimensionNames = {"length", "width", "height"};

using SoundBlock = decltype(dwptype::soundBlock1);
constexpr int kSoundBands = SoundBlock::size();

// Answers the bits with only this one changed: bits 6 and bit 4 give 2 when the flag is off, and 6
// when it is on.
std::uint16_t layOutBit(DialogForm& form, const char* name, std::uint16_t bits, std::uint16_t bit) {
    return form.flag(name, (bits & bit) != 0) ? bits | bit : bits & ~bit;
}

/// A number that may be absent, which the empty text stands for.
std::optional<float> layOutOptional(DialogForm& form, const char* name, bool isSet, float value,
                                    double largest = std::numeric_limits<float>::max()) {
    // An absent value is shown as empty text and not as 0, so that a real zero can be told from
    // it.
    const auto entered =
        form.custom(name, isSet ? DialogForm::textOf(value) : "", "a number, or nothing");
    // Without an entry the old value stays, and stays absent if it was.
    if (!entered) {
        return isSet ? std::optional(value) : std::nullopt;
    }
    const auto number = win::strictNumber<float>(*entered);
    // Empty text passes unchecked. With a limit of 9999, both 12000 and -12000 are refused as too
    // large, and "abc" is refused as no number.
    if (!entered->empty() && (!number || std::abs(*number) > largest)) {
        throw DialogRefusal(number ? "the number is too large" : "it takes a number, or nothing");
    }
    return number;
}

void layOutSetting(DialogForm& form, dwptype& part) {
    const auto setting =
        layOutOptional(form, "settingValue", part.settingSet, part.settingValue, kLargestSetting);
    // Flag and value change together: a setting that is taken away leaves 0 behind, not its old
    // number.
    part.settingSet = setting.has_value();
    part.settingValue = setting.value_or(0);
}

void layOutSizingFlow(DialogForm& form, dwptype& part) {
    part.sizingFlow = form.number("sizingFlow", part.sizingFlow);
}

void layOutPressureDrop(DialogForm& form, dwptype& part) {
    part.userPressureDrop = form.number("userPressureDrop", part.userPressureDrop);
}

void layOutFlowNode(DialogForm& form, dwptype& part) {
    part.nodeId = form.number("nodeId", part.nodeId);
    if (part.nodeType != 0) {
        return;  // Its values come from its partner.
    }
    // Nodes of cold and hot water edit two values of their own; nodes of other systems have the
    // single flow.
    if (part.systemType == SystemType::kColdWater || part.systemType == SystemType::kHotWater) {
        part.value4001 = form.number("value4001", part.value4001);
        part.value4002 = form.number("value4002", part.value4002);
    } else {
        part.nodeFlow = form.number("nodeFlow", part.nodeFlow);
    }
    layOutPressureDrop(form, part);
}

void layOutPipeEquipment(DialogForm& form, dwptype& part) {
    // Only the setting depends on how the record is filled; the fields below are there for all
    // pipe equipment.
    if (part.filledByDevice || part.filledByComponent) {
        layOutSetting(form, part);
    }
    part.heatingPower = form.number("heatingPower", part.heatingPower);
    const auto value = layOutOptional(form, "value4013", part.value4013Set, part.value4013);
    part.value4013Set = value.has_value();
    part.value4013 = value.value_or(0);
    layOutSizingFlow(form, part);
}

/// What only some kinds of pathway object have.
void layOutValues(DialogForm& form, dwptype& part) {
    const char type = part.typeCode;
    const bool isAirDevice = Classify::partIsAirDevice(type);
    // An air device filled as a device gets sizing flow, collar length, pressure drop and the
    // percentage flag. A zone valve filled as a component gets pressure drop, the percentage flag
    // and the setting.
    const bool hasOwnDrop = isAirDevice || type == PartType::kOtherAirComponent;
    const bool isSetValve = type == PartType::kZoneValve || type == PartType::kRadiatorValve;
    if (part.filledByDevice && isAirDevice) {
        layOutSizingFlow(form, part);
        // `PartDialog::show` compares this with the length at the first showing to choose its
        // answer.
        part.collarLength = form.number("collarLength", part.collarLength, 0, kLongestCollar);
    }
    if (part.filledByFlowNode) {
        layOutFlowNode(form, part);
    }
    if (part.filledByComponent || (part.filledByDevice && hasOwnDrop)) {
        layOutPressureDrop(form, part);
    }
    if (isSetValve || hasOwnDrop) {
        part.flags = layOutBit(form, "percentageSet", part.flags, PathwayFlag::kPercentageSet);
    }
    if (isSetValve) {
        layOutSetting(form, part);
    }
    if (duc_hasValveFields(type)) {
        part.lockFlags = layOutBit(form, "sizeLocked", part.lockFlags, LockFlag::kSize);
        part.flags =
            layOutBit(form, "zoneValvePartner", part.flags, PathwayFlag::kZoneValvePartner);
    } else if (type == PartType::kPipeEquipment) {
        layOutPipeEquipment(form, part);
    } else if (type == PartType::kSewerDevice) {
        layOutSizingFlow(form, part);
    }
}

// `applied` holds the dimensions from the start of this showing. Entries reach the record at once,
// but OK is refused while they differ: after 1000 becomes 1200, only Apply or typing 1000 again
// leads on.
void layOutBox(DialogForm& form, dwptype& part, const std::vector<float>& applied) {
    for (std::size_t index = 0; index < kDimensionNames.size(); ++index) {
        part.dimensions.set(index, form.number(kDimensionNames[index], part.dimensions[index], 1,
                                               kLargestDimension));
    }
    if (part.dimensions.first(kDimensionNames.size()) != applied) {
        form.refuseOk("the dimensions are not applied: press Apply");
    }
}

// Index is offered for each part; the other buttons need a pathway object or a certain filling.
void offerActions(DialogForm& form, const dwptype& part) {
    if (part.filledBySegment) {
        form.button("Size", PartDialogCode::kSize);
    }
    // Fittings and flow nodes take their insulation from the runs.
    if (ser_isPathwayObject(part) && !part.filledByConnector && !part.filledByFlowNode) {
        form.button("Insulation", PartDialogCode::kInsulation);
    }
    if (ser_isPathwayObject(part)) {
        form.button("Move", PartDialogCode::kMove);
    }
    if (part.filledByBox) {
        form.button("Apply", PartDialogCode::kApplyDimensions);
    }
    form.button("Index", PartDialogCode::kRunningIndex);
    if (ser_isPathwayObject(part)) {
        form.button("Custom", PartDialogCode::kCustom);
    }
}

// An air device must also be filled as a device to offer products. Parts with valve fields and
// access panels need only be pathway objects.
bool offersProducts(const dwptype& part) {
    return ser_isPathwayObject(part) &&
           ((part.filledByDevice && Classify::partIsAirDevice(part.typeCode)) ||
            duc_hasValveFields(part.typeCode) || part.typeCode == PartType::kAccessPanel);
}

/// Answers the block's new length.
std::int16_t layOutSoundBlock(DialogForm& form, const char* name, SoundBlock& block,
                              std::int16_t length) {
    // The text says eight in words, so it must change along with the size of the record's sound
    // blocks.
    constexpr const char* kLimits = "eight numbers, or nothing";
    std::string shown;
    // A block whose length is not the full number of bands is shown as empty, never in part.
    for (const float level : block.first(length == kSoundBands ? kSoundBands : 0)) {
        shown += (shown.empty() ? "" : " ") + DialogForm::textOf(level);
    }
    const auto entered = form.custom(name, shown, kLimits);
    if (!entered) {
        return length;
    }
    // Words that are no numbers are dropped from the levels, and the unequal counts then reveal
    // them: "1 2 x 4 5 6 7 8" has eight words but seven levels.
    const std::vector<std::string_view> words = win::splitWords(*entered);
    std::vector<float> levels;
    for (const std::string_view word : words) {
        if (const auto level = win::strictNumber<float>(word)) {
            levels.push_back(*level);
        }
    }
    if (levels.size() != words.size() || (!levels.empty() && levels.size() != kSoundBands)) {
        throw DialogRefusal(std::string("it takes ") + kLimits);
    }
    // The block changes only after the checks, so a refused entry leaves the old levels in place.
    return static_cast<std::int16_t>(block.assign(levels));
}

void layOutExternalDevice(DialogForm& form, dwptype& part) {
    using namespace ExternalFunction;
    // The function decides the fields: a joint has only the pressure drop, a radiator also the
    // sizing flow, and a terminal device two sound blocks on top of these. Functions not tested
    // here add nothing to the common fields.
    const int function = part.externalFunction;
    const bool hasSizingFlow =
        function == kTerminalDevice || function == kRadiator || function == kOtherPipeDevice;
    if (hasSizingFlow || function == kJoint || function == kWaterDevice) {
        layOutPressureDrop(form, part);
    }
    if (hasSizingFlow) {
        layOutSizingFlow(form, part);
    }
    if (function == kTerminalDevice) {
        part.soundBlock1Length =
            layOutSoundBlock(form, "soundBlock1", part.soundBlock1, part.soundBlock1Length);
        part.soundBlock2Length =
            layOutSoundBlock(form, "soundBlock2", part.soundBlock2, part.soundBlock2Length);
    } else if (function == kWaterDevice) {
        part.value4001 = form.number("value4001", part.value4001);
    }
}

void layOutRevisionMark(DialogForm& form, CQmRevisionMark& mark) {
    // The form works in UTF-8 and the mark in UTF-16, so the style names are converted on the way
    // in and the chosen one on the way back.
    std::vector<DialogChoice> styles;
    for (const ustr& name : ser_textStyles()) {
        styles.push_back({win::toUtf8(name)});
    }
    mark.markType = form.number("markType", mark.markType, 0, kLastMarkType);
    mark.textHeight = form.number("textHeight", mark.textHeight, kLeastTextHeight);
    mark.textStyle = win::toUtf16(form.choice("textStyle", win::toUtf8(mark.textStyle), styles));
}

// `kOk` is 1, the value of IDOK, and `kCancelled` is 0. The external connector and revision
// dialogs promise just these answers, so the two codes cannot be renumbered freely.
LibraryDialog propertiesDialog(std::string_view name, std::string_view title, bool isEditable) {
    return {.library = kDucLibrary,
            .name = name,
            .title = title,
            .okCode = PartDialogCode::kOk,
            .cancelCode = PartDialogCode::kCancelled,
            .isEditable = isEditable};
}

}  // namespace

bool duc_hasValveFields(char type) {
    return Classify::partIsValve(type) || type == PartType::kOtherPipeComponent;
}

// The collar length is remembered here and not in `show`, so it lasts through all showings of one
// dialog.
PartDialog::PartDialog(HWND /*parent*/, dwptype& part, bool isEditable)
    : part_(part), isEditable_(isEditable), firstCollarLength_(part.collarLength) {}

int PartDialog::show(bool isChanged, bool /*isPlanView*/) {
    // Read anew at each showing, so after Apply the box's new dimensions become the ones that OK
    // accepts.
    const std::vector<float> applied = part_.dimensions.first(kDimensionNames.size());
    const char* title = isChanged ? "Part properties (changed)" : "Part properties";
    const int code =
        propertiesDialog("vyldlg_part_properties", title, isEditable_).show([&](DialogForm& form) {
            ser_layOutPart(form, part_, duc_typeName(part_), offersProducts(part_));
            if (part_.filledByBox) {
                layOutBox(form, part_, applied);
            }
            if (ser_isPathwayObject(part_)) {
                layOutValues(form, part_);
            }
            offerActions(form, part_);
        });
    // Measured from the first showing: a collar changed from 100 to 150 before a Move still gives
    // `kOkWithCollar` at the later OK. If it is set back to 100, plain `kOk` results. Cancel and
    // the action codes pass through unchanged.
    const bool hasNewCollar = part_.collarLength != firstCollarLength_;
    return code == PartDialogCode::kOk && hasNewCollar ? PartDialogCode::kOkWithCollar : code;
}

int vyldlg_part_properties_extPartConnector(HWND /*parent*/, dwptype& part, bool isEditable) {
    return propertiesDialog(__func__, "External connector", isEditable).show([&](DialogForm& form) {
        ser_layOutPart(form, part, duc_typeName(part), /*offersProducts=*/false);
        if (part.filledByDevice) {
            // Devices have fields by function. Among connectors only a fan has more than the
            // common ones, namely its sound block.
            layOutExternalDevice(form, part);
        } else if (part.filledByConnector && part.externalFunction == ExternalFunction::kFan) {
            part.soundBlock3Length =
                layOutSoundBlock(form, "soundBlock3", part.soundBlock3, part.soundBlock3Length);
        }
    });
}

int vyldlg_part_properties_qmobject(HWND /*parent*/, CQmRevisionObject& label, bool isEditable) {
    // Null for a label that is no revision mark; it is then shown as a cloud, without the mark's
    // type and text fields.
    auto* mark = dynamic_cast<CQmRevisionMark*>(&label);
    return propertiesDialog(__func__, "Object properties", isEditable).show([&](DialogForm& form) {
        form.shown("type", mark ? "Revision mark" : "Revision cloud");
        form.shown("system", label.systemName);
        label.revisionVariable =
            form.text("revisionVariable", label.revisionVariable, kLongestRevisionVariable);
        if (mark) {
            layOutRevisionMark(form, *mark);
        }
    });
}

void propdlg_fillList(HWND list, const dwptype& part) {
    for (const PartFact& fact : ser_partFacts(part, duc_typeName(part))) {
        // The tab divides the row's text into name and value, one for each column.
        win::addItem(list, {fact.name + '\t' + fact.value});
    }
}
