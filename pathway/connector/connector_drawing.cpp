// The pictures of a fitting, which the shape library draws from its ports, and the levels that
// follow from them.

#include <algorithm>

#include "drawing/coordinates/view_transformation.h"
#include "gs/output/model_helpers.h"
#include "parts/part_dwp.h"
#include "parts/part_line_styles.h"
#include "parts/symbol_settings.h"
#include "pathway/base/serie_parts.h"
#include "pathway/connector/connector.h"
#include "pathway/segment/segment.h"
#include "platform/host/database/open_object.h"
#include "platform/host/geometry/angle.h"
#include "platform/host/geometry/plane.h"
#include "platform/libraries/a2d/part_drawing.h"
#include "platform/libraries/qgeom/directions.h"
#include "platform/libraries/util/classify.h"

namespace {

/// One looks along a run that is turned no more from the line of sight.
constexpr double kEndOn = AcGe::toRadians(2);

/// The values of `FittingGeometryRecord::continuousSide`.
constexpr int kBothSidesAlike = 0;
// The first side is the run at connection 0 and the second the run at connection 1, as
// `continuousSideOf` picks them.
constexpr int kFirstSideOnly = 1;
constexpr int kSecondSideOnly = 2;

// An id that does not open as a pathway object counts as no sprinkler.
bool isSprinkler(AcDbObjectId id) {
    const AcDbObjectPointer<ZIRNPathwayObject> part(id);
    return part && part->entityKind() == EntityKind::kDevice &&
           part->partType() == PartType::kSprinkler;
}

// One matching run is enough. Connections that do not open as runs are passed over.
bool looksAlongRunToSprinkler(const ZIRNPathwayConnector& fitting, const AcGeVector3d& sight) {
    return std::ranges::any_of(fitting.connections(), [&](AcDbObjectId id) {
        const AcDbObjectPointer<ZIRNPathwaySegment> run(id);
        // The comparison serves as the index of the run's far end: if connection 0 is this fitting
        // it is true, so connection 1 is read; otherwise connection 0 is.
        return run && gm_isParallel(sight, run->getXDirection(), kEndOn) &&
               isSprinkler(run->connections()[run->connections()[0] == fitting.objectId()]);
    });
}

// Expects connections 0 and 1 to be there. When either does not open as a run, or both are drawn
// the same way, no side is singled out.
int continuousSideOf(const ZIRNPathwayConnector& fitting) {
    const AcDbObjectPointer<ZIRNPathwaySegment> first(fitting.connections()[0]);
    const AcDbObjectPointer<ZIRNPathwaySegment> second(fitting.connections()[1]);
    if (!first || !second || first->isDrawnContinuous() == second->isDrawnContinuous()) {
        return kBothSidesAlike;
    }
    return first->isDrawnContinuous() ? kFirstSideOnly : kSecondSideOnly;
}

/// Ducts are drawn by the way their air goes, which the secondary type tells.
void takeFlowDirection(FittingGeometryRecord& fitting) {
    // Has to come after `fillFittingRecord`, which compares the unconverted system type with that
    // of sprinklers and fills in the secondary type read here.
    if (Classify::systypeIsDuctwork(fitting.systemType)) {
        fitting.systemType = za2_convert_to_incoming_outgoing(fitting.secondarySystemType);
    }
}

// Heights along the view's z axis, in view coordinates.
struct Levels {
    double top;
    double bottom;
};

Levels levelsOf(const ZIRNPathwayConnector& fitting, const IViewTransformationHelper& view) {
    AcGePoint3dArray corners;
    fitting.bodyExtentCorners(corners);
    // Both points start at the position and stay there when there is no body to measure, since
    // `corners` is then empty and the search leaves them as they are.
    AcGePoint3d highest = fitting.position();
    AcGePoint3d lowest = highest;
    // The plane only ranks the corners, so it may pass through any point; the levels themselves
    // come from `pointToView`. As the corners are those of a box along the world's axes, a tilted
    // view can give levels a little outside the body itself.
    extremePointsAlongPlane(corners, AcGePlane(AcGePoint3d::kOrigin, view.zAxis()), highest,
                            lowest);
    return {view.pointToView(highest).z, view.pointToView(lowest).z};
}

}  // namespace

// Styles.

bool ZIRNPathwayConnector::isDrawnContinuous() const {
    return variables().get(Var::kDrawnContinuous) != 0;
}

