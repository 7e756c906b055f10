// How every part gets onto the screen: which options hold, which model is drawn, and the caches.

#include "parts/part.h"

#include <algorithm>
#include <numbers>

#include "drawing/drawing_state.h"
#include "gs/explode/explode.h"
#include "gs/hide/hide_model_store.h"
#include "gs/output/auto_drawer.h"
#include "gs/output/model_helpers.h"
#include "parts/part_line_styles.h"
#include "parts/solid_body.h"
#include "platform/host/database/database.h"
#include "platform/host/graphics/draw.h"
#include "platform/libraries/qgeom/elements.h"
#include "project/project.h"
#include "project/viewports/viewport_options.h"

namespace {

// One degree in radians: a cached outline is reused for a view direction at most this far from the
// one it was made for.
constexpr double kSameViewAngle = std::numbers::pi / 180;
/// The layer kind of line kinds whose look is overridden.
constexpr std::int32_t kOverridden = 1;

/// Paper must not show the marks that only keep an empty part within reach on the screen.
bool drawsOnPaper(AcGiViewportDraw* draw) {
    // A world draw passes null here and gets false, so the marks are kept for it.
    const AcGiContext* context = draw ? draw->context() : nullptr;
    return context && (context->isPlotGeneration() || context->isPsOut());
}

bool savesProxyGraphics(const AcDbEntity& entity) {
    // An entity that is in no database yet is judged by the working database; with neither, the
    // answer is no.
    const AcDbDatabase* database = entity.database() ? entity.database() : acdbWorkingDatabase();
    return database && database->saveproxygraphics();
}

/// Not the identity for a part that is drawn through a block reference.
AcGeMatrix3d modelToWorldOf(AcGiWorldDraw* worldDraw, AcGiViewportDraw* viewportDraw) {
    // One of the two draws must be given: worldDraw is used unchecked when viewportDraw is null.
    AcGeMatrix3d matrix;
    if (viewportDraw) {
        viewportDraw->geometry().getModelToWorldTransform(matrix);
    } else {
        worldDraw->geometry().getModelToWorldTransform(matrix);
    }
    return matrix;
}

/// Answers the number of the record whose hidden lines go with the options, or 0.
int takeShownOptions(const ViewportKey& viewport, ViewportOptions& options) {
    // With a shown record its options win. Otherwise the general options apply, and the 0 makes
    // drawHiddenModel decline at once.
    if (const ViewportRecord* shown = shownViewportRecord(viewport)) {
        options = shown->options;
        return shown->number;
    }
    getViewportOptions(options);
    return 0;
}

void drawModel(const ZIRNPart& part, const gm_model& model, int presentation,
               AcGiWorldDraw* worldDraw, AcGiViewportDraw* viewportDraw) {
    // Layers stays null unless this is a world draw of the explode kind while the explode command
    // runs.
    const bool explodes =
        worldDraw && worldDraw->regenType() == RegenType::kExplode && isExplodeCommandRunning();
    ExplodeLayerMap* layers = explodes ? explodeLayerMapOf(worldDraw, part.layerId()) : nullptr;
    // Creating and destroying this object is all that is done with it, so the whole drawing
    // happens within its lifetime.
    const AutoDrawer drawer(worldDraw, viewportDraw, &part, &model, layers, presentation);
}

}  // namespace

// True tells the host that the part is finished; false makes it call viewportDraw for each
// viewport. A cancelled draw, or proxy graphics that the database does not save, therefore answers
// true with nothing drawn, while regen types outside the range from kRender to kProxyGraphics are
// left to viewportDraw.
bool ZIRNPart::worldDraw(AcGiWorldDraw& draw) {
    assertReadEnabled();
    const RegenType regenType = draw.regenType();
    if (cancelDraw_ || (regenType == RegenType::kProxyGraphics && !savesProxyGraphics(*this))) {
        return true;
    }
    if (regenType < RegenType::kRender || regenType > RegenType::kProxyGraphics) {
        return false;
    }

    ViewportOptions options;
    const int shownRecord = takeShownOptions(ViewportKey::current(), options);
    ModelView view;
    // Hidden lines belong to one view direction, so a render passes them over and goes on to the
    // part itself, for which drawPart sets the plan view.
    if (regenType != RegenType::kRender) {
        setCurrentViewDirection(view);
        if (drawHiddenModel(shownRecord, view, options.main, nullptr, &draw)) {
            return true;
        }
    }
    // A presentation symbol that gets drawn takes the place of the part's own model.
    if (!drawPresentationSymbol(nullptr, &draw, &options.main)) {
        drawPart(&draw, nullptr, regenType, options.main, view);
    }
    return true;
}

