#include "platform/host/geometry/extents.h"

#include <algorithm>

#include "platform/host/geometry/bound_block.h"

void AcDbExtents::set(const AcGePoint3d& corner, const AcGePoint3d& opposite) {
    AcDbExtents box;  // The corners may be our own.
    box.addPoint(corner);
    box.addPoint(opposite);
    *this = box;
}

void AcDbExtents::addPoint(const AcGePoint3d& point) {
    for (int axis = 0; axis < 3; ++axis) {
        min_[axis] = std::min(min_[axis], point[axis]);
        max_[axis] = std::max(max_[axis], point[axis]);
    }
}

void AcDbExtents::addExt(const AcDbExtents& other) {
    if (!other.isEmpty()) {
        addPoint(other.min_);
        addPoint(other.max_);
    }
}

void AcDbExtents::expandBy(const AcGeVector3d& offset) {
    if (!isEmpty()) {
        addExt({min_ + offset, max_ + offset});
    }
}

void AcDbExtents::transformBy(const AcGeMatrix3d& matrix) {
    if (!isEmpty()) {
        *this = AcGeBoundBlock3d(*this).transformBy(matrix).extents();
    }
}

bool AcDbExtents::contains(const AcGePoint3d& point) const {
    return intersects({point, point});
}

bool AcDbExtents::intersects(const AcDbExtents& other) const {
    for (int axis = 0; axis < 3; ++axis) {
        if (other.max_[axis] < min_[axis] || max_[axis] < other.min_[axis]) {
            return false;
        }
    }
    return true;
}