void ZIRNPathwayConnector::getDisplayTraits(za2optionstype& display, int displayKind,
                                            PartLineStyles* styles) const {
    // The base class goes first, so that the outline below copies the system linetype as it has
    // been left there. A fitting with fewer than two connections thus gets the same linetype in
    // both places.
    ZIRNPathwayObject::getDisplayTraits(display, displayKind, styles);
    if (styles && connectionCount() < 2) {
        styles->linetypes[PartLineStyles::kOutline] = styles->linetypes[PartLineStyles::kSystem];
    }
}

void ZIRNPathwayConnector::getDrawLinetype(PartLineStyles& styles) const {
    applyContinuousFlag(*this, styles);
}

// The record for the shape library.

void ZIRNPathwayConnector::fillFittingRecord(FittingGeometryRecord& fitting, const dwptype* record,
                                             const AcGeVector3d* viewDirection) const {
    // The early return for a fitting without ports relies on this: whatever is not set before it
    // keeps its cleared value.
    fitting.clear();
    fitting.typeCode = partType();
    // The subtype of the caller's record goes before that of the fitting itself.
    fitting.subtype = record ? record->subtype : subtype_;
    fitting.systemType = static_cast<std::int16_t>(baseSystemType());
    fitting.secondarySystemType = static_cast<std::int16_t>(secondarySystemType());
    fitting.size = drawnSize(size_, baseSystemType());
    fitting.serieKey = serieKey();
    fitting.serieSet = fitting.serieKey.isInsulated();
    fitting.position = position();
    fitting.direction = direction();
    if (ports_.empty()) {
        return;
    }

    // The test looks at the fitting's own subtype, while the step is added to the one in the
    // record, which may have come from `record`.
    if (ports_.size() > 2 && Classify::fittingIsCollar(subtype_) && fourthByte() != 0) {
        fitting.subtype += kOtherCollarForm;
    }
    // Without a view direction this is always false, so only `buildBodyModel`, which passes one,
    // can get an end view.
    fitting.endView = viewDirection && fitting.systemType == SystemType::kSprinkler &&
                      ports_.size() >= 2 && looksAlongRunToSprinkler(*this, *viewDirection);
    fitting.continuous = ports_.size() == 2 && isDrawnContinuous();
    // `continuousSideOf` reads two connections, hence it is asked only when the fitting has two
    // ports and is itself drawn continuous.
    fitting.continuousSide = fitting.continuous ? continuousSideOf(*this) : kBothSidesAlike;
    fillFittingPorts(fitting);
}

void ZIRNPathwayConnector::fillFittingPorts(FittingGeometryRecord& fitting) const {
    // Ports of an old drawing are converted into a copy here, so drawing leaves the fitting itself
    // unchanged.
    const auto [ports, reductions] = presentPorts();
    // The record has room for `kMaxRecordPorts` ports and as many reductions; what goes beyond
    // that is not drawn.
    fitting.portCount = std::min<int>(std::ssize(ports), kMaxRecordPorts);
    for (int index = 0; index < fitting.portCount; ++index) {
        fitting.ports[index] = ports[index].toEntry();
        fitting.ports[index].size = drawnSize(ports[index].size, baseSystemType());
        const AcGeVector3d normal = ports[index].normal();
        for (int axis = 0; axis < 3; ++axis) {
            // The normals lie one after another, three numbers each: port 2 has its x, y and z at
            // 6, 7 and 8.
            fitting.referenceVectors.set(3 * index + axis, normal[axis]);
        }
    }
    fitting.reductionCount = std::min<int>(std::ssize(reductions), kMaxRecordPorts);
    std::copy_n(reductions.begin(), int{fitting.reductionCount}, fitting.reductions);
}

// Pictures.

void ZIRNPathwayConnector::buildBodyModel(gm_model& model, const ModelView& view,
                                          const za2optionstype& options) const {
    PartDwp record(*this, RecordMode::kGeometry);
    getGeometryModel(record.model);
    FittingGeometryRecord fitting;
    fillFittingRecord(fitting, &record, &view.direction);
    // Enlarges the size that `fillFittingRecord` has just set, so it cannot come before that call.
    // The ports keep their sizes.
    fitting.size = enlargedSize(fitting.size, options.bodyEnlargement, fitting.serieKey.thickness);
    fitting.typeLocked = isTypeLocked();
    takeFlowDirection(fitting);
    za2_drawFitting(model, view, fitting, options, record);
}

