// In which views and in which plane a dimension line is drawn.

#include "annotations/annotation_helpers.h"
#include "annotations/dim_line/dim_line.h"
#include "annotations/dim_line/dim_line_draw.h"
#include "drawing/coordinates/user_coordinates.h"
#include "drawing/styles/draw_traits_table.h"
#include "platform/host/geometry/angle.h"
#include "platform/records/line_kinds.h"
#include "project/project.h"
#include "project/viewports/viewport_options.h"

namespace {

/// The values of `ViewportOptions::textViews`.
constexpr int kInAllViews = 0;
constexpr int kInOwnViewOnly = 1;

/// From the eye to the target, in user coordinates, by the bits of `ViewportOptions::textViewMask`.
constexpr AcGeVector3d kStandardViews[] = {
    {0, 0, -1}, {0, 0, 1},  {1, 0, 0},   {-1, 0, 0},   {0, 1, 0},
    {0, -1, 0}, {1, 1, -1}, {-1, 1, -1}, {-1, -1, -1}, {1, -1, -1},
};

// Unit axes pass this limit, while an axis that is zero or nearly so does not.
constexpr double kShortestFrameAxis = 0.1;
// About 0.00175 radians, small enough to stand for its own tangent, so the ratio of two leg
// components is compared with it directly.
constexpr double kOnAxisTolerance = AcGe::toRadians(0.1);

DrawingPreferences drawingPreferences() {
    DrawingPreferences preferences;
    copyDrawingPreferences(preferences);
    return preferences;
}

// Keeps a zero or stunted axis out of the cross product in `readingPlane`, which would get no
// direction from it.
AcGeVector3d axisOr(const AcGeVector3d& axis, const AcGeVector3d& substitute) {
    return axis.length() < kShortestFrameAxis ? substitute : axis;
}

/// A leg that runs along one of the axes must not change sides with the rounding.
void chooseSideOfBlock(ZIRNDimLineDraw& draw) {
    // Relies on `leaderPoints` holding at least two points, so `buildLeaderPoints` has to run
    // first.
    const AcGeVector3d lastLeg = draw.leaderPoints.back() - *(draw.leaderPoints.end() - 2);
    const AcGeVector2d leg(lastLeg.dotProduct(draw.lineX), lastLeg.dotProduct(draw.lineY));
    // The leg has no extent in the text plane, because its ends coincide or it runs along the text
    // normal. The block then stays right of the position and above it.
    if (leg.isZeroLength()) {
        return;
    }
    // Near an axis the small component is only rounding, so the large one decides both sides. With
    // a leg of (-0.001, 10), 0.001 is less than 10 * 0.00175, so it is upright and the block lies
    // right and above; (-0.001, -10) gives left and below. Level legs give below when they run
    // right, above when they run left.
    const bool isUpright = std::abs(leg.x) < std::abs(leg.y) * kOnAxisTolerance;
    const bool isLevel = std::abs(leg.y) < std::abs(leg.x) * kOnAxisTolerance;
    draw.blockLiesLeft = isUpright ? leg.y < 0 : leg.x < 0;
    draw.blockLiesBelow = isLevel ? leg.x > 0 : leg.y < 0;
}

}  // namespace

void ZIRNDimLine::fillDrawTraits(DrawTraitsTable& table) {
    assertReadEnabled();
    const ShownStyle shown(*this);
    const AcDbObjectId linetype = shown.linetype();
    // A line without a layer is given the default colour instead of its own colour index.
    const int ownColor = layerId().isNull() ? kDefaultColor : colorIndex();

    table.setEntry(LineKind::kEntity, {}, linetype, shown.colour(textColor_), textLineWeight_);
    table.setEntry(LineKind::kOutline, lineLayer_, linetype, shown.colour(ownColor), lineWeight());
    table.setEntry(LineKind::kDetail, ruleLayer_, linetype, shown.colour(ruleColor_),
                   ruleLineWeight_);
}

