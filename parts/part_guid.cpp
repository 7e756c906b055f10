/*
 * Turns a part's identity into hex text and back. Both ways of filling a `PartGuid`, from the
 * project and from a text, end by rebuilding the text from the GUID and the counter, so that the
 * three agree after a success. The free functions convert the pieces through two helpers that work
 * byte by byte, two digits each, high half first.
 */
#include "parts/part_guid.h"

#include <bit>

#include "project/project.h"

namespace {

using CounterBytes = std::array<std::uint8_t, sizeof(std::uint32_t)>;

constexpr int kNoProject = -1;
constexpr int kNoText = -1;
constexpr int kTextTooShort = -2;
constexpr std::size_t kGuidDigits = 2 * sizeof(GuidBytes);

astr toHex(std::span<const std::uint8_t> bytes) {
    constexpr char kDigits[] = "0123456789ABCDEF";
    astr text;
    for (const std::uint8_t byte : bytes) {
        text += kDigits[byte / 16];
        text += kDigits[byte % 16];
    }
    return text;
}

template <class Bytes>
Bytes fromHex(std::string_view text) {
    Bytes bytes{};
    // Characters beyond those needed are ignored, so a whole 40-digit text can be passed for its
    // GUID part alone.
    if (text.size() >= 2 * bytes.size()) {
        for (std::size_t index = 0; index < bytes.size(); ++index) {
            bytes[index] = static_cast<std::uint8_t>(16 * hexDigitValue(text[2 * index]) +
                                                     hexDigitValue(text[2 * index + 1]));
        }
    }
    return bytes;
}

}  // namespace

int PartGuid::createFromProject() {
    guid_ = {};
    counter_ = 0;
    ZIRNProject* project = ZIRNProject::ofDatabase();
    if (!project) {
        return kNoProject;
    }
    guid_ = parseGuidHex(project->drawingGuid());
    counter_ = static_cast<std::uint32_t>(project->nextGuidCounter());
    text_ = guidToHex(guid_) + formatCounterHex(counter_);
    return 0;
}

int PartGuid::setFromText(const char* text) {
    if (!text) {
        return kNoText;
    }
    const std::string_view digits = text;
    if (digits.size() < kTextLength) {
        return kTextTooShort;
    }
    guid_ = parseGuidHex(digits);
    counter_ = parseCounterHex(digits.substr(kGuidDigits));
    // Rebuilt rather than copied: lower case becomes upper case, a character that is no hex digit
    // becomes 0, and what follows the 40th is dropped.
    text_ = guidToHex(guid_) + formatCounterHex(counter_);
    return 0;
}

int hexDigitValue(char digit) {
    if (digit >= '0' && digit <= '9') {
        return digit - '0';
    }
    if (digit >= 'A' && digit <= 'F') {
        return digit - 'A' + 10;
    }
    return digit >= 'a' && digit <= 'f' ? digit - 'a' + 10 : 0;
}

astr guidToHex(const GuidBytes& guid) {
    return toHex(guid);
}

GuidBytes parseGuidHex(std::string_view text) {
    return fromHex<GuidBytes>(text);
}

astr formatCounterHex(std::uint32_t counter) {
    // The bytes are taken as they lie in memory, lowest first on a little-endian machine: 26
    // becomes "1A000000".
    return toHex(std::bit_cast<CounterBytes>(counter));
}

std::uint32_t parseCounterHex(std::string_view text) {
    return std::bit_cast<std::uint32_t>(fromHex<CounterBytes>(text));
}
