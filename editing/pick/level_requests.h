#pragma once

// The dialog library's requests for a level above the floor, in which the user may pick an object
// to take it from. A cancelled pick shows the request again. Both are false when it is cancelled;
// the bounds come in either order.

class VylGlob;

/// A pick gives the level of the object's connection.
bool pickDistance(const VylGlob& glob, double& value, double oneBound, double otherBound);

/// For the centre of something that is `size` high inside its `insulation`. A pick aligns its
/// bottom, centre or top with that of the object.
bool pickElevation(const VylGlob& glob, double& value, double oneBound, double otherBound,
                   double size, double insulation);
