/*
 * Answers questions about system types, systems and the project's drawings. What concerns a type
 * comes from its number alone, by way of its kind, its discipline or a fixed table of names. What
 * concerns a system starts with finding its row in the current catalogue by id, and an unknown id
 * ends as an empty text, -1, false or nothing. Only ser_deleteDrawing alters the project, and it
 * does so by passing its edit to the catalogue's change function.
 */
#include "platform/libraries/ser/zirn_ser.h"

#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/frame/call_log.h"
#include "platform/windows/code_pages.h"

#include <algorithm>
#include <cmath>

namespace {

// Ties the number of a type to its identifier in the programming interface and to the name that
// users see. The views must point at text that outlives them, as the literals of the table do.
struct SystemTypeName {
    int type;
    std::string_view identifier;
    std::u16string_view name;
};

// The types stand here without their offset, so a search by number must strip it first. A type
// that is added here becomes known to the lookups in both directions.
constexpr SystemTypeName kSystemTypeNames[] = {
    {SystemType::kSupplyAir, "SUPPLY_AIR", u"Supply air"},
    {SystemType::kExtractAir, "EXTRACT_AIR", u"Extract air"},
    {SystemType::kOutdoorAir, "OUTDOOR_AIR", u"Outdoor air"},
    {SystemType::kExhaustAir, "EXHAUST_AIR", u"Exhaust air"},
    {SystemType::kHeatingFlow, "HEATING_FLOW", u"Heating flow"},
    {SystemType::kHeatingReturn, "HEATING_RETURN", u"Heating return"},
    {SystemType::kColdWater, "COLD_WATER", u"Cold water"},
    {SystemType::kHotWater, "HOT_WATER", u"Hot water"},
    {SystemType::kCirculationWater, "CIRCULATION_WATER", u"Circulation water"},
    {SystemType::kSewer, "SEWER", u"Sewer"},
    {SystemType::kSprinkler, "SPRINKLER", u"Sprinkler"},
};

constexpr double kCubicMetresPerLitre = 1e-3;

SystemTypeName namesOf(int systemType) {
    // The offset is taken off before the search, so a type gives the same names with it and
    // without it.
    const auto names = std::ranges::find(kSystemTypeNames, SystemType::withoutOffset(systemType),
                                         &SystemTypeName::type);
    // A copy is returned, which stays good because its views point at literals. An unknown type
    // gives empty views, which become the empty text in the callers.
    return names == std::end(kSystemTypeNames) ? SystemTypeName{} : *names;
}

ustr systemText(int systemId, std::string SystemRow::*text) {
    const SystemRow* system = ser_findSystem(systemId);
    return system ? utf82TCHAR(system->*text) : ustr();
}

}  // namespace

SerieKind ser_kindOfSystemType(int systemType) {
    return serieKindOf(systemType);
}

bool ser_isPipeSystemType(int systemType) {
    const SerieKind kind = serieKindOf(systemType);
    return kind == SerieKind::kPipe || kind == SerieKind::kSewer;
}

Discipline ser_groupOfSystemType(int systemType) {
    return disciplineOf(systemType);
}

int ser_baseSystemType(int systemType) {
    // First the offset goes, then the position of the line within its system: a type that is 21
    // without its offset and has line index 1 leads to 20.
    return SystemType::withoutOffset(systemType) - systemLineIndexOf(systemType);
}

ustr ser_groupName(Discipline group) {
    switch (group) {
        case Discipline::kDuctwork:
            return u"Ductwork";
        case Discipline::kHeating:
            return u"Heating";
        case Discipline::kWater:
            return u"Water";
        case Discipline::kSewer:
            return u"Sewer";
        case Discipline::kSprinkler:
            return u"Sprinkler";
        default:
            return {};
    }
}

ustr vylsystemtype_get_name(int systemType) {
    return namesOf(systemType).name;
}

astr syli_typeID_to_szID_COM(int systemType, int secondaryType) {
    // Both types must be ductwork before the secondary one replaces the main one. For a pipe
    // system the secondary type is ignored, whatever it holds.
    const bool secondaryCounts = disciplineOf(systemType) == Discipline::kDuctwork &&
                                 disciplineOf(secondaryType) == Discipline::kDuctwork;
    return namesOf(secondaryCounts ? secondaryType : systemType).identifier;
}

