/*
 * Keeps ports relative to the object's position and converts them to and from records, entries,
 * world coordinates and the drawing stream. A placement stores its normal as an angle about its
 * direction, so the direction must be set before setNormal is called and normal() gives a vector
 * only in relation to it. The writer and the reader share one field order, and the reader also
 * accepts two older layouts.
 */
#include "pathway/base/port_placement.h"

#include <cmath>

#include "platform/host/geometry/angle.h"
#include "platform/libraries/duc/zirn_duc.h"
#include "platform/libraries/zpk/zpk124.h"
#include "store/filing.h"

namespace {

constexpr std::size_t kFiledVectorSize = 3 * sizeof(double);
/// Without the connection index, which older streams lack.
constexpr std::size_t kSmallestFiledPort =
    2 * kFiledVectorSize + sizeof(float) + sizeof(SizeTriple) + sizeof(std::int16_t);

}  // namespace

SizeTriple sizeSeenFrom(const AcGeVector3d& up, const Port& port) {
    // True when the normal is within 45 degrees of being square to up. At 80 degrees the size is
    // turned, while at 20 or 170 degrees it stays.
    const bool liesOnItsSide = std::abs(up.angleTo(port.normal) - AcGe::kHalfPi) < AcGe::kPi / 4;
    return liesOnItsSide ? zpk_turnedQuarter(port.size) : port.size;
}

double halfHeightOf(const Port& port, const AcGeVector3d& up) {
    const AcGeVector3d steepest = up.orthoProject(port.direction);
    const AcGeVector3d normal = port.normal.orthoProject(port.direction);
    // When up or the normal runs along the port's direction, its projection vanishes and there is
    // no angle to measure.
    if (!port.size.isRectangular() || steepest.isZeroLength() || normal.isZeroLength()) {
        return port.size.second / 2.0;
    }
    const double turn = normal.angleTo(steepest);
    // Half the vertical extent of a turned rectangle. For 400 by 200 this gives 100 unturned, 200
    // at 90 degrees and about 187 at 30 degrees. The angle lies between 0 and 180 degrees, so only
    // the cosine can be negative.
    return (port.size.first * std::sin(turn) + port.size.second * std::abs(std::cos(turn))) / 2;
}

PortRecord portRecordOf(const Port& port, const AcGePoint3d& position) {
    PortRecord record;
    record.offset = port.point - position;
    record.direction = port.direction;
    record.normal = port.normal;
    record.size = port.size;
    return record;
}

PortPlacement PortPlacement::fromRecord(const PortRecord& record) {
    PortPlacement port;
    port.offset = record.offset;
    port.direction = record.direction;
    // Needs the direction assigned above, since the angle is measured about it.
    port.setNormal(record.normal);
    port.size = record.size;
    port.insulation = record.value1;
    port.connectionCode = record.value2;
    return port;
}

PortRecord PortPlacement::toRecord(AcDbObjectId connectedId) const {
    PortRecord record;
    record.setConnectedId(connectedId);
    record.offset = offset;
    record.direction = direction;
    record.normal = normal();
    record.size = size;
    record.value1 = insulation;
    record.value2 = connectionCode;
    return record;
}

PortEntry PortPlacement::toEntry() const {
    return {.offset = offset,
            .direction = direction,
            .rotation = rotation,
            .size = size,
            .insulation = insulation,
            .connectionIndex = connectionIndex};
}

// Leaves connectionIndex and connectionCode alone, so the port keeps its link while its shape
// changes.
void PortPlacement::takeGeometry(const PortEntry& entry) {
    offset = entry.offset;
    direction = entry.direction;
    rotation = entry.rotation;
    size = entry.size;
    insulation = entry.insulation;
}

Port PortPlacement::toPort(const AcGePoint3d& position) const {
    return {position + offset, direction, normal(), size};
}

AcGeVector3d PortPlacement::normal() const {
    return rotationVectorAboutAxis(direction, rotation);
}

void PortPlacement::setNormal(const AcGeVector3d& normal) {
    rotation = static_cast<float>(rotationAngleAboutAxis(direction, normal));
}

void PortPlacement::transformBy(const AcGeMatrix3d& matrix) {
    // Taken before the direction changes, because normal() depends on it, and set again last as an
    // angle about the new direction.
    const AcGeVector3d turnedNormal = (matrix * normal()).normal();
    // The offset is a vector, so a pure move leaves it unchanged; the object's position carries
    // the move.
    offset = matrix * offset;
    direction = (matrix * direction).normal();
    setNormal(turnedNormal);
}

// Resets the geometry and the connection index but keeps the insulation and the connection code.
void PortPlacement::clear() {
    *this = {.insulation = insulation, .connectionCode = connectionCode};
}

int nearestPlacement(std::span<const PortPlacement> ports, const AcGePoint3d& position,
                     const AcGePoint3d& point) {
    // Of equally near ports the first wins. An empty span gives 0, which is then no valid index,
    // so callers must rule that out.
    const auto nearest = std::ranges::min_element(ports, {}, [&](const PortPlacement& port) {
        return point.distanceTo(position + port.offset);
    });
    return static_cast<int>(nearest - ports.begin());
}

// Any change to the order or types here must be matched in readPortPlacements under a new format
// version.
Acad::ErrorStatus writePortPlacements(AcDbDwgFiler& filer, std::span<const PortPlacement> ports) {
    writeCount<std::int16_t>(filer, ports.size());
    for (const PortPlacement& port : ports) {
        filer.writeVector3d(port.offset);
        filer.writeVector3d(port.direction);
        writeRaw(filer, port.rotation);
        writeRaw(filer, port.size);
        filer.writeInt16(port.insulation);
        filer.writeInt16(port.connectionIndex);
    }
    return filer.filerStatus();
}

Acad::ErrorStatus readPortPlacements(AcDbDwgFiler& filer, std::int16_t formatVersion,
                                     std::vector<PortPlacement>& ports) {
    // The oldest layout has a 32-bit count and nothing but offsets; later ones have a 16-bit
    // count.
    const bool offsetsOnly = formatVersion < FormatVersion::kProductCode;
    ports.assign(offsetsOnly ? readCount<std::int32_t>(filer, kFiledVectorSize)
                             : readCount<std::int16_t>(filer, kSmallestFiledPort),
                 {});
    std::int16_t number = 0;
    for (PortPlacement& port : ports) {
        // Ports are numbered 0, 1, 2 in stream order, which stands for streams that file no index;
        // newer ones overwrite it below.
        port.connectionIndex = number++;
        filer.readVector3d(port.offset);
        if (offsetsOnly) {
            // With no direction filed, the port is taken to face away from the object's position.
            // The other fields keep their defaults.
            port.direction = port.offset.normal();
            continue;
        }
        filer.readVector3d(port.direction);
        readRaw(filer, port.rotation);
        readRaw(filer, port.size);
        filer.readInt16(port.insulation);
        if (formatVersion >= FormatVersion::kVariableStore) {
            filer.readInt16(port.connectionIndex);
        }
    }
    return filer.filerStatus();
}
