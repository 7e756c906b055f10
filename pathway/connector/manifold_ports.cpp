/*
 * Turns the ports that a manifold generates in its own axes into the axes of the part that carries
 * it, and rewrites a part's shape with the manifold's sides swapped.
 */
#include "pathway/connector/manifold_ports.h"

#include <array>

#include "parts/part.h"
#include "platform/libraries/a2d/manifold.h"
#include "platform/libraries/qgeom/directions.h"

PortArray portsOfManifold(const Manifold& manifold, const ZIRNPart& part) {
    // The frame stands at the origin, so it turns the offsets without moving them by the part's
    // position.
    const AcGeMatrix3d turn =
        gm_frame(AcGePoint3d::kOrigin, part.getXDirection(), part.direction());
    PortArray ports;
    for (PortRecord port : manifold.generatePortData()) {
        port.offset = turn * port.offset.get();
        port.direction = turn * port.direction.get();
        port.normal = turn * port.normal.get();
        ports.append(port);
    }
    return ports;
}

void mirrorManifoldShape(ZIRNPart& part) {
    std::array<std::int16_t, kMaxShapeValues> values{};
    const auto shape = std::span(values).first(part.getShape(values));
    // A shape that is no manifold is left as it is.
    if (std::optional<Manifold> manifold = Manifold::fromShape(shape)) {
        manifold->swapSides();
        part.setShape(manifold->toShape());
    }
}
