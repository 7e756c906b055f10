/*
 * Converts points, vectors and the view direction between user and world coordinates, asking the
 * editor afresh at each call. Single values go through the editor's own translation, whereas the
 * whole user system is read from three variables and put together as a matrix. That matrix then
 * carries the view direction into world coordinates.
 */
#include "drawing/coordinates/user_coordinates.h"

#include "drawing/coordinates/geometry.h"
#include "drawing/text/messages.h"
#include "platform/host/editor/coordinates.h"
#include "platform/host/editor/system_variables.h"
#include "platform/host/editor/viewports.h"
#include "platform/host/geometry/angle.h"
#include "platform/host/graphics/draw.h"

namespace {

template <class Value>
bool translate(Value& value, CoordinateSystem from, CoordinateSystem to) {
    return acedTrans(value, from, to, value) == RTNORM;
}

AcGeVector3d screenAxis(AcGeVector3d axis) {
    // The answer is ignored: on failure the copy still holds the axis as given.
    translate(axis, CoordinateSystem::kDisplay, CoordinateSystem::kWorld);
    return axis;
}

bool readVector(std::string_view variable, AcGeVector3d& vector) {
    const ResultChain value(acutNewRb(RTNONE));
    if (acedGetVar(variable, *value) != RTNORM) {
        return false;
    }
    if (value->restype != RT3DPOINT) {
        printMessage("%s not a point.\n", variable);
    }
    xyzToVector(value->resval.rpoint, vector);
    return true;
}

}  // namespace

bool wcsToUcs(AcGePoint3d& point) {
    return translate(point, CoordinateSystem::kWorld, CoordinateSystem::kUser);
}

bool ucsToWcs(AcGePoint3d& point) {
    return translate(point, CoordinateSystem::kUser, CoordinateSystem::kWorld);
}

bool wcsToUcsVector(AcGeVector3d& vector) {
    return translate(vector, CoordinateSystem::kWorld, CoordinateSystem::kUser);
}

bool ucsToWcsVector(AcGeVector3d& vector) {
    return translate(vector, CoordinateSystem::kUser, CoordinateSystem::kWorld);
}

bool getUcsMatrix(AcGeMatrix3d& matrix) {
    matrix.setToIdentity();
    AcGeVector3d origin;
    AcGeVector3d xAxis;
    AcGeVector3d yAxis;
    if (!readVector("UCSORG", origin) || !readVector("UCSXDIR", xAxis) ||
        !readVector("UCSYDIR", yAxis)) {
        return false;
    }
    // No variable is read for Z; it follows from X and Y as their right-handed product.
    matrix.setCoordSystem(AcGePoint3d::kOrigin + origin, xAxis, yAxis, xAxis.crossProduct(yAxis));
    return true;
}

void viewAxes(AcGeVector3d& xAxis, AcGeVector3d& yAxis) {
    xAxis = screenAxis(AcGeVector3d::kXAxis);
    yAxis = screenAxis(AcGeVector3d::kYAxis);
}

void getViewDirection(AcGeVector3d& direction) {
    if (readVector("VIEWDIR", direction)) {
        // VIEWDIR is given in user coordinates. Where the user system cannot be read, the matrix
        // is the identity and the direction stays as read.
        AcGeMatrix3d userToWorld;
        getUcsMatrix(userToWorld);
        direction.transformBy(userToWorld);
    }
}

AcGeVector3d viewDirection() {
    AcGeVector3d direction = AcGeVector3d::kZAxis;
    getViewDirection(direction);
    return direction;
}

AcGeVector3d screenUpVector(AcGiViewportDraw& draw) {
    AcGeVector3d up = draw.viewport().getCameraUpVector();
    if (draw.context() && draw.context()->isPlotGeneration()) {
        // The turn is around the view direction, so up stays in the plane of the sheet. A plot
        // rotation of 1 turns it by -90 degrees; 0 skips the step.
        if (const int quarterTurns = acLayoutManager()->plotRotation()) {
            up.rotateBy(-quarterTurns * AcGe::kHalfPi, draw.viewport().viewDir());
        }
    }
    return up;
}
