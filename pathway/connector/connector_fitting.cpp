// Fitting a connector to its neighbours. The dialog library calculates the fitting; here are the
// question that it is asked, and what is done with its answer.

#include <algorithm>

#include "parts/part_classify.h"
#include "pathway/base/serie_parts.h"
#include "pathway/connector/connector.h"
#include "pathway/segment/segment.h"
#include "platform/host/geometry/angle.h"
#include "platform/libraries/duc/fitting_calculation.h"
#include "platform/libraries/duc/zirn_duc.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/zpk/zpk124.h"
#include "project/project.h"
#include "store/transaction.h"

namespace {

/// A smaller difference is the noise of calculating, and is not written.
constexpr double kNoise = 1e-7;
/// The same for what comes from a port's rotation, which is a float.
constexpr double kRotationNoise = 1e-6;

/// What the record takes for the length of a neighbour that is no run.
constexpr double kLengthOfFixedNeighbour = 10;
/// The product class in which labels are looked up.
constexpr int kLabelProducts = 9;
/// A run between two bends that is turned less from the line between them lies on that line.
constexpr double kAlongBends = AcGe::toRadians(1);

bool isSame(const AcGeVector3d& a, const AcGeVector3d& b, double tolerance = kNoise) {
    return (a - b).length() <= tolerance;
}

bool isSamePort(const PortPlacement& a, const PortPlacement& b) {
    return isSame(a.offset, b.offset) && isSame(a.direction, b.direction) &&
           isSame(a.normal(), b.normal(), kRotationNoise) && a.size == b.size &&
           a.insulation == b.insulation && a.connectionIndex == b.connectionIndex;
}

bool isSameReduction(const PortReduction& a, const PortReduction& b) {
    return a.portIndex == b.portIndex && a.code == b.code && isSame(a.offset, b.offset) &&
           a.reducedSize == b.reducedSize && a.value == b.value;
}

bool isRoundBend(const ZIRNPathwayConnector& fitting) {
    bool isRound = fitting.partType() == PartType::kBend;
    for (int port = 0; isRound && port < fitting.getPortCount(); ++port) {
        isRound = fitting.getPort(port, true).size.shape == SizeShape::kRound;
    }
    return isRound;
}

/// The connector at the other end of a run, unless it is type-locked.
const ZIRNPathwayConnector* fittingAtFarEnd(const ZIRNPathwaySegment& run, const RunEnds& ends,
                                            AcDbObjectId asker) {
    // One that only sits on the run may find a connector at either end.
    const bool askerIsAtAnEnd = run.connections().contains(asker);
    for (const AcDbObjectId id : run.connections()) {
        const auto* other = id == asker ? nullptr : readLive<ZIRNPathwayConnector>(id);
        if (other && !other->isTypeLocked() &&
            (askerIsAtAnEnd || run.nearerEnd(other->position()) == ends.farEnd)) {
            return other;
        }
    }
    return nullptr;
}

AcGePoint3d aimOf(const RunEnds& ends, const ZIRNPathwayConnector* far) {
    const bool hasCentreOnRun =
        far && far->partType() != PartType::kCollar && far->connectionCount() >= 2;
    return hasCentreOnRun &&
                   (far->position() - ends.nearEnd).dotProduct(ends.farEnd - ends.nearEnd) > 0
               ? far->position()
               : ends.farEnd;
}

AcGeVector3d directionBetween(const ZIRNPathwayConnector& near, const ZIRNPathwaySegment& run,
                              const ZIRNPathwayConnector* far) {
    const AcGeVector3d along = run.getReferenceDirection();
    if (!far || run.connectionCount() != 2 || !isRoundBend(near) || !isRoundBend(*far)) {
        return along;
    }
    const AcGeVector3d between = (far->position() - near.position()).normal();
    const AcGeVector3d likewise = between.dotProduct(along) < 0 ? -between : between;
    return !likewise.isZeroLength() && likewise.angleTo(along) < kAlongBends ? likewise : along;
}

}  // namespace

