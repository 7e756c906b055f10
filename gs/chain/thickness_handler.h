#pragma once

#include "gs/chain/primitive.h"

namespace GS {

class SectionTraits;

/// Takes primitives in world coordinates. `normal` is the direction of their thickness, and zero
/// for what can have none.
class IDrawGeometryHandler {
public:
    virtual ~IDrawGeometryHandler() = default;

    virtual void face(const AcGePoint3dArray& points, const EdgeFlagMap* flags) = 0;
    virtual void polyline(const AcGePoint3dArray& points, const AcGeVector3d& normal) = 0;
    virtual void curve(const AcGeCircArc3d& curve, const AcGeVector3d& normal) = 0;
};

/// Turns curves that are drawn with a thickness into walls without caps, and passes the rest on.
class ThicknessHandler : public IDrawGeometryHandler {
public:
    ThicknessHandler(IPrimitive& sink, const SectionTraits& traits)
        : sink_(sink), traits_(traits) {}

    void face(const AcGePoint3dArray& points, const EdgeFlagMap* flags) override;
    void polyline(const AcGePoint3dArray& points, const AcGeVector3d& normal) override;
    void curve(const AcGeCircArc3d& curve, const AcGeVector3d& normal) override;

private:
    bool hasThickness() const;
    void extrude(const AcGePoint3dArray& points, const AcGeVector3d& normal);

    IPrimitive& sink_;
    const SectionTraits& traits_;
};

}  // namespace GS
