#pragma once

#include <optional>
#include <vector>

#include "platform/host/geometry/box_tree.h"
#include "platform/libraries/qgeom/facets.h"

/// The facets of a model, found by their place. It keeps nothing of the model itself.
class ModelSkin {
public:
    explicit ModelSkin(const gm_model& model);

    /// Empty for a model without facets.
    const AcDbExtents& box() const { return box_; }
    /// In the model's order.
    std::vector<const Facet*> facetsMeeting(const AcDbExtents& box) const;
    /// Whether rays to all six sides pass an odd number of facets, with or without those of the
    /// insulation. So a single face or an open tube encloses nothing.
    bool encloses(const AcGePoint3d& point) const;

private:
    enum class Insulation { kCounts, kIgnored };

    bool allRaysLeave(const AcGePoint3d& point, Insulation insulation) const;
    bool passesOddNumber(const AcGeLineSeg3d& ray, Insulation insulation) const;

    std::vector<Facet> facets_;
    AcDbExtents box_;
    BoxTree tree_;
};

/// A box that holds the model's skin, found without making its facets. Nothing without surfaces.
std::optional<AcDbExtents> gm_surfaceExtents(const gm_model& model);
