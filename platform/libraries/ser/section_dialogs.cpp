/*
 * Runs the dialogs that create and edit section marks and that create and update sections. Each of
 * the four entry points works on a copy of the caller's values, which the layout functions read
 * and write through the form. The copy is written back only when show reports OK, so a cancelled
 * dialog leaves the caller's values as they were.
 */
#include "platform/libraries/ser/section_dialogs.h"

#include <array>

#include "platform/libraries/frame/library_dialog.h"
#include "platform/libraries/ser/zirn_ser.h"

namespace {

constexpr int kOptionsOrdinal = 201;
constexpr std::size_t kLongestText = 255;
/// While no project is open.
constexpr double kUsualTextHeight = 175;

// The order matters twice: layOutOptions derives the field names from it, and the first
// kOptionsThatCut are switched on for a new section. A member moved here would appear under
// another field's name.
constexpr std::array kOptions{
    &SectionOptions::option1, &SectionOptions::option2, &SectionOptions::option3,
    &SectionOptions::option4, &SectionOptions::option5, &SectionOptions::option6,
    &SectionOptions::option7, &SectionOptions::option8, &SectionOptions::option9};
constexpr std::size_t kOptionsThatCut = 6;

// True only for the OK code; whatever else the dialog answers counts as cancelled.
bool show(std::string_view name, int ordinal, std::string_view title,
          const LibraryDialog::Layout& layOut) {
    const LibraryDialog dialog{.library = "ZirnSer",
                               .name = name,
                               .ordinal = ordinal,
                               .title = title,
                               .okCode = SectionDialog::kOk,
                               .cancelCode = SectionDialog::kCancelled};
    return dialog.show(layOut) == SectionDialog::kOk;
}

// Built anew at each layout, so it follows the text styles that exist at that moment.
std::vector<DialogChoice> textStyleChoices() {
    std::vector<DialogChoice> choices;
    for (const ustr& name : ser_textStyles()) {
        choices.push_back({win::toUtf8(name), {}});
    }
    return choices;
}

// All fields are laid out whatever isPolygon and hasReference say, so a depth or reference level
// that is idle for now is kept.
void layOutMark(DialogForm& form, SectionMarkProperties& mark) {
    mark.label = form.text("label", mark.label, kLongestText);
    mark.textStyleName = win::toUtf16(
        form.choice("textStyleName", win::toUtf8(mark.textStyleName), textStyleChoices()));
    mark.textHeight = form.number("textHeight", mark.textHeight, 0);
    // The choices are keyed by the style number as text, "1" for filled and "2" for open. "0"
    // stands for the barb, which has no constant of its own.
    mark.arrowStyle = static_cast<std::int16_t>(
        form.choice("arrowStyle", mark.arrowStyle,
                    {{"0", "barb"},
                     {std::to_string(SectionArrowStyle::kFilled), "filled"},
                     {std::to_string(SectionArrowStyle::kOpen), "open"}}));
    mark.lowerLevel = form.number("lowerLevel", mark.lowerLevel);
    mark.upperLevel = form.number("upperLevel", mark.upperLevel);
    mark.depth = form.number("depth", mark.depth, 0);
    mark.isPolygon = form.flag("isPolygon", mark.isPolygon);
    mark.secondText = form.text("secondText", mark.secondText, kLongestText);
    mark.hasReference = form.flag("hasReference", mark.hasReference);
    mark.referenceLevel = form.number("referenceLevel", mark.referenceLevel);
}

void layOutOptions(DialogForm& form, SectionOptions& options) {
    for (std::size_t index = 0; index < kOptions.size(); ++index) {
        // A reference into the caller's struct, so the assignment below changes the option itself.
        // Index 0 is option1 and has the field "option1".
        bool& option = options.*kOptions[index];
        option = form.flag("option" + std::to_string(index + 1), option);
    }
}

}  // namespace

int ser_editSectionMarkDialog(HWND /*parent*/, SectionMarkProperties& mark) {
    SectionMarkProperties entered = mark;
    if (!show(__func__, 0, "Section mark", [&](DialogForm& form) { layOutMark(form, entered); })) {
        return SectionDialog::kCancelled;
    }
    mark = entered;
    return SectionDialog::kOk;
}

int ser_createSectionMarkDialog(HWND /*parent*/, SectionMarkProperties& mark, bool& optionFlag) {
    SectionMarkProperties entered = mark;
    bool enteredFlag = optionFlag;
    // A text height of 0 counts as not set. It becomes the project's default, or 175 when there
    // are no drawing defaults. ser_editSectionMarkDialog has no such step and keeps a 0.
    const auto completeTextHeight = [&] {
        if (entered.textHeight == 0) {
            const DrawingDefaultsRow* defaults = ser_drawingDefaults();
            entered.textHeight = defaults ? defaults->textHeight : kUsualTextHeight;
        }
    };
    // Done before the dialog, so that the form starts with the completed height and not with 0.
    completeTextHeight();
    if (!show(__func__, 0, "Section mark", [&](DialogForm& form) {
            layOutMark(form, entered);
            enteredFlag = form.flag("optionFlag", enteredFlag);
            // Must follow layOutMark, which may have put a 0 back that the user entered.
            completeTextHeight();
        })) {
        return SectionDialog::kCancelled;
    }
    mark = entered;
    optionFlag = enteredFlag;
    return SectionDialog::kOk;
}

int ser_createSectionDialog(HWND /*parent*/, SectionOptions& options,
                            bool architectureUnavailable) {
    SectionOptions entered = options;
    // A new section starts with all six kinds of content chosen, whatever the caller passed in.
    // Options 7 to 9 keep the caller's values.
    for (std::size_t index = 0; index < kOptionsThatCut; ++index) {
        entered.*kOptions[index] = true;
    }
    if (!show(__func__, kOptionsOrdinal, "New section", [&](DialogForm& form) {
            layOutOptions(form, entered);
            // This only adds a notice; the option for architectural objects is laid out all the
            // same.
            if (architectureUnavailable) {
                form.row("The architecture extension is not loaded.");
            }
        })) {
        return SectionDialog::kCancelled;
    }
    options = entered;
    return SectionDialog::kOk;
}

int ser_updateSectionDialog(HWND /*parent*/, SectionOptions& options, SectionUpdateOptions& update,
                            bool electricalUnavailable) {
    // Unlike a new section, an update starts from the options as they were passed in, with none
    // switched on beforehand.
    SectionOptions entered = options;
    SectionUpdateOptions how = update;
    if (!show(__func__, kOptionsOrdinal, "Update section", [&](DialogForm& form) {
            layOutOptions(form, entered);
            how.updateFromMark = form.flag("updateFromMark", how.updateFromMark);
            how.takeNewSourceData = form.flag("takeNewSourceData", how.takeNewSourceData);
            how.rebuildParts = form.flag("rebuildParts", how.rebuildParts);
            if (electricalUnavailable) {
                form.row("The electrical module is not loaded.");
            }
        })) {
        return SectionDialog::kCancelled;
    }
    // Both structs are written back together, so the caller never gets new options with old update
    // settings.
    options = entered;
    update = how;
    return SectionDialog::kOk;
}
