// What a device is made of: its kind, its frame and its levels.

#include "pathway/device/device.h"

#include "drawing/coordinates/user_coordinates.h"
#include "drawing/coordinates/view_transformation.h"
#include "drawing/text/messages.h"
#include "parts/part_dwp.h"
#include "platform/libraries/a2d/part_queries.h"
#include "platform/libraries/a2d/shape_registry.h"

// The DXF name marks these entities in DXF files; with another name, files already written would
// no longer find this class.
ACRX_DXF_DEFINE_MEMBERS(ZIRNPathwayDevice, ZIRNPathwayObject, "ZIRNPATHWAYDEVICE", "\"Korvex\"");

namespace {

constexpr int kInLinePipeEquipmentShape = 703;
constexpr int kInLineShape = 704;

double heightIn(const IViewTransformationHelper& view, AcGePoint3d point) {
    return view.pointToView(point).z;
}

// Takes the vector by value, because wcsToUcsVector changes it in place.
void listNamedAxis(const char* name, AcGeVector3d vector) {
    wcsToUcsVector(vector);
    printMessage("  %s, X=%9.4f  Y=%9.4f  Z=%9.4f\n", name, vector.x, vector.y, vector.z);
}

}  // namespace

PartDwp recordWithModel(const ZIRNPathwayDevice& device, int mode) {
    PartDwp record(device, mode);
    device.getGeometryModel(record.model);
    return record;
}

bool PartClassify::isConnectedStandaloneDevice(const ZIRNPathwayDevice& device) {
    return !device.isSegmentMounted() && device.connectionCount() > 0;
}

// Naming the base matters: the device's own getReferenceDirection answers xDirection_, which has
// no value yet at this point.
ZIRNPathwayDevice::ZIRNPathwayDevice() : xDirection_(ZIRNPathwayObject::getReferenceDirection()) {}

ZIRNPathwayDevice::ZIRNPathwayDevice(const QVar2& variables) : ZIRNPathwayDevice() {
    ZIRNPathwayDevice::readVariables(variables);
}

void ZIRNPathwayDevice::applyParameters(const Parameters& parameters) {
    setPosition(parameters.position);
    setXDirection(parameters.xDirection);
    setDirection(parameters.direction);
    setPartType(parameters.partType);
    setSizingFlow(parameters.sizingFlow);
    size_ = parameters.size;
    setSystemId(parameters.systemId);
    setShape(parameters.shape);
    setting_ = parameters.setting;
    heatingPower_ = parameters.heatingPower;
    // Not among the parameters, so it is cleared here; a device that is set up again would
    // otherwise keep its old one.
    value4009_ = 0;

    setSerieId(parameters.serieId);
    setProductKey(parameters.productKey);
    setProductCode(parameters.productCode);
    setShownProductCode(parameters.shownProductCode);
    // The id goes straight into the field; the refresh that belongs to a change of valve then
    // comes from setProductLookupCode, when both are in place.
    productId_ = parameters.productId;
    setProductLookupCode(parameters.lookupCode);
    thirdProductText_ = parameters.thirdProductText;
}

// Setting, heating power and the valve's codes are not among the arguments and are not assigned
// here.
void ZIRNPathwayDevice::setupFromProduct(const AcGePoint3d& position,
                                         const AcGeVector3d& xDirection,
                                         const AcGeVector3d& direction, char partType,
                                         std::vector<std::int32_t> shape, float sizingFlow,
                                         astr productKey, ustr shownProductCode, ustr serieId) {
    setPosition(position);
    setDirection(direction);
    setXDirection(xDirection);
    setPartType(partType);
    setSizingFlow(sizingFlow);
    writableVariables().set(Var::kPower, 0);
    setShape(std::move(shape));
    setSerieId(std::move(serieId));
    setProductKey(std::move(productKey));
    setProductCode({});
    setShownProductCode(std::move(shownProductCode));
}

// Kind and frame.

bool ZIRNPathwayDevice::isCustom() const {
    return partType() == PartType::kCustom;
}

bool ZIRNPathwayDevice::isRadiator() const {
    return partType() == PartType::kRadiator;
}

// The size check ensures that the height is really in the shape; shapeValue alone would answer 0
// for a missing one.
bool ZIRNPathwayDevice::isPlainRadiator() const {
    return isRadiator() && shape().size() > RadiatorShape::kHeight &&
           shapeValue(0) == ShapeCode::kRadiator;
}

bool ZIRNPathwayDevice::isSegmentMounted() const {
    return variables().get(Var::kSegmentMounted) != 0;
}

// Shape 704 is enough by itself; shape 703 counts only together with the part type for pipe
// equipment.
bool ZIRNPathwayDevice::isInLineEquipment() const {
    return shapeValue(0) == kInLineShape ||
           (shapeValue(0) == kInLinePipeEquipmentShape && partType() == PartType::kPipeEquipment);
}

std::int32_t ZIRNPathwayDevice::shapeValue(std::size_t index) const {
    return index < shape().size() ? shape()[index] : 0;
}

