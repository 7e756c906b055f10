/*
 * Looks up a part's serie in the catalogue by the kind of its system type and its product code,
 * and copies the answers into the part. The store functions write nothing when the lookup fails,
 * so earlier copies survive. In that case takeSerie and takeInsulationData fill gaps from another
 * part, without replacing what is there. The size functions convert between a pipe's DN and its
 * outer diameter, and the record functions build on them, so a record needs its system type before
 * its size is filled.
 */
#include "pathway/base/serie_parts.h"

#include <algorithm>
#include <limits>

#include "drawing/styles/symbol_tables.h"
#include "parts/part_line_styles.h"
#include "pathway/base/pathway_object.h"
#include "platform/host/geometry/angle.h"
#include "platform/libraries/qgeom/directions.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/util/classify.h"
#include "platform/records/part_record.h"

namespace {

/// The layer kind of line kinds that are drawn unbroken.
constexpr std::int32_t kContinuousStyle = 2;

/// An up side that is shorter, or nearer to the X direction, does not say what is up.
constexpr double kShortestUp = 0.1;
constexpr double kLeastUpAngle = AcGe::toRadians(5);

std::uint16_t withClearance(int dimension, std::int64_t clearance, int insulation) {
    // The lower bound leaves 1 once the insulation on both sides is added. With size 100,
    // clearance -80 and insulation 20, the sum of -60 is raised to -39, and -39 + 40 = 1. The
    // 64-bit clearance keeps the doubling from overflowing.
    const auto wanted = std::max<std::int64_t>(dimension + 2 * clearance, 1 - 2 * insulation);
    // Inside thick insulation the size may turn negative: the shape library reads it as signed.
    using Limits = std::numeric_limits<std::int16_t>;
    // Clamping to the signed range first keeps the sign recoverable after the cast: -39 is stored
    // as 65497 and reads back as -39.
    return static_cast<std::uint16_t>(
        std::clamp<std::int64_t>(wanted, Limits::min(), Limits::max()));
}

const SerieRow* serieOf(const ZIRNPathwayObject& part) {
    return ser_findSerie(ser_kindOfSystemType(part.systemType()), part.getProductCode());
}

// A device id that was entered by hand does not depend on the serie, so it stays.
void forgetSerie(ZIRNPathwayObject& fitting) {
    fitting.setSerieId({});
    fitting.writableVariables().erase(Var::kSerieProductText);
    fitting.writableVariables().erase(Var::kDrawnContinuous);
    if (!fitting.isDeviceIdManual()) {
        fitting.setDeviceIdFormat({});
    }
}

// Only a manual id that is empty counts as missing; an automatic one counts as present whatever
// its text.
bool hasDeviceId(const ZIRNPathwayObject& part) {
    return !part.isDeviceIdManual() || !part.deviceId().empty();
}

template <VariableKind Kind>
void takeMissing(QVar2& store, Variable<Kind> variable, const QVar2& from) {
    // A variable at its default value counts as missing, so a stored 0 or empty text is filled
    // too.
    if (store.get(variable) == VariableValue<Kind>()) {
        store.setUnlessBlank(variable, from.get(variable));
    }
}

void takeMissingSerieData(ZIRNPathwayObject& fitting, const ZIRNPathwayObject& run) {
    if (fitting.serieId().empty()) {
        fitting.setSerieId(run.serieId());
    }
    takeMissing(fitting.writableVariables(), Var::kSerieProductText, run.variables());
    // The flag passes on only to fittings with exactly two ports; with any other number they keep
    // their own.
    if (fitting.getPortCount() == 2 && fitting.variables().get(Var::kDrawnContinuous) == 0) {
        fitting.writableVariables().set(Var::kDrawnContinuous,
                                        run.variables().get(Var::kDrawnContinuous));
    }
    if (!hasDeviceId(fitting) && !run.isDeviceIdManual()) {
        deviceIdFormatType format;
        run.getDeviceIdFormat(format);
        // The fitting takes over how the run's id is formatted, but not the id text itself.
        format.deviceId = u"";
        fitting.setDeviceIdFormat(format);
    }
}

}  // namespace

bool isSerieKnown(const ZIRNPathwayObject& part) {
    return serieOf(part) != nullptr;
}

bool isInsulationKnown(const ZIRNPathwayObject& part) {
    const SerieKey key = part.serieKey();
    return !key.isInsulated() || ser_insulationName(ser_kindOfSystemType(part.systemType()), key);
}

void storeContinuousFlag(ZIRNPathwayObject& part) {
    if (const SerieRow* serie = serieOf(part)) {
        // A flag of 0 is written as well, so that one from an earlier serie does not linger.
        part.writableVariables().set(Var::kDrawnContinuous, serie->continuous);
    }
}

void storeSerieProductText(ZIRNPathwayObject& part) {
    if (isSerieKnown(part)) {
        part.writableVariables().setUnlessBlank(Var::kSerieProductText, part.getSerieProductText());
    }
}

void storeInsulationText(ZIRNPathwayObject& part) {
    if (isInsulationKnown(part)) {
        part.writableVariables().setUnlessBlank(
            Var::kInsulationText,
            ser_insulationProductText(ser_kindOfSystemType(part.systemType()), part.serieKey()));
    }
}

