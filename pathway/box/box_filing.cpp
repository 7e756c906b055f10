// A box in streams, in part records and in stores of exchange, and its pictures and texts, which
// come from those records.

#include <algorithm>

#include "drawing/text/text_ids.h"
#include "parts/part_dwp.h"
#include "pathway/base/clearance.h"
#include "pathway/base/product_texts.h"
#include "pathway/base/property_fields.h"
#include "pathway/box/box.h"
#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/libraries/a2d/zirn_a2d.h"
#include "platform/libraries/util/keyed_text.h"
#include "store/filing.h"

namespace {

constexpr std::string_view kDxfMarker = "ZIRNPathwayBox";
/// Behind the height, in streams from before the oldest release.
constexpr std::size_t kUnusedTailSize = 16;

constexpr std::array kAxes{ZIRNPathwayBox::Axis::kLength, ZIRNPathwayBox::Axis::kWidth,
                           ZIRNPathwayBox::Axis::kHeight};

// Where a well's shape values stand.
constexpr int kWellDiameter = 1;
constexpr int kWellHeight = 2;
constexpr int kWellConnection = 3;

constexpr std::size_t kLongestBoxText = 30;
constexpr std::size_t kLongestOpenEndText = 20;

bool hasWellShape(const dwptype& record) {
    return record.shape[0] == ShapeCode::kRoundWell || record.shape[0] == ShapeCode::kSquareWell;
}

void addClearance(dwptype& record, int clearance) {
    for (std::size_t axis = 0; axis < kAxes.size(); ++axis) {
        record.dimensions.set(axis, std::max(record.dimensions[axis] + 2.0f * clearance, 1.0f));
    }
    for (const int index : {kWellDiameter, kWellHeight}) {
        if (hasWellShape(record) && index < record.shapeCount) {
            record.shape.set(index, withClearance(record.shape[index], clearance));
        }
    }
}

ustr levelText(const ZIRNPathwayBox& box, LevelField field, const PropertyFormat& format) {
    const double halfHeight = box.getBoxFrame().height / 2;
    const double level = field.pick(box.levelAboveFloor(box.position()), halfHeight, halfHeight);
    if (!field.absolute) {
        return fixedText(level * format.scale, format);
    }
    const double metres = (level + box.floorElevation()) * 0.001;
    return fixedText(metres * format.scale, {.width = format.width, .precision = 2});
}

}  // namespace

Acad::ErrorStatus ZIRNPathwayBox::writeFields(AcDbDwgFiler& filer, StreamLayout layout) const {
    if (const auto status = ZIRNPathwayObject::writeFields(filer, layout); status != Acad::eOk) {
        return status;
    }
    writePortPlacements(filer, ports_);
    filer.writeVector3d(xDirection_);
    filer.writeDouble(length_);
    filer.writeDouble(width_);
    filer.writeDouble(height_);
    return filer.filerStatus();
}

Acad::ErrorStatus ZIRNPathwayBox::dwgInFields(AcDbDwgFiler& filer) {
    if (const auto status = ZIRNPathwayObject::dwgInFields(filer); status != Acad::eOk) {
        return status;
    }
    readPortPlacements(filer, formatVersion(), ports_);
    filer.readVector3d(xDirection_);
    filer.readDouble(length_);
    filer.readDouble(width_);
    filer.readDouble(height_);
    if (formatVersion() < FormatVersion::kOldest) {
        std::array<std::uint8_t, kUnusedTailSize> unused;
        readRaw(filer, unused);
        ZIRNPathwayObject::upgradeVersion();  // The number alone: no neighbour opens while reading.
    }
    forgetDroppedConnections();
    return filer.filerStatus();
}

Acad::ErrorStatus ZIRNPathwayBox::dxfOutFields(AcDbDxfFiler& filer) const {
    if (const auto status = ZIRNPathwayObject::dxfOutFields(filer); status != Acad::eOk) {
        return status;
    }
    return dxfOutSection(filer, kDxfMarker, AcGePoint3d::kOrigin);
}

Acad::ErrorStatus ZIRNPathwayBox::dxfInFields(AcDbDxfFiler& filer) {
    if (ZIRNPathwayObject::dxfInFields(filer) != Acad::eOk || !filer.atSubclassData(kDxfMarker)) {
        return filer.filerStatus();
    }
    AcGeVector3d unused;
    return dxfInVector(filer, unused);
}

// Exchange.

int ZIRNPathwayBox::fillPartRecord(dwptype& record, int mode) const {
    const int status = ZIRNPathwayObject::fillPartRecord(record, mode);
    record.filledByBox = 1;
    record.xDirection = xDirection_;
    record.subtype = subtype_;
    record.dimensionCount =
        static_cast<std::int16_t>(record.dimensions.assign(std::array{length_, width_, height_}));
    fillRecordPorts(record, mode);

    if (isWell()) {
        record.shapeOnlyInUse = record.shapeOnly;
        if (hasWellShape(record) && record.shapeCount == kWellConnection + 1) {
            const auto diameter = static_cast<std::uint16_t>(record.shape[kWellConnection]);
            record.size = {SizeShape::kRound, diameter, diameter};
            record.sizeSet = 1;
        }
    }
    return status;
}

