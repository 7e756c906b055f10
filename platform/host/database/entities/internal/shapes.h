#pragma once

#include <optional>
#include <span>
#include <vector>

#include "platform/host/database/entities/polyline.h"
#include "platform/host/geometry/arc.h"
#include "platform/host/geometry/extents.h"
#include "platform/host/geometry/line.h"
#include "platform/host/geometry/matrix.h"

// The geometry that several entities share.

/// What a matrix makes of a plane and of the coordinates in it.
struct PlaneImage {
    /// Nothing when the plane is squeezed to a line.
    static std::optional<PlaneImage> of(const AcGeVector3d& normal, const AcGeMatrix3d& matrix);

    /// The angle in the new plane of the direction that had `angle` in the old one.
    double angleOf(double angle) const {
        return AcGe::normalizedAngle(mirrored ? turn - angle : turn + angle);
    }

    /// On the side that the old normal is carried to: what is mirrored in plan still faces upwards.
    AcGeVector3d normal;
    bool mirrored = false;
    bool keepsCircles = false;
    // These two mean something only while circles are kept.
    double scale = 1;
    double turn = 0;
};

/// The points `center` + cos t · `u` + sin t · `v` for t from `start` over `sweep`: what any matrix
/// makes of an arc. The two vectors may stand at any angle.
struct Conic {
    static Conic of(const AcGeCircArc3d& arc);

    AcGePoint3d at(double t) const;
    bool isClosed() const;
    bool contains(double t) const;
    Conic transformed(const AcGeMatrix3d& matrix) const;
    /// The same curve with `u` as its major and `v` as its minor axis.
    Conic onPrincipalAxes() const;
    /// The stretch that it covers when it has no width.
    std::optional<AcGeLineSeg3d> flatImage() const;

    AcDbExtents box() const;
    /// The corners of a polyline that strays no farther than `deviation` from it.
    std::vector<AcGePoint3d> outline(double deviation) const;
    /// Ends, middle, centre, the ends of `u` and `v` as quadrant points, and the nearest point.
    std::vector<AcGePoint3d> snaps(AcDb::OsnapMode mode, const AcGeLine3d& sight) const;

    AcGePoint3d center;
    AcGeVector3d u;
    AcGeVector3d v;
    double start = 0;
    double sweep = AcGe::kTwoPi;
};

/// From `start` counter-clockwise to `end`: above 0, up to 2π.
double sweepBetween(double start, double end);

/// The one of the points that is nearest to the line; none of none.
std::vector<AcGePoint3d> nearestTo(const AcGeLine3d& sight, std::span<const AcGePoint3d> points);

/// Corners, the middles of the edges, or the nearest point of a closed polygon.
std::vector<AcGePoint3d> polygonSnaps(std::span<const AcGePoint3d> corners, AcDb::OsnapMode mode,
                                      const AcGeLine3d& sight);

AcDbExtents boxAround(std::span<const AcGePoint3d> points);

constexpr AcGePoint3d atHeight(const AcGePoint2d& point, double z) {
    return {point.x, point.y, z};
}

/// The four corners of an upright rectangle, counter-clockwise from the lower left.
std::vector<AcGePoint3d> rectangleCorners(const AcGePoint2d& lowerLeft,
                                          const AcGePoint2d& upperRight, double z);

bool hasArcs(std::span<const PolylineVertex> outline);

/// Carries an outline at `elevation` from the coordinates of one plane into those of another.
void transformOutline(std::span<PolylineVertex> outline, double elevation,
                      const AcGeMatrix3d& betweenPlanes, bool mirrored);
