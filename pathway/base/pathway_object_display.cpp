// What a pathway object is drawn with: its display record, and the style of each line kind.

#include "pathway/base/pathway_object.h"

#include "drawing/styles/draw_traits_table.h"
#include "drawing/styles/symbol_tables.h"
#include "drawing/text/label_text.h"
#include "drawing/text/text_conversion.h"
#include "parts/part_line_styles.h"
#include "parts/symbol_settings.h"
#include "pathway/base/style_codes.h"
#include "platform/host/database/database.h"
#include "platform/host/database/open_object.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/util/classify.h"
#include "platform/libraries/zor/project_data.h"
#include "platform/records/line_kinds.h"
#include "project/project.h"
#include "project/xrefs.h"

namespace {

using Slot = PartLineStyles;

/// How the project and a part's own mode say what `InsulationMode` says to the shape library.
enum InsulationCode { kWithPart = 1, kHidden = 2, kAlone = 3 };

// The line kinds that parts alone draw with.
constexpr int kUnsorted = 0;
constexpr int kDetailOfSystem = 5;
constexpr int kSecondOutline = 8;
constexpr int kSymbol = 9;
constexpr int kFirstMedium = 11;
constexpr int kSecondMedium = 12;

/// The extra values of entity, outline, details, insulation and the spare slot.
constexpr std::array<std::int32_t, 5> kExtras{3, 2, 4, 6, 5};
// Replaces all five values of `kExtras` when a solid is drawn.
constexpr std::int32_t kSolidExtra = 6;

/// The first of the bits that is set in the flags; 0 for none.
std::uint16_t firstSet(std::uint32_t flags, std::initializer_list<std::uint16_t> bits) {
    // The order of the list is the order of preference, not the order of the bits in the flags.
    // With flags 0x600 and the list 0x10, 0x200, 0x400, the result is 0x200, although 0x400 is set
    // too. What comes back is the bit itself, not its position.
    const auto found = std::ranges::find_if(bits, [flags](int bit) { return flags & bit; });
    return found == bits.end() ? 0 : *found;
}

// Centre lines keep both of their bits, so round and rectangular ducts can be on together, while
// each choice keeps a single bit or 0. In `choice3` 0x40 wins over 0x20, and in `choice4` 0x100
// wins over 0x80.
void fillDuctChoices(za2optionstype& display, std::uint32_t flags) {
    display.centreLines = flags & (CentreLines::kRoundDucts | CentreLines::kRectangularDucts);
    display.choice1 = firstSet(flags, {0x10, 0x200, 0x400});
    display.choice3 = firstSet(flags, {0x40, 0x20});
    display.choice4 = firstSet(flags, {0x100, 0x80});
}

void fillPipeChoices(za2optionstype& display, std::uint32_t flags) {
    display.centreLines = flags & CentreLines::kPipes;
    display.choice2 = firstSet(flags, {0x1000, 0x2000});
}

// Any code other than 1 and 3 gives no insulation, which covers `kHidden` as well as values
// outside the enum.
std::int16_t insulationModeOf(int code) {
    return code == kWithPart ? InsulationMode::kWithPart
           : code == kAlone  ? InsulationMode::kAlone
                             : InsulationMode::kNone;
}

/// As the object's own drawing knows the system, else as the working one does.
AcDbObjectId systemLinetypeOf(const ZIRNPathwayObject& object, AcDbObjectId fallback) {
    const ZIRNProject* project = XRefProjectCache::get(object.database());
    if (!project) {
        project = ZIRNProject::ofDatabase();
    }
    // The fallback is used only when neither drawing has a project; a project that is found has
    // the last word.
    return project ? project->systemLinetype(object.systemId(), object.baseSystemType()) : fallback;
}

/// A device between two media, such as a radiator, shows both of their colours.
void fillMediumColours(PartLineStyles& styles, const ZIRNPathwayObject& object,
                       const std::array<std::int16_t, 3>& systemColours) {
    const int type = object.baseSystemType();
    // A sprinkler's colour depends on its product and size; other systems get theirs from the type
    // alone.
    const int own = type == SystemType::kSprinkler
                        ? ser_sprinklerColourChoice(object.getProductCode(), object.getDuctSize())
                        : systemLineIndexOf(type);
    const bool hasPartner = Classify::systypeIsHeat(type) || Classify::systypeIsWater(type);
    // The partner of index 0 is 1, and the partner of 1 or 2 is 0, so the two media differ.
    const int partner = own == 0 ? 1 : 0;
    styles.colours[Slot::kFirstMedium] = systemColours.at(own);
    // Without a partner both slots get the same colour, so the two medium line kinds look alike.
    // `at` throws if the index falls outside the three system colours.
    styles.colours[Slot::kSecondMedium] = systemColours.at(hasPartner ? partner : own);
}

/// `lineKind` is one of the first three slots.
void applyStatusStyle(PartLineStyles& styles, int statusId, int systemType, int lineKind) {
    // A status with this lineweight leaves the part's own one in place.
    constexpr int kLineweightOfPart = 212;
    const int lineCode = ser_statusLineCode(systemType, lineKind);
    const bool isOutline = lineKind == Slot::kOutline;

    AcDbObjectId linetype;
    const astr name = vyp_status_get_lineType(statusId, lineCode);
    // A status that names no linetype, or one that can't be found, leaves the linetype chosen
    // earlier.
    if (!name.empty() && getLinetypeId(narrowToUstr(name), linetype) == Acad::eOk) {
        styles.linetypes[lineKind] = linetype;
        // The second outline and the symbol follow the outline, so a status changes the three
        // together. Insulation keeps its own linetype, though it does take the status colour
        // below.
        if (isOutline) {
            styles.linetypes[Slot::kSecondOutline] = styles.linetypes[Slot::kSymbol] = linetype;
        }
    }

    const int colour = vyp_status_get_lineColor(statusId, lineCode);
    // A negative colour and the two special codes mean that the status has no colour of its own,
    // so the part's stays.
    if (colour >= 0 && colour != kNoStatusColour && colour != ColourCode::kOfSystem) {
        styles.colours[lineKind] = static_cast<std::uint16_t>(colour);
        if (isOutline) {
            // The colour spreads further than the linetype: insulation and both media take it too,
            // which hides the difference between the media of a radiator.
            for (const int slot : {Slot::kSecondOutline, Slot::kSymbol, Slot::kInsulation,
                                   Slot::kFirstMedium, Slot::kSecondMedium}) {
                styles.colours[slot] = styles.colours[lineKind];
            }
        }
    }

    const int lineweight = vyp_status_get_lineWeight(statusId, lineCode);
    // Nothing is copied to other slots here: `fillDrawTraits` draws the second outline with the
    // outline's lineweight and the symbol with the default one.
    if (lineweight != kNoStatusLineweight && lineweight != kLineweightOfPart) {
        styles.lineweights[lineKind] = static_cast<std::int16_t>(lineweight);
    }
}

}  // namespace

