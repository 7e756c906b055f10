/*
 * Holds the data of layer, linetype, text style and tiled viewport records, moves it to and from a
 * drawing, and offers functions that work on whole tables. Accessors assert that the record is
 * open in the right mode before they touch a field. Each dwgOutFields writes the base record and
 * then its own fields, and its dwgInFields must read the same types in the same order. The result
 * of both is the status of the filer, not that of a single call. The functions at the end start
 * from a database and reach the tables through their ids.
 */
#include "platform/host/database/symbol_records.h"

#include "platform/host/database/dwg_filer.h"
#include "platform/host/database/internal/object_table.h"
#include "platform/host/database/tables/optional_tables.h"

namespace {

// The group codes of the chain that acdbTblSearch returns.
constexpr int kTypeGroup = 0;
constexpr int kNameGroup = 2;

}  // namespace

// The tables share one DXF name, while each kind of record has its own. A search therefore names a
// table by its records, as in "LAYER".
ACRX_DEFINE_HOST_CLASS(AcDbLayerTable, AcDbSymbolTable, "TABLE");
ACRX_DEFINE_HOST_CLASS(AcDbLayerTableRecord, AcDbSymbolTableRecord, "LAYER");
ACRX_DEFINE_HOST_CLASS(AcDbLinetypeTable, AcDbSymbolTable, "TABLE");
ACRX_DEFINE_HOST_CLASS(AcDbLinetypeTableRecord, AcDbSymbolTableRecord, "LTYPE");
ACRX_DEFINE_HOST_CLASS(AcDbTextStyleTable, AcDbSymbolTable, "TABLE");
ACRX_DEFINE_HOST_CLASS(AcDbTextStyleTableRecord, AcDbSymbolTableRecord, "STYLE");
ACRX_DEFINE_HOST_CLASS(AcDbViewportTable, AcDbSymbolTable, "TABLE");
ACRX_DEFINE_HOST_CLASS(AcDbViewportTableRecord, AcDbSymbolTableRecord, "VPORT");
ACRX_DEFINE_HOST_CLASS(AcDbRegAppTable, AcDbSymbolTable, "TABLE");
ACRX_DEFINE_HOST_CLASS(AcDbRegAppTableRecord, AcDbSymbolTableRecord, "APPID");

// Layers

bool AcDbLayerTableRecord::isOff() const {
    assertReadEnabled();
    return off_;
}

void AcDbLayerTableRecord::setIsOff(bool off) {
    assertWriteEnabled();
    off_ = off;
}

bool AcDbLayerTableRecord::isFrozen() const {
    assertReadEnabled();
    return frozen_;
}

void AcDbLayerTableRecord::setIsFrozen(bool frozen) {
    assertWriteEnabled();
    frozen_ = frozen;
}

bool AcDbLayerTableRecord::isLocked() const {
    assertReadEnabled();
    return locked_;
}

void AcDbLayerTableRecord::setIsLocked(bool locked) {
    assertWriteEnabled();
    locked_ = locked;
}

// Has no setter here: the flag changes only when dwgInFields reads it.
bool AcDbLayerTableRecord::VPDFLT() const {
    assertReadEnabled();
    return frozenInNewViewports_;
}

AcCmColor AcDbLayerTableRecord::color() const {
    assertReadEnabled();
    return color_;
}

void AcDbLayerTableRecord::setColor(AcCmColor color) {
    assertWriteEnabled();
    color_ = color;
}

AcDbObjectId AcDbLayerTableRecord::linetypeObjectId() const {
    assertReadEnabled();
    return linetype_;
}

void AcDbLayerTableRecord::setLinetypeObjectId(AcDbObjectId linetype) {
    assertWriteEnabled();
    linetype_ = linetype;
}

AcDb::LineWeight AcDbLayerTableRecord::lineWeight() const {
    assertReadEnabled();
    return lineWeight_;
}

void AcDbLayerTableRecord::setLineWeight(AcDb::LineWeight weight) {
    assertWriteEnabled();
    lineWeight_ = weight;
}

// There are no tags between the values, so a field added, dropped or moved here needs the same
// change in dwgInFields, or all that follows is misread.
Acad::ErrorStatus AcDbLayerTableRecord::dwgOutFields(AcDbDwgFiler& filer) const {
    AcDbSymbolTableRecord::dwgOutFields(filer);
    filer.writeBool(off_);
    filer.writeBool(frozen_);
    filer.writeBool(locked_);
    filer.writeBool(frozenInNewViewports_);
    filer.writeHardPointerId(linetype_);
    // The colour travels as its 16-bit index, from which dwgInFields sets it again.
    filer.writeUInt16(color_.colorIndex());
    filer.writeInt16(lineWeight_);
    return filer.filerStatus();
}

