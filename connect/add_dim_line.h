#pragma once

// Dimension lines are made by the full design module alone; this stands in for it.

#include <vector>

#include "platform/host/database/object_id.h"
#include "platform/host/geometry/point.h"
#include "platform/libraries/util/strings.h"
#include "platform/records/style_records.h"

/// A part, a void provision or a section part, and where on it the leader begins. Beyond the end of
/// a run it begins level with that end.
struct DimAttachment {
    AcDbObjectId object;
    AcGePoint3d point;
};

/// Points are in world coordinates.
struct DimLineRequest {
    std::vector<DimAttachment> attachments{};
    AcGePoint3d position{};
    ustr text{};  ///< The template.
    double textHeight = 175;
    DimDisplayOptions display{};
};

enum class AddDimLineResult {
    kAdded,
    kNoObjects,
    kTooManyObjects,
    kObjectTwice,
    kBadTextHeight,
    kCannotCarry,
    kCannotChangeObject,  ///< It is gone, lies on a locked layer, or has all the lines it can.
    kCannotWriteDrawing,
};

/// One sentence for the user.
const char* describe(AddDimLineResult result);

/// Appends a dimension line to model space of the working drawing, in the plane of the current view
/// and UCS and with the project's format, and enters it in the reference list of each object. After
/// any other answer than `kAdded` the id is null and the drawing as it was.
AddDimLineResult addDimLine(const DimLineRequest& request, AcDbObjectId& id);

/// ZIRNADDDIM asks for the objects, an attach point on each, the position of the text, the
/// template, the text height and the six display options.
void addDimLineCommand();
