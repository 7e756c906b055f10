#pragma once

// The current user coordinate system and view.

#include "platform/host/geometry/matrix.h"

class AcGiViewportDraw;

// In place. False, with the value unchanged, when there is no drawing.
bool wcsToUcs(AcGePoint3d& point);
bool ucsToWcs(AcGePoint3d& point);
bool wcsToUcsVector(AcGeVector3d& vector);
bool ucsToWcsVector(AcGeVector3d& vector);

/// From user to world coordinates. False, with the identity, when the system cannot be read.
bool getUcsMatrix(AcGeMatrix3d& matrix);

/// Right and up on the screen, in world coordinates; the world's own axes without a drawing.
void viewAxes(AcGeVector3d& xAxis, AcGeVector3d& yAxis);

/// From the target towards the viewer, in world coordinates. Unchanged when it cannot be read.
void getViewDirection(AcGeVector3d& direction);
/// The same; the Z axis when it cannot be read.
AcGeVector3d viewDirection();

/// What is up for the reader of a viewport: on a rotated plot that turns with the sheet.
AcGeVector3d screenUpVector(AcGiViewportDraw& draw);