Acad::ErrorStatus AcDbLayerTableRecord::dwgInFields(AcDbDwgFiler& filer) {
    AcDbSymbolTableRecord::dwgInFields(filer);
    // These two are read as plain integers and converted below. They start at 0 so that the
    // conversion has a defined value even if a read stores nothing.
    std::uint16_t colorIndex = 0;
    std::int16_t weight = 0;
    filer.readBool(off_);
    filer.readBool(frozen_);
    filer.readBool(locked_);
    filer.readBool(frozenInNewViewports_);
    filer.readHardPointerId(linetype_);
    filer.readUInt16(colorIndex);
    filer.readInt16(weight);
    color_.setColorIndex(colorIndex);
    lineWeight_ = static_cast<AcDb::LineWeight>(weight);
    return filer.filerStatus();
}

// Linetypes

const std::string& AcDbLinetypeTableRecord::comments() const {
    assertReadEnabled();
    return comments_;
}

void AcDbLinetypeTableRecord::setComments(std::string_view text) {
    assertWriteEnabled();
    comments_ = text;
}

const std::vector<double>& AcDbLinetypeTableRecord::dashes() const {
    assertReadEnabled();
    return dashes_;
}

// Taken by value and moved, so a caller that moves its vector in pays for no copy.
void AcDbLinetypeTableRecord::setDashes(std::vector<double> lengths) {
    assertWriteEnabled();
    dashes_ = std::move(lengths);
}

Acad::ErrorStatus AcDbLinetypeTableRecord::dwgOutFields(AcDbDwgFiler& filer) const {
    AcDbSymbolTableRecord::dwgOutFields(filer);
    filer.writeString(comments_);
    // The count goes first, since the reader must size its vector before it can take the bytes.
    // The pattern {0.5, -0.25, 0, -0.25} is written as 4 and then 32 bytes.
    filer.writeUInt32(static_cast<std::uint32_t>(dashes_.size()));
    filer.writeBytes(dashes_.data(), dashes_.size() * sizeof(double));
    return filer.filerStatus();
}

Acad::ErrorStatus AcDbLinetypeTableRecord::dwgInFields(AcDbDwgFiler& filer) {
    AcDbSymbolTableRecord::dwgInFields(filer);
    std::uint32_t count = 0;
    filer.readString(comments_);
    filer.readUInt32(count);
    // The count comes from the drawing and is checked before any memory is taken: 4294967295
    // dashes would ask for 32 GiB. A refused count leaves the vector empty, the read below then
    // asks for 0 bytes, and the linetype counts as continuous.
    dashes_.resize(filer.checkCount(count, sizeof(double)) ? count : 0);
    filer.readBytes(dashes_.data(), dashes_.size() * sizeof(double));
    return filer.filerStatus();
}

// Text styles

const std::string& AcDbTextStyleTableRecord::fileName() const {
    assertReadEnabled();
    return fileName_;
}

// Copies the characters, so the view need not outlive the call.
void AcDbTextStyleTableRecord::setFileName(std::string_view font) {
    assertWriteEnabled();
    fileName_ = font;
}

double AcDbTextStyleTableRecord::textSize() const {
    assertReadEnabled();
    return textSize_;
}

void AcDbTextStyleTableRecord::setTextSize(double size) {
    assertWriteEnabled();
    textSize_ = size;
}

double AcDbTextStyleTableRecord::xScale() const {
    assertReadEnabled();
    return xScale_;
}

void AcDbTextStyleTableRecord::setXScale(double factor) {
    assertWriteEnabled();
    xScale_ = factor;
}

double AcDbTextStyleTableRecord::obliquingAngle() const {
    assertReadEnabled();
    return obliquingAngle_;
}

void AcDbTextStyleTableRecord::setObliquingAngle(double angle) {
    assertWriteEnabled();
    obliquingAngle_ = angle;
}

Acad::ErrorStatus AcDbTextStyleTableRecord::dwgOutFields(AcDbDwgFiler& filer) const {
    AcDbSymbolTableRecord::dwgOutFields(filer);
    filer.writeString(fileName_);
    filer.writeDouble(textSize_);
    filer.writeDouble(xScale_);
    filer.writeDouble(obliquingAngle_);
    return filer.filerStatus();
}

Acad::ErrorStatus AcDbTextStyleTableRecord::dwgInFields(AcDbDwgFiler& filer) {
    AcDbSymbolTableRecord::dwgInFields(filer);
    filer.readString(fileName_);
    filer.readDouble(textSize_);
    filer.readDouble(xScale_);
    filer.readDouble(obliquingAngle_);
    return filer.filerStatus();
}

// Tiled viewports

const TiledViewport& AcDbViewportTableRecord::tile() const {
    assertReadEnabled();
    return tile_;
}

// Replaces the whole tile. To change one value, copy tile(), edit the copy and pass it back, or
// the other values fall back to the defaults of a new TiledViewport.
void AcDbViewportTableRecord::setTile(const TiledViewport& tile) {
    assertWriteEnabled();
    tile_ = tile;
}

