#pragma once

#include <concepts>
#include <cstddef>
#include <limits>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "platform/windows/code_pages.h"

/// What the user enters into one field.
struct DialogEntry {
    std::string field;
    std::string text;
};

/// Why an entry or a button is not taken. Thrown while a form is laid out, it refuses the entry at
/// hand.
struct DialogRefusal : std::invalid_argument {
    using std::invalid_argument::invalid_argument;
};

struct DialogChoice {
    std::string value;  ///< What the user enters.
    std::string label;  ///< Listed beside it; may be empty.
};

/// The face of a library's dialog. The dialog's code lays it out anew for every entry and every
/// look, so values, choices and buttons may depend on each other. Each field takes its present
/// value and answers the one to keep, which differs only when it has just been entered:
///
///     options.width = form.number("width", options.width, 1, 5000);
///
/// Entering what a field shows already is always taken, and answers the present value exactly.
class DialogForm {
public:
    struct Field {
        std::string name;
        std::string value;
        std::string limits;  ///< In words; empty for a choice and for a read-only field.
        std::vector<DialogChoice> choices;
        bool isEditable = false;
    };

    struct Button {
        std::string name;
        int code = 0;
    };

    /// `entry` may be null, and must outlive the form. In a form that is not editable every field
    /// is read-only and no button is added.
    DialogForm(const DialogEntry* entry, bool isEditable)
        : entry_(entry), isEditable_(isEditable) {}

    /// A read-only field.
    void shown(std::string name, const win::Text& value);
    void shown(std::string name, double value) { shown(std::move(name), textOf(value)); }

    /// `longest` counts 16-bit characters of a wide text, and bytes of a narrow one.
    [[nodiscard]] std::u16string text(std::string name, std::u16string_view value,
                                      std::size_t longest);
    [[nodiscard]] std::string text(std::string name, std::string_view value, std::size_t longest);

    /// A finite number; a whole one when the value's type is. The range is at most that type's.
    template <class Number>
    requires std::integral<Number> || std::floating_point<Number>
    [[nodiscard]] Number number(std::string name, Number value,
                                double lowest = std::numeric_limits<Number>::lowest(),
                                double highest = std::numeric_limits<Number>::max()) {
        const auto entered =
            enteredNumber(std::move(name), textOf(value), {lowest, highest, std::integral<Number>});
        return entered ? static_cast<Number>(*entered) : value;
    }

    /// Shown and entered as 0 or 1.
    [[nodiscard]] bool flag(std::string name, bool value);

    /// Entered in any case, answered as the choice spells it.
    [[nodiscard]] std::string choice(std::string name, std::string value,
                                     std::vector<DialogChoice> choices);
    /// The same for choices whose values are whole numbers.
    [[nodiscard]] int choice(std::string name, int value, std::vector<DialogChoice> choices);

    /// A field that the dialog reads itself, throwing `DialogRefusal` at what it cannot take.
    /// Answers the text when another one has just been entered.
    [[nodiscard]] std::optional<std::string> custom(std::string name, std::string value,
                                                    std::string limits);

    /// Whether the entry at hand was made into this field, be it of the value that it had.
    bool wasEntered(std::string_view name) const { return entry_ && entry_->field == name; }

    /// A line of a list that is only looked at.
    void row(const win::Text& text) { rows_.push_back(text); }

    /// A button beside OK and Cancel, which every dialog has.
    void button(std::string name, int code);

    /// As things stand, OK is refused for this reason.
    void refuseOk(std::string reason) { okRefusal_ = std::move(reason); }

    const std::vector<Field>& fields() const { return fields_; }
    const std::vector<std::string>& rows() const { return rows_; }
    const std::vector<Button>& buttons() const { return buttons_; }
    const std::string& okRefusal() const { return okRefusal_; }

    /// Numbers as fields show them: without exponent, and with at most six decimals.
    static std::string textOf(double number);
    static std::string textOf(float number);
    static std::string textOf(std::integral auto number) { return std::to_string(number); }

private:
    struct Range {
        double lowest;
        double highest;
        bool isWhole;
    };

    /// Adds an editable field. Answers the entry's text when that is to change it.
    std::optional<std::string> add(Field field);
    std::optional<double> enteredNumber(std::string name, std::string value, Range range);

    const DialogEntry* entry_;
    bool isEditable_;
    std::vector<Field> fields_;
    std::vector<std::string> rows_;
    std::vector<Button> buttons_;
    std::string okRefusal_;
};
