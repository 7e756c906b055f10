/*
 * Looks up linetypes, text styles and layers by name, lists linetypes, and measures text. The
 * three lookups by name differ only in the table, which they hand to `findOrRestore` as a pointer
 * to a member of the database class. `findTextStyle` walks its table instead, because it must see
 * through xref prefixes and settle for a substitute.
 */
#include "drawing/styles/symbol_tables.h"

#include "drawing/text/text_conversion.h"
#include "drawing/walkers.h"
#include "platform/host/database/database.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/graphics/text_style.h"

namespace {

using TableOfDatabase = AcDbObjectId (AcDbDatabase::*)() const;

constexpr double kLeastMeasuredWidth = 0.0001;
// Used when the measured width is next to nothing. Five characters then count as 750 wide and 75
// high, whatever the text height.
constexpr double kEstimatedCharacterWidth = 150;
constexpr double kEstimatedWidthOverHeight = 10;

AcDbObjectPointer<AcDbSymbolTable> openTable(TableOfDatabase table,
                                             const AcDbDatabase* database = nullptr) {
    database = database ? database : acdbWorkingDatabase();
    // Without any database the id is null and the pointer empty, so callers test the pointer
    // before use.
    return AcDbObjectPointer<AcDbSymbolTable>(database ? (database->*table)() : AcDbObjectId());
}

Acad::ErrorStatus findOrRestore(TableOfDatabase tableId, std::u16string_view name,
                                AcDbObjectId& id) {
    id.setNull();
    const auto table = openTable(tableId);
    if (!table) {
        return table.openStatus();
    }
    // Erased records must be asked for, or a purged name would look as if it had never existed.
    const AcDbObjectId found = table->idOf(wideToAstr(name), /*getErased=*/true);
    if (found.isNull()) {
        return Acad::eKeyNotFound;
    }
    if (found.isErased()) {
        // An erased record opens only when `openErased` is set; `erase(false)` then brings it
        // back.
        const AcDbObjectPointer<AcDbObject> record(found, AcDb::kForWrite, /*openErased=*/true);
        if (!record || record->erase(false) != Acad::eOk) {
            return Acad::eNotThatKindOfClass;
        }
    }
    // Set last, so that every failure above leaves the id null.
    id = found;
    return Acad::eOk;
}

/// "X|N", the style N of the xref X, is "N".
ustr nameWithoutXref(std::string_view name) {
    const std::size_t bar = name.find('|');
    // A bar at the very end has nothing after it, so "X|" stays whole, as does a name without a
    // bar.
    return narrowToUstr(bar != name.npos && bar + 1 < name.size() ? name.substr(bar + 1) : name);
}

}  // namespace

Acad::ErrorStatus getLinetypeId(std::u16string_view name, AcDbObjectId& id) {
    return findOrRestore(&AcDbDatabase::linetypeTableId, name, id);
}

Acad::ErrorStatus getTextStyleId(std::u16string_view name, AcDbObjectId& id) {
    return findOrRestore(&AcDbDatabase::textStyleTableId, name, id);
}

Acad::ErrorStatus findOrRestoreLayer(std::u16string_view name, AcDbObjectId& id) {
    return findOrRestore(&AcDbDatabase::layerTableId, name, id);
}

Acad::ErrorStatus getLinetypeName(AcDbObjectId linetype, ustr& name) {
    const AcDbObjectPointer<AcDbLinetypeTableRecord> record(linetype);
    name = record ? narrowToUstr(record->name()) : ustr();
    return record.openStatus();
}

std::optional<LinetypeList> readLinetypeList() {
    const auto table = openTable(&AcDbDatabase::linetypeTableId);
    if (!table) {
        return std::nullopt;
    }
    LinetypeList list;
    for (const auto record : SymbolTableWrapper(*table)) {
        const auto* linetype = AcDbLinetypeTableRecord::cast(record.get());
        if (!linetype) {
            // One unreadable record discards the whole list, so a caller never takes a partial
            // list for a full one.
            return std::nullopt;
        }
        if (!linetype->name().empty()) {
            list.push_back({narrowToUstr(linetype->name()), narrowToUstr(linetype->comments())});
        }
    }
    return list;
}

bool findTextStyle(std::u16string_view name, const AcDbDatabase* database, AcGiTextStyle& style,
                   AcDbObjectId& id) {
    const auto table = openTable(&AcDbDatabase::textStyleTableId, database);
    if (!table) {
        return false;
    }
    AcDbObjectId best;
    bool found = false;
    bool hasStandard = false;
    for (const auto record : SymbolTableWrapper(*table)) {
        if (!record || record->name().empty()) {
            continue;
        }
        const ustr ownName = nameWithoutXref(record->name());
        found = ownName == name;
        const bool isStandard = !hasStandard && qm_wcsicmp(ownName, kStandardTextStyleName) == 0;
        // The first named style is taken at once, the first "STANDARD" replaces it, and an exact
        // match replaces either and ends the loop. With the styles "A", "STANDARD" and "B", asking
        // for "B" gives "B", and asking for "C" gives "STANDARD".
        if (found || isStandard || best.isNull()) {
            best = record->objectId();
        }
        if (found) {
            break;
        }
        // Keeps a later "X|STANDARD" of an xref from replacing the first one found.
        hasStandard = hasStandard || isStandard;
    }
    // In a table without named styles, `style` and `id` stay as the caller passed them.
    if (!best.isNull()) {
        fromAcDbTextStyle(style, best);
        id = best;
    }
    return found;
}

bool textExtents(std::u16string_view text, double& height, double& width, double textHeight,
                 AcDbObjectId styleId) {
    height = 0;
    width = 0;
    AcGiTextStyle style;
    if (fromAcDbTextStyle(style, styleId) != Acad::eOk) {
        return false;
    }
    style.setTextSize(textHeight);
    const AcGePoint2d size = style.extents(wideToAstr(text));
    // An empty text comes here too and gets zero for both, with the answer still true.
    if (size.x < kLeastMeasuredWidth) {
        width = static_cast<double>(text.size()) * kEstimatedCharacterWidth;
        height = width / kEstimatedWidthOverHeight;
    } else {
        width = size.x;
        height = size.y;
    }
    return true;
}
