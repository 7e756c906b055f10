/*
 * Drives a dialog without a window and answers the code of the button that closes it. `show` logs
 * the call, then replays the first queued answer or, when none waits, plays lines from the script
 * and after them from the terminal. Both ways meet in `enter` and `press`, which throw a
 * DialogRefusal for input the dialog does not take. No form is kept between steps: a step that
 * needs one runs the caller's layout on a new DialogForm, so the values live in the caller's data
 * and a layout must bear being run many times.
 */
#include "platform/libraries/frame/library_dialog.h"

#include <algorithm>
#include <array>
#include <deque>
#include <optional>
#include <string>
#include <utility>

#include "platform/libraries/frame/call_log.h"
#include "platform/windows/text.h"
#include "platform/windows/ui/user.h"

namespace {

// One queue for all dialogs, first in, first out; a showing takes one answer from its front.
std::deque<LibraryDialogAnswer> script;

// A new word needs an entry here, a branch in `play` and a mention in `kWordsTaken`.
constexpr std::array<std::string_view, 4> kWords = {"field", "expect", "look", "button"};
constexpr std::string_view kWordsTaken =
    "field NAME = VALUE, expect NAME = VALUE, look, button NAME";

bool isDialogWord(std::string_view word) {
    return std::ranges::find(kWords, word) != kWords.end();
}

std::string inQuotes(std::string_view text) {
    return '"' + std::string(text) + '"';
}

/// "NAME = VALUE"; a value between double quotes keeps the blanks at its ends.
DialogEntry entryOf(std::string_view text) {
    // The first "=" divides, so a value may hold more of them: "a = b=c" enters "b=c" in "a".
    const std::size_t equals = text.find('=');
    if (equals == text.npos) {
        throw DialogRefusal("\"=\" and a value are missing");
    }
    std::string_view value = win::trimmed(text.substr(equals + 1));
    // With fewer than two characters, a lone quote would count as both the opening and the closing
    // one. A pair with nothing between gives the empty value.
    if (value.size() >= 2 && value.front() == '"' && value.back() == '"') {
        value = value.substr(1, value.size() - 2);
    }
    return {std::string(win::trimmed(text.substr(0, equals))), std::string(value)};
}

template <class Named>
std::string namesOf(const std::vector<Named>& items) {
    std::string names;
    for (const Named& item : items) {
        names += (names.empty() ? "" : ", ") + item.name;
    }
    return names.empty() ? "none" : names;
}

// The answer refers into `form`. A caller that passes a temporary form must be done with it, or
// copy from it, within the same expression.
const DialogForm::Field& fieldNamed(const DialogForm& form, const std::string& name) {
    const auto field = std::ranges::find(form.fields(), name, &DialogForm::Field::name);
    if (field == form.fields().end()) {
        throw DialogRefusal("there is no field " + inQuotes(name) + "; the fields are " +
                            namesOf(form.fields()));
    }
    return *field;
}

/// Choices with labels take a line each.
std::string describeField(const DialogForm::Field& field) {
    std::string text = "  " + field.name + " = " + (field.value.empty() ? "\"\"" : field.value);
    // Limits win over choices, which are then not listed.
    if (!field.limits.empty()) {
        return text + "  [" + field.limits + ']';
    }
    const bool hasLabels = std::ranges::any_of(
        field.choices, [](const DialogChoice& choice) { return !choice.label.empty(); });
    for (const DialogChoice& choice : field.choices) {
        const std::string value = choice.value.empty() ? "\"\"" : choice.value;
        if (hasLabels) {
            text += "\n    " + value + ": " + choice.label;
        } else {
            // Comparing addresses finds the first choice, which opens the bracket: the choices 0
            // and 1 without labels give "  [0 | 1]".
            text += (&choice == &field.choices.front() ? "  [" : " | ") + value;
        }
    }
    // The bracket is closed just where the loop has opened one.
    return hasLabels || field.choices.empty() ? text : text + ']';
}

std::string describeRows(const DialogForm& form) {
    std::string text;
    for (const std::string& row : form.rows()) {
        text += "\n  " + row;
    }
    return text;
}

/// One showing of a dialog, until a button has closed it.
class Showing {
public:
    // Dialog and layout are held by reference and must outlive the showing.
    Showing(const LibraryDialog& dialog, const LibraryDialog::Layout& layOut)
        : dialog_(dialog), layOut_(layOut), name_("dialog " + inQuotes(dialog.title)) {}

