#pragma once

#include <vector>

#include "annotations/annotation_base.h"
#include "annotations/void_provision/void_provision_data.h"
#include "parts/connection_describer.h"
#include "parts/texts/property_source.h"
#include "store/connection_list.h"
#include "store/variable_store.h"

class GeometryModel;
struct ModelView;

/// What a void passes through and what it is for, in its own drawing and in external ones.
struct VoidProvisionLinks {
    ZIRNConnection walls;
    ZIRNConnection objects;
    ustr wallXrefName;
    ustr wallXrefHandle;
    /// One duct at each index of the two.
    std::vector<ustr> ductXrefNames;
    std::vector<ustr> ductXrefHandles;
};

/// An opening that a duct or pipe needs through a wall or a slab: a box or a cylinder that runs
/// from its position along its direction, with the texts that go to the building trades.
class ZIRNVoidProvision : public AnnotationBase, public ConnectionDescriber, public PropertySource {
public:
    ACRX_DECLARE_MEMBERS(ZIRNVoidProvision)

    /// Without shape or size, along the X axis of the working drawing's UCS.
    ZIRNVoidProvision();

    AcGePoint3d position() const;
    AcGeVector3d direction() const;
    /// The height axis of the cross-section.
    AcGeVector3d normal() const;
    /// The two vectors are normalised, and should be at right angles.
    void setPlacement(const AcGePoint3d& position, const AcGeVector3d& direction,
                      const AcGeVector3d& normal);

    /// As it was built when the data were last set.
    ustr ownerText() const;
    /// With the owner text built anew from the disciplines.
    void getProvisionData(VoidProvisionData& data) const;
    /// Builds the owner text from the disciplines; passes over the record's own, and its levels.
    void setProvisionData(const VoidProvisionData& data);

    const VoidProvisionLinks& links() const;
    const QVar2& variables() const;
    QVar2& variablesForWrite();

    /// The IFC GUID; a copy of the void must not keep it.
    astr getGuid() const;
    void setGuid(ustr guid);
    void clearGuid();

    /// The dimension lines that follow the void. False when the list is full or has the id already,
    /// respectively lacks it.
    bool addReference(AcDbObjectId id);
    bool removeReference(AcDbObjectId id);
    /// Appends.
    void getReferences(AcDbObjectIdArray& ids) const;

    /// The value of a property field. False, with an empty text, for a code that voids lack.
    bool formatField(PropertyCode code, ustr& text,
                     const PropertyFormat& format = {}) const override;
    /// Whether the line passes the void's box, or misses it by less than `distance`.
    bool crossesLine(const AcGePoint3d& point, double distance,
                     const AcGeVector3d& direction) const;

    bool getConnectionInfo(const AcGePoint3d& point, const AcGeVector3d& direction,
                           ConnectionInfoEx& info) const override;
    /// Whether the position lies strictly between the two.
    virtual bool isWithinLevels(double bottom, double top) const;

    EntityKind entityKind() const override { return EntityKind::kVoidProvision; }
    EntityPose pose() const override;
    void fillDrawTraits(DrawTraitsTable& table) override;

    bool worldDraw(AcGiWorldDraw& draw) override;
    void viewportDraw(AcGiViewportDraw& draw) override;
    Acad::ErrorStatus transformBy(const AcGeMatrix3d& matrix) override;
    Acad::ErrorStatus getOsnapPoints(AcDb::OsnapMode mode, int marker, const AcGePoint3d& pickPoint,
                                     const AcGePoint3d& lastPoint,
                                     const AcGeMatrix3d& viewTransform,
                                     AcGePoint3dArray& snapPoints,
                                     AcDbIntArray& geometryIds) const override;
    using AcDbEntity::getGripPoints;
    Acad::ErrorStatus getGripPoints(AcGePoint3dArray& gripPoints, AcDbIntArray& snapModes,
                                    AcDbIntArray& geometryIds) const override;
    using AcDbEntity::moveGripPointsAt;
    Acad::ErrorStatus moveGripPointsAt(const AcDbIntArray& indices,
                                       const AcGeVector3d& offset) override;
    void list() const override;

    /// DXF carries none of the void's data.
    Acad::ErrorStatus dxfOutFields(AcDbDxfFiler& filer) const override;
    Acad::ErrorStatus dxfInFields(AcDbDxfFiler& filer) override;

private:
    struct Levels {
        double top;
        double centre;
        double bottom;
    };

    bool isRound() const { return shape_ == VoidShape::kRound; }
    /// A round void's stored height does not count.
    double shownHeight() const { return isRound() ? width_ : height_; }
    AcGePoint3d centre() const { return position_ + direction_ * (length_ / 2); }
    Levels labelLevels() const;
    bool formatShapeField(PropertyCode code, ustr& text, const PropertyFormat& format) const;

    /// The sides of a round one are where the view finds them.
    GeometryModel drawingModel(const ModelView& view) const;
    void addEndCross(gm_model& model) const;
    void addPlanHatch(gm_model& model) const;
    void drawModel(AcGiWorldDraw* worldDraw, AcGiViewportDraw* viewportDraw) const;

    /// The previous release's texts end in a zero.
    void writeFields(AcDbDwgFiler& filer, StreamLayout layout) const override;
    Acad::ErrorStatus readFields(AcDbDwgFiler& filer) override;

    ustr guid_;
    AcGePoint3d position_;
    AcGeVector3d normal_ = AcGeVector3d::kZAxis;
    AcGeVector3d direction_ = AcGeVector3d::kXAxis;
    std::int32_t shape_ = VoidShape::kNone;
    double length_ = 0;
    double height_ = 0;
    double width_ = 0;

    std::uint32_t disciplines_ = 0;
    ustr ownerText_;
    std::int32_t existing_ = 0;
    ustr note_;
    std::int32_t constructorStatus_ = ConstructorStatus::kNotSet;
    ustr constructorFeedback_;

    VoidProvisionLinks links_;
    ZIRNConnection references_;
    QVar2 variables_;
};
