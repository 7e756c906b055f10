#pragma once

#include <array>
#include <span>

#include "platform/libraries/qgeom/elements.h"
#include "platform/records/line_kinds.h"

// All of these append. `kind` is a LineKind.

/// A polyline of two points.
void gm_addLine(gm_model& model, int16_t kind, const AcGePoint3d& start,
                const AcGePoint3d& end);  // 29
/// Fewer than two points add nothing.
void gm_addPolyline(gm_model& model, int16_t kind,
                    std::span<const AcGePoint3d> points);  // 93, 91, 89
/// A polyline that returns to its first point.
void gm_addClosedPolyline(gm_model& model, int16_t kind, std::span<const AcGePoint3d> points);

void gm_addCircle(gm_model& model, int16_t kind, const AcGePoint3d& centre,
                  const AcGeVector3d& normal, double radius);  // 9
/// Counter-clockwise about `normal`; all the way round when `end` is `start`.
void gm_addArc(gm_model& model, int16_t kind, const AcGePoint3d& centre, const AcGeVector3d& normal,
               const AcGePoint3d& start, const AcGePoint3d& end);  // 2
/// As an arc, whatever its sweep.
void gm_addCurve(gm_model& model, int16_t kind, const ModelCurve& curve);

/// A plane polygon whose first point is not repeated; fewer than three points add nothing.
/// `edgeKinds` has the kind of the edge that starts at each point; missing ones are outlines.
void gm_addFace(gm_model& model, std::span<const AcGePoint3d> points,
                std::span<const int16_t> edgeKinds = {});  // 64, 63, 62
/// `points` lie row by row; fewer than two rows or columns add nothing.
void gm_addMesh(gm_model& model, int16_t kind, int columns, std::span<const AcGePoint3d> points,
                int16_t hiddenEdges = 0);
/// A mesh of one facet. An edge, from its corner to the next, is invisible or of the mesh's kind.
void gm_addQuadrilateral(gm_model& model, const std::array<AcGePoint3d, 4>& corners,
                         const std::array<int16_t, 4>& edgeKinds);

/// Six quadrilaterals. The length lies along `xAxis`, the height along `zAxis`.
void gm_addBox(gm_model& model, int16_t kind, const AcGePoint3d& centre, const AcGeVector3d& xAxis,
               const AcGeVector3d& zAxis, double length, double width, double height);
/// The same from the corner where all three axes start.
void gm_addBoxAtCorner(gm_model& model, int16_t kind, const AcGePoint3d& corner,
                       const AcGeVector3d& xAxis, const AcGeVector3d& zAxis, double length,
                       double width, double height);

inline constexpr int kRoundFacets = 24;

/// A smooth mantle and two caps. With a diameter of 1 it is the "element" that lets a single line
/// cover what lies behind it.
void gm_addCylinder(gm_model& model, int16_t kind, const AcGePoint3d& centre,
                    const AcGeVector3d& axis, double diameter, double length,
                    int facets = kRoundFacets);
/// The round "corner" between two such elements: a bend whose ends lie `leg` away from `corner`,
/// along `first` and along `second`.
void gm_addCorner(gm_model& model, int16_t kind, const AcGePoint3d& corner,
                  const AcGeVector3d& first, const AcGeVector3d& second, double diameter,
                  double leg);

void gm_addConnectionPoint(gm_model& model, const ConnectionPoint& connection);
