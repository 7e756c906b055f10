/*
 * Lays out a dialog's fields and settles what the entry at hand does to them. Editable fields of
 * every kind go through `add`, which records the field and hands back the entered text only when
 * it was meant for that field and differs from the shown value. The typed methods then check the
 * text and throw `DialogRefusal` if it does not fit. Without such a text they return the value
 * they were given, so a layout with no entry changes nothing.
 */
#include "platform/libraries/frame/dialog_form.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <cstdint>

#include "platform/windows/text.h"

namespace {

constexpr std::size_t kMostDecimals = 6;

/// A bound that is only that of the number's type is not worth telling.
constexpr double kLargestToldBound = std::numeric_limits<std::int32_t>::max() - 1;

template <class Number>
std::string fixedText(Number number) {
    // Fixed notation can need more than 300 characters for a very large or very small double.
    std::array<char, 2 * std::numeric_limits<double>::max_exponent10> buffer;
    const auto write = [&](auto... precision) {
        const auto written = std::to_chars(buffer.data(), buffer.data() + buffer.size(), number,
                                           std::chars_format::fixed, precision...);
        return std::string(buffer.data(), written.ptr);
    };
    std::string text = write();
    const std::size_t point = text.find('.');
    // The shortest exact text is kept if it has at most six decimals. Otherwise it is rounded and
    // trimmed: 2.0000001 goes from "2.000000" to "2." and then "2". Whole numbers have no point
    // and skip this, so 100 keeps its zeros.
    if (point != text.npos && text.size() - point - 1 > kMostDecimals) {
        text = write(static_cast<int>(kMostDecimals));
        text.erase(text.find_last_not_of('0') + 1);
        text.erase(text.find_last_not_of('.') + 1);
    }
    // A tiny negative number such as -0.0000001 is trimmed to "-0".
    return text == "-0" ? "0" : text;
}

std::string lengthInWords(std::size_t longest) {
    return "a text of at most " + std::to_string(longest) + " characters";
}

// Since it never returns, `choice` can end on it without a value.
[[noreturn]] void refuseAllBut(const std::string& limits) {
    throw DialogRefusal("it takes " + limits);
}

}  // namespace

std::string DialogForm::textOf(double number) {
    return fixedText(number);
}

std::string DialogForm::textOf(float number) {
    return fixedText(number);
}

void DialogForm::shown(std::string name, const win::Text& value) {
    fields_.push_back({.name = std::move(name), .value = value});
}

std::optional<std::string> DialogForm::add(Field field) {
    if (!isEditable_) {
        shown(std::move(field.name), field.value);
        return std::nullopt;
    }
    // Compared as text, before the field is moved into the list. A third is shown as 0.333333, and
    // entering just that keeps the exact value instead of the rounded one.
    const bool changes = wasEntered(field.name) && entry_->text != field.value;
    field.isEditable = true;
    fields_.push_back(std::move(field));
    return changes ? std::optional(entry_->text) : std::nullopt;
}

std::optional<std::string> DialogForm::custom(std::string name, std::string value,
                                              std::string limits) {
    return add({.name = std::move(name), .value = std::move(value), .limits = std::move(limits)});
}

std::u16string DialogForm::text(std::string name, std::u16string_view value, std::size_t longest) {
    const auto entered = custom(std::move(name), win::toUtf8(value), lengthInWords(longest));
    if (!entered) {
        return std::u16string(value);
    }
    std::u16string wide = win::toUtf16(*entered);
    // Measured after the conversion, because one 16-bit character can take several bytes in UTF-8.
    if (wide.size() > longest) {
        refuseAllBut(lengthInWords(longest));
    }
    return wide;
}

std::string DialogForm::text(std::string name, std::string_view value, std::size_t longest) {
    const auto entered = custom(std::move(name), std::string(value), lengthInWords(longest));
    if (entered && entered->size() > longest) {
        refuseAllBut(lengthInWords(longest));
    }
    return entered.value_or(std::string(value));
}

std::optional<double> DialogForm::enteredNumber(std::string name, std::string value, Range range) {
    std::string limits = range.isWhole ? "a whole number" : "a number";
    // A bound near the limits of a 32-bit integer is left out of the words but still checked
    // below. A range of 0 to 4 reads "a whole number from 0 up to 4".
    if (range.lowest >= -kLargestToldBound) {
        limits += " from " + textOf(range.lowest);
    }
    if (range.highest <= kLargestToldBound) {
        limits += " up to " + textOf(range.highest);
    }
    const auto entered = custom(std::move(name), std::move(value), limits);
    if (!entered) {
        return std::nullopt;
    }
    const auto number = win::strictNumber<double>(*entered);
    // For a whole number 2.5 is refused, because its floor is 2.
    if (!number || *number < range.lowest || *number > range.highest ||
        (range.isWhole && *number != std::floor(*number))) {
        refuseAllBut(limits);
    }
    return number;
}

bool DialogForm::flag(std::string name, bool value) {
    return choice(std::move(name), value ? 1 : 0, {{"0"}, {"1"}}) != 0;
}

std::string DialogForm::choice(std::string name, std::string value,
                               std::vector<DialogChoice> choices) {
    const auto entered =
        add({.name = std::move(name), .value = value, .choices = std::move(choices)});
    // The present value is answered even when it is not among the choices.
    if (!entered) {
        return value;
    }
    std::string offered;
    // `add` has moved the choices into the field it just appended, so they are read from there.
    for (const DialogChoice& choice : fields_.back().choices) {
        if (win::equalsIgnoringCase(choice.value, *entered)) {
            return choice.value;
        }
        offered += (offered.empty() ? "" : ", ") + (choice.value.empty() ? "\"\"" : choice.value);
    }
    refuseAllBut(offered.empty() ? "nothing else" : "one of " + offered);
}

int DialogForm::choice(std::string name, int value, std::vector<DialogChoice> choices) {
    const std::string chosen = choice(std::move(name), std::to_string(value), std::move(choices));
    // If the choice's text is not a whole number, the present value stays.
    return win::strictNumber<int>(chosen).value_or(value);
}

void DialogForm::button(std::string name, int code) {
    if (isEditable_) {
        buttons_.push_back({std::move(name), code});
    }
}
