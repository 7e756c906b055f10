#pragma once

#include "platform/host/database/object_id.h"
#include "platform/host/geometry/point.h"
#include "platform/libraries/util/strings.h"

/// One line of a formatted text. The formatter gives text, object, heading and footer; the rest is
/// for whoever lays the lines out.
struct DimTextItem {
    ustr text;
    AcDbObjectId object;  ///< Whose values the line shows.
    bool isHeading = false;
    bool isFooter = false;

    int lineIndex = -1;  ///< Within the object's text.
    bool isFirstLine = false;
    bool isLastLine = false;
    bool ruleUnder = false;
    bool ruleOver = false;

    double width = 0;
    double height = 0;
    AcGePoint3d anchor;  ///< The left end of the base line.
};