void ZIRNPathwayConnector::buildViewModel(gm_model& model, const ModelView& view,
                                          const za2optionstype& options) const {
    const PartDwp record(*this, RecordMode::kGeometry);
    FittingGeometryRecord fitting;
    // No view direction is passed, so the cover is never made for an end view. The system type
    // also stays as it is, without the flow direction that the other two pictures take.
    fillFittingRecord(fitting, &record, nullptr);
    // The library itself makes a single line cover no more than its width.
    za2_coverFitting(model, view, fitting, options, record);
}

void ZIRNPathwayConnector::drawSymbol(gm_model& model, const AcGeVector3d& viewDirection,
                                      int presentation, const SymbolSettings& settings) const {
    const PartDwp record(*this, RecordMode::kGeometry);
    FittingGeometryRecord fitting;
    fillFittingRecord(fitting, &record, nullptr);
    fitting.symbolSetting = static_cast<std::int32_t>(settings.choice2);
    takeFlowDirection(fitting);

    za2optionstype display = symbolDisplay(presentation, settings);
    // Ducts lose the centre lines of pipes, and everything else loses those of ducts. This asks
    // for the base system type because `takeFlowDirection` may have replaced the one in the
    // record.
    display.centreLines &= Classify::systypeIsDuctwork(baseSystemType())
                               ? ~CentreLines::kPipes
                               : ~(CentreLines::kRoundDucts | CentreLines::kRectangularDucts);
    if (isDrawnContinuous()) {
        // After both steps a continuous duct can keep only the centre lines for rectangular ducts,
        // and a continuous pipe none of these three kinds.
        display.centreLines &= ~(CentreLines::kRoundDucts | CentreLines::kPipes);
    }
    ModelView view;
    setViewDirection(view, viewDirection);
    za2_drawFitting(model, view, fitting, display, record);
}

// Levels.

bool ZIRNPathwayConnector::bodyExtents(AcGePoint3d& minimum, AcGePoint3d& maximum) const {
    za2optionstype display;
    // The traits are fetched first, as the lines below overrule some of them: a level is measured
    // on the solid body with its insulation, however the fitting is shown.
    getDisplayTraits(display, Presentation::kDoubleLine);
    display.options |= DisplayOption::kMeasuringLevels;
    display.presentation = display.ductPresentation = display.pipePresentation =
        Presentation::kSolid;
    display.ductInsulation = display.pipeInsulation = InsulationMode::kWithPart;

    ModelView view;
    setCurrentViewDirection(view);
    GeometryModel body;
    buildBodyModel(body, view, display);
    // The extents are taken from the tessellated body, so this step precedes them.
    gm_tessellate(body);
    const std::optional<AcDbExtents> extents = gm_extents(body);
    // A body without extents leaves `minimum` and `maximum` as the caller had them and gives
    // false.
    if (extents) {
        minimum = extents->minPoint();
        maximum = extents->maxPoint();
    }
    return extents.has_value();
}

// Appends eight corners to whatever the array already holds, or none when there are no extents.
bool ZIRNPathwayConnector::bodyExtentCorners(AcGePoint3dArray& corners) const {
    AcGePoint3d low;
    AcGePoint3d high;
    if (!bodyExtents(low, high)) {
        return false;
    }
    // For a box from (0, 0, 0) to (2, 1, 3) the first pair is (0, 0, 0) and (2, 0, 0), and the
    // last pair is (0, 1, 3) and (2, 1, 3).
    for (const double z : {low.z, high.z}) {
        for (const double y : {low.y, high.y}) {
            corners.append({low.x, y, z});
            corners.append({high.x, y, z});
        }
    }
    return true;
}

// The point is ignored: a fitting has one top level for its whole body. Each call builds and
// measures the body anew, and so does `getBottomLevel`.
double ZIRNPathwayConnector::getTopLevel(const AcGePoint3d& /*point*/,
                                         const IViewTransformationHelper& view) const {
    return levelsOf(*this, view).top;
}

double ZIRNPathwayConnector::getBottomLevel(const AcGePoint3d& /*point*/,
                                            const IViewTransformationHelper& view) const {
    return levelsOf(*this, view).bottom;
}

// With no points, `highest` and `lowest` keep the caller's values, which `levelsOf` relies on.
// Height is measured along the plane's normal, so turning the normal round swaps the two.
void extremePointsAlongPlane(const AcGePoint3dArray& points, const AcGePlane& plane,
                             AcGePoint3d& highest, AcGePoint3d& lowest) {
    if (points.isEmpty()) {
        return;
    }
    const auto height = [&](const AcGePoint3d& point) { return plane.signedDistanceTo(point); };
    highest = *std::ranges::max_element(points, {}, height);
    lowest = *std::ranges::min_element(points, {}, height);
}
