// A pathway object as the libraries see it, in a part record, and as a section keeps it, in a
// store.

#include "pathway/base/pathway_object.h"

#include "drawing/coordinates/floor_frame.h"
#include "drawing/database_queries.h"
#include "parts/part_line_styles.h"
#include "platform/libraries/util/classify.h"
#include "platform/records/external_function.h"
#include "platform/records/part_record.h"
#include "project/project.h"

namespace {

constexpr int kLargestFourthByte = 49;

// The position in this list is the offset of the stored id, for writing as well as reading. Moving
// a member would make existing stores load their values into the wrong fields, so new ones belong
// at the end.
constexpr std::array kCalculatedValues{
    &CalculatedValues::sizingFlow,   &CalculatedValues::value2,
    &CalculatedValues::pressureDrop, &CalculatedValues::secondPressureDrop,
    &CalculatedValues::value5,       &CalculatedValues::value6,
    &CalculatedValues::value7};
// Here too the position decides the exchanged id, so the order must stay as it is.
constexpr std::array kReals{Var::kSymbolLength, Var::kValue5016, Var::kValue5017, Var::kBendRd};
// The position plus 1 becomes the flow's number in the part record, and circulation must stay
// last, because `fillWaterFlow` finds it by that place.
constexpr std::array kWaterFlows{Var::kWaterFlow1, Var::kWaterFlow2, Var::kWaterFlow3,
                                 Var::kWaterFlow4, Var::kWaterFlow5, Var::kCirculationFlow};

/// An absent variable stays absent.
template <VariableKind Kind>
void copyVariable(const QVar2& source, Variable<Kind> from, QVar2& target, Variable<Kind> to) {
    if (source.exists(from)) {
        target.set(to, source.get(from));
    } else {
        // Without this, a target that is already in use would keep an old value that the source no
        // longer has.
        target.erase(to);
    }
}

/// Calls `visit` with the object's own id and the exchanged one, for each variable that has two.
template <class Visit>
void forEachRenumberedVariable(Visit visit) {
    // The ids have different types, so `visit` must be a generic callable. Writing and reading
    // share this list and differ only in the direction of the copy, which keeps the two in step.
    visit(Var::kSymbolScaling, Var::kExchangedSymbolScaling);
    for (int index = 0; index < Var::kResultCount; ++index) {
        visit(Var::kResults.plus(index), Var::kExchangedResults.plus(index));
    }
    for (int index = 0; index < std::ssize(kReals); ++index) {
        visit(kReals[index], Var::kExchangedReals.plus(index));
    }
}

void copyFloor(const QVar2& source, QVar2& target) {
    // Unlike a plain `copyVariable`, a source without an origin leaves the target's floor as it
    // was. With an origin, the X direction goes along and is erased if the source has none.
    if (source.exists(Var::kFloorOrigin)) {
        copyVariable(source, Var::kFloorOrigin, target, Var::kFloorOrigin);
        copyVariable(source, Var::kFloorXDirection, target, Var::kFloorXDirection);
    }
}

/// The first flow that the calculation has left, with its number. Circulation has only the last.
void fillWaterFlow(const QVar2& store, dwptype& record) {
    const bool circulates = record.systemType == SystemType::kCirculationWater;
    // For circulation the loop starts at 5, the last of six, and so looks at that one alone. Other
    // water starts at 0: if the first two flows are absent and the third exists, the record gets
    // the third with number 3. If no flow exists, the record's fields stay untouched.
    for (std::size_t index = circulates ? kWaterFlows.size() - 1 : 0; index < kWaterFlows.size();
         ++index) {
        if (store.exists(kWaterFlows[index])) {
            record.waterFlow = store.get(kWaterFlows[index]);
            record.waterFlowKind = static_cast<std::int16_t>(index + 1);
            return;
        }
    }
}

void fillPower(const QVar2& store, dwptype& record) {
    const bool isEquipment = record.typeCode == PartType::kPipeEquipment ||
                             record.typeCode == PartType::kDistributionBox ||
                             record.typeCode == PartType::kRadiatorStub;
    // The separate flag tells a power of 0 that was really stored from one that is absent.
    if (isEquipment || ExternalFunction::hasPowerVariable(record.externalFunction)) {
        record.heatingPower = store.get(Var::kPower);
        record.heatingPowerSet = store.exists(Var::kPower);
    }
    if (isEquipment) {
        record.value4013 = store.get(Var::kResult4013);
        record.value4013Set = store.exists(Var::kResult4013);
    }
}

void fillSoundAndCurve(const QVar2& store, dwptype& record) {
    const auto take = [&](auto& field, BytesVariable id) {
        // The length is whatever `assign` returns for the field, not a count made here.
        return static_cast<std::int16_t>(field.assign(store.getRecords<float>(id)));
    };
    record.soundBlock1Length = take(record.soundBlock1, Var::kSoundAttenuation);
    record.soundBlock2Length = take(record.soundBlock2, Var::kSoundGeneration);
    record.soundBlock3Length = take(record.soundBlock3, Var::kFanSoundGeneration);
    // A result of 10 numbers gives a length of 5, and an odd number at the end is not counted.
    record.curveLength = take(record.curve, Var::kPressureCurve) / 2;  // Counted in pairs.
}

}  // namespace

