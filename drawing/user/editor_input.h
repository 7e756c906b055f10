#pragma once

// Questions to the user. False, with the answer as it was, when the user gives none. Points are in
// user coordinates.

#include "platform/host/geometry/point.h"
#include "platform/libraries/util/strings.h"

/// At most 132 characters. Enter alone answers the empty text.
bool promptString(bool allowSpaces, std::u16string_view prompt, ustr& answer);

/// With a rubber band from `base`, if that is not null.
bool promptPoint(const AcGePoint3d* base, std::u16string_view prompt, AcGePoint3d* point);

/// The corner of a rectangle opposite to `base`.
bool promptCorner(const AcGePoint3d& base, std::u16string_view prompt, AcGePoint3d* point);

/// The handles of what lies in or crosses a rectangle, with blanks between them. The text lies on
/// the C heap, for the caller to free; null when the host cannot select.
char* crossingWindowHandles(double x1, double y1, double x2, double y2);
