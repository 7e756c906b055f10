/*
 * Evaluates, measures and searches a polyline segment by segment, the whole part of a parameter
 * naming the segment and the rest the place on it.
 */
#include "platform/host/geometry/polyline.h"

#include <algorithm>

AcGePolyline3d::AcGePolyline3d(std::span<const AcGePoint3d> points)
    : points_(points.begin(), points.end()) {
    // Keeps `startPoint` and `endPoint` valid, which read the list without a check.
    if (points_.empty()) {
        points_.push_back(AcGePoint3d::kOrigin);
    }
}

AcGePoint3d AcGePolyline3d::evalPoint(double param) const {
    if (numSegments() == 0) {
        return startPoint();
    }
    // The end parameter belongs to the last segment: with three segments, 3 becomes index 2 and
    // place 1.
    const int index = std::min(static_cast<int>(interval().clamp(param)), numSegments() - 1);
    return segmentAt(index).evalPoint(param - index);
}

double AcGePolyline3d::paramOf(const AcGePoint3d& point) const {
    double param = 0;
    double nearest = startPoint().distanceTo(point);
    for (int i = 0; i < numSegments(); ++i) {
        const AcGeLineSeg3d segment = segmentAt(i);
        // On a tie the earlier segment wins. The starting value also covers a polyline of one
        // point.
        if (const double distance = segment.distanceTo(point); distance < nearest) {
            nearest = distance;
            param = i + segment.paramOf(point);
        }
    }
    return param;
}

double AcGePolyline3d::length() const {
    double sum = 0;
    for (int i = 0; i < numSegments(); ++i) {
        sum += segmentAt(i).length();
    }
    return sum;
}
