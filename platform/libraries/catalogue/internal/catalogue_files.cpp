/*
 * Turns the three texts of a project into one `CatalogueContent` and back. `describeTables` is
 * handed either a `FileReader` or a `FileWriter`, which offer the same calls, so one description
 * fixes the tables and columns for both directions. Parsing fills one content through one
 * `RowChecker`, file after file, and stops at the first fault. Faults travel as `TableFault` and
 * end in `parseFile` or `parseDrawingList`; whoever asked for the content then gets nothing
 * instead of a half-filled one.
 */
#include "platform/libraries/catalogue/internal/catalogue_files.h"

#include "platform/libraries/catalogue/internal/columns.h"
#include "platform/libraries/catalogue/internal/lookup_key.h"
#include "platform/libraries/catalogue/internal/row_checker.h"
#include "platform/libraries/catalogue/internal/table_text.h"
#include "platform/libraries/frame/call_log.h"
#include "platform/windows/paths.h"

#include <unordered_map>

namespace {

/// `ownerColumn` comes first, unless it is empty.
template <class Row>
TextRow headerOf(std::string_view ownerColumn) {
    TextRow header;
    if (!ownerColumn.empty()) {
        header.cells.emplace_back(ownerColumn);
    }
    Row any{};
    describeColumns([&](const char* name, auto&) { header.cells.emplace_back(name); }, any);
    return header;
}

// Gathers whole tables and prints them at the end. Each call pushes its header first, because
// `addRow` appends to the last table.
class FileWriter {
public:
    template <class Row>
    void single(const char* name, Row& row) {
        tables_.push_back({name, headerOf<Row>({}), {}});
        addRow({}, row);
    }

    template <class Row>
    void table(const char* name, std::vector<Row>& rows) {
        tables_.push_back({name, headerOf<Row>({}), {}});
        for (Row& row : rows) {
            addRow({}, row);
        }
    }

    // Flattens the rows of all owners into one table, with the owner's key as first cell. Owner A
    // with two rows and owner B with one give rows that begin A, A, B; an owner without rows
    // leaves no trace here.
    template <class Owner, class Key, class Row>
    void nested(const char* name, const char* ownerColumn, std::vector<Owner>& owners,
                Key Owner::*key, std::vector<Row> Owner::*rows) {
        tables_.push_back({name, headerOf<Row>(ownerColumn), {}});
        for (Owner& owner : owners) {
            for (Row& row : owner.*rows) {
                addRow({printCell(owner.*key)}, row);
            }
        }
    }

    std::string text() const { return printTables(tables_); }

private:
    void addRow(std::vector<std::string> cells, auto& row) {
        describeColumns([&](const char*, auto& value) { cells.push_back(printCell(value)); }, row);
        tables_.back().rows.push_back({0, std::move(cells)});
    }

    std::vector<TextTable> tables_;
};

// Each table that `take` hands out leaves `unread_`, so what remains at the end is what nobody
// asked for.
class FileReader {
public:
    FileReader(std::string_view text, RowChecker& checker)
        : unread_(parseTables(text)), checker_(checker) {}

    template <class Row>
    void single(const char* name, Row& row) {
        const TextTable table = take(name, headerOf<Row>({}));
        // A table that the file leaves out arrives without rows and is refused here too.
        if (table.rows.size() != 1) {
            throw TableFault{table.header.line, '[' + table.name + "] must have exactly one row"};
        }
        row = parseRow<Row>(table.rows.front(), 0);
        checker_.check(row);
    }

    template <class Row>
    void table(const char* name, std::vector<Row>& rows) {
        const TextTable table = take(name, headerOf<Row>({}));
        for (const TextRow& text : table.rows) {
            checker_.check(rows.emplace_back(parseRow<Row>(text, 0)));
        }
    }

    template <class Owner, class Key, class Row>
    void nested(const char* name, const char* ownerColumn, std::vector<Owner>& owners,
                Key Owner::*key, std::vector<Row> Owner::*rows) {
        // The owners must have been read before, or each row here is refused for an unknown owner.
        // The pointers hold because only the owners' own row lists grow below, not `owners`.
        std::unordered_map<std::string, Owner*> ownersByKey;
        for (Owner& owner : owners) {
            ownersByKey.emplace(lookupKey(owner.*key), &owner);
        }
        const TextTable table = take(name, headerOf<Row>(ownerColumn));
        for (const TextRow& text : table.rows) {
            const auto found = ownersByKey.find(lookupKey(text.cells.front()));
            if (found == ownersByKey.end()) {
                throw TableFault{text.line, std::string("unknown ") + ownerColumn + " \"" +
                                                text.cells.front() + '"'};
            }
            Row row = parseRow<Row>(text, 1);
            checker_.check(*found->second, row);
            (found->second->*rows).push_back(std::move(row));
        }
    }

    bool holds(std::string_view name) const {
        return std::ranges::count(unread_, name, &TextTable::name) > 0;
    }

