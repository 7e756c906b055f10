// The flow node as an object of its network: port, picture, texts and filing.

#include "pathway/flow_node/flow_node.h"

#include <iterator>

#include "drawing/text/label_text.h"
#include "drawing/text/messages.h"
#include "gs/output/model_helpers.h"
#include "parts/connection_info.h"
#include "parts/part_dwp.h"
#include "parts/part_line_styles.h"
#include "parts/part_pick.h"
#include "pathway/base/property_fields.h"
#include "pathway/base/serie_parts.h"
#include "pathway/base/unit_vector_filing.h"
#include "pathway/segment/segment.h"
#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/database/open_object.h"
#include "platform/libraries/a2d/zirn_a2d.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/util/classify.h"
#include "store/filing.h"

ACRX_DXF_DEFINE_MEMBERS(ZIRNPathwayFlowNode, ZIRNPathwayObject, "ZIRNPATHWAYFLOWNODE",
                        "\"Korvex\"");

namespace {

// dxfOutFields writes this marker and dxfInFields looks for it, so a changed text would make the
// section unreadable in existing files.
constexpr std::string_view kDxfMarker = "ZIRNPathwayFlowNode";
constexpr std::u16string_view kKindName = u"FlowNode";
// Holds a place in the drawing format between type and destination. Dropping it would shift every
// field after it.
constexpr std::int8_t kReservedByte = 0;

constexpr std::size_t kLongestSerieCode = 9;
constexpr int kSignificantDigits = 2;

// A type outside the table is shown as its number: 2 gives "Up", 9 gives "9".
astr nodeTypeName(int type) {
    constexpr const char* kNames[] = {"None", "This",  "Up",    "Down",
                                      "Left", "Right", "Front", "Back"};
    return type >= 0 && type < std::ssize(kNames) ? astr(kNames[type]) : formatText("%d", type);
}

/// The dots of "..\" and of folder names begin no extension.
std::u16string_view withoutExtension(std::u16string_view path) {
    // Finds the last dot or separator together: in "a\pump.dwg" that is the dot, and "a\pump"
    // remains; in "plan.v2\pump" it is the backslash, and the path stays whole.
    const std::size_t last = path.find_last_of(u".\\/");
    return last != path.npos && path[last] == u'.' ? path.substr(0, last) : path;
}

ustr idAndDestinationText(std::int32_t id, std::u16string_view destination) {
    // The extension goes before the cut, so the length limit is spent only on what is shown. Node
    // 12 with "a\pump.dwg" reads "12 (a\pump)", and without a destination "12 (-)".
    const std::u16string_view shown =
        cutAtCharacter(withoutExtension(destination), ZIRNPathwayFlowNode::kLongestPath);
    return formatText(u"%d (%s)", id, destination.empty() ? u"-" : shown);
}

/// What a node without a partner answers from its own flow and pressure drop.
std::optional<double> endNodeValue(PropertyCode code, double flow, double pressureDrop) {
    // The result is unformatted and unscaled; formatPropertyValue applies the format's scale and
    // rounds. A nullopt sends the code on to the node's other texts.
    switch (code) {
        case propertyCode("DP"):
            return pressureDrop;
        case propertyCode("QV"):
            return flow;
        case propertyCode("Q3"):
            return flow * kCubicMetresPerHour;
        case propertyCode("Q4"):
            return flow * kSecondsPerHour;
        default:
            return std::nullopt;
    }
}

}  // namespace

ZIRNPathwayFlowNode::ZIRNPathwayFlowNode() = default;

ZIRNPathwayFlowNode::ZIRNPathwayFlowNode(const QVar2& variables) {
    // The qualified name states what holds in a constructor anyway: an override in a derived class
    // is not run from here.
    ZIRNPathwayFlowNode::readVariables(variables);
}

std::int32_t ZIRNPathwayFlowNode::nodeId() const {
    assertReadEnabled();
    return nodeId_;
}

void ZIRNPathwayFlowNode::setNodeId(std::int32_t id) {
    assertWriteEnabled();
    nodeId_ = id;
}

int ZIRNPathwayFlowNode::flowNodeType() const {
    assertReadEnabled();
    return nodeType_;
}

