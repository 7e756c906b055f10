/*
 * Turns the XML request for a connection stub into checked values, wholly during construction. The
 * paths are checked first, then the system is read, then the plain values, and the connections
 * last, because a round connection takes its size from the system's type and serie. The readers
 * rest on one another: `readDimension` calls `readInt`, which calls `readText`, and that refuses a
 * missing element. A value that fails throws out of the constructor, so no half-read request is
 * left.
 */
#include "api/requests/stub_request.h"

#include <cmath>
#include <limits>
#include <numbers>

#include "api/call_frame.h"
#include "api/last_error.h"
#include "api/value_text.h"
#include "api/xml_request.h"
#include "drawing/text/text_conversion.h"
#include "platform/libraries/qgeom/directions.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/util/classify.h"
#include "project/vyl_glob.h"

using api::refuse;

namespace {

constexpr std::string_view kCustomPartType = "/CreateConnectionStub/CustomPartType";
constexpr std::string_view kParentPart = "/CreateConnectionStub/ParentPart";
constexpr std::string_view kSystemId = "/CreateConnectionStub/System/ID";
constexpr std::string_view kSystemType = "/CreateConnectionStub/System/Type/ID";

// `checkPaths` compares these with paths as walked, which carry no "[]", so the connection paths
// stand here without it although `inConnection` writes it. The heating power and the curve are
// admitted here but left to callers of `readDouble`.
constexpr std::string_view kAllowedPaths[] = {
    StubPath::kFunction,
    kCustomPartType,
    kParentPart,
    kSystemId,
    kSystemType,
    StubPath::kFlow,
    StubPath::kPressureDrop,
    StubPath::kCurveFlow,
    StubPath::kCurvePressureDrop,
    StubPath::kHeatingPower,
    StubPath::kAttenuation,
    StubPath::kGeneration,
    "/CreateConnectionStub/Connections/Connection/Position/WCS",
    "/CreateConnectionStub/Connections/Connection/Direction/WCS",
    "/CreateConnectionStub/Connections/Connection/Normal/WCS",
    "/CreateConnectionStub/Connections/Connection/Shape/ID",
    "/CreateConnectionStub/Connections/Connection/Diameter",
    "/CreateConnectionStub/Connections/Connection/Width",
    "/CreateConnectionStub/Connections/Connection/Height",
};

constexpr double kLargestAmount = 100000;
constexpr int kLargestDimension = 10000;
/// How far a vector's length may be from 1, and an angle in radians from a right one.
constexpr double kAxisTolerance = 0.1;

// The "[]" makes the reader's index count connections. With index 2, "Shape/ID" is the first one
// inside the third Connection.
astr inConnection(std::string_view path) {
    return formatText("/CreateConnectionStub/Connections/Connection[]/%s", path);
}

[[noreturn]] void refuseValue(std::int32_t code, std::string_view path,
                              const FormatArgument& value) {
    refuse(code, formatText("%s = %s", path, value));
}

// A type must share its base with the system's own type. For ductwork that is not enough: there
// the two must be equal, while a type outside ductwork may differ within the base.
bool suitsSystem(int type, int ownType) {
    return ser_baseSystemType(type) == ser_baseSystemType(ownType) &&
           (!Classify::systypeIsDuctwork(type) || type == ownType);
}

}  // namespace

ConnectionStubRequest::ConnectionStubRequest(XmlRequestReader& reader) : reader_(reader) {
    if (reader.checkPaths(kAllowedPaths) != ApiError::kNone) {
        throw api::Refusal();
    }
    // Paths pass the check in any case, so lookups must be as lenient: an optional "parentpart"
    // would otherwise be admitted and then read as absent.
    reader.ignoreCase();

    function = readText(StubPath::kFunction);
    upperCaseAscii(function);
    // Has to precede the connections: `readSize` uses `systemId` and `systemType`.
    readSystem();
    customPartType = reader.readText(kCustomPartType);
    pressureDrop = readAmount(StubPath::kPressureDrop, "/CreateConnectionStub/dp_SizingFlow/Pa");
    flow = readAmount(StubPath::kFlow, StubPath::kFlow);
    attenuation = readSound(StubPath::kAttenuation);
    generation = readSound(StubPath::kGeneration);
    parentPart = readParentPart();
    while (const auto connection = readConnection(static_cast<int>(connections.size()))) {
        // Tested after one more has been read, so a full list is accepted and a surplus connection
        // is refused instead of being dropped.
        if (std::ssize(connections) == kMaxRecordPorts) {
            refuse(ApiError::kIllegalValue,
                   formatText("Expected at most %d <Connection>s", kMaxRecordPorts));
        }
        connections.push_back(*connection);
    }
}

void ConnectionStubRequest::readSystem() {
    systemId = readInt(kSystemId);
    const SystemRow* system = ser_findSystem(systemId);
    if (!system) {
        setNotInProject(ApiError::kNoSuchSystemId, api::integerText(systemId));
        throw api::Refusal();
    }
    secondarySystemType = system->secondaryType;
    // Without a type in the request the one known for the system ID is taken, and it skips the
    // comparison below.
    if (reader_.readText(kSystemType).empty()) {
        systemType = sharedVylGlob().systemTypeOf(systemId);
        return;
    }
    systemType = readInt(kSystemType);
    if (!suitsSystem(systemType, system->type)) {
        refuse(ApiError::kIllegalValue, kSystemType);
    }
}

