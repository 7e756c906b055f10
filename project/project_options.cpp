// A project's display settings, preferences and design options, in the forms that others want.

#include "drawing/styles/symbol_tables.h"
#include "drawing/text/text_conversion.h"
#include "platform/host/database/database.h"
#include "platform/host/editor/command_line.h"
#include "platform/libraries/util/user_settings.h"
#include "platform/libraries/zor/settings.h"
#include "project/project.h"
#include "project/viewports/drawing_options.h"
#include "store/variable_ids.h"

namespace {

// The size lives in the user's settings as well as in the project's options. `searchCircleSize`
// brings the two into line.
constexpr char kSearchCircleSetting[] = "UserPreferences\\SearchCircleSize";
// Sizes up to and including this one count as not set, so a stored 0 is never used as a circle.
constexpr double kSmallestSearchCircle = 0.01;

/// The insulation codes of `ProjectOptions::modeFlags`.
constexpr std::int8_t kInsulationWithPart = 1;
constexpr std::int8_t kInsulationAlone = 3;

// Returns the first bit in the order of `choices` that is set in `flags`, or 0 when none is. The
// order therefore decides when a record has several exclusive bits set. The default flags 0x111
// with the choices 0x10, 0x200 and 0x400 give 0x10.
std::uint16_t firstSetBit(std::uint16_t flags, std::initializer_list<std::uint16_t> choices) {
    const auto found = std::ranges::find_if(choices, [flags](auto bit) { return flags & bit; });
    return found == choices.end() ? 0 : *found;
}

// Any code but solid and double line, a negative one included, becomes single line, so the shape
// library gets one of three values whatever the record holds.
std::uint8_t presentationOf(std::int8_t mode) {
    const bool isKnown = mode == Presentation::kSolid || mode == Presentation::kDoubleLine;
    return isKnown ? mode : Presentation::kSingleLine;
}

// Codes other than 1 and 3 mean no insulation. With the default `modeFlags` of {2, 1, 1, 2}, ducts
// have 1 and get `kWithPart`, while pipes have 2 and get `kNone`.
std::uint8_t insulationOf(std::int8_t mode) {
    switch (mode) {
        case kInsulationWithPart:
            return InsulationMode::kWithPart;
        case kInsulationAlone:
            return InsulationMode::kAlone;
        default:
            return InsulationMode::kNone;
    }
}

// `code` is what the entry of an option block must hold. The two texts serve only the message
// shown when it does not.
struct RequiredKind {
    std::int16_t code;
    const char* group;
    const char* line;
};

// The order counts, because `checkOptionBlock` pairs these with the entries of the block by
// position. The default case answers with the sewer kinds, as `currentBlockOf` answers with the
// sewer block, and the two switches have to stay in step.
std::vector<RequiredKind> requiredKindsOf(Discipline discipline) {
    using namespace SystemType;
    switch (discipline) {
        case Discipline::kHeating:
            return {{kHeatingFlow, "heating", "heat"}, {kHeatingReturn, "heating", "heat return"}};
        case Discipline::kWater:
            return {{kColdWater, "water", "water"},
                    {kHotWater, "water", "warm water"},
                    {kCirculationWater, "water", "circ water"}};
        case Discipline::kSprinkler:
            return {{kSprinkler, "sprinkler", "sprinkler"}};
        default:
            return {{kSewer, "sewer", "sewer"}};
    }
}

/// With the fall that the user has set now.
OptionBlock& currentBlockOf(OptionBlocks& blocks, Discipline discipline) {
    switch (discipline) {
        case Discipline::kHeating:
            return blocks.heating;
        case Discipline::kWater:
            return blocks.water;
        case Discipline::kSprinkler:
            // Value 0 is written into the project's own block and not into a copy, so merely
            // asking for the options updates the record.
            blocks.sprinkler.values.set(0, Reg_GetSprinklerFall());
            return blocks.sprinkler;
        default:
            blocks.sewer.values.set(0, Reg_GetSewerFall());
            return blocks.sewer;
    }
}

}  // namespace

