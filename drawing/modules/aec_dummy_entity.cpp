#include "drawing/modules/aec_dummy_entity.h"

#include <algorithm>
#include <array>
#include <map>
#include <numeric>

#include "platform/host/geometry/polygon.h"
#include "platform/host/graphics/draw.h"

namespace {

constexpr AcGeTol kSameDirection(1e-6);

/// Finds the edges that only part two faces in one plane, as those above and below the jambs of an
/// opening do. Neighbours have their corners in common, to the last bit.
class Seams {
public:
    explicit Seams(const AecFaceList& faces) {
        for (const AcGePoint3dArray& face : faces) {
            const AcGeVector3d side = AcGe::areaVector(face).normal();
            for (int edge = 0; edge < face.length(); ++edge) {
                sides_.emplace(placeOf(face[edge], endOf(face, edge)), side);
            }
        }
    }

    std::vector<std::uint8_t> visibilityOf(const AcGePoint3dArray& face) const {
        const AcGeVector3d side = AcGe::areaVector(face).normal();
        std::vector<std::uint8_t> visibility;
        for (int edge = 0; edge < face.length(); ++edge) {
            const auto [first, last] = sides_.equal_range(placeOf(endOf(face, edge), face[edge]));
            const bool isSeam = std::any_of(first, last, [&](const auto& neighbour) {
                return neighbour.second.isEqualTo(side, kSameDirection);
            });
            visibility.push_back(isSeam ? AcGiEdgeData::kHidden : AcGiEdgeData::kVisible);
        }
        return visibility;
    }

private:
    using Place = std::array<double, 6>;

    static const AcGePoint3d& endOf(const AcGePoint3dArray& face, int edge) {
        return face[(edge + 1) % face.length()];
    }
    static Place placeOf(const AcGePoint3d& start, const AcGePoint3d& end) {
        return {start.x, start.y, start.z, end.x, end.y, end.z};
    }

    std::multimap<Place, AcGeVector3d> sides_;  ///< Where the face of each edge looks.
};

}  // namespace

bool AECDummyEntity::worldDraw(AcGiWorldDraw& draw) {
    const Seams seams(faces_);
    for (const AcGePoint3dArray& face : faces_) {
        if (face.length() < 2) {
            continue;
        }
        std::vector<std::int32_t> loop(face.size() + 1, face.length());
        std::iota(loop.begin() + 1, loop.end(), 0);
        const std::vector<std::uint8_t> visibility = seams.visibilityOf(face);
        const AcGiEdgeData edges{visibility};
        draw.geometry().shell(face, loop, &edges);
    }
    return true;
}
