// ITAVCreateConnectionStub: stands another application's equipment into the drawing, as a part
// with ports for runs and values for the calculation, and next to no body.

#include <algorithm>
#include <array>
#include <memory>

#include "api/call_frame.h"
#include "api/exports.h"
#include "api/last_error.h"
#include "api/requests/stub_request.h"
#include "api/value_text.h"
#include "drawing/appending.h"
#include "drawing/text/text_conversion.h"
#include "pathway/connector/connector.h"
#include "pathway/device/device.h"
#include "pathway/last_object.h"
#include "platform/libraries/a2d/shape_registry.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/util/classify.h"
#include "platform/records/external_function.h"
#include "project/vyl_glob.h"
#include "store/transaction.h"

using api::refuse;

namespace {

using Request = ConnectionStubRequest;
using Stub = std::unique_ptr<ZIRNPathwayObject>;

/// The connection codes of a stub's two ports: flow and return, or the like.
constexpr std::int16_t kFirstPortCode = 301;
constexpr std::int16_t kSecondPortCode = 302;
// Both bounds are inclusive, so exactly 1e6 passes while zero and negative powers are refused.
constexpr double kLeastHeatingPower = 1e-6;
constexpr double kLargestHeatingPower = 1e6;
/// As the stubs with several ports name it in their errors.
constexpr std::string_view kGenerationElement = "/CreateConnectionStub/Sound/Generation";

// What a kind of stub asks of the request.

void expect(bool condition, std::string_view complaint) {
    if (!condition) {
        refuse(ApiError::kIllegalValue, complaint);
    }
}

// Has to come before anything reads `connections.front()`, which is undefined for an empty list.
// The other checks on the number of connections serve the same end.
void expectOneConnection(const Request& request) {
    expect(request.connections.size() == 1, "Expected exactly 1 <Connection>");
}

void expectTwoConnections(const Request& request) {
    expect(request.connections.size() == 2, "Expected exactly 2 <Connection>s");
}

template <class Value>
Value required(const std::optional<Value>& value, std::string_view path) {
    if (!value) {
        refuse(ApiError::kElementMissing, path);
    }
    // Counts on `refuse` not coming back, since reading an empty optional is undefined.
    return *value;
}

template <class Value>
void forbid(const std::optional<Value>& value, std::string_view path) {
    // Presence is what counts, not the value: a flow given as 0 is refused just like one of 50.
    if (value) {
        refuse(ApiError::kNotSupportedForPart, path);
    }
}

void forbidSound(const Request& request) {
    forbid(request.attenuation, StubPath::kAttenuation);
    forbid(request.generation, kGenerationElement);
}

// What all stubs are made of.

void standAtFirstConnection(ZIRNPathwayObject& stub, const Request& request,
                            const AcGeVector3d& xDirection, const AcGeVector3d& up) {
    // The position has to be set before `givePorts`, which measures the port offsets from it. Only
    // the size of the first connection becomes that of the stub; the others keep theirs in their
    // port records.
    stub.setPosition(request.connections.front().point);
    stub.setXDirection(xDirection);
    stub.setDirection(up);
    stub.setDuctSize(request.connections.front().size);
}

/// Comes before `givePorts`: a device keeps ports only when its function says so.
void identify(ZIRNPathwayObject& stub, const Request& request, std::int16_t function) {
    QVar2& store = stub.writableVariables();
    store.set(Var::kExternalFunction, function);
    store.set(Var::kParentPart, request.parentPart);
    store.setUnlessBlank(Var::kCustomPartType, request.customPartType);
}

// Turns each connection into a port whose offset is counted from the stub's position. With the
// stub at (100, 0, 0) and connections at (100, 0, 0) and (100, 0, 50), the offsets are (0, 0, 0)
// and (0, 0, 50). Directions and normals are taken over as the request gives them.
void givePorts(ZIRNPathwayObject& stub, const Request& request, bool withCodes) {
    PortArray ports;
    for (const StubConnection& connection : request.connections) {
        PortRecord port;
        port.offset = connection.point - stub.position();
        port.direction = connection.direction;
        port.normal = connection.normal;
        port.size = connection.size;
        if (withCodes) {
            // The array is empty only for the first connection, which gets 301; any later one gets
            // 302. The callers that ask for codes have therefore made sure of exactly two
            // connections.
            port.value2 = ports.isEmpty() ? kFirstPortCode : kSecondPortCode;
        }
        ports.append(port);
    }
    stub.rebuildConnections(ports);
}

// The system type is a parameter of its own because radiators and joints store another type than
// the request names. Without an insulation the default key is passed on.
void putInSystem(ZIRNPathwayObject& stub, const Request& request, int systemType,
                 const SerieKey& insulation = {}) {
    stub.setSerieSelectionWithSecondary(request.systemId, systemType, request.secondarySystemType,
                                        insulation);
    stub.productChanged();
}

void storeSound(ZIRNPathwayObject& stub, BytesVariable variable,
                const std::optional<SoundBands>& bands) {
    // Without bands in the request the variable is left as it was, rather than filled with zeros.
    if (bands) {
        stub.writableVariables().setRecords(variable, *bands);
    }
}

// Sets the flag together with the value, so that a given drop of 0 still differs from none at all.
void fixPressureDrop(ZIRNPathwayDevice& device, double pressureDrop) {
    device.addFlags(PathwayFlag::kPressureDropSet);
    device.setUserPressureDrop(pressureDrop);
}

/// A fitting that neither changes its type nor follows its runs' sizes.
Stub newConnectorStub(const Request& request, char type, std::int16_t function,
                      const AcGeVector3d& xDirection, const AcGeVector3d& up) {
    // Origin and Z axis are placeholders, replaced by `standAtFirstConnection` below. The stub
    // comes back without a system, so each caller has to follow up with `putInSystem`.
    auto stub =
        std::make_unique<ZIRNPathwayConnector>(AcGePoint3d::kOrigin, AcGeVector3d::kZAxis, type);
    stub->setTypeLocked(true);
    stub->setLockFlags(LockFlag::kSize);
    standAtFirstConnection(*stub, request, xDirection, up);
    identify(*stub, request, function);
    givePorts(*stub, request, /*withCodes=*/false);
    if (request.pressureDrop) {
        stub->setUserPressureDrop(*request.pressureDrop);
    }
    return stub;
}

/// A device at the end of a run, whose X direction leads from that run into it.
std::unique_ptr<ZIRNPathwayDevice> newEndStub(const Request& request, std::int16_t function) {
    // Gives the device no ports from the request; a kind that needs them calls `givePorts`
    // afterwards, when the position and the function are in place. The type is the concrete one
    // because callers go on to use setters of the device.
    auto stub = std::make_unique<ZIRNPathwayDevice>();
    const StubConnection& connection = request.connections.front();
    // A connection's direction points out of the stub towards the run, hence the minus: with (-1,
    // 0, 0) for the connection, X becomes (1, 0, 0).
    standAtFirstConnection(*stub, request, -connection.direction, connection.normal);
    identify(*stub, request, function);
    putInSystem(*stub, request, request.systemType);
    return stub;
}

// The kinds.

Stub buildRoot(const Request& request, std::int16_t function) {
    // Serves fans and pumps alike. The function decides which systems are allowed, and whether
    // generated sound may be given. All checks come before the stub is made.
    expectOneConnection(request);
    forbid(request.attenuation, StubPath::kAttenuation);
    forbid(request.flow, StubPath::kFlow);
    if (function == ExternalFunction::kFan) {
        expect(Classify::systypeIsDuctwork(request.systemType), "Expected a ductwork system");
    } else {
        forbid(request.generation, StubPath::kGeneration);
        expect(Classify::systypeIsPipe(request.systemType), "Expected a pipe system");
    }

    const StubConnection& connection = request.connections.front();
    Stub stub = newConnectorStub(request, PartType::kOpenEnd, function, connection.direction,
                                 connection.normal);
    putInSystem(*stub, request, request.systemType, sharedVylGlob().serieKey());
    // Does nothing for a pump, whose request has been refused above if it held any generated
    // sound.
    storeSound(*stub, Var::kFanSoundGeneration, request.generation);
    return stub;
}

// The tests run in this order and the first that holds decides. A system that fits none of them
// keeps `otherwise`, the type that the new device already had.
char typeOfTerminalIn(int systemId, char otherwise) {
    return Classify::sysIsOutdoor(systemId)   ? PartType::kOutdoorAirDevice
           : Classify::sysIsSupply(systemId)  ? PartType::kSupplyAirDevice
           : Classify::sysIsExtract(systemId) ? PartType::kExtractAirDevice
           : Classify::sysIsExhaust(systemId) ? PartType::kExhaustAirDevice
                                              : otherwise;
}

// A rectangular size of 300 by 200 gives the grille code, 300 and 200. A round one of 160 gives
// 160 twice, then 0 and the code of the rectangular grille as a fifth entry.
std::vector<std::int32_t> shapeOfGrille(SizeTriple size) {
    if (size.isRectangular()) {
        return {ShapeCode::kRectangularGrille, size.first, size.second};
    }
    return {ShapeCode::kRoundGrille, size.first, size.first, 0, ShapeCode::kRectangularGrille};
}

// Pressure drop and flow are both compulsory here, unlike for a water device. They are read before
// the device is made, and when both are missing the error names the pressure drop.
Stub buildTerminalDevice(const Request& request) {
    expectOneConnection(request);
    const double pressureDrop = required(request.pressureDrop, StubPath::kPressureDrop);
    const double flow = required(request.flow, StubPath::kFlow);
    expect(Classify::systypeIsDuctwork(request.systemType), "Expected a ductwork system");

    auto stub = newEndStub(request, ExternalFunction::kTerminalDevice);
    stub->setPartType(typeOfTerminalIn(request.systemId, stub->partType()));
    // Reads back the size that `newEndStub` has taken from the first connection, so this cannot
    // move ahead of that call.
    stub->setShape(shapeOfGrille(stub->getDuctSize()));
    stub->setCollarLength(0);
    storeSound(*stub, Var::kSoundGeneration, request.generation);
    storeSound(*stub, Var::kSoundAttenuation, request.attenuation);
    fixPressureDrop(*stub, pressureDrop);
    stub->setSizingFlow(static_cast<float>(flow));
    return stub;
}

Stub buildWaterDevice(const Request& request) {
    expectOneConnection(request);
    expect(Classify::systypeIsWater(request.systemType), "Expected a water system");

    auto stub = newEndStub(request, ExternalFunction::kWaterDevice);
    stub->setPartType(PartType::kWaterDeviceStub);
    stub->setCollarLength(0);
    // `newEndStub` has already stored the position and the function, both of which the ports
    // depend on.
    givePorts(*stub, request, /*withCodes=*/false);
    // Without a value the flag stays unset too, so that the device does not claim a fixed drop.
    if (request.pressureDrop) {
        fixPressureDrop(*stub, *request.pressureDrop);
    }
    if (request.flow) {
        // Kept as a variable of the device, whereas a terminal device or a radiator takes its flow
        // as the sizing flow.
        stub->writableVariables().set(Var::kWaterFlow1, static_cast<float>(*request.flow));
    }
    return stub;
}

// Heat is asked first, so a system that counts as both heat and water becomes a heating flow. A
// type that is neither is passed through unchanged.
int typeOfRadiatorIn(int systemType) {
    return Classify::systypeIsHeat(systemType)    ? SystemType::kHeatingFlow
           : Classify::systypeIsWater(systemType) ? SystemType::kCirculationWater
                                                  : systemType;
}

Stub buildRadiator(const Request& request) {
    expectTwoConnections(request);
    expect(Classify::systypeIsPipe(request.systemType), "Expected a heating/cooling system");
    const double pressureDrop = required(request.pressureDrop, StubPath::kPressureDrop);
    const double flow = required(request.flow, StubPath::kFlow);
    const double power =
        required(request.readDouble(StubPath::kHeatingPower), StubPath::kHeatingPower);
    // A missing power has been refused as a missing element by now. One that is there but out of
    // range, such as 0, is an illegal value, with the path as its explanation.
    expect(power >= kLeastHeatingPower && power <= kLargestHeatingPower, StubPath::kHeatingPower);
    forbidSound(request);

    const StubConnection& first = request.connections.front();
    auto stub = std::make_unique<ZIRNPathwayDevice>();
    // Takes the place of `standAtFirstConnection`: position, directions and size all come from the
    // first connection. Here X is the direction of that connection itself, not its opposite as for
    // an end device. The shape names the same two port codes that `givePorts` writes below, and
    // the two must agree.
    stub->applyParameters(
        {.position = first.point,
         .xDirection = first.direction,
         .direction = first.normal,
         .partType = PartType::kRadiator,
         .shape = {ShapeCode::kRadiator, 1, 1, 1, 0, 0, 0, kFirstPortCode, kSecondPortCode},
         .sizingFlow = static_cast<float>(flow),
         .size = first.size,
         .systemId = request.systemId,
         .heatingPower = static_cast<float>(power)});
    identify(*stub, request, ExternalFunction::kRadiator);
    givePorts(*stub, request, /*withCodes=*/true);
    // The type stored may differ from the one that was checked above, which is that of the
    // request.
    putInSystem(*stub, request, typeOfRadiatorIn(request.systemType));
    fixPressureDrop(*stub, pressureDrop);
    return stub;
}

/// A device between two lines of one system.
struct JointKind {
    char partType;
    // Compared with the request's type by base type, and then stored in the stub in place of it.
    int systemType;
    std::int16_t function;
};

constexpr JointKind kColdHotJoint{PartType::kColdHotStub, SystemType::kColdWater,
                                  ExternalFunction::kJoint};
constexpr JointKind kHotCirculationJoint{PartType::kHotCirculationStub, SystemType::kHotWater,
                                         ExternalFunction::kJoint};
constexpr JointKind kHeatingDevice{PartType::kRadiatorStub, SystemType::kHeatingFlow,
                                   ExternalFunction::kOtherPipeDevice};

// Builds the three kinds of two-port device that differ by their `JointKind`. A true joint refuses
// a flow and takes the project's insulation key; the heating device may have a flow and gets an
// empty key.
Stub buildJoint(const Request& request, const JointKind& kind) {
    const bool isJoint = kind.function == ExternalFunction::kJoint;
    expectTwoConnections(request);
    // Base types are compared, so the request may name another type of the same family than the
    // one in `kind`.
    expect(ser_baseSystemType(request.systemType) == ser_baseSystemType(kind.systemType),
           "Wrong type of system");
    forbidSound(request);
    if (isJoint) {
        forbid(request.flow, StubPath::kFlow);
    }
    forbid(request.readDouble(StubPath::kHeatingPower), StubPath::kHeatingPower);
    const std::optional<double> curveFlow = request.readDouble(StubPath::kCurveFlow);
    const std::optional<double> curveDrop = request.readDouble(StubPath::kCurvePressureDrop);

    const StubConnection& first = request.connections.front();
    auto stub = std::make_unique<ZIRNPathwayDevice>();
    // A flow that is not given goes in as 0, which for a joint is the only case left.
    stub->setupFromProduct(first.point, first.direction, first.normal, kind.partType, {},
                           static_cast<float>(request.flow.value_or(0)), {}, {}, {});
    stub->setDuctSize(first.size);
    stub->setLockFlags(LockFlag::kSize);
    identify(*stub, request, kind.function);
    givePorts(*stub, request, /*withCodes=*/true);
    putInSystem(*stub, request, kind.systemType, isJoint ? sharedVylGlob().serieKey() : SerieKey());
    // The curve needs both its values: 0.2 and 15 are stored as the pair {0.2, 15}. If one is
    // missing, the other is ignored and the plain pressure drop is fixed instead, as 0 when that
    // is missing too. With a full curve the plain drop is not used.
    if (curveFlow && curveDrop) {
        stub->writableVariables().setRecords(
            Var::kPressureCurve,
            std::array{static_cast<float>(*curveFlow), static_cast<float>(*curveDrop)});
    } else {
        fixPressureDrop(*stub, request.pressureDrop.value_or(0));
    }
    return stub;
}

Stub buildBranch(const Request& request) {
    expect(request.connections.size() >= 2, "Expected at least 2 <Connection>s");
    // Sound belongs to ductwork, so a branch in any other system may not give it. This asks by the
    // system's id, where the other kinds ask by its type.
    if (!Classify::sysIsDuctwork(request.systemId)) {
        forbidSound(request);
    }
    forbid(request.flow, StubPath::kFlow);

    // The stub lies along the world's X and Z axes, whichever way its connections face. The
    // directions of the runs are found in the port records alone.
    Stub stub = newConnectorStub(request, PartType::kBranchStub, ExternalFunction::kBranch,
                                 AcGeVector3d::kXAxis, AcGeVector3d::kZAxis);
    putInSystem(*stub, request, request.systemType);
    storeSound(*stub, Var::kSoundGeneration, request.generation);
    storeSound(*stub, Var::kSoundAttenuation, request.attenuation);
    return stub;
}

// Names are matched exactly, case included. The two root names share the builders of fan and pump,
// and any name that is not listed is refused by the last `expect`.
Stub build(const Request& request) {
    const ustr& name = request.function;
    if (name == u"FAN" || name == u"DUCTWORKROOT") {
        return buildRoot(request, ExternalFunction::kFan);
    }
    if (name == u"PUMP" || name == u"PIPEWORKROOT") {
        return buildRoot(request, ExternalFunction::kPump);
    }
    if (name == u"TERMINALDEVICE") {
        return buildTerminalDevice(request);
    }
    if (name == u"WATERDEVICE") {
        return buildWaterDevice(request);
    }
    if (name == u"RADIATOR") {
        return buildRadiator(request);
    }
    if (name == u"HOTCOLDWATERJOINT") {
        return buildJoint(request, kColdHotJoint);
    }
    if (name == u"HOTCIRCWATERJOINT") {
        return buildJoint(request, kHotCirculationJoint);
    }
    if (name == u"HEATINGDEVICE") {
        return buildJoint(request, kHeatingDevice);
    }
    if (name == u"COMPONENT") {
        // Stricter than `buildBranch`, which would let three connections pass.
        expect(request.connections.size() == 2, "Expected at exactly 2 <Connection>s");
    } else {
        // The unknown name itself is the explanation in the error.
        expect(name == u"NBRANCH", wideToAstr(name));
    }
    return buildBranch(request);
}

// Takes over the stub, prepares it, appends it to model space and answers its id. Any refusal on
// the way leaves before the commit, so the drawing keeps nothing of the attempt.
AcDbObjectId putIntoDrawing(Stub built) {
    // Takes back the layers that were made for a stub that then fails.
    Transaction transaction;
    // `release` gives up the ownership, so that the stub does not have two owners that would each
    // delete it.
    AcDbObjectPointer<ZIRNPathwayObject> stub(built.release());
    if (!stub->invalidateCaches(true)) {
        setNotInProject(ApiError::kTraitsFailed);
        // Thrown directly since the line above has already filled the error record.
        throw api::Refusal();
    }
    // A device has nothing to fit itself to as yet, and says so.
    if (!stub->redimension() && stub->entityKind() == EntityKind::kConnector) {
        // Only a connector is refused for this; for other kinds a failed fit is expected and
        // passed over.
        refuse(ApiError::kDimensioningFailed);
    }
    AcDbObjectId id;
    if (appendToModelSpace(id, stub.get()) != Acad::eOk) {
        refuse(ApiError::kCannotOpenCreatedPart);
    }
    // Closed before its id is passed on, so that others can open the stub.
    stub.close();
    lastObject().set(id);
    transaction.commit();
    return id;
}

}  // namespace

std::int32_t ITAVCreateConnectionStub(const char16_t* request, char16_t** handle,
                                      std::int32_t* code) {
    // `build` has finished with the request before `putIntoDrawing` starts its transaction, so a
    // faulty request is refused without touching the model space. The handle is given out last,
    // after the commit.
    return api::runCreationRequest(request, code, [handle](XmlRequestReader& reader) {
        const AcDbObjectId stub = putIntoDrawing(build(ConnectionStubRequest(reader)));
        api::handOut(api::handleTextOfId(stub), handle);
        return ApiError::kNone;
    });
}
