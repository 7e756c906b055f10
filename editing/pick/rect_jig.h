#pragma once

#include "editing/pick/abstract_jig.h"

/// A rectangle along the user's axes, at the height of its first corner. Both corners are in user
/// coordinates.
class ZIRNRectJigEntity final : public AcDbEntity {
public:
    explicit ZIRNRectJigEntity(const AcGePoint3d& firstCorner) : firstCorner_(firstCorner) {}

    void setSecondCorner(const AcGePoint3d& corner) { secondCorner_ = corner; }

    bool worldDraw(AcGiWorldDraw& /*draw*/) override { return false; }
    void viewportDraw(AcGiViewportDraw& draw) override;

private:
    AcGePoint3d firstCorner_;
    AcGePoint3d secondCorner_;
};

/// Drags the opposite corner of a rectangle. Unlike other jigs it takes and answers user
/// coordinates.
class ZIRNRectJig : public ZIRNAbstractJig {
public:
    explicit ZIRNRectJig(const AcGePoint3d& firstCorner);

    bool update() override;
    AcDbEntity* entity() const override { return rectangle_.get(); }

private:
    std::unique_ptr<ZIRNRectJigEntity> rectangle_;
};
