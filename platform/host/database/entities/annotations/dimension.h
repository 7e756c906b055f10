#pragma once

#include "platform/host/database/entities/annotations/drawn_entity.h"

/// The distance between two points, which are its grips and move the whole. Lines, arrowheads and
/// text lie ready in a block, as they stood when the dimension was made: the host carries that
/// picture along with every transform, but never makes it anew. Copies share the block.
class AcDbDimension : public DrawnEntity {
public:
    ACRX_DECLARE_MEMBERS(AcDbDimension)

    AcDbDimension() = default;
    AcDbDimension(const AcGePoint3d& first, const AcGePoint3d& second, AcDbObjectId block,
                  AcDbObjectId style = {})
        : first_(first), second_(second), block_(block), style_(style) {}

    AcDbObjectId dimBlockId() const { return read(block_); }
    AcDbObjectId dimensionStyle() const { return read(style_); }
    double measurement() const { return read(first_).distanceTo(second_); }

    bool worldDraw(AcGiWorldDraw& draw) override;
    void list() const override;

private:
    Acad::ErrorStatus transform(const AcGeMatrix3d& matrix) override;
    Points grips() const override;
    void file(FieldFiler& fields) override;

    AcGePoint3d first_;
    AcGePoint3d second_;
    AcDbObjectId block_;
    AcDbObjectId style_;
    AcGeMatrix3d blockPlacement_;
};
