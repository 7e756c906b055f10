/*
 * Holds the properties that entities have in common, checks changes to them, and files them to DWG
 * and DXF. Layers and linetypes are kept as record ids: the setters that take a name look it up
 * first and then go through the ones that take an id, where the record is checked. DWG data is a
 * fixed sequence behind a version byte, which the reader has to follow exactly. DXF data is tagged
 * instead, so defaults can be left out and the reader hands the first unknown group back for the
 * derived class. The drawing and editing methods are mostly defaults for derived classes to
 * override.
 */
#include "platform/host/database/entity.h"

#include <cmath>

#include "platform/host/database/block_record.h"
#include "platform/host/database/dwg_filer.h"
#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/database/internal/object_table.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/geometry/extents.h"
#include "platform/host/geometry/matrix.h"
#include "platform/host/graphics/pipeline.h"

namespace {

// To be raised when the fields in dwgOutFields() change, since dwgInFields() refuses whatever is
// above it.
constexpr std::uint8_t kCommonDataVersion = 1;
constexpr std::string_view kByLayerName = "ByLayer";
constexpr std::string_view kSubclassName = "AcDbEntity";

enum CommonGroup {
    kLinetypeGroup = 6,
    kLayerGroup = 8,
    kLinetypeScaleGroup = 48,
    kVisibilityGroup = 60,
    kColorGroup = 62,
    kPaperSpaceGroup = 67,
    kLineWeightGroup = 370,
};

/// Whether an entity may refer to the record. Outside a database it may name any database's.
Acad::ErrorStatus checkRecord(const AcDbEntity& entity, AcDbObjectId record,
                              AcDbObjectId (AcDbDatabase::*table)() const) {
    AcDbObject* object = nullptr;
    if (const Acad::ErrorStatus status = ObjectTable::find(object, record, false);
        status != Acad::eOk) {
        return status;
    }
    if (entity.database() && entity.database() != record.database()) {
        return Acad::eWrongDatabase;
    }
    // The kind of record is told by its owner, not its class: a linetype's id passed as a layer is
    // owned by the linetype table, fails the comparison and gives eNotThatKindOfClass.
    return object->ownerId() == (record.database()->*table)() ? Acad::eOk
                                                              : Acad::eNotThatKindOfClass;
}

bool isOnPaper(const AcDbEntity& entity) {
    const AcDbObjectPointer<AcDbBlockTableRecord> block(entity.blockId());
    // The first test covers an entity whose block cannot be opened, and guards the calls after it.
    // Model space is excluded by its id because being a layout does not set it apart from paper.
    return block && block->isLayout() && block->objectId() != block->database()->modelSpaceId();
}

std::string spaceOf(const AcDbEntity& entity) {
    const AcDbDatabase* home = entity.database();
    if (home && entity.blockId() == home->modelSpaceId()) {
        return "Model space";
    }
    return isOnPaper(entity) ? "Paper space" : acdbSymbolName(entity.blockId());
}

/// False for a group that is none of the common ones.
bool takeCommonGroup(AcDbEntity& entity, const DxfGroup& group) {
    // The status of each setter is dropped: a refused value leaves the property as it was, and the
    // group still counts as taken. Layer and linetype names are looked up at once, so their
    // records have to exist by the time an entity is read.
    switch (group.code) {
        case kLayerGroup:
            entity.setLayer(group.text);
            return true;
        case kLinetypeGroup:
            entity.setLinetype(group.text);
            return true;
        case kColorGroup:
            entity.setColorIndex(group.integer);
            return true;
        case kLineWeightGroup:
            entity.setLineWeight(static_cast<AcDb::LineWeight>(group.integer));
            return true;
        case kLinetypeScaleGroup:
            entity.setLinetypeScale(group.real);
            return true;
        case kVisibilityGroup:
            entity.setVisibility(group.integer ? AcDb::kInvisible : AcDb::kVisible);
            return true;
        default:
            // The paper space group is taken but sets nothing, because the space follows from the
            // owning block. Were it reported as unknown, dxfInFields() would stop there and miss
            // the common groups behind it.
            return group.code == kPaperSpaceGroup;
    }
}

}  // namespace

ACRX_DEFINE_ABSTRACT_HOST_CLASS(AcDbEntity, AcDbObject);

// Common properties

const AcDbDatabase* AcDbEntity::databaseOfNames() const {
    return database() ? database() : acdbWorkingDatabase();
}

AcDbObjectId AcDbEntity::layerId() const {
    assertReadEnabled();
    return layer_;
}

