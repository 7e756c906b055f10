// A box in streams, in part records and in stores of exchange, and its pictures, which come from
// those records.

#include "parts/part_dwp.h"
#include "pathway/box/box.h"
#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/libraries/a2d/zirn_a2d.h"
#include "store/filing.h"

namespace {

constexpr std::string_view kDxfMarker = "ZIRNPathwayBox";
/// Behind the height, in streams from before the oldest release.
constexpr std::size_t kUnusedTailSize = 16;

// The order of the record's dimensions: fillPartRecord writes length, width, height, and
// applyPartRecord reads indices 0, 1, 2 back through this array, so the two must change together.
constexpr std::array kAxes{ZIRNPathwayBox::Axis::kLength, ZIRNPathwayBox::Axis::kWidth,
                           ZIRNPathwayBox::Axis::kHeight};

/// Among a well's shape values.
constexpr int kWellConnection = 3;

bool hasWellShape(const dwptype& record) {
    return record.shape[0] == ShapeCode::kRoundWell || record.shape[0] == ShapeCode::kSquareWell;
}

}  // namespace

// The base writes first, then come ports, direction, length, width and height. dwgInFields reads
// in this same order, so a new field has to enter both.
Acad::ErrorStatus ZIRNPathwayBox::writeFields(AcDbDwgFiler& filer, StreamLayout layout) const {
    if (const auto status = ZIRNPathwayObject::writeFields(filer, layout); status != Acad::eOk) {
        return status;
    }
    // Ports that are still bare in memory get their geometry from the runs through presentPorts,
    // unless the filer is one that takes them bare; ports_ itself stays unchanged.
    writePortPlacements(filer, filesBarePorts(filer) ? ports_ : presentPorts().ports);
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
    // Streams this old have 16 more bytes behind the height; they are read away so that the filer
    // stands behind the box's data for whatever comes next.
    if (formatVersion() < FormatVersion::kOldest) {
        std::array<std::uint8_t, kUnusedTailSize> unused;
        readRaw(filer, unused);
        ZIRNPart::upgradeVersion();  // The number alone: no neighbour opens while reading.
    }
    forgetDroppedConnections();
    return filer.filerStatus();
}

Acad::ErrorStatus ZIRNPathwayBox::dxfOutFields(AcDbDxfFiler& filer) const {
    if (const auto status = ZIRNPathwayObject::dxfOutFields(filer); status != Acad::eOk) {
        return status;
    }
    // The section holds the origin in place of any field of the box, so length, width, height and
    // direction do not pass through it.
    return dxfOutSection(filer, kDxfMarker, AcGePoint3d::kOrigin);
}

Acad::ErrorStatus ZIRNPathwayBox::dxfInFields(AcDbDxfFiler& filer) {
    if (ZIRNPathwayObject::dxfInFields(filer) != Acad::eOk || !filer.atSubclassData(kDxfMarker)) {
        return filer.filerStatus();
    }
    // Takes up the vector that dxfOutFields put behind the marker; its value is dropped.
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
        // The connection is the fourth shape value, so there must be exactly four. With 160 in
        // shape[3] the record's size becomes round, 160 by 160; with any other count it stays as
        // it was filled before.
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
    // A count outside the record's capacity leaves the ports as they are. Within it, resizePorts
    // numbers the ports from 0, so that each connectionIndex below stays inside record.ports.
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
            // A length of 1234.1 comes back as about 1234.09998. The float of the present length
            // is the same number, so 1234.1 stays; only a value that differs as a float is taken.
            if (record.dimensions[index] != static_cast<float>(size)) {
                size = record.dimensions[index];
            }
        }
    }
    return status;
}

// The subtype travels here and in part records, while writeFields leaves it out.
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
    // Only the direction is given its present value to fall back on.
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
    // The geometry model is added to the record for the body alone; the two other pictures do
    // without it.
    getGeometryModel(record.model);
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