    int takeAnswer(const LibraryDialogAnswer& answer) {
        // A cancelling answer returns before its entries are applied, unlike `field` lines before
        // a Cancel, which have taken effect by then.
        if (answer.closingCode == dialog_.cancelCode) {
            return dialog_.cancelCode;
        }
        try {
            for (const DialogEntry& entry : answer.entries) {
                enter(entry);
            }
            // `press` also accepts a code written as text, and it either sets `pressed_` or
            // throws, so the next line can rely on it.
            press(std::to_string(answer.closingCode));
            return pressed_->code;
        } catch (const DialogRefusal& refusal) {
            // Entries made before the refused one stay in effect, although the dialog answers a
            // Cancel.
            reportLibraryProblem(name_ + ": " + refusal.what());
            return dialog_.cancelCode;
        }
    }

    int readLines() {
        win::record(describe());
        // The terminal is asked when the script yields no line. A refused line still counts as
        // played, so the loop goes on until a button is pressed or both sources are out of lines.
        while (!pressed_ && (playScriptLine() || playTypedLine())) {}
        // `look` and an answered prompt have shown the rows already; this prints them for a report
        // that had neither.
        if (dialog_.isReport && !wasSeen_) {
            win::show(name_ + describeRows(laidOut()));
        }
        if (pressed_) {
            win::show(name_ + " -> " + pressed_->name);
            return pressed_->code;
        }
        // Lines were played but none closed the dialog, which counts as a failure of the script; a
        // dialog without any script lines is merely cancelled.
        if (wasScripted_) {
            win::reportFailure(name_ + " was left open by the script");
        } else if (!dialog_.isReport) {
            win::show(name_ + " -> Cancel (nobody answered)");
        }
        return dialog_.cancelCode;
    }

private:
    bool playScriptLine() {
        const auto line = win::takeScriptLine(isDialogWord);
        if (!line) {
            return false;
        }
        wasScripted_ = true;
        if (const auto refusal = play(*line)) {
            win::reportFailure(name_ + ", " + inQuotes(*line) + ": " + *refusal);
        }
        return true;
    }

    bool playTypedLine() {
        // The description precedes the prompt until the user has seen it once.
        const auto line = win::askUser((wasSeen_ ? "" : describe() + '\n') + "dialog> ");
        if (!line) {
            return false;
        }
        // Set after a line has come, so a report still prints its rows when there is nobody to
        // answer.
        wasSeen_ = true;
        if (const auto refusal = play(*line)) {
            win::show(*refusal);
        }
        return true;
    }

    /// Answers why the line was refused.
    std::optional<std::string> play(std::string_view line) {
        win::record(line);
        line = win::trimmed(line);
        // Without a blank the whole line is the word and `rest` is empty; "button OK" splits into
        // "button" and "OK".
        const std::string_view word = line.substr(0, line.find_first_of(" \t"));
        const std::string_view rest = win::trimmed(line.substr(word.size()));
        try {
            if (word == "field") {
                enter(entryOf(rest));
            } else if (word == "expect") {
                expect(entryOf(rest));
            } else if (word == "look") {
                win::show(describe());
                wasSeen_ = true;
            } else if (word == "button") {
                press(rest);
            } else {
                return "unknown word " + inQuotes(word) + "; the dialog takes " +
                       std::string(kWordsTaken);
            }
        } catch (const DialogRefusal& refusal) {
            return refusal.what();
        }
        return std::nullopt;
    }

