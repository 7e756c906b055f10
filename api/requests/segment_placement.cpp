#include "api/requests/segment_placement.h"

#include <algorithm>
#include <array>

#include "api/last_error.h"
#include "api/requests/requested_system.h"
#include "api/requests/run_geometry.h"
#include "api/value_text.h"
#include "api/xml_request.h"
#include "drawing/appending.h"
#include "drawing/text/text_conversion.h"
#include "editing/repair/network_check.h"
#include "editing/repair/overlap.h"
#include "editing/repair/part_editing.h"
#include "editing/repair/relink.h"
#include "parts/part_classify.h"
#include "pathway/box/box.h"
#include "pathway/connector/connector.h"
#include "pathway/device/device.h"
#include "pathway/segment/segment.h"
#include "platform/host/database/open_object.h"
#include "platform/libraries/qgeom/directions.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "project/vyl_glob.h"
#include "store/transaction.h"

namespace {

constexpr AcGeTol kOnPort(0.1);
constexpr AcGeTol kSamePoint(1e-4);

constexpr double kLargestDimension = 32000;

// Size and serie.

/// 0 for what is missing or out of range.
std::uint16_t readDimension(const XmlRequestReader& request, std::string_view path) {
    const double value = request.readDouble(path).value_or(0);
    return value >= 1 && value <= kLargestDimension ? static_cast<std::uint16_t>(value) : 0;
}

/// Without dimensions unless all that the shape needs are valid.
SizeTriple readSize(const XmlRequestReader& request) {
    switch (api::toInteger(request.readText("/CreatePart/Part/Shape/ID"))) {
        case SizeShape::kRound:
            return {SizeShape::kRound, readDimension(request, "/CreatePart/Part/Diameter")};
        case SizeShape::kRectangular: {
            const std::uint16_t width = readDimension(request, "/CreatePart/Part/Width");
            const std::uint16_t height = readDimension(request, "/CreatePart/Part/Height");
            return width > 0 && height > 0 ? SizeTriple{SizeShape::kRectangular, width, height}
                                           : SizeTriple{SizeShape::kRectangular};
        }
        default:
            return {};
    }
}

/// Empty for a request without a system, since that tells in which list the serie stands.
ustr resolveSerie(const XmlRequestReader& request, std::string_view code) {
    const std::optional<RequestedSystem> system = readSystem(request);
    return system ? ser_serieId(serieKindOf(system->type), code).value_or(u"") : ustr();
}

void takeSizeAndSerie(const XmlRequestReader& request, ZIRNPathwaySegment& segment) {
    const astr code = wideToAstr(request.readText("/CreatePart/Part/Serie/ID"));
    const SizeTriple size = readSize(request);
    segment.setDuctSize(
        size.first > 0 ? ser_completeSize(serieKindOf(segment.systemType()), code, size) : size);
    segment.setProductCode(code);
    segment.setSerieId(resolveSerie(request, code));
    segment.updateDeviceId();
}

// The two ends.

/// Where one end of the new segment goes, and what it meets there.
struct SegmentEnd {
    enum class Kind {
        kFree,       ///< Nothing: it gets an open end.
        kConnector,  ///< An ordinary connector, which gains a port.
        kBranch,     ///< A run, which is split for a tee.
        kPort,       ///< A part whose ports are fixed, and which stays as it is.
    };

