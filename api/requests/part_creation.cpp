// ITAVCreatePart: makes one part of the class that its type letter names, gives it system, product
// and attributes, and places it.

#include <algorithm>
#include <array>
#include <memory>

#include "api/attributes/attribute_context.h"
#include "api/call_frame.h"
#include "api/exports.h"
#include "api/last_error.h"
#include "api/requests/duct_insertion.h"
#include "api/requests/requested_product.h"
#include "api/requests/requested_system.h"
#include "api/requests/run_geometry.h"
#include "api/requests/segment_placement.h"
#include "api/value_text.h"
#include "api/xml_request.h"
#include "drawing/appending.h"
#include "drawing/text/text_conversion.h"
#include "editing/dialogs/manifold_description.h"
#include "editing/repair/relink.h"
#include "parts/part_classify.h"
#include "pathway/component/component.h"
#include "pathway/connector/connector.h"
#include "pathway/connector/manifold_ports.h"
#include "pathway/device/device.h"
#include "pathway/last_object.h"
#include "pathway/segment/segment.h"
#include "platform/host/database/open_object.h"
#include "platform/libraries/duc/zirn_duc.h"
#include "platform/libraries/qgeom/directions.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/windows/text.h"
#include "project/vyl_glob.h"
#include "store/transaction.h"

namespace {

// The shapes that parts have until they get their product's.
constexpr std::array<std::int16_t, 8> kAirDeviceShape{102, 300, 100, 500, 400, 200, 100, 150};
constexpr std::array<std::int16_t, 3> kSilencerShape{130, 50, 200};
constexpr std::array<std::int16_t, 1> kValveShape{0};

/// The elements that are read by name, and so are no attributes.
constexpr std::u16string_view kOwnElements[] = {u"/Part/System/ID",
                                                u"/Part/System/Type/ID",
                                                u"/Part/Connection/ConnectedTo",
                                                u"/Part/Connection/Position/WCS",
                                                u"/Part/Shape/ID",
                                                u"/Part/Width",
                                                u"/Part/Height",
                                                u"/Part/Diameter",
                                                u"/Part/Bend/RDCoefficient"};

template <class Class>
std::unique_ptr<ZIRNPathwayObject> newPartWithShape(std::span<const std::int16_t> shape) {
    auto part = std::make_unique<Class>();
    part->setShape(shape);
    return part;
}

/// Null for a class that no request can make.
std::unique_ptr<ZIRNPathwayObject> newPart(int classId) {
    switch (classId) {
        case PartType::kSegment:
            return std::make_unique<ZIRNPathwaySegment>();
        case PartType::kJoint:
        case PartType::kManifold: {
            auto connector = std::make_unique<ZIRNPathwayConnector>(
                AcGePoint3d::kOrigin, AcGeVector3d::kZAxis, static_cast<char>(classId));
            if (classId == PartType::kManifold) {
                connector->setTypeLocked(true);
            }
            return connector;
        }
        case PartType::kSupplyAirDevice:
        case PartType::kExtractAirDevice:
        case PartType::kOutdoorAirDevice:
        case PartType::kExhaustAirDevice:
            return newPartWithShape<ZIRNPathwayDevice>(kAirDeviceShape);
        case PartType::kCustom: {
            auto device = std::make_unique<ZIRNPathwayDevice>();
            device->setLayer("0");
            return device;
        }
        case PartType::kSilencer:
            return newPartWithShape<ZIRNPathwayComponent>(kSilencerShape);
        case PartType::kStopValve:
        case PartType::kZoneValve:
            return newPartWithShape<ZIRNPathwayComponent>(kValveShape);
        default:
            return nullptr;
    }
}

void putInDefaultSystem(ZIRNPathwayObject& part) {
    const char type = part.partType();
    const bool isValve = type == PartType::kStopValve || type == PartType::kZoneValve;
    const SystemRow* found = ser_defaultSystem(isValve ? SerieKind::kPipe : SerieKind::kDuct);
    const SystemRow system = found ? *found : SystemRow();
    const VylGlob& selection = sharedVylGlob();
    part.setSerieSelectionWithSecondary(system.id, selection.systemTypeOf(system.id),
                                        system.secondaryType, selection.serieKey());
}

void putInSystem(ZIRNPathwayObject& part, const RequestedSystem& system) {
    part.setSystemId(system.id);
    if (system.type >= 0) {
        part.setSystemType(system.type);
    }
    if (ser_findSystem(system.id)) {
        part.setSecondarySystemType(system.secondaryType);
    }
}

void applyAirDeviceDefaults(ZIRNPathwayObject& part) {
    auto* device = ZIRNPathwayDevice::cast(&part);
    if (device && PartClassify::isAirDevice(*device)) {
        device->setGrilleAngle(0);
        device->setCollarLength(0);
        device->productChanged();
    }
}

/// A request may give one axis along the other's default, as for a terminal in the ceiling. The
/// default gives way, since two axes on one line would put the ports anywhere.
void separateAxes(ZIRNPathwayObject& part) {
    const AcGeVector3d xDirection = part.getXDirection();
    if (!lieOnOneLine(part.direction(), xDirection)) {
        return;
    }
    if (xDirection == AcGeVector3d::kXAxis) {
        part.setXDirection(AcGeVector3d::kYAxis);
    } else {
        part.setDirection(gm_perpendicular(xDirection));
    }
}

bool isAttribute(const ustr& path, const ustr& value) {
    const auto is = [&](std::u16string_view other) { return qm_wcsicmp(path, other) == 0; };
    // A type id of 0 only says that the define counts.
    return std::ranges::none_of(kOwnElements, is) &&
           !(is(u"/Part/Type/ID") && api::toInteger(value) == 0);
}

/// A shape that describes no manifold gives way to the default one.
void setUpManifold(ZIRNPathwayConnector& connector) {
    std::array<std::int16_t, kMaxShapeValues> values{};
    const auto shape = std::span(values).first(connector.getShape(values));
    const Manifold manifold =
        Manifold::fromShape(shape).value_or(ManifoldDescription().toManifold());
    connector.setProductKey("MANIFOLD");
    connector.setShape(manifold.toShape());
    connector.rebuildConnections(portsOfManifold(manifold, connector));
}

/// Holds its part until that is placed: a request that ends before takes the part with it.
class PartCreationRequest {
public:
    explicit PartCreationRequest(XmlRequestReader& request) : request_(request) {}
    PartCreationRequest(const PartCreationRequest&) = delete;
    PartCreationRequest& operator=(const PartCreationRequest&) = delete;
    ~PartCreationRequest();

