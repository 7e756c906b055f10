/*
 * Puts boxes and catalogue components into the drawing, and joins them to runs made by the network
 * builder. A lone part is posed, given its system and sizes, and appended with add; insert then
 * cuts a component into a run, which leaves a run on either side of it. Both sides of a link have
 * to be entered, or the checks of the network report the part as unknown to its neighbour.
 */
#include "tests/support/product/network_boxes.h"

#include <stdexcept>

#include "drawing/text/text_conversion.h"
#include "platform/libraries/ser/zirn_ser.h"

namespace network {
namespace {

/// A product of the minimal set.
struct Product {
    char type;
    ustr userCode;
    std::string family;
    int size;
};

AcDbObjectId component(const Product& product, const AcGePoint3d& at, const RunKind& kind) {
    const int index = duc_productIndex(product.type);
    // Family and size make the key: a valve for steelPipe(15) is sought as RVK-15, a damper for
    // spiro(200) as DMP-R-200.
    const std::string key = product.family + "-" + std::to_string(product.size);
    const auto row = ser_findProduct(index, ser_productTableName(index), product.userCode, key);
    if (!row) {
        throw std::runtime_error("the catalogue has no " + key);
    }
    auto part = std::make_unique<ZIRNPathwayComponent>();
    part->setPartType(product.type);
    part->setPosition(at);
    part->setXDirection(AcGeVector3d::kXAxis);
    part->setDirection(AcGeVector3d::kZAxis);
    putInSystem(*part, kind);
    part->setSerieId(product.userCode);
    part->setProductKey(key);
    part->setShownProductCode(narrowToUstr(key));
    // Size and shape are those of the catalogue row; kind gives only the number in the key, and
    // the system. Of the shape, just the first shapeCount entries are handed over.
    part->setDuctSize(row->size);
    part->setShape(row->shape.first(row->shapeCount));
    return add(std::move(part));
}

}  // namespace

AcDbObjectId box(const AcGePoint3d& centre, double length, double width, double height,
                 const RunKind& kind) {
    auto part = std::make_unique<ZIRNPathwayBox>();
    part->setPosition(centre);
    part->setXDirection(AcGeVector3d::kXAxis);
    part->setDirection(AcGeVector3d::kZAxis);
    part->setLength(length);
    part->setWidth(width);
    part->setHeight(height);
    putInSystem(*part, kind);
    return add(std::move(part));
}

void linkToBox(AcDbObjectId box, AcDbObjectId run) {
    const auto part = openForWrite<ZIRNPathwayBox>(box);
    const auto segment = openForWrite<ZIRNPathwaySegment>(run);
    // The box is asked first, with the reverse of the run's port direction. When it refuses, the
    // throw comes before the run has been given the box as a neighbour.
    if (!part->connectInDirection(run, -segment->getPortNearestTo(part->position()).direction)) {
        throw std::runtime_error("the box takes no such neighbour");
    }
    segment->addConnection(box);
}

AcDbObjectId valve(const AcGePoint3d& at, const RunKind& kind) {
    return component({PartType::kRadiatorValve, u"RV1", "RVK", kind.size.first}, at, kind);
}

AcDbObjectId damper(const AcGePoint3d& at, const RunKind& kind) {
    return component({PartType::kFlowDamper, u"DA1", "DMP-R", kind.size.first}, at, kind);
}

Line insert(AcDbObjectId component, AcDbObjectId run) {
    Line made{.component = component, .before = run};
    const auto part = openForWrite<ZIRNPathwayComponent>(component);
    const auto before = openForWrite<ZIRNPathwaySegment>(run);
    const AcGeVector3d along = before->getXDirection();
    part->setDirection(before->direction());
    part->connectInDirection(run, along);
    // The run is cut at the component's two ports, so they are read after the component has been
    // turned. A valve 80 long in the middle of a run from 0 to 1000 cuts at 460 and 540.
    if (!before->splitAt(part->getPort(0).point, part->getPort(1).point, made.after)) {
        throw std::runtime_error("the run has no room for the component there");
    }
    // The second run exists only since the split, so its link could not be made with the first.
    part->connectInDirection(made.after, along);
    before->addConnection(component);
    openForWrite<ZIRNPathwayObject>(made.after)->addConnection(component);
    return made;
}

Line runWithValve(const AcGePoint3d& from, const AcGePoint3d& to, const RunKind& kind) {
    const AcDbObjectId pipe = run(from, to, kind);
    return insert(valve(midpoint(from, to), kind), pipe);
}

Line runWithDamper(const AcGePoint3d& from, const AcGePoint3d& to, const RunKind& kind) {
    const AcDbObjectId duct = run(from, to, kind);
    return insert(damper(midpoint(from, to), kind), duct);
}

}  // namespace network
