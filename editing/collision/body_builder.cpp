/*
 * Gives collision records their bodies in world coordinates: a plain one for the object itself
 * and, for parts and electrical objects with a clearance, a grown one around it. The record's
 * category picks the way, and the transform of its reference, or identity without one, leads into
 * the world. The ways differ in when they apply that transform, because growing and capturing
 * depend on particular coordinates.
 */
#include "editing/collision/body_builder.h"

#include <optional>

#include "drawing/modules/optional_modules.h"
#include "editing/collision/grown_boxes.h"
#include "parts/solid_body.h"
#include "pathway/base/pathway_object.h"
#include "platform/host/database/open_object.h"
#include "platform/libraries/qgeom/building.h"

namespace {

/// Devices, and the components of pipes, keep the whole box around them free. This is its frame.
std::optional<AcGeMatrix3d> boxFrameOf(const ZIRNPathwayObject& part) {
    const bool isDevice = part.entityKind() == EntityKind::kDevice;
    const bool isPipeComponent = part.entityKind() == EntityKind::kComponent &&
                                 part.systemType() >= SystemType::kFirstPipeType;
    if (!isDevice && !isPipeComponent) {
        return std::nullopt;
    }
    const AcGeVector3d z = part.direction();
    // Only the share at right angles to z counts: with z = (0,0,1), (1,0,1) gives (1,0,0). A
    // direction along z leaves nothing, and some perpendicular takes its place.
    const AcGeVector3d across =
        (isDevice ? part.getXDirection() : part.getReferenceDirection()).orthoProject(z);
    const AcGeVector3d x = across.isZeroLength() ? z.perpVector() : across.normal();
    return AcGeMatrix3d::coordSystem(part.position(), x, z.crossProduct(x), z);
}

}  // namespace

CollisionBodyBuilder::CollisionBodyBuilder(const CollisionSettings& settings,
                                           const CheckWindow& window)
    : settings_(settings), ucsToWorld_(window.ucsToWorld), breaker_(window.outline()) {}

void CollisionBodyBuilder::build(CollisionRecord& record) {
    const AcGeMatrix3d& toWorld =
        record.reference ? record.reference->toWorld : AcGeMatrix3d::kIdentity;
    record.clearance = clearanceOf(settings_, record.category);
    switch (record.category) {
        case CollisionCategory::kElectrical:
            return buildElectrical(record, toWorld);
        case CollisionCategory::kArchitecture:
            return buildArchitecture(record, toWorld);
        case CollisionCategory::kOther:
            return buildOther(record, toWorld);
        // Categories without a case of their own are opened as pathway parts; one added later
        // lands here as well.
        default:
            return buildPart(record, toWorld);
    }
}

void CollisionBodyBuilder::buildPart(CollisionRecord& record, const AcGeMatrix3d& toWorld) {
    const AcDbObjectPointer<ZIRNPathwayObject> part(record.id);
    if (!part) {
        return;
    }
    record.plainBody = solidBodyOf(*part);
    if (record.clearance != 0) {
        const std::optional<AcGeMatrix3d> frame = boxFrameOf(*part);
        // Growing happens in the part's own drawing, where its frame holds; both bodies move to
        // the world only afterwards.
        record.grownBody = frame ? growLocalBox(record.plainBody, *frame, record.clearance)
                                 : solidBodyOf(*part, record.clearance);
    }
    if (record.reference) {
        gm_transform(record.plainBody, toWorld);
        if (record.grownBody) {
            gm_transform(*record.grownBody, toWorld);
        }
    }
}

void CollisionBodyBuilder::buildElectrical(CollisionRecord& record, const AcGeMatrix3d& toWorld) {
    qmeInterface().getCollisionModel(record.id, record.plainBody);
    gm_transform(record.plainBody, toWorld);
    if (record.clearance != 0) {
        // Grown from the body already in the world, so it needs no transform of its own.
        record.grownBody = growBoxModel(record.plainBody, record.clearance);
    }
}

void CollisionBodyBuilder::buildArchitecture(CollisionRecord& record, const AcGeMatrix3d& toWorld) {
    AecFaceList faces;
    aecCollision().getFaces(record.id, faces);
    for (const AcGePoint3dArray& face : faces) {
        gm_addFace(record.plainBody, face);
    }
    gm_transform(record.plainBody, toWorld);
}

void CollisionBodyBuilder::buildOther(CollisionRecord& record, const AcGeMatrix3d& toWorld) {
    // The breaker holds the window outline in user coordinates, so the object is captured there.
    // The next line takes the body on to the world, which leaves toWorld as the whole effect.
    capture_.capture(record.id, record.plainBody, ucsToWorld_.inverse() * toWorld);
    gm_transform(record.plainBody, ucsToWorld_);
}
