/*
 * Sorts parts, system types and systems into groups and answers yes or no. A system type is judged
 * by its number, a system id by the secondary type of its catalogue row, and a part by its type
 * code, ports, shape values or external function. Wider groups are built from narrower ones, so a
 * type that is added to partIsAirDevice also changes which parts can have a symbol or an
 * adjustable collar and which need their segments adjusted.
 */
#include "platform/libraries/util/classify.h"

#include "platform/libraries/a2d/shape_registry.h"
#include "platform/libraries/catalogue/catalogue.h"
#include "platform/records/external_function.h"
#include "platform/records/part_record.h"
#include "platform/records/part_types.h"
#include "platform/records/system_types.h"

#include <algorithm>
#include <numbers>

using namespace PartType;

namespace {

// 175 degrees in radians, about 3.054. Two ports thus count as opposite although their directions
// are up to 5 degrees short of a straight line.
constexpr double kOppositeFrom = 175 * std::numbers::pi / 180;

// Value is deduced from both arguments, so the value and the listed constants must have the same
// type.
template <class Value>
bool isOneOf(Value value, std::initializer_list<Value> values) {
    return std::ranges::count(values, value) > 0;
}

int secondaryTypeOf(int systemId) {
    const SystemRow* system = Catalogue::current().system(systemId);
    // An unknown system looks the same as one without a secondary type, so the tests on system ids
    // answer false for both.
    return system ? system->secondaryType : SystemType::kNone;
}

// Reads the first two ports without looking at the count, so a caller must first make sure that
// the part has two.
bool portsAreOpposite(const dwptype& part) {
    return part.ports[0].direction.get().angleTo(part.ports[1].direction) > kOppositeFrom;
}

int firstShapeValueOf(const dwptype& part) {
    // Without shape values the answer is 0, and the array is not read.
    return part.shapeCount > 0 ? part.shape[0] : 0;
}

}  // namespace

