// The fields that any pathway object gives to a property text; see docs/property-codes.md.

#include "pathway/base/pathway_object.h"

#include <numbers>

#include "drawing/text/label_text.h"
#include "pathway/base/property_fields.h"
#include "platform/host/database/database.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "project/viewports/display_settings.h"
#include "project/xrefs.h"

namespace {

/// Nothing for a code of another family; the empty text for one that the object has no value for.
using Field = std::optional<ustr>;

// Dividing by this multiplies by 1000, which the velocity in flowField relies on.
constexpr double kKilo = 0.001;
constexpr int kSignificantDigits = 2;
constexpr double kRoomHeight = 2800;

// Empty text and nullopt mean different things here: a code of this family whose value is absent
// yields empty text, which ends the search in formatPropertyValue, while nullopt lets the next
// family try.
Field pressureField(const ZIRNPathwayObject& object, PropertyCode code, double scale) {
    const CalculatedValues& values = object.calculatedValues();
    const QVar2& store = object.variables();
    const int type = object.baseSystemType();
    // Radiators keep the drop that counts for them in secondPressureDrop. DP and P2 follow this
    // choice, but P6 and P8 read pressureDrop for any part type.
    const double ownDrop =
        object.partType() == PartType::kRadiator ? values.secondPressureDrop : values.pressureDrop;
    const bool isCold = type == SystemType::kColdWater;
    const bool isHot = type == SystemType::kHotWater;
    // A hot water system counts as circulating once a circulation flow is stored on the object, so
    // P5 and P6 stay empty on a hot water pipe without one.
    const bool circulates =
        (isHot || type == SystemType::kCirculationWater) && store.exists(Var::kCirculationFlow);
    const bool hasColdFlow = isCold && store.exists(Var::kWaterFlow4);
    // One decimal after scaling to thousands: 12345 at scale 1 becomes 12.3. The arguments are
    // evaluated before the call, so store.get also runs for an absent variable and its result is
    // then dropped.
    const auto kilopascalsIf = [scale](bool known, double pascals) {
        return known ? fixedText(pascals * scale * kKilo, 1) : ustr();
    };

    switch (code) {
        // DP and P2 show the same drop, and only P2 divides it by 1000. Both round to significant
        // digits, unlike the fixed decimal of P3 to P8.
        case propertyCode("DP"):
            return formatSignificant(ownDrop * scale, kSignificantDigits);
        case propertyCode("P1"):
            return formatSignificant(values.value5 * scale * kKilo, kSignificantDigits);
        case propertyCode("P2"):
            return formatSignificant(ownDrop * scale * kKilo, kSignificantDigits);
        case propertyCode("P3"):
            return kilopascalsIf((isCold || isHot) && store.exists(Var::kResult4010),
                                 store.get(Var::kResult4010));
        case propertyCode("P4"):
            return kilopascalsIf((isCold || isHot) && store.exists(Var::kResult4008),
                                 store.get(Var::kResult4008));
        case propertyCode("P5"):
            return kilopascalsIf(circulates, values.value5);
        case propertyCode("P6"):
            return kilopascalsIf(circulates, values.pressureDrop);
        case propertyCode("P7"):
            return kilopascalsIf(hasColdFlow, values.value5);
        case propertyCode("P8"):
            return kilopascalsIf(hasColdFlow, values.pressureDrop);
        case propertyCode("KS"):
            // Stored as a fraction and shown as a whole percentage without a sign, so 0.75 gives
            // 75. The scale is not applied, since this is no pressure.
            return store.exists(Var::kResult4012)
                       ? fixedText(store.get(Var::kResult4012) * 100.0, 0)
                       : ustr();
        default:
            return std::nullopt;
    }
}

/// In mm². The serie's where it knows the product, else that of the nominal size.
double innerAreaOf(const ZIRNPathwayObject& object) {
    if (const double area = object.serieProductValue(); area > 0) {
        return area;
    }
    const SizeTriple size = object.getDuctSize();
    // The leading 1.0 makes the whole product a double, so large sides are not multiplied as
    // integers.
    if (size.isRectangular()) {
        return 1.0 * size.first * size.second;
    }
    const double inner =
        ser_innerDiameter(serieKindOf(object.systemType()), object.getProductCode(), size.first);
    // A result of zero or less means that no inner diameter is known, and the nominal size stands
    // in for it. A diameter of 20 then gives an area of about 314 mm².
    const double diameter = inner > 0 ? inner : size.first;
    return std::numbers::pi / 4 * diameter * diameter;
}

// The flow codes share one sizing flow and differ in the factor applied to it. QV and QZ give the
// same text.
Field flowField(const ZIRNPathwayObject& object, PropertyCode code) {
    const double flow = object.sizingFlow();
    switch (code) {
        case propertyCode("QV"):
        case propertyCode("QZ"):
            return formatSignificant(flow, kSignificantDigits);
        case propertyCode("Q3"):
            return formatSignificant(flow * kCubicMetresPerHour, kSignificantDigits);
        case propertyCode("Q4"):
            return formatSignificant(flow * kSecondsPerHour, kSignificantDigits);
        case propertyCode("VT"): {
            const double area = innerAreaOf(object);
            // With the area in mm², flow times 1000 over area is m/s for a flow in l/s: 0.5
            // through 250 mm² gives 2.0. An area of zero gives empty text instead of a division by
            // zero.
            return area > 0 ? fixedText(flow / kKilo / area, 1) : ustr();
        }
        default:
            return std::nullopt;
    }
}

/// How much of its nominal flow a tap gets, which goes with the root of the pressure.
Field tapFlowField(const ZIRNPathwayObject& object, PropertyCode code) {
    // Unless this is a connected water device with both variables stored, the result is nullopt
    // and not empty text, so the F codes stay open to the later families and the base class.
    const QVar2& store = object.variables();
    if (object.partType() != PartType::kWaterDevice || object.connectionCount() == 0 ||
        !store.exists(Var::kWaterFlow4) || !store.exists(Var::kResult4010)) {
        return std::nullopt;
    }
    // Both percentages are measured against the same stored result; only the pressure compared
    // with it differs.
    const auto percentAt = [&](double pressure) {
        return ZIRNPathwayObject::valueRatioRoot(pressure, store.get(Var::kResult4010));
    };
    const double first = percentAt(object.pressureDrop());
    const double second = percentAt(object.calculatedValues().secondPressureDrop);
    // The codes differ only in form. For 86.6 and 95.2, F0 gives 87, F1 gives 87%, F2 gives 95%
    // and FP gives 87%/95%.
    switch (code) {
        case propertyCode("F0"):
            return fixedText(first, 0);
        case propertyCode("F1"):
            return formatText(u"%0.0f%%", first);
        case propertyCode("F2"):
            return formatText(u"%0.0f%%", second);
        case propertyCode("FP"):
            return formatText(u"%0.0f%%/%0.0f%%", first, second);
        default:
            return std::nullopt;
    }
}

Field levelField(const ZIRNPathwayObject& object, PropertyCode code) {
    // A lambda, so that the level is worked out only once a code of this family has matched.
    const auto level = [&] { return object.levelAboveFloor(object.position()); };
    // Codes that LevelField recognises are settled first, so a case below for one of them would
    // never be reached.
    if (const std::optional<LevelField> field = LevelField::of(code)) {
        return field->text(level(), object.floorElevation());
    }
    switch (code) {
        case propertyCode("HF"):
            return fixedText(level(), 0);
        case propertyCode("HR"):
            // Measured down from a fixed room height, not from the real ceiling. A level of 1100
            // gives 1700, and a level above 2800 gives a negative number.
            return fixedText(kRoomHeight - level(), 0);
        case propertyCode("HW"):
            return fixedText(object.position().z, 0);
        default:
            return std::nullopt;
    }
}

// An object that came in through a referenced drawing belongs to the system owner of that
// reference, not to the database it is shown in.
std::optional<SystemOwner> systemOwnerOf(const ZIRNPathwayObject& object) {
    return object.referenceFile().empty() ? SystemOwner::of(object.database())
                                          : SystemOwner::ofReference(object.referenceFile());
}

// The user code is looked up only while the owner's project is the open one. Otherwise the text is
// empty, with no fallback to the drawing as systemNameOf has.
ustr systemCodeOf(const ZIRNPathwayObject& object) {
    const std::optional<SystemOwner> owner = systemOwnerOf(object);
    return owner && owner->isInOpenProject ? ser_systemUserCode(object.systemId()) : ustr();
}

/// Without its project, a drawing still knows the name that the system had.
ustr systemNameOf(const ZIRNPathwayObject& object) {
    const std::optional<SystemOwner> owner = systemOwnerOf(object);
    if (!owner) {
        return {};
    }
    const ustr ofProject = owner->isInOpenProject ? ser_systemName(object.systemId()) : ustr();
    ProjectDisplaySettings settings;
    SystemDrawInfo stored;
    // The drawing is consulted when the owner names one, or when the project yielded no name.
    // Without a drawing of its own, the owner's info is read from the working database.
    if (owner->drawing || ofProject.empty()) {
        getSystemDrawInfo(owner->drawing ? owner->drawing : acdbWorkingDatabase(),
                          object.systemId(), settings, stored);
    }
    // A name stored in the drawing wins over the one from the project whenever it was read and is
    // not empty.
    return stored.name.empty() ? ofProject : stored.name;
}

Field systemField(const ZIRNPathwayObject& object, PropertyCode code,
                  const PropertyFormat& format) {
    // Scaled and formatted as the caller asked, so IS and the thickness within I1 read alike.
    const auto thickness = [&] {
        return fixedText(object.serieKey().thickness * format.scale, format);
    };
    switch (code) {
        case propertyCode("SY"):
            return systemCodeOf(object);
        case propertyCode("SN"):
            return systemNameOf(object);
        case propertyCode("IS"):
            return thickness();
        case propertyCode("IC"):
            return object.serieName();
        case propertyCode("I1"):
            // Without a serie name the thickness is left out too, so I1 never shows a bare number.
            return object.serieName().empty() ? ustr()
                                              : ustr(object.serieName() + u" " + thickness());
        default:
            return std::nullopt;
    }
}

}  // namespace

bool ZIRNPathwayObject::formatPropertyValue(PropertyCode code, ustr& text,
                                            const PropertyFormat& format) const {
    // The braced list calls the five functions before the loop starts, so each of them must cope
    // with codes of other families. The first field with a value wins, even if its text is empty.
    for (const Field& field :
         {pressureField(*this, code, format.scale), flowField(*this, code),
          tapFlowField(*this, code), levelField(*this, code), systemField(*this, code, format)}) {
        if (field) {
            text = *field;
            return true;
        }
    }
    // Reached only when no family claimed the code; until then text has not been touched.
    return ZIRNPart::formatPropertyValue(code, text, format);
}