std::string AcDbEntity::layer() const {
    return acdbSymbolName(layerId());
}

Acad::ErrorStatus AcDbEntity::setLayer(std::string_view name, bool doSubents) {
    const AcDbDatabase* names = databaseOfNames();
    if (!names) {
        return Acad::eNoDatabase;
    }
    const AcDbObjectId layer = acdbSymbolId(names->layerTableId(), name);
    // Goes through the virtual form that takes an id, so an override of that one also sees changes
    // made by name.
    return layer.isNull() ? Acad::eKeyNotFound : setLayer(layer, doSubents);
}

Acad::ErrorStatus AcDbEntity::setLayer(AcDbObjectId layer, bool /*doSubents*/) {
    assertWriteEnabled();
    // The field is assigned only after the check, so a refused layer leaves the present one in
    // place.
    const Acad::ErrorStatus status = checkRecord(*this, layer, &AcDbDatabase::layerTableId);
    if (status == Acad::eOk) {
        layer_ = layer;
    }
    return status;
}

AcDbObjectId AcDbEntity::linetypeId() const {
    assertReadEnabled();
    return linetype_;
}

std::string AcDbEntity::linetype() const {
    return linetypeId().isValid() ? acdbSymbolName(linetype_) : std::string(kByLayerName);
}

Acad::ErrorStatus AcDbEntity::setLinetype(std::string_view name, bool doSubents) {
    const AcDbDatabase* names = databaseOfNames();
    if (!names) {
        return Acad::eNoDatabase;
    }
    const AcDbObjectId linetype = acdbSymbolId(names->linetypeTableId(), name);
    return linetype.isNull() ? Acad::eKeyNotFound : setLinetype(linetype, doSubents);
}

Acad::ErrorStatus AcDbEntity::setLinetype(AcDbObjectId linetype, bool /*doSubents*/) {
    assertWriteEnabled();
    const Acad::ErrorStatus status = checkRecord(*this, linetype, &AcDbDatabase::linetypeTableId);
    if (status == Acad::eOk) {
        linetype_ = linetype;
    }
    return status;
}

std::uint16_t AcDbEntity::colorIndex() const {
    assertReadEnabled();
    return colorIndex_;
}

Acad::ErrorStatus AcDbEntity::setColor(AcCmColor color, bool doSubents) {
    return setColorIndex(color.colorIndex(), doSubents);
}

Acad::ErrorStatus AcDbEntity::setColorIndex(int index, bool /*doSubents*/) {
    assertWriteEnabled();
    // Tested while the index is still an int. Narrowed first, 65537 would turn into 1 and pass.
    if (index < AcDb::kColorByBlock || index > AcDb::kColorByLayer) {
        return Acad::eInvalidInput;
    }
    colorIndex_ = static_cast<std::uint16_t>(index);
    return Acad::eOk;
}

AcDb::LineWeight AcDbEntity::lineWeight() const {
    assertReadEnabled();
    return lineWeight_;
}

Acad::ErrorStatus AcDbEntity::setLineWeight(AcDb::LineWeight weight, bool /*doSubents*/) {
    assertWriteEnabled();
    if (weight < AcDb::kLnWtByLwDefault) {
        return Acad::eInvalidInput;
    }
    lineWeight_ = weight;
    return Acad::eOk;
}

double AcDbEntity::linetypeScale() const {
    assertReadEnabled();
    return linetypeScale_;
}

Acad::ErrorStatus AcDbEntity::setLinetypeScale(double scale) {
    assertWriteEnabled();
    // The comparison alone would let NaN and positive infinity through, as both are false for `<=
    // 0`.
    if (!std::isfinite(scale) || scale <= 0) {
        return Acad::eInvalidInput;
    }
    linetypeScale_ = scale;
    return Acad::eOk;
}

AcDb::Visibility AcDbEntity::visibility() const {
    assertReadEnabled();
    return visibility_;
}

Acad::ErrorStatus AcDbEntity::setVisibility(AcDb::Visibility visibility) {
    assertWriteEnabled();
    visibility_ = visibility;
    return Acad::eOk;
}

void AcDbEntity::setDatabaseDefaults(const AcDbDatabase* database) {
    assertWriteEnabled();
    // With neither a given, an own nor a working database, nothing changes. Linetype scale and
    // visibility are left alone in any case.
    if (const AcDbDatabase* source = database ? database : databaseOfNames()) {
        setLayer(source->clayer());
        setLinetype(source->celtype());
        setColor(source->cecolor());
        setLineWeight(source->celweight());
    }
}

