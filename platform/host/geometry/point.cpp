/*
 * Moves, mirrors and projects points by way of the vector, matrix and plane classes, whose full
 * definitions the header does without.
 */
#include "platform/host/geometry/point.h"

#include "platform/host/geometry/matrix.h"
#include "platform/host/geometry/plane.h"

AcGePoint2d& AcGePoint2d::rotateBy(double angle, const AcGePoint2d& centre) {
    return *this = centre + (*this - centre).rotateBy(angle);
}

AcGePoint3d& AcGePoint3d::transformBy(const AcGeMatrix3d& matrix) {
    return *this = matrix * *this;
}

AcGePoint3d& AcGePoint3d::rotateBy(double angle, const AcGeVector3d& axis,
                                   const AcGePoint3d& centre) {
    return *this = centre + (*this - centre).rotateBy(angle, axis);
}

AcGePoint3d& AcGePoint3d::scaleBy(double factor, const AcGePoint3d& centre) {
    return *this = centre + (*this - centre) * factor;
}

AcGePoint3d& AcGePoint3d::mirror(const AcGePlane& plane) {
    // Twice the signed distance leads through the plane to the same depth behind it: a height of 3
    // becomes -3.
    return *this -= plane.normal() * (2 * plane.signedDistanceTo(*this));
}

AcGePoint3d AcGePoint3d::orthoProject(const AcGePlane& plane) const {
    return plane.closestPointTo(*this);
}

AcGePoint3d AcGePoint3d::project(const AcGePlane& plane, const AcGeVector3d& direction) const {
    // The line is unbounded, so a plane behind the point is met as well. The default tolerance
    // keeps a coarse global one from turning a slanting direction into an orthogonal projection.
    return plane.intersectWith(AcGeLine3d(*this, direction), AcGeTol())
        .value_or(orthoProject(plane));
}
