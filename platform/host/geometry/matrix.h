#pragma once

#include "platform/host/geometry/point.h"
#include "platform/host/geometry/scale.h"

/// An affine transformation, at first the identity. It acts on columns: `a * b` applies `b` first.
class AcGeMatrix3d {
public:
    /// [row][column]. Columns 0 to 2 are the images of the axes, column 3 is the translation.
    double entry[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};

    static const AcGeMatrix3d kIdentity;

    static AcGeMatrix3d translation(const AcGeVector3d& offset);
    /// Counter-clockwise as seen from the tip of `axis`; the identity for a zero axis.
    static AcGeMatrix3d rotation(double angle, const AcGeVector3d& axis,
                                 const AcGePoint3d& centre = {});
    static AcGeMatrix3d scaling(double factor, const AcGePoint3d& centre = {});
    static AcGeMatrix3d scaling(const AcGeScale3d& factors, const AcGePoint3d& centre = {});
    static AcGeMatrix3d mirroring(const AcGePlane& plane);
    static AcGeMatrix3d mirroring(const AcGePoint3d& pointOnPlane, const AcGeVector3d& planeNormal);
    /// Onto the plane along `direction`; orthogonally when that lies in the plane.
    static AcGeMatrix3d projection(const AcGePlane& plane, const AcGeVector3d& direction);
    /// From the coordinates of the given system to the world's.
    static AcGeMatrix3d coordSystem(const AcGePoint3d& origin, const AcGeVector3d& xAxis,
                                    const AcGeVector3d& yAxis, const AcGeVector3d& zAxis);
    /// Carries the first system onto the second.
    static AcGeMatrix3d alignCoordSys(const AcGePoint3d& fromOrigin, const AcGeVector3d& fromX,
                                      const AcGeVector3d& fromY, const AcGeVector3d& fromZ,
                                      const AcGePoint3d& toOrigin, const AcGeVector3d& toX,
                                      const AcGeVector3d& toY, const AcGeVector3d& toZ);
    /// From an entity's own coordinates (the arbitrary-axis rule of DXF) to the world's, and back.
    static AcGeMatrix3d planeToWorld(const AcGeVector3d& normal);
    static AcGeMatrix3d worldToPlane(const AcGeVector3d& normal);

    constexpr double operator()(int row, int column) const { return entry[row][column]; }
    constexpr double& operator()(int row, int column) { return entry[row][column]; }

    AcGeMatrix3d& setToIdentity() { return *this = {}; }
    AcGeMatrix3d& setCoordSystem(const AcGePoint3d& origin, const AcGeVector3d& xAxis,
                                 const AcGeVector3d& yAxis, const AcGeVector3d& zAxis);
    /// Replaces the translation and keeps the rest.
    AcGeMatrix3d& setTranslation(const AcGeVector3d& offset);

    constexpr AcGeVector3d xAxis() const { return column(0); }
    constexpr AcGeVector3d yAxis() const { return column(1); }
    constexpr AcGeVector3d zAxis() const { return column(2); }
    constexpr AcGeVector3d translation() const { return column(3); }
    constexpr AcGePoint3d origin() const { return AcGePoint3d::kOrigin + column(3); }

    AcGeMatrix3d operator*(const AcGeMatrix3d& first) const;
    constexpr AcGeVector3d operator*(const AcGeVector3d& v) const {
        return xAxis() * v.x + yAxis() * v.y + zAxis() * v.z;
    }
    constexpr AcGePoint3d operator*(const AcGePoint3d& p) const {
        return origin() + *this * p.asVector();
    }
    AcGeMatrix3d& operator*=(const AcGeMatrix3d& first) { return *this = *this * first; }
    AcGeMatrix3d& preMultBy(const AcGeMatrix3d& afterwards) { return *this = afterwards * *this; }
    AcGeMatrix3d& postMultBy(const AcGeMatrix3d& first) { return *this *= first; }
    bool operator==(const AcGeMatrix3d& other) const { return isEqualTo(other); }

    /// The identity for a singular matrix.
    AcGeMatrix3d inverse() const;
    AcGeMatrix3d& invert() { return *this = inverse(); }
    /// Negative when the matrix mirrors.
    double det() const;
    /// The length of the longest of the three axes.
    double scale() const;

    bool isSingular(const AcGeTol& tol = AcGeContext::gTol) const;
    bool isEqualTo(const AcGeMatrix3d& other, const AcGeTol& tol = AcGeContext::gTol) const;
    /// Right angles between the axes stay right angles.
    bool isScaledOrtho(const AcGeTol& tol = AcGeContext::gTol) const;
    /// Shapes keep their form: circles stay circles.
    bool isUniScaledOrtho(const AcGeTol& tol = AcGeContext::gTol) const;

private:
    constexpr AcGeVector3d column(int index) const {
        return {entry[0][index], entry[1][index], entry[2][index]};
    }
};

inline constexpr AcGeMatrix3d AcGeMatrix3d::kIdentity{};