void ZIRNPart::viewportDraw(AcGiViewportDraw& draw) {
    assertReadEnabled();
    if (cancelDraw_) {
        return;
    }
    ModelView view;
    setViewFromViewport(view, draw);

    ViewportOptions options;
    const int shownRecord = takeShownOptions(
        ViewportKey::inActiveSpace(draw.viewport().acadWindowId(), draw.viewportObjectId()),
        options);
    // This comes before the view is changed below, because the store is searched with the
    // direction as the viewport gives it and with the block's matrix as a separate argument.
    if (drawHiddenModel(shownRecord, view, options.main, &draw, nullptr)) {
        return;
    }

    // A model built from here on is in the coordinates of the block, so the view is carried into
    // them by the inverse matrix.
    view = viewInBlock(view, modelToWorldOf(nullptr, &draw).inverse());
    if (!draw.regenAbort() && !drawPresentationSymbol(&draw, nullptr, &options.main)) {
        drawPart(nullptr, &draw, draw.regenType(), options.main, view);
    }
}

bool ZIRNPart::drawHiddenModel(int viewportNumber, const ModelView& view, za2optionstype& options,
                               AcGiViewportDraw* viewportDraw, AcGiWorldDraw* worldDraw) {
    // A number of 0 means that no viewport record is shown. While the position is held by a drag,
    // stored lines would show the part at its old place.
    if (viewportNumber <= 0 || positionHeld_ || !database() || !variableStore()) {
        return false;
    }
    const ZIRNProject* project = ZIRNProject::ofDatabase();
    if (!project) {
        return false;
    }
    const gm_model* model = project->hideModelStore().findModel(
        this, viewportNumber, view.direction, modelToWorldOf(worldDraw, viewportDraw));
    if (!model || !belongToBody(*model, *this)) {
        return false;
    }

    // The options change only from here on, where the answer is sure to be true. A caller that
    // gets false still has them as they were and can go on to drawPart.
    chooseDisplayModes(options);
    GeometryModel axis;
    // A model without elements still counts as found. In a viewport that is not paper the axis
    // replaces it. The axis model is declared outside the block because the pointer to it is used
    // by drawModel afterwards.
    if (gm_elements(*model).empty() && viewportDraw && !drawsOnPaper(viewportDraw)) {
        addAxisToModel(axis, view.direction);
        model = &axis;
    }
    drawModel(*this, *model, options.presentation, worldDraw, viewportDraw);
    return true;
}

void ZIRNPart::drawPart(AcGiWorldDraw* worldDraw, AcGiViewportDraw* viewportDraw,
                        RegenType regenType, za2optionstype& options, ModelView& view) {
    assertReadEnabled();
    // Only a world draw sets its view here: the current direction for proxy graphics and explode,
    // otherwise the plan view. A viewport draw keeps the view its caller prepared.
    if (worldDraw && (regenType == RegenType::kProxyGraphics || isExplodeCommandRunning())) {
        setCurrentViewDirection(view);
    } else if (worldDraw) {
        setPlanView(view);
    }
    if ((worldDraw && worldDraw->isDragging()) || (viewportDraw && viewportDraw->isDragging())) {
        options.dragging = 1;
    }
    if (regenType == RegenType::kRender) {
        options.options |= DisplayOption::kShaded;
    }

    GeometryModel model;
    buildDrawModel(view, regenType, model, options, !drawsOnPaper(viewportDraw));
    drawModel(*this, model, options.presentation, worldDraw, viewportDraw);
}

// Settles the presentation, insulation mode and centre lines from the part's own settings and the
// viewport's options. A part with 0 as its pipe presentation counts as a duct, also when both are
// 0, since that test comes first. With both non-zero it is neither, and its display record alone
// names the presentation.
void ZIRNPart::chooseDisplayModes(za2optionstype& options) const {
    za2optionstype display;
    getDisplayTraits(display, Presentation::kDoubleLine);
    // A part's display record names the presentation of its own trade only.
    const bool isDuct = display.pipePresentation == 0;
    const bool isPipe = !isDuct && display.ductPresentation == 0;
    if (!isDuct && !isPipe) {
        options.presentation = display.presentation;
        return;
    }

    const int ownPresentation = presentationMode();
    const int presentation = isDuct ? options.ductPresentation : options.pipePresentation;
    const int insulation = isDuct ? options.ductInsulation : options.pipeInsulation;
    // The part's own mode wins unless it is 0. For a duct with own mode 0 and a viewport value of
    // 2 the result is 2; with own mode 3 it is 3.
    options.presentation =
        static_cast<std::int16_t>(ownPresentation ? ownPresentation : presentation);
    options.insulationMode =
        static_cast<std::int16_t>(insulationDisplayMode() ? display.insulationMode : insulation);
    // Clears the flags of the other trade and leaves those of the part's own as the viewport set
    // them.
    options.centreLines &=
        ~(isDuct ? CentreLines::kPipes : CentreLines::kRoundDucts | CentreLines::kRectangularDucts);
}