    Kind kind;
    Port port;  ///< Only `Kind::kPort` has more than the point.
    AcDbObjectId target{};
};

/// The run whose open end it is; null for any other end.
const ZIRNPathwaySegment* runContinuedAt(const SegmentEnd& end) {
    const auto* connector = end.kind == SegmentEnd::Kind::kConnector
                                ? readLive<ZIRNPathwayConnector>(end.target)
                                : nullptr;
    return connector && connector->connectionCount() == 1
               ? readLive<ZIRNPathwaySegment>(connector->connections()[0])
               : nullptr;
}

/// The up side of a run, turned through the bend at `corner` that leads on to `next`.
AcGeVector3d upSideBeyond(const ZIRNPathwaySegment& run, const AcGePoint3d& corner,
                          const AcGePoint3d& next) {
    const AcGeVector3d arriving = (corner - run.position()).normal();
    const AcGeVector3d leaving = (next - corner).normal();
    const AcGeVector3d hinge = arriving.crossProduct(gm_perpendicular(arriving, leaving));
    return AcGeMatrix3d::rotation(arriving.angleTo(leaving), hinge, corner) *
           gm_perpendicular(arriving, run.direction());
}

/// A stub is asked for by nominal sizes, and cannot know the outer diameter of its pipes' serie.
void takeOuterDiameter(ZIRNPathwayConnector& stub, const ZIRNPathwaySegment& run) {
    const SizeTriple size = run.getDuctSize();
    PortArray ports;
    stub.getConnectionInfos(ports);
    for (PortRecord& port : ports) {
        if (port.connectedId() == run.objectId() && port.size.shape == SizeShape::kRound &&
            size.shape == SizeShape::kRound && port.size.first == size.first) {
            port.size = size;
        }
    }
    stub.rebuildConnections(ports);
}

/// Whether one of the neighbours of a connector that the run has joined has no room beside it.
bool liesInNeighbour(const ZIRNPathwaySegment& run, const ZIRNPathwayConnector& joined) {
    const AcDbObjectIdArray neighbours = joined.connections().ids();
    return checkOverlap(neighbours) || std::ranges::any_of(neighbours, [&](AcDbObjectId id) {
               const auto* other = readLive<ZIRNPathwaySegment>(id);
               return other && other != &run &&
                      other->nearerEnd(run.startPoint()).isEqualTo(run.startPoint(), kSamePoint) &&
                      other->nearerEnd(run.endPoint()).isEqualTo(run.endPoint(), kSamePoint);
           });
}

/// Always false: names the end at fault in the last error.
bool refuseEnd(int index) {
    setLastErrorText(ApiError::kPlacementFailed,
                     formatText("/CreatePart/Part/Connection[%d]", index));
    return false;
}

/// Works in the caller's transaction, which must be aborted after any false.
class SegmentPlacement {
public:
    SegmentPlacement(const XmlRequestReader& request, ZIRNPathwaySegment& segment)
        : request_(request), segment_(segment) {}

    /// Changes nothing.
    bool classifyEnds();
    bool connectEnds();
    /// Gives the joined connectors their new shapes. False when a collar has no place any more.
    bool refitConnectors();

    const AcDbObjectIdArray& connectors() const { return connectors_; }

private:
    std::optional<SegmentEnd> classifyEnd(int index) const;
    std::optional<SegmentEnd> endAtFreePort(const ZIRNPathwayObject& target,
                                            const AcGePoint3d& near) const;
    void layBetweenEnds();
    void alignRiser();
    bool connectEnd(const SegmentEnd& end);
    bool makeEndCap(const AcGePoint3d& point, AcDbObjectId& capId) const;
    bool branchOff(const SegmentEnd& end);
    bool joinConnector(AcDbObjectId connectorId);
    bool joinPort(const SegmentEnd& end);