/// What is written as a whole, or not at all when the calculation has only added noise to it.
struct ZIRNPathwayConnector::Geometry {
    AcGePoint3d position;
    AcGeVector3d direction;
    AcGeVector3d xDirection;
    std::vector<PortPlacement> ports;
    std::vector<PortReduction> reductions;

    void takePlaceAndPorts(const FittingCalculationRecord& calculation, int connections) {
        position = calculation.position;
        direction = calculation.direction;
        ports.resize(connections);
        for (int port = 0; port < calculation.count; ++port) {
            ports[port].takeGeometry(calculation.ports[port]);
            ports[port].connectionIndex = static_cast<std::int16_t>(port);
        }
    }

    bool isSameAs(const Geometry& other) const {
        return position.distanceTo(other.position) <= kNoise &&
               isSame(direction, other.direction) && isSame(xDirection, other.xDirection) &&
               std::ranges::equal(ports, other.ports, isSamePort) &&
               std::ranges::equal(reductions, other.reductions, isSameReduction);
    }
};

struct ZIRNPathwayConnector::Neighbour {
    /// Null when it does not open.
    const ZIRNPathwayObject* object = nullptr;
    /// The same object, if it is a run that can be changed. One on a locked layer is none.
    ZIRNPathwaySegment* run = nullptr;
    /// The connector sits on the run, which stays whole.
    bool isCarrier = false;
    NeighbourRecord record;
    RunEnds ends;
};

bool ZIRNPathwayConnector::redimension(bool /*align*/) {
    Transaction transaction;
    dropCachedGeometry();
    orderTeePorts();
    fitToNeighbours();
    // Only now are the ports' directions true. The product comes from the first two neighbours, so
    // it has to be chosen again when those have changed.
    if (orderTeePorts()) {
        fitToNeighbours();
    }
    transaction.commit();
    return true;
}

void ZIRNPathwayConnector::fitToNeighbours() {
    Geometry fitted = geometry();
    alignToSingleSegment(fitted);
    takePortSizesFromNeighbours(fitted);

    std::vector<Neighbour> neighbours;
    std::vector<RunEnds> ends;
    for (int index = 0; index < std::min(connectionCount(), kMaxRecordPorts); ++index) {
        neighbours.push_back(readNeighbour(index));
        ends.push_back(neighbours.back().ends);
    }
    FittingCalculationRecord calculation;
    fillCalculation(calculation, fitted, neighbours);
    duc_calculateFitting(calculation, ends);

    fitted.reductions.assign(calculation.reductions,
                             calculation.reductions + calculation.reductionCount);
    if (!isTypeLocked()) {
        fitted.takePlaceAndPorts(calculation, connectionCount());
    }
    if (!fitted.isSameAs(geometry())) {
        setGeometry(fitted);
    }
    hasLegsOfBranch_ = false;
    if (!isTypeLocked()) {
        if (neighbours.size() == 1 && neighbours.front().object) {
            setSystemType(neighbours.front().object->systemType());
        }
        takeCalculatedProduct(calculation, neighbours);
    }
    stretchNeighbours(neighbours);
}

// The question.

void ZIRNPathwayConnector::alignToSingleSegment(Geometry& fitted) const {
    if (connectionCount() != 1 || !PartClassify::hasAutoAdjustDir(*this)) {
        return;
    }
    if (const actrRead<ZIRNPathwaySegment> run{connections()[0]}) {
        fitted.xDirection = (run->farEnd(position()) - run->nearerEnd(position())).normal();
        fitted.direction = run->direction();
    }
}

void ZIRNPathwayConnector::takePortSizesFromNeighbours(Geometry& fitted) const {
    if (!PartClassify::hasAutoAdjustPortDs(*this)) {
        return;
    }
    for (int port = partType() == PartType::kCollar ? 1 : 0; port < getPortCount(); ++port) {
        if (const actrRead<ZIRNPathwaySegment> run{neighbourAtPort(port)}) {
            fitted.ports[port].size = run->getDuctSize();
        }
    }
}