bool ZIRNDimLine::worldDraw(AcGiWorldDraw& draw) {
    assertReadEnabled();
    if (skipsProxyGraphics(*this, draw)) {
        return true;
    }
    // Proxy graphics skip the base class and are drawn at once. For other kinds of regeneration,
    // except exploding, the answer false makes the host call `viewportDraw` for each viewport.
    if (draw.regenType() != RegenType::kProxyGraphics) {
        AcDbEntity::worldDraw(draw);
        if (draw.regenAbort()) {
            return true;
        }
        if (draw.regenType() != RegenType::kExplode) {
            return false;
        }
    }
    // There is no viewport here and so no view direction. `kViewPlane` must not be chosen, and the
    // empty vectors passed below are not used by the other two orientations.
    const DimOrientation orientation =
        isAutomaticDimension() ? DimOrientation::kOwn : DimOrientation::kStoredFrame;
    drawDimension(&draw, nullptr, {}, orientation, {});
    return true;
}

void ZIRNDimLine::viewportDraw(AcGiViewportDraw& draw) {
    assertReadEnabled();
    AcDbEntity::viewportDraw(draw);
    // Tiles have no id. A viewport of the space that is not active has no options to go by.
    if (draw.regenAbort() || draw.isValidId() == isModelSpaceActive()) {
        return;
    }
    const AcGiViewport& viewport = draw.viewport();
    // Points from the eye to the target, the same sense as `kStandardViews` and the argument of
    // `matchesViewDirection`.
    const AcGeVector3d sight = (viewport.getCameraTarget() - viewport.getCameraLocation()).normal();
    if (const std::optional<DimOrientation> orientation = orientationIn(draw, sight)) {
        drawDimension(nullptr, &draw, sight, *orientation, screenUpVector(draw));
    }
}

// The order of the tests is the order of precedence: the mark of automatic dimensioning, then the
// preference for view-aligned texts, then the options of the viewport. `isShownInCurrentView`
// repeats these conditions and has to change with them.
std::optional<DimOrientation> ZIRNDimLine::orientationIn(AcGiViewportDraw& draw,
                                                         const AcGeVector3d& viewDirection) const {
    const ViewportOptions options = viewportOptionsOf(draw);
    if (isAutomaticDimension() && !options.noAutoOrientation) {
        return DimOrientation::kOwn;
    }
    const DrawingPreferences preferences = drawingPreferences();
    if (preferences.viewAlignedTexts) {
        return DimOrientation::kViewPlane;
    }
    if (options.textViews != kInAllViews && options.textViews != kInOwnViewOnly) {
        return DimOrientation::kOwn;
    }
    if (options.textViews == kInOwnViewOnly &&
        !matchesViewDirection(viewDirection, options.textViewMask,
                              AcGe::toRadians(preferences.viewTolerance))) {
        return std::nullopt;
    }
    // A number that is neither `kViewPlane` nor `kStoredFrame` ends in the last branch of
    // `chooseTextAxes` and acts as `kOwn`.
    return static_cast<DimOrientation>(options.textOrientation);
}

bool ZIRNDimLine::matchesViewDirection(const AcGeVector3d& viewDirection, unsigned standardViews,
                                       double tolerance) const {
    Frame frame;
    getAxes(frame.normal, frame.x, frame.y);
    const auto isAlongNormal = [&](const AcGeVector3d& direction) {
        // The first test uses the library's own tolerance, so an exact match still passes when
        // `tolerance` is 0, where the strict comparison would fail. A view from behind is 180
        // degrees away and does not match.
        return direction.isCodirectionalTo(frame.normal) ||
               direction.angleTo(frame.normal) < tolerance;
    };
    if (isAlongNormal(viewDirection)) {
        return true;
    }
    // The view direction plays no part in this loop: a line whose normal runs along a selected
    // standard view matches in every view. Bit n selects entry n, so a mask of 5 selects (0, 0,
    // -1) and (1, 0, 0). The entry is turned into world coordinates before it is compared, and
    // skipped if that fails.
    for (std::size_t bit = 0; bit < std::size(kStandardViews); ++bit) {
        AcGeVector3d view = kStandardViews[bit];
        if ((standardViews >> bit & 1) != 0 && ucsToWcsVector(view) && isAlongNormal(view)) {
            return true;
        }
    }
    return false;
}