std::vector<std::int16_t> ZIRNPathwayDevice::shortShape() const {
    // getShape writes into the full-size buffer and answers how many values it used, to which the
    // vector is then cut.
    std::vector<std::int16_t> values(kMaxShapeValues);
    values.resize(getShape(values));
    return values;
}

// Works on a copy and hands it to setShape whole. The index must be 0 or more. Index 5 in a shape
// of 3 values makes it 6 long, with zeros at 3 and 4, and answers true.
bool ZIRNPathwayDevice::setShapeValue(int index, std::int32_t value) {
    std::vector<std::int32_t> values = shape();
    const bool grows = index >= std::ssize(values);
    if (grows) {
        values.resize(index + 1);
    }
    values[index] = value;
    setShape(std::move(values));
    return grows;
}

AcGeVector3d ZIRNPathwayDevice::getXDirection() const {
    assertReadEnabled();
    return xDirection_;
}

AcGeVector3d ZIRNPathwayDevice::getReferenceDirection() const {
    return getXDirection();
}

void ZIRNPathwayDevice::setXDirection(const AcGeVector3d& direction) {
    assertWriteEnabled();
    xDirection_ = direction;
}

SizeTriple ZIRNPathwayDevice::getDuctSize() const {
    assertReadEnabled();
    return size_;
}

void ZIRNPathwayDevice::setDuctSize(SizeTriple size) {
    assertWriteEnabled();
    size_ = size;
}

int ZIRNPathwayDevice::radiatorCornerPoint(int corner, const AcGeVector3d& side,
                                           AcGePoint3d& point) const {
    using namespace RadiatorCorner;
    if (!isPlainRadiator()) {
        return -1;
    }
    // The four corners are numbered 1 to 4 without a gap, so the range check covers them all.
    if (corner >= kTopRight && corner <= kBottomLeft) {
        // The side vector is not normalised, so it must have length 1. With width 1001 and height
        // 600, the top right corner lies 500.5 along side and 300 along direction(); dividing by
        // 2.0 keeps the half.
        const AcGeVector3d right = side * (shapeValue(RadiatorShape::kWidth) / 2.0);
        const AcGeVector3d up = direction() * (shapeValue(RadiatorShape::kHeight) / 2.0);
        point = position() + (corner == kTopRight || corner == kBottomRight ? right : -right) +
                (corner == kTopRight || corner == kTopLeft ? up : -up);
    }
    return 0;
}

// Levels.

VerticalExtents ZIRNPathwayDevice::verticalExtents(const IViewTransformationHelper& view) const {
    AcGeVector3d xAxis = getXDirection();
    AcGeVector3d zAxis = direction();
    // Both axes go into view coordinates, so the extents come out along the view's Z and can be
    // added to heightIn.
    return za2_deviceVerticalExtents(recordWithModel(*this, RecordMode::kGeometry),
                                     view.vectorToView(xAxis), view.vectorToView(zAxis));
}

double ZIRNPathwayDevice::getTopLevel(const AcGePoint3d& /*point*/,
                                      const IViewTransformationHelper& view) const {
    // At a view height of 2500, extents of -300 to 450 give a top level of 2950 and a bottom level
    // of 2200.
    return heightIn(view, position()) + verticalExtents(view).upper;
}

double ZIRNPathwayDevice::getCenterLevel(const AcGePoint3d& /*point*/,
                                         const IViewTransformationHelper& view) const {
    return heightIn(view, position());
}

double ZIRNPathwayDevice::getBottomLevel(const AcGePoint3d& /*point*/,
                                         const IViewTransformationHelper& view) const {
    // The lower extent is added, not subtracted: it is negative where the body reaches below the
    // position.
    return heightIn(view, position()) + verticalExtents(view).lower;
}

double ZIRNPathwayDevice::getConnectionLevel(const AcGePoint3d& /*point*/,
                                             const IViewTransformationHelper& view) const {
    // Port 0 is taken without its reduction, so the level is that of the device's own opening.
    // Without ports the position stands in.
    return heightIn(view, getPortCount() > 0 ? getPort(0, true).point : position());
}

// The host's operations.

Acad::ErrorStatus ZIRNPathwayDevice::getGripPoints(AcGePoint3dArray& gripPoints,
                                                   AcDbIntArray& /*snapModes*/,
                                                   AcDbIntArray& /*geometryIds*/) const {
    gripPoints.append(position());
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNPathwayDevice::getGripPoints(AcDbGripDataArray& grips,
                                                   double /*viewUnitSize*/, int /*gripSize*/,
                                                   const AcGeVector3d& /*viewDirection*/,
                                                   int /*flags*/) const {
    grips.append(AcDbGripData{position()});
    return Acad::eOk;
}

void ZIRNPathwayDevice::list() const {
    ZIRNPathwayObject::list();
    listPosition();
    // The labels differ from the member names: the X direction is listed as direction, and
    // direction() as normal.
    listNamedAxis("direction", xDirection_);
    listNamedAxis("normal", direction());
    printMessage("\n");
}
