// What a run knows of its serie, and what it tells property fields and LIST.

#include <algorithm>
#include <cmath>
#include <numbers>

#include "drawing/coordinates/user_coordinates.h"
#include "drawing/text/label_text.h"
#include "drawing/text/messages.h"
#include "parts/volume_totals.h"
#include "pathway/base/property_fields.h"
#include "pathway/base/serie_parts.h"
#include "pathway/segment/segment.h"
#include "platform/host/database/database.h"
#include "platform/libraries/ser/zirn_ser.h"

namespace {

// Turns the geometry and serie data of a run into texts, a minimum length and a volume. A property
// field goes from formatPropertyValue to fieldText, which answers with a text, with an empty text
// when there is no sensible value, or with nothing, and only the last sends the question to the
// base. Questions about the serie go to its library with the kind of system and the product code.
// LIST prints the end points in user coordinates and chooses its form of length and angle by how
// the user's plane is tilted.
constexpr double kPerMille = 1000;
constexpr double kMillimetresPerMetre = 1000;
constexpr int kFlowDigits = 2;

/// The per-mille sign of the drawing fonts, and the field that stands for it.
constexpr char16_t kPerMilleSign = 0x89;
constexpr PropertyCode kPerMilleField = propertyCode('\x89', '\x89');

/// The top and bottom of a steeper run are its ends.
constexpr double kSteepestSlope = 3 * std::numbers::pi / 8;
/// A calculated level below this says that there is none.
constexpr double kLowestLevel = -99999.99;

double degrees(double radians) {
    return radians * 180 / std::numbers::pi;
}

// Rise over length in plan, in whole per mille: 0.02 up for each 1 along gives 20. A fall reads
// the same as a rise. A vertical run has no length in plan to divide by and gets an empty text.
ustr slopeText(const ZIRNPathwaySegment& run) {
    const AcGeVector3d along = run.getXDirection();
    const AcGeVector2d inPlan = along.convert2d();
    return inPlan.isZeroLength() ? ustr()
                                 : fixedText(kPerMille * std::abs(along.z) / inPlan.length(), 0);
}

ustr levelText(const ZIRNPathwaySegment& run, LevelField field, const PropertyFormat& format) {
    if (run.calculatedValues().value7 < kLowestLevel) {
        return {};
    }
    AcGePoint3d centre = run.position();
    double half = halfHeightOf(run.getPort(ZIRNPathwaySegment::kEndPort));
    // Systems from this type on keep the plain half height and the centre, whatever their slope.
    if (run.systemType() < SystemType::kOffset) {
        // Rounding may bring the z of a vertical unit vector slightly above 1, where asin has no
        // result.
        const double slope = std::asin(std::min(1.0, std::abs(run.getXDirection().normal().z)));
        if (slope > kSteepestSlope) {
            // Above 67.5 degrees top and bottom are reckoned from the centre by half the length,
            // and the reference point is not used.
            half = run.lengthFactor() / 2;
        } else {
            // A tilted section reaches further up and down: a half height of 100 at 60 degrees
            // becomes 200. The cosine cannot come near zero here, since steeper runs took the
            // other branch.
            half /= std::cos(slope);
            if (format.useReferencePoint) {
                // On a sloping run the level depends on the place, so it is taken at the reference
                // point if the axis has a point there, and otherwise at the centre.
                centre = run.axisPointUnder(format.referencePoint).value_or(centre);
            }
        }
    }
    return field.text(field.pick(run.levelAboveFloor(centre), half, half), run.floorElevation());
}

/// Nothing for a field that is the base's to answer.
std::optional<ustr> fieldText(const ZIRNPathwaySegment& run, PropertyCode code,
                              const PropertyFormat& format) {
    const double length = run.lengthFactor();
    switch (code) {
        case propertyCode("SR"):
            return slopeText(run);
        case kPerMilleField:
            return ustr(1, kPerMilleSign);
        case propertyCode("MA"):
            return run.variables().get(Var::kSerieProductText);
        case propertyCode("IM"):
            return run.variables().get(Var::kInsulationText);
        case propertyCode("L1"):
            return fixedText(format.scale * length, format);
        case propertyCode("P9"):
            // Pressure drop for each metre, from a length in millimetres: a drop of 120 over 4000
            // gives 30. A run of no length gets an empty text instead of a division by zero.
            return length > 0 ? fixedText(run.pressureDrop() * kMillimetresPerMetre / length, 1)
                              : ustr();
        case propertyCode("X1"):
            return zptube_userfield1(run.systemType(), run.getProductCode(),
                                     run.getDuctSize().first);
        case propertyCode("Q4"):
            // Below the first pipe type the run gives no answer of its own, so the base is asked.
            if (run.baseSystemType() < SystemType::kFirstPipeType) {
                return std::nullopt;
            }
            return formatSignificant(run.sizingFlow() * kSecondsPerHour, kFlowDigits);
        default:
            // Level fields are recognised by their code at run time and so cannot be cases of the
            // switch. Whatever is no level is tried as a size.
            if (const std::optional<LevelField> level = LevelField::of(code)) {
                return levelText(run, *level, format);
            }
            return sizeFieldText(code, run, format);
    }
}

void listLengthAndAngles(const ZIRNPathwaySegment& run) {
    // Without a working database the world axes stand in for the user's.
    const AcDbDatabase* database = acdbWorkingDatabase();
    const AcGeVector3d xAxis = database ? database->ucsxdir() : AcGeVector3d::kXAxis;
    const AcGeVector3d yAxis = database ? database->ucsydir() : AcGeVector3d::kYAxis;
    const AcGeVector3d zAxis = xAxis.crossProduct(yAxis);
    const AcGeVector3d along = run.getXDirection();

    // The user's plane is then parallel to the world's XY plane, even if turned about Z, and one
    // line with the full length is enough.
    if (zAxis.isCodirectionalTo(AcGeVector3d::kZAxis)) {
        printMessage("  Length =%9.4f,  Angle in XY Plane = %6.0f\n", run.lengthFactor(),
                     degrees(xAxis.angleTo(along, AcGeVector3d::kZAxis)));
        return;
    }
    // In a tilted system the run is first projected onto the user's plane, which shortens it: 1000
    // at 60 degrees to the plane shows as 500. The full length follows on its own line.
    const AcGeVector3d inPlane = (run.endPoint() - run.startPoint()).orthoProject(zAxis);
    printMessage("  In current UCS, Length =%9.4f,  Angle in XY Plane = %6.0f\n", inPlane.length(),
                 degrees(xAxis.angleTo(inPlane, zAxis)));
    printMessage("  3D Length =%9.4f,  Angle from XY Plane = %6.0f\n", run.lengthFactor(),
                 degrees(along.angleTo(inPlane, AcGeVector3d::kYAxis)));
}

}  // namespace

