// The geometry of a box, and how it is picked, moved and dragged.

#include "pathway/box/box.h"

#include <algorithm>
#include <cmath>

#include "drawing/coordinates/geometry.h"
#include "drawing/coordinates/view_transformation.h"
#include "drawing/text/messages.h"
#include "parts/connection_info.h"
#include "parts/part_pick.h"
#include "platform/libraries/a2d/part_queries.h"

ACRX_DXF_DEFINE_MEMBERS(ZIRNPathwayBox, ZIRNPathwayObject, "ZIRNPATHWAYBOX", "\"Korvex\"");

namespace {

using Axis = ZIRNPathwayBox::Axis;

/// Runs end half of this outside the walls, so that one as large as a wall still fits.
constexpr double kFitAllowance = 1;
/// A box is described for any line of sight that comes this near.
constexpr double kDescriptionMargin = 10000;

// The numbers follow the order in which getGripPoints appends: the centre, then two faces each for
// length, width and height. Port grips follow from 7 on.
constexpr int kCentreGrip = 0;
constexpr int kFirstFaceGrip = 1;
constexpr int kLastFaceGrip = 6;
constexpr AcGeTol kSameDirection{0.01};
/// Dragged dimensions are cut to whole millimetres; a turned box must not lose one to rounding.
constexpr double kRoundingNoise = 1e-7;

// Port grips fall outside this range, so dragging one changes nothing.
bool isFaceGrip(int grip) {
    return grip >= kFirstFaceGrip && grip <= kLastFaceGrip;
}

// The line extends both ways from the point, so a hit may also lie behind it. Nothing is returned
// when the line misses the box.
std::optional<std::array<AcGePoint3d, 2>> hitsOf(const BoxFrame& box, const AcGePoint3d& point,
                                                 const AcGeVector3d& direction, double margin = 0) {
    std::array<AcGePoint3d, 2> hits;
    const bool isHit =
        lineBoxHits(box.centre, box.xDirection, box.up, box.length, box.width, box.height,
                    AcGeLine3d(point, direction), margin, hits[0], hits[1]);
    return isHit ? std::optional(hits) : std::nullopt;
}

AcGeMatrix3d placementOf(const BoxFrame& box) {
    return gm_frame(box.centre, box.xDirection, box.up);
}

}  // namespace

// The base's version is named explicitly because the box's own getReferenceDirection returns
// xDirection_, which has no value yet at this point.
ZIRNPathwayBox::ZIRNPathwayBox() : xDirection_(ZIRNPart::getReferenceDirection()) {
    setPartType(PartType::kDistributionBox);
}

bool ZIRNPathwayBox::isCuboid() const {
    return partType() == PartType::kDistributionBox || partType() == PartType::kPipeEquipment;
}

bool ZIRNPathwayBox::isWell() const {
    return partType() == PartType::kSewerDevice;
}

std::vector<std::int16_t> ZIRNPathwayBox::wellShape() const {
    std::vector<std::int16_t> values(kMaxShapeValues);
    // getShape fills the full-length buffer and answers how many values it used; the rest is cut
    // off.
    values.resize(getShape(values));
    return values;
}

// Geometry.

BoxFrame ZIRNPathwayBox::getBoxFrame() const {
    return {position(), xDirection_, direction(), length_, width_, height_};
}

void ZIRNPathwayBox::setLength(double length) {
    // Must come before the change: the host checks here that the object is open for writing and
    // records its state for undo.
    assertWriteEnabled();
    length_ = length;
}

void ZIRNPathwayBox::setWidth(double width) {
    assertWriteEnabled();
    width_ = width;
}

void ZIRNPathwayBox::setHeight(double height) {
    assertWriteEnabled();
    height_ = height;
}

// Hands out a reference without asserting write access, so the caller must have done that before
// changing the value.
double& ZIRNPathwayBox::dimension(Axis axis) {
    return axis == Axis::kLength ? length_ : axis == Axis::kWidth ? width_ : height_;
}

double ZIRNPathwayBox::dimension(Axis axis) const {
    return axis == Axis::kLength ? length_ : axis == Axis::kWidth ? width_ : height_;
}

AcGeVector3d ZIRNPathwayBox::directionOf(Axis axis) const {
    // Up crossed with X gives the third axis of a right-handed frame. It has unit length as long
    // as the other two are perpendicular unit vectors.
    return axis == Axis::kLength  ? xDirection_
           : axis == Axis::kWidth ? direction().crossProduct(xDirection_)
                                  : direction();
}

