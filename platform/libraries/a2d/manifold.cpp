/*
 * Translates a manifold between its flat list of shape values and a struct, and derives its ports
 * and its solid from that struct. The pipe starts at the origin and runs along the X axis. The
 * solid is built from the generated ports, main port first, so necks and ports agree. Positions
 * are checked when they are used, not when they are read.
 */
#include "platform/libraries/a2d/manifold.h"

#include "platform/host/geometry/angle.h"
#include "platform/libraries/a2d/internal/sketch.h"
#include "platform/libraries/a2d/shape_registry.h"

namespace {

// The outlet positions follow the eight head values; fromShape and toShape rely on the same order.
constexpr size_t kOutletCountIndex = 3;
constexpr size_t kHeadValues = 8;

// The order counts: the two ends lead so that outlets can skip them, the first entry allowed is
// the fallback, and nextPipePos steps through the rest.
constexpr int16_t kPipePositions[] = {Manifold::kAtStart, Manifold::kAtEnd, 0, 90, 180, 270};

/// From the wall to a port at the side.
constexpr double kNeckLength = 25;
/// Until a pipe is connected and gives the port its own size.
constexpr int kOutletDiameter = 15;

std::span<const int16_t> positionsOf(bool isMainPipe) {
    return std::span(kPipePositions).subspan(isMainPipe ? 0 : 2);
}

PortRecord portAt(const AcGeVector3d& offset, const AcGeVector3d& direction,
                  const AcGeVector3d& normal, int diameter) {
    // At least 1, so that a zero or negative diameter does not wrap around in the unsigned size.
    const auto size = static_cast<uint16_t>(std::max(diameter, 1));
    PortRecord port;
    port.offset = offset;
    port.direction = direction;
    port.normal = normal;
    port.size = {SizeShape::kRound, size, size};
    return port;
}

PortRecord sidePort(const Manifold& manifold, double distance, int degrees, int diameter) {
    AcGeVector3d outwards = AcGeVector3d::kYAxis;
    outwards.rotateBy(AcGe::toRadians(degrees), AcGeVector3d::kXAxis);
    // At a diameter of 100 the port lies 50 + 25 = 75 from the axis.
    return portAt(AcGeVector3d(distance, 0, 0) + outwards * (manifold.diameter / 2.0 + kNeckLength),
                  outwards, AcGeVector3d::kXAxis, diameter);
}

PortRecord mainPort(const Manifold& manifold) {
    constexpr AcGeVector3d kAlong = AcGeVector3d::kXAxis;
    switch (Manifold::validPipePos(manifold.mainPipePos, true)) {
        case Manifold::kAtStart:
            return portAt({}, -kAlong, AcGeVector3d::kZAxis, manifold.diameter);
        case Manifold::kAtEnd:
            return portAt(kAlong * manifold.length, kAlong, AcGeVector3d::kZAxis,
                          manifold.diameter);
        default:
            // An unknown position has become kAtStart above, so the raw value is a valid angle
            // here.
            return sidePort(manifold, manifold.mainPipeDistance, manifold.mainPipePos,
                            manifold.diameter);
    }
}

}  // namespace

std::optional<Manifold> Manifold::fromShape(std::span<const int16_t> shape) {
    // The size is tested first, since the count is read from the values. A count of 2 needs
    // exactly 10 values.
    if (shape.size() <= kHeadValues || shape.size() > kHeadValues + kMaxOutlets ||
        shape[kOutletCountIndex] != std::ssize(shape.subspan(kHeadValues))) {
        return std::nullopt;
    }
    return Manifold{.length = shape[1],
                    .diameter = shape[2],
                    .endDistance = shape[4],
                    .pipeDistance = shape[5],
                    .mainPipePos = shape[6],
                    .mainPipeDistance = shape[7],
                    .outletPos = {shape.begin() + kHeadValues, shape.end()}};
}

std::vector<int16_t> Manifold::toShape() const {
    std::vector<int16_t> shape{
        ShapeCode::kManifold, length,       diameter,    static_cast<int16_t>(outletPos.size()),
        endDistance,          pipeDistance, mainPipePos, mainPipeDistance};
    for (const int16_t position : outletPos) {
        shape.push_back(position);
    }
    return shape;
}

int16_t Manifold::validPipePos(int position, bool isMainPipe) {
    const std::span<const int16_t> positions = positionsOf(isMainPipe);
    const auto found = std::ranges::find(positions, position);
    // An unknown position becomes kAtStart for the main pipe and 0 for an outlet.
    return found != positions.end() ? *found : positions.front();
}

int16_t Manifold::nextPipePos(int position, bool isMainPipe) {
    const std::span<const int16_t> positions = positionsOf(isMainPipe);
    const auto found = std::ranges::find(positions, position);
    // The difference is 0 for an unknown position and 1 for the last, so both start over: an
    // outlet goes from 90 to 180, but from 270 to 0.
    return positions.end() - found > 1 ? found[1] : positions.front();
}

void Manifold::swapSides() {
    const auto swapped = [](int16_t position) -> int16_t {
        return position == 0 ? 180 : position == 180 ? 0 : position;
    };
    mainPipePos = swapped(validPipePos(mainPipePos, true));
    for (int16_t& position : outletPos) {
        position = swapped(validPipePos(position, false));
    }
}

std::vector<PortRecord> Manifold::generatePortData() const {
    std::vector<PortRecord> ports{mainPort(*this)};
    double distance = endDistance;
    for (const int16_t position : outletPos) {
        // An outlet is never wider than the pipe: a diameter of 10 gives 10, not 15.
        ports.push_back(sidePort(*this, distance, validPipePos(position, false),
                                 std::min<int>(kOutletDiameter, diameter)));
        distance += pipeDistance;
    }
    return ports;
}

void Manifold::generateModel(gm_model& model) const {
    gm_addCylinder(model, LineKind::kOutline, {length / 2.0, 0, 0}, AcGeVector3d::kXAxis, diameter,
                   length);
    for (const PortRecord& port : generatePortData()) {
        const AcGePoint3d end = AcGePoint3d::kOrigin + port.offset;
        // The neck starts on the axis, inside the pipe. A main port at either end is its own root
        // and gets no neck.
        const AcGePoint3d root{end.x, 0, 0};
        if (root.distanceTo(end) > kNoLength) {
            gm_addCylinder(model, LineKind::kOutline, midpoint(root, end), port.direction,
                           port.size.second, root.distanceTo(end));
        }
    }
}
