/*
 * Asks for a level in a dialog that comes back after every pick. When the answer calls for a pick,
 * the levels of the picked object are turned into a new value, from which the next round starts.
 * An answer that is no pick ends the loop.
 */
#include "editing/pick/level_requests.h"

#include "editing/pick/surf_pos.h"
#include "platform/libraries/duc/dialogs.h"
#include "project/vyl_glob.h"

namespace {

std::optional<Levels> pickFloorLevels() {
    ZIRNSurfPos query;
    query.run();
    return query.getFloorLevels();
}

}  // namespace

bool pickDistance(const VylGlob& glob, double& value, double oneBound, double otherBound) {
    while (true) {
        const int answer = duc_requestDistance(glob.parent(), value, oneBound, otherBound);
        if (answer != ValueRequest::kPick) {
            return answer != ValueRequest::kCancelled;
        }
        if (const std::optional<Levels> picked = pickFloorLevels()) {
            value = picked->connection;
        }
    }
}

bool pickElevation(const VylGlob& glob, double& value, double oneBound, double otherBound,
                   double size, double insulation) {
    using namespace ValueRequest;
    const double height = size + 2 * insulation;
    while (true) {
        const int answer = duc_requestElevation(glob.parent(), value, oneBound, otherBound, height);
        // The alignment answers are taken as one unbroken range from `kAlignBottom` to
        // `kAlignTop`; whatever lies outside it ends the request.
        if (answer < kAlignBottom || answer > kAlignTop) {
            return answer != kCancelled;
        }
        if (const std::optional<Levels> picked = pickFloorLevels()) {
            // With size 100 and insulation 20, `height` is 140, so an object whose bottom is at
            // 2000 gives the centre 2070.
            value = answer == kAlignBottom   ? picked->bottom + height / 2
                    : answer == kAlignCentre ? picked->centre
                                             : picked->top - height / 2;
        }
    }
}
