/*
 * Draws the two diagonals of a square around a point, turned to the user's axes, and appends them
 * to model space as lines on the garbage layer.
 */
#include "drawing/user/warning_cross.h"

#include "drawing/appending.h"
#include "drawing/database_queries.h"
#include "drawing/text/text_conversion.h"
#include "platform/host/database/color.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/line.h"

namespace {

constexpr double kHalfCrossSize = 750.0;

void drawGarbageLine(const AcGePoint3d& start, const AcGePoint3d& end) {
    auto line = std::make_unique<AcDbLine>(start, end);
    line->setLayer(wideToAstr(kGarbageLayerName));
    line->setColorIndex(AcDb::kColorByLayer);
    // Once appended, the line belongs to the database and must not be deleted here; after a
    // failure the smart pointer still deletes it.
    if (postToModelSpace(line.get()) == Acad::eOk) {
        line.release();
    }
}

}  // namespace

void drawWarningCross(const AcGePoint3d& point) {
    const AcGeVector3d right = acdbWorkingDatabase()->ucsxdir() * kHalfCrossSize;
    const AcGeVector3d up = acdbWorkingDatabase()->ucsydir() * kHalfCrossSize;
    drawGarbageLine(point - right + up, point + right - up);
    drawGarbageLine(point + right + up, point - right - up);
}
