#pragma once

#include <functional>

#include "drawing/product_entity.h"
#include "platform/host/database/entity.h"

/// Passes for an entity of the product, for code that sorts by kind and pose. It files and draws
/// nothing of its own.
class PosedEntity : public AcDbEntity, public ProductEntity {
public:
    explicit PosedEntity(EntityKind kind, const EntityPose& pose = {}) : kind_(kind), pose_(pose) {}

    EntityKind entityKind() const override { return kind_; }
    EntityPose pose() const override { return pose_; }

    void fillDrawTraits(DrawTraitsTable& table) override {
        if (registerKinds) {
            registerKinds(table);
        }
    }

    std::function<void(DrawTraitsTable&)> registerKinds;

private:
    EntityKind kind_;
    EntityPose pose_;
};
