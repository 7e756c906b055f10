/*
 * Lets the user change how a viewport shows ducts and pipes, through an options editor or through
 * typed answers at the prompt. In the typed form changeViewMode copies the current options,
 * askViewMode edits the copy, and only a complete and real change is written back. Where it is
 * written depends on whether the viewport follows the main one. After that the project is stored,
 * the hiding is reset and the affected viewports are regenerated.
 */
#include "shell/commands/viewport_commands.h"

#include <initializer_list>
#include <optional>

#include "drawing/modules/optional_modules.h"
#include "drawing/text/messages.h"
#include "drawing/user/editor_input.h"
#include "editing/hide/hide_reset.h"
#include "editing/viewport_preferences.h"
#include "project/project.h"
#include "project/viewports/viewport_options.h"

namespace {

constexpr CommandScope::Checks kViewportCommand{
    .keepDialogState = true, .allowWithoutFloorOrigin = true, .space = CommandSpace::kEither};

enum class Network { kDucts, kPipes };

struct ViewMode {
    std::int16_t presentation;
    /// For pipes drawn with two lines; nothing leaves it as it is.
    std::optional<bool> valvesAsBodies = {};
};

/// Nothing for any other answer. The prompts don't name the words, so a refusal does.
template <class Value>
std::optional<Value> choose(std::u16string_view prompt,
                            std::initializer_list<std::pair<std::u16string_view, Value>> choices) {
    ustr answer;
    // A cancelled prompt ends quietly; only a wrong word leads to the message below.
    if (!promptString(/*allowSpaces=*/false, prompt, answer)) {
        return std::nullopt;
    }
    ustr words;
    for (const auto& [word, value] : choices) {
        // Case does not matter, so "2d_3d" is accepted for 2D_3D.
        if (qm_wcsicmp(answer, word) == 0) {
            return value;
        }
        words += u" " + ustr(word);
    }
    // By now the loop has passed every choice, so `words` is complete. Answering X to the first
    // question of askViewMode prints "X" is not one of: D P.
    printWideMessage("\n\"%s\" is not one of:%s.\n", answer, words);
    return std::nullopt;
}

/// False when the user has not answered both questions.
bool askViewMode(za2optionstype& display) {
    const auto network =
        choose<Network>(u"[Select mode]:", {{u"D", Network::kDucts}, {u"P", Network::kPipes}});
    if (!network) {
        return false;
    }
    const auto mode =
        choose<ViewMode>(u"[Select view mode]:", {{u"1D", {Presentation::kSingleLine}},
                                                  {u"2D", {Presentation::kDoubleLine}},
                                                  {u"3D", {Presentation::kSolid}},
                                                  {u"2D_2D", {Presentation::kDoubleLine, false}},
                                                  {u"2D_3D", {Presentation::kDoubleLine, true}}});
    if (!mode) {
        return false;
    }

    // Valves concern pipes only, so for ducts 2D_2D and 2D_3D have the same effect as 2D.
    if (network == Network::kDucts) {
        display.ductPresentation = mode->presentation;
        return true;
    }
    display.pipePresentation = mode->presentation;
    // An empty optional equals neither true nor false. After 1D, 2D or 3D both tests fail and the
    // option bit keeps its value, which a plain test for true or else would not achieve.
    if (mode->valvesAsBodies == true) {
        display.options |= DisplayOption::kValvesAsBodies;
    } else if (mode->valvesAsBodies == false) {
        display.options &= ~DisplayOption::kValvesAsBodies;
    }
    return true;
}

void changeViewMode(ZIRNProject& project) {
    const auto searchMain =
        choose<bool>(u"[Search main viewport]:", {{u"On", true}, {u"Off", false}});
    if (!searchMain) {
        return;
    }
    ViewportOptions before;
    getCurrentViewportOptions(before, *searchMain, &project);
    // The edit works on a copy, so that `before` can show whether anything changed.
    ViewportOptions options = before;
    // Asking comes first, as it fills in the options that are compared. Repeating the present mode
    // ends here, without storing or regenerating.
    if (!askViewMode(options.main) ||
        viewportOptionsEqual(options, before, /*ignoreFollow=*/false)) {
        return;
    }

    // A viewport with its own options gets the new ones itself. One that follows the main viewport
    // can change only through the main one, and only if the user answered On; with Off the command
    // ends with nothing changed.
    if (!isCurrentViewportFollowing(&project)) {
        setCurrentViewportOptions(options, &project);
    } else if (*searchMain) {
        setMainViewportOptions(options, &project);
    } else {
        return;
    }
    project.storeToDrawing(/*create=*/false);
    resetViewportHide(/*regenerate=*/false, /*sectionParts=*/true);
    // When the options follow the main viewport, other viewports may show the change too, so all
    // followers are regenerated and not just the current one.
    if (followsMainViewport(options, &project)) {
        regenerateFollowingViewports(&project);
    } else {
        regenerate();
    }
}

}  // namespace

void viewportOptionsCommand() {
    if (const CommandScope command(kViewportCommand); command) {
        bindQmeInterface();
        editViewportOptions(command.project());
    }
}

void changeViewModeCommand() {
    if (const CommandScope command(kViewportCommand); command) {
        bindQmeInterface();
        // Must succeed before the first question is asked, as changeViewMode reads the current
        // options right after it.
        if (prepareViewportOptions(command.project())) {
            changeViewMode(command.project());
        }
    }
}
