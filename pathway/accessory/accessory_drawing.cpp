// An accessory's style, which follows its host's system, and its shape.

#include "pathway/accessory/accessory.h"

#include "drawing/drawing_state.h"
#include "drawing/styles/draw_traits_table.h"
#include "drawing/styles/entity_defaults.h"
#include "drawing/styles/symbol_tables.h"
#include "drawing/text/text_conversion.h"
#include "gs/explode/explode.h"
#include "gs/output/auto_drawer.h"
#include "gs/output/model_helpers.h"
#include "parts/part_dwp.h"
#include "parts/part_line_styles.h"
#include "parts/symbol_settings.h"
#include "pathway/base/pathway_object.h"
#include "pathway/base/style_codes.h"
#include "pathway/classification.h"
#include "platform/host/database/open_object.h"
#include "platform/host/database/symbol_records.h"
#include "platform/libraries/a2d/part_drawing.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/zor/project_data.h"
#include "platform/libraries/zor/project_link.h"
#include "platform/records/line_kinds.h"
#include "platform/records/style_records.h"
#include "project/project.h"

namespace {

// Also what an accessory gets without a host, or when the share of the host's width falls outside
// the open range between the two limits.
constexpr float kLargestSymbol = 70;
constexpr float kSmallestSymbol = 0.05f;
/// On a thin run the symbol shrinks to this share of the run's width.
constexpr float kShareOfRun = 0.9f;
constexpr int kLineExtra = 3;

// The library answers 0 on success, so the definition may be read only after a true result.
bool findStyleDefinition(const ZIRNAccessory& accessory, vyllayerinfotype& definition) {
    return ser_layerOfPart(LayerClass::kLabel, PartDwp(accessory, RecordMode::kGeometry),
                           definition) == 0;
}

/// The drawing's override, else the status's, else the entity's own.
int drawnColour(const ZIRNAccessory& accessory, int overrideColour) {
    // An override wins outright, without a look at the status.
    if (overrideColour != ColourCode::kNoOverride) {
        return overrideColour;
    }
    // Ids of 0 and below mean no status. A status colour outside 0 to 256 (by layer) counts as
    // none, and the entity's own colour is used.
    const int status = accessory.statusId();
    const int colour = status > 0 ? vyp_status_get_lineColor(status) : kNoStatusColour;
    return colour >= 0 && colour <= AcDb::kColorByLayer ? colour : accessory.colorIndex();
}

/// The drawing's override, else the entity's own, else the status's or the drawing's default.
AcDbObjectId drawnLinetype(const ZIRNAccessory& accessory, AcDbObjectId overrideLinetype) {
    // The entity's own linetype ranks above the status here, whereas for the colour the status
    // ranks above the entity.
    AcDbObjectId linetype = overrideLinetype.isNull() ? accessory.linetypeId() : overrideLinetype;
    if (!linetype.isNull()) {
        return linetype;
    }
    // A status ends the search: the drawing's default is asked for only when the entity has
    // neither a linetype nor a status.
    if (const int status = accessory.statusId(); status > 0) {
        getLinetypeId(narrowToUstr(vyp_status_get_lineType(status)), linetype);
        return linetype;
    }
    ProjectDisplaySettings settings;
    getAnnotationSettings(accessory.database(), settings);
    return settings.secondLinetypeId;
}

// The linetype of the entity and that of its status play no part in hidden lines: only the
// override or the drawing's default counts.
AcDbObjectId hiddenLinetype(const ZIRNAccessory& accessory, AcDbObjectId overrideLinetype) {
    ProjectDisplaySettings settings;
    getAnnotationSettings(accessory.database(), settings);
    return overrideLinetype.isNull() ? settings.defaultLinetypeId : overrideLinetype;
}

}  // namespace

// Takes layer, colour and linetype anew from the library's style definition. False means that this
// could not be done in full: no project, a host that cannot be opened, no definition, or a main
// layer that `ensureLayer` did not confirm.
bool ZIRNAccessory::invalidateCaches(int mode) {
    const ZIRNProject* project = ZIRNProject::ofDatabase();
    if (!project) {
        return false;
    }
    // The base class has its turn even when no project is open, but not when the project object is
    // lacking.
    ZIRNPart::invalidateCaches(mode);
    if (!vyp_isProjectOpen()) {
        return false;
    }
    // A null id and a host that will not open are different cases. Without an id the accessory
    // goes on and is styled as system 0; with an id that fails to open it gets the database's
    // defaults, and `lineLayer_` stays as it was.
    const AcDbObjectPointer<ZIRNPathwayObject> host{hostId_};
    if (!host && !hostId_.isNull()) {
        applyDatabaseDefaults(*this);
        return false;
    }
    applyCurDwgLayerTableChanges();

    vyllayerinfotype definition;
    if (!findStyleDefinition(*this, definition)) {
        applyDatabaseDefaults(*this);
        // Otherwise `getKindLayerId` and `fillDrawTraits` would go on handing out a layer that no
        // definition backs.
        lineLayer_.setNull();
        return false;
    }
    bool isOnItsLayer = true;
    // When only linetypes are wanted, layers and colour stay untouched and the result is true.
    if (mode < kLinetypesOnly) {
        AcDbObjectId mainLayer;
        // Only the main layer is asked for with the entity itself, and only its result is
        // returned. The second call passes no entity and just fetches the id that `lineLayer_`
        // keeps.
        isOnItsLayer = ensureLayer(definition, LayerKind::kMain, false, this, mainLayer);
        ensureLayer(definition, LayerKind::kSingleLine, false, nullptr, lineLayer_);
        const int systemColour =
            host ? project->systemColor(host->systemId(), host->baseSystemType())
                 : project->systemColor(0, SystemType::kNone);
        setColorIndex(definition.colour == ColourCode::kOfSystem ? systemColour
                                                                 : definition.colour);
    }
    applyLinetypeOrDefaults(*this, definition.linetype.str());
    return isOnItsLayer;
}

