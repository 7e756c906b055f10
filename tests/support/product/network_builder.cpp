/*
 * Makes runs, connectors and fittings in the working drawing from points and a RunKind. A run is
 * set up completely in memory and then appended by add; a fitting begins as a connector modelled
 * on an existing part, is linked to its neighbours, and is redimensioned last. Between the steps
 * parts are known by their ids, and each step opens what it needs and closes it again.
 */
#include "tests/support/product/network_builder.h"

#include <stdexcept>

#include "drawing/appending.h"
#include "platform/libraries/qgeom/directions.h"
#include "platform/libraries/ser/zirn_ser.h"

namespace network {
namespace {

std::uint16_t dimension(int millimetres) {
    return static_cast<std::uint16_t>(millimetres);
}

RunKind roundKind(std::string serie, SerieKind kind, int size) {
    const SizeTriple complete =
        ser_completeSize(kind, serie, {SizeShape::kRound, dimension(size), 0});
    // The serie is moved from only here, after the size has been looked up with it.
    return {std::move(serie), complete};
}

}  // namespace

RunKind RunKind::inSystem(int id) const {
    // Sets type and id together, while ofType leaves the id alone. For another medium of a system,
    // ofType therefore has to come after inSystem, which would overwrite the type.
    RunKind kind = ofType(ser_systemType(id));
    kind.systemId = id;
    return kind;
}

RunKind RunKind::ofType(int type) const {
    RunKind kind = *this;
    kind.systemType = type;
    return kind;
}

RunKind RunKind::insulated() const {
    RunKind kind = *this;
    kind.isInsulated = true;
    return kind;
}

RunKind spiro(int diameter) {
    return roundKind("SPIRO", SerieKind::kDuct, diameter);
}

RunKind flexible(int diameter) {
    return roundKind("FLEX", SerieKind::kDuct, diameter);
}

RunKind rectangular(int width, int height) {
    return {"RECT", {SizeShape::kRectangular, dimension(width), dimension(height)}};
}

RunKind steelPipe(int nominalSize) {
    // Without this step a pipe would keep the defaults of RunKind, which are those of supply air.
    return roundKind("STEEL", SerieKind::kPipe, nominalSize).inSystem(kHeatingSystem);
}

// Steps.

void putInSystem(ZIRNPathwayObject& part, const RunKind& kind) {
    // Whether the insulation is one for ducts or for pipes follows from the system type, not from
    // the name of the serie.
    const SerieKind serieKind = serieKindOf(kind.systemType);
    // The minimal set has one insulation for each kind of serie, in their order.
    const int insulationId = static_cast<int>(serieKind) + 1;
    part.setSerieSelectionWithSecondary(
        kind.systemId, kind.systemType, ser_secondarySystemType(kind.systemId),
        kind.isInsulated ? ser_insulationKey(serieKind, insulationId, kind.size) : SerieKey());
}

AcDbObjectId add(std::unique_ptr<ZIRNPathwayObject> part) {
    // The pointer takes the part over from the unique_ptr and closes it on return, so the next
    // step can open the id at once.
    const AcDbObjectPointer<ZIRNPathwayObject> held(part.release());
    AcDbObjectId id;
    requireOk(appendToModelSpace(id, held.get()));
    held->invalidateCaches();
    return id;
}

AcDbObjectId connector(const AcGePoint3d& at, AcDbObjectId like, char type) {
    const auto model = openForRead<ZIRNPathwayObject>(like);
    auto fitting = std::make_unique<ZIRNPathwayConnector>(at, model->direction(), type);
    fitting->copyProductFrom(*model);
    return add(std::move(fitting));
}

void link(AcDbObjectId connector, AcDbObjectId neighbour) {
    const auto fitting = openForWrite<ZIRNPathwayConnector>(connector);
    const auto other = openForWrite<ZIRNPathwayObject>(neighbour);
    const Port port = other->getPortNearestTo(fitting->position());
    if (fitting->isTypeLocked()) {
        // A connector with a locked type is handed the place, direction and size of the
        // neighbour's port; another is given only the direction. Both get it reversed, because the
        // port looks the opposite way.
        fitting->connectInDirection(neighbour, port.point, -port.direction, port.size);
    } else {
        fitting->connectAtPoint(neighbour, -port.direction);
    }
    // Neither connect call above has its result looked at, so the connector's own list tells
    // whether it took the neighbour. Only then is the other side entered.
    if (!fitting->connections().contains(neighbour)) {
        throw std::runtime_error("the connector takes no such neighbour");
    }
    other->addConnection(connector);
}

void unlink(AcDbObjectId first, AcDbObjectId second) {
    openForWrite<ZIRNPathwayObject>(first)->removeConnection(second);
    openForWrite<ZIRNPathwayObject>(second)->removeConnection(first);
}

bool redimension(AcDbObjectId part) {
    return openForWrite<ZIRNPathwayObject>(part)->redimension();
}

// Runs and fittings.

AcDbObjectId run(const AcGePoint3d& from, const AcGePoint3d& to, const RunKind& kind) {
    auto segment = std::make_unique<ZIRNPathwaySegment>(from, to, gm_perpendicular(to - from));
    putInSystem(*segment, kind);
    segment->setDuctSize(kind.size);
    segment->setProductCode(kind.serie);
    segment->redimension();
    return add(std::move(segment));
}

AcDbObjectId joint(const AcGePoint3d& at, const std::vector<AcDbObjectId>& runs) {
    // The first run lends the fitting its direction and product, so the order of the list matters.
    // An empty list throws here.
    const AcDbObjectId fitting = connector(at, runs.at(0));
    for (const AcDbObjectId id : runs) {
        link(fitting, id);
    }
    // Waits until all the runs are linked, since the fitting has to suit every one of them.
    redimension(fitting);
    openForWrite<ZIRNPart>(fitting)->invalidateCaches();
    return fitting;
}

AcDbObjectId cap(AcDbObjectId run, const AcGePoint3d& near, char type) {
    const AcDbObjectId fitting = connector(endNear(run, near), run, type);
    link(fitting, run);
    redimension(fitting);
    return fitting;
}

Route route(const std::vector<AcGePoint3d>& corners, const RunKind& kind) {
    Route made;
    // Three corners give two runs and one joint, at corners[1]. With fewer than two corners the
    // route stays empty.
    for (std::size_t index = 1; index < corners.size(); ++index) {
        made.runs.push_back(run(corners[index - 1], corners[index], kind));
    }
    for (std::size_t index = 1; index < made.runs.size(); ++index) {
        made.joints.push_back(joint(corners[index], {made.runs[index - 1], made.runs[index]}));
    }
    return made;
}

Tee tee(AcDbObjectId main, const AcGePoint3d& at, const AcGePoint3d& branchEnd,
        const RunKind& branchKind) {
    Tee made{.before = main};
    // Both cuts are at the same point, so no gap is left between the halves, unlike in insert,
    // where a component fills it.
    if (!openForWrite<ZIRNPathwaySegment>(main)->splitAt(at, at, made.after)) {
        throw std::runtime_error("the main cannot be split there");
    }
    made.branch = run(at, branchEnd, branchKind);
    made.fitting = joint(at, {made.before, made.after, made.branch});
    return made;
}

AcDbObjectId collar(AcDbObjectId main, AcDbObjectId branch) {
    // The end of the branch that is nearer to the main's position, which is its middle, becomes
    // the seat.
    const AcGePoint3d at = endNear(branch, openForRead<ZIRNPart>(main)->position());
    const AcDbObjectId fitting = connector(at, main);
    openForWrite<ZIRNPathwayConnector>(fitting)->connectAtPoint(
        main, openForRead<ZIRNPart>(main)->getXDirection());
    // The main keeps the collar among its attached connectors and not among its connections, which
    // are for the parts at its two ends. The collar itself names the main as an ordinary
    // neighbour.
    openForWrite<ZIRNPathwayObject>(main)->addAttachedConnector(fitting);
    link(fitting, branch);
    openForWrite<ZIRNPart>(fitting)->setPartType(PartType::kCollar);
    redimension(fitting);
    return fitting;
}

}  // namespace network