int ZIRNPathwayObject::presentationMode() const {
    assertReadEnabled();
    return presentationMode_;
}

// The object must be open for writing. The mode is kept in one byte, so it has to lie between 0
// and 255.
void ZIRNPathwayObject::setPresentationMode(int mode) {
    assertWriteEnabled();
    presentationMode_ = static_cast<std::uint8_t>(mode);
}

int ZIRNPathwayObject::insulationDisplayMode() const {
    assertReadEnabled();
    return insulationDisplayMode_;
}

void ZIRNPathwayObject::setInsulationDisplayMode(int mode) {
    assertWriteEnabled();
    insulationDisplayMode_ = static_cast<std::uint8_t>(mode);
    // These values belong to the previous mode, so they are reset whenever a mode is set, even the
    // same one again.
    insulationShorts_ = {};
}

// An own mode of 0 means that the project decides, by its duct or its pipe setting. Other modes
// are capped at `kAlone`, so an own mode of 5 gives 3 here, whereas `getDisplayTraits` passes the
// 5 on uncapped.
int ZIRNPathwayObject::insulationDisplayCode(const ProjectDisplaySettings& settings) const {
    if (insulationDisplayMode() != 0) {
        return std::min<int>(insulationDisplayMode_, kAlone);
    }
    return Classify::systypeIsDuctwork(systemType_) ? settings.ductInsulation
                                                    : settings.pipeInsulation;
}

