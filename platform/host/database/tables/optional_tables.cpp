#include "platform/host/database/tables/optional_tables.h"

#include "platform/host/database/internal/object_table.h"
#include "platform/host/database/tables/dim_style.h"
#include "platform/host/database/tables/named_views.h"

namespace {

/// In the order of the enumeration.
constexpr OptionalTableKind kOptionalTables[] = {
    {OptionalTable::kView, AcDbViewTable::desc, AcDbViewTableRecord::desc},
    {OptionalTable::kUcs, AcDbUCSTable::desc, AcDbUCSTableRecord::desc},
    {OptionalTable::kDimStyle, AcDbDimStyleTable::desc, AcDbDimStyleTableRecord::desc},
};

}  // namespace

std::span<const OptionalTableKind> optionalTableKinds() {
    return kOptionalTables;
}

AcDbObjectId optionalTableId(const AcDbDatabase& database, OptionalTable table) {
    return database.objects().optionalRoot(static_cast<std::size_t>(table));
}

AcDbObjectId ensureOptionalTable(AcDbDatabase& database, OptionalTable table) {
    if (optionalTableId(database, table).isNull() && database.checkWritable() == Acad::eOk) {
        const auto place = static_cast<std::size_t>(table);
        AcRxObject* made = kOptionalTables[place].tableClass()->create();
        database.objects().addOptionalRoot(place,
                                           std::unique_ptr<AcDbObject>(AcDbObject::cast(made)));
    }
    return optionalTableId(database, table);
}
