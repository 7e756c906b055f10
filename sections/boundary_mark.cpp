/*
 * Lets the user pick a line in the plan and hands it, with a direction, to a target. The loop in
 * run collects points one by one and shows each side as a temporary line. It ends at the first
 * answer that is no point, and unless that was a cancel the direction is settled next. The
 * temporary lines are gone before the target hears of the result. A derived tool changes only how
 * the direction comes about, and reads the picked points for that.
 */
#include "sections/boundary_mark.h"

#include <algorithm>
#include <array>

#include "drawing/appending.h"
#include "drawing/styles/extra_helper.h"
#include "drawing/text/messages.h"
#include "editing/pick/copy_jig.h"
#include "platform/host/database/entities/line.h"

namespace {

/// For the first point, the second, and those after which the line may end.
constexpr std::array kPointPrompts{13770, 13771, 13772};
constexpr int kDirectionPrompt = 13774;

/// With a rubber band from the last of the points. A keyword takes the place of the cursor.
DragResult dragFrom(const AcGePoint3dArray& points, ZIRNAbstractJig& jig, int promptTextId,
                    AcGePoint3d& point) {
    printText("\n");
    jig.setPromptsFromText(promptTextId);
    jig.hideDragEntity();
    if (!points.isEmpty()) {
        jig.setBasePoint(points.last());
    }
    int keyword = ZIRNAbstractJig::kNoKeyword;
    const DragResult result = jig.dragPoint(point, keyword);
    // Callers then have to tell only a point from everything else. The jig has filled in the point
    // for a keyword as well.
    return result == DragResult::kKeyword ? DragResult::kPoint : result;
}

}  // namespace

bool ZirnBoundaryMark::run(IBoundaryDraw& target) {
    while (pickPoint()) {
        drawNewSegment();
    }
    AcGeVector3d direction;
    // Enter and a cancel both end the loop above, and only the flag tells them apart. After Enter
    // the direction is still wanted, after a cancel nothing more is asked.
    const bool isComplete = !cancelled_ && askDirection(direction);
    eraseTemporaryLines();
    return isComplete && target.boundary(points_, direction);
}

bool ZirnBoundaryMark::pickPoint() {
    ZIRNNullJig jig;
    AcGePoint3d point;
    const DragResult result = dragFrom(
        points_, jig, kPointPrompts[std::min(points_.size(), kPointPrompts.size() - 1)], point);
    cancelled_ = result == DragResult::kCancelled;
    if (result == DragResult::kPoint) {
        points_.append(point);
    }
    return result == DragResult::kPoint;
}

bool ZirnBoundaryMark::askDirection(AcGeVector3d& direction) {
    if (points_.isEmpty()) {
        return false;
    }
    ZIRNCopyJig jig;
    AcGePoint3d point;
    // Unlike in pickPoint, Enter counts as a cancel here, since a line without a direction is of
    // no use.
    cancelled_ = dragFrom(points_, jig, kDirectionPrompt, point) != DragResult::kPoint;
    // Counts from the last point, where the rubber band starts, and keeps the picked length: it is
    // not a unit vector.
    direction = point - points_.last();
    return !cancelled_;
}

void ZirnBoundaryMark::drawNewSegment() {
    if (points_.length() < 2) {
        return;
    }
    auto line = acdbNewObject<AcDbLine>(points_[points_.length() - 2], points_.last());
    if (AcDbObjectId id; appendToModelSpace(id, line.get()) == Acad::eOk) {
        // Noted only when the append has succeeded, so that the list holds nothing but lines which
        // are in the drawing.
        temporaryLineIds_.append(id);
        ExtraHelper(style_, /*useContinuous=*/false, /*requireProject=*/true)
            .applyStyle(line.release());
    }
}

void ZirnBoundaryMark::eraseTemporaryLines() {
    for (const AcDbObjectId id : temporaryLineIds_) {
        // Without a project they have stayed on the current layer, which may be locked.
        if (const AcDbObjectPointer<AcDbEntity> line{id, AcDb::kForWrite, /*openErased=*/false,
                                                     /*openOnLockedLayer=*/true}) {
            line->erase();
        }
    }
    // The destructor erases once more, and must find nothing left after a completed run.
    temporaryLineIds_.clear();
}

bool DetailBoundaryMark::askDirection(AcGeVector3d& direction) {
    if (points().length() < 2) {
        return false;
    }
    // For a first side from (0,0) to (10,0) this is (-10,0,0) x (0,0,1) = (0,10,0), which is to
    // the left when one walks along the side. The length is that of the side. Swapping the two
    // points would turn it to the right.
    direction = (points()[0] - points()[1]).crossProduct(AcGeVector3d::kZAxis);
    return true;
}
