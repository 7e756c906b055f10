// The system table, and what else the libraries tell a project before each command.

#include "drawing/coordinates/floor_frame.h"
#include "drawing/styles/symbol_tables.h"
#include "drawing/text/text_conversion.h"
#include "platform/host/database/database.h"
#include "platform/host/database/unasked_change.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/zor/project_data.h"
#include "project/project.h"
#include "store/variable_ids.h"

namespace {

// Says how many of a row's colours `buildSystemTable` copies. It must not exceed the three that
// `SystemRecord` holds, and those beyond it stay 0.
std::size_t colourCountOf(const SystemRow& system) {
    switch (system.discipline()) {
        case Discipline::kDuctwork:
        case Discipline::kSewer:
            return 1;
        case Discipline::kWater:
            return 3;
        default:
            return 2;
    }
}

AcDbObjectId continuousLinetypeOf(const AcDbDatabase* database) {
    return database ? database->continuousLinetype() : AcDbObjectId();
}

// The id stays null if the lookup fills nothing in. `buildSystemTable` then puts the continuous
// linetype in its place.
AcDbObjectId linetypeNamed(std::string_view name) {
    AcDbObjectId id;
    getLinetypeId(narrowToUstr(name), id);
    return id;
}

// The first entry wins if a code occurs twice. The pointer leads into the span itself, which lets
// `getSystemInfo` work out the index, and it is good only until the table is rebuilt.
const SystemRecord* findSystem(std::span<const SystemRecord> systems, int code) {
    const auto found = std::ranges::find(systems, code, &SystemRecord::code);
    return found == systems.end() ? nullptr : &*found;
}

}  // namespace

void ZIRNProject::refreshDefaults() {
    buildSystemTable();
    floorFrame_->setFromModelSpace(drawing());
    takeTextStyle();
    takeDefaultLinetype();
    // Storing comes last, so that the record has the new table, text style and linetype.
    storeToDrawing(false);
}

void ZIRNProject::refreshDefaultsUnasked() {
    // Has to be a named local, so that it lasts until the refresh and its storing are done. The
    // project must have a drawing here.
    const UnaskedChange unasked(*drawing());
    refreshDefaults();
}

void ZIRNProject::takeProjectPoints() {
    record_.referencePointA = vyp_referencePoint();
    // The floor's size is kept as a point, measured from the origin. A floor 2800 high gives a z
    // of 2800, which `getAnnotationSettings` hands out as `floorHeight`.
    record_.referencePointB = AcGePoint3d::kOrigin + vyp_floorSize();
    record_.legacyHeight1 = 0.0;
    record_.legacyHeight2 = 0.0;
}

void ZIRNProject::takeDefaultLinetype() {
    // Without a row of defaults the record keeps its linetype and colour.
    if (const DrawingDefaultsRow* defaults = ser_drawingDefaults()) {
        record_.defaultLinetypeId = linetypeNamed(defaults->linetype);
        record_.defaultColor = static_cast<std::int16_t>(defaults->colour);
    }
}

void ZIRNProject::takeTextStyle() {
    const DrawingDefaultsRow* defaults = ser_drawingDefaults();
    if (!defaults) {
        return;
    }
    // A style that the drawing lacks is replaced by the standard one. The text height is taken
    // from the defaults in both cases.
    if (getTextStyleId(narrowToUstr(defaults->textStyle), record_.textStyleId) != Acad::eOk) {
        getTextStyleId(kStandardTextStyleName, record_.textStyleId);
    }
    record_.textHeight = defaults->textHeight;
}

// Drops the old entries altogether, so nothing of a former system shows through in fields that are
// not filled again.
void ZIRNProject::allocateSystems(std::size_t count) {
    record_.systems.assign(count, {});
}

void ZIRNProject::buildSystemTable() {
    allocateSystems(ser_systemCount(Discipline::kAll));
    for (std::size_t index = 0; index < record_.systems.size(); ++index) {
        const SystemRow& row = *ser_systemAt(Discipline::kAll, static_cast<int>(index));
        SystemRecord& system = record_.systems[index];
        system.code = row.id;
        std::copy_n(row.colours.begin(), colourCountOf(row), system.colors.begin());
        for (std::size_t line = 0; line < system.linetypes.size(); ++line) {
            const AcDbObjectId linetype = linetypeNamed(row.linetypes[line]);
            system.linetypes[line] = linetype.isNull() ? continuousLinetypeOf(drawing()) : linetype;
        }
        // Works only after the table has its full size, since `setSystemName` ignores an index
        // beyond it.
        setSystemName(index, narrowToUstr(row.name));
    }
}

// While the record has no systems, the separate copy answers in their place. The lookups below go
// through here and so work with either.
std::span<const SystemRecord> ZIRNProject::systems() const {
    return record_.systems.empty() ? systemCopy_ : record_.systems;
}

void ZIRNProject::setSystemName(std::size_t index, const ustr& name) {
    if (index >= record_.systems.size()) {
        return;
    }
    // Both layouts file the short name as it lies in memory, so it stays in the ANSI code page.
    auto& shortName = record_.systems[index].name;
    // Cut to one byte less than the size of the field. The full name goes into the variable below.
    shortName = TCHAR2char(name).slice(0, sizeof shortName - 1);

    std::vector<ustr> names = variables().get(Var::kSystemNames);
    // The list grows to reach `index` but is never shortened, so names can be set in any order.
    names.resize(std::max(names.size(), index + 1));
    names[index] = name;
    variables().set(Var::kSystemNames, std::move(names));
}

// Prefers the full name from the variables and falls back on the short one of the table. An index
// beyond both gives an empty name.
ustr ZIRNProject::systemName(std::size_t index) const {
    const std::vector<ustr>* names = variables().find(Var::kSystemNames);
    if (names && index < names->size()) {
        return (*names)[index];
    }
    return index < systems().size() ? char2TCHAR(systems()[index].name.str()) : ustr();
}

std::int16_t ZIRNProject::systemColor(int code, int systemType) const {
    const SystemRecord* system = findSystem(systems(), code);
    if (!system) {
        return kDefaultProjectColour;
    }
    return system->colors[systemColourIndexOf(systemType)];
}

AcDbObjectId ZIRNProject::systemLinetype(int code, int systemType) const {
    const SystemRecord* system = findSystem(systems(), code);
    const AcDbObjectId linetype =
        system ? system->linetypes[systemLineIndexOf(systemType)] : AcDbObjectId();
    // Covers both an unknown system and one without a linetype. The result is null only if the
    // project has no drawing or that has no such linetype.
    return linetype.isNull() ? continuousLinetypeOf(drawing()) : linetype;
}

// False has two meanings: for a project that is not loaded `settings` are untouched, while for an
// unknown code they are filled and only `system` keeps its defaults.
bool ZIRNProject::getSystemInfo(int code, ProjectDisplaySettings& settings,
                                SystemDrawInfo& system) const {
    system = {};
    if (!getAnnotationSettingsIfLoaded(settings)) {
        return false;
    }
    const SystemRecord* found = findSystem(systems(), code);
    if (!found) {
        return false;
    }
    system.colours = found->colors;
    system.name = systemName(found - systems().data());
    return true;
}