AcGeVector3d ZIRNPathwayBox::getXDirection() const {
    assertReadEnabled();
    return xDirection_;
}

AcGeVector3d ZIRNPathwayBox::getReferenceDirection() const {
    return getXDirection();
}

void ZIRNPathwayBox::setXDirection(const AcGeVector3d& direction) {
    assertWriteEnabled();
    xDirection_ = direction;
}

SizeTriple ZIRNPathwayBox::getDuctSize() const {
    assertReadEnabled();
    const auto whole = [](double size) {
        // Fractions are dropped, 299.9 becoming 299, and the range is limited first because
        // converting a double that does not fit is undefined: 70000 gives 65535 and -5 gives 0.
        return static_cast<std::uint16_t>(size > 0 ? std::min<double>(size, UINT16_MAX) : 0);
    };
    return {SizeShape::kRectangular, whole(width_), whole(height_)};
}

bool ZIRNPathwayBox::snapPoint(const AcGePoint3d& point, AcGePoint3d& snapped) const {
    // There is no limit on the distance, so the answer is true however far away the point lies.
    nearestPointOnBoxEdges(position(), xDirection_, direction(), length_, width_, height_, point,
                           snapped);
    return true;
}

bool ZIRNPathwayBox::fitPointToBox(AcGePoint3d& point, const AcGeVector3d& direction,
                                   const AcGeVector3d& up, double runWidth,
                                   double runHeight) const {
    // The point moves along this direction to a wall. Where the answer is false, the point is left
    // untouched.
    const AcGeVector3d outwards = direction.normal();
    BoxFrame box = getBoxFrame();
    if (isWell()) {
        // A well answers true even when no fit is found; the point then stays where it was.
        point = za2_fitRunToWell(wellShape(), placementOf(box), point, outwards).value_or(point);
        return true;
    }

    // Only the local copy grows. With a width of 600, the walls lie at 300.5 from the centre, so
    // the sides of a run 600 wide, at 300, still hit.
    box.length += kFitAllowance;
    box.width += kFitAllowance;
    box.height += kFitAllowance;
    const auto hits = hitsOf(box, point, outwards);
    if (!isCuboid() || !hits) {
        return false;
    }
    // A distribution box needs the run's width and height to fit, while for pipe equipment it is
    // enough that the axis hits. The middles of the run's four sides are tested, not its corners,
    // and up and direction should be perpendicular unit vectors for the offsets to be right.
    if (partType() == PartType::kDistributionBox) {
        const AcGeVector3d toSide = direction.crossProduct(up) * (runWidth / 2);
        const AcGeVector3d toTop = up * (runHeight / 2);
        for (const AcGeVector3d& toWall : {toSide, -toSide, -toTop, toTop}) {
            if (!hitsOf(box, point + toWall, outwards)) {
                return false;
            }
        }
    }
    // Of the two walls that its axis passes, the run meets the one that lies farther out.
    const auto [first, second] = *hits;
    point = (first - second).dotProduct(outwards) > 0 ? first : second;
    return true;
}

// Levels.

double ZIRNPathwayBox::halfExtentAlong(const AcGeVector3d& direction) const {
    const auto share = [&](const AcGeVector3d& axis) {
        // The sign is dropped, so opposite directions give the same extent. Only the order of the
        // shares counts, so the direction's length does not matter.
        return std::abs(axis.normal().dotProduct(direction));
    };
    const double ofHeight = share(AcGeVector3d::kZAxis);
    const double ofLength = share(getXDirection());
    const double ofWidth = share(AcGeVector3d::kZAxis.crossProduct(xDirection_));
    if (ofHeight > std::max(ofLength, ofWidth)) {
        return height_ / 2;
    }
    // This is half of one whole dimension, not a projection of the box. A direction 30 degrees
    // from the length axis in plan has shares of 0.87 and 0.5, and gives half the length.
    return (ofLength > std::max(ofHeight, ofWidth) ? length_ : width_) / 2;
}

double ZIRNPathwayBox::getCenterLevel(const AcGePoint3d& /*point*/,
                                      const IViewTransformationHelper& view) const {
    AcGePoint3d centre = position();
    return view.pointToView(centre).z;
}

