/*
 * Answers whether a point lies inside the surfaces of a model, and which facets come near a box.
 * The constructor turns the model into facets and files their boxes in a tree; encloses() casts
 * rays from the point and counts the facets they pass, with facetsMeeting() supplying the
 * candidates. An odd count on every ray means inside.
 */
#include "platform/libraries/qgeom/skin.h"

#include <algorithm>
#include <cstdint>

#include "platform/host/geometry/polygon.h"
#include "platform/libraries/qgeom/elements.h"
#include "platform/records/line_kinds.h"

namespace {

/// Each is also cast backwards. They lie slightly off the axes, along which so many edges run.
constexpr AcGeVector3d kRays[] = {{1, 0.0137, 0.0219}, {0.0173, 1, -0.0113}, {-0.0191, 0.0157, 1}};

AcDbExtents boxAround(const std::vector<Facet>& facets) {
    AcDbExtents box;
    for (const Facet& facet : facets) {
        box.addExt(facet.box);
    }
    return box;
}

std::vector<BoxTree::Entry> boxesOf(const std::vector<Facet>& facets) {
    std::vector<BoxTree::Entry> entries;
    entries.reserve(facets.size());
    for (const Facet& facet : facets) {
        // The number is the facet's index, by which facetsMeeting() finds it again.
        entries.push_back({facet.box, static_cast<std::uint32_t>(entries.size())});
    }
    return entries;
}

}  // namespace

ModelSkin::ModelSkin(const gm_model& model)
    : facets_(gm_facets(model)),
      box_(boxAround(facets_)),
      tree_(boxesOf(facets_), BoxTree::Axes::kXYZ) {}

std::vector<const Facet*> ModelSkin::facetsMeeting(const AcDbExtents& box) const {
    std::vector<const Facet*> found;
    for (const std::uint32_t number : tree_.meeting(box)) {
        found.push_back(&facets_[number]);
    }
    // Sorting by address restores the order of the facets, whatever order the tree found them in.
    std::ranges::sort(found);
    return found;
}

bool ModelSkin::encloses(const AcGePoint3d& point) const {
    // From within the bare part of an insulated one, every ray passes two skins.
    return box_.contains(point) &&
           (allRaysLeave(point, Insulation::kCounts) || allRaysLeave(point, Insulation::kIgnored));
}

bool ModelSkin::allRaysLeave(const AcGePoint3d& point, Insulation insulation) const {
    // No two points of a box are further apart than its diagonal, and encloses() lets only points
    // in the box through, so each ray ends outside the surfaces.
    const double reach = box_.minPoint().distanceTo(box_.maxPoint());
    return std::ranges::all_of(kRays, [&](const AcGeVector3d& ray) {
        // All six casts must agree: a single even count, as through a hole in the surface, denies
        // that the point is inside.
        return passesOddNumber({point, ray * reach}, insulation) &&
               passesOddNumber({point, ray * -reach}, insulation);
    });
}

bool ModelSkin::passesOddNumber(const AcGeLineSeg3d& ray, Insulation insulation) const {
    const auto isPassed = [&](const Facet* facet) {
        if (insulation == Insulation::kIgnored && facet->lineKind == LineKind::kInsulation) {
            return false;
        }
        const std::optional<AcGePoint3d> hit = facet->plane.intersectWith(ray);
        return hit && facet->covers(*hit);
    };
    const AcDbExtents path(ray.startPoint(), ray.endPoint());
    return std::ranges::count_if(facetsMeeting(path), isPassed) % 2 == 1;
}

std::optional<AcDbExtents> gm_surfaceExtents(const gm_model& model) {
    AcDbExtents box;
    for (const ModelElement& element : gm_elements(model)) {
        if (!element.isSurface()) {
            continue;
        }
        for (const AcGePoint3d& vertex : element.vertices()) {
            // One corner that is infinite or not a number would spoil the whole box.
            if (AcGe::isFinite(vertex)) {
                box.addPoint(vertex);
            }
        }
    }
    return box.isEmpty() ? std::nullopt : std::optional(box);
}
