/*
 * Formats text in the manner of printf, but with typed arguments, so that a wrong or missing
 * argument cannot make it read foreign memory. Formatter walks through the format once, copies
 * plain characters and parses each field, taking arguments in order. printField() then converts
 * the argument to what the conversion letter wants: numbers go through snprintf, while text and
 * characters are padded here. The narrow overload converts to UTF-16 and back, so both follow the
 * same rules.
 */
#include "platform/libraries/util/strings.h"

#include <algorithm>
#include <clocale>
#include <cmath>
#include <cstdio>

namespace {

/// Formats come from texts that users edit: no field may ask for all memory.
constexpr long long kLargestWidth = 4096;

/// One "%...x" of a format.
struct Field {
    std::string flags;
    int width = 0;       ///< Negative: to the left.
    int precision = -1;  ///< Negative: none.
    int bits = 32;       ///< Of an integer that is printed without sign.
    char conversion = 0;
};

// A text argument counts as 0 under a numeric conversion.
double asDouble(const FormatArgument::Value& value) {
    if (const auto* integer = std::get_if<long long>(&value)) {
        return static_cast<double>(*integer);
    }
    return std::holds_alternative<double>(value) ? std::get<double>(value) : 0.0;
}

long long asInteger(const FormatArgument::Value& value) {
    if (const auto* integer = std::get_if<long long>(&value)) {
        return *integer;
    }
    const double number = asDouble(value);
    // Casting NaN or a number outside the range of long long is undefined, hence the 0 and the
    // limits just inside that range.
    return std::isnan(number) ? 0 : static_cast<long long>(std::clamp(number, -9e18, 9e18));
}

// The C locale keeps the decimal sign a point whatever the program has set. It is switched for the
// calling thread alone and must be put back before returning.
template <class Number>
std::string printNumber(const Field& field, std::string_view conversion, Number number) {
    static const locale_t cLocale = newlocale(LC_ALL_MASK, "C", nullptr);
    // Width and precision go in as arguments for the two stars. snprintf itself reads a negative
    // width as left alignment and a negative precision as none given.
    const std::string pattern = '%' + field.flags + "*.*" + std::string(conversion);
    const auto print = [&](std::string& text) {
        return std::snprintf(text.data(), text.size() + 1, pattern.c_str(), field.width,
                             field.precision, number);
    };
    const locale_t previous = uselocale(cLocale);
    std::string text;
    // The first call has room for just the terminator and returns the length needed; the second
    // fills the text. An error gives a negative length and so an empty text.
    text.resize(std::max(print(text), 0));
    print(text);
    uselocale(previous);
    return text;
}

std::string printInteger(const Field& field, long long number) {
    const std::string conversion = std::string("ll") + field.conversion;
    if (field.conversion == 'd' || field.conversion == 'i') {
        return printNumber(field, conversion, number);
    }
    // Negative numbers are cut to the size the format names: -1 under "%x" prints as ffffffff,
    // under "%hx" as ffff. Other numbers keep all their bits, even beyond 32.
    const unsigned long long mask = number < 0 ? ~0ULL >> (64 - field.bits) : ~0ULL;
    return printNumber(field, conversion, static_cast<unsigned long long>(number) & mask);
}

std::u16string asText(const FormatArgument::Value& value) {
    if (const auto* wide = std::get_if<std::u16string_view>(&value)) {
        return std::u16string(*wide);
    }
    if (const auto* narrow = std::get_if<std::string_view>(&value)) {
        return utf82TCHAR(*narrow);
    }
    return utf82TCHAR(std::holds_alternative<double>(value) ? printNumber({}, "g", asDouble(value))
                                                            : std::to_string(asInteger(value)));
}

// Width is counted in UTF-16 units and filled with spaces, also when the flag "0" is set. Longer
// text is not cut.
std::u16string padded(const Field& field, std::u16string text) {
    const auto width = static_cast<std::size_t>(std::abs(field.width));
    const bool isLeftAligned = field.width < 0 || field.flags.find('-') != std::string::npos;
    if (text.size() < width) {
        text.insert(isLeftAligned ? text.size() : 0, width - text.size(), u' ');
    }
    return text;
}

std::u16string printField(const Field& field, const FormatArgument::Value& value) {
    switch (field.conversion) {
        case 's':
        case 'S':
            // The precision limits the text before padding: "%5.3s" with "abcdef" gives two spaces
            // and "abc".
            return padded(field, asText(value).substr(0, field.precision < 0 ? std::u16string::npos
                                                                             : field.precision));
        case 'c':
            return padded(field, {static_cast<char16_t>(asInteger(value))});
        case 'd':
        case 'i':
        case 'u':
        case 'o':
        case 'x':
        case 'X':
            return utf82TCHAR(printInteger(field, asInteger(value)));
        default:
            return utf82TCHAR(printNumber(field, {&field.conversion, 1}, asDouble(value)));
    }
}

class Formatter {
public:
    Formatter(std::u16string_view format, std::span<const FormatArgument> arguments)
        : rest_(format), arguments_(arguments) {}

