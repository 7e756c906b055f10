#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "platform/libraries/util/strings.h"

using GuidBytes = std::array<std::uint8_t, 16>;

/// The identity of a part: the GUID of its drawing's project, and its number there.
class PartGuid {
public:
    /// 32 hex digits of the GUID, then 8 of the counter.
    static constexpr std::size_t kTextLength = 40;

    void clear() { *this = {}; }
    bool isSet() const { return counter_ != 0; }
    std::uint32_t counter() const { return counter_; }
    /// Upper case; empty at first.
    const astr& text() const { return text_; }

    /// Takes the next number of the working drawing's project and answers 0. Without a project the
    /// answer is -1, the GUID is unset and the text stays.
    int createFromProject();
    /// 0; or, with nothing changed, -1 for null and -2 for a text that is too short.
    int setFromText(const char* text);

private:
    GuidBytes guid_{};
    std::uint32_t counter_ = 0;
    astr text_;
};

/// 0 for a character that is no hex digit.
int hexDigitValue(char digit);

astr guidToHex(const GuidBytes& guid);
/// All zero for a text of fewer than 32 characters.
GuidBytes parseGuidHex(std::string_view text);

/// The least significant byte comes first: 1 is "01000000".
astr formatCounterHex(std::uint32_t counter);
/// 0 for a text of fewer than 8 characters.
std::uint32_t parseCounterHex(std::string_view text);