// The base class fills its share first and its status is what is returned; the fields below are
// filled whatever that status says.
int ZIRNPathwayObject::fillPartRecord(dwptype& record, int mode) const {
    const int status = ZIRNPart::fillPartRecord(record, mode);
    record.systemId = systemId_;
    // Must precede `fillRecordResults`, where the water flow is chosen by the system type in the
    // record and not by the object's own.
    record.systemType = static_cast<std::int16_t>(baseSystemType());
    record.secondarySystemType = secondarySystemType_;
    record.partGuid = guidText();
    record.connectionCount = static_cast<std::int16_t>(connections_.count());
    record.accessoryCount = static_cast<std::int16_t>(attachedAccessories_.count());

    record.lockFlags = lockFlags_;
    record.flags = flags_;
    record.extraShort1 = extraShorts_[0];
    record.extraShort2 = extraShorts_[1];
    record.fourthByte = std::min<std::int16_t>(fourthByte_, kLargestFourthByte);
    record.serieKey = serieKey_;
    record.serieSet = serieKey_.isInsulated();
    record.serieName = serieName_;
    record.hasSymbolLength = variables_.get(Var::kSymbolLength) > 0;

    // Also needed before `fillRecordResults`, because this number helps to decide whether the
    // power is filled in.
    record.externalFunction = variables_.get(Var::kExternalFunction);
    // Without an external function the record's user pressure drop is left alone.
    if (record.externalFunction != 0) {
        record.userPressureDrop = static_cast<float>(getUserPressureDrop());
    }
    fillRecordResults(record);
    fillSoundAndCurve(variables_, record);

    // These texts are collected for reports only; other modes leave them as they are in the
    // record.
    if (mode == RecordMode::kReport) {
        fillRecordReportTexts(record);
    }
    if (mode == RecordMode::kReport || mode == RecordMode::kProperties) {
        record.customPartType = variables_.get(Var::kCustomPartType);
    }
    return status;
}

void ZIRNPathwayObject::fillRecordResults(dwptype& record) const {
    record.sizingFlow = calculated_.sizingFlow;
    // A flow stored as a variable goes before the calculated value, which is used only when the
    // variable is absent.
    record.value4001 = variables_.get(Var::kWaterFlow1, calculated_.value2);
    record.value4002 = variables_.get(Var::kWaterFlow2, calculated_.pressureDrop);
    record.value4003 = calculated_.secondPressureDrop;
    record.value4004 = calculated_.value5;
    record.value4005 = calculated_.value6;
    record.value4006 = calculated_.value7;

    for (int index = 0; index < Var::kResultCount; ++index) {
        if (const double* result = variables_.find(Var::kResults.plus(index))) {
            // Each result that exists sets its own bit, so index 3 adds 8. Bits are only added, so
            // the mask must come in without old ones. `applyPartRecord` reads the same bits back.
            record.variableMask |= 1 << index;
            record.variables.set(index, static_cast<float>(*result));
        }
    }
    if (Classify::systypeIsWater(systemType_)) {
        fillWaterFlow(variables_, record);
    }
    fillPower(variables_, record);
}

void ZIRNPathwayObject::fillRecordReportTexts(dwptype& record) const {
    record.drawingFile = getObjectDrawingFileName(this);
    record.productVariable1 = getProductVariable1();
    record.nationalCode = getDescriptionText();
    record.serieProductText = getSerieProductText();
    record.serieNationalCode = getNationalCode();
    record.serieMaterial = getMaterial();
}