void ZIRNPart::buildDrawModel(const ModelView& view, RegenType regenType, gm_model& model,
                              za2optionstype& options, bool axisIfEmpty) const {
    chooseDisplayModes(options);
    // Must follow chooseDisplayModes, which would overwrite the solid presentation.
    if (regenType == RegenType::kRender) {
        options.presentation = Presentation::kSolid;
    }
    // What is cached shows the part where it was before a drag.
    if (options.presentation != Presentation::kSolid && !positionHeld_) {
        // The lookup has already appended the cached elements to the model. A hidden part is
        // emptied again and gets no axis, and a complete outline is final. In any other state the
        // elements stay and the body is built in addition to them.
        const OutlineState cached = getCachedOutline(view.direction, options.presentation, model);
        if (cached == OutlineState::kHidden) {
            gm_empty(model);
        }
        if (cached == OutlineState::kHidden || cached == OutlineState::kComplete) {
            return;
        }
    }

    buildBodyModel(model, view, options);
    coverLines(model, view, options);
    if (model.count == 0 && axisIfEmpty) {
        addAxisToModel(model, view.direction);
    }
}

void ZIRNPart::addAxisToModel(gm_model& model, const AcGeVector3d& axis) const {
    addModelSegment(model, position(), axis);
}

void ZIRNPart::getDisplayTraits(za2optionstype& display, int /*displayKind*/,
                                PartLineStyles* /*styles*/) const {
    display.clear();
}

void ZIRNPart::fillDisplayDefaults(PartLineStyles& styles) const {
    ProjectDisplaySettings settings;
    getAnnotationSettings(database(), settings);
    const bool overridesColour = settings.overrideColour != kNoOverrideColour;
    const bool overridesLinetype = !settings.overrideLinetypeId.isNull();

    if (overridesColour) {
        styles.colours.fill(settings.overrideColour);
    }
    if (overridesLinetype) {
        const bool usesSpare = !styles.linetypes[PartLineStyles::kSpare].isNull();
        // The bool adds 0 or 1 to the count: the entries before kSpare are always overridden, the
        // spare one only if it already has a linetype.
        std::fill_n(styles.linetypes.begin(), PartLineStyles::kSpare + usesSpare,
                    settings.overrideLinetypeId);
    }
    if (overridesColour || overridesLinetype) {
        styles.extras.fill(kOverridden);
    }
}

void ZIRNPart::setCachedOutline(const AcGeVector3d& viewDirection, int presentation,
                                OutlineState state, const gm_model& model) {
    assertWriteEnabled();
    const std::span<const GeometryRecord> elements = gm_records(model);
    // The first record is a header with the presentation as code, the state as attribute and the
    // view direction as vector; the elements follow it. The assignment discards the former
    // contents, so one outline is held at a time.
    outline_ = {{static_cast<std::int16_t>(presentation),
                 static_cast<std::int16_t>(state),
                 {viewDirection.x, viewDirection.y, viewDirection.z}}};
    outline_.insert(outline_.end(), elements.begin(), elements.end());
}

OutlineState ZIRNPart::getCachedOutline(const AcGeVector3d& viewDirection, int presentation,
                                        gm_model& model) const {
    assertReadEnabled();
    if (outline_.empty()) {
        return OutlineState::kNone;
    }
    const GeometryRecord& header = outline_.front();
    // With the same presentation, a direction 0.5 degrees off (0.0087 rad) still matches, while
    // one 2 degrees off (0.0349 rad) does not.
    if (header.code != presentation || header.vector().angleTo(viewDirection) > kSameViewAngle) {
        return OutlineState::kNone;
    }
    // The header is skipped. Elements are appended whatever the state, so the caller has to act on
    // the answer.
    gm_append(model, std::span(outline_).subspan(1));
    return static_cast<OutlineState>(header.attribute);
}

// Clears the outline, the cached shapes and the project's hidden models together, so that none of
// them outlives a change to the part. A part outside a database has no project to tell.
void ZIRNPart::dropCachedGeometry() {
    assertWriteEnabled();
    outline_.clear();
    clearCachedShapes();
    if (const ZIRNProject* project = database() ? ZIRNProject::ofDatabase() : nullptr) {
        project->hideModelStore().forgetObject(this);
    }
}

bool ZIRNPart::invalidateCaches(int /*mode*/) {
    dropCachedGeometry();
    return true;
}
