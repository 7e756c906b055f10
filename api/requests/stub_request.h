#pragma once

// What a caller says of a stub, read and checked as far as that is the same for every kind. All
// that reads here throws `api::Refusal` at the first value that is no good.

#include <optional>
#include <string_view>
#include <vector>

#include "api/sound_bands.h"
#include "platform/host/database/object_id.h"
#include "platform/libraries/util/strings.h"
#include "platform/records/port_records.h"

class XmlRequestReader;

namespace StubPath {
inline constexpr std::string_view kFunction = "/CreateConnectionStub/Function/Name";
inline constexpr std::string_view kPressureDrop = "/CreateConnectionStub/dp_set/Pa";
inline constexpr std::string_view kFlow = "/CreateConnectionStub/Qv_set/ls";
inline constexpr std::string_view kHeatingPower = "/CreateConnectionStub/P_heating/W";
inline constexpr std::string_view kCurveFlow = "/CreateConnectionStub/DpCurve/Qv/ls";
inline constexpr std::string_view kCurvePressureDrop = "/CreateConnectionStub/DpCurve/dp/Pa";
inline constexpr std::string_view kAttenuation = "/CreateConnectionStub/Sound/Attenuation/dB";
inline constexpr std::string_view kGeneration = "/CreateConnectionStub/Sound/Generation/dB";
}  // namespace StubPath

/// Where a run may meet the stub, in world coordinates.
struct StubConnection {
    AcGePoint3d point;
    AcGeVector3d direction;  ///< Out of the stub, and of unit length.
    AcGeVector3d normal;     ///< The same, and square to the direction.
    SizeTriple size;
};

class ConnectionStubRequest {
public:
    /// The reader must outlive the request.
    explicit ConnectionStubRequest(XmlRequestReader& reader);

    /// For the values that only some kinds have. Nothing for an element without text.
    std::optional<double> readDouble(std::string_view path) const;

    ustr function;  ///< In upper case.
    int systemId = 0;
    int systemType = 0;
    int secondarySystemType = 0;
    ustr customPartType;
    AcDbObjectId parentPart;
    std::optional<double> pressureDrop;  ///< Pa
    std::optional<double> flow;          ///< l/s
    std::optional<SoundBands> attenuation;
    std::optional<SoundBands> generation;
    std::vector<StubConnection> connections;

private:
    void readSystem();
    std::optional<double> readAmount(std::string_view path, std::string_view nameInErrors) const;
    std::optional<SoundBands> readSound(std::string_view path) const;
    AcDbObjectId readParentPart() const;

    std::optional<StubConnection> readConnection(int index) const;
    SizeTriple readSize(int index) const;
    std::uint16_t readDimension(std::string_view path, int index) const;

    // These elements are required.
    ustr readText(std::string_view path, int index = 0) const;
    int readInt(std::string_view path, int index = 0) const;
    AcGeVector3d readVector(std::string_view path, int index) const;

    const XmlRequestReader& reader_;
};
