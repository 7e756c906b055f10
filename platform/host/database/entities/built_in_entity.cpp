#include "platform/host/database/entities/built_in_entity.h"

#include <algorithm>
#include <cmath>

#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/database/entities/internal/field_filer.h"
#include "platform/host/database/entities/internal/shapes.h"
#include "platform/host/graphics/traits.h"

namespace {

bool areIndicesInto(const AcDbIntArray& indices, std::size_t count) {
    return std::ranges::all_of(
        indices, [&](int index) { return index >= 0 && static_cast<std::size_t>(index) < count; });
}

}  // namespace

Acad::ErrorStatus BuiltInEntity::getGeomExtents(AcDbExtents& extents) const {
    assertReadEnabled();
    const AcDbExtents own = box();
    if (own.isEmpty()) {
        return Acad::eInvalidExtents;
    }
    extents = own;
    return Acad::eOk;
}

Acad::ErrorStatus BuiltInEntity::transformBy(const AcGeMatrix3d& matrix) {
    assertWriteEnabled();
    return transform(matrix);
}

Acad::ErrorStatus BuiltInEntity::getOsnapPoints(AcDb::OsnapMode mode, int /*marker*/,
                                                const AcGePoint3d& pickPoint,
                                                const AcGePoint3d& /*lastPoint*/,
                                                const AcGeMatrix3d& viewTransform,
                                                AcGePoint3dArray& snapPoints,
                                                AcDbIntArray& /*geometryIds*/) const {
    assertReadEnabled();
    snapPoints.append(snaps(mode, AcGeLine3d(pickPoint, viewTransform.inverse().zAxis())));
    return Acad::eOk;
}

Acad::ErrorStatus BuiltInEntity::getGripPoints(AcGePoint3dArray& gripPoints,
                                               AcDbIntArray& /*snapModes*/,
                                               AcDbIntArray& /*geometryIds*/) const {
    assertReadEnabled();
    gripPoints.append(grips());
    return Acad::eOk;
}

Acad::ErrorStatus BuiltInEntity::moveGripPointsAt(const AcDbIntArray& indices,
                                                  const AcGeVector3d& offset) {
    assertWriteEnabled();
    if (!areIndicesInto(indices, grips().size())) {
        return Acad::eInvalidIndex;
    }
    return indices.empty() ? Acad::eOk : moveGrips(indices, offset);
}

Acad::ErrorStatus BuiltInEntity::getStretchPoints(AcGePoint3dArray& points) const {
    assertReadEnabled();
    points.append(stretchPoints());
    return Acad::eOk;
}

Acad::ErrorStatus BuiltInEntity::moveStretchPointsAt(const AcDbIntArray& indices,
                                                     const AcGeVector3d& offset) {
    return areIndicesInto(indices, stretchPoints().size()) ? moveGripPointsAt(indices, offset)
                                                           : Acad::eInvalidIndex;
}

Acad::ErrorStatus BuiltInEntity::dwgOutFields(AcDbDwgFiler& filer) const {
    assertReadEnabled();
    if (const Acad::ErrorStatus status = AcDbEntity::dwgOutFields(filer); status != Acad::eOk) {
        return status;
    }
    FieldFiler fields(filer, FieldFiler::Direction::kWriting);
    const_cast<BuiltInEntity*>(this)->file(fields);  // Writing changes no field.
    return filer.filerStatus();
}

Acad::ErrorStatus BuiltInEntity::dwgInFields(AcDbDwgFiler& filer) {
    assertWriteEnabled();
    if (const Acad::ErrorStatus status = AcDbEntity::dwgInFields(filer); status != Acad::eOk) {
        return status;
    }
    FieldFiler fields(filer, FieldFiler::Direction::kReading);
    file(fields);
    return filer.filerStatus();
}

Acad::ErrorStatus BuiltInEntity::dxfOutFields(AcDbDxfFiler& filer) const {
    assertReadEnabled();
    if (const Acad::ErrorStatus status = AcDbEntity::dxfOutFields(filer); status != Acad::eOk) {
        return status;
    }
    writeDxf(filer);
    return filer.filerStatus();
}

AcDbExtents BuiltInEntity::box() const {
    return boxAround(grips());
}

BuiltInEntity::Points BuiltInEntity::snaps(AcDb::OsnapMode, const AcGeLine3d&) const {
    return {};
}

Acad::ErrorStatus BuiltInEntity::moveGrips(const AcDbIntArray&, const AcGeVector3d& offset) {
    return transform(AcGeMatrix3d::translation(offset));
}

PlanarEntity::PlanarEntity(const AcGeVector3d& normal)
    : normal_(normal.isZeroLength() ? AcGeVector3d::kZAxis : normal.normal()) {}

Acad::ErrorStatus PlanarEntity::setNormal(const AcGeVector3d& normal) {
    if (normal.isZeroLength()) {
        return Acad::eInvalidInput;
    }
    write(normal_) = normal.normal();
    return Acad::eOk;
}

std::uint32_t PlanarEntity::setAttributes(AcGiDrawableTraits& traits) {
    const std::uint32_t flags = AcDbEntity::setAttributes(traits);
    traits.setThickness(thickness());
    return flags;
}

AcGeVector3d PlanarEntity::directionAt(double angle) const {
    return planeToWorld() * AcGeVector3d(std::cos(angle), std::sin(angle), 0);
}

void PlanarEntity::transformExtrusion(const AcGeMatrix3d& matrix, const AcGeVector3d& newNormal) {
    thickness_ *= std::abs((matrix * normal_).dotProduct(newNormal));
    normal_ = newNormal;
}

AcDbExtents PlanarEntity::extruded(AcDbExtents box) const {
    if (thickness_ != 0 && !box.isEmpty()) {
        box.expandBy(normal_ * thickness_);
    }
    return box;
}

void PlanarEntity::fileExtrusion(FieldFiler& fields) {
    fields(normal_, thickness_);
}

void PlanarEntity::writeExtrusion(AcDbDxfFiler& filer) const {
    if (thickness_ != 0) {
        filer.writeDouble(39, thickness_);
    }
    if (normal_ != AcGeVector3d::kZAxis) {
        filer.writeVector3d(AcDb::kDxfNormalX, normal_);
    }
}