    // Running the layout is also what carries an entry into the caller's data, hence a const
    // method that can still change the record behind the dialog.
    DialogForm laidOut(const DialogEntry* entry = nullptr) const {
        DialogForm form(entry, dialog_.isEditable);
        layOut_(form);
        return form;
    }

    void enter(const DialogEntry& entry) const {
        // A first layout without the entry checks the field, so that an unknown or read-only one
        // is refused before anything is changed.
        if (!fieldNamed(laidOut(), entry.field).isEditable) {
            throw DialogRefusal(inQuotes(entry.field) + " is read-only");
        }
        try {
            // The form is dropped; the run is made for its effect on the caller's data and for the
            // refusals it may throw.
            laidOut(&entry);
        } catch (const DialogRefusal& refusal) {
            throw DialogRefusal(inQuotes(entry.field) + " refuses " + inQuotes(entry.text) + ": " +
                                refusal.what());
        }
    }

    void expect(const DialogEntry& wanted) const {
        // Copied, because the form is gone after this statement. The comparison is by exact text,
        // so "1" does not match "1.0".
        const std::string seen = fieldNamed(laidOut(), wanted.field).value;
        if (seen != wanted.text) {
            throw DialogRefusal("found " + inQuotes(seen));
        }
    }

    std::vector<DialogForm::Button> buttonsOf(const DialogForm& form) const {
        // OK must stay first, since `press` knows it by its position.
        std::vector<DialogForm::Button> buttons = {{"OK", dialog_.okCode},
                                                   {"Cancel", dialog_.cancelCode}};
        buttons.insert(buttons.end(), form.buttons().begin(), form.buttons().end());
        return buttons;
    }

    void press(std::string_view nameOrCode) {
        const DialogForm form = laidOut();
        const std::vector<DialogForm::Button> buttons = buttonsOf(form);
        // Either the name in any case or the code will do: with the default codes, "ok" and "1"
        // press the same button.
        const auto button = std::ranges::find_if(buttons, [&](const DialogForm::Button& offered) {
            return win::equalsIgnoringCase(offered.name, nameOrCode) ||
                   offered.code == win::strictNumber<int>(nameOrCode);
        });
        if (button == buttons.end()) {
            throw DialogRefusal("there is no button " + inQuotes(nameOrCode) +
                                "; the buttons are " + namesOf(buttons));
        }
        // A refusal by the form holds back OK alone; Cancel and the form's own buttons still close
        // the dialog.
        if (button == buttons.begin() && !form.okRefusal().empty()) {
            throw DialogRefusal(form.okRefusal());
        }
        pressed_ = *button;
    }

    std::string describe() const {
        const DialogForm form = laidOut();
        std::string text = name_ + describeRows(form);
        for (const DialogForm::Field& field : form.fields()) {
            text += '\n' + describeField(field);
        }
        return text + "\n  buttons: " + namesOf(buttonsOf(form));
    }

    const LibraryDialog& dialog_;
    const LibraryDialog::Layout& layOut_;
    std::string name_;
    std::optional<DialogForm::Button> pressed_;
    bool wasScripted_ = false;
    bool wasSeen_ = false;
};

}  // namespace

void LibraryDialogScript::push(LibraryDialogAnswer answer) {
    script.push_back(std::move(answer));
}

std::size_t LibraryDialogScript::pendingCount() {
    return script.size();
}

void LibraryDialogScript::clear() {
    script.clear();
}

int LibraryDialog::show(const Layout& layOut) const {
    CallLog::enter(library, name, ordinal);
    Showing showing(*this, layOut);
    if (script.empty()) {
        return showing.readLines();
    }
    // The answer leaves the queue before it is played, so a dialog shown from within `layOut`
    // would take the next one and not this one again.
    const LibraryDialogAnswer answer = std::move(script.front());
    script.pop_front();
    return showing.takeAnswer(answer);
}
