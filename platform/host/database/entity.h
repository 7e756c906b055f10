#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/host/database/color.h"
#include "platform/host/database/object.h"
#include "platform/host/geometry/point.h"

class AcDbEntity;
class AcDbExtents;
class AcGeMatrix3d;
class AcGiDrawableTraits;
class AcGiViewportDraw;
class AcGiWorldDraw;

using AcGePoint3dArray = AcArray<AcGePoint3d>;

/// New entities outside any database, as `explode` answers them.
using AcDbEntitySet = std::vector<std::unique_ptr<AcDbEntity>>;

/// A grip, with a value of the entity's own that comes back when the grip is moved.
struct AcDbGripData {
    AcGePoint3d gripPoint;
    void* appData = nullptr;
};
using AcDbGripDataArray = AcArray<AcDbGripData>;
using AcDbVoidPtrArray = AcArray<void*>;

/// An object that is drawn. It lives in a block record and has the common properties.
class AcDbEntity : public AcDbObject {
public:
    ACRX_DECLARE_MEMBERS(AcDbEntity)

    /// The block record that holds the entity.
    AcDbObjectId blockId() const { return ownerId(); }

    // Names are looked up in the entity's database, or in the working one while it has none.
    // `doSubents` is for entities that own others.
    AcDbObjectId layerId() const;
    /// Empty without a layer.
    std::string layer() const;
    Acad::ErrorStatus setLayer(std::string_view name, bool doSubents = true);
    virtual Acad::ErrorStatus setLayer(AcDbObjectId layer, bool doSubents = true);

    AcDbObjectId linetypeId() const;
    /// "ByLayer" without a linetype.
    std::string linetype() const;
    Acad::ErrorStatus setLinetype(std::string_view name, bool doSubents = true);
    virtual Acad::ErrorStatus setLinetype(AcDbObjectId linetype, bool doSubents = true);

    AcCmColor color() const { return AcCmColor(colorIndex()); }
    std::uint16_t colorIndex() const;
    Acad::ErrorStatus setColor(AcCmColor color, bool doSubents = true);
    /// `eInvalidInput` outside 0 to 256.
    virtual Acad::ErrorStatus setColorIndex(int index, bool doSubents = true);

    AcDb::LineWeight lineWeight() const;
    virtual Acad::ErrorStatus setLineWeight(AcDb::LineWeight weight, bool doSubents = true);

    double linetypeScale() const;
    Acad::ErrorStatus setLinetypeScale(double scale);

    AcDb::Visibility visibility() const;
    Acad::ErrorStatus setVisibility(AcDb::Visibility visibility);

    /// Takes the current layer, colour, linetype and lineweight of the database; without one, of
    /// the entity's own, else of the working one.
    void setDatabaseDefaults(const AcDbDatabase* database = nullptr);
    /// Takes all common properties.
    void setPropertiesFrom(const AcDbEntity& other);

    /// A mark on the screen, neither filed nor undone: an entity that is open for read can take it.
    void highlight() const;
    void unhighlight() const;
    bool isHighlighted() const { return highlighted_; }

    /// Says that the entity would draw differently now, although no filed field has changed.
    void recordGraphicsModified();

    /// Sets the traits that drawing starts with; an override calls this first. Answers flags, of
    /// which the host needs none.
    virtual std::uint32_t setAttributes(AcGiDrawableTraits& traits);
    /// Draws what all viewports share. False asks for `viewportDraw` in each.
    virtual bool worldDraw(AcGiWorldDraw& draw);
    virtual void viewportDraw(AcGiViewportDraw& draw);
    /// By default the box around what the entity draws in plan; `eInvalidExtents` for nothing.
    virtual Acad::ErrorStatus getGeomExtents(AcDbExtents& extents) const;

    /// By default nothing moves, and that is no failure.
    virtual Acad::ErrorStatus transformBy(const AcGeMatrix3d& matrix);
    /// By default a transformed clone.
    virtual Acad::ErrorStatus getTransformedCopy(const AcGeMatrix3d& matrix,
                                                 std::unique_ptr<AcDbEntity>& copy) const;

    /// Appends the points of that mode; by default none.
    virtual Acad::ErrorStatus getOsnapPoints(AcDb::OsnapMode mode, int marker,
                                             const AcGePoint3d& pickPoint,
                                             const AcGePoint3d& lastPoint,
                                             const AcGeMatrix3d& viewTransform,
                                             AcGePoint3dArray& snapPoints,
                                             AcDbIntArray& geometryIds) const;

    /// Both forms append, by default nothing. The host asks for the second only when the first
    /// gives nothing.
    virtual Acad::ErrorStatus getGripPoints(AcGePoint3dArray& gripPoints, AcDbIntArray& snapModes,
                                            AcDbIntArray& geometryIds) const;
    virtual Acad::ErrorStatus getGripPoints(AcDbGripDataArray& grips, double viewUnitSize,
                                            int gripSize, const AcGeVector3d& viewDirection,
                                            int flags) const;
    /// By default both translate the whole entity through `transformBy`.
    virtual Acad::ErrorStatus moveGripPointsAt(const AcDbIntArray& indices,
                                               const AcGeVector3d& offset);
    virtual Acad::ErrorStatus moveGripPointsAt(const AcDbVoidPtrArray& appData,
                                               const AcGeVector3d& offset, int flags);

    /// By default the grip points, moved alike.
    virtual Acad::ErrorStatus getStretchPoints(AcGePoint3dArray& stretchPoints) const;
    virtual Acad::ErrorStatus moveStretchPointsAt(const AcDbIntArray& indices,
                                                  const AcGeVector3d& offset);

    /// Appends the pieces that may stand for the entity. With `eExplodeAgain` the host explodes
    /// each of them once more. By default `eNotApplicable`.
    virtual Acad::ErrorStatus explode(AcDbEntitySet& pieces) const;

    /// Prints class, layer, space and handle on the command line.
    virtual void list() const;

    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const override;
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;
    Acad::ErrorStatus dxfOutFields(AcDbDxfFiler& filer) const override;
    Acad::ErrorStatus dxfInFields(AcDbDxfFiler& filer) override;

protected:
    AcDbEntity() = default;

private:
    friend class AcDbBlockTableRecord;
    friend class ObjectTable;

    const AcDbDatabase* databaseOfNames() const;

    AcDb::Visibility visibility_ = AcDb::kVisible;
    std::uint16_t colorIndex_ = AcDb::kColorByLayer;
    mutable bool highlighted_ = false;
    AcDb::LineWeight lineWeight_ = AcDb::kLnWtByLayer;
    AcDbObjectId layer_;
    AcDbObjectId linetype_;
    double linetypeScale_ = 1;
};

/// Writes the common data of a new entity, to stand in front of a stream made by hand.
Acad::ErrorStatus writeDefaultEntityFields(AcDbDwgFiler& filer);
