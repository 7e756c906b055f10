#pragma once

#include <array>
#include <optional>

#include "annotations/annotation_base.h"
#include "parts/connection_describer.h"
#include "platform/host/geometry/arrays.h"
#include "platform/host/geometry/matrix.h"
#include "platform/host/geometry/plane.h"
#include "platform/libraries/ser/section_choices.h"
#include "store/variable_store.h"

class GeometryDrawer;
struct vyllayerinfotype;

/// What a section is made of, in the coordinates of its view.
struct SectionDefinition {
    AcGePoint3d position;
    AcGeVector3d direction = AcGeVector3d::kXAxis;  ///< In which the label reads.
    AcGeVector3d normal = AcGeVector3d::kZAxis;
    /// The cut line at the two levels; of a plan section, the boundary.
    AcGePoint3dArray upperOutline;
    AcGePoint3dArray lowerOutline;
    double markValue = 0;
    AcDbObjectId mark;
    SectionOptions options;
    ustr label;
    double textHeight = 0;
    ustr textStyleName;
    bool planSection = false;
    double lowerLevel = 0;
    double upperLevel = 0;
    double ucsAngle = 0;
    std::optional<AcGePoint3d> referencePoint;
};

/// The frame and label of one section view. What the view shows are `ZIRNSectionPart`s, entities
/// of their own that name the section.
class ZIRNSection : public AnnotationBase, public ConnectionDescriber {
public:
    ACRX_DECLARE_MEMBERS(ZIRNSection)

    ZIRNSection() = default;
    /// A section of the working drawing, moved so that its position is the origin. The label goes
    /// below the first lower segment, or to the origin when the drawing lacks its text style.
    explicit ZIRNSection(const SectionDefinition& definition);

    AcGePoint3d position() const;
    AcGePoint3d labelPosition() const;
    const AcGePoint3dArray& upperOutline() const;
    const AcGePoint3dArray& lowerOutline() const;
    /// From the view's own coordinates to its place in the drawing.
    AcGeMatrix3d placementMatrix() const;
    void setPlacementMatrix(const AcGeMatrix3d& matrix);
    /// Whether one sees the view from behind, as after a reflection.
    bool isMirrored() const;
    /// Mirrors the section within its frame: top to bottom when heights go down there, else left to
    /// right.
    void mirrorBack();
    /// From the world's Y axis to that of the UCS in which the section was made.
    double ucsAngle() const;
    /// The horizontal plane in which the view is drawn.
    AcGePlane basePlane() const;

    /// The drawing that the section has shown last, as `toProjectRelativePath` has it, and the
    /// handle of the section's mark.
    void getParentInfo(ustr& drawing, AcDbHandle& mark) const;
    void setParentDrawing(ustr drawing);
    void setMark(AcDbHandle mark);
    /// The drawing for which it was made, in the same form. Empty for a section that has come from
    /// another drawing without its mark, and nothing where an older release has noted none.
    std::optional<ustr> origin() const;
    void setOrigin(const std::optional<ustr>& drawing);

    SectionOptions getOptions() const;
    void setOptions(const SectionOptions& options);
    bool option3() const;
    void setOption3(bool on);
    /// Of a polygon mark, and so seen from above.
    bool isPlanSection() const;
    /// Kept for other modules; the frame follows the viewport's options.
    void setBoundaryDrawState(bool draw);

    bool getReferencePoint(AcGePoint3d& point) const;
    void setReferencePoint(const AcGePoint3d& point);
    void clearReferencePoint();

    /// The label stays where it is.
    void setLabel(ustr label);
    /// Puts position and label where a new section at this place has them.
    void resetPositions();
    double lowerLevel() const;
    /// Moves each outline by as much as its level changes, and the label with the lower one.
    void setLevels(double markValue, double lowerLevel, double upperLevel);
    /// At their places in the drawing, with as many points each.
    void setOutlines(AcGePoint3dArray upper, AcGePoint3dArray lower);
    /// Replaces all but the first two points of both outlines. The offsets count from the first
    /// point, in the plan in which the first segment is `firstSegment`. For other modules.
    void extendOutlines(const AcGeVector3dArray& offsets, const AcGeVector3d& firstSegment);

