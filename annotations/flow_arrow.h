#pragma once

#include "annotations/annotation_base.h"
#include "store/variable_store.h"

/// Shows in the plan which way a run flows: one arrow, or several at quarter turns about a point.
/// The product's other modules make it.
class ZIRNFlowArrow : public AnnotationBase {
public:
    ACRX_DECLARE_MEMBERS(ZIRNFlowArrow)

    /// Along the X axis of the working drawing's UCS. It draws nothing until it has a count.
    ZIRNFlowArrow();

    AcGePoint3d position() const;
    /// See `ArrowStyle`.
    std::int16_t style() const;
    void setStyle(std::int16_t style);
    std::int16_t arrowCount() const;
    void setArrowCount(std::int16_t count);
    /// From the position to where each arrow starts.
    double offset() const;
    void setOffset(double offset);
    /// For the styles whose shaft has no fixed length.
    void setShaftLength(double length);

    /// The direction of the first arrow, at the length it was given.
    virtual AcGeVector3d getVector() const;
    virtual void setVector(const AcGeVector3d& direction);
    /// An arrow has no symbol in a section: draws nothing, and answers 0.
    virtual int drawSymbol() const;
    virtual void setPosition(const AcGePoint3d& position);
    /// Whether the position lies strictly between the two.
    virtual bool isWithinLevels(double lower, double upper) const;

    EntityKind entityKind() const override { return EntityKind::kFlowArrow; }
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

    /// DXF carries none of the arrow's data, so none can be read from it.
    Acad::ErrorStatus dxfOutFields(AcDbDxfFiler& filer) const override;
    Acad::ErrorStatus dxfInFields(AcDbDxfFiler& filer) override;

private:
    void drawArrows(AcGiWorldDraw* worldDraw, AcGiViewportDraw* viewportDraw) const;
    void writeFields(AcDbDwgFiler& filer, StreamLayout layout) const override;
    Acad::ErrorStatus readFields(AcDbDwgFiler& filer) override;

    AcGePoint3d position_;
    AcGeVector3d normal_ = AcGeVector3d::kZAxis;
    AcGeVector3d direction_ = AcGeVector3d::kXAxis;
    std::int16_t style_ = 0;
    std::int16_t arrowCount_ = 0;
    double offset_ = 0;
    double reserved_ = 0;  ///< Filed, and not used by this release.
    QVar2 variables_;
};
