#pragma once

/// The letters that tell what a part is. They are filed in drawings and double as the class ids
/// of the programming interface, so none may ever change.
namespace PartType {

// Runs and fittings, of ducts and pipes alike.
inline constexpr char kSegment = 'D';
inline constexpr char kOpenEnd = '_';
inline constexpr char kPlug = 'P';
inline constexpr char kBend = 'E';    ///< Also the straight joint of two equal runs.
inline constexpr char kCollar = 'C';  ///< A branch seated on a run that stays whole.
inline constexpr char kJoint = 'J';
inline constexpr char kReduction = 'R';
inline constexpr char kTee = 'T';
inline constexpr char kWye = 'Y';
inline constexpr char kCross = 'X';
inline constexpr char kMultiBranch = 'K';  ///< Five connections or more.
inline constexpr char kOffsetPiece = 'Z';
inline constexpr char kSpecialFitting = 'V';
inline constexpr char kManifold = '#';
inline constexpr char kFlowNode = 'W';
inline constexpr char kLabel = 'L';  ///< A marking sleeve that sits on one run.

// Ductwork.
inline constexpr char kSupplyAirDevice = 'S';
inline constexpr char kExtractAirDevice = 'H';
inline constexpr char kOutdoorAirDevice = '5';
inline constexpr char kExhaustAirDevice = '8';
inline constexpr char kDistributionBox = 'B';
inline constexpr char kSilencer = 'N';
inline constexpr char kFireDamper = 'F';
inline constexpr char kFlowDamper = 'M';
inline constexpr char kOtherAirComponent = 'Q';
inline constexpr char kAccessPanel = '6';
inline constexpr char kOtherAirPart = 'G';

// Pipework.
inline constexpr char kRadiator = 'r';
inline constexpr char kRadiatorValve = 'v';
inline constexpr char kZoneValve = 'z';
inline constexpr char kStopValve = 's';
inline constexpr char kOtherValve = 'h';
inline constexpr char kOtherPipeComponent = 'm';
inline constexpr char kPipeEquipment = 'y';  ///< A device or a box.
inline constexpr char kWaterDevice = 'w';
inline constexpr char kSewerDevice = 'x';  ///< A device or a box.
inline constexpr char kSewerComponent = 'o';
inline constexpr char kSprinkler = 'u';

// Stubs: where a network meets a part of another application.
inline constexpr char kBranchStub = '*';
inline constexpr char kRadiatorStub = '+';
inline constexpr char kWaterDeviceStub = ';';
inline constexpr char kColdHotStub = '&';
inline constexpr char kHotCirculationStub = '$';

// What is no standard part of a network.
inline constexpr char kCustom = '!';
inline constexpr char kDimensionLine = 'I';
inline constexpr char kFloorOrigin = 'O';
inline constexpr char kVoidProvision = '?';
inline constexpr char kSectionMark = '1';
inline constexpr char kSection = '2';
inline constexpr char kSectionPart = '3';
inline constexpr char kLabelledEntity = 'U';  ///< An entity of the host that carries a label.

}  // namespace PartType
