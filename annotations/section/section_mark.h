#pragma once

#include <array>

#include "annotations/annotation_base.h"
#include "parts/connection_describer.h"
#include "platform/host/geometry/arrays.h"
#include "platform/host/geometry/matrix.h"
#include "platform/libraries/ser/section_choices.h"
#include "store/variable_store.h"

class GeometryDrawer;
struct vyllayerinfotype;

/// What making a section needs of its mark.
struct SectionMarkData {
    AcGePoint3dArray outline;
    AcGePoint3dArray sectionLine;
    double lowerLevel = 0;
    double upperLevel = 0;
    AcGeVector3d viewDirection;
    bool isPolygon = false;
    double depth = 0;
    ustr label;
    double textHeight = 0;
    ustr textStyleName;
    AcGeMatrix3d placementMatrix;  ///< The translations since the mark was made.
};

/// Marks in the plan where a section is cut, and bounds what it shows: an outline between two
/// levels. The outline is a strip behind the section line, or in polygon mode that line itself.
class ZIRNSectionMark : public AnnotationBase, public ConnectionDescriber {
public:
    ACRX_DECLARE_MEMBERS(ZIRNSectionMark)

    ZIRNSectionMark() = default;
    /// The labels will read upright in the working drawing's present UCS. The reference point
    /// counts only with `hasReference`.
    ZIRNSectionMark(const AcGePoint3dArray& sectionLine, const AcGeVector3d& viewDirection,
                    const SectionMarkProperties& properties, bool optionFlag = false,
                    const AcGePoint3d& referencePoint = {});

    /// The origin, wherever the mark lies.
    AcGePoint3d position() const;
    AcGePoint3dArray getSectionLinePoints() const;
    SectionMarkData getSectionData() const;
    SectionMarkProperties getProperties() const;
    /// Leaves the reference point itself alone.
    void setProperties(const SectionMarkProperties& properties);

    /// False, with `has` unchanged, when the mark has never been told.
    bool hasReferencePoint(bool& has) const;
    void setHasReferencePoint(bool has);
    /// False unless the mark has one and is told to use it. It stays behind when the mark moves.
    bool getReferencePoint(AcGePoint3d& point) const;
    void setReferencePoint(const AcGePoint3d& point);
    double getReferenceLevel() const;
    void setReferenceLevel(double level);

    /// For polygon mode. In line mode the viewport's options decide.
    bool isBoundaryDrawn() const;
    void setBoundaryDrawn(bool drawn);

    /// Whether the line passes the outline at less than the tolerance.
    bool isNearOutline(const AcGePoint3d& point, double tolerance,
                       const AcGeVector3d& direction) const;
    void fillConnectionInfo(ConnectionInfoEx& info) const;
    bool getConnectionInfo(const AcGePoint3d& point, const AcGeVector3d& direction,
                           ConnectionInfoEx& info) const override;

    // These answer as `ensureLayer` does for the main layer.
    bool applyStyleRecord(const vyllayerinfotype& record);
    bool applyStyleRecordAfterLayerChanges(const vyllayerinfotype& record);
    /// False also without a project, or without a style for marks in it.
    bool applyDefaultStyle();

    EntityKind entityKind() const override { return EntityKind::kSectionMark; }
    void fillDrawTraits(DrawTraitsTable& table) override;

    bool worldDraw(AcGiWorldDraw& draw) override;
    void viewportDraw(AcGiViewportDraw& draw) override;
    Acad::ErrorStatus transformBy(const AcGeMatrix3d& matrix) override;
    /// The points of the section line, then in line mode one at the depth behind each. They are
    /// the stretch points too. The first two move the whole mark.
    using AcDbEntity::getGripPoints;
    Acad::ErrorStatus getGripPoints(AcGePoint3dArray& gripPoints, AcDbIntArray& snapModes,
                                    AcDbIntArray& geometryIds) const override;
    using AcDbEntity::moveGripPointsAt;
    Acad::ErrorStatus moveGripPointsAt(const AcDbIntArray& indices,
                                       const AcGeVector3d& offset) override;
    void list() const override;

private:
    AcGeVector3d depthOffset() const { return viewDirection_.normal() * depth_; }
    void rebuildOutline();

    void draw(AcGiWorldDraw* worldDraw, AcGiViewportDraw* viewportDraw) const;
    bool showsPolygonBoundary() const;
    void addBoundary(GeometryDrawer& drawer) const;
    void addReferenceCross(GeometryDrawer& drawer) const;
    void addSectionLine(GeometryDrawer& drawer) const;
    /// `next` is the point of the section line that follows `end` inwards.
    void addArrow(GeometryDrawer& drawer, const AcGePoint3d& end, const AcGePoint3d& next) const;
    void addLabel(GeometryDrawer& drawer, const AcGePoint3d& end, const AcGePoint3d& next) const;

    void writeFields(AcDbDwgFiler& filer, StreamLayout layout) const override;
    Acad::ErrorStatus readFields(AcDbDwgFiler& filer) override;

    AcGePoint3dArray boundaryPoints_;
    AcGePoint3dArray sectionLinePoints_;
    AcGeVector3d viewDirection_;
    double lowerLevel_ = 0;
    double upperLevel_ = 0;
    double depth_ = 0;
    bool isPolygon_ = false;
    AcGeMatrix3d placementMatrix_;

    std::int16_t arrowStyle_ = 0;
    ustr label_;
    double textHeight_ = 0;
    ustr textStyleName_;
    AcGeVector3d upDirection_ = AcGeVector3d::kYAxis;
    QVar2 variables_;

    // Filed, and not used by this release.
    AcGePoint3d position_;
    std::array<AcGeVector3d, 2> spareVectors_;
    bool optionFlag_ = false;
    ustr secondText_;
};