bool ZIRNDimLine::isShownInCurrentView() const {
    if (visibility() != AcDb::kVisible) {
        return false;
    }
    const DrawingPreferences preferences = drawingPreferences();
    ViewportOptions options;
    getCurrentViewportOptions(options, true);
    // These are the cases in which `orientationIn` gives an orientation without looking at the
    // view direction.
    if (preferences.viewAlignedTexts || options.textViews != kInOwnViewOnly ||
        (isAutomaticDimension() && !options.noAutoOrientation)) {
        return true;
    }
    AcGeVector3d towardsViewer;
    // Negated because `matchesViewDirection` expects the direction away from the viewer. If the
    // current view gives no direction, the line counts as not shown.
    return currentViewDirection(towardsViewer, true) &&
           matchesViewDirection(-towardsViewer, options.textViewMask,
                                AcGe::toRadians(preferences.viewTolerance));
}

ZIRNDimLine::Frame ZIRNDimLine::readingPlane() const {
    Frame plane;
    getAxes(plane.normal, plane.x, plane.y);
    plane.x = axisOr(plane.x, AcGeVector3d::kXAxis);
    plane.y = axisOr(plane.y, AcGeVector3d::kYAxis);
    // Replaces the stored normal: X (1, 0, 0) and Y (0, 1, 0) give (0, 0, 1) even where (0, 0, -1)
    // was stored.
    plane.normal = plane.x.crossProduct(plane.y).normal();
    return plane;
}

void ZIRNDimLine::chooseTextAxes(ZIRNDimLineDraw& draw, const AcGeVector3d& viewDirection,
                                 DimOrientation orientation,
                                 const AcGeVector3d& upDirection) const {
    if (orientation == DimOrientation::kViewPlane) {
        // Sight times up gives the reader's right: (0, 0, -1) x (0, 1, 0) = (1, 0, 0).
        draw.lineX = viewDirection.crossProduct(upDirection);
        draw.lineY = upDirection;
        draw.textNormal = -viewDirection;
    } else if (orientation == DimOrientation::kStoredFrame) {
        const Frame plane = readingPlane();
        draw.lineX = plane.x;
        draw.lineY = plane.y;
        draw.textNormal = plane.normal;
    } else {
        draw.lineX = xDirection();
        draw.lineY = normal_.crossProduct(draw.lineX);
        draw.textNormal = normal_;
    }
}

void ZIRNDimLine::drawDimension(AcGiWorldDraw* worldDraw, AcGiViewportDraw* viewportDraw,
                                const AcGeVector3d& viewDirection, DimOrientation orientation,
                                const AcGeVector3d& upDirection) {
    assertReadEnabled();
    const ZIRNProject* project = ZIRNProject::ofDatabase();
    if (!project) {
        return;
    }
    // Geometry appears when this object goes out of scope, so the early return below still shows
    // the leader.
    ZIRNDimLineDraw draw(worldDraw, viewportDraw, *this);
    // The order matters: the side of the block is found from the last leader point and the text
    // axes, and both must exist before it.
    buildLeaderPoints(draw);
    chooseTextAxes(draw, viewDirection, orientation, upDirection);
    if (!hasFlag(DimLineFlag::kTextOnly)) {
        chooseSideOfBlock(draw);
        drawLeader(draw);
    }
    if (!layoutText(draw)) {
        return;
    }
    // The style has to be settled before measuring, and placing needs the measured sizes.
    draw.textStyle = textStyle_.isNull() ? project->record().textStyleId : textStyle_;
    measureTexts(draw);
    placeTexts(draw);
    drawTextFrame(draw);
    drawTexts(draw);
}