double ZIRNPathwayBox::getTopLevel(const AcGePoint3d& point,
                                   const IViewTransformationHelper& view) const {
    // The view's own Z axis is used because a level is a Z value in the view. With that axis
    // upright, a centre at 2500 and a height of 400 give a top at 2700, and getBottomLevel gives
    // 2300.
    return getCenterLevel(point, view) + halfExtentAlong(view.zAxis());
}

double ZIRNPathwayBox::getBottomLevel(const AcGePoint3d& point,
                                      const IViewTransformationHelper& view) const {
    return getCenterLevel(point, view) - halfExtentAlong(view.zAxis());
}

// Picking.

std::optional<AcGePoint3d> ZIRNPathwayBox::firstHit(const AcGePoint3d& point,
                                                    const AcGeVector3d& direction,
                                                    double margin) const {
    const BoxFrame box = getBoxFrame();
    if (isWell()) {
        // Wells are hit by their own outline rather than by the cuboid. A part that is neither a
        // well nor a cuboid is never hit.
        return za2_hitWell(wellShape(), placementOf(box), point, direction, margin);
    }
    const auto hits = hitsOf(box, point, direction, margin);
    return isCuboid() && hits ? std::optional(hits->front()) : std::nullopt;
}

bool ZIRNPathwayBox::isNearLine(const AcGePoint3d& point, double tolerance,
                                const AcGeVector3d& direction) const {
    return firstHit(point, direction, tolerance).has_value();
}

bool ZIRNPathwayBox::isEditable(AcGePoint3d& point, double tolerance, const AcGeVector3d& direction,
                                PartPick& pick, bool takePosition, bool testDistance) const {
    if (!ZIRNPathwayObject::isEditable(point, tolerance, direction, pick, takePosition,
                                       testDistance)) {
        return false;
    }
    pick.name = u"Distribution box";
    pick.parallel = false;
    // At this number of connections the box is refused, but only when the caller does not test the
    // distance.
    if (!testDistance && connectionCount() >= kMaxRecordPorts) {
        return false;
    }
    // With takePosition the centre is the answer and no hit is needed. Otherwise the line must
    // hit, and on a miss the point keeps its value.
    const std::optional<AcGePoint3d> hit =
        takePosition ? position() : firstHit(point, direction, tolerance);
    point = hit.value_or(point);
    return hit.has_value();
}

bool ZIRNPathwayBox::getConnectionInfo(const AcGePoint3d& point, const AcGeVector3d& direction,
                                       ConnectionInfoEx& info) const {
    if (!ZIRNPathwayObject::getConnectionInfo(point, direction, info)) {
        return false;
    }
    info.setName(u"Distribution Box");
    // For these types firstHit would find nothing and the call would fail, so they succeed with
    // what the base has filled in.
    if (!isCuboid() && !isWell()) {
        return true;
    }
    const std::optional<AcGePoint3d> hit = firstHit(point, direction, kDescriptionMargin);
    if (hit) {
        info.setPosition(*hit);
    }
    return hit.has_value();
}

// The host's edits.

Acad::ErrorStatus ZIRNPathwayBox::transformBy(const AcGeMatrix3d& matrix) {
    // Answers success so that the host carries on, although the box stays as it was.
    if (isDrawingScaling()) {
        return Acad::eOk;
    }
    ZIRNPathwayObject::transformBy(matrix);
    setPosition(matrix * position());
    setDirection(matrix * direction());
    // Normalised again because a matrix that scales would change the length, and the face
    // positions are computed from this vector as a unit.
    xDirection_ = (matrix * xDirection_).normal();
    for (PortPlacement& port : ports_) {
        port.transformBy(matrix);
    }
    dropCachedGeometry();
    return Acad::eOk;
}

std::array<AcGePoint3d, 2> ZIRNPathwayBox::sizeGripPoints(Axis axis) const {
    const AcGeVector3d toFace = directionOf(axis) * (dimension(axis) / 2);
    // The face on the positive side comes first. dragFace relies on this order to tell the dragged
    // face from the opposite one.
    return {position() + toFace, position() - toFace};
}

