#pragma once

#include <concepts>
#include <cstddef>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <variant>

/// One value for `formatText`. It knows its own type, so no format can misread it.
class FormatArgument {
public:
    using Value = std::variant<long long, double, std::string_view, std::u16string_view>;

    FormatArgument(std::integral auto number) : value_(static_cast<long long>(number)) {}
    FormatArgument(std::floating_point auto number) : value_(static_cast<double>(number)) {}
    FormatArgument(const char* text) : value_(std::string_view(text ? text : "")) {}
    FormatArgument(const char16_t* text) : value_(std::u16string_view(text ? text : u"")) {}
    FormatArgument(std::string_view text) : value_(text) {}
    FormatArgument(std::u16string_view text) : value_(text) {}
    FormatArgument(const std::string& text) : value_(std::string_view(text)) {}
    FormatArgument(const std::u16string& text) : value_(std::u16string_view(text)) {}

    const Value& value() const { return value_; }

private:
    Value value_;
};

/// What `formatText` does, for callers that pass their arguments on.
std::string formatArguments(std::string_view format, std::span<const FormatArgument> arguments);
std::u16string formatArguments(std::u16string_view format,
                               std::span<const FormatArgument> arguments);

/// The code pages that `ustr::to8bit` and `ustr::from8bit` know.
enum class CodePage8 { kAnsi = 0, kUtf8 = 65001 };

/// Narrow text: UTF-8, unless it comes from or goes to a stream in the ANSI code page.
class astr : public std::string {
public:
    using std::string::string;
    astr() = default;
    /// Null is the empty text.
    astr(const char* text) : std::string(text ? text : "") {}
    astr(std::string text) : std::string(std::move(text)) {}
    astr(std::string_view text) : std::string(text) {}

    /// Replaces the text; see `formatText`.
    template <class... Arguments>
    astr& format(std::string_view pattern, const Arguments&... arguments) {
        assign(formatArguments(pattern, std::initializer_list<FormatArgument>{arguments...}));
        return *this;
    }

    /// At most `count` bytes from `first` on; empty when `first` lies behind the end.
    astr slice(size_type first, size_type count = npos) const {
        return first < size() ? substr(first, count) : std::string();
    }

    /// `npos` when none of the characters occurs.
    size_type findFirstOf(std::string_view characters, size_type from = 0) const {
        return find_first_of(characters, from);
    }
};

/// Wide text, in 16-bit characters.
class ustr : public std::u16string {
public:
    using std::u16string::u16string;
    ustr() = default;
    /// Null is the empty text.
    ustr(const char16_t* text) : std::u16string(text ? text : u"") {}
    ustr(std::u16string text) : std::u16string(std::move(text)) {}
    ustr(std::u16string_view text) : std::u16string(text) {}

    static ustr from8bit(std::string_view bytes, CodePage8 codePage = CodePage8::kUtf8);
    astr to8bit(CodePage8 codePage = CodePage8::kUtf8) const;

    /// Replaces the text; see `formatText`.
    template <class... Arguments>
    ustr& format(std::u16string_view pattern, const Arguments&... arguments) {
        assign(formatArguments(pattern, std::initializer_list<FormatArgument>{arguments...}));
        return *this;
    }

    /// At most `count` characters from `first` on; empty when `first` lies behind the end.
    ustr slice(size_type first, size_type count = npos) const {
        return first < size() ? substr(first, count) : std::u16string();
    }

    /// `npos` when none of the characters occurs.
    size_type findFirstOf(std::u16string_view characters, size_type from = 0) const {
        return find_first_of(characters, from);
    }
};

template <>
struct std::hash<astr> : std::hash<std::string_view> {};
template <>
struct std::hash<ustr> : std::hash<std::u16string_view> {};

/// Formats as printf does in the "C" locale, `*` for width and precision included. "%s" takes
/// narrow and wide texts alike, and a number is converted to what its field asks for. A field
/// without a value stays empty. The result grows as needed.
template <class... Arguments>
astr formatText(std::string_view pattern, const Arguments&... arguments) {
    return formatArguments(pattern, std::initializer_list<FormatArgument>{arguments...});
}

template <class... Arguments>
ustr formatText(std::u16string_view pattern, const Arguments&... arguments) {
    return formatArguments(pattern, std::initializer_list<FormatArgument>{arguments...});
}

/// Wide text as narrow text, and back: the conversions for everything in memory.
astr TCHAR2utf8(std::u16string_view text);
ustr utf82TCHAR(std::string_view text);

/// Wide text as bytes in the ANSI code page, and back: only for streams and records that hold such.
astr TCHAR2char(std::u16string_view text);
ustr char2TCHAR(std::string_view ansiBytes);

/// Bounded copies: the text ends on a whole character, and the rest of `destination`, at least one
/// element, is zero. They answer the length copied.
std::size_t QM_strcpy_s(std::span<char> destination, std::string_view source);
std::size_t QM_wcscpy_s(std::span<char16_t> destination, std::u16string_view source);

/// The same for bytes that are not UTF-8, such as ANSI text: cut wherever the room ends.
std::size_t gwmakesz(std::span<char> destination, std::string_view source);

/// Compares without regard to case: negative, 0 when equal, or positive.
int qm_wcsicmp(std::u16string_view first, std::u16string_view second);