int syli_typeID_from_szID(std::string_view name) {
    for (const SystemTypeName& names : kSystemTypeNames) {
        // Upper and lower case are alike here, so "supply_air" finds the same type as
        // "SUPPLY_AIR". The type found carries no offset.
        if (win::equalsIgnoringCase(names.identifier, name)) {
            return names.type;
        }
    }
    return SystemType::kNone;
}

int ser_systemCount(Discipline discipline) {
    return static_cast<int>(Catalogue::current().systemsOf(discipline).size());
}

const SystemRow* ser_systemAt(Discipline discipline, int position) {
    const auto systems = Catalogue::current().systemsOf(discipline);
    // The signed size lets a signed position be compared without a conversion, and a negative
    // position is turned away before the list is touched.
    return position >= 0 && position < std::ssize(systems) ? systems[position] : nullptr;
}

const SystemRow* ser_findSystem(int systemId) {
    return Catalogue::current().system(systemId);
}

const SystemRow* ser_defaultSystem(SerieKind kind) {
    // Taken by reference, because the address of the element is returned and a copy would be gone
    // after the loop. The first system of the kind in the catalogue's order wins.
    for (const SystemRow& system : Catalogue::current().content().systems) {
        if (serieKindOf(system.type) == kind) {
            return &system;
        }
    }
    return nullptr;
}

int ser_systemType(int systemId) {
    const SystemRow* system = ser_findSystem(systemId);
    return system ? system->type : SystemType::kNone;
}

int ser_secondarySystemType(int systemId) {
    const SystemRow* system = ser_findSystem(systemId);
    return system ? system->secondaryType : SystemType::kNone;
}

int ser_indexOfSystemName(std::string_view name) {
    const Catalogue& catalogue = Catalogue::current();
    const SystemRow* system = catalogue.systemNamed(name);
    // The subtraction needs the row to be an element of this very array. The position counts over
    // the systems of all disciplines, unlike the one that ser_systemAt takes.
    return system ? static_cast<int>(system - catalogue.content().systems.data()) : -1;
}

int ser_serieIndexOfSystem(int systemId) {
    const SystemRow* system = ser_findSystem(systemId);
    // The system's type decides in which kind of series its code is looked up, and the position
    // counts within that kind.
    return system ? ser_indexOfSerie(serieKindOf(system->type), system->serie) : -1;
}

ustr ser_systemName(int systemId) {
    return systemText(systemId, &SystemRow::name);
}

ustr ser_systemUserCode(int systemId) {
    return systemText(systemId, &SystemRow::code);
}

ustr ser_systemDescription(int systemId) {
    return systemText(systemId, &SystemRow::description);
}

bool ser_partKeepsOwnType(int systemId) {
    const SystemRow* system = ser_findSystem(systemId);
    return system && system->partKeepsOwnType;
}

std::optional<double> vyl_qvcalc_part_power(int systemId, double flow) {
    const SystemRow* system = ser_findSystem(systemId);
    // An unknown system and a medium that is not found both end in the null test below.
    const MediumRow* medium = system ? Catalogue::current().medium(system->medium) : nullptr;
    if (!medium) {
        return std::nullopt;
    }
    // The absolute value makes the order of the two temperatures irrelevant, so a system that
    // cools does not give a negative power.
    const double difference = std::abs(system->temperatures[0] - system->temperatures[1]);
    // The factor turns litres into cubic metres. A flow of 0.1 l/s with density 1000, heat
    // capacity 4200 and a difference of 20 gives 0.1 * 0.001 * 1000 * 4200 * 20 = 8400 W.
    return flow * kCubicMetresPerLitre * medium->density * medium->heatCapacity * difference;
}

int ser_currentDrawingId() {
    const DrawingRow* drawing = Catalogue::current().currentDrawing();
    return drawing ? drawing->number : 0;
}

bool ser_deleteDrawing(int drawingId) {
    CallLog::enter("ZirnSer", __func__);
    Catalogue& catalogue = Catalogue::current();
    const DrawingRow* listed = catalogue.drawing(drawingId);
    if (!listed) {
        return false;
    }
    // Another program may have given the number to another drawing meanwhile.
    const std::string path = listed->path;
    // The edit works with the copied path and the number, not with the listed row, which is good
    // only until the project changes. An entry goes only when both match, so a drawing that has
    // since taken over the number stays.
    return catalogue.change([&](CatalogueContent& content) {
        std::erase_if(content.drawings, [&](const DrawingRow& drawing) {
            return drawing.number == drawingId && drawing.path == path;
        });
    });
}
