/*
 * Collects the entities of a drawing, its blocks and, if the flags ask for them, its external
 * references that a section has to draw. `process` walks model space first and then the external
 * drawings noted on the way. In each block `walkEntities` takes the entities that pass the flags,
 * the layer and the volume test, and hands back the block references for a later walk. The volume
 * test draws an entity through `chain_`; its primitives arrive in `polyline`, `arc` and `face`,
 * which set `hit_`. Cancelling travels as an exception up to `run`.
 */
#include "gs/filters/line_filter.h"

#include <new>
#include <utility>

#include "drawing/modules/optional_modules.h"
#include "drawing/product_entity.h"
#include "drawing/styles/layers.h"
#include "drawing/text/text_ids.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/block_reference.h"
#include "store/product_error.h"

namespace GS {

namespace {

constexpr double kNoLevel = 1e20;

const AcGePoint3dArray& checked(const AcGePoint3dArray& boundary) {
    // Runs before `LineFilter` reads the first two points for its side direction.
    if (boundary.length() < 2) {
        throw ProductError("Invalid bounds");
    }
    return boundary;
}

bool isSectionOrAnnotation(EntityKind kind) {
    return kind == EntityKind::kSection || kind == EntityKind::kSectionMark ||
           kind == EntityKind::kSectionPart || kind == EntityKind::kFloorOrigin ||
           kind == EntityKind::kDimLine;
}

std::uint32_t flagThatChooses(AcDbEntity& entity) {
    // The first match decides: a part that also carries cables is chosen by `kParts` alone.
    if (isPartKind(entityKindOf(&entity))) {
        return FilterFlag::kParts;
    }
    if (qmeInterface().isCableCarrier(&entity)) {
        return FilterFlag::kCableRoutes;
    }
    if (qmeInterface().isElectricalDevice(&entity)) {
        return FilterFlag::kElectricalDevices;
    }
    return aecCollision().isAecEntity(entity.objectId()) ? FilterFlag::kArchitecture
                                                         : FilterFlag::kOtherEntities;
}

/// Not open unless the entity is a block reference.
AcDbObjectPointer<AcDbBlockTableRecord> blockShownBy(const AcDbEntity& entity) {
    const auto* reference = AcDbBlockReference::cast(&entity);
    return AcDbObjectPointer<AcDbBlockTableRecord>(reference ? reference->blockTableRecord()
                                                             : AcDbObjectId());
}

}  // namespace

LineFilterBase::LineFilterBase(const AcGePoint3dArray& boundary, double bottom, double top,
                               AcDbDatabase* database, std::uint32_t flags,
                               const AcGeMatrix3d& toVolume, bool testVolume)
    : database_(database),
      flags_(flags),
      toVolume_(toVolume),
      testVolume_(testVolume),
      sectionVolume_(checked(boundary), bottom, top),
      planVolume_(boundary, -kNoLevel, kNoLevel),
      progress_(TextId::kCollecting.id) {}

bool LineFilterBase::run(std::vector<SectionDrawItem>& items) {
    try {
        process();
    } catch (const SectionProgressException&) {
        // Both a cancelled run and one that finds nothing answer false; `cancelled_` tells them
        // apart.
        cancelled_ = true;
        items_.clear();
    }
    items = std::exchange(items_, {});
    return !items.empty();
}

void LineFilterBase::process() {
    TransformStack::destroy();
    externalReferences_.clear();
    lastGroup_ = 0;
    cancelled_ = false;

    walkModelSpace({database_, AcGeMatrix3d::kIdentity, {}});
    if (!(flags_ &
          (FilterFlag::kExternalReferences | FilterFlag::kOtherEntitiesOfExternalReferences))) {
        return;
    }
    // The list grows while it is walked, by the references that are nested in these.
    for (size_t index = 0; index < externalReferences_.size(); ++index) {
        try {
            // A copy, because the walk may append to `externalReferences_`, and a reference into
            // the vector would dangle once it reallocates.
            walkModelSpace(Placement(externalReferences_[index]));
        } catch (const SectionProgressException&) {
            throw;
        } catch (const std::bad_alloc&) {
            throw;
        } catch (...) {
            // Somebody else's damaged drawing must not stop the section of this one.
        }
    }
}

void LineFilterBase::walkModelSpace(const Placement& space) {
    const AcDbObjectPointer<AcDbBlockTableRecord> block(space.database->modelSpaceId());
    if (!block) {
        return;
    }
    // Starting afresh also drops blocks left on the path when an exception cut the previous walk
    // short.
    blocksOnPath_ = {block->objectId()};
    for (const AcDbObjectId referenceId : walkEntities(*block, space)) {
        // Each reference in model space gets its own budget and group number, which everything
        // nested in it shares.
        budget_ = {};
        walkBlockReference(referenceId, space, ++lastGroup_);
    }
}

void LineFilterBase::walkBlockReference(AcDbObjectId referenceId, const Placement& parent,
                                        std::int32_t group) {
    const AcDbObjectPointer<AcDbBlockReference> reference(referenceId);
    if (!reference) {
        return;
    }
    const auto block = blockShownBy(*reference);
    // If A holds B and B holds A, the inner A stops here. Two references to A side by side are
    // both walked, as it is erased after each.
    if (!block || block->isFromExternalReference() ||
        !blocksOnPath_.insert(block->objectId()).second) {
        return;
    }
    // The nested transform applies first: a block moved by 10 inside one moved by 5 ends up at 15.
    const Placement placement{parent.database, parent.toWorld * reference->blockTransform(),
                              referenceId, group, parent.outermostVia(referenceId)};
    for (const AcDbObjectId nestedId : walkEntities(*block, placement)) {
        walkBlockReference(nestedId, placement, group);
    }
    blocksOnPath_.erase(block->objectId());
}

/// Takes the block's own entities, and answers its block references, which are still to be walked.
std::vector<AcDbObjectId> LineFilterBase::walkEntities(const AcDbBlockTableRecord& block,
                                                       const Placement& placement) {
    const bool isModelSpace = placement.referenceId.isNull();
    const auto fromWorld = TransformStack::instance().push(placement.toWorld.inverse());
    // The matrix must hold for the whole loop. Walking a nested block from inside it would set
    // another one, and the remaining entities would be tested in the wrong place; that is why
    // references are only gathered here.
    chain_.setModelMatrix(placement.toWorld);

    std::vector<AcDbObjectId> references;
    for (const AcDbObjectId id : block.newIterator()) {
        if (!isModelSpace && !budget_.take()) {
            // Entities already taken stay, but this block's references are given up, so nothing
            // deeper is walked from it.
            return {};
        }
        const AcDbObjectPointer<AcDbEntity> entity(id);
        if (!entity || (isModelSpace && noteExternalReference(*entity, placement)) ||
            !acceptsEntity(*entity)) {
            continue;
        }
        if (blockShownBy(*entity)) {
            references.push_back(id);
        } else if (touchesVolume(*entity, placement.database)) {
            items_.push_back({id, isModelSpace ? id : placement.referenceId, placement.database,
                              fromWorld, fromWorld, placement.group, placement.outermostId});
        }
    }
    return references;
}

/// True when that settles the entity: it is a loaded external reference, or a reference not shown.
bool LineFilterBase::noteExternalReference(const AcDbEntity& entity, const Placement& space) {
    const auto* reference = AcDbBlockReference::cast(&entity);
    if (!reference) {
        return false;
    }
    if (!isLayerShown(entity.layerId())) {
        return true;
    }
    const auto block = blockShownBy(entity);
    AcDbDatabase* drawing = block ? block->xrefDatabase() : nullptr;
    // A drawing is listed once, at its first shown reference, which keeps the growing list finite
    // when two drawings refer to each other.
    if (drawing && std::none_of(externalReferences_.begin(), externalReferences_.end(),
                                [&](const Placement& met) { return met.database == drawing; })) {
        externalReferences_.push_back({.database = drawing,
                                       .toWorld = space.toWorld * reference->blockTransform(),
                                       .referenceId = {},
                                       .outermostId = space.outermostVia(entity.objectId())});
    }
    // Also true for a drawing already listed, so that its reference is not treated as an ordinary
    // block.
    return drawing != nullptr;
}

bool LineFilterBase::acceptsEntity(AcDbEntity& entity) {
    if (progress_.step()) {
        throw SectionProgressException{SectionProgressException::kWhileCollecting};
    }
    if (isSectionOrAnnotation(entityKindOf(&entity)) || !isLayerShown(entity.layerId())) {
        return false;
    }
    // Block references pass whatever the flags say, since their contents are judged one by one.
    return AcDbBlockReference::cast(&entity) || (flags_ & flagThatChooses(entity));
}

bool LineFilterBase::touchesVolume(AcDbEntity& entity, AcDbDatabase* database) {
    if (!testVolume_) {
        return true;
    }
    // Volume and `hit_` must be set before drawing, as the primitives are tested while they
    // arrive. The views are tried only when the section drawing was incomplete and nothing in it
    // hit.
    currentVolume_ = &sectionVolume_;
    hit_ = false;
    const bool isComplete = chain_.sectionDraw(entity, database);
    return hit_ || (!isComplete && touchesInViews(entity, database));
}

bool LineFilterBase::touchesInViews(AcDbEntity& entity, AcDbDatabase* database) {
    // The direction is the volume's z axis in world coordinates, (0, 0, 1) for the identity. Seen
    // along it only the outline counts, hence the volume without levels.
    return touchesInView(entity, database, toVolume_.inverse().zAxis(), planVolume_);
}

bool LineFilterBase::touchesInView(AcDbEntity& entity, AcDbDatabase* database,
                                   const AcGeVector3d& direction, const VerticalVolume& volume) {
    currentVolume_ = &volume;
    hit_ = false;
    chain_.viewportDraw(entity, database, direction);
    return hit_;
}

void LineFilterBase::polyline(const AcGePoint3dArray& points) {
    hit_ = hit_ || currentVolume_->touchesPolyline(inVolume(points));
}

void LineFilterBase::arc(const AcGeCircArc3d& arc) {
    // The arc is copied first, because `transformBy` changes the object it is called on.
    hit_ = hit_ || currentVolume_->touchesCurve(AcGeCircArc3d(arc).transformBy(toVolume_));
}

void LineFilterBase::face(const AcGePoint3dArray& points, const EdgeFlagMap*) {
    hit_ = hit_ || currentVolume_->touchesFace(inVolume(points));
}

AcGePoint3dArray LineFilterBase::inVolume(AcGePoint3dArray points) const {
    for (AcGePoint3d& point : points) {
        point = toVolume_ * point;
    }
    return points;
}

// World and volume coordinates are the same here. The side direction is horizontal and square to
// the first boundary edge: from (0, 0) to (10, 0) it is (0, -10, 0). The slab has no outline, only
// levels.
LineFilter::LineFilter(const AcGePoint3dArray& boundary, double bottom, double top,
                       AcDbDatabase* database, std::uint32_t flags, bool testVolume)
    : LineFilterBase(boundary, bottom, top, database, flags, AcGeMatrix3d::kIdentity, testVolume),
      levelSlab_({}, bottom, top),
      sideDirection_((boundary[1] - boundary[0]).crossProduct(AcGeVector3d::kZAxis)) {
    // `flagThatChooses` asks both interfaces, so they are bound before a run can start.
    bindQmeInterface();
    bindAECCollision();
}

/// It must show inside the boundary in plan, and between the levels from the side.
bool LineFilter::touchesInViews(AcDbEntity& entity, AcDbDatabase* database) {
    // Each view clears `hit_` first, so a hit in plan does not count for the side. Without one in
    // plan the side is not drawn.
    return LineFilterBase::touchesInViews(entity, database) &&
           touchesInView(entity, database, sideDirection_, levelSlab_);
}

}  // namespace GS
