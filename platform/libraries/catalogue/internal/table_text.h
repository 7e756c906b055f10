#pragma once

// The text form that all catalogue files share: named tables of cells.

#include <array>
#include <charconv>
#include <cmath>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "platform/records/size_records.h"
#include "platform/records/system_types.h"
#include "platform/windows/text.h"

/// Thrown for a text that is refused.
struct TableFault {
    int line = 0;
    std::string reason;

    /// As compilers say it: "file(line): reason".
    std::string describe(std::string_view file) const;
};

struct TextRow {
    int line = 0;
    std::vector<std::string> cells;
};

struct TextTable {
    std::string name;
    TextRow header;
    std::vector<TextRow> rows;  ///< Each with as many cells as the header.
};

std::vector<TextTable> parseTables(std::string_view text);
/// A text of these tables alone, which reads also where the others are damaged or cut off.
std::string excerptTables(std::string_view text, std::initializer_list<std::string_view> names);
std::string printTables(const std::vector<TextTable>& tables);

// Cells. What is printed reads back exactly; `parseCell` is false for anything else.

bool parseCell(std::string_view cell, std::string& text);
bool parseCell(std::string_view cell, char& letter);
bool parseCell(std::string_view cell, bool& flag);
bool parseCell(std::string_view cell, SerieKind& kind);
bool parseCell(std::string_view cell, SizeTriple& size);
bool parseCell(std::string_view cell, std::vector<std::uint8_t>& bytes);

std::string printCell(const std::string& text);
std::string printCell(char letter);
std::string printCell(bool flag);
std::string printCell(SerieKind kind);
std::string printCell(SizeTriple size);
std::string printCell(const std::vector<std::uint8_t>& bytes);

template <class Number>
concept CellNumber = std::is_arithmetic_v<Number> &&(sizeof(Number) > 1);

template <CellNumber Number>
bool parseCell(std::string_view cell, Number& number) {
    const std::optional<Number> read = win::strictNumber<Number>(cell);
    number = read.value_or(number);
    return read.has_value();
}

template <CellNumber Number>
std::string printCell(Number number) {
    // Planners read 100000 more easily than its shortest form, 1e+05.
    if (std::abs(static_cast<double>(number)) < 1e15 && number != 0 &&
        number == std::trunc(number)) {
        return std::to_string(static_cast<long long>(number));
    }
    char digits[32];
    return {digits, std::to_chars(std::begin(digits), std::end(digits), number).ptr};
}

/// Numbers with one blank between them.
template <CellNumber Number>
bool parseCell(std::string_view cell, std::vector<Number>& numbers) {
    numbers.clear();
    while (!cell.empty()) {
        const std::string_view word = cell.substr(0, cell.find(' '));
        if (!parseCell(word, numbers.emplace_back())) {
            return false;
        }
        cell.remove_prefix(std::min(cell.size(), word.size() + 1));
    }
    return true;
}

template <CellNumber Number>
std::string printCell(const std::vector<Number>& numbers) {
    std::string cell;
    for (const Number number : numbers) {
        cell += (cell.empty() ? "" : " ") + printCell(number);
    }
    return cell;
}

template <CellNumber Number, std::size_t N>
bool parseCell(std::string_view cell, std::array<Number, N>& numbers) {
    std::vector<Number> list;
    if (!parseCell(cell, list) || list.size() != N) {
        return false;
    }
    std::copy(list.begin(), list.end(), numbers.begin());
    return true;
}

template <CellNumber Number, std::size_t N>
std::string printCell(const std::array<Number, N>& numbers) {
    return printCell(std::vector<Number>(numbers.begin(), numbers.end()));
}
