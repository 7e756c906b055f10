#pragma once

#include <memory>

#include "platform/host/database/database.h"
#include "platform/host/geometry/extents.h"
#include "platform/host/graphics/view.h"

/// From the world to the plane of a view's picture. Unlike eye coordinates, these stay the same
/// while the user pans, zooms and twists.
inline AcGeMatrix3d worldToPicture(const GraphicsView& view) {
    return AcGeMatrix3d::worldToPlane(view.direction);
}

/// Where the entities of a database appear: one box for each entity and view.
class PlaceIndex : public DatabaseAttachment {
public:
    explicit PlaceIndex(AcDbDatabase& database) : database_(database) {}

    /// The entities whose boxes meet a box in picture coordinates, in drawing order. Those on
    /// hidden layers are among them, so that switching a layer costs the index nothing.
    std::vector<AcDbObjectId> entitiesNear(const GraphicsView& view, const AcDbExtents& box);

    void forget() { views_.clear(); }
    void objectChanged(AcDbObjectId id) override;

private:
    class ViewPlaces;

    std::shared_ptr<ViewPlaces> placesIn(const GraphicsView& view);

    AcDbDatabase& database_;
    /// Oldest first. Shared, because an entity that draws may cause them to be forgotten.
    std::vector<std::shared_ptr<ViewPlaces>> views_;
};