namespace Classify {

bool systypeIsDuctwork(int systemType) {
    return disciplineOf(systemType) == Discipline::kDuctwork;
}

bool systypeIsPipe(int systemType) {
    const int type = SystemType::withoutOffset(systemType);
    // A range of numbers and not a test on the discipline: a type that is added between the two
    // bounds counts as a pipe type without a change here.
    return type >= SystemType::kFirstPipeType && type < SystemType::kOffset;
}

bool systypeIsHeat(int systemType) {
    return disciplineOf(systemType) == Discipline::kHeating;
}

bool systypeIsWater(int systemType) {
    return disciplineOf(systemType) == Discipline::kWater;
}

bool systypeIsSewer(int systemType) {
    return disciplineOf(systemType) == Discipline::kSewer;
}

bool systypeIsSprinkler(int systemType) {
    return disciplineOf(systemType) == Discipline::kSprinkler;
}

bool sysIsDuctwork(int systemId) {
    // Rests on kNone being negative: whatever secondary type a system has makes it ductwork, and
    // the main type is not looked at.
    return secondaryTypeOf(systemId) >= 0;
}

bool sysIsSupply(int systemId) {
    return secondaryTypeOf(systemId) == SystemType::kSupplyAir;
}

bool sysIsExtract(int systemId) {
    return secondaryTypeOf(systemId) == SystemType::kExtractAir;
}

bool sysIsOutdoor(int systemId) {
    return secondaryTypeOf(systemId) == SystemType::kOutdoorAir;
}

bool sysIsExhaust(int systemId) {
    return secondaryTypeOf(systemId) == SystemType::kExhaustAir;
}

bool partIsAirDevice(char type) {
    return isOneOf(type,
                   {kSupplyAirDevice, kExtractAirDevice, kOutdoorAirDevice, kExhaustAirDevice});
}

bool partIsAirComponent(char type) {
    return isOneOf(type, {kFireDamper, kFlowDamper, kSilencer, kOtherAirComponent, kAccessPanel});
}

bool partIsPipeComponent(char type) {
    // Valves are included, so a caller that treats them apart must test partIsValve first.
    return partIsValve(type) || isOneOf(type, {kOtherPipeComponent, kSewerComponent});
}

bool partIsValve(char type) {
    return isOneOf(type, {kRadiatorValve, kZoneValve, kStopValve, kOtherValve});
}

bool partIsDuctPipeObject(char type) {
    return isOneOf(type, {kSegment, kCollar, kBend, kJoint, kMultiBranch, kPlug, kReduction, kTee,
                          kCross, kWye, kOffsetPiece, kSpecialFitting, kOpenEnd, kManifold});
}

bool partHasDuctPipeSerie(char type) {
    return partIsDuctPipeObject(type);
}

bool partCanHaveSymbol(char type) {
    return partIsAirComponent(type) || partIsPipeComponent(type) || partIsAirDevice(type);
}

bool partCanHaveAdjustableCollar(char type) {
    return partIsAirDevice(type);
}

bool partCanBeConnected(char type) {
    // A list of exceptions: a type that is not named here counts as connectable, so a new type
    // without connections has to be added.
    return !isOneOf(type, {kCustom, kDimensionLine, kLabelledEntity, kVoidProvision});
}

// Never a radiator, which would be turned towards its pipe.
bool partNeedsSegmentsAdjusted(bool /*hasProductCode*/, char type) {
    return partIsAirDevice(type) || type == kSprinkler;
}

// No shape of the registry brings ports of its own: ZirnA2D computes them all.
bool partHasPredefinedPorts(int /*firstShapeValue*/) {
    return false;
}

bool partHasAutoAdjustPortDs(std::span<const std::int16_t> shape) {
    // The test for an empty span comes first, because front() needs at least one element.
    return !shape.empty() && shape.front() == ShapeCode::kManifold;
}

bool partIsAirDevice(const dwptype& part) {
    return partIsAirDevice(part.typeCode);
}

bool partHasDuctPipeSerie(const dwptype& part) {
    return partHasDuctPipeSerie(part.typeCode);
}

bool partHasPredefinedPorts(const dwptype& part) {
    // Asks the part's external function, unlike the overload that takes a shape value.
    return ExternalFunction::hasPredefinedPorts(part.externalFunction);
}

bool partHasStraightPorts(const dwptype& part) {
    return part.portCount == 2 && portsAreOpposite(part);
}

bool partHasBendPorts(const dwptype& part) {
    // The counterpart of partHasStraightPorts: a part with two ports is exactly one of the two.
    // Ports at 90 degrees to each other make a bend, ports at 180 a straight part. With any other
    // number of ports both answer false.
    return part.portCount == 2 && !portsAreOpposite(part);
}

bool partHasAutoAdjustDir(const dwptype& part) {
    return isOneOf(part.typeCode, {kOpenEnd, kPlug});
}

bool partCanBeConnectedToNSystems(const dwptype& part) {
    return isOneOf(part.typeCode, {kRadiator, kPipeEquipment, kWaterDevice, kRadiatorStub,
                                   kColdHotStub, kHotCirculationStub});
}

bool partIsGenericManifold(const dwptype& part) {
    return partIsGenericManifold(part.typeCode, firstShapeValueOf(part));
}

bool partIsGenericManifold(char type, int firstShapeValue) {
    // Both conditions are needed, since a part of the manifold type can have another shape.
    return type == kManifold && firstShapeValue == ShapeCode::kManifold;
}

// Round on round; the five rectangular on rectangular ones; the two mixed ones.
bool fittingIsCollar(int subtype) {
    return isOneOf(subtype, {902, 912, 913, 914, 915, 916, 922, 932});
}

bool fittingIsOldStyleCollar(int subtype) {
    // None of these numbers is also in fittingIsCollar, so a caller that wants collars of both
    // sorts must ask both functions.
    return isOneOf(subtype, {2, 3, 4, 13, 14});
}

}  // namespace Classify