int ZIRNPathwayObject::symbolKind(int presentation) {
    return normaliseDisplayMode(presentation);
}

// Project settings give the base, and the part's own insulation mode goes before them.
// `displayKind` matters only when `styles` is given, as it does no more than choose among the
// part's line styles.
void ZIRNPathwayObject::getDisplayTraits(za2optionstype& display, int displayKind,
                                         PartLineStyles* styles) const {
    ProjectDisplaySettings settings;
    SystemDrawInfo system;
    // An object whose own drawing can't supply the system's data, or that is in no drawing yet, is
    // drawn with that of the working drawing.
    if (!getSystemDrawInfo(database(), systemId(), settings, system)) {
        getSystemDrawInfo(acdbWorkingDatabase(), systemId_, settings, system);
    }

    // The record is emptied first, so whatever is not set below keeps its cleared value and
    // nothing is left from an earlier part.
    display.clear();
    display.openEndArrows = settings.openEndArrows;
    display.symbolSize = settings.symbolSize;
    display.centreLineMinDiameter = settings.centreLineMinDiameter;
    display.realDiameterAbove = settings.realDiameterAbove;
    display.overrideColour = settings.overrideColour;
    // Here an own mode that is unknown shows no insulation, and so leaves the part its outline.
    display.insulationMode = insulationModeOf(
        insulationDisplayMode() != 0 ? insulationDisplayMode() : insulationDisplayCode(settings));
    // Only one family of fields is filled. For a duct the pipe presentation and pipe insulation
    // stay cleared, and the reverse holds for a pipe, while the shared `presentation` and
    // `insulationMode` are set either way.
    if (Classify::systypeIsDuctwork(systemType_)) {
        fillDuctChoices(display, settings.displayFlags);
        display.presentation = display.ductPresentation = symbolKind(settings.ductPresentation);
        display.ductInsulation = display.insulationMode;
    } else {
        fillPipeChoices(display, settings.displayFlags);
        display.presentation = display.pipePresentation = symbolKind(settings.pipePresentation);
        display.pipeInsulation = display.insulationMode;
    }
    if (styles) {
        fillLineStyles(*styles, displayKind, settings, system.colours);
    }
}

