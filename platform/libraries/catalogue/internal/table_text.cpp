/*
 * Turns catalogue text into tables of string cells and back, and single cells into values and
 * back. `parseTables` goes line by line: the fixed first line, then headers, each followed by its
 * rows, then the closing line; whatever does not fit throws a `TableFault` with its line number.
 * `printTables` writes this form and escapes what would read as structure. A `parseCell` that
 * answers false may have changed its output already, so callers must look at the answer before
 * they use the value.
 */
#include "platform/libraries/catalogue/internal/table_text.h"

#include "platform/windows/code_pages.h"

#include <algorithm>

namespace {

constexpr std::string_view kFirstLine = "korvex-catalogue 1";
/// Without it, a file that was cut between two rows would pass for a whole one.
constexpr std::string_view kLastLine = "[end]";
constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";

// In the order of `SerieKind`, whose values serve as indexes: a new kind needs its name at the
// same place.
constexpr std::array<std::string_view, 3> kSerieKindNames = {"duct", "pipe", "sewer"};

// Moves `text` on to the next line. The last line may lack its newline, so the step is capped at
// what is left. A carriage return at the end is dropped, so files with Windows line ends read the
// same.
std::string_view takeLine(std::string_view& text) {
    std::string_view line = text.substr(0, text.find('\n'));
    text.remove_prefix(std::min(text.size(), line.size() + 1));
    if (line.ends_with('\r')) {
        line.remove_suffix(1);
    }
    return line;
}

char unescaped(std::string_view escape, int lineNumber) {
    if (escape == "n") {
        return '\n';
    }
    if (escape == "r") {
        return '\r';
    }
    if (escape == "\\" || escape == "|" || escape == "[") {
        return escape.front();
    }
    throw TableFault{lineNumber, "a backslash must be followed by \\, |, [, n or r"};
}

TextRow parseRow(std::string_view line, int lineNumber) {
    // Starts with one empty cell, so there is always one more cell than bars: "a|" gives "a" and
    // an empty one.
    TextRow row{lineNumber, {""}};
    for (std::size_t at = 0; at < line.size(); ++at) {
        if (line[at] == '|') {
            row.cells.emplace_back();
        } else if (line[at] == '\\') {
            // Behind a backslash that ends the line, `substr` gives an empty text, which
            // `unescaped` refuses.
            row.cells.back() += unescaped(line.substr(++at, 1), lineNumber);
        } else {
            row.cells.back() += line[at];
        }
    }
    return row;
}

void addTable(std::vector<TextTable>& tables, std::string_view line, int lineNumber) {
    const std::size_t nameEnd = line.find("] ");
    if (nameEnd == std::string_view::npos) {
        throw TableFault{lineNumber, "expected \"[table] column|column\""};
    }
    const std::string name(line.substr(1, nameEnd - 1));
    if (std::ranges::count(tables, name, &TextTable::name) > 0) {
        throw TableFault{lineNumber, "a second table [" + name + "]"};
    }
    tables.push_back({name, parseRow(line.substr(nameEnd + 2), lineNumber), {}});
}

void addRow(std::vector<TextTable>& tables, std::string_view line, int lineNumber) {
    if (tables.empty()) {
        throw TableFault{lineNumber, "a row before the first table"};
    }
    TextTable& table = tables.back();
    TextRow row = parseRow(line, lineNumber);
    // With this, a position in the header is valid in each row of the table.
    if (row.cells.size() != table.header.cells.size()) {
        throw TableFault{lineNumber, "expected " + std::to_string(table.header.cells.size()) +
                                         " cells, found " + std::to_string(row.cells.size())};
    }
    table.rows.push_back(std::move(row));
}

// `text` must not be empty, since its last character tells whether a line has just begun. Only
// there is a bracket escaped: the cells "[a" and "[b" become "\[a|[b".
void printRow(const TextRow& row, std::string& text) {
    for (const std::string& cell : row.cells) {
        for (const char character : cell) {
            const bool looksLikeHeader = character == '[' && text.back() == '\n';
            if (character == '\n' || character == '\r') {
                text += character == '\n' ? "\\n" : "\\r";
            } else if (character == '\\' || character == '|' || looksLikeHeader) {
                text += {'\\', character};
            } else {
                text += character;
            }
        }
        // Compares addresses, because an earlier cell may hold the same text as the last.
        text += &cell == &row.cells.back() ? '\n' : '|';
    }
}

}  // namespace

std::string TableFault::describe(std::string_view file) const {
    return std::string(file) + '(' + std::to_string(line) + "): " + reason;
}

