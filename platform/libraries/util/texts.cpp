#include "platform/libraries/util/texts.h"

#include "platform/libraries/catalogue/internal/table_text.h"
#include "platform/libraries/frame/call_log.h"
#include "platform/windows/files.h"
#include "platform/windows/modules.h"

#include <optional>
#include <unordered_map>

namespace {

using Language = std::unordered_map<int, Qlg::Prompt>;

constexpr int kUserVariableLabel = 6400;

/// Empty while that is English, for which the defaults in the code come first.
Language chosenLanguage;

Language parseLanguage(std::string_view text) {
    Language language;
    for (const TextTable& table : parseTables(text)) {
        if (table.name != "texts" ||
            table.header.cells != std::vector<std::string>{"id", "text", "keywords"}) {
            throw TableFault{table.header.line, "expected \"[texts] id|text|keywords\""};
        }
        for (const TextRow& row : table.rows) {
            int id = 0;
            if (!parseCell(row.cells[0], id) || language.contains(id)) {
                throw TableFault{row.line, '"' + row.cells[0] + "\" is no new text id"};
            }
            language[id] = {utf82TCHAR(row.cells[1]), utf82TCHAR(row.cells[2])};
        }
    }
    return language;
}

std::optional<Language> readLanguage(int languageId) {
    const std::string file =
        win::moduleFolder(win::moduleAt(&chosenLanguage)) + "texts." + std::to_string(languageId);
    const std::optional<std::string> text = win::readFile(file);
    if (!text) {
        reportLibraryProblem(file + ": cannot be read");
        return std::nullopt;
    }
    try {
        return parseLanguage(*text);
    } catch (const TableFault& fault) {
        reportLibraryProblem(fault.describe(file));
        return std::nullopt;
    }
}

const Language& english() {
    static const Language language = readLanguage(Qlg::kEnglish).value_or(Language());
    return language;
}

}  // namespace

ustr Qlg::text(int id, std::u16string_view englishDefault) {
    const bool takesDefault = !englishDefault.empty() && !chosenLanguage.contains(id);
    return takesDefault ? ustr(englishDefault) : readPrompt(id).text;
}

Qlg::Prompt Qlg::readPrompt(int id) {
    const Language& language = chosenLanguage.contains(id) ? chosenLanguage : english();
    const auto entry = language.find(id);
    return entry == language.end() ? Prompt() : entry->second;
}

ustr Qlg::textUserVar(int number) {
    return formatText(text(kUserVariableLabel), number);
}

bool Qlg::setLanguage(std::string_view languageId) {
    CallLog::enter("ZirnUtil", "Qlg::setLanguage");
    int id = 0;
    if (!parseCell(languageId, id)) {
        return false;
    }
    std::optional<Language> language = id == kEnglish ? Language() : readLanguage(id);
    if (language) {
        chosenLanguage = std::move(*language);
    }
    return language.has_value();
}
