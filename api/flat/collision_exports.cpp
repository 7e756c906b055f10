/*
 * Runs the collision check for sibling modules; the ANSI form only converts the layer name and
 * then takes the same path.
 */
#include "api/flat/collision_exports.h"

#include "api/flat_call.h"
#include "drawing/database_queries.h"
#include "editing/collision/collision_check.h"
#include "platform/libraries/duc/warnings.h"

bool doCollisionCheckU(const char16_t* markerLayer, std::int16_t markerColour) {
    return api::runFlat(false, [&] {
        // Old marks and warnings go first, so they cannot mix with the new ones.
        clearGarbageEntities();
        warn_reset();
        return QmCollisionCheck().run(markerLayer ? markerLayer : u"", markerColour);
    });
}

bool doCollisionCheckA(const char* markerLayer, std::int16_t markerColour) {
    return doCollisionCheckU(api::callersText(markerLayer ? markerLayer : "").c_str(),
                             markerColour);
}