void ZIRNPathwayFlowNode::setFlowNodeType(int type) {
    assertWriteEnabled();
    // Kept in one byte, as it is filed, so only values from -128 to 127 survive.
    nodeType_ = static_cast<std::int8_t>(type);
}

AcGeVector3d ZIRNPathwayFlowNode::getReferenceDirection() const {
    assertReadEnabled();
    return nodeDirection_;
}

void ZIRNPathwayFlowNode::setNodeDirection(const AcGeVector3d& direction) {
    assertWriteEnabled();
    // Only the direction counts: (0,3,0) is kept as (0,1,0). transformBy relies on this when its
    // matrix scales.
    nodeDirection_ = direction.normal();
}

void ZIRNPathwayFlowNode::setFlow(double flow) {
    assertWriteEnabled();
    flow_ = flow;
}

void ZIRNPathwayFlowNode::setUserPressureDrop(double drop) {
    assertWriteEnabled();
    nodePressureDrop_ = drop;
}

// The port.

Port ZIRNPathwayFlowNode::getPort(int /*index*/, bool /*withoutReduction*/) const {
    // The node has one port, so the index is ignored. It sits at the position and faces against
    // the node direction.
    return {position(), -nodeDirection_, direction(), size_};
}

int ZIRNPathwayFlowNode::getConnectionInfos(PortArray& ports) const {
    // Replaces whatever the caller's array held, so the result is always a single record, carrying
    // the id of the first connection.
    PortRecord port = portRecordOf(getPort(0), position());
    port.setConnectedId(connections()[0]);
    ports.clear();
    ports.append(port);
    return ports.count();
}

int ZIRNPathwayFlowNode::rebuildConnections(const PortArray& ports) {
    // Takes over nothing from the ports and only reports how many were given.
    return ports.count();
}

bool ZIRNPathwayFlowNode::canAcceptConnection() const {
    // A node takes one run: it accepts a connection only while it has none. isEditable uses this
    // to refuse occupied nodes.
    return connections().isEmpty();
}

SizeTriple ZIRNPathwayFlowNode::getDuctSize() const {
    assertReadEnabled();
    return size_;
}

void ZIRNPathwayFlowNode::setDuctSize(SizeTriple size) {
    assertWriteEnabled();
    size_ = size;
}

bool ZIRNPathwayFlowNode::redimension(bool /*align*/) {
    dropCachedGeometry();
    const AcDbObjectPointer<ZIRNPathwaySegment> run(connections()[0]);
    // The run leads and the node follows, so there must be exactly one and it must open. Otherwise
    // the node keeps its size and series data, and only its cached geometry is gone.
    if (connectionCount() != 1 || !run) {
        return false;
    }
    setDuctSize(run->getDuctSize());
    // The run's code may be longer than a node takes, so it is cut to nine characters.
    setProductCode(cutAtCharacter(run->getProductCode(), kLongestSerieCode));
    // The run's key is not taken over; an empty one replaces the node's own, which would otherwise
    // stand beside a product code it was not set with.
    setProductKey({});
    setLockFlags(run->lockFlags());
    setSerieId(run->serieId());
    setSerieKey(run->serieKey());
    takeInsulationData(*this, *run);
    return true;
}

int ZIRNPathwayFlowNode::reloadSerieData() {
    const int status = ZIRNPathwayObject::reloadSerieData();
    // Runs whatever status the base class reports, and that status is what the caller gets.
    refreshSerieId(*this);
    return status;
}

// Picking and texts.

bool ZIRNPathwayFlowNode::isEditable(AcGePoint3d& point, double tolerance,
                                     const AcGeVector3d& direction, PartPick& pick,
                                     bool takePosition, bool testDistance) const {
    if (!ZIRNPathwayObject::isEditable(point, tolerance, direction, pick, takePosition,
                                       testDistance)) {
        return false;
    }
    // Set before the hit is tested, so they may be filled in even when the answer is false.
    // Callers must go by the result.
    pick.parallel = false;
    pick.name = kKindName;
    // Measures from the node to the line through the picked point along the given direction, so
    // depth does not matter: a point 100 above the node, looking straight down, is at distance 0.
    // The distance must be less than the tolerance, not equal to it.
    const bool isHit =
        takePosition || AcGeLine3d(point, direction).distanceTo(position()) < tolerance;
    // Without the distance test a node that already has a run is refused.
    if (!isHit || (!testDistance && !canAcceptConnection())) {
        return false;
    }
    // The caller's point is changed only on success, and then snaps to the node.
    point = position();
    return true;
}

