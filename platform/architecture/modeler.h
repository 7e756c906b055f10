#pragma once

// The framework's solid modeler: bodies with plane faces.

#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "platform/host/geometry/matrix.h"
#include "platform/host/geometry/plane.h"

namespace AModeler {

using Point3d = AcGePoint3d;

/// It runs from its point to that of the next edge in the loop.
struct Edge {
    Point3d point;
    /// It parts two faces in one plane, and is not drawn.
    bool isSeam = false;
};

/// One loop, counter-clockwise as seen from outside. It may be concave.
struct Face {
    std::vector<Edge> edgeLoop;

    int edgeCount() const { return static_cast<int>(edgeLoop.size()); }
    std::vector<Point3d> points() const;
};

/// A convex space: what lies behind all its planes.
struct Hull {
    std::vector<AcGePlane> planes;
    Point3d innerPoint;
};

/// Closed, or empty.
class Body {
public:
    /// Nothing when the points lie in one plane, or one of them is not finite. For a few points.
    static std::optional<Hull> convexHull(std::span<const Point3d> points);
    /// `outline` may run either way round.
    static Body prism(std::vector<AcGePoint2d> outline, double bottom, double top);

    int faceCount() const { return static_cast<int>(faces_.size()); }
    const std::vector<Face>& faceList() const { return faces_; }

    void addFace(Face face) { faces_.push_back(std::move(face)); }
    /// A mirror turns no face inside out.
    void transformBy(const AcGeMatrix3d& matrix);

    bool contains(const Point3d& point) const;
    /// Whether both share some space. To touch is not enough.
    bool interferesWith(const Hull& hull) const;

private:
    std::vector<Face> faces_;
};

/// The same face, seen from its other side.
Face reversed(const Face& face);

}  // namespace AModeler