// Hands out the project's own codes and flags unconverted, unlike `getDisplayOptions`. It does not
// ask whether the project is loaded: `ProjectDisplaySettings::builtIn` calls it on a fresh project
// to get the defaults.
void ZIRNProject::getAnnotationSettings(ProjectDisplaySettings& settings) const {
    const ProjectOptions& options = record_.options;
    const AcDbDatabase* database = drawing();
    // The initialisers must follow the order in which the struct declares its fields. The cast of
    // `overrideColour` turns the stored -1 into 65535, which is `kNoOverrideColour`.
    settings = {
        .defaultLinetypeId = record_.defaultLinetypeId,
        .layerId = record_.layerId,
        .secondLinetypeId = database ? database->continuousLinetype() : AcDbObjectId(),
        .defaultColor = record_.defaultColor,
        .settingWord = record_.settingWord,
        .secondColor = kDefaultProjectColour,
        .textHeight = record_.textHeight,
        .textStyleId = record_.textStyleId,
        .ductInsulation = options.modeFlags[2],
        .pipeInsulation = options.modeFlags[3],
        .ductPresentation = options.modeFlags[0],
        .pipePresentation = options.modeFlags[1],
        .displayFlags = options.displayFlags,
        .centreLineMinDiameter = static_cast<float>(options.centreLineMinDiameter),
        .realDiameterAbove = static_cast<float>(options.realDiameterAbove),
        .symbolSize = static_cast<float>(options.displayScale),
        .openEndArrows = options.openEndArrows,
        .floorLevel = static_cast<float>(record_.referencePointA.z),
        .floorHeight = static_cast<float>(record_.referencePointB.z),
        .legacyHeight1 = static_cast<float>(record_.legacyHeight1),
        .legacyHeight2 = static_cast<float>(record_.legacyHeight2),
        .showFloorRectangle = options.showFloorRectangle,
        .drawSectionMarkBoundary = options.drawSectionMarkBoundary,
        .overrideColour = static_cast<std::uint16_t>(options.overrideColour),
        .overrideLinetypeId = displayLinetypeId(),
    };
}

// Leaves `settings` untouched when the project is not loaded, so a caller has to look at the
// result before using them.
bool ZIRNProject::getAnnotationSettingsIfLoaded(ProjectDisplaySettings& settings) const {
    if (loaded_) {
        getAnnotationSettings(settings);
    }
    return loaded_;
}

void ZIRNProject::getDisplayOptions(za2optionstype& display) const {
    const ProjectOptions& options = record_.options;
    const std::uint16_t flags = options.displayFlags;
    display.clear();
    // Centre lines are no exclusive choice: the bits for round ducts, rectangular ducts and pipes
    // are passed on together, in any combination.
    display.centreLines =
        flags & (CentreLines::kRoundDucts | CentreLines::kRectangularDucts | CentreLines::kPipes);
    // The shape library takes each choice as the bit that the project has for it.
    display.choice1 = firstSetBit(flags, {0x10, 0x200, 0x400});
    display.choice2 = firstSetBit(flags, {0x1000, 0x2000});
    display.choice3 = firstSetBit(flags, {0x40, 0x20});
    display.choice4 = firstSetBit(flags, {0x100, 0x80});
    display.openEndArrows = options.openEndArrows;
    display.symbolSize = static_cast<float>(options.displayScale);
    display.ductPresentation = presentationOf(options.modeFlags[0]);
    display.pipePresentation = presentationOf(options.modeFlags[1]);
    display.ductInsulation = insulationOf(options.modeFlags[2]);
    display.pipeInsulation = insulationOf(options.modeFlags[3]);
    display.centreLineMinDiameter = static_cast<float>(options.centreLineMinDiameter);
    display.realDiameterAbove = static_cast<float>(options.realDiameterAbove);
    display.showFloorRectangle = options.showFloorRectangle;
    display.drawSectionMarkBoundary = options.drawSectionMarkBoundary;
    display.overrideColour = options.overrideColour;
    // The name is passed on only if it leads to a linetype. Otherwise the field stays as `clear`
    // left it.
    if (!displayLinetypeId().isNull()) {
        display.linetypeName = wideToAstr(options.displayLinetypeName);
    }
}

