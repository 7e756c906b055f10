/*
 * Converts between world and view coordinates and chooses side directions for runs, through one
 * current helper that is owned here. The working helper takes its matrix once, when constructed,
 * and inverts it for the other way; the plan-view one leaves values alone. The current helper is
 * made on first demand and stays until another is installed.
 */
#include "drawing/coordinates/view_transformation.h"

#include <algorithm>
#include <cmath>

#include "drawing/coordinates/geometry.h"
#include "platform/host/editor/coordinates.h"
#include "platform/records/part_record.h"
#include "store/unload_step.h"

namespace {

constexpr AcGeTol kPlanTolerance(AcGeTol::kDefault, 0.0001);
constexpr AcGeTol kAlongViewTolerance(AcGeTol::kDefault, 0.01);

// Components of unit vectors.
constexpr double kNoticeable = 0.1;
constexpr double kSteep = 0.9;

std::unique_ptr<IViewTransformationHelper> currentHelper;

}  // namespace

ViewTransformationHelper::ViewTransformationHelper() {
    acdbUcsMatrix(fromView_);
    toView_ = fromView_.inverse();
}

bool ViewTransformationHelper::isPlanView() const {
    // Codirectional, not merely parallel: from below, the view's Z is opposite and this is no plan
    // view. A turn around Z makes no difference.
    return zAxis().isCodirectionalTo(AcGeVector3d::kZAxis, kPlanTolerance);
}

AcGeVector3d& ViewTransformationHelper::vectorToView(AcGeVector3d& vector) const {
    return vector.transformBy(toView_);
}

AcGePoint3d& ViewTransformationHelper::pointToView(AcGePoint3d& point) const {
    return point.transformBy(toView_);
}

AcGeVector3d& ViewTransformationHelper::vectorFromView(AcGeVector3d& vector) const {
    return vector.transformBy(fromView_);
}

AcGePoint3d& ViewTransformationHelper::pointFromView(AcGePoint3d& point) const {
    return point.transformBy(fromView_);
}

void ViewTransformationHelper::toViewPartRecord(dwptype& part) const {
    part.position = toView_ * part.position.get();
    part.direction = toView_ * part.direction.get();
    part.xDirection = toView_ * part.xDirection.get();
    // The larger of the two counts is taken, capped so that the index stays inside the record's
    // ports. With both at 0 the loop does nothing.
    const int ports = std::min(std::max(+part.connectionCount, +part.portCount), kMaxRecordPorts);
    for (int index = 0; index < ports; ++index) {
        PortEntry& port = part.ports[index];
        port.offset = toView_ * port.offset.get();
        port.direction = toView_ * port.direction.get();
    }
}

void ViewTransformationHelper::sideDirection(std::span<const LineElement> elements, double angle,
                                             AcGeVector3d& direction, bool& alongView) const {
    const LineElement& run = elements.front();
    const AcGeVector3d along = (run.second - run.first).normal();
    alongView = along.isParallelTo(zAxis(), kAlongViewTolerance);
    // Such a riser takes its side from the element after it, and the angle goes unused. In plan,
    // or with nothing after it, the angle decides.
    if (!isPlanView() && elements.size() > 1 && std::abs(along.z) >= kVerticalCosine) {
        direction = sideOfRiser(run, elements[1]);
    } else {
        perpendicularAtAngle(run.first, run.second, angle, direction);
    }
}

/// Level and towards the next element, unless that continues the riser.
AcGeVector3d ViewTransformationHelper::sideOfRiser(const LineElement& riser,
                                                   const LineElement& next) const {
    AcGeVector3d side = (next.first - riser.first).normal();
    // A riser from (0, 0, 0) to (0, 0, 3) whose next element starts at (2, 0, 3) gives about
    // (0.55, 0, 0.83), which is flattened to (1, 0, 0).
    if (std::abs(side.z) > kNoticeable &&
        std::max(std::abs(side.x), std::abs(side.y)) > kNoticeable) {
        side.z = 0;
        side.normalize();
    }
    if (std::abs(side.z) < kSteep) {
        return side;
    }
    // The next element starts nearly straight above or below, so it shows no level direction.
    // Without a normal, a view X of (1, 0, 0) and a rising riser give (0, 1, 0).
    const AcGeVector3d across = riser.normal ? side.crossProduct(*riser.normal) : xAxis();
    return across.crossProduct(riser.first - riser.second).normal();
}

void ViewTransformationHelperDummy::sideDirection(std::span<const LineElement> elements,
                                                  double angle, AcGeVector3d& direction,
                                                  bool& alongView) const {
    perpendicularAtAngle(elements.front().first, elements.front().second, angle, direction);
    alongView = false;
}

IViewTransformationHelper& currentViewTransformation() {
    if (!currentHelper) {
        currentHelper = std::make_unique<ViewTransformationHelper>();
    }
    return *currentHelper;
}

IViewTransformationHelper* findViewTransformation() {
    return currentHelper.get();
}

void installViewTransformation(std::unique_ptr<IViewTransformationHelper> helper) {
    // This destroys the previous helper, so references and pointers to it must not be used
    // afterwards.
    currentHelper = std::move(helper);
}

const UnloadStep dropAtUnload([] { installViewTransformation(nullptr); });
