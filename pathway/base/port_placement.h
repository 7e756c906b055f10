#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "platform/host/error_status.h"
#include "platform/records/port_records.h"

class AcDbDwgFiler;
class AcGeMatrix3d;

/// Where a run meets a part, in world coordinates.
struct Port {
    AcGePoint3d point;
    AcGeVector3d direction;  ///< Out of the part.
    AcGeVector3d normal;     ///< Up, for a rectangular cross-section.
    SizeTriple size;
};

struct NearestPort : Port {
    int index = 0;
};

/// The port's size, with width and height as they are for one whose up side is `up`.
SizeTriple sizeSeenFrom(const AcGeVector3d& up, const Port& port);

/// Half of what the port's cross-section reaches along the steepest direction across the run; of a
/// run that goes straight up, half the section's height.
double halfHeightOf(const Port& port, const AcGeVector3d& up = AcGeVector3d::kZAxis);

/// A free port of a part that stands at `position`, without values or reduction.
PortRecord portRecordOf(const Port& port, const AcGePoint3d& position);

/// A port that is kept as data, as boxes and connectors keep theirs.
struct PortPlacement {
    static constexpr std::int16_t kFree = -1;

    AcGeVector3d offset;              ///< From the part's position.
    AcGeVector3d direction{1, 0, 0};  ///< Out of the part.
    float rotation = 0;               ///< Of the normal about the direction, in radians.
    SizeTriple size;
    std::int16_t insulation = 0;           ///< The thickness on the run.
    std::int16_t connectionIndex = kFree;  ///< Into the connection list.
    std::int16_t connectionCode = 0;       ///< Not filed.

    /// Free; the record's neighbour and reduction are the owner's to keep.
    static PortPlacement fromRecord(const PortRecord& record);
    PortRecord toRecord(AcDbObjectId connectedId) const;
    /// With the connection index; an entry's connection code is the devices' alone.
    PortEntry toEntry() const;
    /// Keeps the connection index and code.
    void takeGeometry(const PortEntry& entry);
    Port toPort(const AcGePoint3d& position) const;

    bool isFree() const { return connectionIndex < 0; }
    AcGeVector3d normal() const;
    /// About the present direction.
    void setNormal(const AcGeVector3d& normal);
    void transformBy(const AcGeMatrix3d& matrix);
    /// Insulation and connection code stay.
    void clear();

    bool operator==(const PortPlacement&) const = default;
};

/// The first of equally near ones; 0 without ports.
int nearestPlacement(std::span<const PortPlacement> ports, const AcGePoint3d& position,
                     const AcGePoint3d& point);

/// A 16-bit count and the ports. Both answer the filer's status.
Acad::ErrorStatus writePortPlacements(AcDbDwgFiler& filer, std::span<const PortPlacement> ports);
/// Of any format version. The oldest streams have a 32-bit count and one vector a port, which
/// gives offset and direction; ports without a filed connection index get their own number.
Acad::ErrorStatus readPortPlacements(AcDbDwgFiler& filer, std::int16_t formatVersion,
                                     std::vector<PortPlacement>& ports);
