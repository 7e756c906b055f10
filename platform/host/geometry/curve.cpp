#include "platform/host/geometry/curve.h"

#include <algorithm>

#include "platform/host/geometry/internal/track.h"
#include "platform/host/geometry/polyline.h"

namespace {

void keepNearer(AcGeClosestPoints& best, const AcGeClosestPoints& candidate) {
    if (candidate.distance() < best.distance()) {
        best = candidate;
    }
}

AcGeClosestPoints pairAt(const AcGeCurve3d& curve, double param, const AcGeCurve3d& other) {
    const AcGePoint3d point = curve.evalPoint(param);
    return {point, other.closestPointTo(point)};
}

/// Narrows a range in which the distance first falls and then rises.
AcGeClosestPoints bottomOfValley(const AcGeCurve3d& curve, AcGeInterval range,
                                 const AcGeCurve3d& other) {
    constexpr int kRounds = 80;  // Each takes off a third: enough for the last bit of an angle.
    for (int round = 0; round < kRounds; ++round) {
        const double left = range.lower + range.length() / 3;
        const double right = range.upper - range.length() / 3;
        if (pairAt(curve, left, other).distance() < pairAt(curve, right, other).distance()) {
            range.upper = right;
        } else {
            range.lower = left;
        }
    }
    return pairAt(curve, range.lower, other);
}

/// Walks along a bounded curve and searches every valley of the distance.
AcGeClosestPoints closestPointsBySearch(const AcGeCurve3d& curve, const AcGeCurve3d& other) {
    constexpr int kSteps = 64;
    const AcGeInterval range = curve.interval();
    const auto paramAt = [&](int step) {
        return range.lower + range.length() * std::clamp(step, 0, kSteps) / kSteps;
    };
    const auto distanceAt = [&](int step) {
        return pairAt(curve, paramAt(step), other).distance();
    };

    AcGeClosestPoints best = pairAt(curve, range.lower, other);
    for (int step = 0; step <= kSteps; ++step) {
        const double here = distanceAt(step);
        if (here <= distanceAt(step - 1) && here <= distanceAt(step + 1)) {
            keepNearer(best, pairAt(curve, paramAt(step), other));
            keepNearer(best, bottomOfValley(curve, {paramAt(step - 1), paramAt(step + 1)}, other));
        }
    }
    return best;
}

}  // namespace

AcGePoint3d AcGeCurve3d::closestPointTo(const AcGePoint3d& point) const {
    return evalPoint(paramOf(point));
}

AcGeClosestPoints AcGeCurve3d::closestPointsTo(const AcGeCurve3d& other) const {
    if (const auto* polyline = dynamic_cast<const AcGePolyline3d*>(this)) {
        AcGeClosestPoints best = pairAt(*this, 0, other);
        for (int i = 0; i < polyline->numSegments(); ++i) {
            keepNearer(best, polyline->segmentAt(i).closestPointsTo(other));
        }
        return best;
    }
    const auto* line = dynamic_cast<const AcGeLinearEnt3d*>(this);
    const auto* otherLine = dynamic_cast<const AcGeLinearEnt3d*>(&other);
    if (line && otherLine) {
        return closestPointsOfLines(*line, *otherLine);
    }
    if (line || dynamic_cast<const AcGePolyline3d*>(&other)) {
        const AcGeClosestPoints reversed = other.closestPointsTo(*this);
        return {reversed.onOther, reversed.onThis};
    }
    return closestPointsBySearch(*this, other);
}

double AcGeCurve3d::distanceTo(const AcGePoint3d& point) const {
    return closestPointTo(point).distanceTo(point);
}

double AcGeCurve3d::distanceTo(const AcGeCurve3d& other) const {
    return closestPointsTo(other).distance();
}

bool AcGeCurve3d::isOn(const AcGePoint3d& point, const AcGeTol& tol) const {
    return distanceTo(point) <= slackAt(point, tol);
}

bool AcGeCurve3d::isClosed(const AcGeTol& tol) const {
    const AcGeInterval range = interval();
    return range.isBounded() && evalPoint(range.lower).isEqualTo(evalPoint(range.upper), tol);
}

std::vector<AcGePoint3d> AcGeCurve3d::samplePoints(int count) const {
    const AcGeInterval range = interval();
    const int steps = std::max(count - 1, 1);
    std::vector<AcGePoint3d> points;
    points.reserve(steps + 1);
    for (int step = 0; step < steps; ++step) {
        points.push_back(evalPoint(range.lower + range.length() * step / steps));
    }
    points.push_back(evalPoint(range.upper));
    return points;
}
