// How layers, colours, linetypes and lineweights are derived from the catalogue.

#include "pathway/base/pathway_object.h"

#include "drawing/coordinates/floor_frame.h"
#include "drawing/styles/entity_defaults.h"
#include "drawing/styles/symbol_tables.h"
#include "parts/part_dwp.h"
#include "pathway/base/class_code.h"
#include "pathway/base/style_codes.h"
#include "platform/host/database/symbol_records.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/zor/project_link.h"
#include "platform/records/style_records.h"
#include "platform/records/viewport_records.h"
#include "project/project.h"

namespace {

/// `fallback` when the drawing has none of that name.
AcDbObjectId linetypeNamed(std::u16string_view name, AcDbObjectId fallback = {}) {
    AcDbObjectId id;
    // An empty name is not looked up at all and goes straight to the fallback, which is a null id
    // unless the caller gives one.
    return !name.empty() && getLinetypeId(name, id) == Acad::eOk ? id : fallback;
}

// Colours, lineweights and the insulation linetype mode come from the catalogue as int, but the
// styles hold them in 16 bits. Larger values would not survive.
std::int16_t narrow(int value) {
    return static_cast<std::int16_t>(value);
}

}  // namespace

char ZIRNPathwayObject::getClassCode() const {
    return classCodeOf(partType(), systemType());
}

// The catalogue is asked with the position in floor coordinates, so the record's position must be
// replaced before the lookup. A return of 0 means that a definition was found.
bool ZIRNPathwayObject::findStyleDefinition(vyllayerinfotype& definition) const {
    PartDwp record(*this, RecordMode::kGeneral);
    record.position = toFloorPoint(position());
    return ser_layerOfPart(getClassCode(), record, definition) == 0;
}

// Empty when the catalogue has no style for this serie, so callers need a fallback of their own.
std::optional<InsulationStyle> ZIRNPathwayObject::getInsulationStyle() const {
    return zpinsu_find_STB(serieKindOf(systemType()), serieKey_);
}

// Derives the styles anew from the catalogue. False means that there was no project or no
// definition, or that ensureLayer reported so for the main layer. From kLinetypesOnly upwards only
// linetypes are renewed, and the result is then true once a definition is found.
bool ZIRNPathwayObject::invalidateCaches(int mode) {
    if (!ZIRNProject::ofDatabase()) {
        return false;
    }
    ZIRNPart::invalidateCaches(mode);
    if (!vyp_isProjectOpen()) {
        return false;
    }
    applyCurDwgLayerTableChanges();

    vyllayerinfotype definition;
    // Without a definition the object falls back to the database defaults, and its old colours and
    // layers are dropped rather than left stale.
    if (!findStyleDefinition(definition)) {
        applyDatabaseDefaults(*this);
        resetStyles();
        return false;
    }
    bool isOnItsLayer = true;
    if (mode < kLinetypesOnly) {
        isOnItsLayer = takeLayers(definition);
        // Must run before the insulation step, which falls back on the colour and lineweight of
        // the double line's first style set here.
        takeColoursAndLineweights(definition);
        takeInsulationColoursAndLineweights(definition);
    }
    // Must run before takeInsulationLinetype, which may copy the outline's linetype.
    takeLinetypes(definition);
    takeInsulationLinetype(definition);
    return isOnItsLayer;
}

void ZIRNPathwayObject::takeStylesBeside(const ZIRNPathwayObject& run) {
    // The object first tries to derive its own styles. The run's are copied only when that fails
    // with no project open; with an open project but no definition, the defaults set by
    // invalidateCaches stay.
    if (!invalidateCaches() && !vyp_isProjectOpen()) {
        setPropertiesFrom(run);
        styles_ = run.styles_;
        layers_ = run.layers_;
    }
}

void ZIRNPathwayObject::resetStyles() {
    // The linetypes of the double line outlive the reset, so they are saved before styles_ is
    // overwritten. Colours, lineweights and the other linetypes go back to their defaults, and the
    // layer ids become null.
    const KindStyle doubleLine = styles_.doubleLine;
    styles_ = {.insulationLinetypeMode = InsulationLinetypeMode::kOfOutline};
    styles_.doubleLine.first.linetype = doubleLine.first.linetype;
    styles_.doubleLine.second.linetype = doubleLine.second.linetype;
    layers_ = {};
}