void AcDbEntity::setPropertiesFrom(const AcDbEntity& other) {
    // Each setter checks for itself and its status is dropped, so one refused property does not
    // keep the others from being copied. A layer of another database, for instance, is refused
    // when this entity is already in one.
    setLayer(other.layerId());
    setLinetype(other.linetypeId());
    setColor(other.color());
    setLineWeight(other.lineWeight());
    setLinetypeScale(other.linetypeScale());
    setVisibility(other.visibility());
}

// Drawing and editing

void AcDbEntity::highlight() const {
    assertReadEnabled();
    highlighted_ = true;
}

void AcDbEntity::unhighlight() const {
    assertReadEnabled();
    highlighted_ = false;
}

void AcDbEntity::recordGraphicsModified() {
    // An entity outside a database has nothing to announce the change to, so the call does
    // nothing.
    if (AcDbDatabase* home = database()) {
        home->objects().announceChanged(*this);
    }
}

std::uint32_t AcDbEntity::setAttributes(AcGiDrawableTraits& traits) {
    traits.setupForEntity(*this);
    return 0;
}

bool AcDbEntity::worldDraw(AcGiWorldDraw&) {
    return true;
}

void AcDbEntity::viewportDraw(AcGiViewportDraw&) {}

Acad::ErrorStatus AcDbEntity::getGeomExtents(AcDbExtents& extents) const {
    assertReadEnabled();
    // Drawing may fill the entity's caches, but changes nothing that is filed.
    extents = drawnExtents(const_cast<AcDbEntity&>(*this));
    // The box is already overwritten here: with eInvalidExtents the caller holds an empty one, not
    // its former value.
    return extents.isEmpty() ? Acad::eInvalidExtents : Acad::eOk;
}

Acad::ErrorStatus AcDbEntity::transformBy(const AcGeMatrix3d&) {
    return Acad::eOk;
}

Acad::ErrorStatus AcDbEntity::getTransformedCopy(const AcGeMatrix3d& matrix,
                                                 std::unique_ptr<AcDbEntity>& copy) const {
    // Whatever the caller's pointer held is released first. A clone that cannot be made gives
    // eNotApplicable.
    copy.reset(static_cast<AcDbEntity*>(clone()));
    const Acad::ErrorStatus status = copy ? copy->transformBy(matrix) : Acad::eNotApplicable;
    if (status != Acad::eOk) {
        // A clone that failed to transform is not handed out, so the caller has a copy exactly
        // when the status is eOk.
        copy.reset();
    }
    return status;
}

Acad::ErrorStatus AcDbEntity::getOsnapPoints(AcDb::OsnapMode, int, const AcGePoint3d&,
                                             const AcGePoint3d&, const AcGeMatrix3d&,
                                             AcGePoint3dArray&, AcDbIntArray&) const {
    return Acad::eOk;
}

Acad::ErrorStatus AcDbEntity::getGripPoints(AcGePoint3dArray&, AcDbIntArray&, AcDbIntArray&) const {
    return Acad::eOk;
}

Acad::ErrorStatus AcDbEntity::getGripPoints(AcDbGripDataArray&, double, int, const AcGeVector3d&,
                                            int) const {
    return Acad::eOk;
}

Acad::ErrorStatus AcDbEntity::moveGripPointsAt(const AcDbIntArray&, const AcGeVector3d& offset) {
    // The indices are ignored, so dragging any grip moves the whole entity. A class whose grips
    // reshape it has to override this.
    return transformBy(AcGeMatrix3d::translation(offset));
}

Acad::ErrorStatus AcDbEntity::moveGripPointsAt(const AcDbVoidPtrArray&, const AcGeVector3d& offset,
                                               int) {
    return transformBy(AcGeMatrix3d::translation(offset));
}

Acad::ErrorStatus AcDbEntity::getStretchPoints(AcGePoint3dArray& stretchPoints) const {
    AcDbIntArray snapModes;
    AcDbIntArray geometryIds;
    // The snap modes and geometry ids are dropped, as stretching needs just the points. Their
    // order matters: moveStretchPointsAt() passes its indices on as grip indices, so a class that
    // overrides one of the two methods usually needs the other as well.
    return getGripPoints(stretchPoints, snapModes, geometryIds);
}

Acad::ErrorStatus AcDbEntity::moveStretchPointsAt(const AcDbIntArray& indices,
                                                  const AcGeVector3d& offset) {
    return moveGripPointsAt(indices, offset);
}

Acad::ErrorStatus AcDbEntity::explode(AcDbEntitySet&) const {
    return Acad::eNotApplicable;
}

