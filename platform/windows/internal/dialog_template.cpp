#include "platform/windows/internal/dialog_template.h"

#include <algorithm>
#include <stdexcept>

#include "platform/windows/internal/script.h"

namespace win::internal {
namespace {

constexpr int kUsualFontSize = 8;

constexpr std::pair<std::string_view, Style> kStyleWords[] = {
    {"hidden", kHidden},   {"disabled", kDisabled},  {"readonly", kReadOnly},
    {"default", kDefault}, {"first", kFirstOfGroup}, {"ownerdraw", kOwnerDrawn},
    {"child", kChild},     {"visible", kVisible},    {"resizable", kResizable},
};

unsigned stylesOf(Words& words) {
    unsigned styles = 0;
    while (!words.atEnd()) {
        const std::string word = words.text();
        const auto* known =
            std::ranges::find(kStyleWords, word, &std::pair<std::string_view, Style>::first);
        if (known == std::end(kStyleWords)) {
            throw std::invalid_argument("unknown style " + inQuotes(word));
        }
        styles |= known->second;
    }
    return styles;
}

Window readDialog(Words& words) {
    Window dialog{.kind = Kind::Dialog, .className = "dialog", .text = words.text()};
    dialog.rect = {0, 0, words.number(), words.number()};
    dialog.style = stylesOf(words);
    return dialog;
}

Window readControl(const std::string& className, Words& words) {
    std::optional<Window> control = windowOfClass(className);
    if (!control) {
        throw std::invalid_argument("unknown class " + inQuotes(className));
    }
    control->id = words.number();
    control->text = words.text();
    const POINT corner = {words.number(), words.number()};
    control->rect = RECT{0, 0, words.number(), words.number()}.movedBy(corner);
    control->style = stylesOf(words) | kChild;
    return *control;
}

/// A dialog unit is a quarter of a character's width and an eighth of its height; a character of
/// the usual font takes 6 by 13 pixels.
RECT inPixels(const RECT& units, int fontSize) {
    const auto across = [&](int x) { return x * 6 * fontSize / (4 * kUsualFontSize); };
    const auto down = [&](int y) { return y * 13 * fontSize / (8 * kUsualFontSize); };
    return {across(units.left), down(units.top), across(units.right), down(units.bottom)};
}

}  // namespace

DialogTemplate parseDialogTemplate(std::string_view text) {
    DialogTemplate parsed;
    int fontSize = kUsualFontSize;
    readLines(text, [&](const std::string& first, Words& words) {
        if (first == "dialog") {
            parsed.dialog = readDialog(words);
        } else if (first == "font") {
            words.text();
            fontSize = words.number();
        } else {
            parsed.controls.push_back(readControl(first, words));
        }
    });
    if (parsed.dialog.kind != Kind::Dialog) {
        throw std::invalid_argument("no \"dialog\" line");
    }
    parsed.dialog.rect = inPixels(parsed.dialog.rect, fontSize);
    for (Window& control : parsed.controls) {
        control.rect = inPixels(control.rect, fontSize);
    }
    return parsed;
}

}  // namespace win::internal
