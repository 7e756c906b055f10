/*
 * Implements the block record: taking in entities, its layout and xref state, and filing itself
 * through a DWG filer. Appending goes through the database's object table first, and the record's
 * member list learns of the entity only after that has succeeded. The accessors of origin, layout,
 * path and unloaded flag assert the open mode, whereas appendAcDbEntity reports a missing database
 * or a wrong open mode as a status. What kind of block a record is follows from its name, layout
 * id and xref path, and from the ids its database keeps.
 */
#include "platform/host/database/block_record.h"

#include <utility>

#include "platform/host/database/dwg_filer.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/internal/object_table.h"

ACRX_DEFINE_HOST_CLASS(AcDbBlockTable, AcDbSymbolTable, "TABLE");
ACRX_DEFINE_HOST_CLASS(AcDbBlockTableRecord, AcDbSymbolTableRecord, "BLOCK_RECORD");

AcDbBlockTableRecord::AcDbBlockTableRecord() = default;

AcDbBlockTableRecord::~AcDbBlockTableRecord() = default;

Acad::ErrorStatus AcDbBlockTableRecord::appendAcDbEntity(AcDbObjectId& id, AcDbEntity* entity) {
    // Cleared before any check, so that an early return never leaves the caller with an id from
    // before.
    id.setNull();
    AcDbDatabase* home = database();
    if (!home) {
        return Acad::eNoDatabase;
    }
    if (!isWriteEnabled()) {
        return Acad::eNotOpenForWrite;
    }
    ObjectTable& objects = home->objects();
    if (const Acad::ErrorStatus status = objects.add(entity, objectId()); status != Acad::eOk) {
        return status;
    }

    // Defaults are filled in only once the object table has accepted the entity, so a refused one
    // goes back without them. They precede the announcement, whose listeners then find a valid
    // layer and linetype.
    if (!entity->layer_.isValid()) {
        entity->layer_ = home->layerZero();
    }
    if (!entity->linetype_.isValid()) {
        entity->linetype_ = home->byLayerLinetype();
    }
    id = entity->objectId();
    // The list must grow before the announcement, so that whoever reacts to it already finds the
    // entity in this block.
    entities_.append(id);
    objects.announceAppended(*entity);
    return Acad::eOk;
}

Acad::ErrorStatus AcDbBlockTableRecord::appendAcDbEntity(AcDbEntity* entity) {
    AcDbObjectId id;
    return appendAcDbEntity(id, entity);
}

AcDbBlockTableRecordIterator AcDbBlockTableRecord::newIterator(bool skipErased) const {
    assertReadEnabled();
    return {objectId(), entities_.all(), skipErased};
}

AcDbObjectIdArray AcDbBlockTableRecord::memberIds() const {
    return entities_.living();
}

AcGePoint3d AcDbBlockTableRecord::origin() const {
    assertReadEnabled();
    return origin_;
}

void AcDbBlockTableRecord::setOrigin(const AcGePoint3d& origin) {
    assertWriteEnabled();
    origin_ = origin;
}

bool AcDbBlockTableRecord::isAnonymous() const {
    // The names of model and paper space start with '*' too, so the star alone does not decide:
    // "*Model_Space" gives false, a "*U12" without layout gives true.
    return name().starts_with('*') && !isLayout();
}

bool AcDbBlockTableRecord::isLayout() const {
    const AcDbDatabase* home = database();
    // The ids of the database identify model and paper space even while no layout id is set. A
    // record outside a database has only its layout id to go by.
    return !getLayoutId().isNull() ||
           (home && (objectId() == home->modelSpaceId() || objectId() == home->paperSpaceId()));
}

AcDbObjectId AcDbBlockTableRecord::getLayoutId() const {
    assertReadEnabled();
    return layout_;
}

void AcDbBlockTableRecord::setLayoutId(AcDbObjectId layout) {
    assertWriteEnabled();
    layout_ = layout;
}

bool AcDbBlockTableRecord::isFromExternalReference() const {
    assertReadEnabled();
    return !xrefPath_.isEmpty();
}

Acad::ErrorStatus AcDbBlockTableRecord::pathName(std::string& path) const {
    const AcDbDatabase* home = database();
    if (isFromExternalReference()) {
        path = xrefPath_.plain();
    } else if (home && !home->xrefBlockId().isNull() && objectId() == home->modelSpaceId()) {
        path = home->getFilename();
    } else {
        path.clear();
        return Acad::eNotApplicable;
    }
    return Acad::eOk;
}

void AcDbBlockTableRecord::setPathName(std::string_view path) {
    assertWriteEnabled();
    xrefPath_ = XrefPath(path);
}

const XrefPath& AcDbBlockTableRecord::xrefPath() const {
    assertReadEnabled();
    return xrefPath_;
}

bool AcDbBlockTableRecord::isUnloaded() const {
    assertReadEnabled();
    return unloaded_;
}

void AcDbBlockTableRecord::setIsUnloaded(bool unloaded) {
    assertWriteEnabled();
    unloaded_ = unloaded;
}

void AcDbBlockTableRecord::setXrefDatabase(std::unique_ptr<AcDbDatabase> database,
                                           int loadControl) {
    // Worked out before the move, which empties the parameter. Null given where nothing was loaded
    // announces nothing, though the load control is still stored.
    const bool changes = database || xrefDatabase_;
    xrefDatabase_ = std::move(database);
    xrefLoadControl_ = loadControl;
    if (AcDbDatabase* home = this->database(); home && changes) {
        home->objects().announceChanged(*this);
    }
}

Acad::ErrorStatus AcDbBlockTableRecord::dwgOutFields(AcDbDwgFiler& filer) const {
    // The order of the fields is the format: dwgInFields must read them in exactly this sequence.
    // The layout goes out as a soft pointer, so a deep clone does not follow it.
    AcDbSymbolTableRecord::dwgOutFields(filer);
    filer.writePoint3d(origin_);
    filer.writeSoftPointerId(layout_);
    xrefPath_.dwgOut(filer);
    filer.writeBool(unloaded_);
    return entities_.dwgOut(filer);
}

Acad::ErrorStatus AcDbBlockTableRecord::dwgInFields(AcDbDwgFiler& filer) {
    AcDbSymbolTableRecord::dwgInFields(filer);
    filer.readPoint3d(origin_);
    filer.readSoftPointerId(layout_);
    xrefPath_.dwgIn(filer);
    filer.readBool(unloaded_);
    return entities_.dwgIn(filer);
}
