#pragma once

// A section as the planner sees it: lines and circles in the plan, to a hundredth.

#include <algorithm>
#include <cmath>
#include <set>
#include <vector>

#include "platform/host/geometry/line.h"
#include "tests/support/draw_list.h"

inline constexpr double kPictureTolerance = 0.01;

/// Whether the segment is drawn all along, in however many pieces.
inline bool drawsSegment(const DrawList& picture, const AcGePoint2d& from, const AcGePoint2d& to) {
    constexpr int kSteps = 37;
    const auto flat = [](const auto& point) { return AcGePoint3d(point.x, point.y, 0); };
    for (int step = 0; step <= kSteps; ++step) {
        const AcGePoint3d probe = flat(from + (to - from) * (1.0 * step / kSteps));
        const auto passesProbe = [&](const DrawnPrimitive& line) {
            return line.kind == PrimitiveKind::kPolyline &&
                   std::ranges::adjacent_find(line.points, [&](const auto& a, const auto& b) {
                       return AcGeLineSeg3d(flat(a), flat(b)).distanceTo(probe) < kPictureTolerance;
                   }) != line.points.end();
        };
        if (std::ranges::none_of(picture, passesProbe)) {
            return false;
        }
    }
    return true;
}

/// Those of circles or of arcs about a point, each once and the smallest first.
inline std::vector<double> radiiAbout(const DrawList& picture, const AcGePoint2d& centre,
                                      PrimitiveKind kind = PrimitiveKind::kCircle) {
    std::set<double> radii;
    for (const DrawnPrimitive& round : only(kind, picture)) {
        if (round.points.front().convert2d().distanceTo(centre) < kPictureTolerance) {
            radii.insert(std::round(round.radius * 100) / 100);
        }
    }
    return {radii.begin(), radii.end()};
}

/// Around the vertices of its lines.
inline AcDbExtents extentsOf(const DrawList& picture) {
    AcDbExtents box;
    for (const DrawnPrimitive& line : only(PrimitiveKind::kPolyline, picture)) {
        for (const AcGePoint3d& point : line.points) {
            box.addPoint(point);
        }
    }
    return box;
}

MATCHER_P4(ShowsLine, x1, y1, x2, y2, "") {
    return drawsSegment(arg, AcGePoint2d(x1, y1), AcGePoint2d(x2, y2));
}

/// Of a picture whose lines reach just so far.
MATCHER_P4(Spans, x1, y1, x2, y2, "") {
    const AcDbExtents box = extentsOf(arg);
    *result_listener << "which spans " << testing::PrintToString(box.minPoint()) << " to "
                     << testing::PrintToString(box.maxPoint());
    return box.minPoint().convert2d().distanceTo(AcGePoint2d(x1, y1)) < kPictureTolerance &&
           box.maxPoint().convert2d().distanceTo(AcGePoint2d(x2, y2)) < kPictureTolerance;
}
