// A run in streams, in part records and in stores of exchange.

#include <algorithm>

#include "drawing/styles/symbol_tables.h"
#include "parts/part_line_styles.h"
#include "parts/part_system_data.h"
#include "pathway/base/serie_parts.h"
#include "pathway/segment/segment.h"
#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/records/part_record.h"
#include "store/filing.h"

namespace {

// Carries the fields of a run to and from DWG streams, DXF sections, part records and variable
// stores. The base class goes first each time, and the run then adds or takes direction, length
// and size as far as the medium holds them; its DXF section holds the direction alone. In streams
// and stores a failure of the base ends the work, while part records are handled to the end and
// the base's status is passed back. Writers and readers are pairs: the order and the types in a
// DWG stream must agree, and so must the slots of a record.
constexpr std::string_view kDxfMarker = "ZIRNPathwaySegment";
// The reader throws the value away, but its type fixes how many bytes are read, so both sides must
// keep the same type.
constexpr std::uint16_t kReservedBytes = 0;

}  // namespace

Acad::ErrorStatus ZIRNPathwaySegment::writeFields(AcDbDwgFiler& filer, StreamLayout layout) const {
    if (const auto status = ZIRNPathwayObject::writeFields(filer, layout); status != Acad::eOk) {
        return status;
    }
    filer.writeVector3d(runDirection_);
    filer.writeDouble(length_);
    writeRaw(filer, size_);
    writeRaw(filer, kReservedBytes);
    return filer.filerStatus();
}

Acad::ErrorStatus ZIRNPathwaySegment::dwgInFields(AcDbDwgFiler& filer) {
    if (const auto status = ZIRNPathwayObject::dwgInFields(filer); status != Acad::eOk) {
        return status;
    }
    filer.readVector3d(runDirection_);
    filer.readDouble(length_);
    readRaw(filer, size_);
    // Older streams end with the size. Reading the reserved value from one of them would eat into
    // whatever follows.
    if (formatVersion() >= FormatVersion::kProductCode) {
        std::uint16_t reserved = 0;
        readRaw(filer, reserved);
    } else if (filer.filerStatus() == Acad::eOk) {
        // Both steps work on fields just read, so they wait for the last one and run only when the
        // filer reports no error.
        takeProductCodeFromSerieId();
        applyPendingUpdate();
    }
    return filer.filerStatus();
}

Acad::ErrorStatus ZIRNPathwaySegment::dxfOutFields(AcDbDxfFiler& filer) const {
    if (const auto status = ZIRNPathwayObject::dxfOutFields(filer); status != Acad::eOk) {
        return status;
    }
    // The direction travels as a point. Added to the origin, it keeps its three numbers.
    return dxfOutSection(filer, kDxfMarker, AcGePoint3d::kOrigin + runDirection_);
}

Acad::ErrorStatus ZIRNPathwaySegment::dxfInFields(AcDbDxfFiler& filer) {
    // When the marker is not there, the direction stays as it was and the caller gets the filer's
    // own status.
    if (ZIRNPathwayObject::dxfInFields(filer) != Acad::eOk || !filer.atSubclassData(kDxfMarker)) {
        return filer.filerStatus();
    }
    return dxfInVector(filer, runDirection_);
}

int ZIRNPathwaySegment::fillPartRecord(dwptype& record, int mode) const {
    const int status = ZIRNPathwayObject::fillPartRecord(record, mode);
    record.filledBySegment = 1;
    fillRecordXDirection(record, runDirection_);
    fillRecordSize(record, size_, mode);
    // The length is narrowed to a float, and applyPartRecord compares with the same cast. A run of
    // 1000.1 goes out as about 1000.09998; if that comes back unchanged, the run keeps its exact
    // 1000.1.
    record.dimensions.set(0, static_cast<float>(length_));
    record.dimensionCount = 1;
    record.continuous = isDrawnContinuous();
    record.warningCode = variables().get(Var::kWarningCode);
    return status;
}

int ZIRNPathwaySegment::applyPartRecord(const dwptype& record, int mode) {
    const int status = ZIRNPathwayObject::applyPartRecord(record, mode);
    // In other modes the record changes only what the base takes from it.
    if (mode != RecordMode::kGeometry && mode != RecordMode::kProperties) {
        return status;
    }
    size_ = sizeFromRecord(record.size, size_, baseSystemType());
    // Taking back the run's own length as a float would move its ends off their neighbours.
    if (record.dimensions[0] != static_cast<float>(length_)) {
        length_ = record.dimensions[0];
    }
    // Applies to the kept length as well as to a new one, so a record with zero or a negative
    // length leaves the shortest run allowed.
    length_ = std::max(length_, kShortestLength);
    writableVariables().set(Var::kWarningCode, record.warningCode);
    // Geometry mode leaves the direction alone. In properties mode it is taken as it stands,
    // without being normalised.
    if (mode == RecordMode::kProperties) {
        runDirection_ = record.xDirection;
    }
    return status;
}

// A run has one size along its whole length, so both ends report the same.
void ZIRNPathwaySegment::getSystemData(PartSystemData& data) const {
    ZIRNPathwayObject::getSystemData(data);
    data.firstSize = size_;
    data.secondSize = size_;
    data.productCode = getProductCode();
}

bool ZIRNPathwaySegment::writeVariables(QVar2& store, PartStyleRecord* style) const {
    if (!ZIRNPathwayObject::writeVariables(store, style)) {
        return false;
    }
    store.set(Var::kClassCode, PartClassCode::kSegment);
    store.set(Var::kRunDirection, runDirection_);
    store.set(Var::kRunLength, length_);
    store.setRecord(Var::kSizeTriple, size_);
    store.setUnlessBlank(Var::kExchangedSerieProductText, variables().get(Var::kSerieProductText));

    // The style is optional, and without one only the variables are written. With one, ByLayer is
    // resolved first, so that the record names the linetype really drawn.
    if (style) {
        za2optionstype display;
        PartLineStyles styles;
        getDisplayTraits(display, style->displayKind, &styles);
        getLinetypeName(
            effectiveLinetypeId(styles.layers.front(), styles.linetypes[PartLineStyles::kEntity]),
            style->linetypeName);
    }
    return true;
}

bool ZIRNPathwaySegment::readVariables(const QVar2& store) {
    if (!ZIRNPathwayObject::readVariables(store)) {
        return false;
    }
    // The present value serves as default, so a store that lacks an entry leaves the run unchanged
    // there. The size has no such default and is asked for by existence.
    runDirection_ = store.get(Var::kRunDirection, runDirection_);
    length_ = store.get(Var::kRunLength, length_);
    if (store.exists(Var::kSizeTriple)) {
        size_ = store.getRecord<SizeTriple>(Var::kSizeTriple);
    }
    // Blank texts are not written, so an empty one counts as absent and does not wipe the text the
    // run has.
    if (ustr text = store.get(Var::kExchangedSerieProductText); !text.empty()) {
        writableVariables().set(Var::kSerieProductText, std::move(text));
    }
    return true;
}