// Refreshes nothing but the layer of the lines. `done` is handed on to `updateKindLayer`, and
// without a definition `lineLayer_` keeps its value.
void ZIRNAccessory::updateFromProductDatabase(LayerIdSet& done) {
    assertWriteEnabled();
    if (vyllayerinfotype definition; findStyleDefinition(*this, definition)) {
        updateKindLayer(definition, LayerKind::kSingleLine, lineLayer_, done);
    }
}

// Kinds other than the single line get a null id, since no other layer is kept in a member.
AcDbObjectId ZIRNAccessory::getKindLayerId(int kind) const {
    assertReadEnabled();
    return kind == LayerKind::kSingleLine ? lineLayer_ : AcDbObjectId();
}

// The drawing's settings come first, then the host replaces what it has an opinion on. `styles`
// may be null when the caller needs only the display options.
void ZIRNAccessory::getDisplayTraits(za2optionstype& display, int /*displayKind*/,
                                     PartLineStyles* styles) const {
    ProjectDisplaySettings settings;
    getAnnotationSettings(database(), settings);
    display.clear();
    display.presentation = settings.ductPresentation;
    display.accessorySymbolSize = kLargestSymbol;

    if (const AcDbObjectPointer<ZIRNPathwayObject> host{hostId()}) {
        // Zero means that the host has no mode of its own, so the drawing's presentation stands.
        if (host->presentationMode() != 0) {
            display.presentation = static_cast<std::int16_t>(host->presentationMode());
        }
        // A width of 50 gives 45, which is used. A width of 100 would give 90, past the limit, so
        // 70 stays; a width of 0 keeps 70 too.
        const float fitting = host->getDuctSize().first * kShareOfRun;
        if (fitting > kSmallestSymbol && fitting < kLargestSymbol) {
            display.accessorySymbolSize = fitting;
        }
    }
    if (styles) {
        styles->linetypes.fill(linetypeId().isNull() ? settings.secondLinetypeId : linetypeId());
        // Must follow the `fill`, which would overwrite this entry.
        styles->linetypes[PartLineStyles::kHidden] = settings.defaultLinetypeId;
        styles->layers.fill(settings.layerId);
        styles->colours.fill(colorIndex());
    }
}

// Both entries share one colour, but only the outline has a layer and the entity's lineweight; the
// hidden lines get a null layer and the default weight.
void ZIRNAccessory::fillDrawTraits(DrawTraitsTable& table) {
    const DisplayOverrides overrides = getDisplayOverrides(database());
    const int colour = drawnColour(*this, overrides.colour);
    table.setEntry(LineKind::kOutline, lineLayer_, drawnLinetype(*this, overrides.linetype), colour,
                   lineWeight(), kLineExtra);
    table.setEntry(LineKind::kHidden, {}, hiddenLinetype(*this, overrides.linetype), colour,
                   PartLineStyles::kDefaultLineweight, PartLineStyles::kHiddenExtra);
}

void ZIRNAccessory::buildBodyModel(gm_model& model, const ModelView& view,
                                   const za2optionstype& options) const {
    za2_drawAccessory(model, view, PartDwp(*this, RecordMode::kGeometry), options);
}

void ZIRNAccessory::buildViewModel(gm_model& model, const ModelView& view,
                                   const za2optionstype& options) const {
    za2_coverAccessory(model, view, PartDwp(*this, RecordMode::kGeometry), options);
}

void ZIRNAccessory::drawSymbol(gm_model& model, const AcGeVector3d& /*viewDirection*/,
                               int /*presentation*/, const SymbolSettings& settings) const {
    za2optionstype display;
    getDisplayTraits(display, Presentation::kDoubleLine);
    fillSymbolRecord(display, settings, SystemType::kSupplyAir);
    // Set last, since both the host and the symbol settings may have put another presentation into
    // the record.
    display.presentation = Presentation::kSolid;
    ModelView view;
    setCurrentViewDirection(view);
    buildBodyModel(model, view, display);
}

void ZIRNAccessory::drawAccessoryGraphics(AcGiWorldDraw* worldDraw, AcGiViewportDraw* viewportDraw,
                                          RegenType regenType) {
    za2optionstype display;
    getDisplayTraits(display, Presentation::kDoubleLine);
    ModelView view;
    // Without a viewport the view keeps its initial state.
    if (viewportDraw) {
        setViewFromViewport(view, *viewportDraw);
    }
    GeometryModel model;
    buildBodyModel(model, view, display);

    // Both conditions must hold before pieces are sorted by layer; in other cases the drawer gets
    // a null map.
    const bool explodes = regenType == RegenType::kExplode && isExplodeCommandRunning();
    ExplodeLayerMap* layers = explodes ? explodeLayerMapOf(worldDraw, layerId()) : nullptr;
    // The drawer is given the address of `model`. Declared after it, the drawer is destroyed
    // first, so the model outlives it.
    const AutoDrawer drawer(worldDraw, viewportDraw, this, &model, layers, display.presentation);
}