// A new member of TiledViewport is saved only if it is added here, and at the same place in
// dwgInFields.
Acad::ErrorStatus AcDbViewportTableRecord::dwgOutFields(AcDbDwgFiler& filer) const {
    AcDbSymbolTableRecord::dwgOutFields(filer);
    filer.writeInt16(tile_.number);
    filer.writePoint2d(tile_.lowerLeft);
    filer.writePoint2d(tile_.upperRight);
    filer.writePoint3d(tile_.target);
    filer.writeVector3d(tile_.direction);
    filer.writePoint2d(tile_.centre);
    filer.writeDouble(tile_.height);
    filer.writeDouble(tile_.width);
    filer.writeDouble(tile_.twist);
    filer.writeBool(tile_.frontClipOn);
    filer.writeBool(tile_.backClipOn);
    filer.writeDouble(tile_.frontClip);
    filer.writeDouble(tile_.backClip);
    return filer.filerStatus();
}

Acad::ErrorStatus AcDbViewportTableRecord::dwgInFields(AcDbDwgFiler& filer) {
    AcDbSymbolTableRecord::dwgInFields(filer);
    filer.readInt16(tile_.number);
    filer.readPoint2d(tile_.lowerLeft);
    filer.readPoint2d(tile_.upperRight);
    filer.readPoint3d(tile_.target);
    filer.readVector3d(tile_.direction);
    filer.readPoint2d(tile_.centre);
    filer.readDouble(tile_.height);
    filer.readDouble(tile_.width);
    filer.readDouble(tile_.twist);
    filer.readBool(tile_.frontClipOn);
    filer.readBool(tile_.backClipOn);
    filer.readDouble(tile_.frontClip);
    filer.readDouble(tile_.backClip);
    return filer.filerStatus();
}

// Functions on the working database

ResultChain acdbTblSearch(std::string_view table, std::string_view name) {
    const AcDbDatabase* database = acdbWorkingDatabase();
    if (!database) {
        return nullptr;
    }
    std::vector<std::pair<std::string_view, AcDbObjectId>> tables = {
        {"APPID", database->regAppTableId()},    {"BLOCK", database->blockTableId()},
        {"LAYER", database->layerTableId()},     {"LTYPE", database->linetypeTableId()},
        {"STYLE", database->textStyleTableId()}, {"VPORT", database->viewportTableId()},
    };
    // Optional tables go by the DXF name of their record class, just as the fixed ones above do.
    for (const OptionalTableKind& kind : optionalTableKinds()) {
        tables.emplace_back(kind.recordClass()->dxfName(), optionalTableId(*database, kind.table));
    }
    // Only the caller's table name is folded. The comparison below is exact, so the names in the
    // list must already be in folded form.
    const std::string wanted = acdbFoldedName(table);
    for (const auto& [tableName, tableId] : tables) {
        // Another table's name gives a null id, and the loop goes on.
        const AcDbObjectId record =
            tableName == wanted ? acdbSymbolId(tableId, name) : AcDbObjectId();
        if (!record.isNull()) {
            // The name is read back from the record, so the chain has the spelling stored there
            // and not the caller's. A layer stored as "Walls" gives 0 "LAYER" and 2 "Walls".
            return acutBuildList({{kTypeGroup, wanted}, {kNameGroup, acdbSymbolName(record)}});
        }
    }
    return nullptr;
}

int acdbRegApp(std::string_view name, AcDbDatabase* database) {
    database = database ? database : acdbWorkingDatabase();
    if (!database) {
        return RTERROR;
    }
    // Asked before anything is opened, so a name that is registered already succeeds even where
    // the table could not be opened for writing.
    if (!acdbSymbolId(database->regAppTableId(), name).isNull()) {
        return RTNORM;
    }
    // Declared before the record and so destroyed after it: the record is closed or deleted while
    // the table is still open.
    const AcDbObjectPointer<AcDbRegAppTable> table(database->regAppTableId(), AcDb::kForWrite);
    const auto record = acdbNewObject<AcDbRegAppTableRecord>();
    record->setName(name);
    // If the table did not open or refuses the record, the record still has no id and its pointer
    // deletes it. Once added, it is only closed.
    return table && table->add(record.get()) == Acad::eOk ? RTNORM : RTERROR;
}

Acad::ErrorStatus applyCurDwgLayerTableChanges() {
    const AcDbDatabase* database = acdbWorkingDatabase();
    // Peeking opens nothing, so this works whatever opens the table has. A missing table is
    // reported like a missing database.
    AcDbObject* layers = database ? ObjectTable::peek(database->layerTableId()) : nullptr;
    if (!layers) {
        return Acad::eNoDatabase;
    }
    // Announces the table as a whole, so the caller need not say which layers it changed.
    database->objects().announceChanged(*layers);
    return Acad::eOk;
}
