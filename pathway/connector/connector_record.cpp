// A connector in the part record, and what it takes back from one.

#include <algorithm>

#include "pathway/base/serie_parts.h"
#include "pathway/connector/connector.h"
#include "platform/host/geometry/angle.h"
#include "platform/libraries/util/classify.h"
#include "platform/records/part_record.h"

namespace {

/// A connector's record carries no more, whatever room it has.
constexpr int kRecordReductions = 2;

bool isRecordCount(int count) {
    return count >= 0 && count <= kMaxRecordPorts;
}

}  // namespace

// In a geometry record a collar with more than two connections can carry kOtherCollarForm on top
// of its subtype. applyPartRecord compares with this same sum, so an unchanged record does not
// write the addition into subtype_.
std::int16_t ZIRNPathwayConnector::subtypeInRecord(int mode) const {
    const bool isCollar =
        Classify::fittingIsCollar(subtype_) || Classify::fittingIsOldStyleCollar(subtype_);
    const bool hasOtherForm =
        mode == RecordMode::kGeometry && isCollar && connectionCount() > 2 && fourthByte() != 0;
    return static_cast<std::int16_t>(subtype_ + (hasOtherForm ? kOtherCollarForm : 0));
}

int ZIRNPathwayConnector::fillPartRecord(dwptype& record, int mode) const {
    const int status = ZIRNPathwayObject::fillPartRecord(record, mode);
    record.filledByConnector = 1;
    record.subtype = subtypeInRecord(mode);
    record.subtypeSet = 1;
    record.sizeRecord = getSizeRecord();
    record.sizeRecordSet = 1;
    record.reductionLength = reductionLength_;
    record.reductionLengthSet = 1;
    if (record.typeCode != PartType::kBend) {
        fillRecordXDirection(record, xDirection_);
    }
    fillRecordSize(record, size_, mode);

    // A report gets the sizes as they are kept, any other mode the sizes as drawn for the base
    // system type.
    const auto recorded = [&](SizeTriple size) {
        return mode == RecordMode::kReport ? size : drawnSize(size, baseSystemType());
    };
    record.connectionCount = static_cast<std::int16_t>(connectionCount());
    const auto [ports, reductions] = presentPorts();
    record.portCount =
        static_cast<std::int16_t>(std::min<std::size_t>(ports.size(), kMaxRecordPorts));
    for (int port = 0; port < record.portCount; ++port) {
        record.ports[port] = ports[port].toEntry();
        record.ports[port].size = recorded(ports[port].size);
    }
    // What lies beyond the record's room is left out; reductionsOfRecord keeps it when the record
    // comes back.
    record.reductionCount =
        static_cast<std::int16_t>(std::min<std::size_t>(reductions.size(), kRecordReductions));
    for (int index = 0; index < record.reductionCount; ++index) {
        record.reductions[index] = reductions[index];
        record.reductions[index].reducedSize = recorded(reductions[index].reducedSize);
    }

    if (hasTwoLegs()) {
        // The directions point away from the fitting, so the turn is what they lack of a straight
        // line: legs 180 degrees apart give 0, legs 135 apart give 45.
        const double between = ports_[0].direction.angleTo(ports_[1].direction);
        record.bendAngle = static_cast<float>(AcGe::toDegrees(AcGe::kPi - between));
        record.bendAngleSet = 1;
    }
    record.value5016 = static_cast<float>(variables().get(Var::kValue5016));
    record.value5017 = static_cast<float>(variables().get(Var::kValue5017));
    record.bendRd = variables().get(Var::kBendRd, kBendRdWhenAbsent);
    record.continuous = getPortCount() == 2 && isDrawnContinuous();
    record.typeLocked = isTypeLocked();
    return status;
}

int ZIRNPathwayConnector::applyPartRecord(const dwptype& record, int mode) {
    const int status = ZIRNPathwayObject::applyPartRecord(record, mode);
    if (mode == RecordMode::kGeometry || mode == RecordMode::kProperties) {
        if (record.subtype != subtypeInRecord(mode)) {
            setSubtype(record.subtype);
        }
        setReductionLength(record.reductionLength);
        // With an external function the record changes only the reductions here, not the ports; a
        // locked type without one keeps both.
        if (record.externalFunction != 0) {
            applyReductionsOfPredefinedPorts(record);
        } else if (!isTypeLocked()) {
            applyRecordPorts(record);
        }
    }
    // Outside the mode check: a continuous record hands back its bendRd in any mode.
    if (record.continuous != 0) {
        setBendRdCoefficient(record.bendRd);
    }
    return status;
}

void ZIRNPathwayConnector::applyRecordPorts(const dwptype& record) {
    // A count out of range leaves ports, size and reductions untouched.
    if (!isRecordCount(record.connectionCount)) {
        return;
    }
    ports_.resize(record.connectionCount);
    for (int index = 0; index < record.connectionCount; ++index) {
        PortEntry entry = record.ports[index];
        // sizeFromRecord also gets the port's present size, since the record may hold the drawn
        // one.
        entry.size = sizeFromRecord(entry.size, ports_[index].size, baseSystemType());
        ports_[index].takeGeometry(entry);
    }
    size_ = sizeFromRecord(record.size, size_, baseSystemType());
    // Has to follow the resize, as reductionsOfRecord drops reductions by the new port count.
    writablePortReductions() = reductionsOfRecord(record);
}

void ZIRNPathwayConnector::applyReductionsOfPredefinedPorts(const dwptype& record) {
    writablePortReductions() = reductionsOfRecord(record);
    // Leaves one reduction a port, in the order of the ports.
    PortArray ports;
    getConnectionInfos(ports);
    rebuildConnections(ports);
}

// Lays the record's reductions over the connector's own, then drops those whose port does not
// exist. With a count out of range the own ones stay, less such strays.
std::vector<PortReduction> ZIRNPathwayConnector::reductionsOfRecord(const dwptype& record) const {
    std::vector<PortReduction> reductions = getPortReductions();
    if (isRecordCount(record.reductionCount)) {
        // A record that is full says nothing of those that it had no room for.
        if (record.reductionCount != kRecordReductions || reductions.size() < kRecordReductions) {
            // Own 3 and record 2: no resize, so the third stays. Own 3 and record 1: cut to 1. Own
            // 1 and record 2: grown to 2.
            reductions.resize(record.reductionCount);
        }
        for (int index = 0; index < record.reductionCount; ++index) {
            // Kept aside, as the next line overwrites it and sizeFromRecord still needs it.
            const SizeTriple own = reductions[index].reducedSize;
            reductions[index] = record.reductions[index];
            reductions[index].reducedSize =
                sizeFromRecord(reductions[index].reducedSize, own, baseSystemType());
        }
    }
    std::erase_if(reductions, [this](const PortReduction& reduction) {
        return reduction.portIndex < 0 || reduction.portIndex >= getPortCount();
    });
    return reductions;
}
