#include "gs/cut/vertical_volume.h"

#include <algorithm>
#include <cmath>

#include "gs/cut/outline.h"
#include "platform/host/geometry/matrix.h"
#include "platform/host/geometry/polyline.h"

namespace {

constexpr double kSameCorner = 0.001;
constexpr double kStepOffSkin = 0.5;

constexpr double kChordLength = 100;
constexpr double kFewestChords = 16;
/// Ten kilometres' worth: an absurd radius must not take all memory.
constexpr double kMostChords = 100'000;

std::vector<AcGePoint2d> distinctCorners(const AcGePoint3dArray& boundary) {
    std::vector<AcGePoint2d> corners;
    for (const AcGePoint3d& point : boundary) {
        if (corners.empty() || corners.back().distanceTo(point.convert2d()) > kSameCorner) {
            corners.push_back(point.convert2d());
        }
    }
    if (corners.size() > 1 && corners.back().distanceTo(corners.front()) <= kSameCorner) {
        corners.pop_back();
    }
    return corners;
}

/// Where a quantity that runs evenly from `atStart` to `atEnd` is zero, from 0 to 1.
std::optional<double> zeroBetween(double atStart, double atEnd) {
    if (atStart == atEnd || std::min(atStart, atEnd) > 0 || std::max(atStart, atEnd) < 0) {
        return std::nullopt;
    }
    return atStart / (atStart - atEnd);
}

}  // namespace

AcGeVector3d VerticalVolume::SideFace::normal() const {
    const AcGeVector2d across = (end - start).perpVector().normal();
    return {across.x, across.y, 0};
}

bool VerticalVolume::SideFace::isNear(const AcGePoint2d& place) const {
    const AcGeVector2d along = end - start;
    const AcGeVector2d offset = place - start;
    const double share = std::clamp(offset.dotProduct(along) / along.lengthSqrd(), 0.0, 1.0);
    return (offset - along * share).lengthSqrd() < kSkin * kSkin;
}

std::optional<double> VerticalVolume::SideFace::crossing(const AcGePoint2d& a,
                                                         const AcGePoint2d& b) const {
    if (!zeroBetween(leftOf(a, b, start), leftOf(a, b, end))) {
        return std::nullopt;
    }
    return zeroBetween(leftOf(start, end, a), leftOf(start, end, b));
}

VerticalVolume::VerticalVolume(const AcGePoint3dArray& boundary, double bottom, double top)
    : bottom_(bottom), top_(top) {
    if (boundary.length() < 3) {
        return;
    }
    corners_ = distinctCorners(boundary);
    for (size_t index = 0; index < corners_.size(); ++index) {
        sideFaces_.push_back({corners_[index], corners_[(index + 1) % corners_.size()]});
    }
}

bool VerticalVolume::isInside(const AcGePoint3d& point, bool& onBoundary) const {
    if (point.z < bottom_ || point.z > top_ || isEmpty()) {
        return false;
    }
    return countCrossings(point, onBoundary) % 2 == 1 || onBoundary;
}

int VerticalVolume::countCrossings(const AcGePoint3d& point, bool& onBoundary) const {
    onBoundary = sideFaceAt(point.convert2d()).has_value();
    return sideFaces_.empty() ? 1 : countRayCrossings(corners_, point.convert2d());
}

bool VerticalVolume::isInsideToward(const AcGePoint3d& point, const AcGeVector3d& direction) const {
    bool onBoundary = false;
    const bool inside = isInside(point, onBoundary);
    return onBoundary ? isInside(point + direction.normal() * kStepOffSkin, onBoundary) : inside;
}

bool VerticalVolume::isBetweenLevels(double height) const {
    return !isEmpty() && height >= bottom_ - kRounding && height <= top_ + kRounding;
}

bool VerticalVolume::holds(const AcGePoint3d& point) const {
    bool onBoundary = false;
    return isBetweenLevels(point.z) &&
           isInside({point.x, point.y, std::clamp(point.z, bottom_, top_)}, onBoundary);
}

