// A component in streams, in part records and in stores of exchange, and the pictures that the
// shape library draws from those records.

#include <algorithm>

#include "parts/part_dwp.h"
#include "pathway/base/serie_parts.h"
#include "pathway/base/unit_vector_filing.h"
#include "pathway/component/component.h"
#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/database/open_object.h"
#include "platform/libraries/a2d/zirn_a2d.h"
#include "store/filing.h"

namespace {

// Carries the state of a component to and from drawing streams, part records and variable stores,
// and hands completed records to the shape library to be drawn. In most of these exchanges the
// base class goes first, and its failure ends the stream and store methods before a field of the
// component is touched. Writer and reader of a stream must keep the same order of fields. For
// drawing, a geometry record is filled first and then completeForDrawing adds the model and what
// the neighbours bring to the ports.
constexpr std::string_view kDxfMarker = "ZIRNPathwayComponent";
// These two bytes close the component's fields in a stream; dwgInFields must read them too, or
// whatever follows would be read two bytes early.
constexpr std::uint16_t kReservedBytes = 0;
/// A part record takes anything below for no setting.
constexpr float kLeastSetting = -9999.9f;

/// From the component along the run.
AcGeVector3d directionAlong(const ZIRNPathwayObject& run, const AcGePoint3d& component) {
    // A run at x = 0 heading for +X, with the component at x = 1000, gives a product of 1000 and
    // so -X, which leads from the component back into the run. A component right at the run's
    // position gets the run's own direction.
    const AcGeVector3d along = run.getXDirection().normal();
    return (component - run.position()).dotProduct(along) > 0 ? -along : along;
}

}  // namespace

Acad::ErrorStatus ZIRNPathwayComponent::writeFields(AcDbDwgFiler& filer,
                                                    StreamLayout layout) const {
    if (const auto status = ZIRNPathwayObject::writeFields(filer, layout); status != Acad::eOk) {
        return status;
    }
    writeRaw(filer, setting_);
    filer.writeVector3d(xDirection_);
    writeRaw(filer, size_);
    writeRaw(filer, kReservedBytes);
    return filer.filerStatus();
}

Acad::ErrorStatus ZIRNPathwayComponent::dwgInFields(AcDbDwgFiler& filer) {
    if (const auto status = ZIRNPathwayObject::dwgInFields(filer); status != Acad::eOk) {
        return status;
    }
    readRaw(filer, setting_);
    readUnitVector(filer, xDirection_);
    readRaw(filer, size_);
    // Older streams hold reductions at this place instead of the reserved bytes, so the version
    // decides how much is read here.
    if (formatVersion() >= FormatVersion::kProductCode) {
        std::uint16_t reserved = 0;
        readRaw(filer, reserved);
    } else {
        readOldestReductions(filer);
    }
    return filer.filerStatus();
}

ZIRNPathwayObject::KeptPorts ZIRNPathwayComponent::presentPorts() const {
    KeptPorts kept = ZIRNPathwayObject::presentPorts();
    if (!hasBarePorts()) {
        return kept;
    }
    // All or nothing: when one reduction cannot be made anew, none is kept, not even those already
    // made.
    for (PortReduction& reduction : kept.reductions) {
        const std::optional<PortReduction> made = makePortReduction(reduction.portIndex);
        if (!made) {
            return {};
        }
        reduction = *made;
    }
    return kept;
}

Acad::ErrorStatus ZIRNPathwayComponent::dxfOutFields(AcDbDxfFiler& filer) const {
    if (const auto status = ZIRNPathwayObject::dxfOutFields(filer); status != Acad::eOk) {
        return status;
    }
    // The axis goes out as the point it reaches from the origin, so its coordinates are those of
    // the vector and dxfInFields can read them back as one.
    return dxfOutSection(filer, kDxfMarker, AcGePoint3d::kOrigin + xDirection_);
}

