#pragma once

#include <vector>

#include "platform/host/geometry/matrix.h"

class AcDbDwgFiler;

/// A polygon in an object's XY plane, the first corner not repeated. It may be concave.
struct AecOutline {
    std::vector<AcGePoint2d> corners;

    /// It encloses an area, and neither crosses nor touches itself.
    bool isSimple() const;
    std::vector<AcGePoint3d> placedBy(const AcGeMatrix3d& placement) const;
    std::vector<AcGePoint3d> points() const { return placedBy(AcGeMatrix3d::kIdentity); }
    /// Takes X and Y. False, with nothing changed, when the outline would not be simple.
    bool moveTo(const std::vector<AcGePoint3d>& points);

    void scaleBy(const AcGeScale3d& factors);
    void list(const AcGeMatrix3d& placement) const;
    void write(AcDbDwgFiler& filer) const;
    void read(AcDbDwgFiler& filer);
};
