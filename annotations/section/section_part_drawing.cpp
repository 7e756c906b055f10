/*
 * Draws a section part and decides which lines, colours and weights it gets. worldDraw() handles
 * what looks the same in all viewports and returns false to have viewportDraw() called for the
 * rest. Both ask getModelInView() for the lines, which come from the stored hidden-line picture if
 * it fits the view, else from the model, and pass them to drawModel(). The picture is stored
 * beforehand through setViewCache(), under the key that viewKey() gives, and a picture with
 * another key is not used. Styles come separately, through fillDrawTraits().
 */
#include "annotations/annotation_helpers.h"
#include "annotations/section/section_part.h"
#include "drawing/styles/draw_traits_table.h"
#include "gs/explode/explode.h"
#include "gs/output/auto_drawer.h"
#include "gs/output/model_helpers.h"
#include "parts/part.h"
#include "parts/part_line_styles.h"
#include "platform/host/database/database.h"
#include "platform/host/database/open_object.h"
#include "platform/host/geometry/angle.h"
#include "platform/records/line_kinds.h"
#include "project/viewports/display_settings.h"

namespace {

constexpr double kSameViewAngle = AcGe::toRadians(1);
/// Larger models would make a drag stutter.
constexpr std::size_t kLargestDraggedModel = 500;
/// Among the colours that a part gives to a section.
constexpr std::size_t kSourceInsulationColour = 4;

// The last three fields are indices into three separate arrays of PartLineStyles: linetypes,
// colours and lineweights.
struct KindStyle {
    int kind;
    int linetype;
    int colour;
    int lineweight;
};

using Styles = PartLineStyles;
// Both the index of the last lineweight and the number of weights that lineStyles() copies before
// it, so the two uses must change together.
constexpr int kHiddenWeight = 4;
// This kind and the next are drawn exactly like kOutline and kDetail.
constexpr int kOutlineVariant = 8;
constexpr int kDetailVariant = 5;

// Kinds may share a style: axes, for instance, take linetype, colour and weight from the hidden
// lines. Each kind that a model can hold needs a row to get its style from the part.
constexpr KindStyle kKindStyles[] = {
    {LineKind::kEntity, Styles::kEntity, Styles::kEntity, Styles::kEntity},
    {LineKind::kOutline, Styles::kSystem, Styles::kOutline, Styles::kOutline},
    {LineKind::kDetail, Styles::kSystem, Styles::kDetail, Styles::kDetail},
    {LineKind::kInsulation, Styles::kInsulation, Styles::kInsulation, Styles::kInsulationWeight},
    {LineKind::kHidden, Styles::kHidden, Styles::kHidden, kHiddenWeight},
    {kDetailVariant, Styles::kSystem, Styles::kDetail, Styles::kDetail},
    {LineKind::kAxis, Styles::kHidden, Styles::kHidden, kHiddenWeight},
    {kOutlineVariant, Styles::kSystem, Styles::kOutline, Styles::kOutline},
};

// The part's own drawing comes first, then the working one. The second result is not checked, so
// settings are returned even when neither lookup succeeds.
ProjectDisplaySettings displaySettingsFor(AcDbDatabase* drawing) {
    ProjectDisplaySettings settings;
    if (!getAnnotationSettings(drawing, settings)) {
        getAnnotationSettings(acdbWorkingDatabase(), settings);
    }
    return settings;
}

/// What is no part of the product has one colour and linetype, but for its hidden lines.
void makeUniform(PartLineStyles& styles) {
    // Saved first, because the fill overwrites the whole array.
    const std::uint16_t hiddenColour = styles.colours[Styles::kHidden];
    // fill() takes its value by reference; the braces hand it a copy that lies outside the array
    // being overwritten.
    styles.colours.fill(std::uint16_t{styles.colours[Styles::kEntity]});
    styles.colours[Styles::kHidden] = hiddenColour;
    // The linetype taken from the source is dropped here in favour of the general one.
    styles.linetypes[Styles::kEntity] = styles.linetypes[Styles::kSystem];
}

}  // namespace

// Also the key of the stored picture. A change in this mapping makes pictures stored under the
// other value count as unfit, and the model is projected again.
int ZIRNSectionPart::viewKey() const {
    return flat_ ? Presentation::kSolid : Presentation::kDoubleLine;
}

// Works from the general to the particular: project defaults fill the arrays, then the values
// copied from the source replace single entries, and makeUniform() takes most of them back for
// parts from outside the product.
PartLineStyles ZIRNSectionPart::lineStyles() const {
    const ProjectDisplaySettings settings = displaySettingsFor(database());
    PartLineStyles styles;
    styles.linetypes.fill(settings.secondLinetypeId);
    styles.linetypes[Styles::kHidden] = settings.defaultLinetypeId;
    // Opened only to see whether the linetype still exists. A null or erased one leaves the
    // project's second linetype in place.
    if (const AcDbObjectPointer<AcDbObject> record{linetype_}) {
        styles.linetypes[Styles::kEntity] = linetype_;
    }

    styles.colours.fill(AcDb::kColorWhite);
    for (const int index : {Styles::kEntity, Styles::kOutline, Styles::kDetail}) {
        styles.colours[index] = static_cast<std::uint16_t>(colours_[index]);
    }
    styles.colours[Styles::kHidden] = static_cast<std::uint16_t>(settings.defaultColor);
    // Accepts 0 to 256, where 256 means by layer. A value such as -1 or 257 leaves the insulation
    // white.
    if (const int colour = colours_[kSourceInsulationColour];
        colour >= 0 && colour <= AcDb::kColorByLayer) {
        styles.colours[Styles::kInsulation] = static_cast<std::uint16_t>(colour);
    }
    // The weight of hidden lines, which is the last, stays the default.
    std::copy_n(lineweights_.begin(), kHiddenWeight, styles.lineweights.begin());

    if (fromQme_ || !fromTav_) {
        makeUniform(styles);
    }
    return styles;
}

