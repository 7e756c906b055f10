#pragma once

#include <cstdint>
#include <span>

struct dwptype;

/// What kind of thing a type letter (`PartType`), a system type (`SystemType`), a system or a
/// fitting's subtype stands for.
namespace Classify {

// By system type, with or without its offset. All are false for 65535 and for negative values.
bool systypeIsDuctwork(int systemType);
bool systypeIsPipe(int systemType);  ///< Sewers and sprinklers too.
bool systypeIsHeat(int systemType);
bool systypeIsWater(int systemType);
bool systypeIsSewer(int systemType);
bool systypeIsSprinkler(int systemType);

// By the id of a system of the open project.
bool sysIsDuctwork(int systemId);
bool sysIsSupply(int systemId);
bool sysIsExtract(int systemId);
bool sysIsOutdoor(int systemId);
bool sysIsExhaust(int systemId);

// By type letter.
bool partIsAirDevice(char type);
bool partIsAirComponent(char type);
bool partIsPipeComponent(char type);
bool partIsValve(char type);
bool partIsDuctPipeObject(char type);  ///< Runs and fittings; not the flow node.
bool partHasDuctPipeSerie(char type);
bool partCanHaveSymbol(char type);
bool partCanHaveAdjustableCollar(char type);
bool partCanBeConnected(char type);
bool partNeedsSegmentsAdjusted(bool hasProductCode, char type);

// By shape values.
bool partHasPredefinedPorts(int firstShapeValue);
bool partHasAutoAdjustPortDs(std::span<const std::int16_t> shape);

// By part record.
bool partIsAirDevice(const dwptype& part);
bool partHasDuctPipeSerie(const dwptype& part);
bool partHasPredefinedPorts(const dwptype& part);
bool partHasStraightPorts(const dwptype& part);  ///< Two ports, facing away from each other.
bool partHasBendPorts(const dwptype& part);      ///< Two ports at an angle.
bool partHasAutoAdjustDir(const dwptype& part);
bool partCanBeConnectedToNSystems(const dwptype& part);
bool partIsGenericManifold(const dwptype& part);
bool partIsGenericManifold(char type, int firstShapeValue);

// By the subtype of a fitting.
bool fittingIsCollar(int subtype);
bool fittingIsOldStyleCollar(int subtype);

}  // namespace Classify