bool ZIRNPathwayObject::takeLayers(const vyllayerinfotype& definition) {
    AcDbObjectId mainLayer;
    // Only this call passes the object itself, and only its result is returned. The id of the main
    // layer is not kept in layers_.
    const bool isOnItsLayer = ensureLayer(definition, LayerKind::kMain, false, this, mainLayer);
    for (int kind = LayerKind::kSingleLine; kind <= LayerKind::kInsulation; ++kind) {
        // Kinds are stored one place down, so kSingleLine is found at kSingleLine - 1. Each reader
        // of layers_ must use the same shift.
        ensureLayer(definition, kind, false, nullptr, layers_[kind - 1]);
    }
    return isOnItsLayer;
}

void ZIRNPathwayObject::takeColoursAndLineweights(const vyllayerinfotype& definition) {
    // kOfSystem is a marker, not a colour, and is replaced by the project's colour for the system.
    // The project is used unchecked here, so a caller must have made sure that there is one, as
    // invalidateCaches does.
    setColorIndex(definition.colour == ColourCode::kOfSystem
                      ? ZIRNProject::ofDatabase()->systemColor(systemId_, baseSystemType())
                      : definition.colour);
    setLineWeight(static_cast<AcDb::LineWeight>(definition.lineweight));

    const auto take = [](LineStyle& line, int colour, int lineweight) {
        line.colour = narrow(colour);
        line.lineweight = narrow(lineweight);
    };
    // In the definition's names, suffix 1 belongs to the single line, 2 to the double line and 3
    // to the solid presentation.
    take(styles_.singleLine.first, definition.firstColour1, definition.firstLineweight1);
    take(styles_.doubleLine.first, definition.firstColour2, definition.firstLineweight2);
    take(styles_.solid.first, definition.firstColour3, definition.firstLineweight3);
    take(styles_.singleLine.second, definition.secondColour1, definition.secondLineweight1);
    take(styles_.doubleLine.second, definition.secondColour2, definition.secondLineweight2);
    take(styles_.solid.second, definition.secondColour3, definition.secondLineweight3);
}

void ZIRNPathwayObject::takeLinetypes(const vyllayerinfotype& definition) {
    applyLinetypeOrDefaults(*this, definition.linetype.str());

    // An empty name means the linetype of the system. A name that the drawing lacks gives a null
    // id instead, without falling back to the system. Second lines have no such default, so an
    // empty name leaves them null.
    const auto namedOrOfSystem = [this](const std::u16string& name) {
        return name.empty() ? ZIRNProject::ofDatabase()->systemLinetype(systemId_, baseSystemType())
                            : linetypeNamed(name);
    };
    styles_.singleLine.first.linetype = namedOrOfSystem(definition.firstLinetype1.str());
    styles_.doubleLine.first.linetype = namedOrOfSystem(definition.firstLinetype2.str());
    styles_.singleLine.second.linetype = linetypeNamed(definition.secondLinetype1.str());
    styles_.doubleLine.second.linetype = linetypeNamed(definition.secondLinetype2.str());
    // The solid's first style gets no linetype here, in keeping with setFirstLinetype, which
    // refuses one.
    styles_.solid.second.linetype = linetypeNamed(definition.secondLinetype3.str());
}

void ZIRNPathwayObject::takeInsulationColoursAndLineweights(const vyllayerinfotype& definition) {
    const std::optional<InsulationStyle> serie = getInsulationStyle();
    // Without a serie style, values marked kOfInsulation follow the outline of the double line.
    // Those styles must therefore be up to date before this runs.
    const int serieColour = serie ? serie->colour : styles_.doubleLine.first.colour;
    const int serieLineweight = serie ? serie->lineweight : styles_.doubleLine.first.lineweight;

    const auto take = [&](LineStyle& line, int colour, int lineweight) {
        line.colour = narrow(colour == ColourCode::kOfInsulation ? serieColour : colour);
        line.lineweight =
            narrow(lineweight == LineweightCode::kOfInsulation ? serieLineweight : lineweight);
    };
    take(styles_.insulation, definition.thirdColour, definition.thirdLineweight);
    take(styles_.solidInsulation, definition.thirdColour3, definition.thirdLineweight3);
}