    /// While a jig drags it, only the outlines are drawn, moved by the offset. Neither is filed,
    /// or needs the section open.
    void setDragPreview(bool dragging) { dragPreview_ = dragging; }
    void setDragOffset(const AcGeVector3d& offset) { dragOffset_ = offset; }

    /// Whether the line of sight passes an edge of the frame within the radius.
    bool isWithinPickCircle(const AcGePoint3d& centre, double radius,
                            const AcGeVector3d& viewDirection) const;
    bool getConnectionInfo(const AcGePoint3d& point, const AcGeVector3d& direction,
                           ConnectionInfoEx& info) const override;

    // These answer as `ensureLayer` does for the main layer.
    bool applyDisplaySettings(const vyllayerinfotype& record);
    bool applyExplicitDisplaySettings(std::u16string_view layer, std::u16string_view linetype,
                                      std::uint16_t colour, std::uint16_t labelColour,
                                      std::int16_t lineweight);
    /// False also without a project, or without a style for sections in it.
    bool applyProjectDisplaySettings();

    EntityKind entityKind() const override { return EntityKind::kSection; }
    void fillDrawTraits(DrawTraitsTable& table) override;

    bool worldDraw(AcGiWorldDraw& draw) override;
    void viewportDraw(AcGiViewportDraw& draw) override;
    Acad::ErrorStatus transformBy(const AcGeMatrix3d& matrix) override;
    /// Position, label and reference point. They are the stretch points too.
    using AcDbEntity::getGripPoints;
    Acad::ErrorStatus getGripPoints(AcGePoint3dArray& gripPoints, AcDbIntArray& snapModes,
                                    AcDbIntArray& geometryIds) const override;
    using AcDbEntity::moveGripPointsAt;
    Acad::ErrorStatus moveGripPointsAt(const AcDbIntArray& indices,
                                       const AcGeVector3d& offset) override;
    Acad::ErrorStatus explode(AcDbEntitySet& pieces) const override;
    void list() const override;

private:
    /// Filed, and not used by this release.
    struct Reserved {
        std::array<double, 3> doubles{};
        std::array<AcGeVector3d, 3> vectors;
        std::array<AcGePoint3d, 3> points;
        std::array<AcGeMatrix3d, 3> matrices;
    };

    /// The points that both outlines have. Only a damaged drawing gives one of them more.
    int cornerCount() const { return std::min(upperOutline_.length(), lowerOutline_.length()); }
    astr labelText() const;
    AcGePoint3d defaultLabelPosition() const;

    void draw(AcGiWorldDraw* worldDraw, AcGiViewportDraw* viewportDraw, bool asPreview) const;
    bool showsFrame(AcGiViewportDraw* viewportDraw) const;
    void addFrame(GeometryDrawer& drawer) const;
    void addReferenceLines(GeometryDrawer& drawer, const AcGePoint3dArray& upper,
                           const AcGePoint3dArray& lower) const;
    void addLabel(GeometryDrawer& drawer) const;

    void writeFields(AcDbDwgFiler& filer, StreamLayout layout) const override;
    Acad::ErrorStatus readFields(AcDbDwgFiler& filer) override;

    ustr parentDrawing_;
    AcDbHandle parentHandle_;
    AcGePoint3d position_;
    AcGeVector3d direction_;
    AcGeVector3d normal_;
    AcGePoint3dArray upperOutline_;
    AcGePoint3dArray lowerOutline_;
    AcGeMatrix3d placementMatrix_;
    SectionOptions options_;  ///< But for the third, which is a variable.
    bool planSection_ = false;
    double markValue_ = 0;
    double lowerLevel_ = 0;
    double upperLevel_ = 0;
    double ucsAngle_ = 0;

    ustr label_;
    double textHeight_ = 0;
    ustr textStyleName_;
    AcGePoint3d labelPosition_;

    std::uint16_t labelColour_ = AcDb::kColorWhite;
    AcDbObjectId frameLayer_;
    AcDbObjectId referenceLineLayer_;
    std::int16_t labelLineWeight_ = AcDb::kLnWtByLwDefault;
    std::int16_t referenceLineLineWeight_ = AcDb::kLnWtByLwDefault;

    Reserved reserved_;
    QVar2 variables_;

    bool dragPreview_ = false;
    AcGeVector3d dragOffset_;
};