void refreshSerieId(ZIRNPathwayObject& part) {
    if (const SerieRow* serie = serieOf(part)) {
        part.setSerieId(utf82TCHAR(serie->id));
    }
}

/// Nearly every part of a drawing that is opened lacks nothing, so only what can be there is asked
/// for.
void recoverSerieData(ZIRNPathwayObject& part) {
    refreshSerieId(part);
    const QVar2& variables = part.variables();
    if (!variables.exists(Var::kSerieProductText)) {
        part.updateProductRecord();
    }
    if (part.serieKey().isInsulated() && !variables.exists(Var::kInsulationText)) {
        part.updateProductText();
    }
    const SerieRow* serie = serieOf(part);
    // Only a serie with a flag other than 0 can leave something to recover here; for the others a
    // stored 0 is already right.
    if (serie && serie->continuous != 0 && variables.get(Var::kDrawnContinuous) == 0) {
        part.updateProductVariable();
    }
    if (!hasDeviceId(part)) {
        part.updateDeviceId();
    }
}

void takeSerie(ZIRNPathwayObject& fitting, const astr& code, const ZIRNPathwayObject* run) {
    // The comparison must come before the new code is set. Forgetting the old serie first also
    // matters for the run's data, which fills only what is empty: old texts would otherwise block
    // it.
    if (code != fitting.getProductCode()) {
        forgetSerie(fitting);
    }
    fitting.setProductCode(code);
    refreshSerieId(fitting);
    // The lookup uses the product code that was set above, so this test cannot move up.
    if (run && !isSerieKnown(fitting)) {
        takeMissingSerieData(fitting, *run);
    }
}

void takeInsulationData(ZIRNPathwayObject& part, const ZIRNPathwayObject& other) {
    if (isInsulationKnown(part)) {
        return;
    }
    if (part.serieName().empty()) {
        part.setSerieName(other.serieName());
    }
    takeMissing(part.writableVariables(), Var::kInsulationText, other.variables());
}

void applyContinuousFlag(const ZIRNPathwayObject& part, PartLineStyles& styles) {
    AcDbObjectId continuous;
    // Pipes are left alone, as is any part when the drawing does not give the continuous linetype.
    // The lookup stands last because it also fills the id that is used below.
    if (part.variables().get(Var::kDrawnContinuous) == 0 ||
        part.baseSystemType() >= SystemType::kFirstPipeType ||
        getLinetypeId(kContinuousLinetypeName, continuous) != Acad::eOk) {
        return;
    }
    const bool usesSpare = !styles.linetypes[PartLineStyles::kSpare].isNull();
    // The bool adds one to the count: the linetypes before the spare one are replaced always, the
    // spare one only if it was set.
    std::fill_n(styles.linetypes.begin(), PartLineStyles::kSpare + usesSpare, continuous);
    styles.extras.fill(kContinuousStyle);
}

SizeTriple drawnSize(SizeTriple size, int baseSystemType) {
    if (Classify::systypeIsPipe(baseSystemType)) {
        // A pipe has its DN first and its outer diameter second, so DN 100 with 110 outside
        // becomes 110 and 110.
        size.first = size.second;
    }
    return size;
}

SizeTriple sizeForRecord(SizeTriple size, const dwptype& record, int mode) {
    return mode == RecordMode::kGeometry ? drawnSize(size, record.systemType) : size;
}

SizeTriple sizeFromRecord(SizeTriple recorded, SizeTriple own, int baseSystemType) {
    // For a pipe of 100 and 110, a record with 110 and 110 matches the drawn size, and the own
    // size is returned so that the DN of 100 is not lost.
    return recorded == drawnSize(own, baseSystemType) ? own : recorded;
}

SizeTriple enlargedSize(SizeTriple size, int clearance, int insulation) {
    // Without this test, a dimension of 0 would be raised to 1 even when no clearance is asked
    // for.
    if (clearance != 0) {
        size.first = withClearance(size.first, clearance, insulation);
        size.second = withClearance(size.second, clearance, insulation);
    }
    return size;
}

void fillRecordXDirection(dwptype& record, const AcGeVector3d& xDirection) {
    record.xDirection = xDirection;
    const AcGeVector3d up = record.direction;
    // The length is tested first, since a vector near zero has no direction worth comparing. An up
    // side within 5 degrees of the X direction is replaced by a perpendicular.
    if (up.length() < kShortestUp || gm_isParallel(up, xDirection, kLeastUpAngle)) {
        record.direction = gm_perpendicular(xDirection);
    }
}

void fillRecordSize(dwptype& record, SizeTriple size, int mode) {
    record.size = sizeForRecord(size, record, mode);
    record.sizeSet = 1;
    if (mode == RecordMode::kReport) {
        const SerieKind kind = ser_kindOfSystemType(record.systemType);
        // The catalogue is asked with the size as passed in, whose first value is a pipe's DN. The
        // record's product code must be filled by now.
        const std::string code = record.productCode.str();
        record.dn = static_cast<std::int16_t>(ser_nominalSize(kind, code, size.first));
        record.innerDiameter = static_cast<float>(ser_innerDiameter(kind, code, size.first));
        record.outerDiameter = static_cast<float>(ser_outerDiameter(kind, code, size.first));
    }
}