    const XmlRequestReader& request_;
    ZIRNPathwaySegment& segment_;
    std::array<SegmentEnd, 2> ends_{};
    AcDbObjectIdArray connectors_;
    NetworkCheck check_;
};

bool SegmentPlacement::classifyEnds() {
    for (int index = 0; index < std::ssize(ends_); ++index) {
        const std::optional<SegmentEnd> end = classifyEnd(index);
        if (!end) {
            return refuseEnd(index);
        }
        ends_[index] = *end;
    }
    return ends_.front().port.point.distanceTo(ends_.back().port.point) >=
           ZIRNPathwaySegment::kShortestLength;
}

std::optional<SegmentEnd> SegmentPlacement::classifyEnd(int index) const {
    const auto endAt = [](SegmentEnd::Kind kind, const AcGePoint3d& point, AcDbObjectId target) {
        Port port;
        port.point = point;
        return std::optional(SegmentEnd{kind, port, target});
    };
    const ustr handle = request_.readText("/CreatePart/Part/Connection[]/ConnectedTo", index);
    const std::optional<AcGePoint3d> position =
        request_.readPoint("/CreatePart/Part/Connection[]/Position/WCS", index);
    if (handle.empty()) {
        return position ? endAt(SegmentEnd::Kind::kFree, *position, {}) : std::nullopt;
    }

    const actrWrite<ZIRNPathwayObject> target(api::idInModelSpace(handle));
    if (!target || target.id() == segment_.objectId()) {
        return std::nullopt;
    }
    if (const auto* run = ZIRNPathwaySegment::cast(target.get())) {
        if (!position || !canBeCutAt(*run, *position)) {
            return std::nullopt;
        }
        const AcGePoint3d foot =
            gm_projectOntoLine(*position, run->position(), run->getXDirection());
        return endAt(SegmentEnd::Kind::kBranch, foot, target.id());
    }
    if (PartClassify::isAirDevice(*target) || ZIRNPathwayDevice::cast(target.get())) {
        return endAtFreePort(*target, position.value_or(AcGePoint3d::kOrigin));
    }
    const auto* connector = ZIRNPathwayConnector::cast(target.get());
    if (connector && connector->isTypeLocked()) {
        return position ? endAtFreePort(*connector, *position) : std::nullopt;
    }
    if (connector && !position) {
        return endAt(SegmentEnd::Kind::kConnector, connector->position(), target.id());
    }
    return std::nullopt;
}

std::optional<SegmentEnd> SegmentPlacement::endAtFreePort(const ZIRNPathwayObject& target,
                                                          const AcGePoint3d& near) const {
    PortArray ports;
    target.getConnectionInfos(ports);
    if (ports.isEmpty() || !target.canAcceptConnection()) {
        return std::nullopt;
    }
    const int index = target.findNearestPort(near, segment_.baseSystemType());
    if (index >= ports.count() || !ports[index].connectedId().isNull()) {
        return std::nullopt;
    }
    // A device goes by system types, and may not know at which of its ports a neighbour lies.
    const auto endsOnPort = [port = target.getPort(index).point](AcDbObjectId id) {
        const auto* neighbour = readLive<ZIRNPathwayObject>(id);
        return neighbour && neighbour->getPortNearestTo(port).point.isEqualTo(port, kOnPort);
    };
    if (std::ranges::any_of(target.connections(), endsOnPort)) {
        return std::nullopt;
    }
    return SegmentEnd{SegmentEnd::Kind::kPort, target.getPort(index, true), target.objectId()};
}

bool SegmentPlacement::connectEnds() {
    layBetweenEnds();
    for (int index = 0; index < std::ssize(ends_); ++index) {
        if (!connectEnd(ends_[index])) {
            return refuseEnd(index);
        }
    }
    return true;
}

void SegmentPlacement::layBetweenEnds() {
    const AcGePoint3d start = ends_.front().port.point;
    const AcGePoint3d end = ends_.back().port.point;
    // From the middle outwards: an end that came too near to the other would push it away.
    segment_.setPosition(midpoint(start, end));
    turnAlong(segment_, (end - start).normal());
    segment_.setStartPoint(start);
    segment_.setEndPoint(end);
    alignRiser();
}

/// A riser has no top of its own. Unless the request names one, it has that of the run before it.
void SegmentPlacement::alignRiser() {
    const AcGeVector3d axis = segment_.getXDirection();
    const std::optional<AcGeVector3d> named = request_.readVector("/CreatePart/Part/Normal/WCS");
    if (!lieOnOneLine(axis, AcGeVector3d::kZAxis) || (named && !lieOnOneLine(*named, axis))) {
        return;
    }
    for (const SegmentEnd& end : ends_) {
        if (const ZIRNPathwaySegment* run = runContinuedAt(end)) {
            segment_.setDirection(upSideBeyond(*run, end.port.point, segment_.position()));
            return;
        }
    }
}

bool SegmentPlacement::connectEnd(const SegmentEnd& end) {
    switch (end.kind) {
        case SegmentEnd::Kind::kFree: {
            AcDbObjectId capId;
            return makeEndCap(end.port.point, capId) && joinConnector(capId);
        }
        case SegmentEnd::Kind::kConnector:
            return joinConnector(end.target);
        case SegmentEnd::Kind::kBranch:
            return branchOff(end);
        case SegmentEnd::Kind::kPort:
            return joinPort(end);
    }
    return false;
}

bool SegmentPlacement::makeEndCap(const AcGePoint3d& point, AcDbObjectId& capId) const {
    const auto cap =
        acdbNewObject<ZIRNPathwayConnector>(point, segment_.direction(), PartType::kOpenEnd);
    if (appendToModelSpace(capId, cap.get()) != Acad::eOk) {
        return false;
    }
    cap->copyProductFrom(segment_);
    const SizeRecord sizeRecord = sharedVylGlob().currentSelection().sizeRecord;
    cap->setSizeRecord(&sizeRecord);
    return cap->invalidateCaches();
}

bool SegmentPlacement::branchOff(const SegmentEnd& end) {
    // The other end may have branched off the same run, and shortened it.
    const actrRead<ZIRNPathwaySegment> main(end.target);
    // The tee's layers are those of its main, whichever system the planner has selected.
    VylGlob selection = sharedVylGlob();
    selection.setSystemId(main->systemId());
    selection.setFixedSystemType(static_cast<std::int16_t>(main->systemType()));
    AcDbObjectId teeId;
    if (!insertTKnot(end.target, end.port.point, teeId, selection)) {
        return false;
    }
    actrWrite<ZIRNPathwayConnector>(teeId)->copyProductFrom(segment_);
    return joinConnector(teeId);
}

bool SegmentPlacement::joinConnector(AcDbObjectId connectorId) {
    const actrWrite<ZIRNPathwayConnector> connector(connectorId);
    if (!connector || !connector->canAcceptConnection()) {
        return false;
    }
    check_.watch(*connector);
    if (!connector->connectAtPoint(segment_.objectId(), segment_.getXDirection())) {
        return false;
    }
    if (const auto coefficient = request_.readDouble("/CreatePart/Part/Bend/RDCoefficient")) {
        connector->setBendRdCoefficient(*coefficient);
    }
    connectors_.append(connectorId);
    return segment_.addConnection(connectorId) && !liesInNeighbour(segment_, *connector);
}

bool SegmentPlacement::refitConnectors() {
    return redimensionConnectors(connectors_) == 0 && !check_.settle();
}

bool SegmentPlacement::joinPort(const SegmentEnd& end) {
    const actrWrite<ZIRNPathwayObject> target(end.target);
    const AcDbObjectId id = segment_.objectId();
    const Port& port = end.port;
    if (auto* connector = ZIRNPathwayConnector::cast(target.get())) {
        connector->connectInDirection(id, port.point, port.direction, port.size);
        takeOuterDiameter(*connector, segment_);
        connectors_.append(end.target);
        if (liesInNeighbour(segment_, *connector)) {
            return false;
        }
    } else if (auto* device = ZIRNPathwayDevice::cast(target.get())) {
        // A device is told the way in, and would turn round to face any other.
        device->connectAtPoint(id, -port.direction, port.point);
    } else if (auto* box = ZIRNPathwayBox::cast(target.get())) {
        box->connectInDirection(id, port.direction);
    } else {
        target->addConnection(id);
    }
    return target->connections().contains(id) && segment_.addConnection(end.target);
}

}  // namespace

bool placeSegment(const XmlRequestReader& request, ZIRNPathwaySegment& segment,
                  AcDbObjectIdArray& touched) {
    takeSizeAndSerie(request, segment);

    Transaction transaction;
    SegmentPlacement placement(request, segment);
    if (!placement.classifyEnds() || !placement.connectEnds() || !placement.refitConnectors()) {
        return false;
    }
    transaction.commit();
    touched.append(placement.connectors());
    return true;
}