// The mask is taken as the full truth: a result whose bit is not set is erased from the object, so
// a record that was only partly filled loses results. Values that pass through a record come back
// with the precision of a float.
int ZIRNPathwayObject::applyPartRecord(const dwptype& record, int mode) {
    const int result = ZIRNPart::applyPartRecord(record, mode);
    for (int index = 0; index < Var::kResultCount; ++index) {
        if (record.variableMask & 1 << index) {
            variables_.set(Var::kResults.plus(index), record.variables[index]);
        } else {
            variables_.erase(Var::kResults.plus(index));
        }
    }
    updateProductText();
    // The record's field may be too short for the name, so the comparison is with the object's
    // name cut in the same way. If "ABCDEFGHIJ" was cut to "ABCDEFGH" and comes back so, nothing
    // has changed and the full name is kept; only a real difference replaces it.
    if (ustr name = record.serieName.str(); name != record.serieName.cutToFit(serieName_)) {
        serieName_ = std::move(name);
    }
    return result;
}

// Each id that is written here and read in `readVariables` must stay the same in both, or a saved
// section loses that value. If the base class fails, nothing of this class is written.
bool ZIRNPathwayObject::writeVariables(QVar2& store, PartStyleRecord* style) const {
    if (!ZIRNPart::writeVariables(store, style)) {
        return false;
    }
    store.set(Var::kExchangedSystemType, systemType_);
    store.set(Var::kExchangedSystemId, systemId_);
    store.setRecord(Var::kSerieKey, serieKey_);
    store.set(Var::kSerieName, serieName_);
    store.set(Var::kExchangedPresentationMode, presentationMode_);
    store.set(Var::kExchangedInsulationMode, insulationDisplayMode_);
    // Of the line styles only the two double line colours are stored; linetypes, lineweights and
    // the other kinds are not.
    store.set(Var::kExchangedFirstColour, styles_.doubleLine.first.colour);
    store.set(Var::kExchangedSecondColour, styles_.doubleLine.second.colour);

    for (int index = 0; index < std::ssize(kCalculatedValues); ++index) {
        store.set(Var::kExchangedCalculatedValues.plus(index),
                  calculated_.*kCalculatedValues[index]);
    }
    forEachRenumberedVariable(
        [&](auto own, auto exchanged) { copyVariable(variables_, own, store, exchanged); });

    if (const std::optional<double> elevation = floorElevation()) {
        store.set(Var::kFloorElevation, *elevation);
    }
    AcGePoint3d origin;
    AcGeVector3d xDirection;
    // An object outside a drawing can't look up its floor, so it passes on what `readVariables`
    // left in its variables. In a drawing the floor is looked up afresh, and if there is none, no
    // origin is written.
    if (!database()) {
        copyFloor(variables_, store);
    } else if (findFloorOrigin(origin, xDirection, database())) {
        store.set(Var::kFloorOrigin, origin);
        store.set(Var::kFloorXDirection, xDirection);
    }
    // The number comes from the project of the working drawing, which need not be the object's
    // own. `readVariables` below does not take it back.
    if (const ZIRNProject* project = ZIRNProject::ofDatabase()) {
        store.set(Var::kDrawingNumber, project->drawingNumber());
    }

    if (style) {
        fillStyleRecord(*style);
    }
    return true;
}

// The counterpart of `writeVariables`. If the base class fails, the fields of this class keep
// their old values.
bool ZIRNPathwayObject::readVariables(const QVar2& store) {
    if (!ZIRNPart::readVariables(store)) {
        return false;
    }
    systemType_ = store.get(Var::kExchangedSystemType);
    systemId_ = store.get(Var::kExchangedSystemId);
    serieKey_ = store.getRecord<SerieKey>(Var::kSerieKey);
    serieName_ = store.get(Var::kSerieName);
    presentationMode_ = store.get(Var::kExchangedPresentationMode);
    insulationDisplayMode_ = store.get(Var::kExchangedInsulationMode);
    // A store without these colours gives white.
    styles_.doubleLine.first.colour = store.get(Var::kExchangedFirstColour, kWhite);
    styles_.doubleLine.second.colour = store.get(Var::kExchangedSecondColour, kWhite);

    for (int index = 0; index < std::ssize(kCalculatedValues); ++index) {
        calculated_.*kCalculatedValues[index] =
            store.get(Var::kExchangedCalculatedValues.plus(index));
    }
    // The same pairs as in writing, with source and target swapped; a variable that is absent from
    // the store is also erased from the object.
    forEachRenumberedVariable(
        [&](auto own, auto exchanged) { copyVariable(store, exchanged, variables_, own); });

    // A missing elevation is erased here, whereas a missing floor origin leaves the old floor in
    // place.
    copyVariable(store, Var::kFloorElevation, variables_, Var::kFloorElevation);
    copyFloor(store, variables_);
    // Without a floor in the store, the direction is not touched here.
    if (store.exists(Var::kFloorOrigin)) {
        // The floor's X axis has taken the place of the direction.
        setDirection(AcGeVector3d::kZAxis);
    }
    return true;
}