double ZIRNPathwayBox::gripTravel(const AcGePoint3d& grip, const AcGePoint3d& opposite,
                                  const AcGeVector3d& offset, const AcGeVector3d& outwards) {
    const AcGeVector3d along = outwards.normal();
    // Only the part of the drag along the outward direction counts, and the face stops at the
    // opposite one: with faces 600 apart, an inward drag of 800 gives -600.
    return std::max(offset.dotProduct(along), (opposite - grip).dotProduct(along));
}

Acad::ErrorStatus ZIRNPathwayBox::getGripPoints(AcGePoint3dArray& gripPoints,
                                                AcDbIntArray& /*snapModes*/,
                                                AcDbIntArray& /*geometryIds*/) const {
    gripPoints.append(position());
    for (const Axis axis : {Axis::kLength, Axis::kWidth, Axis::kHeight}) {
        for (const AcGePoint3d& face : sizeGripPoints(axis)) {
            gripPoints.append(face);
        }
    }
    // Ports must stay last, since the face numbers before them are fixed.
    for (const PortPlacement& port : ports_) {
        gripPoints.append(position() + port.offset);
    }
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNPathwayBox::getGripPoints(AcDbGripDataArray& grips, double /*viewUnitSize*/,
                                                int /*gripSize*/,
                                                const AcGeVector3d& /*viewDirection*/,
                                                int /*flags*/) const {
    grips.append(AcDbGripData{position()});
    return Acad::eOk;
}

AcGeVector3d ZIRNPathwayBox::dragFace(int grip, const AcGeVector3d& offset) {
    // Grip 4 gives (4 - 1) / 2 = 1, the width, and a remainder of 1, its negative side. This needs
    // the Axis values to count from 0 in the order length, width, height.
    const auto axis = static_cast<Axis>((grip - kFirstFaceGrip) / 2);
    const int side = (grip - kFirstFaceGrip) % 2;
    const AcGeVector3d outwards = side == 0 ? directionOf(axis) : -directionOf(axis);
    // Taken before the position and dimension change below, since both go into these points.
    const std::array<AcGePoint3d, 2> faces = sizeGripPoints(axis);

    const double before = std::trunc(dimension(axis));
    // The second bound keeps the result from falling below the smallest size: at 600, the travel
    // cannot go below that size minus 600.
    const double travel = std::max(gripTravel(faces[side], faces[1 - side], offset, outwards),
                                   kSmallestDraggedSize - before);
    // The centre moves by half the travel, so the opposite face stays put. Going from 600 to 700
    // moves the centre by 50, and the opposite face remains at 50 - 350 = -300.
    const AcGeVector3d shift = outwards * (travel / 2);
    setPosition(position() + shift);
    // A travel computed as 99.99999999 on 600 still gives 700, where plain truncation would give
    // 699.
    dimension(axis) = std::trunc(before + travel + kRoundingNoise);
    dropCachedGeometry();
    return shift;
}

Acad::ErrorStatus ZIRNPathwayBox::moveGripPointsAt(const AcDbIntArray& indices,
                                                   const AcGeVector3d& offset) {
    assertWriteEnabled();
    if (indices.contains(kCentreGrip)) {
        // All others go with it, and would else move twice.
        return transformBy(AcGeMatrix3d::translation(offset));
    }
    // Faces are dragged one after another, each starting from the box as the previous drag left
    // it.
    for (const int grip : indices) {
        if (isFaceGrip(grip)) {
            const AcGeVector3d shift = dragFace(grip, offset);
            for (PortPlacement& port : ports_) {
                if (!(-port.direction).isCodirectionalTo(shift, kSameDirection)) {
                    port.offset -= shift;  // It keeps its place in the drawing.
                }
            }
        }
    }
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNPathwayBox::moveGripPointsAt(const AcDbVoidPtrArray& appData,
                                                   const AcGeVector3d& offset, int /*flags*/) {
    assertWriteEnabled();
    if (appData.isEmpty()) {
        return Acad::eOk;
    }
    // Only the first entry is read. A null entry stands for the centre grip; any other must point
    // to an int with the grip's number.
    const int grip = appData[0] ? *static_cast<const int*>(appData[0]) : kCentreGrip;
    if (grip == kCentreGrip) {
        transformBy(AcGeMatrix3d::translation(offset));
    } else if (isFaceGrip(grip)) {
        dragFace(grip, offset);
    }
    return Acad::eOk;
}

void ZIRNPathwayBox::list() const {
    ZIRNPathwayObject::list();
    listPosition();
    printMessage("\n");
}
