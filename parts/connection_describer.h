#pragma once

#include "platform/host/geometry/point.h"
#include "platform/host/geometry/vector.h"

class ConnectionInfoEx;

/// An entity that says for itself what it is: parts, dimension lines, sections and voids.
class ConnectionDescriber {
public:
    /// Fills the description for one who looks along the line through `point`. False when the
    /// entity cannot be described.
    virtual bool getConnectionInfo(const AcGePoint3d& point, const AcGeVector3d& direction,
                                   ConnectionInfoEx& info) const = 0;

protected:
    ~ConnectionDescriber() = default;
};