void ZIRNPathwayObject::takeInsulationLinetype(const vyllayerinfotype& definition) {
    // Read now, so the double line's linetype must already be settled.
    const AcDbObjectId ofOutline = styles_.doubleLine.first.linetype;
    AcDbObjectId& linetype = styles_.insulation.linetype;
    const int mode = definition.thirdLinetypeMode;
    styles_.insulationLinetypeMode = narrow(mode);

    // A named linetype wins over the mode, though the mode is still stored above. If the drawing
    // lacks that name, the result is a null id and not the outline's linetype. With no name and a
    // mode outside the three below, the present linetype stays.
    if (!definition.thirdLinetype.empty()) {
        linetype = linetypeNamed(definition.thirdLinetype.str());
    } else if (mode == InsulationLinetypeMode::kOfOutline) {
        linetype = ofOutline;
    } else if (mode == InsulationLinetypeMode::kByLayer) {
        linetype = linetypeNamed(kByLayerLinetypeName);
    } else if (mode == InsulationLinetypeMode::kOfInsulation) {
        const std::optional<InsulationStyle> serie = getInsulationStyle();
        // Falls back to the outline both when the serie has no style and when the drawing lacks
        // the linetype that the serie names.
        linetype = serie ? linetypeNamed(serie->linetype, ofOutline) : ofOutline;
    }
}

void ZIRNPathwayObject::applyInsulationStyle() {
    assertWriteEnabled();
    vyllayerinfotype definition;
    // Without a project or a definition the insulation keeps what it had, unlike in
    // reapplyInsulationStyle.
    if (!ZIRNProject::ofDatabase() || !findStyleDefinition(definition)) {
        return;
    }
    ensureLayer(definition, LayerKind::kInsulation, false, nullptr,
                layers_[LayerKind::kInsulation - 1]);
    takeInsulationColoursAndLineweights(definition);
    takeInsulationLinetype(definition);
}

void ZIRNPathwayObject::reapplyInsulationStyle() {
    assertWriteEnabled();
    LineStyle& insulation = styles_.insulation;
    LineStyle& solid = styles_.solidInsulation;
    // Starts again from the outline, and this happens before the project is checked. When there is
    // no project or no definition, the insulation ends up looking like the outline.
    insulation = styles_.doubleLine.first;
    // The linetype is not listed, so the solid insulation returns to the default one.
    solid = {.colour = insulation.colour, .lineweight = styles_.solid.first.lineweight};

    vyllayerinfotype definition;
    if (!ZIRNProject::ofDatabase() || !findStyleDefinition(definition)) {
        return;
    }
    const std::optional<InsulationStyle> serie = getInsulationStyle();
    styles_.insulationLinetypeMode = narrow(definition.thirdLinetypeMode);
    if (!definition.thirdLinetype.empty()) {
        insulation.linetype = linetypeNamed(definition.thirdLinetype.str());
    } else if (serie && definition.thirdLinetypeMode == InsulationLinetypeMode::kOfInsulation) {
        // The insulation already holds the outline's linetype, which therefore serves as the
        // fallback. Other modes leave it as it is.
        insulation.linetype = linetypeNamed(serie->linetype, insulation.linetype);
    }

    // Resolves the two markers. kOfInsulation takes the serie's colour, or the present one without
    // a serie, and kKeep takes the present one. Anything else is a colour in its own right.
    const auto colourFor = [&](int wanted, int present) {
        if (wanted == ColourCode::kOfInsulation) {
            return narrow(serie ? serie->colour : present);
        }
        return narrow(wanted == ColourCode::kKeep ? present : wanted);
    };
    const auto lineweightFor = [&](int wanted, int present) {
        if (wanted == LineweightCode::kOfInsulation) {
            return narrow(serie ? serie->lineweight : present);
        }
        return narrow(wanted == LineweightCode::kKeep ? present : wanted);
    };
    insulation.colour = colourFor(definition.thirdColour, insulation.colour);
    // The present colour passed here is the one that the line above has just resolved, so the
    // order matters. If the insulation becomes 3 and the solid says kKeep, both are 3. The solid's
    // lineweight below starts from its own value instead.
    solid.colour = colourFor(definition.thirdColour3, insulation.colour);
    insulation.lineweight = lineweightFor(definition.thirdLineweight, insulation.lineweight);
    solid.lineweight = lineweightFor(definition.thirdLineweight3, solid.lineweight);
}