bool ZIRNPathwayFlowNode::getConnectionInfo(const AcGePoint3d& point, const AcGeVector3d& direction,
                                            ConnectionInfoEx& info) const {
    if (!ZIRNPathwayObject::getConnectionInfo(point, direction, info)) {
        return false;
    }
    info.setValue(nodeId_);
    info.setLongText(destination_.c_str());
    info.setName(kKindName);
    return true;
}

bool ZIRNPathwayFlowNode::formatPropertyValue(PropertyCode code, ustr& text,
                                              const PropertyFormat& format) const {
    // Only a node of type kNone answers from its own flow and pressure drop. For other types these
    // codes pass on to the size texts and then to the base class.
    const std::optional<double> ownValue = flowNodeType() == FlowNodeType::kNone
                                               ? endNodeValue(code, flow_, nodePressureDrop_)
                                               : std::nullopt;
    if (ownValue) {
        text = formatSignificant(*ownValue * format.scale, kSignificantDigits);
    } else if (code == propertyCode("FI")) {
        text = formatText(u"%d", nodeId_);
    } else if (code == propertyCode("FG")) {
        text = idAndDestinationText(nodeId_, destination_);
    } else if (const std::optional<ustr> size = sizeFieldText(code, *this, format)) {
        text = *size;
    } else {
        return ZIRNPathwayObject::formatPropertyValue(code, text, format);
    }
    return true;
}

// Exchange.

int ZIRNPathwayFlowNode::fillPartRecord(dwptype& record, int mode) const {
    // The base class fills the record first, and the node then overwrites what it knows better.
    // Keep that order, or the general values would win.
    const int status = ZIRNPathwayObject::fillPartRecord(record, mode);
    record.filledByFlowNode = 1;
    record.xDirection = nodeDirection_;
    // This size is adapted to the record and the mode, whereas the port below gets the node's size
    // unchanged.
    record.size = sizeForRecord(size_, record, mode);
    record.sizeSet = 1;
    // The record holds single precision, so a flow that goes out and comes back through
    // applyPartRecord may lose its last digits.
    record.nodeFlow = static_cast<float>(flow_);
    record.userPressureDrop = static_cast<float>(nodePressureDrop_);
    record.nodeType = nodeType_;
    record.nodeId = nodeId_;
    record.destination = destination_;
    record.neighbourPresentation = destinationCode_;

    record.ports[0].direction = nodeDirection_;
    record.ports[0].size = size_;
    record.portCount = 1;
    return status;
}

int ZIRNPathwayFlowNode::applyPartRecord(const dwptype& record, int mode) {
    const int status = ZIRNPathwayObject::applyPartRecord(record, mode);
    // The mode decides what is taken over: kGeometry brings size and flow values, kProperties
    // brings size, type, id and direction, and kCalculation brings the flow values alone. Other
    // modes change nothing beyond the base class.
    if (mode == RecordMode::kGeometry || mode == RecordMode::kProperties) {
        // The present size is handed in along with the record's, together with the system type.
        size_ = sizeFromRecord(record.size, size_, baseSystemType());
    }
    if (mode == RecordMode::kProperties) {
        setFlowNodeType(record.nodeType);
        nodeId_ = record.nodeId;
        nodeDirection_ = record.xDirection;
    }
    if (mode == RecordMode::kGeometry || mode == RecordMode::kCalculation) {
        flow_ = record.nodeFlow;
        nodePressureDrop_ = record.userPressureDrop;
    }
    return status;
}

