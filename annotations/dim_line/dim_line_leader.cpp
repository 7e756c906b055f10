// The leader of a dimension line, with its end marker or its ticks.

#include <cmath>

#include "annotations/dim_line/dim_line.h"
#include "annotations/dim_line/dim_line_draw.h"
#include "drawing/coordinates/user_coordinates.h"
#include "parts/port_array.h"
#include "pathway/base/pathway_object.h"
#include "platform/host/database/open_object.h"
#include "platform/host/geometry/angle.h"
#include "platform/host/geometry/plane.h"
#include "platform/records/line_kinds.h"

namespace {

constexpr AcGeTol kNoDirection{0.01};
/// A crossing at the very end of the dimension must survive the rounding far from the origin.
constexpr double kOnDimensionTolerance = 1e-6;

// The share of a unit vector along the plane's normal from which on it stands upright on the plane.
constexpr double kUprightForMarker = 0.999847695;  // One degree.
constexpr double kUprightForTick = 0.999;
constexpr double kUprightDimension = 0.9;

/// A tick that comes nearer to the dimension than 60 degrees takes the other diagonal.
constexpr double kCosineOfFlattestTick = 0.5;
/// One that comes nearer than this to the leader would vanish in it.
constexpr AcGeTol kAlongLeader{AcGe::kPi / 24};
constexpr double kHalfDiagonal = 0.35355339;

/// Zero for what stands upright on the plane.
AcGeVector3d directionInPlane(const AcGeVector3d& vector, const AcGeVector3d& normal) {
    const AcGeVector3d level = vector.orthoProject(normal);
    return level.isZeroLength(kNoDirection) ? AcGeVector3d() : level.normal();
}

/// For a bend that is its chord.
AcGeVector3d runDirectionOf(const ZIRNPathwayObject& object) {
    PortArray ports;
    if (object.entityKind() == EntityKind::kConnector && object.partType() == PartType::kBend &&
        object.getConnectionInfos(ports) == 2) {
        return AcGeVector3d(ports[1].offset) - AcGeVector3d(ports[0].offset);
    }
    return object.getReferenceDirection();
}

/// The marker is a diagonal of the direction it is given: this takes the one that lies across the
/// leader. Zero on an upright run.
AcGeVector3d obliqueTickDirection(AcGeVector3d run, const AcGeVector3d& firstLeg,
                                  const AcGeVector3d& normal) {
    if (std::abs(run.normal().dotProduct(normal)) >= kUprightForMarker) {
        return {};
    }
    const double angle = run.angleTo(firstLeg, normal);
    if (angle <= AcGe::kHalfPi || (angle >= AcGe::kPi && angle <= AcGe::kPi + AcGe::kHalfPi)) {
        run.rotateBy(AcGe::kHalfPi, -normal);
    }
    return run;
}

/// Nothing for what is no pathway object, or stands upright on the plane.
std::optional<AcGeVector3d> levelRunOf(AcDbObjectId id, const AcGeVector3d& normal) {
    const AcDbObjectPointer<ZIRNPathwayObject> object{id};
    const AcGeVector3d run = object ? object->getReferenceDirection() : AcGeVector3d();
    if (run.isZeroLength(kNoDirection) || std::abs(run.dotProduct(normal)) > kUprightForTick) {
        return std::nullopt;
    }
    return run;
}

/// Diagonal to the run, and clear of the dimension. Where that stands upright on the plane, the
/// ticks lie on each other, and only the leader could hide them.
AcGeVector3d tickDirection(const AcGeVector3d& run, const AcGeLineSeg3d& dimension,
                           const AcGeVector3d& leader, const AcGeVector3d& normal) {
    AcGeVector3d tick = run.normal().rotateBy(AcGe::kPi / 4, normal);
    const AcGeVector3d along = directionInPlane(dimension.span(), normal);
    const bool isHidden = along.isZeroLength()
                              ? tick.isParallelTo(directionInPlane(leader, normal), kAlongLeader)
                              : std::abs(along.dotProduct(tick)) > kCosineOfFlattestTick;
    if (isHidden) {
        tick.rotateBy(AcGe::kHalfPi, normal);
    }
    return tick;
}

/// Where the dimension passes a run, as seen in the plane.
std::optional<AcGePoint3d> crossingOf(const AcGeLineSeg3d& dimension, const AcGePoint3d& onRun,
                                      const AcGeVector3d& run, const AcGeVector3d& normal) {
    std::optional<AcGePoint3d> crossing = onRun;
    if (std::abs(dimension.direction().dotProduct(normal)) < kUprightDimension) {
        crossing = AcGePlane(onRun, run, normal).intersectWith(dimension.line());
    }
    if (crossing &&
        crossing->distanceTo(dimension.closestPointTo(*crossing)) <= kOnDimensionTolerance) {
        return crossing;
    }
    return std::nullopt;
}

}  // namespace

double ZIRNDimLine::markerSize() const {
    double size = 0;
    double factor = 0;
    getEndMarker(nullptr, &size);
    scale(&factor);
    return size * factor;
}

void ZIRNDimLine::buildLeaderPoints(ZIRNDimLineDraw& draw) const {
    draw.nearPoint = attachPoints_.empty() ? position_ : attachPoints_.front();
    if (hasFlag(DimLineFlag::kDimension)) {
        draw.farPoint = draw.nearPoint;
        for (const AcGePoint3d& point : attachPoints_) {
            const double distance = position_.distanceTo(point);
            if (distance > position_.distanceTo(draw.farPoint)) {
                draw.farPoint = point;
            }
            if (distance < position_.distanceTo(draw.nearPoint)) {
                draw.nearPoint = point;
            }
        }
        draw.leaderPoints.push_back(draw.farPoint);
    }
    draw.leaderPoints.push_back(draw.nearPoint);
    draw.leaderPoints.insert(draw.leaderPoints.end(), vertices_.begin(), vertices_.end());
    draw.leaderPoints.push_back(position_);
}

