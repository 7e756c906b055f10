#include "platform/windows/ui/message_box.h"

#include <span>

#include "platform/windows/internal/script.h"
#include "platform/windows/internal/state.h"
#include "platform/windows/ui/user.h"

namespace win {
namespace {

constexpr unsigned kKindMask = 0xF;

struct Button {
    int id;
    std::string_view word;
};

struct Beeps {
    int count = 0;
};

/// The last is the one that does no harm when nobody is there.
std::span<const Button> buttonsOf(unsigned style) {
    static constexpr Button kOkCancel[] = {{IDOK, "ok"}, {IDCANCEL, "cancel"}};
    static constexpr Button kYesNoCancel[] = {{IDYES, "yes"}, {IDNO, "no"}, {IDCANCEL, "cancel"}};
    switch (style & kKindMask) {
        case MB_OKCANCEL:
            return kOkCancel;
        case MB_YESNOCANCEL:
            return kYesNoCancel;
        case MB_YESNO:
            return std::span(kYesNoCancel).first(2);
        default:
            return std::span(kOkCancel).first(1);
    }
}

const Button* buttonNamedIn(std::string_view line, std::span<const Button> buttons) {
    const auto words = internal::wordsOf(line);
    for (const Button& button : buttons) {
        if (!words.empty() && equalsIgnoringCase(words.back(), button.word)) {
            return &button;
        }
    }
    return nullptr;
}

const Button& choose(const std::string& box, std::span<const Button> buttons) {
    if (const auto line = takeScriptLine([](auto word) { return word == "answer"; })) {
        if (const Button* button = buttonNamedIn(*line, buttons)) {
            return *button;
        }
        reportFailure(internal::inQuotes(*line) + ": no such button in " + box);
        return buttons.back();
    }
    std::string prompt = box;
    for (const Button& button : buttons) {
        prompt += (&button == &buttons.front() ? " [" : "/") + std::string(button.word);
    }
    while (const auto line = buttons.size() > 1 ? askUser(prompt + "]: ") : std::nullopt) {
        if (const Button* button = buttonNamedIn(*line, buttons)) {
            return *button;
        }
    }
    return buttons.back();
}

}  // namespace

void internal::resetBeeps() {
    the<Beeps>().count = 0;
}

int messageBox(HWND, const Text& text, const Text& caption, unsigned style) {
    const std::string box = "box " + internal::inQuotes(caption) + ": " + text;
    const Button& button = choose(box, buttonsOf(style));
    show(box + " -> " + std::string(button.word));
    return button.id;
}

void beep() {
    ++internal::the<Beeps>().count;
    show("beep");
}

int beepCount() {
    return internal::the<Beeps>().count;
}

}  // namespace win