bool ZIRNPathwayFlowNode::writeVariables(QVar2& store, PartStyleRecord* style) const {
    if (!ZIRNPathwayObject::writeVariables(store, style)) {
        return false;
    }
    // Set after the base class has written its variables, so that the flow node's code is the one
    // that stays.
    store.set(Var::kClassCode, PartClassCode::kFlowNode);
    store.set(Var::kRunDirection, nodeDirection_);
    store.setRecord(Var::kSizeTriple, size_);
    store.set(Var::kNodeId, nodeId_);
    // Stored unsigned: a type of -1 travels as 255, and the cast in setFlowNodeType makes it -1
    // again on reading.
    store.set(Var::kNodeType, static_cast<std::uint8_t>(nodeType_));
    store.set(Var::kNodeDestination, destination_);
    store.set(Var::kNodeFlow, flow_);
    store.set(Var::kNodePressureDrop, nodePressureDrop_);
    store.set(Var::kNodeDestinationCode, destinationCode_);
    return true;
}

bool ZIRNPathwayFlowNode::readVariables(const QVar2& store) {
    if (!ZIRNPathwayObject::readVariables(store)) {
        return false;
    }
    // Direction, size and id keep their present values when the store lacks them. The other fields
    // take whatever get returns without a fallback, so an incomplete store can replace them.
    nodeDirection_ = store.get(Var::kRunDirection, nodeDirection_);
    if (store.exists(Var::kSizeTriple)) {
        size_ = store.getRecord<SizeTriple>(Var::kSizeTriple);
    }
    nodeId_ = store.get(Var::kNodeId, nodeId_);
    setFlowNodeType(store.get(Var::kNodeType));
    destination_ = store.get(Var::kNodeDestination);
    flow_ = store.get(Var::kNodeFlow);
    nodePressureDrop_ = store.get(Var::kNodePressureDrop);
    destinationCode_ = store.get(Var::kNodeDestinationCode);
    return true;
}

// Drawing.

void ZIRNPathwayFlowNode::getDisplayTraits(za2optionstype& display, int displayKind,
                                           PartLineStyles* styles) const {
    ZIRNPathwayObject::getDisplayTraits(display, displayKind, styles);
    // The caller may pass no styles. The outline copies the system's line type, so this must
    // follow the base class, which gets the styles first.
    if (styles) {
        styles->linetypes[PartLineStyles::kOutline] = styles->linetypes[PartLineStyles::kSystem];
    }
}

void ZIRNPathwayFlowNode::buildBodyModel(gm_model& model, const ModelView& view,
                                         const za2optionstype& options) const {
    // The record is a copy, so the system type changed below affects only this drawing and not the
    // node.
    PartDwp record(*this, RecordMode::kGeometry);
    // The arrow shows the flow: outdoor air goes the way of extract air, exhaust that of supply.
    if (record.secondarySystemType == SystemType::kOutdoorAir) {
        record.systemType = SystemType::kExtractAir;
    } else if (record.secondarySystemType == SystemType::kExhaustAir) {
        record.systemType = SystemType::kSupplyAir;
    }
    za2_drawFlowNode(model, view, record, options);
}

void ZIRNPathwayFlowNode::buildViewModel(gm_model& model, const ModelView& view,
                                         const za2optionstype& options) const {
    // Uses the record as it is, without the change of system type made in buildBodyModel.
    za2_coverFlowNode(model, view, PartDwp(*this, RecordMode::kGeometry), options);
}

void ZIRNPathwayFlowNode::drawSymbol(gm_model& model, const AcGeVector3d& /*viewDirection*/,
                                     int presentation, const SymbolSettings& settings) const {
    ModelView view;
    // The view comes from the current view direction; the direction passed in is not used.
    setCurrentViewDirection(view);
    za2_drawFlowNode(model, view, PartDwp(*this, RecordMode::kGeometry),
                     symbolDisplay(presentation, settings));
}

// The host's operations.

