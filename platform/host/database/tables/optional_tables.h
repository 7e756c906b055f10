#pragma once

// The symbol tables that a drawing gets only when it first needs one, and that older files lack.
//
// A further table takes a value at the end of the enumeration, a row in `kOptionalTables`, and if
// it has a DXF form, its line in `dxfTablesOf`. Filing, the checks of a file, cloning and look-up
// by name follow from that.

#include <span>
#include <string_view>

#include "platform/host/database/object_id.h"

class AcRxClass;

/// The numbers are the places of their handles in a file's header.
enum class OptionalTable { kView, kUcs, kDimStyle };

struct OptionalTableKind {
    OptionalTable table;
    AcRxClass* (*tableClass)();
    AcRxClass* (*recordClass)();  ///< Its DXF name is that of the table.
};

std::span<const OptionalTableKind> optionalTableKinds();

/// Null while the drawing has none; `acdbSymbolId` finds nothing there.
AcDbObjectId optionalTableId(const AcDbDatabase& database, OptionalTable table);

/// Makes the table, empty, if it is missing. No undo takes that back, and no reactor hears of it.
/// Null when the drawing may not be written.
AcDbObjectId ensureOptionalTable(AcDbDatabase& database, OptionalTable table);
