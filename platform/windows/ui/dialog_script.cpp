// The words that drive a dialog, and its picture in text.

#include <algorithm>
#include <map>
#include <stdexcept>

#include "platform/windows/internal/actions.h"
#include "platform/windows/internal/dialog_words.h"
#include "platform/windows/internal/script.h"
#include "platform/windows/internal/window_table.h"
#include "platform/windows/ui/dialog.h"
#include "platform/windows/ui/user.h"
#include "platform/windows/ui/user_actions.h"

namespace win {
namespace {

using namespace internal;
using Refusal = std::invalid_argument;
using Suits = std::function<bool(const Window&)>;

bool anyKind(const Window&) {
    return true;
}

/// "verb words... = value"
struct Line {
    HWND dialog;
    Words words;
    std::optional<std::string> valueText;

    /// As written, or between double quotes when it has blanks at its ends.
    std::string value() const {
        if (!valueText) {
            throw Refusal("\"=\" and a value are missing");
        }
        const std::string& text = *valueText;
        const bool isQuoted = text.size() >= 2 && text.front() == '"' && text.back() == '"';
        return isQuoted ? text.substr(1, text.size() - 2) : text;
    }

    HWND control(const Suits& suits) { return controlAt(words.text(), suits); }

    /// "dialog", an id, or "101/56" for control 56 inside control 101.
    HWND controlAt(std::string_view path, const Suits& suits) const {
        if (path == "dialog") {
            return dialog;
        }
        const std::size_t slash = path.rfind('/');
        const HWND outer = slash == path.npos ? dialog : controlAt(path.substr(0, slash), anyKind);
        const auto id = strictNumber<int>(path.substr(slash + 1));
        const HWND found = id ? findControl(outer, *id, suits) : nullptr;
        if (!found) {
            throw Refusal("there is no control " + std::string(path));
        }
        return found;
    }
};

/// Turns the answer of an action into the reason why it was refused.
void require(bool done, HWND control, const std::string& otherwise) {
    if (!done) {
        throw Refusal(!isWindowVisible(control) ? "the control is hidden"
                      : !isReachable(control)   ? "the control is disabled"
                                                : otherwise);
    }
}

std::string cellsOf(std::string text) {
    std::ranges::replace(text, '\t', '|');
    return text;
}

void press(Line& line) {
    const HWND button = line.control(&Window::isClickable);
    require(click(button), button, "the control is no button");
}

void setCheck(Line& line, bool checked) {
    const HWND button = line.control(&Window::isCheckable);
    require(clickToState(button, checked), button, "no click does that to the control");
}

void type(Line& line) {
    const HWND edit = line.control(&Window::takesText);
    require(typeOver(edit, line.value()), edit, "the control takes no text");
}

void select(Line& line) {
    const HWND list = line.control(&Window::hasItems);
    const int index = line.valueText ? indexOfItem(list, line.value()) : line.words.number();
    require(choose(list, index), list, "the control has no such item");
}

void sort(Line& line) {
    const HWND list = line.control(&Window::hasItems);
    require(clickHeader(list, line.words.number()), list, "the control has no such column");
}

void resize(Line& line) {
    const POINT size = {line.words.number(), line.words.number()};
    require(windowResize(line.dialog, size.x, size.y), line.dialog, "the dialog has a fixed size");
}

/// The dialog, or the control that follows the word "in".
HWND windowUnderMouse(Line& line, POINT at) {
    if (line.words.atEnd()) {
        return line.dialog;
    }
    if (line.words.text() != "in") {
        throw Refusal("only \"in\" and a control may follow the place");
    }
    const HWND control = line.control(anyKind);
    const RECT area = clientRect(control);
    const bool isInside = at.x >= 0 && at.y >= 0 && at.x < area.right && at.y < area.bottom;
    require(isReachable(control) && isInside, control, "the place lies outside the control");
    return control;
}

void sendMouse(Line& line, unsigned message) {
    const POINT at = {line.words.number(), line.words.number()};
    const HWND window = windowUnderMouse(line, at);
    if (message == WM_CONTEXTMENU) {
        const POINT onScreen = clientToScreen(window, at);
        sendMessage(window, message, reinterpret_cast<WPARAM>(window),
                    makeParam(onScreen.x, onScreen.y));
    } else if (!click(window)) {
        sendMessage(window, message, 0, makeParam(at.x, at.y));
    }
}

int idOfDefaultButton(HWND dialog) {
    for (const HWND control : childrenOf(dialog)) {
        if (find(control)->has(kDefault)) {
            return controlId(control);
        }
    }
    return IDOK;
}

/// The dialog gets the command even when it has no such button.
void pressKey(Line& line) {
    const std::string key = line.words.text();
    if (key != "enter" && key != "escape") {
        throw Refusal("the keys are \"enter\" and \"escape\"");
    }
    const int id = key == "enter" ? idOfDefaultButton(line.dialog) : IDCANCEL;
    const HWND button = dialogItem(line.dialog, id);
    if (!button || isWindowEnabled(button)) {
        sendMessage(line.dialog, WM_COMMAND, makeParam(id, BN_CLICKED),
                    reinterpret_cast<LPARAM>(button));
    }
}

std::string placeOf(HWND control) {
    const RECT rect = rectInParent(control);
    return std::to_string(rect.left) + ' ' + std::to_string(rect.top) + ' ' +
           std::to_string(rect.width()) + ' ' + std::to_string(rect.height());
}

/// What there is to see of the control, in the terms of the expectation `what`.
std::string observe(Line& line, const std::string& path, const std::string& what) {
    const auto control = [&](const Suits& suits) { return line.controlAt(path, suits); };
    if (what == "checked" || what == "unchecked") {
        return isChecked(control(&Window::isCheckable)) ? "checked" : "unchecked";
    }
    if (what == "enabled" || what == "disabled") {
        return isWindowEnabled(control(anyKind)) ? "enabled" : "disabled";
    }
    if (what == "visible" || what == "hidden") {
        return isWindowVisible(control(anyKind)) ? "visible" : "hidden";
    }
    if (what == "focused") {
        const auto hasFocus = [](const Window& window) { return &window == find(focusedWindow()); };
        return control(hasFocus) == focusedWindow() ? what : "without the focus";
    }
    if (what == "text") {
        return windowText(control(anyKind));
    }
    if (what == "place") {
        return placeOf(control(anyKind));
    }
    const HWND list = control(&Window::hasItems);
    if (what == "selection") {
        return std::to_string(selectedItem(list));
    }
    if (what == "count") {
        return std::to_string(itemsOf(list).size());
    }
    if (what == "item") {
        const std::size_t index = line.words.number();
        return index < itemsOf(list).size() ? cellsOf(itemsOf(list)[index].text) : "no such item";
    }
    throw Refusal("nothing like " + inQuotes(what) + " can be expected");
}

void expect(Line& line) {
    const std::string path = line.words.text();
    const std::string what = line.words.atEnd() ? "text" : line.words.text();
    const std::string seen = observe(line, path, what);
    if (seen != (line.valueText ? line.value() : what)) {
        throw Refusal("found " + inQuotes(seen));
    }
}

using Verbs = std::map<std::string_view, void (*)(Line&)>;

const Verbs& verbs() {
    static const Verbs kVerbs = {
        {"press", press},
        {"check", [](Line& line) { setCheck(line, true); }},
        {"uncheck", [](Line& line) { setCheck(line, false); }},
        {"text", type},
        {"select", select},
        {"sort", sort},
        {"resize", resize},
        {"click", [](Line& line) { sendMouse(line, WM_LBUTTONDOWN); }},
        {"doubleclick", [](Line& line) { sendMouse(line, WM_LBUTTONDBLCLK); }},
        {"rightclick", [](Line& line) { sendMouse(line, WM_CONTEXTMENU); }},
        {"key", pressKey},
        {"dismiss", [](Line& line) { windowClose(line.dialog); }},
        {"look", [](Line& line) { show(describeDialog(line.dialog)); }},
        {"expect", expect},
    };
    return kVerbs;
}

std::string verbList() {
    std::string list;
    for (const auto& [verb, action] : verbs()) {
        list += (list.empty() ? "" : ", ") + std::string(verb);
    }
    return list;
}

std::string describeControl(HWND control) {
    const Window& window = *find(control);
    std::string line = std::to_string(window.id) + ' ' + window.className;
    const auto add = [&](bool holds, const std::string& word) { line += holds ? ' ' + word : ""; };
    add(window.isCheckable(), window.isChecked ? "[x]" : "[ ]");
    add(!window.text.empty() || window.takesText(), inQuotes(window.text));
    for (const Column& column : window.columns) {
        line += (&column == &window.columns.front() ? ' ' : '|') + column.heading;
    }
    add(!window.picture.empty(), "picture " + window.picture);
    add(window.has(kReadOnly), "readonly");
    add(window.has(kDisabled), "disabled");
    add(control == focusedWindow(), "focused");
    return line;
}

void describeInside(HWND parent, const std::string& indent, std::string& text) {
    const auto items = itemsOf(parent);
    for (int index = 0; index < std::ssize(items); ++index) {
        text += '\n' + indent + std::string(2 * std::max(items[index].level, 0), ' ') +
                (index == selectedItem(parent) ? "> " : "  ") + std::to_string(index) + ": " +
                cellsOf(items[index].text);
    }
    for (const HWND child : childrenOf(parent)) {
        if (find(child)->has(kHidden)) {
            continue;
        }
        const bool isPage = find(child)->kind == Kind::Dialog;
        text += isPage ? "" : '\n' + indent + describeControl(child);
        describeInside(child, isPage ? indent : indent + "  ", text);
    }
}

}  // namespace

bool internal::isDialogWord(std::string_view word) {
    return verbs().contains(word);
}

std::string describeDialog(HWND dialog) {
    if (!isWindow(dialog)) {
        return {};
    }
    std::string text = "dialog " + inQuotes(windowText(dialog));
    describeInside(dialog, "  ", text);
    return text;
}

std::optional<std::string> playDialogLine(HWND dialog, std::string_view text) {
    if (!isWindow(dialog)) {
        return "the dialog is not open";
    }
    const std::size_t equals = text.find('=');
    Line line{dialog, Words(text.substr(0, equals))};
    if (equals != text.npos) {
        line.valueText = trimmed(text.substr(equals + 1));
    }
    try {
        const std::string verb = line.words.text();
        if (!isDialogWord(verb)) {
            throw Refusal("unknown word " + inQuotes(verb) + "; the dialog takes " + verbList());
        }
        verbs().at(verb)(line);
    } catch (const Refusal& refusal) {
        return refusal.what();
    }
    return std::nullopt;
}

}  // namespace win