std::optional<double> ConnectionStubRequest::readAmount(std::string_view path,
                                                        std::string_view nameInErrors) const {
    const std::optional<double> amount = readDouble(path);
    // An absent amount passes. Both bounds are allowed, and a nan, which neither comparison would
    // catch, has been refused by `readDouble`.
    if (amount && (*amount < 0 || *amount > kLargestAmount)) {
        refuse(ApiError::kIllegalValue, nameInErrors);
    }
    return amount;
}

std::optional<SoundBands> ConnectionStubRequest::readSound(std::string_view path) const {
    const ustr text = reader_.readText(path);
    const std::optional<SoundBands> bands = scanSoundBands(text);
    // The scan answers nothing for a missing text and for a bad one alike; the text itself tells
    // them apart.
    if (!bands && !text.empty()) {
        refuse(ApiError::kIllegalValue, path);
    }
    return bands;
}

AcDbObjectId ConnectionStubRequest::readParentPart() const {
    const ustr handle = reader_.readText(kParentPart);
    const AcDbObjectId parent = api::idOfHandleText(handle);
    // A null handle, such as "0", means no parent and gives a null id. A handle that does name
    // something must lead to an object that is not erased.
    if (!AcDbHandle(wideToAstr(handle)).isNull() && (parent.isNull() || parent.isErased())) {
        refuse(ApiError::kIllegalValue,
               "/CreateConnectionStub/ParentPart refers to non-existing part");
    }
    return parent;
}

std::optional<StubConnection> ConnectionStubRequest::readConnection(int index) const {
    const ustr position = reader_.readText(inConnection("Position/WCS"), index);
    if (position.empty()) {
        return std::nullopt;
    }
    const std::optional<AcGePoint3d> point = api::scanPoint(position);
    if (!point || !api::isWithinLimits(*point)) {
        refuse(point ? ApiError::kIllegalPoint : ApiError::kBadPointFormat, wideToAstr(position));
    }
    const AcGeVector3d direction = readVector(inConnection("Direction/WCS"), index);
    const AcGeVector3d normal = readVector(inConnection("Normal/WCS"), index);
    // The tolerance is about 5.7 degrees, so an angle of 86 passes and one of 80 does not.
    // `readVector` has already refused vectors near zero length, which have no angle to measure.
    if (std::abs(direction.angleTo(normal) - std::numbers::pi / 2) > kAxisTolerance) {
        refuse(ApiError::kNotPerpendicular,
               formatText("Connection[%d]: Direction=(%s) Normal=(%s)", index,
                          api::vectorText(direction), api::vectorText(normal)));
    }
    return StubConnection{*point, direction.normal(), gm_perpendicular(direction, normal),
                          readSize(index)};
}

SizeTriple ConnectionStubRequest::readSize(int index) const {
    const astr shapePath = inConnection("Shape/ID");
    // Only the chosen shape's dimensions are read; a width sent with a round shape is ignored.
    switch (const int shape = readInt(shapePath, index)) {
        case SizeShape::kRound:
            // A pipe's second value is its outer diameter, which the runs will have too.
            return ser_completeSize(
                serieKindOf(systemType), ser_findSystem(systemId)->serie,
                {SizeShape::kRound, readDimension(inConnection("Diameter"), index)});
        case SizeShape::kRectangular:
            return {SizeShape::kRectangular, readDimension(inConnection("Width"), index),
                    readDimension(inConnection("Height"), index)};
        default:
            refuseValue(ApiError::kUnknownShape, shapePath, std::to_string(shape));
    }
}

std::uint16_t ConnectionStubRequest::readDimension(std::string_view path, int index) const {
    const int dimension = readInt(path, index);
    // The upper bound lies below 65535, so the cast keeps the value. A huge number arrives
    // clamped, 5000000000 as 2147483647, and is refused here.
    if (dimension < 1 || dimension > kLargestDimension) {
        refuseValue(ApiError::kIllegalValue, path, std::to_string(dimension));
    }
    return static_cast<std::uint16_t>(dimension);
}

ustr ConnectionStubRequest::readText(std::string_view path, int index) const {
    ustr text = reader_.readText(path, index);
    if (text.empty()) {
        refuse(ApiError::kElementMissing, path);
    }
    return text;
}

int ConnectionStubRequest::readInt(std::string_view path, int index) const {
    const ustr text = readText(path, index);
    const std::optional<int> number = api::scanInteger(text);
    if (!number) {
        refuseValue(ApiError::kIllegalValue, path, text);
    }
    return *number;
}

std::optional<double> ConnectionStubRequest::readDouble(std::string_view path) const {
    const ustr text = reader_.readText(path);
    const std::optional<double> number = api::scanNumber(text);
    // The stub keeps floats.
    const bool fits = number && std::abs(*number) <= std::numeric_limits<float>::max();
    // The bound also keeps out nan and inf, which `scanNumber` takes as numbers: a comparison with
    // nan is false, and inf exceeds the largest float, as 1e39 does. An absent text gives nothing
    // and is no error.
    if (!text.empty() && !fits) {
        refuseValue(ApiError::kIllegalValue, path, text);
    }
    return number;
}

AcGeVector3d ConnectionStubRequest::readVector(std::string_view path, int index) const {
    const ustr text = readText(path, index);
    const std::optional<AcGePoint3d> tip = api::scanPoint(text);
    if (!tip) {
        refuseValue(ApiError::kBadPointFormat, path, text);
    }
    const AcGeVector3d vector = tip->asVector();
    // Written as a negation so that a nan length is refused as well. A length of 0.95 passes and
    // is returned unscaled; `readConnection` brings the direction to unit length.
    if (!(std::abs(vector.length() - 1) <= kAxisTolerance)) {
        refuse(ApiError::kIllegalPoint, formatText("%s = (%s)", path, api::vectorText(vector)));
    }
    return vector;
}