int ZIRNPathwayBox::applyPartRecord(const dwptype& record, int mode) {
    const int status = ZIRNPathwayObject::applyPartRecord(record, mode);
    if (mode != RecordMode::kGeometry && mode != RecordMode::kProperties) {
        return status;
    }
    if (record.connectionCount >= 0 && record.connectionCount <= kMaxRecordPorts) {
        resizePorts(record.connectionCount);
        for (PortPlacement& port : ports_) {
            port.takeGeometry(record.ports[port.connectionIndex]);
        }
    }
    if (mode == RecordMode::kProperties) {
        xDirection_ = record.xDirection;
        subtype_ = record.subtype;
        for (std::size_t index = 0; index < kAxes.size(); ++index) {
            // Taking back its own dimension as a float would move a wall off its runs.
            double& size = dimension(kAxes[index]);
            if (record.dimensions[index] != static_cast<float>(size)) {
                size = record.dimensions[index];
            }
        }
    }
    return status;
}

bool ZIRNPathwayBox::writeVariables(QVar2& store, PartStyleRecord* style) const {
    if (!ZIRNPathwayObject::writeVariables(store, style)) {
        return false;
    }
    store.set(Var::kClassCode, PartClassCode::kBox);
    store.set(Var::kXDirection, xDirection_);
    store.set(Var::kBoxLength, length_);
    store.set(Var::kBoxWidth, width_);
    store.set(Var::kBoxHeight, height_);
    store.set(Var::kBoxSubtype, subtype_);
    return true;
}

bool ZIRNPathwayBox::readVariables(const QVar2& store) {
    if (!ZIRNPathwayObject::readVariables(store)) {
        return false;
    }
    xDirection_ = store.get(Var::kXDirection, xDirection_);
    length_ = store.get(Var::kBoxLength);
    width_ = store.get(Var::kBoxWidth);
    height_ = store.get(Var::kBoxHeight);
    subtype_ = store.get(Var::kBoxSubtype);
    return true;
}

// Drawing.

void ZIRNPathwayBox::buildBodyModel(gm_model& model, const ModelView& view,
                                    const za2optionstype& options) const {
    PartDwp record(*this, RecordMode::kGeometry);
    getGeometryModel(record.model);
    if (options.bodyEnlargement != 0) {
        addClearance(record, options.bodyEnlargement);
    }
    za2_drawBox(model, view, record, options);
}

void ZIRNPathwayBox::buildViewModel(gm_model& model, const ModelView& view,
                                    const za2optionstype& options) const {
    za2_coverBox(model, view, PartDwp(*this, RecordMode::kGeometry), options);
}

void ZIRNPathwayBox::drawSymbol(gm_model& model, const AcGeVector3d& viewDirection,
                                int presentation, const SymbolSettings& settings) const {
    za2_drawBox(model, gm_makeView(viewDirection), PartDwp(*this, RecordMode::kGeometry),
                symbolDisplay(presentation, settings));
}

// Product and texts.

bool ZIRNPathwayBox::hasProductCode(bool /*flag*/) const {
    return !isWell() && !productCode1().empty();
}

bool ZIRNPathwayBox::lacksProductCode() const {
    return !hasProductCode();
}

astr ZIRNPathwayBox::getProductName() const {
    astr name(cutAtCharacter(productCode2() + productCode3(), kKeyedTextSize - 1));
    if (isWell()) {
        const WellSize size = za2_wellSize(wellShape()).value_or(WellSize());
        util_setKeyNumber(name, kKeyedTextSize, "D", size.diameter);
        util_setKeyNumber(name, kKeyedTextSize, "H", size.height);
    }
    return name;
}

ustr ZIRNPathwayBox::getProductVariable1() const {
    return productVariable1Of(*this, kLongestBoxText);
}

ustr ZIRNPathwayBox::getDescriptionText() const {
    return descriptionTextOf(*this, kLongestBoxText);
}

bool ZIRNPathwayBox::formatPropertyValue(PropertyCode code, ustr& text,
                                         const PropertyFormat& format) const {
    const auto answer = [&text](ustr value) {
        text = std::move(value);
        return true;
    };
    const auto scaled = [&format](double value) { return fixedText(value * format.scale, format); };

    if (const std::optional<LevelField> level = LevelField::of(code)) {
        return answer(levelText(*this, *level, format));
    }
    if (code == propertyCode("OE") && isWell()) {
        text = ports_.empty() ? ustr(cutAtCharacter(TextId::kOpenEnd.text(), kLongestOpenEndText))
                              : ustr();
        return ports_.empty();
    }
    switch (code) {
        case propertyCode("DC"):
        case propertyCode("DD"):
            return answer(fixedText(length_, format) + u"x" + fixedText(width_, format) + u"x" +
                          fixedText(height_, format));
        case propertyCode("L1"):
            return answer(scaled(length_));
        case propertyCode("L2"):
            return answer(scaled(width_));
        case propertyCode("L3"):
            return answer(scaled(height_));
        case propertyCode("PW"):
            return answer(variables().exists(Var::kPower) ? scaled(variables().get(Var::kPower))
                                                          : ustr());
        default:
            return ZIRNPathwayObject::formatPropertyValue(code, text, format);
    }
}