void AcDbEntity::list() const {
    acutPrintf("%s  Layer: \"%s\"\n", std::string(isA()->name()).c_str(), layer().c_str());
    acutPrintf("  Space: %s\n", spaceOf(*this).c_str());
    acutPrintf("  Handle = %s\n", handle().ascii().c_str());
}

// Filing

Acad::ErrorStatus AcDbEntity::dwgOutFields(AcDbDwgFiler& filer) const {
    // The base class's data goes first, then the version, then the fields. dwgInFields() reads in
    // the same order and with the same widths, so the two have to change together.
    AcDbObject::dwgOutFields(filer);
    filer.writeUInt8(kCommonDataVersion);
    filer.writeHardPointerId(layer_);
    filer.writeHardPointerId(linetype_);
    filer.writeUInt16(colorIndex_);
    filer.writeDouble(linetypeScale_);
    filer.writeInt16(lineWeight_);
    return filer.writeBool(visibility_ == AcDb::kInvisible);
}

Acad::ErrorStatus AcDbEntity::dwgInFields(AcDbDwgFiler& filer) {
    AcDbObject::dwgInFields(filer);
    std::uint8_t version = 0;
    filer.readUInt8(version);
    // Has to be decided before the fields are read, since a later version may lay them out
    // differently. No common property has been touched at this point.
    if (version > kCommonDataVersion) {
        return Acad::eMakeMeProxy;
    }
    // The weight and the visibility are filed as a 16-bit integer and a bool, so they are read
    // into locals of those types and converted to the enumerations afterwards.
    std::int16_t weight = 0;
    bool invisible = false;
    filer.readHardPointerId(layer_);
    filer.readHardPointerId(linetype_);
    filer.readUInt16(colorIndex_);
    filer.readDouble(linetypeScale_);
    filer.readInt16(weight);
    filer.readBool(invisible);
    lineWeight_ = static_cast<AcDb::LineWeight>(weight);
    visibility_ = invisible ? AcDb::kInvisible : AcDb::kVisible;
    // The single reads are not checked; a failure among them is reported here through the filer's
    // own status.
    return filer.filerStatus();
}

Acad::ErrorStatus writeDefaultEntityFields(AcDbDwgFiler& filer) {
    // The constructor of AcDbEntity is protected, so an empty derived type is needed to make one.
    // Its untouched fields give null layer and linetype ids, colour and lineweight by layer, scale
    // 1 and visible. Going through dwgOutFields() keeps this in step with the real layout.
    struct NewEntity : AcDbEntity {};
    return NewEntity().dwgOutFields(filer);
}

Acad::ErrorStatus AcDbEntity::dxfOutFields(AcDbDxfFiler& filer) const {
    AcDbObject::dxfOutFields(filer);
    filer.writeSubclassMarker(kSubclassName);
    if (isOnPaper(*this)) {
        filer.writeInt16(kPaperSpaceGroup, 1);
    }
    // Written even without a valid layer, then as "0". The groups below are left out at their
    // default value, which a new entity already has when it is read back.
    filer.writeString(kLayerGroup, layer_.isValid() ? layer() : "0");
    // Compared by name, since both a missing linetype and a record called ByLayer answer this
    // name.
    if (linetype() != kByLayerName) {
        filer.writeString(kLinetypeGroup, linetype());
    }
    if (colorIndex_ != AcDb::kColorByLayer) {
        filer.writeInt32(kColorGroup, colorIndex_);
    }
    if (lineWeight_ != AcDb::kLnWtByLayer) {
        filer.writeInt16(kLineWeightGroup, lineWeight_);
    }
    if (linetypeScale_ != 1) {
        filer.writeDouble(kLinetypeScaleGroup, linetypeScale_);
    }
    if (visibility_ != AcDb::kVisible) {
        filer.writeInt16(kVisibilityGroup, visibility_);
    }
    return filer.filerStatus();
}

Acad::ErrorStatus AcDbEntity::dxfInFields(AcDbDxfFiler& filer) {
    AcDbObject::dxfInFields(filer);
    // Without the marker no group is consumed, and the common properties keep their values.
    if (filer.atSubclassData(kSubclassName)) {
        for (DxfGroup group; filer.readItem(group) == Acad::eOk;) {
            if (!takeCommonGroup(*this, group)) {
                // The group belongs to whoever reads next, so it has to go back. With groups 8,
                // 62, 10, the layer and colour are taken here and 10 is returned for the derived
                // class to read.
                filer.pushBackItem();
                break;
            }
        }
    }
    return filer.filerStatus();
}