std::vector<TextTable> parseTables(std::string_view text) {
    if (text.starts_with(kByteOrderMark)) {
        text.remove_prefix(kByteOrderMark.size());
    }
    int lineNumber = 1;
    if (takeLine(text) != kFirstLine) {
        throw TableFault{lineNumber, "expected \"" + std::string(kFirstLine) + '"'};
    }

    std::vector<TextTable> tables;
    bool hasEnded = false;
    while (!text.empty()) {
        const std::string_view line = takeLine(text);
        ++lineNumber;
        // Blank lines still count, so that faults name the line an editor shows. They are allowed
        // behind the closing line too.
        if (line.empty()) {
            continue;
        }
        if (hasEnded) {
            throw TableFault{lineNumber, "text behind " + std::string(kLastLine)};
        }
        if (!win::isValidUtf8(line) || line.find('\0') != std::string_view::npos) {
            throw TableFault{lineNumber, "not UTF-8 text"};
        }
        // Must come before the test for a header, as the closing line starts with a bracket as
        // well.
        if (line == kLastLine) {
            hasEnded = true;
        } else if (line.front() == '[') {
            addTable(tables, line, lineNumber);
        } else {
            addRow(tables, line, lineNumber);
        }
    }
    if (!hasEnded) {
        throw TableFault{lineNumber, "the file is cut: " + std::string(kLastLine) + " is missing"};
    }
    return tables;
}

// Copies the named tables line by line without checking them, so it also works on a text that is
// cut. The closing line is added anew, since the excerpt has to end like a whole file; one in the
// source is left out like a table not asked for.
std::string excerptTables(std::string_view text, std::initializer_list<std::string_view> names) {
    std::string excerpt;
    bool isWanted = true;  // Such as the first line.
    // A last line without an end may be a piece of one.
    while (text.find('\n') != std::string_view::npos) {
        const std::string_view line = takeLine(text);
        if (line.starts_with('[')) {
            const std::string_view name = line.substr(1, line.find(']') - 1);
            isWanted = std::ranges::count(names, name) > 0;
        }
        if (isWanted) {
            (excerpt += line) += '\n';
        }
    }
    return (excerpt += kLastLine) += '\n';
}

std::string printTables(const std::vector<TextTable>& tables) {
    std::string text = std::string(kFirstLine) + '\n';
    for (const TextTable& table : tables) {
        text += "\n[" + table.name + "] ";
        printRow(table.header, text);
        for (const TextRow& row : table.rows) {
            printRow(row, text);
        }
    }
    return text + '\n' + std::string(kLastLine) + '\n';
}

bool parseCell(std::string_view cell, std::string& text) {
    text = cell;
    return true;
}

std::string printCell(const std::string& text) {
    return text;
}

// Takes exactly one byte; an empty cell sets the letter to zero and answers false.
bool parseCell(std::string_view cell, char& letter) {
    letter = cell.empty() ? '\0' : cell.front();
    return cell.size() == 1;
}

std::string printCell(char letter) {
    return {letter};
}

bool parseCell(std::string_view cell, bool& flag) {
    flag = cell == "yes";
    return flag || cell == "no";
}

std::string printCell(bool flag) {
    return flag ? "yes" : "no";
}

// An unknown name leaves `kind` one past the last known value, together with the answer false.
bool parseCell(std::string_view cell, SerieKind& kind) {
    const auto name = std::ranges::find(kSerieKindNames, cell);
    kind = static_cast<SerieKind>(name - kSerieKindNames.begin());
    return name != kSerieKindNames.end();
}

std::string printCell(SerieKind kind) {
    const auto index = static_cast<std::size_t>(kind);
    return std::string(index < kSerieKindNames.size() ? kSerieKindNames[index] : "");
}

// "300x200" is rectangular and "40/32" round with two numbers. Without a mark, the whole cell is
// read twice, so "100" is round with 100 for both.
bool parseCell(std::string_view cell, SizeTriple& size) {
    const std::size_t mark = cell.find_first_of("x/");
    const bool hasSecond = mark != std::string_view::npos;
    std::uint16_t first = 0;
    std::uint16_t second = 0;
    if (!parseCell(cell.substr(0, mark), first) ||
        !parseCell(hasSecond ? cell.substr(mark + 1) : cell, second)) {
        return false;
    }
    const bool isRectangular = hasSecond && cell[mark] == 'x';
    size = {isRectangular ? SizeShape::kRectangular : SizeShape::kRound, first, second};
    return true;
}

std::string printCell(SizeTriple size) {
    const std::string first = std::to_string(size.first);
    // A square such as 200x200 keeps both numbers, since "200" alone would be read back as round.
    if (!size.isRectangular() && size.second == size.first) {
        return first;
    }
    return first + (size.isRectangular() ? 'x' : '/') + std::to_string(size.second);
}

bool parseCell(std::string_view cell, std::vector<std::uint8_t>& bytes) {
    bytes.assign(cell.size() / 2, 0);
    for (std::size_t index = 0; index < bytes.size(); ++index) {
        const char* digits = cell.data() + 2 * index;
        // `from_chars` stops at the first character that is no hex digit, so in "0g" the end
        // pointer falls short.
        if (std::from_chars(digits, digits + 2, bytes[index], 16).ptr != digits + 2) {
            return false;
        }
    }
    // An odd last digit belongs to no byte: "abc" leaves one byte and answers false. An empty cell
    // is valid and gives no bytes.
    return cell.size() % 2 == 0;
}

std::string printCell(const std::vector<std::uint8_t>& bytes) {
    constexpr std::string_view kDigits = "0123456789abcdef";
    std::string cell;
    for (const std::uint8_t byte : bytes) {
        // Two digits even for small values, so 10 becomes "0a" and the pairs stay aligned for
        // reading.
        cell += {kDigits[byte / 16], kDigits[byte % 16]};
    }
    return cell;
}