Acad::ErrorStatus ZIRNPathwayFlowNode::transformBy(const AcGeMatrix3d& matrix) {
    // A change of drawing scale reports success but leaves the node where it is, as for a device.
    if (isDrawingScaling()) {
        return Acad::eOk;
    }
    ZIRNPathwayObject::transformBy(matrix);
    dropCachedGeometry();
    setPosition(matrix * position());
    // Goes through the setter, so a scaling matrix turns the direction without changing its unit
    // length.
    setNodeDirection(matrix * nodeDirection_);
    setDirection(matrix * direction());
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNPathwayFlowNode::getGripPoints(AcGePoint3dArray& gripPoints,
                                                     AcDbIntArray& /*snapModes*/,
                                                     AcDbIntArray& /*geometryIds*/) const {
    // Adds to the array instead of replacing it. The overload below offers the same single grip to
    // hosts that ask for grip data, so the two must stay alike.
    gripPoints.append(position());
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNPathwayFlowNode::getGripPoints(AcDbGripDataArray& grips,
                                                     double /*viewUnitSize*/, int /*gripSize*/,
                                                     const AcGeVector3d& /*viewDirection*/,
                                                     int /*flags*/) const {
    grips.append(AcDbGripData{position()});
    return Acad::eOk;
}

void ZIRNPathwayFlowNode::list() const {
    ZIRNPathwayObject::list();
    printText("ZIRNPathwayFlowNode\n");
    listPosition();
    printMessage("  FN-ID = %d, FN-type = %s\n\n", nodeId_, nodeTypeName(nodeType_));
}

Acad::ErrorStatus ZIRNPathwayFlowNode::writeFields(AcDbDwgFiler& filer, StreamLayout layout) const {
    if (const auto status = ZIRNPathwayObject::writeFields(filer, layout); status != Acad::eOk) {
        return status;
    }
    // The order and widths from here on are the file format: dwgInFields reads the same fields in
    // the same sequence, so a change here needs its match there. A failure in the base class stops
    // before anything is written.
    filer.writeVector3d(nodeDirection_);
    writeRaw(filer, size_);
    filer.writeInt32(nodeId_);
    filer.writeInt8(nodeType_);
    filer.writeInt8(kReservedByte);
    // The encoding follows the layout being written, while reading derives it from the version of
    // the file.
    writeShortString(filer, destination_, encodingOf(layout));
    filer.writeDouble(flow_);
    filer.writeDouble(nodePressureDrop_);
    filer.writeInt16(destinationCode_);
    return filer.filerStatus();
}

Acad::ErrorStatus ZIRNPathwayFlowNode::dwgInFields(AcDbDwgFiler& filer) {
    if (const auto status = ZIRNPathwayObject::dwgInFields(filer); status != Acad::eOk) {
        return status;
    }
    std::int8_t reserved = 0;
    readUnitVector(filer, nodeDirection_);
    readRaw(filer, size_);
    filer.readInt32(nodeId_);
    filer.readInt8(nodeType_);
    // Read only to step over the byte; its value is dropped.
    filer.readInt8(reserved);
    readShortString(filer, destination_, encodingOfVersion(formatVersion()));
    filer.readDouble(flow_);
    filer.readDouble(nodePressureDrop_);
    filer.readInt16(destinationCode_);
    // Files before this version have no product code of their own, so it is made from the series
    // id. That needs the base class's fields, which are read by now.
    if (formatVersion() < FormatVersion::kProductCode) {
        takeProductCodeFromSerieId();
    }
    return filer.filerStatus();
}

Acad::ErrorStatus ZIRNPathwayFlowNode::dxfOutFields(AcDbDxfFiler& filer) const {
    if (const auto status = ZIRNPathwayObject::dxfOutFields(filer); status != Acad::eOk) {
        return status;
    }
    // The section takes a point, so the direction is written as the point it reaches from the
    // origin. It is the only field of the node that is handed over here.
    return dxfOutSection(filer, kDxfMarker, AcGePoint3d::kOrigin + nodeDirection_);
}

Acad::ErrorStatus ZIRNPathwayFlowNode::dxfInFields(AcDbDxfFiler& filer) {
    // If the base class fails or the marker is not next, the filer's status is returned and the
    // direction keeps its value.
    if (ZIRNPathwayObject::dxfInFields(filer) != Acad::eOk || !filer.atSubclassData(kDxfMarker)) {
        return filer.filerStatus();
    }
    return dxfInVector(filer, nodeDirection_);
}