    std::u16string run() {
        std::u16string text;
        while (!rest_.empty()) {
            if (takeOneOf("%")) {
                text += takeField();
            } else {
                text += rest_.front();
                rest_.remove_prefix(1);
            }
        }
        return text;
    }

private:
    /// What turns out to be no field stays as it is written.
    std::u16string takeField() {
        if (takeOneOf("%")) {
            return u"%";
        }
        // The copy holds both the position and the next argument. If no conversion follows,
        // restoring it also gives back arguments that a "*" has used. In "50%)" the percent sign
        // is then written and ")" follows as plain text.
        const Formatter behindPercent = *this;
        Field field;
        while (const char flag = takeOneOf("-+ #0")) {
            field.flags += flag;
        }
        field.width = takeCount();
        if (takeOneOf(".")) {
            field.precision = takeCount();
        }
        field.bits = takeIntegerBits();
        field.conversion = takeOneOf("sScdiuoxXfFeEgG");
        if (!field.conversion) {
            *this = behindPercent;
            return u"%";
        }
        const FormatArgument* argument = takeArgument();
        // A field for which no argument is left prints nothing, not even its padding.
        return argument ? printField(field, argument->value()) : u"";
    }

    // Reads a width or precision, from an argument for "*" or from digits. With neither the count
    // is 0, so "%.f" asks for no decimals.
    int takeCount() {
        long long count = 0;
        if (takeOneOf("*")) {
            const FormatArgument* argument = takeArgument();
            count = argument ? asInteger(argument->value()) : 0;
        }
        // The limit must hold before the digits are added, or a huge argument could overflow in
        // the multiplication.
        count = std::clamp(count, -kLargestWidth, kLargestWidth);
        while (const char digit = takeOneOf("0123456789")) {
            // Limiting after each digit keeps long runs from overflowing: "99999" reaches 4096 at
            // its fourth digit and stays there.
            count = std::clamp(count * 10 + (digit - '0'), -kLargestWidth, kLargestWidth);
        }
        return static_cast<int>(count);
    }

    /// A long has 32 bits, as the product's formats expect.
    int takeIntegerBits() {
        std::string modifier;
        while (const char letter = takeOneOf("hlLz")) {
            modifier += letter;
        }
        if (modifier == "ll" || modifier == "z") {
            return 64;
        }
        // Other modifiers, such as "l", "L" and "hh", are accepted and count as 32 bits.
        return modifier == "h" ? 16 : 32;
    }

    // Takes the next character if it is among the choices; otherwise returns 0 and leaves the
    // position alone, which lets the callers use it as a condition.
    char takeOneOf(std::string_view choices) {
        if (rest_.empty() || std::ranges::count(choices, rest_.front()) == 0) {
            return 0;
        }
        const auto taken = static_cast<char>(rest_.front());
        rest_.remove_prefix(1);
        return taken;
    }

    const FormatArgument* takeArgument() {
        // The index stops at the end, so further requests keep giving null.
        return nextArgument_ < arguments_.size() ? &arguments_[nextArgument_++] : nullptr;
    }

    std::u16string_view rest_;
    std::span<const FormatArgument> arguments_;
    std::size_t nextArgument_ = 0;
};

}  // namespace

std::u16string formatArguments(std::u16string_view format,
                               std::span<const FormatArgument> arguments) {
    return Formatter(format, arguments).run();
}

std::string formatArguments(std::string_view format, std::span<const FormatArgument> arguments) {
    return TCHAR2utf8(formatArguments(utf82TCHAR(format), arguments));
}
