#pragma once

#include <concepts>
#include <string>
#include <string_view>

/// The one codec. Narrow text in memory is UTF-8 and wide text UTF-16; the ANSI code page matters
/// only to the bytes of old streams. Nothing here fails: what is malformed becomes U+FFFD, and
/// what a code page lacks becomes '?'.
namespace win {

constexpr unsigned kCodePageAnsi = 0;  ///< Stands for the current `ansiCodePage()`.
constexpr unsigned kCodePageWestern = 1252;
constexpr unsigned kCodePageUtf8 = 65001;

/// A surrogate without partner is written as three bytes that `toUtf16` reads back, so that every
/// wide text survives the round trip.
std::string toUtf8(std::u16string_view wide);
std::u16string toUtf16(std::string_view utf8);
bool isValidUtf8(std::string_view bytes);

/// All 256 bytes of a one-byte code page survive decoding and encoding, unassigned ones too.
std::u16string decode(std::string_view bytes, unsigned codePage);
std::string encode(std::u16string_view wide, unsigned codePage);

std::string ansiToUtf8(std::string_view bytes);
std::string utf8ToAnsi(std::string_view utf8);

unsigned ansiCodePage();
/// False, and no change, for a code page that this machine cannot convert.
bool setAnsiCodePage(unsigned codePage);

/// Letter by letter, for all alphabets and whatever the locale.
std::string toUpper(std::string_view utf8);
std::string toLower(std::string_view utf8);
std::u16string toUpper(std::u16string_view wide);
std::u16string toLower(std::u16string_view wide);
bool equalsIgnoringCase(std::string_view a, std::string_view b);
bool equalsIgnoringCase(std::u16string_view a, std::u16string_view b);

/// A parameter that takes narrow and wide text alike: literals, views, and any string class with
/// `c_str()`. It is the UTF-8 form; a null pointer gives the empty text.
class Text : public std::string {
public:
    Text() = default;
    Text(const char* utf8) : std::string(utf8 ? utf8 : "") {}
    Text(std::string_view utf8) : std::string(utf8) {}
    Text(std::string utf8) : std::string(std::move(utf8)) {}
    Text(const char16_t* wide) : std::string(toUtf8(wide ? wide : u"")) {}
    Text(std::u16string_view wide) : std::string(toUtf8(wide)) {}
    template <class String>
    requires(!std::derived_from<String, std::string>) && requires(const String& s) { s.c_str(); }
    Text(const String& text) : Text(text.c_str()) {}
};

}  // namespace win
