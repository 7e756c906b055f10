/*
 * Treats the neighbours of a fitting as straight rods and refuses the first pair in which one
 * reaches into the other along a shared line.
 */
#include "editing/repair/overlap.h"

#include <algorithm>
#include <vector>

#include "pathway/base/pathway_object.h"
#include "platform/host/geometry/line.h"
#include "store/transaction.h"

namespace {

// Lower limit of a radius, so that two neighbours of size 0 are in line while their axes are less
// than 2 apart.
constexpr double kLeastRadius = 1;
/// The runs of a straight joint meet in one point, which is no overlap.
constexpr double kLeastOverlap = 1e-6;

/// A neighbour of a fitting, as a rod. Anything but a run has no length.
struct Rod {
    const ZIRNPathwayObject* part;
    AcGePoint3d middle;
    AcGePoint3d start;
    AcGePoint3d end;
    double radius;

    explicit Rod(const ZIRNPathwayObject& neighbour)
        : part(&neighbour),
          middle(neighbour.position()),
          start(neighbour.pose().firstPoint),
          end(neighbour.pose().secondPoint),
          radius(std::max(neighbour.getDuctSize().first / 2.0, kLeastRadius)) {}

    bool isInLineWith(const Rod& other) const {
        const AcGeLine3d axis(middle, part->getReferenceDirection().normal());
        return axis.distanceTo(other.middle) < radius + other.radius;
    }

    bool holdsEndOf(const Rod& other) const {
        // Half the length of a run. Rods from 0 to 10 and from 10 to 20 only touch: the nearest
        // end is 5 from the middle, which is no less than the reach.
        const double reach = std::max(middle.distanceTo(start), middle.distanceTo(end));
        return std::min(middle.distanceTo(other.start), middle.distanceTo(other.end)) <
               reach - kLeastOverlap;
    }
};

}  // namespace

std::optional<Refusal> checkOverlap(const AcDbObjectIdArray& connections) {
    std::vector<Rod> rods;
    for (const AcDbObjectId id : connections) {
        const ZIRNPathwayObject* neighbour = readLive<ZIRNPathwayObject>(id);
        if (!neighbour) {
            return Refusal{id, TextId::kCannotOpen};
        }
        rods.emplace_back(*neighbour);
    }
    for (auto first = rods.begin(); first != rods.end(); ++first) {
        for (auto second = first + 1; second != rods.end(); ++second) {
            // Asked both ways, as a rod from 40 to 50 holds no end of one from 0 to 100, but the
            // long one holds both of its ends.
            if (first->isInLineWith(*second) &&
                (first->holdsEndOf(*second) || second->holdsEndOf(*first))) {
                return Refusal{first->part->objectId(), TextId::kObjectsInsideEachOther};
            }
        }
    }
    return std::nullopt;
}
