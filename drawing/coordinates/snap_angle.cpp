/*
 * Passes the snap angle to and from the variable SNAPANG, keeping no copy.
 */
#include "drawing/coordinates/snap_angle.h"

#include "drawing/user/command_environment.h"

void SnapAngle::setSnapAngle(double angle) {
    setRealVar(u"SNAPANG", angle);
}

double SnapAngle::getSnapAngle() {
    double angle = 0;
    getRealVar(u"SNAPANG", angle);
    return angle;
}