void ZIRNPathwayObject::updateFromProductDatabase(LayerIdSet& done) {
    assertWriteEnabled();
    vyllayerinfotype definition;
    if (!findStyleDefinition(definition)) {
        return;
    }
    // The main layer is not among these kinds and is left alone. The same set goes into each call,
    // so it carries over between kinds and between objects that are given it.
    for (int kind = LayerKind::kSingleLine; kind <= LayerKind::kInsulation; ++kind) {
        updateKindLayer(definition, kind, layers_[kind - 1], done);
    }
}

AcDbObjectId ZIRNPathwayObject::getKindLayerId(int kind) const {
    assertReadEnabled();
    // The insulation layer is held in layers_ too, but it is not a display kind. Asking for it,
    // for the main layer or for an unknown kind gives a null id.
    const bool isDisplayKind = kind >= LayerKind::kSingleLine && kind <= LayerKind::kSolid;
    return isDisplayKind ? layers_[kind - 1] : AcDbObjectId();
}

// Makes the single line and the solid look like the double line. Lineweights are not copied, so
// each kind keeps its own.
void ZIRNPathwayObject::copyKindStyles() {
    assertWriteEnabled();
    const KindStyle& source = styles_.doubleLine;
    for (KindStyle* kind : {&styles_.singleLine, &styles_.solid}) {
        kind->first.colour = source.first.colour;
        kind->second.colour = source.second.colour;
        kind->second.linetype = source.second.linetype;
    }
    // Outside the loop because the solid's first style takes no linetype.
    styles_.singleLine.first.linetype = source.first.linetype;
}

void ZIRNPathwayObject::defaultZeroColours() {
    assertWriteEnabled();
    // By-block is colour number 0, so a colour that was never set reads as by-block and is made
    // white.
    if (colorIndex() == AcDb::kColorByBlock) {
        setColorIndex(kWhite);
    }
    for (LineStyle* line :
         {&styles_.singleLine.first, &styles_.singleLine.second, &styles_.doubleLine.first,
          &styles_.doubleLine.second, &styles_.solid.first, &styles_.solid.second,
          &styles_.insulation, &styles_.solidInsulation}) {
        if (line->colour == AcDb::kColorByBlock) {
            line->colour = kWhite;
        }
    }
}

// Checks write access even when the kind turns out to be unknown. The pointer leads into styles_
// itself, so what is written through it takes effect at once.
ZIRNPathwayObject::KindStyle* ZIRNPathwayObject::writableKindStyle(int displayKind) {
    assertWriteEnabled();
    switch (displayKind) {
        case Presentation::kSingleLine:
            return &styles_.singleLine;
        case Presentation::kDoubleLine:
            return &styles_.doubleLine;
        case Presentation::kSolid:
            return &styles_.solid;
        default:
            return nullptr;
    }
}

// An unknown display kind is ignored without notice, here and in the setters below.
void ZIRNPathwayObject::setFirstColour(int colour, int displayKind) {
    if (KindStyle* style = writableKindStyle(displayKind)) {
        style->first.colour = narrow(colour);
    }
}

void ZIRNPathwayObject::setSecondColour(int colour, int displayKind) {
    if (KindStyle* style = writableKindStyle(displayKind)) {
        style->second.colour = narrow(colour);
    }
}

void ZIRNPathwayObject::setFirstLinetype(AcDbObjectId linetype, int displayKind) {
    // The solid's first style is skipped here, while setSecondLinetype does accept the solid.
    if (KindStyle* style = writableKindStyle(displayKind); style && style != &styles_.solid) {
        style->first.linetype = linetype;
    }
}

void ZIRNPathwayObject::setSecondLinetype(AcDbObjectId linetype, int displayKind) {
    if (KindStyle* style = writableKindStyle(displayKind)) {
        style->second.linetype = linetype;
    }
}

void ZIRNPathwayObject::setFirstLineweight(int lineweight, int displayKind) {
    if (KindStyle* style = writableKindStyle(displayKind)) {
        style->first.lineweight = narrow(lineweight);
    }
}

void ZIRNPathwayObject::setSecondLineweight(int lineweight, int displayKind) {
    if (KindStyle* style = writableKindStyle(displayKind)) {
        style->second.lineweight = narrow(lineweight);
    }
}
