/*
 * Converts between typed text and the values that commands work with: numbers, points, keywords
 * and entity handles. Points are split at commas and each part is read as a number, so the limit
 * on numbers holds for coordinates too. Keyword lists are split into local and global words that
 * correspond by position; a match in either half yields the global word and its place. The split
 * words only view the text they came from, so results that leave are copied into strings.
 */
#include "platform/host/editor/internal/typed_values.h"

#include "platform/host/database/handle.h"
#include "platform/windows/code_pages.h"
#include "platform/windows/text.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <vector>

namespace {

/// Sums and products of what is typed stay finite.
constexpr double kLargestNumber = 1e20;

using Words = std::vector<std::string_view>;

// Empty parts are kept: "1,,2" gives three words, the second empty, and an empty text gives one
// empty word.
Words split(std::string_view text, char separator) {
    Words words;
    for (std::size_t end; (end = text.find(separator)) != std::string_view::npos;) {
        words.push_back(text.substr(0, end));
        text.remove_prefix(end + 1);
    }
    words.push_back(text);
    return words;
}

/// The capitals of "eXit" or "LType": the least that has to be typed. All of a word without any.
std::string shortFormOf(std::string_view keyword) {
    const std::u16string wide = win::toUtf16(keyword);
    const std::u16string lower = win::toLower(wide);
    std::u16string capitals;
    for (std::size_t i = 0; i < wide.size(); ++i) {
        // A character that differs from its lower case is a capital; digits count as well, so
        // "3Point" gives "3P".
        if (wide[i] != lower[i] || (wide[i] >= u'0' && wide[i] <= u'9')) {
            capitals += wide[i];
        }
    }
    return capitals.empty() ? win::toUpper(keyword) : win::toUtf8(capitals);
}

std::optional<std::size_t> indexOfKeyword(std::string_view typed, const Words& keywords) {
    const std::string upper = win::toUpper(typed);
    const auto isWhole = [&](std::string_view keyword) { return win::toUpper(keyword) == upper; };
    const auto isCutShort = [&](std::string_view keyword) {
        const std::string shortForm = shortFormOf(keyword);
        // The capitals need not begin the word, so "x" for "eXit" is compared by itself. Otherwise
        // the beginning must be at least as long as the short form: "lty" fits "LType", "l" does
        // not.
        return upper == shortForm ||
               (upper.size() >= shortForm.size() && win::toUpper(keyword).starts_with(upper));
    };
    // A whole word beats a short form that comes earlier: in "Last L", typing "l" means the
    // second. Among short forms the first in the list wins.
    auto found = std::find_if(keywords.begin(), keywords.end(), isWhole);
    if (found == keywords.end()) {
        found = std::find_if(keywords.begin(), keywords.end(), isCutShort);
    }
    if (found == keywords.end()) {
        return std::nullopt;
    }
    return found - keywords.begin();
}

/// "Ja Nein _ Yes No", taken apart. A local word without a global one stands for both.
struct KeywordList {
    explicit KeywordList(std::string_view keywords) {
        Words* list = &local;
        for (std::string_view word : split(keywords, ' ')) {
            // The underscore may stand alone or be joined to the first global word. Alone it
            // leaves an empty word, which is dropped like those from double spaces.
            if (word.starts_with('_')) {
                list = &global;
                word.remove_prefix(1);
            }
            if (!word.empty()) {
                list->push_back(word);
            }
        }
        while (global.size() < local.size()) {
            // Fills up by position: "Ja Nein _ Yes" gets the global words "Yes" and "Nein".
            global.push_back(local[global.size()]);
        }
    }

    // Views into the list that was passed in, which must outlive this object.
    Words local;
    Words global;
};

struct ItemAsText {
    std::string operator()(const std::string& text) const { return text; }
    std::string operator()(int number) const { return std::to_string(number); }
    std::string operator()(double number) const {
        char digits[32];
        // Writes the shortest digits that read back as the same number, with a point in every
        // locale; 32 characters are enough for that.
        return {digits, std::to_chars(digits, std::end(digits), number).ptr};
    }
    std::string operator()(const AcGePoint3d& point) const {
        return (*this)(point.x) + "," + (*this)(point.y) + "," + (*this)(point.z);
    }
    std::string operator()(AcDbObjectId entity) const { return entity.handle().ascii(); }
};

}  // namespace

std::optional<double> parseReal(std::string_view text) {
    const std::optional<double> number = win::strictNumber<double>(text);
    // NaN fails this comparison as well, so it is refused together with infinity.
    return number && std::abs(*number) <= kLargestNumber ? number : std::nullopt;
}

std::optional<AcGePoint3d> parsePoint(std::string_view text, const AcGePoint3d& base,
                                      double elevation) {
    if (text == "@") {
        return base;
    }
    const bool isOffset = text.starts_with('@');
    const Words coordinates = split(text.substr(isOffset ? 1 : 0), ',');
    if (coordinates.size() != 2 && coordinates.size() != 3) {
        return std::nullopt;
    }
    // An offset without z keeps the height of the base: "@3,4" from 1,1,5 gives 4,5,5. Without
    // "@", "3,4" at elevation 2 gives 3,4,2.
    AcGePoint3d point(0, 0, isOffset ? 0 : elevation);
    int axis = 0;
    for (const std::string_view coordinate : coordinates) {
        const std::optional<double> value = parseReal(coordinate);
        if (!value) {
            return std::nullopt;
        }
        point[axis++] = *value;
    }
    return isOffset ? base + point.asVector() : point;
}

std::optional<KeywordMatch> matchKeyword(std::string_view typed, std::string_view keywords) {
    const KeywordList list(keywords);
    // With "Ja Nein _ Yes No", "n" finds "Nein" and answers "No" at place 2, while "_y" searches
    // the global words and answers "Yes" at place 1.
    const std::optional<std::size_t> index = typed.starts_with('_')
                                                 ? indexOfKeyword(typed.substr(1), list.global)
                                                 : indexOfKeyword(typed, list.local);
    if (!index) {
        return std::nullopt;
    }
    return KeywordMatch{std::string(list.global[*index]), static_cast<int>(*index) + 1};
}

std::string joinKeywords(std::string_view first, std::string_view second) {
    std::string local;
    std::string global;
    // Simply appending would put the second list's local words behind the first one's underscore.
    // "Last ALL" and "Ja _ Yes" become "Last ALL Ja _ Last ALL Yes", and places in the second list
    // follow those of the first.
    for (const KeywordList& list : {KeywordList(first), KeywordList(second)}) {
        for (std::size_t index = 0; index < list.local.size(); ++index) {
            local.append(list.local[index]) += ' ';
            global.append(" ") += list.global[index];
        }
    }
    return local + '_' + global;
}

std::string typedText(const CommandItem& item) {
    return std::visit(ItemAsText(), item);
}
