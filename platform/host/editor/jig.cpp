/*
 * Runs a drag: the sampler of the jig is called over and over, asks for points through
 * acquirePoint, and the picture of the entity follows. The member input_ links the two sides:
 * acquire records whether a point came from the cursor or was entered, and the loop decides by it
 * whether to go on.
 */
#include "platform/host/editor/jig.h"

#include "platform/host/barrier.h"
#include "platform/host/database/database.h"
#include "platform/host/editor/command_stack.h"
#include "platform/host/editor/coordinates.h"
#include "platform/host/editor/documents.h"
#include "platform/host/editor/internal/question.h"
#include "platform/host/editor/prompts.h"
#include "platform/host/editor/viewports.h"
#include "platform/host/graphics/pipeline.h"

AcEdJig::DragStatus AcEdJig::drag() {
    // Stays kCancel if there is no document or the jig's code fails behind the barrier.
    DragStatus status = kCancel;
    if (curDoc() &&
        !behindBarrier(Callee::of(*this), "drag", [&] { status = sampleUntilDone(); })) {
        acedFailCommand({});
    }
    // Keywords hold for one drag only, however it ended.
    keywords_.clear();
    return status;
}

AcEdJig::DragStatus AcEdJig::sampleUntilDone() {
    while (true) {
        // Reset each round, so that a sampler that gets no point ends the drag instead of running
        // on an old one.
        input_ = Input::kNoPoint;
        const DragStatus status = sampler();
        if (input_ == Input::kNoPoint || (status != kNormal && status != kNoChange)) {
            return status;
        }
        // An entered point ends the drag and updates the entity even if the sampler reported no
        // change.
        if (input_ == Input::kEnteredPoint) {
            follow();
            return kNormal;
        }
        if (status == kNormal) {
            follow();
        }
    }
}

void AcEdJig::follow() {
    // If the update reports no change, the last picture stays.
    if (update()) {
        AcDbEntity* dragged = entity();
        picture_ =
            dragged ? recordEntity(*dragged, graphicsViewOf(currentViewport()), {.dragging = true})
                    : DrawList();
    }
}

AcEdJig::DragStatus AcEdJig::acquirePoint(AcGePoint3d& point) {
    return acquire(point, std::nullopt);
}

AcEdJig::DragStatus AcEdJig::acquirePoint(AcGePoint3d& point, const AcGePoint3d& base) {
    AcGePoint3d userBase = base;
    acedTrans(base, CoordinateSystem::kWorld, CoordinateSystem::kUser, userBase);
    return acquire(point, userBase);
}

AcEdJig::DragStatus AcEdJig::acquire(AcGePoint3d& point, const std::optional<AcGePoint3d>& base) {
    const Reply reply = ask({.kind = Question::Kind::kPoint,
                             .prompt = prompt_,
                             .flags = controls_ & kNullResponseAccepted ? 0 : RSG_NONULL,
                             .keywords = keywords_,
                             .base = base,
                             .followsCursor = true});
    if (reply.code == RTKWORD) {
        // The place of a keyword doubles as its status value, up to kKW30.
        return reply.keywordPlace <= kKW30 ? static_cast<DragStatus>(reply.keywordPlace) : kOther;
    }
    if (reply.code != RTNORM) {
        return reply.code == RTNONE ? kNull : kCancel;
    }
    point = std::get<AcGePoint3d>(reply.value);
    // The height is replaced while the point is still in user coordinates, so it must come before
    // the conversion to world.
    if (!(controls_ & kAccept3dCoordinates) && curDoc()) {
        point.z = curDoc()->database()->elevation();
    }
    acedTrans(point, CoordinateSystem::kUser, CoordinateSystem::kWorld, point);
    input_ = reply.isCursorMove ? Input::kCursorMove : Input::kEnteredPoint;
    return kNormal;
}
