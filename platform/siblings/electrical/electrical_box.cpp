/*
 * Keeps a box's type, block and installation code, draws it as six quadrilaterals and stores it in
 * drawings. The accessors assert that the box is open for reading, the changing methods that it is
 * open for writing. `dwgOutFields` and `dwgInFields` must name the same fields in the same order,
 * and a format number at the front lets older drawings still be read.
 */
#include "platform/siblings/electrical/electrical_box.h"

#include "platform/host/database/dwg_filer.h"
#include "platform/host/graphics/draw.h"

ACRX_DXF_DEFINE_MEMBERS(QmeBox, AcDbEntity, "QMEBOX", "Korvex Electrical");

namespace {

// A field that is added later needs a higher format number and a test like this one's when
// reading.
constexpr std::int16_t kFirstFormatWithCode = 2;
constexpr std::int16_t kFormatVersion = 2;

}  // namespace

int QmeBox::type() const {
    assertReadEnabled();
    return type_;
}

const AcGeBoundBlock3d& QmeBox::block() const {
    assertReadEnabled();
    return block_;
}

// Each axis gives two opposite faces, and the near one runs the other way round so that both face
// outward. For a unit cube and axis 0, u is Y and v is Z: the near face goes (0,0,0), (0,0,1),
// (0,1,1), (0,1,0) and faces -X.
std::array<QmeBox::Face, 6> QmeBox::faces() const {
    const auto& edges = block().edges();
    std::array<Face, 6> faces;
    for (std::size_t axis = 0; axis < edges.size(); ++axis) {
        const AcGeVector3d& u = edges[(axis + 1) % 3];
        const AcGeVector3d& v = edges[(axis + 2) % 3];
        const AcGePoint3d near = block_.base();
        const AcGePoint3d far = near + edges[axis];
        faces[2 * axis] = {near, near + v, near + u + v, near + u};
        faces[2 * axis + 1] = {far, far + u, far + u + v, far + v};
    }
    return faces;
}

const std::string& QmeBox::installationCode() const {
    assertReadEnabled();
    return installationCode_;
}

void QmeBox::setInstallationCode(std::string code) {
    assertWriteEnabled();
    installationCode_ = std::move(code);
}

bool QmeBox::worldDraw(AcGiWorldDraw& draw) {
    // The number of corners, then their places in the face.
    constexpr std::int32_t kOneQuadrilateral[] = {4, 0, 1, 2, 3};
    for (const Face& face : faces()) {
        draw.geometry().shell(face, kOneQuadrilateral);
    }
    // True tells the host that no drawing per viewport is needed.
    return true;
}

Acad::ErrorStatus QmeBox::getGeomExtents(AcDbExtents& extents) const {
    extents = block().extents();
    return Acad::eOk;
}

Acad::ErrorStatus QmeBox::transformBy(const AcGeMatrix3d& matrix) {
    assertWriteEnabled();
    block_.transformBy(matrix);
    return Acad::eOk;
}

Acad::ErrorStatus QmeBox::dwgOutFields(AcDbDwgFiler& filer) const {
    filer.setFilerStatus(AcDbEntity::dwgOutFields(filer));
    filer.writeInt16(kFormatVersion);
    filer.writeInt16(type_);
    filer.writePoint3d(block_.base());
    for (const AcGeVector3d& edge : block_.edges()) {
        filer.writeVector3d(edge);
    }
    filer.writeString(installationCode_);
    return filer.filerStatus();
}

Acad::ErrorStatus QmeBox::dwgInFields(AcDbDwgFiler& filer) {
    filer.setFilerStatus(AcDbEntity::dwgInFields(filer));
    std::int16_t version = 0;
    filer.readInt16(version);
    // Tested before any other field is read, since a newer layout is unknown here. The host then
    // keeps the object as a proxy.
    if (version > kFormatVersion) {
        return Acad::eMakeMeProxy;
    }
    AcGePoint3d base;
    std::array<AcGeVector3d, 3> edges;
    filer.readInt16(type_);
    filer.readPoint3d(base);
    for (AcGeVector3d& edge : edges) {
        filer.readVector3d(edge);
    }
    block_ = {base, edges[0], edges[1], edges[2]};
    // Format 1 ends before the code, so reading on would take bytes that belong to something else.
    if (version >= kFirstFormatWithCode) {
        filer.readString(installationCode_);
    }
    return filer.filerStatus();
}

Acad::ErrorStatus QmeBox::dxfOutFields(AcDbDxfFiler&) const {
    return Acad::eInvalidResBuf;
}
