#include "platform/host/database/clone/write_block.h"

#include <functional>

#include "platform/host/database/block_record.h"
#include "platform/host/database/internal/object_table.h"
#include "platform/host/editor/editor_reactor.h"

namespace {

using BeginWblock = std::function<void(AcEditorReactor&, AcDbDatabase*)>;

Acad::ErrorStatus writeBlock(AcDbDatabase& source, const AcDbObjectIdArray& entities,
                             const AcGePoint3d& basePoint, const BeginWblock& begin,
                             std::unique_ptr<AcDbDatabase>& result) {
    AcEditor& editor = *acedEditor();
    editor.notify("wblockNotice", [&](AcEditorReactor& reactor) { reactor.wblockNotice(&source); });
    auto drawing = std::make_unique<AcDbDatabase>();
    editor.notify("beginWblock", [&](AcEditorReactor& reactor) { begin(reactor, drawing.get()); });

    const Acad::ErrorStatus status = cloneIntoDrawing(source, entities, basePoint, *drawing);
    if (status != Acad::eOk) {
        editor.notify("abortWblock",
                      [&](AcEditorReactor& reactor) { reactor.abortWblock(drawing.get()); });
        return status;
    }
    editor.notify("endWblock", [&](AcEditorReactor& reactor) { reactor.endWblock(drawing.get()); });
    result = std::move(drawing);
    return Acad::eOk;
}

}  // namespace

Acad::ErrorStatus addBlock(AcDbDatabase& database, std::string_view name,
                           AcDbBlockTableRecord& record, AcDbObjectId& block) {
    const AcDbObjectPointer<AcDbBlockTable> table(database.blockTableId(), AcDb::kForWrite);
    const Acad::ErrorStatus status = table ? record.setName(name) : table.openStatus();
    return status == Acad::eOk ? table->add(block, &record) : status;
}

std::string freeBlockName(const AcDbSymbolTable& blocks, std::string_view name) {
    std::string free(name);
    for (int number = 2; blocks.has(free); ++number) {
        free = std::string(name) + '-' + std::to_string(number);
    }
    return free;
}

AcDbObjectIdArray entitiesOfBlock(AcDbObjectId block) {
    const AcDbObjectPointer<AcDbBlockTableRecord> record(block);
    return record ? record->memberIds() : AcDbObjectIdArray();
}

Acad::ErrorStatus cloneIntoDrawing(AcDbDatabase& source, const AcDbObjectIdArray& entities,
                                   const AcGePoint3d& basePoint, AcDbDatabase& destination) {
    HeaderValues header = destination.header();
    header.insertionBase = basePoint;
    header.savesProxyGraphics = source.saveproxygraphics();
    destination.setHeader(header);

    AcDbIdMapping mapping(AcDb::kDcWblock);
    return source.deepCloneObjects(entities, destination.modelSpaceId(), mapping);
}

Acad::ErrorStatus cloneIntoNewBlock(AcDbDatabase& source, const AcDbObjectIdArray& entities,
                                    const AcGePoint3d& basePoint, AcDb::DeepCloneType context,
                                    AcDbDatabase& destination, std::string_view name,
                                    AcDbObjectId& block) {
    auto record = acdbNewObject<AcDbBlockTableRecord>();
    record->setOrigin(basePoint);
    Acad::ErrorStatus status = addBlock(destination, name, *record, block);
    record.close();
    if (status != Acad::eOk) {
        return status;
    }
    AcDbIdMapping mapping(context);
    status = source.deepCloneObjects(entities, block, mapping);
    if (status != Acad::eOk) {
        destination.objects().setErased(*ObjectTable::peek(block), true);
        block.setNull();
    }
    return status;
}

Acad::ErrorStatus AcDbDatabase::wblock(std::unique_ptr<AcDbDatabase>& result,
                                       const AcDbObjectIdArray& ids, const AcGePoint3d& basePoint) {
    const auto begin = [&](AcEditorReactor& reactor, AcDbDatabase* to) {
        reactor.beginWblock(to, this, basePoint);
    };
    return writeBlock(*this, ids, basePoint, begin, result);
}

Acad::ErrorStatus AcDbDatabase::wblock(std::unique_ptr<AcDbDatabase>& result, AcDbObjectId block) {
    AcDbObjectPointer<AcDbBlockTableRecord> record(block);
    if (!record) {
        return record.openStatus();
    }
    if (record->isFromExternalReference()) {
        return Acad::eNotApplicable;
    }
    const AcGePoint3d origin = record->origin();
    record.close();
    const auto begin = [&](AcEditorReactor& reactor, AcDbDatabase* to) {
        reactor.beginWblock(to, this, block);
    };
    return writeBlock(*this, entitiesOfBlock(block), origin, begin, result);
}

Acad::ErrorStatus AcDbDatabase::insert(AcDbObjectId& block, std::string_view name,
                                       AcDbDatabase& source) {
    if (source.modelSpaceId().isNull()) {
        return Acad::eNoDatabase;
    }
    // The source's own block of that name would be taken for the new one, which would hold itself.
    if (!acdbSymbolId(source.blockTableId(), name).isNull()) {
        return Acad::eDuplicateRecordName;
    }
    return cloneIntoNewBlock(source, entitiesOfBlock(source.modelSpaceId()),
                             source.header().insertionBase, AcDb::kDcInsert, *this, name, block);
}
