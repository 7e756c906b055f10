/*
 * Makes a section mark from a dialog and from points picked in the drawing. The layer is checked
 * first, then askProperties and askPlace fill one MarkRequest, and the mark is built from it only
 * when both are done. The boundary tool hands its points and direction to a ZIRNSectionMarkDrawEx,
 * from which askPlace collects them. Levels are entered relative to the floor and become world
 * levels before the mark gets them.
 */
#include "sections/section_mark_creation.h"

#include <memory>

#include "annotations/section/section_mark.h"
#include "drawing/appending.h"
#include "drawing/coordinates/floor_frame.h"
#include "drawing/coordinates/user_coordinates.h"
#include "drawing/styles/extra_helper.h"
#include "drawing/styles/symbol_tables.h"
#include "drawing/styles/text_style_handler.h"
#include "drawing/text/messages.h"
#include "drawing/text/text_ids.h"
#include "drawing/user/editor_input.h"
#include "platform/host/database/open_object.h"
#include "platform/host/editor/command_line.h"
#include "platform/libraries/ser/section_dialogs.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/records/style_records.h"
#include "sections/section_volume.h"

namespace {

// Both levels are relative to the floor, as the dialog takes them, and askProperties converts them
// afterwards. The depth is a length and stays as it is.
constexpr double kDefaultLowerLevel = -1000;
constexpr double kDefaultUpperLevel = 3000;
constexpr double kDefaultDepth = 1000;

/// What the user has said of a new mark, in world coordinates.
struct MarkRequest {
    SectionMarkProperties properties;
    bool optionFlag = false;
    AcGePoint3dArray line;
    AcGeVector3d direction;
    AcGePoint3d referencePoint;
};

/// The height at which a point is picked in the user's coordinates is its level above the floor.
void liftOntoFloor(AcGePoint3d& point) {
    // The conversion works on a copy, so that x and y of the point stay in world coordinates and
    // only its z is replaced.
    AcGePoint3d picked = point;
    wcsToUcs(picked);
    point.z = worldLevelOf(picked.z);
}

vyllayerinfotype styleOf(std::u16string_view layer, std::u16string_view linetype,
                         std::uint16_t colour) {
    vyllayerinfotype style;
    // An empty layer name selects the project's style, and linetype and colour are then ignored.
    // makeNewSectionMark makes the same test when it applies the style, so the two must agree.
    if (layer.empty()) {
        ser_layerOfClass(LayerClass::kSectionMark, /*systemId=*/0, /*level=*/0.0, style);
    } else {
        style.layerName = layer;
        // An empty name would cost the mark its layer and colour too.
        style.linetype = linetype.empty() ? kByLayerLinetypeName : linetype;
        style.colour = colour;
    }
    return style;
}

SectionOutcome askProperties(MarkRequest& request) {
    const std::unique_ptr<ITextStyleHandler> textStyles = createTextStyleHandler();
    // Without the text styles in the library the dialog is not opened. The style it starts with is
    // named by the same handler.
    if (!textStyles->publishToSeriesLibrary()) {
        return SectionOutcome::kFailed;
    }
    SectionMarkProperties& properties = request.properties;
    properties.lowerLevel = kDefaultLowerLevel;
    properties.upperLevel = kDefaultUpperLevel;
    properties.depth = kDefaultDepth;
    properties.textStyleName = textStyles->nameAt(textStyles->defaultIndex());
    if (ser_createSectionMarkDialog(adsw_acadMainWnd(), properties, request.optionFlag) !=
        SectionDialog::kOk) {
        return SectionOutcome::kCancelled;
    }
    // The reference level is still relative to the floor after this, as askPlace converts it.
    properties.lowerLevel = worldLevelOf(properties.lowerLevel);
    properties.upperLevel = worldLevelOf(properties.upperLevel);
    return SectionOutcome::kDone;
}

SectionOutcome askPlace(MarkRequest& request, const vyllayerinfotype& style) {
    const SectionMarkProperties& properties = request.properties;
    const std::unique_ptr<ZirnBoundaryMark> tool = properties.isPolygon
                                                       ? std::make_unique<DetailBoundaryMark>(style)
                                                       : std::make_unique<ZirnBoundaryMark>(style);
    ZIRNSectionMarkDrawEx collector;
    if (!tool->run(collector)) {
        return tool->wasCancelled() ? SectionOutcome::kCancelled : SectionOutcome::kRefused;
    }
    request.line = collector.points();
    request.direction = collector.direction();
    for (AcGePoint3d& point : request.line) {
        liftOntoFloor(point);
    }

    if (properties.hasReference && !properties.isPolygon) {
        const std::optional<AcGePoint3d> point = ZIRNSectionMarkDrawEx::askReferencePoint();
        if (!point) {
            return SectionOutcome::kCancelled;
        }
        request.referencePoint = *point;
    }
    // The height of the picked point gives way to the level from the dialog. This also runs when
    // no reference point was asked for, and x and y then stay 0.
    request.referencePoint.z = worldLevelOf(properties.referenceLevel);
    return SectionOutcome::kDone;
}

}  // namespace

bool ZIRNSectionMarkDrawEx::boundary(const AcGePoint3dArray& points, AcGeVector3d direction) {
    // Points picked in a turned UCS carry rounding, which must not pass for a direction.
    constexpr double kShortestDirection = 1e-6;
    // The negated comparison also refuses a length that is not a number. A length of 1e-9 is
    // refused too, since scaling it to a unit vector would turn rounding into a direction.
    if (!(inPlan(direction).length() > kShortestDirection)) {
        return false;
    }
    points_ = points;
    direction_ = inPlan(direction).normal();
    return true;
}

std::optional<AcGePoint3d> ZIRNSectionMarkDrawEx::askReferencePoint() {
    printText("\n");
    AcGePoint3d point;
    // The prompt answers in the user's coordinates. A point that cannot be converted counts as
    // none given, which askPlace reports as a cancel.
    if (!promptPoint(nullptr, TextId::kSectionReferencePoint.text(), &point) || !ucsToWcs(point)) {
        return std::nullopt;
    }
    return point;
}

SectionOutcome makeNewSectionMark(AcDbObjectId& id, std::u16string_view layer,
                                  std::u16string_view linetype, std::uint16_t colour) {
    // Cleared first, so that the early returns below leave the caller with a null id.
    id.setNull();
    const vyllayerinfotype style = styleOf(layer, linetype, colour);
    // Comes before the dialog, so that a locked layer is reported before the user has entered
    // anything.
    if (!ExtraHelper(style, /*useContinuous=*/false, /*requireProject=*/layer.empty())
             .checkLayer()) {
        showLayerLockedMessage();
        return SectionOutcome::kRefused;
    }

    MarkRequest request;
    SectionOutcome outcome = askProperties(request);
    if (outcome == SectionOutcome::kDone) {
        outcome = askPlace(request, style);
    }
    if (outcome != SectionOutcome::kDone) {
        return outcome;
    }

    const auto mark =
        acdbNewObject<ZIRNSectionMark>(request.line, request.direction, request.properties,
                                       request.optionFlag, request.referencePoint);
    if (layer.empty()) {
        mark->applyDefaultStyle();
    } else {
        mark->applyStyleRecordAfterLayerChanges(style);
    }
    return appendToModelSpace(id, mark.get()) == Acad::eOk ? SectionOutcome::kDone
                                                           : SectionOutcome::kFailed;
}