    void passOver(std::string_view name) {
        std::erase_if(unread_, [&](const TextTable& table) { return table.name == name; });
    }

    void requireAllRead() const {
        if (!unread_.empty()) {
            throw TableFault{unread_.front().header.line,
                             "this file has no table [" + unread_.front().name + ']'};
        }
    }

private:
    /// A table that the file leaves out has no rows.
    TextTable take(const char* name, const TextRow& header) {
        const auto found = std::ranges::find(unread_, name, &TextTable::name);
        if (found == unread_.end()) {
            return {name, {1, {}}, {}};
        }
        // Names, their order and their number must all match, since `parseRow` goes by position
        // alone.
        if (found->header.cells != header.cells) {
            std::string columns;
            for (const std::string& column : header.cells) {
                columns += (columns.empty() ? "" : "|") + column;
            }
            throw TableFault{found->header.line, "expected the columns " + columns};
        }
        TextTable table = std::move(*found);
        unread_.erase(found);
        return table;
    }

    // Reads the cells in the order in which `describeColumns` visits the fields, which is also
    // that of `headerOf`. `nextCell` is the first one to read: 1 for nested rows, whose cell 0 is
    // the owner's key. The row needs as many cells as its header.
    template <class Row>
    Row parseRow(const TextRow& text, std::size_t nextCell) {
        const auto parseColumn = [&](const char* name, auto& value) {
            const std::string& cell = text.cells[nextCell++];
            if (!parseCell(cell, value)) {
                throw TableFault{text.line, '"' + cell + "\" is no value for " + name};
            }
        };
        Row row{};
        describeColumns(parseColumn, row);
        checker_.setLine(text.line);
        return row;
    }

    std::vector<TextTable> unread_;
    RowChecker& checker_;
};

bool parseFile(CatalogueFile file, std::string_view text, const std::string& path,
               RowChecker& checker, CatalogueContent& content) {
    try {
        FileReader reader(text, checker);
        // A project's own product file is a source too. Its rules are for series that it lacks.
        if (file == CatalogueFile::kSource && !reader.holds("series")) {
            // With the table gone, `take` yields no rows to check, and `requireAllRead` does not
            // find it left over.
            reader.passOver("fittingRules");
        }
        describeTables(reader, file, content);
        reader.requireAllRead();
        // Runs after each file, so for the first two of a project the content still lacks what the
        // later ones bring.
        checker.checkComplete(content);
        return true;
    } catch (const TableFault& fault) {
        if (!path.empty()) {
            reportLibraryProblem(fault.describe(path));
        }
        return false;
    }
}

}  // namespace

// The order is that of `CatalogueFile`, to which `parseCatalogue` casts the index. For
// `D:\Work\House.epj` the stem gives `House.lin` and `House.zpk` in the same folder, while the
// project path is passed on as it came.
CatalogueTexts cataloguePaths(const std::string& projectFile) {
    const std::string stem = win::folderOf(projectFile) + win::stemOf(projectFile);
    return {stem + ".lin", projectFile, stem + ".zpk"};
}

std::optional<CatalogueContent> parseCatalogue(const CatalogueTexts& texts,
                                               const CatalogueTexts& paths) {
    CatalogueContent content;
    RowChecker checker;
    for (std::size_t file = 0; file < texts.size(); ++file) {
        if (!parseFile(static_cast<CatalogueFile>(file), texts[file], paths[file], checker,
                       content)) {
            return std::nullopt;
        }
    }
    return content;
}

std::optional<CatalogueContent> parseDrawingList(std::string_view projectText) {
    CatalogueContent content;
    RowChecker checker;
    try {
        // Rows are checked as usual, but `checkComplete` is not called: the other tables of this
        // content stay empty.
        FileReader reader(excerptTables(projectText, {"project", "floors", "drawings"}), checker);
        reader.single("project", content.project);
        reader.table("floors", content.floors);
        reader.table("drawings", content.drawings);
        return content;
    } catch (const TableFault&) {
        return std::nullopt;
    }
}

std::optional<CatalogueContent> parseSourceFile(std::string_view text, const std::string& path) {
    CatalogueContent content;
    RowChecker checker;
    // Must precede `parseFile`, which checks the rows as it reads them. This checker has seen no
    // other file of a project.
    checker.acceptAnyDeviceIdFormat();
    return parseFile(CatalogueFile::kSource, text, path, checker, content)
               ? std::optional(std::move(content))
               : std::nullopt;
}

// Works on a copy, since the writer's calls bind to rows that are not const. Each text lands at
// the index where `parseCatalogue` looks for it.
CatalogueTexts printCatalogue(CatalogueContent content) {
    CatalogueTexts texts;
    for (std::size_t file = 0; file < texts.size(); ++file) {
        FileWriter writer;
        describeTables(writer, static_cast<CatalogueFile>(file), content);
        texts[file] = writer.text();
    }
    return texts;
}
