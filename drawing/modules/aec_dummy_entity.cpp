#include "drawing/modules/aec_dummy_entity.h"

#include <numeric>

#include "platform/host/graphics/draw.h"

bool AECDummyEntity::worldDraw(AcGiWorldDraw& draw) {
    for (const AcGePoint3dArray& face : faces_) {
        if (face.length() < 2) {
            continue;
        }
        std::vector<std::int32_t> loop(face.size() + 1, face.length());
        std::iota(loop.begin() + 1, loop.end(), 0);
        draw.geometry().shell(face, loop);
    }
    return true;
}
