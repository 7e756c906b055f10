/*
 * Turns single values into text and back for the record templates of the header. Splitting and
 * joining mirror each other, empty pieces included, so a row keeps its number of fields both ways.
 * The parsers report bad text through their result and still give the target a defined value.
 */
#include "connect/record_text.h"

#include <optional>

#include "api/value_text.h"
#include "drawing/text/text_conversion.h"
#include "platform/windows/text.h"

std::vector<std::string> splitAt(char separator, std::string_view text) {
    // Starting with one piece makes n separators give n + 1 pieces: "a||b" gives "a", "" and "b",
    // and an empty text gives one empty piece.
    std::vector<std::string> pieces(1);
    for (const char character : text) {
        if (character == separator) {
            pieces.emplace_back();
        } else {
            pieces.back() += character;
        }
    }
    return pieces;
}

std::string joinWith(char separator, const std::vector<std::string>& pieces) {
    std::string text;
    for (const std::string& piece : pieces) {
        // The address tells the first piece from the others; testing for an empty text instead
        // would lose the separator after an empty first piece.
        if (&piece != pieces.data()) {
            text += separator;
        }
        text += piece;
    }
    return text;
}

std::string textOf(int number) {
    return std::to_string(number);
}

std::string textOf(double number) {
    return wideToAstr(api::realText(number));
}

std::string textOf(const AcGePoint3d& point) {
    return wideToAstr(api::pointText(point));
}

std::string textOf(AcDbObjectId id) {
    return wideToAstr(api::handleTextOfId(id));
}

bool parseField(std::string_view text, std::int32_t& number) {
    const std::optional<std::int32_t> parsed = win::strictNumber<std::int32_t>(text);
    // Text that is not a number leaves 0 here and returns false.
    number = parsed.value_or(0);
    return parsed.has_value();
}

bool parseField(std::string_view text, std::uint8_t& flag) {
    // Only "1" and "0" are accepted; other text clears the flag and returns false.
    flag = text == "1";
    return flag || text == "0";
}