Acad::ErrorStatus ZIRNPathwayComponent::dxfInFields(AcDbDxfFiler& filer) {
    // The base must read first to bring the filer to this marker. Without the marker the axis
    // keeps its value, and the filer's own status is the answer.
    if (ZIRNPathwayObject::dxfInFields(filer) != Acad::eOk || !filer.atSubclassData(kDxfMarker)) {
        return filer.filerStatus();
    }
    return dxfInVector(filer, xDirection_);
}

// Exchange.

void ZIRNPathwayComponent::fillRecordShape(dwptype& record) const {
    record.typeCode = partType();
    record.filledByComponent = 1;
    record.xDirection = xDirection_;
    record.direction = direction();
    // The size as stored; fillPartRecord replaces it with the one that suits the record and its
    // mode.
    record.size = size_;
    record.sizeSet = 1;
    record.shapeCount = static_cast<std::int16_t>(record.shape.assign(shape()));
}

void ZIRNPathwayComponent::fillRecordPorts(dwptype& record) const {
    const std::vector<PartPort> ports = za2_ports(record, PartSpace::kOffset);
    record.portCount = 0;
    for (const PartPort& port : ports) {
        record.ports[record.portCount++] = {
            .offset = port.point.asVector(),
            .direction = port.direction,
            .rotation = static_cast<float>(za2_rotationAngle(port.direction, port.normal)),
            .size = size_};
    }
}

int ZIRNPathwayComponent::fillPartRecord(dwptype& record, int mode) const {
    const int status = ZIRNPathwayObject::fillPartRecord(record, mode);
    fillRecordShape(record);
    record.size = sizeForRecord(size_, record, mode);
    // The library needs shape and size in place before it completes the record, and
    // fillRecordPorts derives the ports from the completed record, so these steps cannot change
    // places.
    duc_completeRecord(record);
    fillRecordPorts(record);

    // kNoSetting, -99999.9, lies below the limit of -9999.9 and goes out as not set with value 0;
    // a setting of -10 counts as set.
    record.settingSet = setting_ >= kLeastSetting;
    record.settingValue = record.settingSet ? setting_ : 0;
    record.userPressureDrop = static_cast<float>(getUserPressureDrop());
    record.shapeOnlyInUse = record.shapeOnly && !productCode1().empty();

    fillRecordReductions(record, mode);
    for (PortReduction& reduction : std::span(record.reductions, record.reductionCount)) {
        reduction.reducedSize = sizeForRecord(reduction.reducedSize, record, mode);
    }
    if (mode == RecordMode::kGeometry) {
        // Comes last, so that the ports above are derived from the real up direction and not from
        // the drawn one.
        record.direction = variables().get(Var::kDrawnUpDirection, direction());
    }
    return status;
}

int ZIRNPathwayComponent::applyPartRecord(const dwptype& record, int mode) {
    const int status = ZIRNPathwayObject::applyPartRecord(record, mode);
    // Properties take everything, geometry takes size and reductions, and calculation takes the
    // setting. The pressure drop is taken in every mode.
    const bool takesAll = mode == RecordMode::kProperties;
    if (takesAll || mode == RecordMode::kGeometry) {
        size_ = sizeFromRecord(record.size, size_, baseSystemType());
        applyRecordReductions(record);
    }
    // A record without a setting leaves the present one standing; it does not clear it.
    if ((takesAll || mode == RecordMode::kCalculation) && record.settingSet) {
        setting_ = record.settingValue;
    }
    if (takesAll) {
        xDirection_ = record.xDirection;
    }
    setUserPressureDrop(record.userPressureDrop);
    return status;
}

bool ZIRNPathwayComponent::writeVariables(QVar2& store, PartStyleRecord* style) const {
    if (!ZIRNPathwayObject::writeVariables(store, style)) {
        return false;
    }
    store.set(Var::kClassCode, PartClassCode::kComponent);
    store.set(Var::kXDirection, xDirection_);
    store.setRecord(Var::kSizeTriple, size_);
    store.set(Var::kComponentSetting, setting_);
    return true;
}

