/*
 * Works out which characters of a text appear and how much room they take. The text is first cut
 * to its length in bytes, then its control codes are replaced, and only the result is counted, so
 * a code measures as the one character it gives, or as none.
 */
#include "platform/host/graphics/text_style.h"

#include <algorithm>
#include <optional>

#include "platform/host/database/symbol_records.h"

namespace {

constexpr std::string_view kControlPrefix = "%%";

// An empty meaning makes the code vanish, while no meaning leaves it in the text as it stands.
std::optional<std::string_view> meaningOfControl(char letter) {
    switch (letter) {
        case 'c':
        case 'C':
            return "Ø";
        case 'd':
        case 'D':
            return "°";
        case 'p':
        case 'P':
            return "±";
        case '%':
            return "%";
        case 'o':
        case 'O':
        case 'u':
        case 'U':
            return "";
        default:
            return std::nullopt;
    }
}

bool continuesCharacter(char byte) {
    return (static_cast<unsigned char>(byte) & 0xC0) == 0x80;
}

/// Never half a character.
std::string_view firstBytes(std::string_view text, int length) {
    std::size_t end = length < 0 ? text.size() : std::min<std::size_t>(length, text.size());
    // Goes back to the start of the character that the limit falls into: a length of 1 leaves
    // nothing of "Ø", which has two bytes.
    while (end > 0 && end < text.size() && continuesCharacter(text[end])) {
        --end;
    }
    return text.substr(0, end);
}

}  // namespace

std::string shownText(std::string_view text, int length, bool raw) {
    std::string shown;
    for (text = firstBytes(text, length); !text.empty();) {
        // A letter has to follow, so "%%" at the very end is plain text.
        const bool control =
            !raw && text.size() > kControlPrefix.size() && text.starts_with(kControlPrefix);
        const auto meaning = control ? meaningOfControl(text[kControlPrefix.size()]) : std::nullopt;
        shown += meaning.value_or(text.substr(0, 1));
        text.remove_prefix(meaning ? kControlPrefix.size() + 1 : 1);
    }
    return shown;
}

int characterCount(std::string_view text) {
    // Each character has one byte that continues none: "5°" has three bytes, one of them a
    // continuation, and counts 2.
    return static_cast<int>(text.size() - std::ranges::count_if(text, continuesCharacter));
}

AcGePoint2d AcGiTextStyle::extents(std::string_view text, bool /*penUps*/, int length,
                                   bool raw) const {
    const int characters = characterCount(shownText(text, length, raw));
    if (!loadStyleRec() || characters == 0) {
        return {};
    }
    return {characters * kCharacterWidth * textSize_ * xScale_, textSize_};
}

Acad::ErrorStatus fromAcDbTextStyle(AcGiTextStyle& style, AcDbObjectId recordId) {
    const AcDbObjectPointer<AcDbTextStyleTableRecord> record(recordId);
    if (record) {
        style.setStyleName(record->name());
        style.setFileName(record->fileName());
        style.setTextSize(record->textSize() > 0 ? record->textSize() : 1);
        style.setXScale(record->xScale());
        style.setObliquingAngle(record->obliquingAngle());
    }
    return record.openStatus();
}