void ZIRNSectionPart::fillDisplayRecord(za2optionstype& display, PartLineStyles* styles) const {
    assertReadEnabled();
    display.presentation = static_cast<std::int16_t>(viewKey());
    display.insulationMode = InsulationMode::kAlone;
    if (styles) {
        *styles = lineStyles();
    }
}

void ZIRNSectionPart::fillDrawTraits(DrawTraitsTable& table) {
    const PartLineStyles styles = lineStyles();
    for (const KindStyle& style : kKindStyles) {
        table.setEntry(style.kind, {}, styles.linetypes[style.linetype],
                       styles.colours[style.colour], styles.lineweights[style.lineweight]);
    }
}

// The part must be open for writing. The records are copied, so the caller's model may go away
// afterwards.
void ZIRNSectionPart::setViewCache(const AcGeVector3d& direction, const gm_model& model,
                                   OutlineState result, int key) {
    clearViewCache();
    // The old picture is already gone at this point, so a call for a flat part leaves the cache
    // empty.
    if (key == Presentation::kSolid) {
        return;
    }
    // The header uses an ordinary record in its own way: code holds the key, attribute the result,
    // and the point the view direction. getModelInView() reads it back in the same way.
    viewCache_.push_back({static_cast<std::int16_t>(key), static_cast<std::int16_t>(result),
                          PackedPoint(direction.x, direction.y, direction.z)});
    const std::span<const GeometryRecord> records = gm_records(model);
    viewCache_.insert(viewCache_.end(), records.begin(), records.end());
}

void ZIRNSectionPart::clearViewCache() {
    assertWriteEnabled();
    viewCache_.clear();
}

// Appends to the model passed in, so callers start with an empty one.
bool ZIRNSectionPart::getModelInView(const ModelView& view, gm_model& shown) const {
    OutlineState cached = OutlineState::kNone;
    // With a picture stored for (0,0,1), a view tilted by half a degree still uses it, while one
    // tilted by 2 degrees projects the model anew. The emptiness test must come first, as front()
    // needs a header.
    if (!viewCache_.empty() && viewCache_.front().code == viewKey() &&
        gm_angleToView(viewCache_.front().vector(), view) <= kSameViewAngle) {
        cached = static_cast<OutlineState>(viewCache_.front().attribute);
    }
    if (cached == OutlineState::kHidden) {
        return false;
    }
    if (cached == OutlineState::kComplete) {
        // Leaves out the header, which is no geometry.
        gm_append(shown, std::span(viewCache_).subspan(1));
    } else if (flat_) {
        gm_append(shown, model_);
    } else {
        gm_project(shown, model_, view);
    }
    return true;
}

void ZIRNSectionPart::drawModel(AcGiWorldDraw* worldDraw, AcGiViewportDraw* viewportDraw,
                                gm_model& shown) const {
    AcGePlane plane;
    getDrawingPlane(plane);
    AcGePoint3d origin = basePoint();
    // Model and origin move by the same offset, or the lines would part from the origin given to
    // the drawer. Only the copy in shown is shifted; the stored geometry waits for transformBy().
    if (dragging_) {
        gm_translate(shown, dragOffset_);
        origin += dragOffset_;
    }
    AutoDrawer scope(worldDraw, viewportDraw, this, &shown, explodeLayerMapOf(worldDraw, layerId()),
                     viewKey(), /*flatten=*/isVertical(), plane);
    scope.setOrigin(origin);
}

// True means that the part is finished, even if nothing was drawn; false asks for a pass in each
// viewport.
bool ZIRNSectionPart::worldDraw(AcGiWorldDraw& draw) {
    assertReadEnabled();
    if (skipsProxyGraphics(*this, draw)) {
        return true;
    }
    // A vertical section is a flat picture, the same from wherever one looks.
    if (!isVertical() && !drawsWithoutViewport(draw)) {
        return false;
    }
    ModelView plan;
    setPlanView(plan);
    GeometryModel shown;
    // A renderer gets the whole model in space, not its projection. This also passes by a stored
    // picture that says the part is hidden.
    if (draw.regenType() == RegenType::kRender && !isVertical()) {
        shown = model_;
    } else if (!getModelInView(plan, shown)) {
        return true;
    }
    drawModel(&draw, nullptr, shown);
    return true;
}

void ZIRNSectionPart::viewportDraw(AcGiViewportDraw& draw) {
    assertReadEnabled();
    // A model of 500 records is still drawn during a drag, one of 501 is left out until the drag
    // ends.
    if (dragging_ && model_.size() > kLargestDraggedModel) {
        return;
    }
    ModelView view;
    setViewFromViewport(view, draw);
    GeometryModel shown;
    if (!getModelInView(view, shown)) {
        return;
    }
    // A part can project to nothing without being hidden. It gets a segment at its base point,
    // whereas a hidden part has already returned above.
    if (shown.empty()) {
        addModelSegment(shown, basePoint(), view.direction);
    }
    drawModel(nullptr, &draw, shown);
}