void ZIRNDimLine::drawLeader(ZIRNDimLineDraw& draw) const {
    const std::vector<AcGePoint3d>& points = draw.leaderPoints;
    AcGePoint3dArray polyline{points.front()};
    for (const AcGePoint3d& point : points) {
        if (point != polyline.last()) {
            polyline.append(point);
        }
    }
    if (polyline.length() > 1) {
        draw.geometry().addPolyline(LineKind::kOutline, std::move(polyline));
    }

    if (hasFlag(DimLineFlag::kPlainText)) {
        if (!attachPoints_.empty()) {
            drawEndMarker(draw, points[0], points[0] - points[1]);
        }
    } else if (attachPoints_.size() == 1 || hasFlag(DimLineFlag::kLeader)) {
        drawEndMarker(draw, points[0], markerDirection(draw));
    } else if (hasFlag(DimLineFlag::kDimension)) {
        drawTicks(draw);
    }
}

AcGeVector3d ZIRNDimLine::markerDirection(const ZIRNDimLineDraw& draw) const {
    // A dimension to a single object starts with the same point twice.
    const std::vector<AcGePoint3d>& points = draw.leaderPoints;
    const std::size_t next = points.size() > 2 && points[0] == points[1] ? 2 : 1;
    AcGeVector3d direction = points[next] - points[0];

    const AcDbObjectPointer<ZIRNPathwayObject> object{firstAttached()};
    if (!object) {
        return direction;
    }
    std::uint8_t style = 0;
    getEndMarker(&style, nullptr);
    if (style == EndMarker::kTick) {
        return obliqueTickDirection(runDirectionOf(*object), direction, readingPlane().normal);
    }
    if (direction.isZeroLength(kNoDirection)) {
        direction = -AcGeVector3d::kXAxis;
        ucsToWcsVector(direction);
    }
    return direction;
}

void ZIRNDimLine::drawEndMarker(ZIRNDimLineDraw& draw, const AcGePoint3d& point,
                                const AcGeVector3d& direction) const {
    if (direction.isZeroLength(kNoDirection)) {
        return;
    }
    const Frame plane = readingPlane();
    const AcGeVector3d ahead = direction.normal();
    AcGeVector3d left = plane.normal.crossProduct(ahead);
    left = left.isZeroLength(kNoDirection) ? plane.y : left.normal();
    const double size = markerSize();
    const auto at = [&](double along, double across) {
        return point + (ahead * along + left * across) * size;
    };

    std::uint8_t style = 0;
    getEndMarker(&style, nullptr);
    GeometryDrawer& drawer = draw.geometry();
    if (style == EndMarker::kTick) {
        drawer.addPolyline(LineKind::kOutline,
                           {at(-kHalfDiagonal, -kHalfDiagonal), at(kHalfDiagonal, kHalfDiagonal)});
    } else if (style == EndMarker::kArrowhead) {
        drawer.addPolygon(LineKind::kOutline, {at(0, 0), at(-2, -0.5), at(-2, 0.5)});
    } else if (style == EndMarker::kCircle) {
        drawer.addCircle(LineKind::kOutline, at(-0.5, 0), at(0, 0.5), at(0.5, 0));
    }
}

void ZIRNDimLine::drawTicks(ZIRNDimLineDraw& draw) const {
    const AcGeVector3d normal = readingPlane().normal;
    const AcGeLineSeg3d dimension(draw.nearPoint, draw.farPoint);
    // All ticks are parallel to the first.
    std::optional<AcGeVector3d> halfTick;
    for (std::size_t index = 0; index < attachPoints_.size(); ++index) {
        const std::optional<AcGeVector3d> run =
            levelRunOf(attached_[static_cast<int>(index)], normal);
        if (!run) {
            continue;
        }
        if (!halfTick) {
            halfTick =
                tickDirection(*run, dimension, leaderTo(draw.nearPoint), normal) * markerSize() / 2;
        }
        if (const auto crossing = crossingOf(dimension, attachPoints_[index], *run, normal)) {
            AcGeVector3d tick = *halfTick;
            adjustTick(tick, draw, index);
            draw.geometry().addPolyline(LineKind::kOutline, {*crossing - tick, *crossing + tick});
        }
    }
}

AcGeVector3d ZIRNDimLine::leaderTo(const AcGePoint3d& point) const {
    return point - (vertices_.empty() ? position_ : vertices_.front());
}

/// Where the leader leaves the dimension along the tick, that takes the middle of the bend.
void ZIRNDimLine::adjustTick(AcGeVector3d& tick, const ZIRNDimLineDraw& draw,
                             std::size_t index) const {
    const AcGePoint3d& point = attachPoints_[index];
    const AcGeVector3d normal = readingPlane().normal;
    const AcGeVector3d fromFarEnd = directionInPlane(point - draw.farPoint, normal);
    const AcGeVector3d fromText = directionInPlane(leaderTo(point), normal);
    if (point != draw.nearPoint || fromFarEnd.isZeroLength() ||
        !tick.isParallelTo(fromText, kAlongLeader)) {
        return;
    }
    const double bend = fromFarEnd.angleTo(fromText, normal);
    tick = AcGeVector3d(fromFarEnd).rotateBy(bend / 2, normal) * markerSize() / 2;
}
