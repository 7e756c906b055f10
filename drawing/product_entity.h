#pragma once

#include "platform/host/geometry/point.h"

class AcDbObject;
class DrawTraitsTable;

/// The classes of entity that the product has. The programming interface hands these numbers to
/// other modules, so none may ever change.
enum class EntityKind : int {
    kForeign = 0,  ///< Not an entity of the product.
    kBox = 1,
    kComponent = 2,
    kConnector = 3,
    kDevice = 4,
    kFlowNode = 5,
    kSegment = 6,
    kOtherPathwayObject = 7,
    kAccessory = 8,
    kOtherPart = 9,
    kFlowArrow = 10,
    kFloorOrigin = 11,
    kDimLine = 12,  ///< Property lines too.
    kSectionPart = 13,
    kSectionMark = 14,
    kSection = 15,
    kVoidProvision = 16,
};

/// Whether entities of this kind are `ZIRNPathwayObject`s.
constexpr bool isPathwayKind(EntityKind kind) {
    return kind >= EntityKind::kBox && kind <= EntityKind::kOtherPathwayObject;
}

/// Whether entities of this kind are `ZIRNPart`s.
constexpr bool isPartKind(EntityKind kind) {
    return kind >= EntityKind::kBox && kind <= EntityKind::kOtherPart;
}

/// Where an entity stands and how it is turned, in world coordinates.
///
///     entity           kind code     points                vectors
///     segment          type letter   start, end            reference direction, direction
///     pathway object   type letter   position, twice       reference direction, direction
///     other part       type letter   position, twice       X direction, direction
///     section part     its constant  lowest-left, twice    X, Z
///     void provision   its constant  position, twice       X, Z
///     floor origin     floor id      position, twice       the floor's X direction, Z
struct EntityPose {
    static constexpr int kSectionPartCode = 51;
    static constexpr int kVoidProvisionCode = 63;

    int kindCode = 0;
    AcGePoint3d firstPoint;
    AcGePoint3d secondPoint;
    AcGeVector3d firstVector = AcGeVector3d::kXAxis;
    AcGeVector3d secondVector = AcGeVector3d::kZAxis;
};

/// The second base of every entity class of the product: what code that lies below these classes
/// may know of them. The entity must be open.
class ProductEntity {
public:
    /// Null for null, and for an object that is none of the product's entities.
    static ProductEntity* of(AcDbObject* object);
    static const ProductEntity* of(const AcDbObject* object);

    virtual EntityKind entityKind() const = 0;

    /// Parts, section parts, void provisions and floor origins have one; by default the world's.
    virtual EntityPose pose() const { return {}; }

    /// Registers the line kinds that the entity draws with. By default none.
    virtual void fillDrawTraits(DrawTraitsTable& /*table*/) {}

    /// `appendToModelSpace` has put the entity into the drawing, and it is still open for write.
    /// A part takes its room, its device id and its GUID here.
    virtual void appendedToDrawing() {}

protected:
    ~ProductEntity() = default;
};

/// `kForeign` for null too.
EntityKind entityKindOf(const AcDbObject* object);

/// Whether the object lies directly in the model space of its database.
bool isInModelSpace(const AcDbObject& object);
