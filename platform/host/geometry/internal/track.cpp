#include "platform/host/geometry/internal/track.h"

namespace {

/// Coordinates beyond this stand for infinity.
constexpr double kBeyondAnyDrawing = 1e12;

constexpr double kRelativeRounding = 4e-15;

}  // namespace

Track::Track(const AcGeLinearEnt3d& line)
    : anchor(line.pointOnLine()), direction(line.direction()) {
    if (anchor.asVector().length() > kBeyondAnyDrawing && direction.length() > 0) {
        anchor = AcGePoint3d::kOrigin +
                 direction.crossProduct(anchor.asVector().crossProduct(direction));
    }
    if (line.interval().isBounded()) {
        range = {distanceOf(line.pointOnLine()), distanceOf(line.evalPoint(1))};
    }
}

AcGeClosestPoints closestPointsOfLines(const AcGeLinearEnt3d& first,
                                       const AcGeLinearEnt3d& second) {
    const Track a(first);
    const Track b(second);
    const AcGeVector3d across = a.direction.crossProduct(b.direction);
    double distance = 0;
    if (across.length() > kRelativeRounding) {
        distance = (b.anchor - a.anchor).crossProduct(b.direction).dotProduct(across) /
                   across.lengthSqrd();
    }
    // Where the ends cut the unbounded answer off, each side in turn finds its nearest point.
    const AcGePoint3d onSecond = second.closestPointTo(a.at(a.range.clamp(distance)));
    return {first.closestPointTo(onSecond), onSecond};
}

double slackAt(const AcGePoint3d& point, const AcGeTol& tol) {
    return tol.equalPoint() + kRelativeRounding * point.asVector().length();
}
