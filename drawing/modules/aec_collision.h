#pragma once

// The contract between the main module and the architecture extension.

#include "platform/host/database/object_id.h"
#include "platform/host/geometry/arrays.h"

#include <vector>

class AcDbEntity;
class AcDbExtents;

/// Planar polygons in world coordinates, not closed.
using AecFaceList = std::vector<AcGePoint3dArray>;

/// Questions about walls, slabs and the like. Its order of operations is part of the version.
class IQmAECCollision {
public:
    static constexpr int kVersion = 20050500;

    /// The extension's export "getQmAECCollisionInstance". It answers its own version, and gives an
    /// object for the caller to own only when that is the one asked for.
    using Factory = int(IQmAECCollision** instance, const int* version);

    virtual ~IQmAECCollision() = default;

    virtual bool isAecEntity(AcDbObjectId id) = 0;
    /// The eight corners of the box that `intersects` tests against.
    virtual void setReferenceVolume(const AcGePoint3dArray& corners) = 0;
    virtual bool intersects(AcDbEntity* entity) = 0;
    virtual bool getFaces(AcDbObjectId id, AecFaceList& faces) = 0;
    virtual bool getExtents(AcDbObjectId id, AcDbExtents& extents) = 0;
    virtual bool isAvailable() = 0;
    /// The faces of those building elements that sections draw as bodies; false for the others.
    virtual bool getArchitecturalFaces(AcDbObjectId id, AecFaceList& faces) = 0;
};
