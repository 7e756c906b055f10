#pragma once

#include "platform/host/database/entities/annotations/drawn_entity.h"

/// A line through its vertices, with the first arrowhead of its dimension style at the first of
/// them. Each vertex is a grip.
class AcDbLeader : public DrawnEntity {
public:
    ACRX_DECLARE_MEMBERS(AcDbLeader)

    AcDbLeader() = default;
    explicit AcDbLeader(std::vector<AcGePoint3d> vertices, AcDbObjectId style = {},
                        double arrowSize = 1)
        : vertices_(std::move(vertices)), style_(style), arrowSize_(arrowSize) {}

    const std::vector<AcGePoint3d>& vertices() const { return read(vertices_); }
    AcDbObjectId dimensionStyle() const { return read(style_); }

    /// The colour of line and arrowhead. By block, as at first, is the leader's own.
    AcCmColor dimclrd() const { return read(lineColor_); }
    void setDimclrd(AcCmColor color) { write(lineColor_) = color; }

    bool worldDraw(AcGiWorldDraw& draw) override;
    void list() const override;

private:
    Acad::ErrorStatus transform(const AcGeMatrix3d& matrix) override;
    Points snaps(AcDb::OsnapMode mode, const AcGeLine3d& sight) const override;
    Points grips() const override;
    Acad::ErrorStatus moveGrips(const AcDbIntArray& indices, const AcGeVector3d& offset) override;
    void file(FieldFiler& fields) override;

    void drawArrowhead(AcGiWorldDraw& draw) const;

    Points vertices_;
    AcDbObjectId style_;
    double arrowSize_ = 1;
    AcCmColor lineColor_{AcDb::kColorByBlock};
};
