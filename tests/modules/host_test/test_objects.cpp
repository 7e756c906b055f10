/*
 * Implements the two test classes that are stored in drawings: a record kept in a named
 * dictionary, and a circle that refers to such a record. Reading and writing must mirror each
 * other field by field, since the streams carry no field names. The state from hostTest() steers
 * the node's writer and counts or notes some of its calls.
 */
#include "platform/host/database/database.h"
#include "platform/host/database/dictionary.h"
#include "platform/host/database/dwg_filer.h"
#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/graphics/draw.h"
#include "tests/modules/host_test/host_test.h"

ACRX_DXF_DEFINE_MEMBERS(TstData, AcDbObject, "TSTDATA", "HostTest");
ACRX_DXF_DEFINE_MEMBERS(TstNode, AcDbEntity, "TSTNODE", "HostTest");

namespace {

constexpr std::int32_t kPreviousRelease = 200711;

// Opens the named objects for read and upgrades to write only if the entry is missing, so an
// existing dictionary leaves them unmodified. If the upgrade fails, the id returned is null.
AcDbObjectId requireDictionary(AcDbDatabase& database) {
    AcDbObjectPointer<AcDbDictionary> named(database.namedObjectsDictionaryId());
    AcDbObjectId id = named->idOf(kTstDictionary);
    if (id.isNull() && named->upgradeOpen() == Acad::eOk) {
        named->setAt(kTstDictionary, acdbNewObject<AcDbDictionary>().get(), id);
    }
    return id;
}

}  // namespace

AcDbObjectId TstData::add(AcDbDatabase& database, std::string_view name, std::int32_t value) {
    AcDbObjectId id;
    // The pointer tests false if the dictionary could not be opened, and the null id is returned.
    if (AcDbObjectPointer<AcDbDictionary> dictionary{requireDictionary(database),
                                                     AcDb::kForWrite}) {
        const auto record = acdbNewObject<TstData>();
        // Set directly, with no write check, because the record is not in the database yet.
        record->value_ = value;
        dictionary->setAt(name, record.get(), id);
    }
    return id;
}

std::int32_t TstData::value() const {
    assertReadEnabled();
    return value_;
}

Acad::ErrorStatus TstData::dwgOutFields(AcDbDwgFiler& filer) const {
    AcDbObject::dwgOutFields(filer);
    if (filer.filerType() == AcDb::kWblockCloneFiler) {
        // A hard pointer makes wblock cloning take the owner along with the record. dwgInFields
        // has to read it at the same place for this filer type.
        filer.writeHardPointerId(ownerId());
    }
    return filer.writeInt32(value_);
}

Acad::ErrorStatus TstData::dwgInFields(AcDbDwgFiler& filer) {
    AcDbObject::dwgInFields(filer);
    if (filer.filerType() == AcDb::kWblockCloneFiler) {
        AcDbObjectId owner;
        // The value is dropped; reading it moves the stream on to value_.
        filer.readHardPointerId(owner);
    }
    return filer.readInt32(value_);
}

const TstNode::Fields& TstNode::fields() const {
    assertReadEnabled();
    return fields_;
}

TstNode::Fields& TstNode::edit() {
    assertWriteEnabled();
    // The reference outlives the check, so call edit() anew after the node has been closed and
    // reopened.
    return fields_;
}

void TstNode::viewportDraw(AcGiViewportDraw& draw) {
    // Adds one if the drawing is for proxy graphics and zero otherwise, as the comparison converts
    // to a number.
    hostTest().proxyGraphicsDrawn += draw.regenType() == RegenType::kProxyGraphics;
    draw.geometry().circle(fields_.centre, fields_.radius, AcGeVector3d::kZAxis);
}

Acad::ErrorStatus TstNode::transformBy(const AcGeMatrix3d& matrix) {
    hostTest().note("transformBy TstNode " + handle().ascii());
    // The write check comes before either field changes. With a scale of 2, a radius of 10 becomes
    // 20.
    Fields& fields = edit();
    fields.centre = matrix * fields.centre;
    fields.radius *= matrix.scale();
    return Acad::eOk;
}

