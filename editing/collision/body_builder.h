#pragma once

#include "editing/collision/check_volume.h"
#include "editing/collision/collision_record.h"
#include "gs/cut/volume_breaker.h"
#include "gs/filters/entity_geometry_capture.h"

/// Gives the records of one check their bodies.
class CollisionBodyBuilder {
public:
    CollisionBodyBuilder(const CollisionSettings& settings, const CheckWindow& window);

    /// An object that does not open, or has no surfaces, is left without.
    void build(CollisionRecord& record);

private:
    static void buildPart(CollisionRecord& record, const AcGeMatrix3d& toWorld);
    static void buildElectrical(CollisionRecord& record, const AcGeMatrix3d& toWorld);
    static void buildArchitecture(CollisionRecord& record, const AcGeMatrix3d& toWorld);
    void buildOther(CollisionRecord& record, const AcGeMatrix3d& toWorld);

    CollisionSettings settings_;
    AcGeMatrix3d ucsToWorld_;
    /// A breaker stands upright, so both work in user coordinates.
    FacesOnlyBreaker breaker_;
    EntityGeometryCapture capture_{breaker_};
};
