/*
 * Offers the commands that draw walls, slabs, columns and spaces and cut openings into walls. Each
 * drawing command asks for its points and sizes, stops silently when a question is cancelled,
 * builds the element in a frame from `standingAt`, and leaves the check and the entry into the
 * drawing to `append`. The opening is different: it changes a wall that is already there.
 */
#include "platform/architecture/commands.h"

#include <string>
#include <string_view>
#include <utility>

#include "platform/architecture/prisms.h"
#include "platform/architecture/wall.h"
#include "platform/host/commands/user_plane.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/open_object.h"
#include "platform/host/editor/command_stack.h"
#include "platform/host/editor/prompts.h"
#include "platform/host/editor/selection.h"
#include "platform/host/editor/viewports.h"

namespace {

constexpr std::string_view kCommandGroup = kAecApplicationName;

// The questions are false after a cancel. Points are in user coordinates.

bool askPoint(std::string_view prompt, AcGePoint3d& point, const AcGePoint3d* base = nullptr) {
    // Holds for the next prompt only, so each question has to set it again.
    acedInitGet(RSG_NONULL);
    return acedGetPoint(base, prompt, point) == RTNORM;
}

bool askSize(std::string_view prompt, double& size) {
    acedInitGet(RSG_NONULL | RSG_NOZERO | RSG_NONEG);
    return acedGetReal(prompt, size) == RTNORM;
}

// Zero is allowed, unlike in `askSize`: an opening may begin right at the start of the wall or
// have no sill.
bool askDistance(std::string_view prompt, double& distance) {
    acedInitGet(RSG_NONULL | RSG_NONEG);
    return acedGetReal(prompt, distance) == RTNORM;
}

/// Corners until Enter. The outline counts from the first.
bool askOutline(AcGePoint3d& first, AecOutline& outline) {
    if (!askPoint("\nFirst corner: ", first)) {
        return false;
    }
    int answer = RTNORM;
    // Each round stores the corner relative to the first, then asks for the next. With corners at
    // (10, 5) and (14, 5) the outline has (0, 0) and (4, 0).
    for (AcGePoint3d corner = first; answer == RTNORM;) {
        outline.corners.emplace_back(corner.x - first.x, corner.y - first.y);
        // A copy, since the prompt writes its answer to `corner` while it still needs the base
        // point.
        const AcGePoint3d last = corner;
        // No `acedInitGet` comes before this, so Enter is accepted and answers `RTNONE`, which
        // ends the loop.
        answer = acedGetPoint(&last, "\nNext corner or Enter: ", corner);
    }
    // Drops a last corner picked on the first again, as the outline closes by itself. After an
    // immediate Enter the only corner equals itself and goes too, which leaves the outline empty.
    if (outline.corners.back() == outline.corners.front()) {
        outline.corners.pop_back();
    }
    return answer == RTNONE;
}

// Builds a right-handed frame with z up: for x along (1, 0, 0), y is (0, 1, 0). `userPlane()` then
// takes it out of the user coordinates in which the points were asked. `xAxis` must be a level
// unit vector.
AcGeMatrix3d standingAt(const AcGePoint3d& origin,
                        const AcGeVector3d& xAxis = AcGeVector3d::kXAxis) {
    const AcGeVector3d& up = AcGeVector3d::kZAxis;
    return userPlane() * AcGeMatrix3d::coordSystem(origin, xAxis, up.crossProduct(xAxis), up);
}

template <class Element>
void append(const AcDbObjectPointer<Element>& element, std::string_view whenUnsound) {
    // Tested before the space is opened for writing, so a refused element leaves the drawing
    // untouched.
    if (!element->isSound()) {
        acedFailCommand(whenUnsound);
        return;
    }
    element->setDatabaseDefaults();
    const AcDbObjectPointer<AcDbBlockTableRecord> space(currentSpaceId(), AcDb::kForWrite);
    if (!space || space->appendAcDbEntity(element.get()) != Acad::eOk) {
        acedFailCommand("The drawing cannot be changed.");
    }
}

constexpr std::string_view kBadOutline = "The outline must enclose an area and not cross itself.";

void drawWall() {
    AcGePoint3d start;
    AcGePoint3d end;
    double thickness = 0;
    double height = 0;
    if (askPoint("\nStart: ", start) && askPoint("\nEnd: ", end, &start) &&
        askSize("\nThickness: ", thickness) && askSize("\nHeight: ", height)) {
        // Drops any difference in height, so the wall stands level: from (0, 0, 0) to (3, 4, 2)
        // its length is 5.
        const AcGeVector3d along = (end - start).orthoProject(AcGeVector3d::kZAxis);
        append(acdbNewObject<AecWall>(standingAt(start, along.normal()), along.length(), thickness,
                                      height),
               "The wall has no length.");
    }
}

void cutOpening() {
    AcDbObjectIdArray selected;
    if (acedSSGet(SelectionPrompt{"Select a wall: "}, selected) != RTNORM) {
        return;
    }
    // Opens the wall just for this test and closes it again, so that it is not held open during
    // the questions.
    if (selected.length() != 1 || !AcDbObjectPointer<AecWall>(selected.first())) {
        acedFailCommand("One wall is needed.");
        return;
    }
    AecOpening opening;
    if (!askDistance("\nDistance from its start: ", opening.distance) ||
        !askSize("\nWidth: ", opening.width) || !askDistance("\nSill: ", opening.sill) ||
        !askSize("\nHeight: ", opening.height)) {
        return;
    }
    // Opened anew for writing only once all the answers are there; this can fail although the
    // first opening worked.
    const AcDbObjectPointer<AecWall> wall(selected.first(), AcDb::kForWrite);
    if (!wall) {
        acedFailCommand(std::string("Cannot change the wall: ") +
                        acadErrorStatusText(wall.openStatus()) + '.');
    } else if (wall->addOpening(opening) != Acad::eOk) {
        acedFailCommand("The opening must lie in the wall and meet no other.");
    }
}

void drawSlab() {
    AcGePoint3d first;
    AecOutline outline;
    double thickness = 0;
    if (askOutline(first, outline) && askSize("\nThickness: ", thickness)) {
        append(acdbNewObject<AecSlab>(standingAt(first), std::move(outline), thickness),
               kBadOutline);
    }
}

void drawColumn() {
    AcGePoint3d centre;
    double width = 0;
    double depth = 0;
    double height = 0;
    if (askPoint("\nCentre of the base: ", centre) && askSize("\nWidth: ", width) &&
        askSize("\nDepth: ", depth) && askSize("\nHeight: ", height)) {
        append(acdbNewObject<AecColumn>(standingAt(centre), width, depth, height),
               "The column has no size.");
    }
}

void drawSpace() {
    AcGePoint3d first;
    AecOutline outline;
    if (askOutline(first, outline)) {
        append(acdbNewObject<AecSpace>(standingAt(first), std::move(outline)), kBadOutline);
    }
}

}  // namespace

void addArchitectureCommands() {
    constexpr std::pair<std::string_view, AcRxFunctionPtr> kCommands[] = {
        {"AECCOLUMN", drawColumn}, {"AECOPENING", cutOpening}, {"AECSLAB", drawSlab},
        {"AECSPACE", drawSpace},   {"AECWALL", drawWall},
    };
    // The same name serves as the global and the local one.
    for (const auto& [name, function] : kCommands) {
        acedRegCmds()->addCommand(kCommandGroup, name, name, ACRX_CMD_MODAL, function);
    }
}

void removeArchitectureCommands() {
    acedRegCmds()->removeGroup(kCommandGroup);
}