ZIRNPathwayConnector::Neighbour ZIRNPathwayConnector::readNeighbour(int connectionIndex) const {
    const AcDbObjectId id = connections()[connectionIndex];
    Neighbour neighbour;
    auto& [object, run, isCarrier, record, ends] = neighbour;
    ends.port = portOfConnection(connectionIndex);
    object = readLive<ZIRNPathwayObject>(id);
    if (!object) {
        return neighbour;
    }
    run = writeLive<ZIRNPathwaySegment>(id);
    isCarrier = object->hasAttachedConnector(objectId());
    record.kind = PartType::kSegment;
    record.insulation = object->serieKey().thickness;
    record.productCode = object->getProductCode();

    const bool portIsPlaced =
        ends.port >= 0 && ports_[ends.port].offset != ports_[ends.port].direction;
    const AcGePoint3d seat = portIsPlaced ? getPort(ends.port).point : position();
    const auto isSeated = [&](const AcGePoint3d& point) {
        return portIsPlaced && point.distanceTo(seat) <= RunEnds::kSeatTolerance;
    };

    // A run on a locked layer has its ends fixed, but still carries what sits on it.
    const auto* line = run || isCarrier ? ZIRNPathwaySegment::cast(object) : nullptr;
    if (!line) {
        const Port port = object->getPortNearestTo(position());
        record.point = port.point;
        record.direction = port.direction;
        record.second = port.normal;
        record.size = port.size;
        record.length = kLengthOfFixedNeighbour;
        ends.seated = isSeated(port.point);
        ends.nearEnd = ends.farEnd = ends.aim = port.point;
        return neighbour;
    }

    ends.isRun = true;
    ends.seated = isSeated(line->nearerEnd(seat));
    ends.nearEnd = line->nearerEnd(ends.seated ? seat : position());
    ends.farEnd = line->farEnd(ends.seated ? seat : position());
    const ZIRNPathwayConnector* far = fittingAtFarEnd(*line, ends, objectId());
    ends.aim = aimOf(ends, far);
    record.point = line->position();
    record.direction = directionBetween(*this, *line, far);
    record.second = line->direction();
    record.size = line->getDuctSize();
    record.length = line->lengthFactor();
    return neighbour;
}

void ZIRNPathwayConnector::fillCalculation(FittingCalculationRecord& calculation,
                                           const Geometry& fitted,
                                           const std::vector<Neighbour>& neighbours) const {
    calculation.typeCode = partType();
    calculation.subtype = subtype_;
    calculation.systemType = static_cast<std::int16_t>(baseSystemType());
    calculation.sizeRecord = getSizeRecord(ZIRNProject::ofDatabase());
    calculation.size = size_;
    calculation.position = position();
    calculation.direction = fitted.direction;
    calculation.reductionLength = reductionLength_;
    calculation.bendRd = variables().get(Var::kBendRd, kBendRdWhenAbsent);
    calculation.typeLocked = isTypeLocked();
    calculation.shapeCount = static_cast<std::int16_t>(calculation.shape.assign(shape()));
    calculation.reductionCount = std::min<int>(std::ssize(getPortReductions()), kMaxRecordPorts);
    std::copy_n(getPortReductions().begin(), int{calculation.reductionCount},
                calculation.reductions);

    for (const Neighbour& neighbour : neighbours) {
        // The ports as they are also serve a calculation that finds no answer.
        PortEntry& entry = calculation.ports[calculation.count];
        if (neighbour.ends.port >= 0) {
            entry = fitted.ports[neighbour.ends.port].toEntry();
        }
        entry.connectionIndex = hasLegsOfBranch_ ? PortPlacement::kFree
                                                 : static_cast<std::int16_t>(neighbour.ends.port);
        calculation.neighbours[calculation.count++] = neighbour.record;
        calculation.attached |= neighbour.isCarrier;
    }
    if (neighbours.empty()) {
        return;
    }

    // Serie and insulation are those of the larger of the first two.
    const bool secondIsLarger =
        neighbours.size() > 1 &&
        zpk_compareSizes(neighbours[0].record.size, neighbours[1].record.size) == 0;
    if (const Neighbour& source = neighbours[secondIsLarger]; source.object) {
        calculation.lockFlags = source.object->lockFlags();
        calculation.productCode = source.record.productCode.str();
        calculation.serieKey = source.object->serieKey();
        calculation.serieSet = calculation.serieKey.isInsulated();
    }
    // But between two ducts, one that is drawn unbroken gives its serie to the fitting.
    const auto unbroken = std::ranges::find_if(neighbours, [](const Neighbour& neighbour) {
        const auto* run = ZIRNPathwaySegment::cast(neighbour.object);
        return run && run->isDrawnContinuous();
    });
    if (neighbours.size() == 2 && unbroken != neighbours.end() &&
        ser_kindOfSystemType(baseSystemType()) == SerieKind::kDuct) {
        calculation.productCode = unbroken->record.productCode.str();
    }
}

