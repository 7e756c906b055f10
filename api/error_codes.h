/*
 * Gives each answer of the programming interface a fixed 32-bit number and declares the lookup
 * from a number to its text. Zero is success, the failures run downward from -1001, and a single
 * code, kPlacementFailed, is positive. A test for a negative number therefore misses that one,
 * while a comparison with kNone catches them all. Sibling modules hold the bare numbers, so a
 * constant has to keep its value, and a new failure needs a number that is not yet taken here.
 */
#pragma once

#include <cstdint>
#include <string_view>

/// What a call of the programming interface answers. Sibling modules know these by number.
namespace ApiError {
// The exported calls promise a plain 0 for success, so this value is part of their contract.
constexpr std::int32_t kNone = 0;
// From here to kProductListFull the numbers fall by one per line, 70 codes without a gap, so
// position and number can be checked against each other: the tenth is -1010.
constexpr std::int32_t kEmptyIndex = -1001;
constexpr std::int32_t kMismatchedBrackets = -1002;
constexpr std::int32_t kUnknownAttribute = -1003;
constexpr std::int32_t kWrongClass = -1004;
constexpr std::int32_t kUnhandledAttribute = -1005;
constexpr std::int32_t kIndexOutOfRange = -1006;
constexpr std::int32_t kBadXml = -1007;
constexpr std::int32_t kFunctionNotAvailable = -1008;
constexpr std::int32_t kElementMissing = -1009;
constexpr std::int32_t kElementMalformed = -1010;
constexpr std::int32_t kShapeOverflow = -1011;
constexpr std::int32_t kTooManyShapeItems = -1012;
constexpr std::int32_t kNotUnitVector = -1013;
constexpr std::int32_t kNotPerpendicular = -1014;
constexpr std::int32_t kNoSuchSystem = -1015;
constexpr std::int32_t kTraitsFailed = -1016;
constexpr std::int32_t kNotConnected = -1017;
constexpr std::int32_t kCommandRefused = -1018;
constexpr std::int32_t kCannotOpenCreatedPart = -1019;
constexpr std::int32_t kCannotOpenForWrite = -1020;
constexpr std::int32_t kPortsDoNotMatchDuct = -1021;
constexpr std::int32_t kCannotBreakDuct = -1022;
constexpr std::int32_t kBadPointFormat = -1023;
constexpr std::int32_t kIllegalPoint = -1024;
constexpr std::int32_t kNullValue = -1025;
constexpr std::int32_t kUnknownPartType = -1026;
constexpr std::int32_t kTooFewShapeItems = -1027;
constexpr std::int32_t kReadOnly = -1028;
constexpr std::int32_t kNoSuchSystemId = -1029;
constexpr std::int32_t kDimensioningFailed = -1030;
constexpr std::int32_t kUnknownSelectionMethod = -1031;
constexpr std::int32_t kUnknownHostSelectionMethod = -1032;
constexpr std::int32_t kExpectedTwoCorners = -1033;
constexpr std::int32_t kExpectedPointList = -1034;
constexpr std::int32_t kHostSelectionFailed = -1035;
constexpr std::int32_t kExpectedRectangular = -1036;
constexpr std::int32_t kExpectedCircular = -1037;
constexpr std::int32_t kUnknownShape = -1038;
constexpr std::int32_t kRoomsNotReady = -1039;
constexpr std::int32_t kDrawingNotInRooms = -1040;
constexpr std::int32_t kPartNotInRoom = -1041;
constexpr std::int32_t kInternal = -1042;
constexpr std::int32_t kProjectFileMissing = -1043;
constexpr std::int32_t kProjectNotOpen = -1044;
constexpr std::int32_t kTooManyCustomAttributes = -1045;
constexpr std::int32_t kValueTooLong = -1046;
constexpr std::int32_t kCannotCreatePart = -1047;
constexpr std::int32_t kIllegalValue = -1048;
constexpr std::int32_t kNotSupportedForPart = -1049;
constexpr std::int32_t kReadOnlyForPart = -1050;
constexpr std::int32_t kNoRunningIndexType = -1051;
constexpr std::int32_t kNoReduction = -1052;
// Buffers are numbered 0 to 9, so 10 is already outside.
constexpr std::int32_t kBufferNumberOutOfRange = -1053;
constexpr std::int32_t kBufferOffsetOutOfRange = -1054;
constexpr std::int32_t kBufferTooBig = -1055;
// Part handles and the data for byte buffers both come in as hexadecimal text.
constexpr std::int32_t kNotHexadecimal = -1056;
constexpr std::int32_t kIllegalViewMode = -1057;
constexpr std::int32_t kIllegalLineTypeId = -1058;
constexpr std::int32_t kGeometrySourceFailed = -1059;
constexpr std::int32_t kModelParametersFailed = -1060;
constexpr std::int32_t kPartNotFound = -1061;
constexpr std::int32_t kExactlyOneRequired = -1062;
constexpr std::int32_t kBufferEmpty = -1063;
constexpr std::int32_t kCannotOpenFile = -1064;
constexpr std::int32_t kNoSuchItem = -1065;
constexpr std::int32_t kSetFailed = -1066;
constexpr std::int32_t kProjectDataFailed = -1067;
constexpr std::int32_t kIllegalIndex = -1068;
constexpr std::int32_t kAttributeNotInObject = -1069;
constexpr std::int32_t kProductListFull = -1070;
// Stands outside the unbroken run, which ends at -1070, and far from its counterpart for writing
// at -1020. Code that takes the run for the whole set would miss it.
constexpr std::int32_t kCannotOpenForRead = -1101;
// The numbers from here on have holes, such as the one between -3002 and -3011, so codes must be
// looked up by value and not by distance from the first.
constexpr std::int32_t kElectricalNotLoaded = -3001;
constexpr std::int32_t kElectricalIncompatible = -3002;
constexpr std::int32_t kNotElectrical = -3011;
constexpr std::int32_t kElectricalProjectMissing = -3012;
constexpr std::int32_t kPartLacksAttribute = -3013;
constexpr std::int32_t kUnknownHostError = -3999;
/// A new segment could not be connected. It has no message.
constexpr std::int32_t kPlacementFailed = 9999;
}  // namespace ApiError

/// Empty for a code without a message.
std::string_view apiErrorMessage(std::int32_t code);