// Looks the name up anew at each call instead of keeping an id. The result is null when no name is
// set or the lookup fills in no id, and null means that nothing is overridden.
AcDbObjectId ZIRNProject::displayLinetypeId() const {
    AcDbObjectId id;
    if (!record_.options.displayLinetypeName.empty()) {
        getLinetypeId(record_.options.displayLinetypeName, id);
    }
    return id;
}

void ZIRNProject::copyPreferences(DrawingPreferences& preferences) const {
    const ProjectOptions& options = record_.options;
    // Resetting first gives `viewTolerance` its default of 5.0, since the project's options have
    // no field for it.
    preferences = {};
    preferences.autoHide = options.autoHide;
    preferences.viewAlignedTexts = options.viewAlignedTexts;
    // The name comes from the linetype that was found, not directly from the stored text.
    getLinetypeName(displayLinetypeId(), preferences.linetypeName);
    preferences.colour = static_cast<std::uint16_t>(options.overrideColour);
    preferences.xrefObjectsAsSaved = options.drawingOptionFlag;
}

// The reverse of `copyPreferences`. It changes only the options in memory and ignores
// `viewTolerance`.
void ZIRNProject::setPreferences(const DrawingPreferences& preferences) {
    ProjectOptions& options = record_.options;
    options.autoHide = preferences.autoHide;
    options.viewAlignedTexts = preferences.viewAlignedTexts;
    AcDbObjectId linetype;
    getLinetypeId(preferences.linetypeName, linetype);
    // Going from name to id and back stores the name that belongs to the linetype found, rather
    // than the text that was passed in.
    getLinetypeName(linetype, options.displayLinetypeName);
    options.overrideColour = static_cast<std::int16_t>(preferences.colour);
    options.drawingOptionFlag = preferences.xrefObjectsAsSaved;
    // Without this, a later first call of `proxyForeignObjects` would read the option from the
    // drawing and replace the value just set.
    drawingOptionRead_ = true;
}

// A null `project` stands for the one that `ofDatabase` returns. If there is none either, the
// result is false and `preferences` keep what they had.
bool copyDrawingPreferences(DrawingPreferences& preferences, const ZIRNProject* project) {
    project = project ? project : ZIRNProject::ofDatabase();
    if (project) {
        project->copyPreferences(preferences);
    }
    return project != nullptr;
}

// The option keeps its present value when the drawing has none stored.
void ZIRNProject::readDrawingOption() {
    if (bool value = false; readXrefObjectsOption(value, drawing())) {
        record_.options.drawingOptionFlag = value;
    }
}

bool ZIRNProject::proxyForeignObjects() {
    // The flag is set before the reading, so the drawing is asked once even if it has no such
    // option. Later calls answer from the record until the flag is cleared.
    if (!std::exchange(drawingOptionRead_, true)) {
        readDrawingOption();
    }
    return record_.options.drawingOptionFlag;
}

// A usable size in the user's settings wins over the one in the project and is copied there.
// Otherwise the project's size, or the default if that is too small as well, is written to both
// places. With 0 in both, the result is 20.0 and both then hold it, which is why this method is
// not const.
double ZIRNProject::searchCircleSize() {
    double& size = record_.options.searchCircleSize;
    const double preferred = vyp_getFloatSetting(kSearchCircleSetting, 0);
    if (preferred > kSmallestSearchCircle) {
        size = preferred;
    } else {
        setSearchCircleSize(size > kSmallestSearchCircle ? size
                                                         : ProjectOptions().searchCircleSize);
    }
    return size;
}