// The answer.

void ZIRNPathwayConnector::takeCalculatedProduct(const FittingCalculationRecord& calculation,
                                                 const std::vector<Neighbour>& neighbours) {
    if (calculation.shapeCount > 0) {
        setShape(calculation.shape.first(calculation.shapeCount));
    }
    setPartType(calculation.typeCode);
    subtype_ = calculation.subtype;
    size_ = calculation.size;

    // A label is a product of its own, not a piece of its run's serie.
    if (partType() != PartType::kLabel) {
        setProductKey({});
        setShownProductCode({});
        const astr code = calculation.productCode.str();
        const auto run = std::ranges::find_if(neighbours, [&](const Neighbour& neighbour) {
            return ZIRNPathwaySegment::cast(neighbour.object) &&
                   neighbour.record.productCode.str() == code;
        });
        takeSerie(*this, code, run != neighbours.end() ? run->object : nullptr);
    }
    setSerieKey(calculation.serieSet > 0 ? calculation.serieKey : SerieKey());
    for (const Neighbour& neighbour : neighbours) {
        if (neighbour.object && neighbour.object->serieKey() == serieKey()) {
            takeInsulationData(*this, *neighbour.object);
        }
    }
    refreshDeviceId();
}

ZIRNPathwayConnector::Geometry ZIRNPathwayConnector::geometry() const {
    return {position(), direction(), xDirection_, ports_, getPortReductions()};
}

void ZIRNPathwayConnector::setGeometry(const Geometry& geometry) {
    setPosition(geometry.position);
    setDirection(geometry.direction);
    xDirection_ = geometry.xDirection;
    takePorts({geometry.ports, geometry.reductions});
}

void ZIRNPathwayConnector::stretchNeighbours(const std::vector<Neighbour>& neighbours) {
    for (int index = 0; index < std::ssize(neighbours); ++index) {
        const Neighbour& neighbour = neighbours[index];
        const int port = portOfConnection(index);
        const bool staysWhole =
            neighbour.isCarrier || (partType() == PartType::kCollar && port == 0);
        if (!neighbour.run || port < 0 || staysWhole) {
            continue;
        }
        // By its near end, since on a short run the end that is nearer to the port may be the
        // other.
        const AcGePoint3d target = getPort(port).point;
        if (neighbour.ends.nearEnd.distanceTo(target) > kNoise) {
            neighbour.run->moveNearerEnd(neighbour.ends.nearEnd, target);
        }
    }
}

// Labels.

void ZIRNPathwayConnector::refitOnSegment() {
    assertWriteEnabled();
    if (partType() != PartType::kLabel || connectionCount() != 1) {
        return;
    }
    Transaction transaction;
    const actrRead<ZIRNPathwaySegment> run(connections()[0]);
    if (!run) {
        return;
    }
    size_ = run->getDuctSize();
    const std::optional<ProductRecord> product =
        duc_findSeatedProduct(kLabelProducts, getProductCode(), serieId(), size_);
    if (!product) {
        transaction.commit();  // It has its run's size all the same.
        return;
    }
    setShownProductCode(product->shownCode.str());
    setProductKey(product->productKey.str());
    setShape(product->shape.first(product->shapeCount));
    size_ = product->size;
    if (!ports_.empty()) {
        ports_.front().size = size_;
    }
    redimension();
    invalidateCaches();
    transaction.commit();
}
