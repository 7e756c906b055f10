#include "editing/collision/collision_comparison.h"

#include <algorithm>
#include <memory>

#include "drawing/modules/optional_modules.h"
#include "drawing/user/progress.h"
#include "editing/collision/collision_markers.h"
#include "editing/collision/collision_rules.h"
#include "platform/host/geometry/box_tree.h"
#include "platform/libraries/qgeom/intersection.h"

namespace {

/// Neighbours, and parts with a neighbour in common, are too near to each other by nature.
bool areConnected(const CollisionRecord& first, const CollisionRecord& second) {
    if (first.category == CollisionCategory::kElectrical && second.category == first.category) {
        // The module compares them in the coordinates of their own drawings.
        return first.reference == second.reference &&
               qmeInterface().cableTraysAreConnected(first.id, second.id);
    }
    return first.connections.contains(second.id) || second.connections.contains(first.id) ||
           std::ranges::any_of(first.connections,
                               [&](AcDbObjectId id) { return second.connections.contains(id); });
}

bool areCompared(const CollisionRecord& first, const CollisionRecord& second,
                 const CollisionSettings& settings) {
    const bool areSmallPipes =
        first.category == second.category && (first.isSmallPipe || second.isSmallPipe);
    return !isPairDisabled(settings, first.category, second.category) && !areSmallPipes &&
           !areConnected(first, second);
}

/// The bodies of a record, made ready for intersection when they are first needed: a whole building
/// may be one block, which every duct comes near.
class Skins {
public:
    explicit Skins(const CollisionRecord& record) : record_(record) {}

    /// The larger of the two clearances counts, not their sum.
    bool collideWith(Skins& later, gm_model& outline) {
        return later.record_.clearance < record_.clearance
                   ? gm_intersect(later.plain(), grown(), outline) > 0
                   : gm_intersect(later.grown(), plain(), outline) > 0;
    }

    void drop() {
        plain_.reset();
        grown_.reset();
    }

private:
    static const ModelSkin& made(std::unique_ptr<ModelSkin>& skin, const gm_model& body) {
        if (!skin) {
            skin = std::make_unique<ModelSkin>(body);
        }
        return *skin;
    }

    const ModelSkin& plain() { return made(plain_, record_.plainBody); }
    const ModelSkin& grown() {
        return record_.grownBody ? made(grown_, *record_.grownBody) : plain();
    }

    const CollisionRecord& record_;
    std::unique_ptr<ModelSkin> plain_;
    std::unique_ptr<ModelSkin> grown_;
};

/// The space that each record with a body may claim, under its index.
std::vector<BoxTree::Entry> reachesOf(const std::vector<CollisionRecord>& records) {
    std::vector<BoxTree::Entry> reaches;
    for (std::uint32_t index = 0; index < records.size(); ++index) {
        const CollisionRecord& record = records[index];
        if (std::optional<AcDbExtents> box = gm_surfaceExtents(record.plainBody)) {
            if (record.grownBody) {
                box->addExt(gm_surfaceExtents(*record.grownBody).value_or(*box));
            }
            reaches.push_back({*box, index});
        }
    }
    return reaches;
}

}  // namespace

std::optional<int> reportCollisions(const std::vector<CollisionRecord>& records,
                                    const CollisionSettings& settings, ZirnProgress& progress) {
    const std::vector<BoxTree::Entry> reaches = reachesOf(records);
    const BoxTree tree(reaches, BoxTree::Axes::kXYZ);
    std::vector<Skins> skins(records.begin(), records.end());
    int steps = 0;
    int collisions = 0;
    for (const auto& [box, index] : reaches) {
        if (progress.step(steps++)) {
            return std::nullopt;
        }
        std::vector<std::uint32_t> near = tree.meeting(box);
        std::ranges::sort(near);
        for (const std::uint32_t other : near) {
            GeometryModel outline;
            if (other > index && areCompared(records[index], records[other], settings) &&
                skins[index].collideWith(skins[other], outline)) {
                ++collisions;
                reportCollision(records[index], records[other], outline);
            }
        }
        skins[index].drop();
    }
    return collisions;
}
