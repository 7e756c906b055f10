/*
 * Places terminals, radiators, grilles and accessories in the drawing and ties them to the runs
 * they serve. Terminals and radiators take shape and size from a catalogue row, while a grille is
 * set up from literal values. A device gets its system before it is added, and from then on goes
 * by its id. Ties are two-sided: part and run each list the other.
 */
#include "tests/support/product/network_devices.h"

#include <stdexcept>

#include "drawing/appending.h"
#include "drawing/text/text_conversion.h"
#include "platform/libraries/a2d/shape_registry.h"
#include "platform/libraries/duc/zirn_duc.h"
#include "platform/libraries/qgeom/directions.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "store/data_object.h"
#include "store/data_records.h"

namespace network {
namespace {

constexpr std::uint16_t kGrilleDiameter = 100;

// Any system other than supply air gives an extract device.
char airDeviceType(int systemType) {
    return systemType == SystemType::kSupplyAir ? PartType::kSupplyAirDevice
                                                : PartType::kExtractAirDevice;
}

/// A product of the minimal set.
std::unique_ptr<ZIRNPathwayDevice> product(char type, const ustr& userCode, const std::string& key,
                                           const AcGePoint3d& at, const AcGeVector3d& xDirection) {
    const int index = duc_productIndex(type);
    const auto row = ser_findProduct(index, ser_productTableName(index), userCode, key);
    if (!row) {
        throw std::runtime_error("the catalogue has no " + key);
    }
    // Only the first shapeCount entries of the row's shape are in use, so the rest are cut off
    // here.
    const std::vector<std::int16_t> shape = row->shape.first(row->shapeCount);
    auto device = std::make_unique<ZIRNPathwayDevice>();
    device->setupFromProduct(at, xDirection, gm_perpendicular(xDirection), type,
                             {shape.begin(), shape.end()}, 0, key, row->shownCode.str(), userCode);
    device->setDuctSize(row->size);
    return device;
}

}  // namespace

AcDbObjectId terminal(const AcGePoint3d& at, const RunKind& kind, const AcGeVector3d& xDirection) {
    // The size is part of the key: 125 looks for ATD-R-125, and a size without a row throws in
    // product().
    auto device = product(airDeviceType(kind.systemType), u"AT1",
                          "ATD-R-" + std::to_string(kind.size.first), at, xDirection);
    putInSystem(*device, kind);
    return add(std::move(device));
}

AcDbObjectId terminalOn(AcDbObjectId run, const AcGePoint3d& near, int size) {
    auto duct = openForRead<ZIRNPathwaySegment>(run);
    const Port end = duct->getPortNearestTo(near);
    const RunKind kind = spiro(size > 0 ? size : end.size.first).inSystem(duct->systemId());
    // linkToDevice() opens this run for write, which the host refuses while a reader holds it.
    duct.close();

    // The position, not the port, lands on the run's end here, so the alignment follows. Both
    // precede the link, because linkToDevice() picks the run's end by the device's position.
    const AcDbObjectId device = terminal(end.point, kind, end.direction);
    openForWrite<ZIRNPathwayDevice>(device)->alignToConnection(true, nullptr);
    linkToDevice(device, run);
    redimension(device);
    return device;
}

AcDbObjectId radiator(const AcGePoint3d& centre, const RunKind& kind) {
    auto device =
        product(PartType::kRadiator, u"RA1", "RAD22-600-500", centre, AcGeVector3d::kXAxis);
    putInSystem(*device, kind);
    return add(std::move(device));
}

void giveModel(AcDbObjectId part, const std::string& code, const std::string& parameters,
               std::string_view model) {
    const auto object = openForWrite<ZIRNPathwayObject>(part);
    object->setProductCodes(code, parameters, "");
    // The key is read after the codes are set, so the record is filed under the new product's key.
    // productChanged() waits until codes and model are both in place.
    const AcDbObjectId record = createDataRecord(narrowToUstr(object->productDataKey()));
    openForWrite<DataObject2>(record)->storeForWrite().set(Var::kProductData,
                                                           ByteBlock(model.begin(), model.end()));
    object->productChanged();
}

AcDbObjectId modelledTerminal(const AcGePoint3d& at, int height) {
    const AcDbObjectId device = terminal(at);
    // The collar leaves the box at -350 and ends at -350-CL; with CL at 150 that is -500, where
    // the connection lies.
    giveModel(device, "P", "CL=150;",
              "korvex-model 1\n"
              "parameter CL 150\n"
              "box 0 0 0  700 400 " +
                  std::to_string(height) +
                  "\n"
                  "cylinder -350 0 0  -350-CL 0 0  125\n"
                  "connection 1 1  -350-CL 0 0  -1 0 0  0 0 1  125 125 0\n");
    return device;
}

void linkToDevice(AcDbObjectId device, AcDbObjectId run) {
    const auto part = openForWrite<ZIRNPathwayDevice>(device);
    const auto segment = openForWrite<ZIRNPathwaySegment>(run);
    // A refusal throws before the run's list is touched, so no run is left naming a device that
    // rejected it.
    if (!part->connectAtPoint(run, part->getXDirection(), segment->nearerEnd(part->position()))) {
        throw std::runtime_error("the device takes no such neighbour");
    }
    segment->addConnection(device);
}

AcDbObjectId grille(AcDbObjectId run, const AcGePoint3d& port) {
    const auto duct = openForWrite<ZIRNPathwaySegment>(run);
    // Points from the foot on the axis to the port: an axis at y 5400 and a port at y 5100 give
    // (0, -1, 0). The port must lie off the axis, or there is no direction to take.
    const AcGeVector3d outwards =
        (port - gm_projectOntoLine(port, duct->position(), duct->getXDirection())).normal();

    auto device = std::make_unique<ZIRNPathwayDevice>();
    device->applyParameters({.position = port,
                             .xDirection = outwards,
                             .direction = gm_perpendicular(outwards),
                             .partType = airDeviceType(duct->baseSystemType()),
                             .shape = {ShapeCode::kRoundGrille, kGrilleDiameter},
                             .size = {SizeShape::kRound, kGrilleDiameter, kGrilleDiameter}});
    putInSystem(*device, RunKind().inSystem(duct->systemId()));
    device->writableVariables().set(Var::kSegmentMounted, 1);
    device->addConnection(run);
    const AcDbObjectId id = add(std::move(device));
    // The grille joins the run's attached devices, not its connections as in linkToDevice(), and
    // has an id only after add().
    duct->addAttachedDevice(id);
    return id;
}

AcDbObjectId accessory(AcDbObjectId hostId, const AcGePoint3d& at) {
    const auto host = openForWrite<ZIRNPathwayObject>(hostId);
    const auto accessory = acdbNewObject<ZIRNAccessory>();
    accessory->setPartType(PartType::kLabel);
    accessory->setPosition(at);
    accessory->setXDirection(host->getXDirection());
    accessory->setDirection(host->direction());
    accessory->setShape(
        std::vector<std::int32_t>{ShapeCode::kRoundLabel, host->getDuctSize().first});
    accessory->setHostId(hostId);

    AcDbObjectId id;
    requireOk(appendToModelSpace(id, accessory.get()));
    accessory->invalidateCaches();
    // The id is null until the append, so the host is told last.
    host->addAttachedAccessory(id);
    return id;
}

AcGePoint3d portOf(AcDbObjectId part, int index) {
    return openForRead<ZIRNPathwayObject>(part)->getPort(index).point;
}

}  // namespace network