// The serie.

double ZIRNPathwaySegment::minimumLength() const {
    return vyl_serie_get_min_len(ser_kindOfSystemType(systemType()), getProductCode(), size_,
                                 lockFlags());
}

// Succeeds in every case and takes no notice of the alignment. The cached geometry is dropped
// before the serie's name and id are refreshed.
bool ZIRNPathwaySegment::redimension(bool /*align*/) {
    dropCachedGeometry();
    refreshSerieName();
    refreshSerieId(*this);
    return true;
}

// The recovery runs even when the base reports a failure, and the status returned is still the
// base's.
int ZIRNPathwaySegment::reloadSerieData() {
    const int status = ZIRNPathwayObject::reloadSerieData();
    recoverSerieData(*this);
    return status;
}

// Stores the flag for continuous drawing, despite the general name.
void ZIRNPathwaySegment::updateProductVariable() {
    storeContinuousFlag(*this);
}

void ZIRNPathwaySegment::updateProductRecord() {
    storeSerieProductText(*this);
}

// This one stores the insulation text, which the field IM shows. The product text of the serie is
// the business of updateProductRecord.
void ZIRNPathwaySegment::updateProductText() {
    storeInsulationText(*this);
}

ustr ZIRNPathwaySegment::getDescriptionText() const {
    return ser_descriptionText(ser_kindOfSystemType(systemType()), getProductCode());
}

ustr ZIRNPathwaySegment::getSerieProductText() const {
    return ser_productText(ser_kindOfSystemType(systemType()), getProductCode());
}

void ZIRNPathwaySegment::collectForSection(VolumeTotals& totals) const {
    // The volume counts the inner diameter, not the nominal size. A bore of 100 over a length of
    // 1000 gives about 7,853,982.
    const double bore = ser_innerDiameter(SerieKind::kPipe, getProductCode(), size_.first);
    totals.addRunVolume(std::numbers::pi / 4 * bore * bore * length_,
                        static_cast<std::int16_t>(systemType()));
}

// Texts.

bool ZIRNPathwaySegment::formatPropertyValue(PropertyCode code, ustr& text,
                                             const PropertyFormat& format) const {
    std::optional<ustr> own = fieldText(*this, code, format);
    // An empty text is an answer too and returns true. Only a missing one goes on to the base.
    if (!own) {
        return ZIRNPathwayObject::formatPropertyValue(code, text, format);
    }
    text = std::move(*own);
    return true;
}

void ZIRNPathwaySegment::list() const {
    ZIRNPathwayObject::list();
    AcGePoint3d from = startPoint();
    AcGePoint3d to = endPoint();
    wcsToUcs(from);
    wcsToUcs(to);
    printMessage("  from point, X=%9.4f  Y=%9.4f  Z=%9.4f\n", from.x, from.y, from.z);
    printMessage("    to point, X=%9.4f  Y=%9.4f  Z=%9.4f\n", to.x, to.y, to.z);
    listLengthAndAngles(*this);
    // Both points were converted in place above, so the differences are along the user's axes and
    // not the world's.
    const AcGeVector3d delta = to - from;
    printMessage("  Delta X =%9.4f, Delta Y = %9.4f, Delta Z =%9.4f\n", delta.x, delta.y, delta.z);
}
