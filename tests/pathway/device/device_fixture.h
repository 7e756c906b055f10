/*
 * Puts devices of a chosen type, shape and size into the drawing for the device tests and opens
 * them for reading or writing. addDevice() makes the plain device, and addStub() builds on it and
 * then gives it ports of its own. neighboursByPort() reads back which run stands at each port.
 */
#pragma once

#include "platform/libraries/a2d/shape_registry.h"
#include "tests/support/product/network_devices.h"
#include "tests/support/product/product_fixture.h"

class DeviceFixture : public ProductFixture {
protected:
    static auto read(AcDbObjectId id) { return openForRead<ZIRNPathwayDevice>(id); }
    static auto write(AcDbObjectId id) { return openForWrite<ZIRNPathwayDevice>(id); }

    /// At the origin, and no product of the catalogue.
    static AcDbObjectId addDevice(char type, std::vector<std::int32_t> shape,
                                  const network::RunKind& kind = network::steelPipe(15)) {
        auto device = std::make_unique<ZIRNPathwayDevice>();
        // Size and system both come from kind, and are set before the device enters the drawing.
        device->applyParameters({.partType = type, .shape = std::move(shape), .size = kind.size});
        network::putInSystem(*device, kind);
        return network::add(std::move(device));
    }

    /// A stub at the origin with predefined ports, each 100 away in one of those directions.
    static AcDbObjectId addStub(char type, const std::vector<AcGeVector3d>& directions) {
        const network::RunKind kind = network::spiro(125);
        const AcDbObjectId stub = addDevice(type, {}, kind);
        PortArray ports;
        for (const AcGeVector3d& direction : directions) {
            // The directions have to be unit vectors for the ports to lie 100 away: (-1, 0, 0)
            // gives (-100, 0, 0).
            ports.append(portRecordOf({AcGePoint3d::kOrigin + direction * 100, direction,
                                       AcGeVector3d::kZAxis, kind.size},
                                      AcGePoint3d::kOrigin));
        }
        write(stub)->writableVariables().set(Var::kExternalFunction, 4);
        write(stub)->rebuildConnections(ports);
        return stub;
    }

    static std::vector<AcDbObjectId> neighboursByPort(const ZIRNPathwayDevice& device) {
        PortArray ports;
        device.getConnectionInfos(ports);
        std::vector<AcDbObjectId> neighbours;
        for (const PortRecord& port : ports) {
            // A free port gives a null id, so the list keeps one entry for each port.
            neighbours.push_back(port.connectedId());
        }
        return neighbours;
    }
};