void ZIRNPathwayObject::fillLineStyles(PartLineStyles& styles, int displayKind,
                                       const ProjectDisplaySettings& settings,
                                       const std::array<std::int16_t, 3>& systemColours) const {
    // Any kind other than solid and single line falls back to the double line style.
    const bool isSolid = displayKind == Presentation::kSolid;
    const KindStyle& kind = isSolid                                    ? styles_.solid
                            : displayKind == Presentation::kSingleLine ? styles_.singleLine
                                                                       : styles_.doubleLine;
    const AcDbObjectId systemLinetype = systemLinetypeOf(*this, settings.secondLinetypeId);
    // Turns the codes in a stored line style into real values. A missing linetype becomes the
    // system's, and from `kOffset` upwards the part's own linetype is ignored even when it has
    // one. The lineweight passes through unchanged.
    const auto resolved = [&](LineStyle line) {
        if (line.linetype.isNull() || systemType_ >= SystemType::kOffset) {
            line.linetype = systemLinetype;
        }
        if (line.colour == ColourCode::kOfSystem) {
            line.colour = systemColours[systemColourIndexOf(systemType_)];
        }
        return line;
    };
    const LineStyle outline = resolved(kind.first);
    const LineStyle detail = resolved(kind.second);

    // The order counts from here on. The codes that refer to the outline are replaced first, with
    // outline values that are already resolved; `resolved` then deals with what is left, such as a
    // colour taken from the system.
    LineStyle insulation = isSolid ? styles_.solidInsulation : styles_.insulation;
    // A missing linetype has to be caught here, or `resolved` would give the insulation the
    // system's linetype instead of the outline's.
    if (insulation.linetype.isNull() ||
        styles_.insulationLinetypeMode == InsulationLinetypeMode::kOfOutline) {
        insulation.linetype = outline.linetype;
    }
    if (insulation.colour == ColourCode::kOfOutline) {
        insulation.colour = outline.colour;
    }
    if (insulation.lineweight == LineweightCode::kOfOutline) {
        insulation.lineweight = outline.lineweight;
    }
    insulation = resolved(insulation);

    const auto put = [&](int slot, AcDbObjectId linetype, int colour) {
        styles.linetypes[slot] = linetype;
        styles.colours[slot] = static_cast<std::uint16_t>(colour);
    };
    // The entity slot holds the ordinary properties of the drawing object, apart from a missing
    // linetype, which becomes the system's.
    put(Slot::kEntity, linetypeId().isNull() ? systemLinetype : linetypeId(), colorIndex());
    put(Slot::kOutline, outline.linetype, outline.colour);
    put(Slot::kDetail, detail.linetype, detail.colour);
    put(Slot::kSecondOutline, outline.linetype, outline.colour);
    // The symbol mixes two sources: the system's linetype with the outline's colour.
    put(Slot::kSymbol, systemLinetype, outline.colour);
    put(Slot::kHidden, settings.defaultLinetypeId, settings.defaultColor);
    put(Slot::kInsulation, insulation.linetype, insulation.colour);
    // This slot gets a linetype and no colour, so a line kind that uses it must take its colour
    // from elsewhere, as `fillDrawTraits` does with the detail's colour or white.
    styles.linetypes[Slot::kSystem] = systemLinetype;
    fillMediumColours(styles, *this, systemColours);

    styles.lineweights[Slot::kEntity] = static_cast<std::int16_t>(lineWeight());
    styles.lineweights[Slot::kOutline] = outline.lineweight;
    styles.lineweights[Slot::kDetail] = detail.lineweight;
    // Insulation has one slot for linetype and colour and another, `kInsulationWeight`, for its
    // lineweight and extra value; the two must not be mixed up.
    styles.lineweights[Slot::kInsulationWeight] = insulation.lineweight;
    styles.layers = layers_;
    styles.extras = kExtras;
    if (isSolid) {
        styles.extras.fill(kSolidExtra);
    }
}

// Builds the styles in layers, where a later step overrides an earlier one: the part's own styles,
// then the status, then the insulation of the carrier. `fillDrawTraits` and `fillStyleRecord` both
// start from this result, so what is drawn and what is put in a record agree.
PartLineStyles ZIRNPathwayObject::drawnLineStyles(int displayKind) const {
    PartLineStyles styles;
    za2optionstype display;
    getDisplayTraits(display, displayKind, &styles);
    getDrawLinetype(styles);
    fillDisplayDefaults(styles);
    // A status that is no longer in the table is treated like none, and the part keeps its own
    // look.
    if (const int status = statusId(); status > 0 && vyp_status_find_index(status) >= 0) {
        for (const int lineKind : {Slot::kEntity, Slot::kOutline, Slot::kDetail}) {
            applyStatusStyle(styles, status, systemType_, lineKind);
        }
    }
    // The carrier goes through all these steps itself, its status and its own carrier included, so
    // a chain of carriers must not lead back to this object. Only insulation is taken over, and
    // since this comes last, the carrier's insulation colour wins over the one that this part's
    // status has set.
    if (const AcDbObjectPointer<ZIRNPathwayObject> carrier{insulationCarrier()}) {
        const PartLineStyles carried = carrier->drawnLineStyles(displayKind);
        styles.linetypes[Slot::kInsulation] = carried.linetypes[Slot::kInsulation];
        styles.colours[Slot::kInsulation] = carried.colours[Slot::kInsulation];
        styles.lineweights[Slot::kInsulationWeight] = carried.lineweights[Slot::kInsulationWeight];
    }
    return styles;
}