bool ZIRNPathwayComponent::readVariables(const QVar2& store) {
    if (!ZIRNPathwayObject::readVariables(store)) {
        return false;
    }
    xDirection_ = store.get(Var::kXDirection, xDirection_);
    if (store.exists(Var::kSizeTriple)) {
        size_ = store.getRecord<SizeTriple>(Var::kSizeTriple);
    }
    // Unlike axis and size, which keep their present values when the store lacks them, a missing
    // setting resets to none.
    setting_ = store.get(Var::kComponentSetting, kNoSetting);
    return true;
}

// Drawing.

void ZIRNPathwayComponent::completeForDrawing(dwptype& record) const {
    getGeometryModel(record.model);
    const bool isAngle = isAngleComponent();
    // Without neighbours no run can give the ports of an angle component their directions, so its
    // own axes do.
    if (isAngle && connectionCount() == 0) {
        record.ports[0].direction = xDirection_;
        record.ports[1].direction = direction();
    }

    const AngleDimensions angle = angleDimensions();
    for (int index = 0; index < std::min(connectionCount(), getPortCount()); ++index) {
        const AcDbObjectPointer<ZIRNPathwayObject> neighbour(connections()[index]);
        if (!neighbour) {
            continue;
        }
        const SerieKey insulation = neighbour->serieKey();
        if (insulation.isInsulated()) {
            // The side on which the neighbour stands picks the port, not its place in the list:
            // with X as axis, a neighbour 300 behind gives -300 and so port 0.
            const bool isAhead = (neighbour->position() - position()).dotProduct(xDirection_) >= 0;
            record.ports[isAhead ? 1 : 0].insulation = insulation.thickness;
        }
        if (isAngle && neighbour->entityKind() == EntityKind::kSegment) {
            // Here the place in the list of connections picks the entry. A bare segment writes its
            // thickness too, which replaces what the entry held.
            PortEntry& entry = record.ports[index];
            entry.direction = directionAlong(*neighbour, position());
            entry.insulation = insulation.thickness;
            entry.size = size_;
            // A round angle component has widths of 0 and keeps its duct size. With widths 250 and
            // 200 and height 300, the second port becomes rectangular, 200 by 300.
            if (std::ranges::max(angle.widths) >= 1) {
                entry.size = {SizeShape::kRectangular,
                              static_cast<std::uint16_t>(angle.widths[index]),
                              static_cast<std::uint16_t>(angle.height)};
            }
        }
    }
}

AcDbObjectId ZIRNPathwayComponent::insulationCarrier() const {
    AcDbObjectId carrier;
    int thickness = 0;
    if (serieKey().isInsulated()) {
        return carrier;
    }
    for (const AcDbObjectId id : connections()) {
        const AcDbObjectPointer<ZIRNPathwayObject> neighbour(id);
        // The comparison is strict, so of two neighbours with equal thickness the first in the
        // list is the carrier.
        if (neighbour && neighbour->serieKey().isInsulated() &&
            neighbour->serieKey().thickness > thickness) {
            carrier = id;
            thickness = neighbour->serieKey().thickness;
        }
    }
    return carrier;
}

void ZIRNPathwayComponent::buildBodyModel(gm_model& model, const ModelView& view,
                                          const za2optionstype& options) const {
    PartDwp record(*this, RecordMode::kGeometry);
    // Must follow the filling of the record, since it overwrites port entries that fillPartRecord
    // has set. The record is local, so the component itself stays unchanged.
    completeForDrawing(record);
    za2_drawComponent(model, view, record, options, setupSymbol());
}

void ZIRNPathwayComponent::buildViewModel(gm_model& model, const ModelView& view,
                                          const za2optionstype& options) const {
    PartDwp record(*this, RecordMode::kGeometry);
    completeForDrawing(record);
    za2_coverComponent(model, view, record, options);
}

void ZIRNPathwayComponent::drawSymbol(gm_model& model, const AcGeVector3d& viewDirection,
                                      int presentation, const SymbolSettings& settings) const {
    PartDwp record(*this, RecordMode::kGeometry);
    completeForDrawing(record);
    // The display options come from the presentation and the symbol settings, where buildBodyModel
    // passes on those of its caller.
    za2_drawComponent(model, gm_makeView(viewDirection), record,
                      symbolDisplay(presentation, settings), setupSymbol());
}