void ZIRNProject::setSearchCircleSize(double size) {
    // The setting holds a float while the project keeps the double, so the next `searchCircleSize`
    // may return a slightly rounded value.
    vyp_setFloatSetting(kSearchCircleSetting, static_cast<float>(size));
    record_.options.searchCircleSize = size;
}

// The spare entry is only read, so a second call gives the same result. `checkOptionBlock` leaves
// it alone too, as heating requires only the first two entries.
void ZIRNProject::normaliseOptionBlocks() {
    // Heating has two line kinds. Old releases kept these settings, those of water too, in the
    // entry of the third.
    constexpr std::size_t kHeatingSecond = 0;
    constexpr std::size_t kHeatingFirst = 2;
    constexpr std::size_t kWaterFirst = 28;

    OptionBlocks& blocks = record_.optionBlocks;
    const KindEntry spare = blocks.heating.kinds[2];
    // The first value is at least 1, so a stored 0 becomes 1. The second is taken as it is and may
    // be 0.
    blocks.heating.derived1 = std::max<std::uint8_t>(spare.data[kHeatingFirst], 1);
    blocks.heating.derived2 = spare.data[kHeatingSecond];
    blocks.water.derived1 = std::max<std::uint8_t>(spare.data[kWaterFirst], 1);
    // Only the low byte of the code is kept: 258 would give 2.
    blocks.water.derived2 = static_cast<std::uint8_t>(spare.kindCode);
}

// Puts a wrong code right in the block itself after telling the user, so the same entry raises no
// alert the next time. The rest of the entry stays as it is. The block must have at least as many
// entries as the discipline requires, which is three for water.
void ZIRNProject::checkOptionBlock(Discipline kind, OptionBlock& block) {
    KindEntry* entry = block.kinds;
    for (const RequiredKind& required : requiredKindsOf(kind)) {
        if (entry->kindCode != required.code) {
            acedAlert(formatText("Invalid system type for %s pipe (%s -- %s)", required.group,
                                 required.line, "get"));
            entry->kindCode = required.code;
        }
        ++entry;
    }
}

// Not const, because the current fall and any corrected codes are written into the record on the
// way. The check has to come before `options` is filled, or the caller would be given the wrong
// codes.
void ZIRNProject::getKindOptions(KindOptions& options, Discipline kind) {
    OptionBlock& block = currentBlockOf(record_.optionBlocks, kind);
    checkOptionBlock(kind, block);
    std::int32_t integer = 0;
    double real = 0;
    // The result can be ignored: both numbers are 0 when the discipline has no setting.
    getKindSetting(kind, integer, real);
    options = {block, statusId(), integer, real};
}

// The two variables count only as a pair. If either is missing, both results stay 0 and the answer
// is false, as it is for sewers and other disciplines without such variables.
bool ZIRNProject::getKindSetting(Discipline kind, std::int32_t& integer, double& real) const {
    const auto take = [&](Int32Variable integerId, DoubleVariable realId) {
        if (!variables().exists(integerId) || !variables().exists(realId)) {
            return false;
        }
        integer = variables().get(integerId);
        real = variables().get(realId);
        return true;
    };
    integer = 0;
    real = 0.0;
    switch (kind) {
        case Discipline::kHeating:
            return take(Var::kHeatingSetting, Var::kHeatingRealSetting);
        case Discipline::kWater:
            return take(Var::kWaterSetting, Var::kWaterRealSetting);
        case Discipline::kSprinkler:
            return take(Var::kSprinklerSetting, Var::kSprinklerRealSetting);
        default:
            return false;
    }
}

std::int32_t ZIRNProject::statusId() const {
    return variables().get(Var::kStatusId);
}

void ZIRNProject::currentSelectionRecord(vyldesignoptionstype& selection,
                                         std::int32_t& status) const {
    selection = record_.currentSelection;
    status = statusId();
}