void ZIRNPathwayObject::fillDrawTraits(DrawTraitsTable& table) {
    const PartLineStyles styles = drawnLineStyles(static_cast<int>(table.regenType()));
    // Both bindings need exactly as many names as there are members, so a new member or layer
    // stops the compilation here. The names also follow the order of declaration, so swapping two
    // layers of the same type would go unnoticed.
    const auto& [linetypes, colours, layers, lineweights, extras] = styles;
    const auto& [entityLayer, outlineLayer, detailLayer, insulationLayer] = layers;
    const int outlineWeight = lineweights[Slot::kOutline];
    const int detailWeight = lineweights[Slot::kDetail];
    const int detailExtra = extras[Slot::kDetail];
    // Linetype and colour have separate slots because several line kinds mix them: the first
    // medium, for example, has the detail's linetype with a medium's colour.
    const auto set = [&](int kind, AcDbObjectId layer, int linetypeSlot, int colourSlot,
                         int lineweight, int extra) {
        table.setEntry(kind, layer, styles.linetypes[linetypeSlot], styles.colours[colourSlot],
                       lineweight, extra);
    };

    set(LineKind::kEntity, entityLayer, Slot::kEntity, Slot::kEntity, lineweights[Slot::kEntity],
        extras[Slot::kEntity]);
    set(LineKind::kOutline, outlineLayer, Slot::kOutline, Slot::kOutline, outlineWeight,
        extras[Slot::kOutline]);
    set(LineKind::kDetail, detailLayer, Slot::kDetail, Slot::kDetail, detailWeight, detailExtra);
    set(LineKind::kInsulation, insulationLayer, Slot::kInsulation, Slot::kInsulation,
        lineweights[Slot::kInsulationWeight], extras[Slot::kInsulationWeight]);
    set(LineKind::kHidden, {}, Slot::kHidden, Slot::kHidden, kDefaultLineweight,
        Slot::kHiddenExtra);
    set(kDetailOfSystem, detailLayer, Slot::kSystem, Slot::kDetail, detailWeight, detailExtra);
    set(kSecondOutline, outlineLayer, Slot::kSecondOutline, Slot::kSecondOutline, outlineWeight,
        detailExtra);
    set(kSymbol, outlineLayer, Slot::kSymbol, Slot::kSymbol, kDefaultLineweight, detailExtra);
    set(kFirstMedium, detailLayer, Slot::kDetail, Slot::kFirstMedium, detailWeight, detailExtra);
    set(kSecondMedium, detailLayer, Slot::kDetail, Slot::kSecondMedium, detailWeight, detailExtra);
    set(kUnsorted, insulationLayer, Slot::kSymbol, Slot::kInsulation, kDefaultLineweight,
        extras[Slot::kOutline]);
    // Set directly and not through `set`, because the axis has a fixed colour that comes from no
    // slot.
    table.setEntry(LineKind::kAxis, {}, linetypes[Slot::kSystem], kWhite, kDefaultLineweight,
                   detailExtra);
}

void ZIRNPathwayObject::fillStyleRecord(PartStyleRecord& style) const {
    // The caller must have set `displayKind` in the record beforehand, as it selects the styles
    // that are copied.
    const PartLineStyles styles = drawnLineStyles(style.displayKind);
    // The order of these five is that of the record and not of the slots, so a slot number can't
    // be used as an index into it.
    style.colours = {styles.colours[Slot::kEntity], styles.colours[Slot::kOutline],
                     styles.colours[Slot::kDetail], styles.colours[Slot::kSecondOutline],
                     styles.colours[Slot::kInsulation]};
    style.lineweights = styles.lineweights;
    getLinetypeName(styles.linetypes[Slot::kEntity], style.linetypeName);
    // This comes last, so a custom part's changes apply to a record that is already complete.
    if (partType() == PartType::kCustom) {
        applyCustomLineStyle(style);
    }
}

// No line styles are requested, so the display kind passed below has no influence on the result.
za2optionstype ZIRNPathwayObject::symbolDisplay(int presentation,
                                                const SymbolSettings& settings) const {
    za2optionstype display;
    getDisplayTraits(display, Presentation::kDoubleLine);
    fillSymbolRecord(display, settings, baseSystemType());
    // Set after the traits, since these fill in the project's presentation. The separate duct or
    // pipe presentation still holds the project's value.
    display.presentation = static_cast<std::int16_t>(symbolKind(presentation));
    return display;
}
