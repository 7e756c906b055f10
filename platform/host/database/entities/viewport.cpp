/*
 * Keeps a rectangular frame on the paper together with the view shown in it, and draws, edits and
 * files both. The frame is stored as centre, width and height; the corners are worked out from
 * these on demand, and drawing, snapping and grips start from them. Edits by grip run the other
 * way: the dragged corners go through setCorners(), which derives the stored values again.
 * Transforming or dragging also scales the view height with the frame, while setHeight() leaves it
 * alone.
 */
#include "platform/host/database/entities/viewport.h"

#include <cmath>

#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/database/entities/internal/field_filer.h"
#include "platform/host/database/entities/internal/listing.h"
#include "platform/host/database/entities/internal/shapes.h"
#include "platform/host/graphics/draw.h"

ACRX_DEFINE_HOST_CLASS(AcDbViewport, AcDbEntity, "VIEWPORT");

namespace {

// The flags of group 90.
constexpr int kFrontClipOn = 0x2;
constexpr int kBackClipOn = 0x4;
constexpr int kAlwaysSet = 0x8000;
constexpr int kTurnedOff = 0x20000;

}  // namespace

AcDbViewport::AcDbViewport(const AcGePoint2d& corner, const AcGePoint2d& opposite) {
    setCorners(corner, opposite);
}

void AcDbViewport::setCorners(const AcGePoint2d& corner, const AcGePoint2d& opposite) {
    // Only x and y come from the corners, so the centre keeps its z. The corners may come in
    // either order: (8, 1) and (2, 5) give centre (5, 3), width 6 and height 4.
    center_ = atHeight(midpoint(corner, opposite), center_.z);
    width_ = std::abs(opposite.x - corner.x);
    height_ = std::abs(opposite.y - corner.y);
}

AcGePoint2d AcDbViewport::lowerLeft() const {
    return centerPoint().convert2d() - AcGeVector2d(width_, height_) / 2;
}

AcGePoint2d AcDbViewport::upperRight() const {
    return centerPoint().convert2d() + AcGeVector2d(width_, height_) / 2;
}

void AcDbViewport::freezeLayersInViewport(const AcDbObjectIdArray& layers) {
    for (const AcDbObjectId layer : layers) {
        // Looked up against the list as it grows, so a layer given twice is appended once. Passing
        // the viewport's own list appends nothing, and the loop does not disturb the array it
        // walks.
        if (!isLayerFrozenInViewport(layer)) {
            write(frozenLayers_).append(layer);
        }
    }
}

void AcDbViewport::thawLayersInViewport(const AcDbObjectIdArray& layers) {
    // A copy, since the caller may well pass `frozenLayers()`.
    for (const AcDbObjectId layer : AcDbObjectIdArray(layers)) {
        write(frozenLayers_).remove(layer);
    }
}

bool AcDbViewport::worldDraw(AcGiWorldDraw& draw) {
    Points frame = grips();
    // The four corners alone would leave the last side open.
    frame.push_back(frame.front());
    draw.geometry().polyline(frame);
    return true;
}

void AcDbViewport::list() const {
    AcDbEntity::list();
    listValue("Number", number_);
    listValue("Centre", center_);
    listValue("Width", width_);
    listValue("Height", height_);
}

Acad::ErrorStatus AcDbViewport::transform(const AcGeMatrix3d& matrix) {
    // The frame stays upright, and what it shows keeps its scale on the paper.
    const double heightFactor = matrix.yAxis().length();
    center_.transformBy(matrix);
    width_ *= matrix.xAxis().length();
    height_ *= heightFactor;
    viewHeight_ *= heightFactor;
    return Acad::eOk;
}

AcDbViewport::Points AcDbViewport::snaps(AcDb::OsnapMode mode, const AcGeLine3d& sight) const {
    return polygonSnaps(grips(), mode, sight);
}

AcDbViewport::Points AcDbViewport::grips() const {
    return rectangleCorners(lowerLeft(), upperRight(), center_.z);
}

Acad::ErrorStatus AcDbViewport::moveGrips(const AcDbIntArray& indices, const AcGeVector3d& offset) {
    enum Corner { kLowerLeft, kLowerRight, kUpperRight, kUpperLeft };
    // An edge moves when either of its two corners is dragged, and only once when both are. The
    // enumerators have to match the order in which grips() lists the corners.
    const auto shift = [&](Corner one, Corner other, double distance) {
        return indices.contains(one) || indices.contains(other) ? distance : 0;
    };
    const AcGePoint2d low = lowerLeft() + AcGeVector2d(shift(kLowerLeft, kUpperLeft, offset.x),
                                                       shift(kLowerLeft, kLowerRight, offset.y));
    const AcGePoint2d high = upperRight() + AcGeVector2d(shift(kLowerRight, kUpperRight, offset.x),
                                                         shift(kUpperLeft, kUpperRight, offset.y));
    // Refused before anything is assigned, so the viewport stays as it was. The test of the old
    // height guards the division below.
    if (low.x == high.x || low.y == high.y || height_ == 0) {
        return Acad::eDegenerateGeometry;
    }
    // Has to come before setCorners(), which overwrites the old height. Dragging the top of a
    // frame from height 6 to 9 takes a view height of 1000 to 1500.
    viewHeight_ *= std::abs(high.y - low.y) / height_;
    setCorners(low, high);
    return Acad::eOk;
}

void AcDbViewport::file(FieldFiler& fields) {
    fields(center_, width_, height_, number_, on_);
    fields(target_, direction_, viewCenter_, viewHeight_, twist_, frontClip_, backClip_);
    fields.length(frozenLayers_, sizeof(AcDbObjectId));
    for (AcDbObjectId& layer : frozenLayers_) {
        fields.softPointer(layer);
    }
}

void AcDbViewport::writeDxf(AcDbDxfFiler& filer) const {
    filer.writeSubclassMarker("AcDbViewport");
    filer.writePoint3d(10, center_);
    filer.writeDouble(40, width_);
    filer.writeDouble(41, height_);
    filer.writeInt32(68, on_ ? number_ : 0);
    filer.writeInt32(69, number_);
    filer.writePoint2d(12, viewCenter_);
    filer.writeVector3d(16, direction_);
    filer.writePoint3d(17, target_);
    // An absent clip and a clip at distance 0 both write 0 here; the flags in group 90 tell them
    // apart.
    filer.writeDouble(43, frontClip_.value_or(0));
    filer.writeDouble(44, backClip_.value_or(0));
    filer.writeDouble(45, viewHeight_);
    filer.writeAngle(51, twist_);
    for (const AcDbObjectId layer : frozenLayers_) {
        if (layer.isValid() && !layer.isErased()) {
            filer.writeObjectId(331, layer);
        }
    }
    // A viewport that is on and has just a front clip gives 0x8002; one that is off without clips
    // gives 0x28000.
    filer.writeInt32(90, kAlwaysSet | (frontClip_ ? kFrontClipOn : 0) |
                             (backClip_ ? kBackClipOn : 0) | (on_ ? 0 : kTurnedOff));
}
