#pragma once

#include "drawing/modules/aec_collision.h"
#include "platform/host/database/entity.h"

/// Draws the faces of an architectural object in its place. It lives on the stack, is never
/// registered and never enters a database; `dynamic_cast` tells it from other entities.
class AECDummyEntity : public AcDbEntity {
public:
    /// The faces must outlive the entity.
    explicit AECDummyEntity(const AecFaceList& faces) : faces_(faces) {}

    bool worldDraw(AcGiWorldDraw& draw) override;

private:
    const AecFaceList& faces_;
};
