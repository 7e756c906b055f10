#pragma once

#include <memory>
#include <optional>

#include "editing/pick/abstract_jig.h"

/// The outline of a slice in plan, while its depth is dragged. It never enters a drawing.
class ClipAreaJigEntity final : public AcDbEntity {
public:
    /// `direction` is that along the slice, horizontal; without one the slice lies square to the
    /// way from start to end. A `centred` slice reaches from start to end, any other as far to
    /// both sides of the start.
    ClipAreaJigEntity(const AcGePoint3d& start, std::optional<AcGeVector3d> direction,
                      double halfWidth, bool centred)
        : start_(start),
          end_(start),
          direction_(direction),
          halfWidth_(halfWidth),
          centred_(centred) {}

    void setEnds(const AcGePoint3d& start, const AcGePoint3d& end);

    bool worldDraw(AcGiWorldDraw& /*draw*/) override { return false; }
    void viewportDraw(AcGiViewportDraw& draw) override;

private:
    AcGeVector3d widthDirection() const;
    AcGeVector3d depthVector() const;

    AcGePoint3d start_;
    AcGePoint3d end_;
    std::optional<AcGeVector3d> direction_;
    double halfWidth_;
    bool centred_;
};

/// Asks for the depth of a slice. With a direction, the base point slides along it, to lie abreast
/// of the cursor.
class ClipAreaJig final : public ZIRNAbstractJig {
public:
    ClipAreaJig(const AcGePoint3d& position, std::optional<AcGeVector3d> direction,
                double halfWidth, bool centred);

    bool update() override;
    AcDbEntity* entity() const override { return outline_.get(); }
    using ZIRNAbstractJig::basePoint;

private:
    std::unique_ptr<ClipAreaJigEntity> outline_;
    std::optional<AcGeVector3d> direction_;
};
