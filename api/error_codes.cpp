/*
 * Turns an error code into the fixed English text that belongs to it. The one lookup searches a
 * constant table, so it changes no state, needs no setup and can be called at any time. The texts
 * are general: details such as the index or value that failed are not part of them and are passed
 * along separately by the code that sets the error.
 */
#include "api/error_codes.h"

#include <algorithm>

namespace {

using namespace ApiError;

// The message is a view of a string literal, which lives as long as the module is loaded, so rows
// own nothing and copying one is cheap.
struct ErrorRow {
    std::int32_t code;
    std::string_view message;
};

// The rows need no order, since the search goes through them one by one. Each code should stand
// here once, because a second row for the same code would never be reached. A new code needs a row
// of its own, or its message comes out empty. A long message may be split into several literals,
// which the language joins without a gap, so the space between the parts has to stand inside the
// quotes, as in the one about the ports of a component.
constexpr ErrorRow kErrorTable[] = {
    {kEmptyIndex, "Malformed attrName: empty index []"},
    {kMismatchedBrackets, "Malformed attrName: mismatched []"},
    {kUnknownAttribute, "Unidentified attribute"},
    {kWrongClass, "Expected different class of part"},
    {kUnhandledAttribute, "Attribute currently not handled"},
    {kIndexOutOfRange, "Index out of range"},
    {kBadXml, "Error parsing XML"},
    {kFunctionNotAvailable, "This function is not available"},
    {kElementMissing, "Required XML attribute missing"},
    {kElementMalformed, "Required XML attribute not wellformed"},
    {kShapeOverflow, "Overflow/underflow in /Part/Shape"},
    {kTooManyShapeItems, "Too many items in /Part/Shape"},
    {kNotUnitVector, "Vector's length must be 1"},
    {kNotPerpendicular, "Vectors must be perpendicular"},
    {kNoSuchSystem, "System doesn't exist"},
    {kTraitsFailed, "UpdateTraits() failed"},
    {kNotConnected, "Drawing is not connected to a Korvex TAV project"},
    {kCommandRefused, "Unable to start Acad command (beginDesign)"},
    {kCannotOpenCreatedPart, "Cannot open created part"},
    {kCannotOpenForWrite, "Cannot open object for writing"},
    {kPortsDoNotMatchDuct,
     "Component/device must have exactly two ports, opposing each other, matching duct's "
     "direction"},
    {kCannotBreakDuct, "Unable to break duct at given place"},
    {kBadPointFormat, "Invalid point attribute format"},
    {kIllegalPoint, "Illegal point/vector value"},
    {kNullValue, "NULL value given"},
    {kUnknownPartType, "Unidentified or unsupported part type"},
    {kTooFewShapeItems, "Too few items in /Part/Shape"},
    {kReadOnly, "Attribute is Read-Only"},
    {kNoSuchSystemId, "System/ID doesn't exist"},
    {kDimensioningFailed, "DimObject() failed"},
    {kUnknownSelectionMethod, "Unrecognized selection method"},
    {kUnknownHostSelectionMethod, "Unrecognized method in <SSGetMethod>"},
    {kExpectedTwoCorners,
     "Expected exactly 4 floating point numbers separated by spaces in <Points>"},
    {kExpectedPointList, "Expected list of XY-points separated by spaces in <Points>"},
    {kHostSelectionFailed, "acdeSSGet() returned error"},
    {kExpectedRectangular, "Expected rectangular duct/pipe"},
    {kExpectedCircular, "Expected circular duct/pipe"},
    {kUnknownShape, "Unidentified shape for duct/pipe"},
    {kRoomsNotReady, "ZirnRoom not ready or loaded"},
    {kDrawingNotInRooms, "Drawing not in ZirnRoom database"},
    {kPartNotInRoom, "Part not within a room"},
    {kInternal, "Internal error in Korvex"},
    {kProjectFileMissing, "Cannot find opened project file"},
    {kProjectNotOpen, "Project not open"},
    {kTooManyCustomAttributes, "Too many /Part/Custom attributes"},
    {kValueTooLong, "Too long attribute value"},
    {kCannotCreatePart, "Unable to create part"},
    {kIllegalValue, "Illegal attribute value"},
    {kNotSupportedForPart, "Attribute not supported for this type of part"},
    {kReadOnlyForPart, "Attribute is Read-Only for this type of part"},
    {kNoRunningIndexType, "Not a running index component type"},
    {kNoReduction, "Integrated reduction does not exist"},
    {kBufferNumberOutOfRange, "Binary variable index out of range"},
    {kBufferOffsetOutOfRange, "Binary variable data offset out of range"},
    {kBufferTooBig, "Unable to allocate data for binary variable (too big?)"},
    {kNotHexadecimal, "Binary variable data is not pure hexadecimal"},
    {kIllegalViewMode, "Illegal view mode: must be 1=1D, 2=2D, 3=3D or 0=all"},
    {kIllegalLineTypeId, "Illegal line type ID: must be 0..255"},
    {kGeometrySourceFailed, "Failed setting geometry source"},
    {kModelParametersFailed, "Failed setting QModel params"},
    {kPartNotFound, "Part could not be found/opened"},
    {kExactlyOneRequired, "You must give exactly one of the variables"},
    {kBufferEmpty, "Binary variable is empty"},
    {kCannotOpenFile, "Cannot open file"},
    {kNoSuchItem, "No such item"},
    {kSetFailed, "Failed setting attribute"},
    {kProjectDataFailed, "Failed managing project data"},
    {kIllegalIndex, "Illegal index"},
    {kAttributeNotInObject, "Attribute not found in object"},
    {kProductListFull, "Product list is full"},
    {kCannotOpenForRead, "Cannot open object for reading"},
    {kElectricalNotLoaded, "Korvex Electrical Module not loaded"},
    {kElectricalIncompatible, "Korvex Electrical Module is not compatible version"},
    {kNotElectrical, "Not Korvex electrical object"},
    {kElectricalProjectMissing, "Korvex Electrical projectdata not available"},
    {kPartLacksAttribute, "Given part does not have this attribute"},
    {kUnknownHostError, "Unknown autoCAD error"},
};

}  // namespace

// The view stays good after the call, because it points at a literal in the table and not at a
// copy.
std::string_view apiErrorMessage(std::int32_t code) {
    // Compares the `code` member of each row and stops at the first match. Going through the whole
    // table costs little, as it is short and a message is needed only when something is reported.
    const ErrorRow* row = std::ranges::find(kErrorTable, code, &ErrorRow::code);
    // The end means that no row matched, and it must be tested before the row is read. The view
    // answered then is empty and its `data()` is null, so callers have to go by its size and not
    // treat it as a C string. That holds for success too, as `kNone` has no row, and for codes
    // that another module made up, unless they happen to equal one in the table.
    return row == std::end(kErrorTable) ? std::string_view() : row->message;
}