Acad::ErrorStatus TstNode::getGripPoints(AcGePoint3dArray& gripPoints, AcDbIntArray&,
                                         AcDbIntArray&) const {
    gripPoints.append(fields().centre);
    return Acad::eOk;
}

void TstNode::list() const {
    AcDbEntity::list();
    acutPrintf("\ncentre %g,%g,%g radius %g text \"%s\" partners", fields_.centre.x,
               fields_.centre.y, fields_.centre.z, fields_.radius, fields_.text.c_str());
    for (const AcDbObjectId partner : fields_.partners) {
        acutPrintf(" %s", partner.handle().ascii().c_str());
    }
    acutPrintf("\n");
}

Acad::ErrorStatus TstNode::dwgOutFields(AcDbDwgFiler& filer) const {
    const HostTestState& state = hostTest();
    if (state.writerThrows) {
        // Thrown before the base class writes anything. It is a plain string, which a handler for
        // std::exception does not catch.
        throw "The node cannot be written";
    }
    // A storeVersion of 200711 writes version 2 without the text; any other value, the initial 0
    // included, writes version 3 with it.
    const bool isCurrent = state.storeVersion != kPreviousRelease;
    AcDbEntity::dwgOutFields(filer);
    filer.writeInt16(isCurrent ? kVersion : kPreviousVersion);
    filer.writePoint3d(fields_.centre);
    filer.writeDouble(fields_.radius);
    if (isCurrent) {
        filer.writeString(fields_.text);
    }
    filer.writeInt32(static_cast<std::int32_t>(fields_.partners.size()));
    for (const AcDbObjectId partner : fields_.partners) {
        filer.writeSoftPointerId(partner);
    }
    filer.writeHardPointerId(fields_.markLayer);
    return filer.writeHardPointerId(fields_.data);
}

Acad::ErrorStatus TstNode::dwgInFields(AcDbDwgFiler& filer) {
    if (const Acad::ErrorStatus status = AcDbEntity::dwgInFields(filer); status != Acad::eOk) {
        return status;
    }
    std::int16_t version = 0;
    filer.readInt16(version);
    // Returns before fields_ is touched; the layout of a newer version is unknown here.
    if (version > kVersion) {
        return Acad::eMakeMeProxy;
    }
    // Clears old values, so that whatever the stream lacks has its default: after a version 2
    // stream the text is empty.
    fields_ = {};
    filer.readPoint3d(fields_.centre);
    filer.readDouble(fields_.radius);
    // True for version 3 alone at this point, matching the writer's isCurrent.
    if (version > kPreviousVersion) {
        filer.readString(fields_.text);
    }
    std::int32_t count = 0;
    filer.readInt32(count);
    // The count comes from the stream, so checkCount has to accept it before memory is reserved. A
    // rejected count gives no partners, and the loop reads nothing.
    fields_.partners.resize(filer.checkCount(count, sizeof(AcDbObjectId)) ? count : 0);
    for (AcDbObjectId& partner : fields_.partners) {
        filer.readSoftPointerId(partner);
    }
    filer.readHardPointerId(fields_.markLayer);
    return filer.readHardPointerId(fields_.data);
}

// Carries less than the DWG stream: the partners, the mark layer and the data record are not
// written. The base class goes first, then the marker that opens this class's own section.
Acad::ErrorStatus TstNode::dxfOutFields(AcDbDxfFiler& filer) const {
    AcDbEntity::dxfOutFields(filer);
    filer.writeSubclassMarker("TstNode");
    filer.writePoint3d(AcDb::kDxfXCoord, fields_.centre);
    filer.writeDouble(AcDb::kDxfReal, fields_.radius);
    return filer.writeString(AcDb::kDxfText, fields_.text);
}
