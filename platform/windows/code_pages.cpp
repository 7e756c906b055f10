/*
 * Converts text between UTF-8, UTF-16 and single-byte code pages, and changes or ignores the case
 * of letters. All conversions take one code point at a time from the front of a view and append it
 * in the target form, so malformed input costs a replacement or a kept byte but never stops the
 * work. Code pages are read through iconv on first use and kept in shared state under a lock, next
 * to the current ANSI code page.
 */
#include "platform/windows/code_pages.h"

#include <iconv.h>
#include <locale.h>
#include <wctype.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <map>
#include <mutex>
#include <optional>
#include <unordered_map>

#include "platform/windows/internal/state.h"

namespace win {
namespace {

constexpr char32_t kReplacement = 0xFFFD;
constexpr char32_t kFirstBeyond16Bits = 0x10000;
constexpr char32_t kLastCodePoint = 0x10FFFF;
constexpr char32_t kHighSurrogates = 0xD800;
constexpr char32_t kLowSurrogates = 0xDC00;

bool isHighSurrogate(char32_t c) {
    return c >= kHighSurrogates && c < kLowSurrogates;
}

bool isLowSurrogate(char32_t c) {
    return c >= kLowSurrogates && c < kLowSurrogates + 0x400;
}

/// Takes one character from the front; of a malformed one only the first byte.
std::optional<char32_t> takeUtf8(std::string_view& bytes) {
    // The view must not be empty; callers test that in their loops.
    const unsigned char lead = bytes.front();
    bytes.remove_prefix(1);
    if (lead < 0x80) {
        return lead;
    }
    // Lead bytes below 0xC0 are continuation bytes and are refused next, as are those above 0xF4,
    // which lie beyond the last code point.
    const std::size_t following = lead >= 0xF0 ? 3 : lead >= 0xE0 ? 2 : 1;
    if (lead < 0xC0 || lead > 0xF4 || bytes.size() < following) {
        return std::nullopt;
    }
    // The mask keeps the lead's payload: 5, 4 or 3 bits for 1, 2 or 3 following bytes. E2 82 AC
    // gives 2, then 0x82, then 0x20AC, the euro sign.
    char32_t c = lead & (0x3F >> following);
    for (const unsigned char byte : bytes.substr(0, following)) {
        if ((byte & 0xC0) != 0x80) {
            return std::nullopt;
        }
        c = c << 6 | (byte & 0x3F);
    }
    // Refuses characters written longer than needed: C0 80 would decode to 0, which is below 0x80.
    constexpr char32_t kLeastOfLength[] = {0, 0x80, 0x800, kFirstBeyond16Bits};
    if (c < kLeastOfLength[following] || c > kLastCodePoint) {
        return std::nullopt;
    }
    // Dropped only now, so that after a failure the next call starts at the byte behind the lead.
    bytes.remove_prefix(following);
    return c;
}

// Joins a surrogate pair: D83D DE00 gives 0x10000 + (0x3D << 10) + 0x200 = 0x1F600. A surrogate
// without its partner is returned as it is. The view must not be empty.
char32_t takeUtf16(std::u16string_view& wide) {
    char32_t c = wide.front();
    wide.remove_prefix(1);
    if (isHighSurrogate(c) && !wide.empty() && isLowSurrogate(wide.front())) {
        c = kFirstBeyond16Bits + ((c - kHighSurrogates) << 10) + (wide.front() - kLowSurrogates);
        wide.remove_prefix(1);
    }
    return c;
}

void append(std::string& utf8, char32_t c) {
    const int following = c < 0x80 ? 0 : c < 0x800 ? 1 : c < kFirstBeyond16Bits ? 2 : 3;
    constexpr unsigned char kLead[] = {0, 0xC0, 0xE0, 0xF0};
    // The lead takes the top bits and each following byte six more: 0xE9 becomes C3 A9.
    utf8 += static_cast<char>(kLead[following] | c >> (6 * following));
    for (int i = following - 1; i >= 0; --i) {
        utf8 += static_cast<char>(0x80 | (c >> (6 * i) & 0x3F));
    }
}

void append(std::u16string& wide, char32_t c) {
    if (c < kFirstBeyond16Bits) {
        wide += static_cast<char16_t>(c);
        return;
    }
    // The 20 bits that remain are split into two halves of 10, the reverse of `takeUtf16`.
    c -= kFirstBeyond16Bits;
    wide += static_cast<char16_t>(kHighSurrogates + (c >> 10));
    wide += static_cast<char16_t>(kLowSurrogates + (c & 0x3FF));
}

/// A code page of one byte a character, as the C library knows it.
struct CodePage {
    std::array<char16_t, 256> characters;
    std::unordered_map<char32_t, char> bytes;
};

// Converts each of the 256 byte values on its own. A page that iconv doesn't know gives nothing,
// and so does one with characters of several bytes.
std::optional<CodePage> readCodePage(unsigned number) {
    const iconv_t converter = iconv_open("UTF-16LE", ("CP" + std::to_string(number)).c_str());
    if (converter == reinterpret_cast<iconv_t>(-1)) {
        return std::nullopt;
    }
    CodePage page;
    bool hasLongerCharacters = false;
    for (unsigned value = 0; value < page.characters.size(); ++value) {
        char byte = static_cast<char>(value);
        char16_t character = static_cast<char16_t>(value);  // What an unassigned byte stays.
        char* in = &byte;
        char* out = reinterpret_cast<char*>(&character);
        std::size_t inLeft = 1;
        std::size_t outLeft = sizeof character;
        const bool failed = iconv(converter, &in, &inLeft, &out, &outLeft) == std::size_t(-1);
        // EINVAL means that the byte is only the beginning of a character. Any other failure marks
        // an unassigned byte, which keeps its own value.
        hasLongerCharacters |= failed && errno == EINVAL;
        // Without this flush the letter held back would be missing here and would spill into the
        // next byte's result.
        iconv(converter, nullptr, nullptr, &out, &outLeft);  // Some hold a letter back for accents.
        page.characters[value] = character;
        // Where two bytes mean the same character, `emplace` keeps the lower one for encoding.
        page.bytes.emplace(character, byte);
    }
    iconv_close(converter);
    return hasLongerCharacters ? std::nullopt : std::optional(std::move(page));
}

struct CodePages {
    std::atomic<unsigned> ansi = kCodePageWestern;
    std::mutex mutex;
    std::map<unsigned, std::optional<CodePage>> read;
};

// Failures are remembered too, so an unknown page is tried only once. The pointer may be used
// after the lock is released, because a map's entries stay in place while others are added.
const CodePage* findCodePage(unsigned number) {
    auto& pages = internal::the<CodePages>();
    const std::lock_guard lock(pages.mutex);
    auto found = pages.read.find(number);
    if (found == pages.read.end()) {
        found = pages.read.emplace(number, readCodePage(number)).first;
    }
    return found->second ? &*found->second : nullptr;
}

unsigned resolved(unsigned codePage) {
    return codePage == kCodePageAnsi ? ansiCodePage() : codePage;
}

// Names its locale explicitly, so case mapping doesn't depend on the one the process has set. It
// may be null where the system lacks it; then only ASCII letters are mapped.
locale_t unicodeLocale() {
    static const locale_t locale = newlocale(LC_CTYPE_MASK, "C.UTF-8", locale_t{});
    return locale;
}

char32_t upper(char32_t c) {
    if (c < 0x80 || !unicodeLocale()) {
        return c >= 'a' && c <= 'z' ? c - 'a' + 'A' : c;
    }
    return towupper_l(c, unicodeLocale());
}

char32_t lower(char32_t c) {
    if (c < 0x80 || !unicodeLocale()) {
        return c >= 'A' && c <= 'Z' ? c - 'A' + 'a' : c;
    }
    return towlower_l(c, unicodeLocale());
}

/// Malformed bytes pass as they are, so that two different names never become one.
std::string mapLetters(std::string_view utf8, char32_t (*map)(char32_t)) {
    std::string mapped;
    mapped.reserve(utf8.size());
    while (!utf8.empty()) {
        // Saved first, because `takeUtf8` drops the byte even when it fails.
        const char lead = utf8.front();
        if (const auto c = takeUtf8(utf8)) {
            append(mapped, map(*c));
        } else {
            mapped += lead;
        }
    }
    return mapped;
}

std::u16string mapLetters(std::u16string_view wide, char32_t (*map)(char32_t)) {
    std::u16string mapped;
    mapped.reserve(wide.size());
    while (!wide.empty()) {
        append(mapped, map(takeUtf16(wide)));
    }
    return mapped;
}

}  // namespace

std::string toUtf8(std::u16string_view wide) {
    std::string utf8;
    utf8.reserve(wide.size());
    while (!wide.empty()) {
        append(utf8, takeUtf16(wide));
    }
    return utf8;
}

std::u16string toUtf16(std::string_view utf8) {
    std::u16string wide;
    wide.reserve(utf8.size());
    while (!utf8.empty()) {
        append(wide, takeUtf8(utf8).value_or(kReplacement));
    }
    return wide;
}

bool isValidUtf8(std::string_view bytes) {
    while (!bytes.empty()) {
        if (!takeUtf8(bytes)) {
            return false;
        }
    }
    return true;
}

// Without a usable page ASCII still passes, and each other byte becomes the replacement character.
std::u16string decode(std::string_view bytes, unsigned codePage) {
    if (resolved(codePage) == kCodePageUtf8) {
        return toUtf16(bytes);
    }
    const CodePage* page = findCodePage(resolved(codePage));
    std::u16string wide;
    for (const unsigned char byte : bytes) {
        append(wide, page ? page->characters[byte] : byte < 0x80 ? byte : kReplacement);
    }
    return wide;
}

std::string encode(std::u16string_view wide, unsigned codePage) {
    if (resolved(codePage) == kCodePageUtf8) {
        return toUtf8(wide);
    }
    const CodePage* page = findCodePage(resolved(codePage));
    std::string bytes;
    while (!wide.empty()) {
        // A surrogate pair is taken as one character, so it costs one question mark, not two.
        const char32_t c = takeUtf16(wide);
        if (page && page->bytes.contains(c)) {
            bytes += page->bytes.at(c);
        } else {
            bytes += c < 0x80 ? static_cast<char>(c) : '?';
        }
    }
    return bytes;
}

std::string ansiToUtf8(std::string_view bytes) {
    return toUtf8(decode(bytes, kCodePageAnsi));
}

std::string utf8ToAnsi(std::string_view utf8) {
    return encode(toUtf16(utf8), kCodePageAnsi);
}

unsigned ansiCodePage() {
    return internal::the<CodePages>().ansi;
}

bool setAnsiCodePage(unsigned codePage) {
    // Loads the page now, so that one that can't be read is refused and the old setting stays.
    // UTF-8 needs no table.
    if (codePage != kCodePageUtf8 && !findCodePage(codePage)) {
        return false;
    }
    internal::the<CodePages>().ansi = codePage;
    return true;
}

std::string toUpper(std::string_view utf8) {
    return mapLetters(utf8, upper);
}

std::string toLower(std::string_view utf8) {
    return mapLetters(utf8, lower);
}

std::u16string toUpper(std::u16string_view wide) {
    return mapLetters(wide, upper);
}

std::u16string toLower(std::u16string_view wide) {
    return mapLetters(wide, lower);
}

// Compares in step, without building mapped copies. A malformed byte equals only the same
// malformed byte, never a valid character.
bool equalsIgnoringCase(std::string_view a, std::string_view b) {
    while (!a.empty() && !b.empty()) {
        const bool sameLead = a.front() == b.front();
        const auto fromA = takeUtf8(a);
        const auto fromB = takeUtf8(b);
        if (fromA && fromB ? upper(*fromA) != upper(*fromB) : fromA || fromB || !sameLead) {
            return false;
        }
    }
    // One text may have run out before the other: "ab" and "abc" are not equal.
    return a.empty() && b.empty();
}

bool equalsIgnoringCase(std::u16string_view a, std::u16string_view b) {
    return toUpper(a) == toUpper(b);
}

}  // namespace win
