#include "platform/windows/text.h"

namespace win {
namespace {

template <class Char>
constexpr Char kWhiteSpace[] = {' ', '\t', '\n', '\v', '\f', '\r', 0};

template <class Char>
std::basic_string_view<Char> withoutWhiteSpace(std::basic_string_view<Char> text) {
    const std::size_t first = text.find_first_not_of(kWhiteSpace<Char>);
    if (first == text.npos) {
        return {};
    }
    return text.substr(first, text.find_last_not_of(kWhiteSpace<Char>) + 1 - first);
}

template <class Char>
std::vector<std::basic_string_view<Char>> wordsIn(std::basic_string_view<Char> text) {
    std::vector<std::basic_string_view<Char>> words;
    for (std::size_t start = text.find_first_not_of(kWhiteSpace<Char>); start != text.npos;) {
        const std::size_t end = text.find_first_of(kWhiteSpace<Char>, start);
        words.push_back(text.substr(start, end - start));
        start = text.find_first_not_of(kWhiteSpace<Char>, end);
    }
    return words;
}

}  // namespace

std::string_view trimmed(std::string_view text) {
    return withoutWhiteSpace(text);
}

std::u16string_view trimmed(std::u16string_view text) {
    return withoutWhiteSpace(text);
}

std::vector<std::string_view> splitWords(std::string_view text) {
    return wordsIn(text);
}

std::vector<std::u16string_view> splitWords(std::u16string_view text) {
    return wordsIn(text);
}

}  // namespace win
