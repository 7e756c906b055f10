#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/host/database/color.h"
#include "platform/host/database/open_object.h"
#include "platform/host/database/symbol_table.h"

// Questions about properties and table records. A wrong answer fails the command.

/// Whether "ByLayer" and "ByBlock" are answers. They are for entities, not for layers.
enum class Inheritance { kAllowed, kRefused };

/// A number from 1 to 255, or the name of one of the first seven colours.
AcCmColor askColor(Inheritance inheritance);
/// Typed in millimetres, or as "Default".
AcDb::LineWeight askLineWeight(Inheritance inheritance);
AcDbObjectId askLinetype(Inheritance inheritance);

/// `kind` names the table in the message: "layer".
AcDbObjectId existingRecord(AcDbObjectId table, std::string_view name, std::string_view kind);

/// Adds a new record under a name that other programs accept too.
AcDbObjectId addRecord(AcDbObjectId table, std::string_view name,
                       std::unique_ptr<AcDbSymbolTableRecord> record);

/// The record of that name, made if there is none.
template <class Record>
AcDbObjectId recordNamed(AcDbObjectId table, std::string_view name) {
    const AcDbObjectId id = acdbSymbolId(table, name);
    return id.isNull() ? addRecord(table, name, std::make_unique<Record>()) : id;
}

std::vector<AcDbObjectId> recordsOf(AcDbObjectId table);

/// "a,b" gives "a" and "b"; the empty text gives nothing.
std::vector<std::string> commaSeparated(std::string_view text);
