#pragma once

#include "platform/host/geometry/vector.h"

/// The editor's snap angle, in radians.
class SnapAngle {
public:
    static void setSnapAngle(double angle);
    /// 0 when it cannot be read.
    static double getSnapAngle();
};

/// Puts the user's snap angle back at the end of the scope.
class UndoableSnapAngle : public SnapAngle {
public:
    UndoableSnapAngle() : saved_(getSnapAngle()) {}
    ~UndoableSnapAngle() { setSnapAngle(saved_); }
    UndoableSnapAngle(const UndoableSnapAngle&) = delete;
    UndoableSnapAngle& operator=(const UndoableSnapAngle&) = delete;

private:
    double saved_;
};

/// Snaps along a direction for a scope.
class UndoableSnapAngleFromVector : public UndoableSnapAngle {
public:
    explicit UndoableSnapAngleFromVector(const AcGeVector3d& direction) {
        setSnapAngle(AcGeVector3d::kXAxis.angleTo(direction, AcGeVector3d::kZAxis));
    }
};
