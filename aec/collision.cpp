// The extension's answers to the main module. Nothing of a drawing is kept from call to call.

#include <cstddef>
#include <new>
#include <optional>
#include <utility>

#include "drawing/modules/aec_collision.h"
#include "platform/architecture/model_set.h"
#include "platform/architecture/prisms.h"
#include "platform/architecture/wall.h"
#include "platform/host/database/open_object.h"
#include "platform/host/geometry/extents.h"
#include "platform/windows/exports.h"

namespace {

// Answers geometric questions about architectural objects by turning them into solid bodies. A
// caller fetches the object through getQmAECCollisionInstance and then asks by id or by entity.
// The face and extents queries build a fresh body for each call; what is held between calls is the
// reference volume, so setReferenceVolume has to succeed before intersects can answer true.
constexpr int kExtensionVersion = 20070500;
constexpr std::size_t kLeastVolumeCorners = 8;

/// The entity must lie in a drawing.
AecBodyStream bodyStreamFor(const AecEntity& entity) {
    return AecBodyStream(AecModelSet(*entity.database()));
}

/// Empty for what is no architectural object.
AModeler::Body bodyOf(AcDbObjectId id) {
    const AcDbObjectPointer<AecEntity> entity(id);
    return entity ? bodyStreamFor(*entity).bodyOf(*entity) : AModeler::Body();
}

bool isBuildingElement(const AcDbEntity& entity) {
    return AecWall::cast(&entity) || AecSlab::cast(&entity) || AecColumn::cast(&entity);
}

class QmAECCollisionImpl : public IQmAECCollision {
public:
    bool isAecEntity(AcDbObjectId id) override {
        return static_cast<bool>(AcDbObjectPointer<AecEntity>(id));
    }

    void setReferenceVolume(const AcGePoint3dArray& corners) override {
        // The old volume goes first, so too few corners or a failed hull leave none, and
        // intersects then answers false.
        referenceVolume_.reset();
        if (corners.size() < kLeastVolumeCorners) {
            return;
        }
        if (std::optional<AModeler::Hull> hull = AModeler::Body::convexHull(corners)) {
            referenceVolume_.emplace(std::move(*hull));
        }
    }

    bool intersects(AcDbEntity* entity) override {
        const AecEntity* element = AecEntity::cast(entity);
        // The order counts: bodyStreamFor dereferences the database pointer, so an entity outside
        // a drawing must drop out before it.
        return element && element->database() && referenceVolume_ &&
               referenceVolume_->interferesWith(*element, bodyStreamFor(*element));
    }

    bool getFaces(AcDbObjectId id, AecFaceList& faces) override {
        const AModeler::Body body = bodyOf(id);
        for (const AModeler::Face& face : body.faceList()) {
            // Faces are added behind what the list already holds; it is not cleared.
            faces.emplace_back(face.points());
        }
        return body.faceCount() > 0;
    }

    bool getExtents(AcDbObjectId id, AcDbExtents& extents) override {
        const AModeler::Body body = bodyOf(id);
        AcDbExtents box;
        for (const AModeler::Face& face : body.faceList()) {
            for (const AModeler::Edge& edge : face.edgeLoop) {
                box.addPoint(edge.point);
            }
        }
        // Without a point the caller's extents stay as they were.
        if (!box.isEmpty()) {
            extents = box;
        }
        return !box.isEmpty();
    }

    bool isAvailable() override { return true; }

    bool getArchitecturalFaces(AcDbObjectId id, AecFaceList& faces) override {
        const AcDbObjectPointer<AcDbEntity> entity(id);
        return entity && isBuildingElement(*entity) && getFaces(id, faces);
    }

private:
    std::optional<AecReferenceVolume> referenceVolume_;
};

}  // namespace

MODULE_EXPORT int getQmAECCollisionInstance(IQmAECCollision** instance, const int* version) {
    // On a version mismatch the instance pointer is left as it was, and the return value tells
    // which version is wanted. When memory runs out the pointer becomes null.
    if (instance && version && *version == IQmAECCollision::kVersion) {
        *instance = new (std::nothrow) QmAECCollisionImpl;
    }
    return IQmAECCollision::kVersion;
}

MODULE_EXPORT int qmaecext_version_nmb(int expected) {
    // Expecting 20070500 returns 20070500; expecting 20070400 returns -20070500, so the sign marks
    // the mismatch.
    return expected == kExtensionVersion ? kExtensionVersion : -kExtensionVersion;
}
