/*
 * Keeps what the objects have in common: a placement apart from the sizes, and the drawing,
 * transforming, stretching and filing that rest on it. A derived class describes itself in its own
 * axes through localBody(), stretchPoints() and the hooks for its sizes, and placement_ carries
 * the result into the block. transformBy() divides an incoming matrix between the two, so that the
 * axes stay unit vectors and any scale goes to scaleSizes(). A stretch runs from
 * moveStretchPointsAt() to stretchTo(), which a class overrides if it has more than its origin to
 * move.
 */
#include "platform/architecture/entity.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <vector>

#include "platform/host/database/dwg_filer.h"
#include "platform/host/geometry/polygon.h"
#include "platform/host/graphics/draw.h"

// The class has pure virtual methods, so it is registered without a constructor for the host to
// call.
ACRX_NO_CONS_DEFINE_MEMBERS(AecEntity, AcDbEntity);

namespace {

constexpr std::int16_t kFormatVersion = 1;
constexpr AcGeTol kAxisTolerance(1e-6);

// The lengths are tested besides the angles because isScaledOrtho() also accepts axes that are all
// scaled alike. Handedness is left open, so a mirrored placement passes.
bool isPlacement(const AcGeMatrix3d& matrix) {
    return AcGe::isFinite(matrix.origin()) && matrix.xAxis().isUnitLength(kAxisTolerance) &&
           matrix.yAxis().isUnitLength(kAxisTolerance) &&
           matrix.zAxis().isUnitLength(kAxisTolerance) && matrix.isScaledOrtho(kAxisTolerance);
}

}  // namespace

const AcGeMatrix3d& AecEntity::placement() const {
    assertReadEnabled();
    return placement_;
}

AModeler::Body AecEntity::body() const {
    AModeler::Body result = localBody();
    result.transformBy(placement());
    return result;
}

bool AecEntity::isSize(double value) {
    return value > 0 && std::isfinite(value);
}

bool AecEntity::worldDraw(AcGiWorldDraw& draw) {
    const AModeler::Body solid = body();
    std::vector<AcGePoint3d> vertices;
    std::vector<std::int32_t> faceList;
    std::vector<std::uint8_t> visibility;
    // The face list holds the number of corners of a face and then their indices, face after face.
    // Corners are not shared between faces, so the visibility flags run in step with the vertices:
    // a plain box gives 24 vertices, 24 flags and 30 list entries.
    for (const AModeler::Face& face : solid.faceList()) {
        faceList.push_back(face.edgeCount());
        for (const AModeler::Edge& edge : face.edgeLoop) {
            faceList.push_back(static_cast<std::int32_t>(vertices.size()));
            vertices.push_back(edge.point);
            visibility.push_back(edge.isSeam ? AcGiEdgeData::kHidden : AcGiEdgeData::kVisible);
        }
    }
    const AcGiEdgeData edges{visibility};
    draw.geometry().shell(vertices, faceList, &edges);
    return true;
}

Acad::ErrorStatus AecEntity::transformBy(const AcGeMatrix3d& matrix) {
    const AcGeMatrix3d image = matrix * placement();
    const AcGeScale3d factors(image.xAxis().length(), image.yAxis().length(),
                              image.zAxis().length());
    // An axis squeezed to nothing makes the product 0, and this must be caught before normal() is
    // taken of it. The lengths cannot be negative, so a mirror passes.
    if (!isSize(factors.sx * factors.sy * factors.sz) || !AcGe::isFinite(image.origin())) {
        return Acad::eDegenerateGeometry;
    }
    const auto moved = AcGeMatrix3d::coordSystem(image.origin(), image.xAxis().normal(),
                                                 image.yAxis().normal(), image.zAxis().normal());
    // With the lengths taken out, only the angles can still be wrong. Doubling X alone suits a
    // wall that runs along X, but one that runs at 45 degrees would lose its right angles and is
    // refused.
    if (!isPlacement(moved)) {
        return Acad::eCannotScaleNonUniformly;
    }
    // Each refusal lies above this line, so a failed call leaves the object as it was.
    assertWriteEnabled();
    placement_ = moved;
    // The rounding of a turn must not creep into the sizes.
    if (!isPlacement(image)) {
        scaleSizes(factors);
    }
    return Acad::eOk;
}

Acad::ErrorStatus AecEntity::getGripPoints(AcGePoint3dArray& gripPoints, AcDbIntArray&,
                                           AcDbIntArray&) const {
    gripPoints.append(placement().origin());
    return Acad::eOk;
}

Acad::ErrorStatus AecEntity::getStretchPoints(AcGePoint3dArray& stretchPoints) const {
    assertReadEnabled();
    for (const AcGePoint3d& point : this->stretchPoints()) {
        stretchPoints.append(placement_ * point);
    }
    return Acad::eOk;
}

Acad::ErrorStatus AecEntity::moveStretchPointsAt(const AcDbIntArray& indices,
                                                 const AcGeVector3d& offset) {
    assertWriteEnabled();
    // The offset comes in the block's coordinates, while the stretch points are in the object's
    // own axes.
    const AcGeVector3d ownOffset = placement_.inverse() * offset;
    std::vector<AcGePoint3d> points = stretchPoints();
    for (const int index : indices) {
        points.at(index) += ownOffset;
    }
    return stretchTo(points) ? Acad::eOk : Acad::eInvalidInput;
}

bool AecEntity::stretchTo(const std::vector<AcGePoint3d>& points) {
    // The first point is where the origin is to go, given in the present axes, so a translation is
    // enough and the directions stay.
    placeAnew(AcGeMatrix3d::translation(points.front().asVector()));
    return true;
}

bool AecEntity::areLevel(const std::vector<AcGePoint3d>& points) {
    return std::ranges::all_of(points, [](const AcGePoint3d& point) {
        return std::abs(point.z) <= kAxisTolerance.equalPoint();
    });
}

Acad::ErrorStatus AecEntity::dwgOutFields(AcDbDwgFiler& filer) const {
    filer.setFilerStatus(AcDbEntity::dwgOutFields(filer));
    filer.writeInt16(kFormatVersion);
    filer.writePoint3d(placement_.origin());
    filer.writeVector3d(placement_.xAxis());
    filer.writeVector3d(placement_.yAxis());
    filer.writeVector3d(placement_.zAxis());
    writeSizes(filer);
    return filer.filerStatus();
}

Acad::ErrorStatus AecEntity::dwgInFields(AcDbDwgFiler& filer) {
    filer.setFilerStatus(AcDbEntity::dwgInFields(filer));
    std::int16_t version = 0;
    filer.readInt16(version);
    // A newer layout cannot be read field by field, so the object is left to the host as a proxy
    // before anything more is taken from the filer.
    if (version > kFormatVersion) {
        return Acad::eMakeMeProxy;
    }
    AcGePoint3d origin;
    AcGeVector3d axes[3];
    filer.readPoint3d(origin);
    for (AcGeVector3d& axis : axes) {
        filer.readVector3d(axis);
    }
    placement_.setCoordSystem(origin, axes[0], axes[1], axes[2]);
    readSizes(filer);
    // This comes last because isSound() needs the sizes just read. The version starts at 0, so one
    // that could not be read counts as damage too.
    if (version < kFormatVersion || !isPlacement(placement_) || !isSound()) {
        filer.setFilerStatus(Acad::eDamagedData);
    }
    return filer.filerStatus();
}

Acad::ErrorStatus AecEntity::dxfOutFields(AcDbDxfFiler&) const {
    return Acad::eInvalidResBuf;
}
