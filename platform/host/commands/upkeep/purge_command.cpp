// PURGE: erases the table records that nothing uses.

#include <algorithm>
#include <deque>
#include <iterator>
#include <map>
#include <string>
#include <vector>

#include "platform/host/commands/property_prompts.h"
#include "platform/host/commands/upkeep/record_uses.h"
#include "platform/host/database/database.h"
#include "platform/host/database/tables/optional_tables.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/internal/built_in_command.h"
#include "platform/host/editor/selection_filter.h"

namespace {

/// What the records of each table are called.
std::map<AcDbObjectId, std::string> purgedTables(const AcDbDatabase& drawing) {
    std::map<AcDbObjectId, std::string> tables = {
        {drawing.blockTableId(), "block"},
        {drawing.layerTableId(), "layer"},
        {drawing.linetypeTableId(), "linetype"},
        {drawing.textStyleTableId(), "text style"},
        {drawing.regAppTableId(), "application"},
        {optionalTableId(drawing, OptionalTable::kDimStyle), "dimension style"},
    };
    tables.erase(AcDbObjectId::kNull);
    return tables;
}

void purge() {
    askKeyword("What to purge [All] <All>: ", "All", "All");
    const std::string names = acdbFoldedName(askWord("Names to purge <*>: "));
    const bool asks = askYesOrNo("Ask for each name? [Yes/No] <Yes>: ", true);

    const auto kinds = purgedTables(currentDrawing());
    std::vector<AcDbObjectId> tables;
    for (const auto& [table, kind] : kinds) {
        tables.push_back(table);
    }
    RecordUses uses(tables);
    std::deque<AcDbObjectId> unused;
    for (const AcDbObjectId table : tables) {
        std::ranges::copy_if(recordsOf(table), std::back_inserter(unused),
                             [&](AcDbObjectId record) { return !uses.isUsed(record); });
    }

    std::size_t count = 0;
    for (; !unused.empty(); unused.pop_front()) {
        AcDbObjectPointer<AcDbSymbolTableRecord> record(unused.front());
        if (!record || (!names.empty() && !matchesAnyPattern(record->name(), names))) {
            continue;
        }
        const std::string what = kinds.at(record->ownerId()) + " \"" + record->name() + '"';
        if (asks && !askYesOrNo("Purge " + what + "? [Yes/No] <No>: ", false)) {
            continue;
        }
        require(record->upgradeOpen(), "Cannot purge " + what);
        require(record->erase(), "Cannot purge " + what);
        printLine("Purged " + what + '.');
        ++count;
        std::ranges::copy(uses.release(unused.front()), std::back_inserter(unused));
    }
    if (count == 0) {
        printLine("Nothing was purged.");
    }
}

const BuiltInCommands kCommands{{"PURGE", purge}};

}  // namespace