std::optional<size_t> VerticalVolume::sideFaceAt(const AcGePoint2d& place) const {
    for (size_t index = 0; index < sideFaces_.size(); ++index) {
        if (sideFaces_[index].isNear(place)) {
            return index;
        }
    }
    return std::nullopt;
}

bool VerticalVolume::crossesSideFace(const AcGePoint3d& a, const AcGePoint3d& b) const {
    return std::any_of(sideFaces_.begin(), sideFaces_.end(), [&](const SideFace& side) {
        const auto share = side.crossing(a.convert2d(), b.convert2d());
        return share && isBetweenLevels(pointBetween(a, b, *share).z);
    });
}

bool VerticalVolume::touchesCurve(const AcGeCurve3d& curve) const {
    if (const auto* polyline = dynamic_cast<const AcGePolyline3d*>(&curve)) {
        return touchesPolyline(polyline->points());
    }
    const AcGeInterval range = curve.interval();
    return holds(curve.evalPoint(range.lower + range.length() / 3)) ||
           holds(curve.evalPoint(range.upper - range.length() / 3)) ||
           touchesPolyline(chordPoints(curve));
}

bool VerticalVolume::touchesPolyline(std::span<const AcGePoint3d> points) const {
    for (size_t index = 0; index < points.size(); ++index) {
        if (holds(points[index]) ||
            (index > 0 && touchesSegment(points[index - 1], points[index]))) {
            return true;
        }
    }
    return false;
}

/// Between its ends a segment can get in only through a side face or a level.
bool VerticalVolume::touchesSegment(const AcGePoint3d& a, const AcGePoint3d& b) const {
    for (const double level : {bottom_, top_}) {
        if (const auto share = zeroBetween(a.z - level, b.z - level)) {
            const AcGePoint3d place = pointBetween(a, b, *share);
            if (holds({place.x, place.y, level})) {
                return true;
            }
        }
    }
    return crossesSideFace(a, b);
}

bool VerticalVolume::touchesFace(std::span<const AcGePoint3d> points) const {
    return !points.empty() &&
           (touchesPolyline(points) || touchesSegment(points.back(), points.front()) ||
            piercesFace(points));
}

/// Whether an upright or a level edge of the prism meets the face.
bool VerticalVolume::piercesFace(std::span<const AcGePoint3d> points) const {
    const std::optional<AcGePlane> plane = planeOfFace(points);
    if (!plane || isEmpty()) {
        return false;
    }
    const AcGeMatrix3d toPlane = AcGeMatrix3d::worldToPlane(plane->normal());
    std::vector<AcGePoint2d> outline;
    for (const AcGePoint3d& point : points) {
        outline.push_back((toPlane * point).convert2d());
    }
    const auto isInFace = [&](const AcGePoint3d& point) {
        return encloses(outline, (toPlane * point).convert2d());
    };

    for (const SideFace& side : sideFaces_) {
        const auto height = heightAt(*plane, side.start);
        if (height && isBetweenLevels(*height) && isInFace({side.start.x, side.start.y, *height})) {
            return true;
        }
        for (const double level : {bottom_, top_}) {
            const AcGePoint3d a(side.start.x, side.start.y, level);
            const AcGePoint3d b(side.end.x, side.end.y, level);
            const auto share = zeroBetween(plane->signedDistanceTo(a), plane->signedDistanceTo(b));
            if (share && isInFace(pointBetween(a, b, *share))) {
                return true;
            }
        }
    }
    return false;
}

AcGePoint3dArray chordPoints(const AcGeCurve3d& curve) {
    const double wanted = curve.length() / kChordLength;
    const double chords = wanted > kFewestChords ? std::min(wanted, kMostChords) : kFewestChords;
    return curve.samplePoints(static_cast<int>(chords) + 1);
}