    /// What goes wrong in the placement is left in the last error, and the answer is still 0.
    std::int32_t run();
    AcDbObjectId partId() const { return partId_; }

private:
    // False has set the last error.
    bool readClassId();
    bool makePart();
    /// After a refusal the drawing is as it was, with its layers and styles.
    bool setUpInDrawing();
    bool appendPart();
    bool applyProductAndAttributes();
    bool applyRemainingElements();
    bool applyTraits();

    void place();
    void placeComponentOnDuct();
    void refreshTouchedParts() const;
    void findRoom() const;

    XmlRequestReader& request_;
    int classId_ = 0;
    AcDbObjectPointer<ZIRNPathwayObject> part_;
    AcDbObjectId partId_;
    AcDbObjectIdArray touched_;
};

PartCreationRequest::~PartCreationRequest() {
    if (!part_ || part_->objectId().isNull()) {
        return;
    }
    try {
        part_->erase();
    } catch (...) {
        // Memory that has run out is missing here too. The part stays, and U takes it back.
    }
}

std::int32_t PartCreationRequest::run() {
    if (!readClassId() || !makePart() || !setUpInDrawing()) {
        return lastErrorCode();
    }
    place();
    part_.close();
    refreshTouchedParts();
    findRoom();
    return ApiError::kNone;
}

bool PartCreationRequest::readClassId() {
    if (!request_.enterRoot("CreatePart")) {
        return false;
    }
    if (!request_.hasElement("/CreatePart/Part")) {
        setLastErrorText(ApiError::kBadXml, "<Part> missing");
        return false;
    }
    classId_ = api::toInteger(request_.readText("/CreatePart/Part/Type/ID"));
    if (const ustr define = request_.readText("/CreatePart/Part/Type/Define");
        classId_ == 0 && !define.empty()) {
        classId_ = dwp_class_ID_from_define(wideToAstr(define));
    }
    if (classId_ == 0) {
        setLastErrorText(ApiError::kElementMissing,
                         "/CreatePart/Part/Type/ID or /CreatePart/Part/Type/Define");
    }
    return classId_ != 0;
}

bool PartCreationRequest::makePart() {
    part_.acquire(newPart(classId_).release());
    if (!part_) {
        setLastErrorText(ApiError::kUnknownPartType, "/Part/Type/ID or /Part/Type/Name");
        return false;
    }
    part_->setPartType(static_cast<char>(classId_));
    part_->setPosition(AcGePoint3d::kOrigin);
    part_->setXDirection(AcGeVector3d::kXAxis);
    part_->setDirection(AcGeVector3d::kZAxis);
    putInDefaultSystem(*part_);
    if (const std::optional<RequestedSystem> system = readSystem(request_)) {
        putInSystem(*part_, *system);
    }
    return true;
}

bool PartCreationRequest::setUpInDrawing() {
    Transaction transaction;
    const bool isSetUp = appendPart() && applyProductAndAttributes() && applyTraits();
    if (isSetUp) {
        transaction.commit();
    }
    return isSetUp;
}

bool PartCreationRequest::appendPart() {
    if (appendToModelSpace(partId_, part_.get()) != Acad::eOk) {
        setLastError(ApiError::kCannotOpenCreatedPart);
        return false;
    }
    return true;
}

bool PartCreationRequest::applyProductAndAttributes() {
    const bool needsProduct =
        classId_ != PartType::kCustom && !PartClassify::isDuctPipeObject(*part_);
    if (needsProduct && applyProductData(request_, *part_) != ApiError::kNone) {
        return false;
    }
    applyAirDeviceDefaults(*part_);
    // Once more, for the texts that depend on system and product.
    part_->setSerieSelection(part_->systemId(), part_->systemType(), sharedVylGlob().serieKey());
    if (!applyRemainingElements()) {
        return false;
    }
    separateAxes(*part_);
    return true;
}

bool PartCreationRequest::applyRemainingElements() {
    AttributeAccessContext context;
    context.bindEntity(part_.get());
    return request_.forEachValue("/CreatePart/Part", [&](const ustr& path, const ustr& text) {
        if (!isAttribute(path, text)) {
            return true;
        }
        context.setValue(win::trimmed(text));
        if (context.setPath(path) != ApiError::kNone ||
            context.setAttribute(true) == ApiError::kUnhandledAttribute) {
            clearLastError();
        }
        return lastErrorCode() == ApiError::kNone;
    });
}

bool PartCreationRequest::applyTraits() {
    // A custom part need not have a style in the catalogue.
    if (!part_->invalidateCaches(true) && classId_ != PartType::kCustom) {
        setNotInProject(ApiError::kTraitsFailed);
        return false;
    }
    lastObject().set(partId_);
    touched_.append(partId_);
    return true;
}

void PartCreationRequest::place() {
    // An attribute may have changed the letter, so it need not be one of the part's class.
    switch (part_->partType()) {
        case PartType::kCustom:
            part_->setSerieKey({});
            break;
        case PartType::kManifold:
            if (auto* connector = ZIRNPathwayConnector::cast(part_.get())) {
                setUpManifold(*connector);
            }
            break;
        case PartType::kSegment:
            if (auto* segment = ZIRNPathwaySegment::cast(part_.get());
                segment && !placeSegment(request_, *segment, touched_)) {
                setLastError(ApiError::kPlacementFailed);
            }
            break;
        case PartType::kStopValve:
        case PartType::kZoneValve:
        case PartType::kRadiatorValve:
        case PartType::kOtherValve:
            if (ZIRNPathwayComponent::cast(part_.get())) {
                placeComponentOnDuct();
            }
            break;
        default:
            break;
    }
}

void PartCreationRequest::placeComponentOnDuct() {
    constexpr std::string_view kDuct = "/CreatePart/Part/Connection[]/ConnectedTo";
    const ustr ductHandle = request_.readText(kDuct);
    if (ductHandle.empty()) {
        setLastErrorText(ApiError::kElementMissing, kDuct);
        return;
    }
    if (const AcDbObjectPointer<ZIRNPathwaySegment> duct{api::idInModelSpace(ductHandle)}) {
        const AcGeVector3d axis = duct->getXDirection();
        const auto named = request_.readVector("/CreatePart/Part/Normal/WCS");
        if (!named || lieOnOneLine(*named, axis)) {
            part_->setDirection(duct->direction());
        }
        if (!part_->getXDirection().isParallelTo(axis)) {
            turnAlong(*part_, axis);
        }
    }
    part_.close();
    insertPartIntoDuct(ductHandle, api::handleTextOfId(partId_));
}

void PartCreationRequest::refreshTouchedParts() const {
    redimensionConnectors(touched_);
    redimensionDevices(touched_);
    redimensionComponents(touched_);
    dropPathwayCaches(touched_);
}

/// Once more: when it was appended, the part had no place as yet.
void PartCreationRequest::findRoom() const {
    if (const AcDbObjectPointer<ZIRNPart> part{partId_, AcDb::kForWrite}) {
        part->updateRoom(true, false);
    }
}

}  // namespace

std::int32_t ITAVCreatePart(const char16_t* request, char16_t** handle, std::int32_t* code) {
    return api::runCreationRequest(request, code, [handle](XmlRequestReader& reader) {
        PartCreationRequest creation(reader);
        const std::int32_t result = creation.run();
        if (result == ApiError::kNone) {
            api::handOut(api::handleTextOfId(creation.partId()), handle);
        }
        return result;
    });
}
