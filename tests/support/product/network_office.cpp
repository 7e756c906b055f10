/*
 * Lays out one floor by chaining the builder's calls at fixed coordinates: supply air, then
 * extract air, then heating. Tees and inserted parts split the run they are put on, so each step
 * carries on with the piece behind the last split. Coordinates of neighbouring parts must agree,
 * since a run, its joint and its end part are each given the same point anew.
 */
#include "tests/support/product/network_office.h"

#include "pathway/flow_node/flow_node.h"

namespace network {
namespace {

constexpr double kDuctLevel = 2700;

AcGePoint3d overhead(double x, double y) {
    return {x, y, kDuctLevel};
}

/// Answers the piece of the main that lies behind the tee.
AcDbObjectId addTerminal(Office::Supply& supply, AcDbObjectId main, double x, int size) {
    // The main lies at y 3900, so each branch is 1600 long.
    const AcGePoint3d end = overhead(x, 2300);
    supply.tees.push_back(tee(main, overhead(x, 3900), end, spiro(size)));
    // On the branch of 160 the terminal of 125 differs in size, while on the branches of 125 it
    // matches.
    supply.terminals.push_back(terminalOn(supply.tees.back().branch, end, 125));
    return supply.tees.back().after;
}

Office::Supply supplyAir() {
    const RunKind wide = spiro(400).insulated();
    const RunKind narrow = spiro(250).insulated();
    const Route main =
        route({overhead(1000, 6700), overhead(1000, 3900), overhead(4500, 3900)}, wide);

    Office::Supply supply;
    supply.main = main.runs[0];
    supply.bend = main.joints[0];
    supply.box = box(overhead(1000, 7100), 1000, 800, 800, wide);
    linkToBox(supply.box, supply.main);
    redimension(supply.box);
    supply.accessory = accessory(supply.main, overhead(1000, 5400));

    // The piece behind this tee, not runs[1], reaches x 4500, where the reduction joins it to the
    // narrow main.
    const AcDbObjectId lastWide = addTerminal(supply, main.runs[1], 2600, 160);
    supply.narrowMain = run(overhead(4500, 3900), overhead(9600, 3900), narrow);
    supply.reduction = joint(overhead(4500, 3900), {lastWide, supply.narrowMain});
    supply.damper = damper(overhead(5400, 3900), narrow);
    AcDbObjectId rest = insert(supply.damper, supply.narrowMain).after;
    // The tees go in by rising x, because each one splits the piece that the damper or the tee
    // before it left over.
    for (const double x : {6600, 8800}) {
        rest = addTerminal(supply, rest, x, 125);
    }
    supply.plug = cap(rest, overhead(9600, 3900));
    return supply;
}

Office::Extract extractAir() {
    const RunKind kind = rectangular(600, 300).inSystem(kExtractSystem);
    const AcGePoint3d start = overhead(2600, 7100);
    const AcGePoint3d end = overhead(9600, 5400);
    const AcGePoint3d branchEnd = overhead(6000, 7100);
    const Route main = route({start, overhead(2600, 5400), end}, kind);

    Office::Extract extract;
    extract.main = main.runs[0];
    extract.bend = main.joints[0];
    extract.node = flowNode(start, AcGeVector3d::kYAxis, kind);
    // The node and the main are entered in each other's lists by hand. Each open ends with its
    // statement, so both are closed when redimension() runs.
    openForWrite<ZIRNPathwayObject>(extract.node)->addConnection(extract.main);
    openForWrite<ZIRNPathwayObject>(extract.main)->addConnection(extract.node);
    redimension(extract.node);

    extract.tee = tee(main.runs[1], overhead(6000, 5400), branchEnd,
                      rectangular(300, 200).inSystem(kExtractSystem));
    cap(extract.tee.branch, branchEnd, PartType::kOpenEnd);
    cap(extract.tee.after, end);
    // The port is 300 from the axis at y 5400, half the duct's 600, and so on its side.
    extract.grille = grille(extract.tee.after, overhead(8200, 5100));
    return extract;
}

Office::Heating heating() {
    Office::Heating heating;
    heating.radiator = radiator({2600, 600, 500});
    const Route flow = route(
        {{2900, 600, 700}, {4400, 600, 700}, {4400, 600, 100}, {9600, 600, 100}}, steelPipe(15));
    // The step to y 950 keeps the return, at height 300, clear of the flow pipe that drops from
    // 700 to 100 at y 600.
    const Route back =
        route({{2900, 600, 300}, {3200, 600, 300}, {3200, 950, 300}, {9600, 950, 300}},
              steelPipe(15).ofType(SystemType::kHeatingReturn));
    heating.flowPipe = flow.runs.back();
    heating.returnPipe = back.runs.back();
    linkToDevice(heating.radiator, flow.runs[0]);
    linkToDevice(heating.radiator, back.runs[0]);
    redimension(heating.radiator);
    heating.valve = valve({3800, 600, 700});
    // The valve splits the first flow run only after the radiator has been linked to it.
    insert(heating.valve, flow.runs[0]);
    return heating;
}

}  // namespace

Office office() {
    return {supplyAir(), extractAir(), heating()};
}

AcDbObjectId flowNode(const AcGePoint3d& at, const AcGeVector3d& direction, const RunKind& kind) {
    auto node = std::make_unique<ZIRNPathwayFlowNode>();
    node->setPartType(PartType::kFlowNode);
    node->setPosition(at);
    // The part's own direction is fixed to Z; the caller's direction goes to the node direction
    // alone.
    node->setDirection(AcGeVector3d::kZAxis);
    node->setNodeDirection(direction);
    putInSystem(*node, kind);
    return add(std::move(node));
}

}  // namespace network
