#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/dictionary.h"
#include "platform/host/database/entities/layout.h"
#include "platform/host/database/symbol_records.h"

namespace {

constexpr std::string_view kFirstLayoutName = "Layout1";

template <class Root>
AcDbObjectId addRoot(AcDbDatabase& database) {
    AcDbObjectId id;
    database.addAcDbObject(id, acdbNewObject<Root>().get());
    return id;
}

/// Answers the record, open for write.
template <class Record>
AcDbObjectPointer<Record> addRecord(AcDbObjectId table, std::string_view name) {
    auto record = acdbNewObject<Record>();
    record->setName(name);
    AcDbObjectPointer<AcDbSymbolTable>(table, AcDb::kForWrite)->add(record.get());
    return record;
}

template <class T>
AcDbObjectId addEntry(AcDbObjectId dictionary, std::string_view key, AcDbObjectPointer<T> object) {
    AcDbObjectId id;
    AcDbObjectPointer<AcDbDictionary>(dictionary, AcDb::kForWrite)->setAt(key, object.get(), id);
    return id;
}

AcDbObjectId addSolidLinetype(AcDbObjectId table, std::string_view name,
                              std::string_view comments = {}) {
    const auto linetype = addRecord<AcDbLinetypeTableRecord>(table, name);
    linetype->setComments(comments);
    return linetype->objectId();
}

}  // namespace

void AcDbDatabase::buildDefaultContent() {
    roots_.blockTable = addRoot<AcDbBlockTable>(*this);
    roots_.layerTable = addRoot<AcDbLayerTable>(*this);
    roots_.linetypeTable = addRoot<AcDbLinetypeTable>(*this);
    roots_.textStyleTable = addRoot<AcDbTextStyleTable>(*this);
    roots_.viewportTable = addRoot<AcDbViewportTable>(*this);
    roots_.regAppTable = addRoot<AcDbRegAppTable>(*this);
    roots_.namedObjects = addRoot<AcDbDictionary>(*this);

    roots_.byBlockLinetype = addSolidLinetype(roots_.linetypeTable, "ByBlock");
    roots_.byLayerLinetype = addSolidLinetype(roots_.linetypeTable, "ByLayer");
    roots_.continuousLinetype = addSolidLinetype(roots_.linetypeTable, "CONTINUOUS", "Solid line");

    const auto layer = addRecord<AcDbLayerTableRecord>(roots_.layerTable, "0");
    layer->setLinetypeObjectId(roots_.continuousLinetype);
    roots_.layerZero = layer->objectId();

    const auto style = addRecord<AcDbTextStyleTableRecord>(roots_.textStyleTable, "Standard");
    style->setFileName("txt");

    addRecord<AcDbViewportTableRecord>(roots_.viewportTable, kActiveViewportName);

    roots_.modelSpace =
        addRecord<AcDbBlockTableRecord>(roots_.blockTable, kModelSpaceName)->objectId();
    const auto paper = addRecord<AcDbBlockTableRecord>(roots_.blockTable, kPaperSpaceName);
    roots_.paperSpace = paper->objectId();
    const AcDbObjectId layouts =
        addEntry(roots_.namedObjects, kLayoutDictionaryName, acdbNewObject<AcDbDictionary>());
    paper->setLayoutId(addEntry(layouts, kFirstLayoutName,
                                acdbNewObject<AcDbLayout>(kFirstLayoutName, roots_.paperSpace)));

    header_.currentLayer = roots_.layerZero;
    header_.currentLinetype = roots_.byLayerLinetype;
    header_.currentTextStyle = style->objectId();
    header_.currentLayout = paper->getLayoutId();
}
