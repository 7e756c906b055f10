/*
 * Gathers the lines that show a model from a given direction: visible curves as they are, edges as
 * polylines, and the outlines where a smooth mesh turns away from the eye. Results collect in a
 * separate model and are appended at the end, so that source and target may be the same.
 * EdgeChains joins edges and can drop repeated ones; it has to be flushed after the last edge, or
 * the open chain is lost. Points keep their place in space and are not flattened onto the view
 * plane.
 */
#include <bit>
#include <cmath>
#include <set>

#include "platform/libraries/qgeom/building.h"
#include "platform/libraries/qgeom/directions.h"
#include "platform/libraries/qgeom/views.h"

namespace {

/// Vertices that round to the same multiple of this are one.
constexpr double kVertexGrid = 1e-4;
/// A facet that shows the eye less than this share of itself is seen edge-on.
constexpr double kEdgeOn = 1e-6;

/// Writes edges as polylines, one for as long as they join and keep their kind.
class EdgeChains {
public:
    explicit EdgeChains(gm_model& target) : target_(target) {}

    void add(const ModelEdge& edge) {
        if (edge.lineKind == LineKind::kInvisible) {
            return;
        }
        // An edge carries the chain on if it starts where the chain ends; one that merely ends
        // there begins a new polyline.
        if (chain_.empty() || edge.lineKind != kind_ || chain_.back() != edge.start) {
            flush();
            chain_ = {edge.start};
            kind_ = edge.lineKind;
        }
        chain_.push_back(edge.end);
    }

    /// For the edges of surfaces, which neighbouring facets share.
    void addOnce(const ModelEdge& edge) {
        const Key start = keyOf(edge.start);
        const Key end = keyOf(edge.end);
        // The ends are sorted, so that an edge met again in the opposite direction counts as
        // written. Visibility is asked before the edge is noted, as an invisible edge must not
        // keep out a visible one in the same place.
        if (start != end && edge.lineKind != LineKind::kInvisible &&
            written_.emplace(std::min(start, end), std::max(start, end)).second) {
            add(edge);
        }
    }

    void flush() {
        gm_addPolyline(target_, kind_, chain_);
        chain_.clear();
    }

private:
    /// Bit patterns, which have an order even where a damaged model holds no number.
    using Key = std::array<uint64_t, 3>;

    static Key keyOf(const AcGePoint3d& point) {
        const auto cell = [](double value) {
            constexpr double kZeroWithoutSign = 0.0;
            // Adding zero turns -0.0 into 0.0: -0.00002 and 0.00002 both round to zero, but would
            // differ in their bits.
            return std::bit_cast<uint64_t>(std::round(value / kVertexGrid) + kZeroWithoutSign);
        };
        return {cell(point.x), cell(point.y), cell(point.z)};
    }

    gm_model& target_;
    std::vector<AcGePoint3d> chain_;
    int16_t kind_ = 0;
    std::set<std::pair<Key, Key>> written_;
};

bool facesEye(const std::vector<AcGePoint3d>& facet, const ModelView& view) {
    // The diagonals give a normal even where two neighbouring corners coincide. For a view
    // direction of unit length the limit is a cosine; a facet without area does not face the eye.
    const AcGeVector3d normal = (facet[2] - facet[0]).crossProduct(facet[3] - facet[1]);
    return normal.dotProduct(view.direction) < -kEdgeOn * normal.length();
}

/// The hidden inner edges between a facet that faces the eye and one that does not.
std::vector<ModelEdge> silhouetteOf(const ModelElement& mesh, const ModelView& view) {
    if (mesh.form != ElementForm::kMesh) {
        return {};
    }
    const bool hidesColumns = (mesh.hiddenEdges() & MeshHiddenEdges::kInnerColumns) != 0;
    const bool hidesRows = (mesh.hiddenEdges() & MeshHiddenEdges::kInnerRows) != 0;
    const std::vector<std::vector<AcGePoint3d>> facets = mesh.rings();
    const size_t across = static_cast<size_t>(mesh.columns() - 1);
    // The first row closes on itself, so the last facet of a row borders on its first.
    const bool isTube = facets[0][0] == facets[across - 1][1];

    std::vector<ModelEdge> edges;
    // Facets lie row after row: with 8 across, row 2, column 3 is number 2 * 8 + 3 = 19. Going
    // down each column lets the edges along it meet end to end, so that EdgeChains can join them.
    for (size_t column = 0; column < across; ++column) {
        for (size_t rowStart = 0; rowStart < facets.size(); rowStart += across) {
            const std::vector<AcGePoint3d>& facet = facets[rowStart + column];
            const auto turnsAwayTo = [&](size_t neighbour) {
                return facesEye(facet, view) != facesEye(facets[neighbour], view);
            };
            // The first row has no row before it, and the unsigned index would wrap.
            if (hidesRows && rowStart > 0 && turnsAwayTo(rowStart + column - across)) {
                edges.push_back({facet[1], facet[0], mesh.lineKind()});
            }
            // In a tube, column 0 is compared with the last one: (0 + 8 - 1) % 8 = 7.
            if (hidesColumns && (column > 0 || isTube) &&
                turnsAwayTo(rowStart + (column + across - 1) % across)) {
                edges.push_back({facet[0], facet[3], mesh.lineKind()});
            }
        }
    }
    return edges;
}

}  // namespace

ModelView gm_makeView(const AcGeVector3d& direction, const AcGeVector3d& up) {
    ModelView view;
    // Without a direction the view keeps its default one. The up vector depends on the result, so
    // it comes second.
    if (!direction.isZeroLength()) {
        view.direction = direction.normal();
    }
    view.up = gm_perpendicular(view.direction, up);
    return view;
}

double gm_angleToView(const AcGeVector3d& direction, const ModelView& view) {
    return direction.angleTo(view.direction);
}

void gm_project(gm_model& target, const gm_model& source, const ModelView& view) {
    GeometryModel lines;
    EdgeChains chains(lines);
    for (const ModelElement& element : gm_elements(source)) {
        if (element.isCurve() && element.lineKind() != LineKind::kInvisible) {
            gm_append(lines, element.records);
        }
        for (const ModelEdge& edge : element.edges()) {
            if (element.isSurface()) {
                chains.addOnce(edge);
            } else {
                chains.add(edge);
            }
        }
        for (const ModelEdge& edge : silhouetteOf(element, view)) {
            chains.addOnce(edge);
        }
        // Chains end with their element, while the memory of written edges lasts through the whole
        // source.
        chains.flush();
    }
    gm_append(target, lines);
}

void gm_addSilhouettes(gm_model& target, const gm_model& source, const ModelView& view) {
    GeometryModel lines;
    EdgeChains chains(lines);
    for (const ModelElement& element : gm_elements(source)) {
        for (const ModelEdge& edge : silhouetteOf(element, view)) {
            chains.addOnce(edge);
        }
    }
    chains.flush();
    gm_append(target, lines);
}
