/*
 * Turns sizes, valve settings, flows and levels into the texts that property fields show. Plain
 * numbers go through the two fixedText overloads, while the flow coefficient has a formatter of
 * its own. sizeFieldText and LevelField::of answer nullopt for a code that is not theirs, whereas
 * an empty text means that the code was understood but there is no value. For a level, the path
 * runs from of, which reads the code, through pick, which chooses the height, to text.
 */
#include "pathway/base/property_fields.h"

#include <cmath>

#include "drawing/text/label_text.h"
#include "drawing/text/text_conversion.h"
#include "pathway/base/pathway_object.h"
#include "platform/windows/text.h"

// Pads with leading blanks up to the width: 3.14159 with width 6 and precision 2 becomes two
// blanks and 3.14.
ustr fixedText(double value, const PropertyFormat& format) {
    return formatText(u"%*.*f", format.width, format.precision, value);
}

ustr fixedText(double value, int precision) {
    return formatText(u"%.*f", precision, value);
}

ustr sizeText(PropertyCode code, SizeTriple size, const PropertyFormat& format) {
    const ustr first = fixedText(size.first, format);
    if (size.shape != SizeShape::kRound) {
        return first + u"x" + fixedText(size.second, format);
    }
    switch (code) {
        case propertyCode("DD"):
            return u"Ø" + first;
        case propertyCode("Dd"):
            return u'\x98' + first;  // Where the older shape fonts have the diameter sign.
        default:
            return first;
    }
}

std::optional<ustr> sizeFieldText(PropertyCode code, const ZIRNPathwayObject& object,
                                  const PropertyFormat& format) {
    const bool isLocked = (object.lockFlags() & LockFlag::kSize) != 0;
    if (code == propertyCode("DC") || code == propertyCode("DD") || code == propertyCode("Dd") ||
        (code == propertyCode("LS") && isLocked)) {
        return sizeText(code, object.getDuctSize(), format);
    }
    return std::nullopt;
}

ustr settingText(float setting, const PropertyFormat& format) {
    constexpr float kNoSetting = -9999;
    /// A little less than a tenth, which a stored 3.1 falls short of.
    constexpr double kRoundedAway = 0.0999;
    if (setting <= kNoSetting) {
        return {};
    }
    // Only values just above a whole number lose their decimals: 3.05 becomes 3, while 3.1, stored
    // as about 3.0999999, keeps them.
    if (std::abs(setting - std::trunc(setting)) < kRoundedAway) {
        return fixedText(setting, 0);
    }
    const int precision = std::abs(setting) < 10 ? 1 : format.precision;
    return fixedText(setting, {.width = format.width, .precision = precision});
}

ustr flowCoefficientText(float flow, float pressureDrop) {
    const float cubicMetresPerHour = flow * static_cast<float>(kCubicMetresPerHour);
    const float bar = pressureDrop * 1e-5f;
    // A flow of 1 l/s is 3.6 m³/h, and at 10000 Pa, or 0.1 bar, that gives 3.6 / 0.316, about
    // 11.4. Without a positive pressure drop the coefficient is 0, which avoids a division by
    // zero.
    return formatSignificantTwoDecimals(bar > 0 ? cubicMetresPerHour / std::sqrt(double{bar}) : 0,
                                        2);
}

std::optional<LevelField> LevelField::of(PropertyCode code) {
    switch (code) {
        case propertyCode("HT"):
            return LevelField{Side::kTop, false};
        case propertyCode("HC"):
            return LevelField{Side::kCentre, false};
        case propertyCode("HB"):
            return LevelField{Side::kBottom, false};
        case propertyCode("H1"):
            return LevelField{Side::kTop, true};
        case propertyCode("H2"):
            return LevelField{Side::kCentre, true};
        case propertyCode("H3"):
            return LevelField{Side::kBottom, true};
        default:
            return std::nullopt;
    }
}

double LevelField::pick(double centre, double above, double below) const {
    return side == Side::kTop ? centre + above : side == Side::kBottom ? centre - below : centre;
}

ustr LevelField::text(double levelAboveFloor, std::optional<double> floorElevation) const {
    if (!absolute) {
        return fixedText(levelAboveFloor, 0);
    }
    // Both values are in millimetres until here: 2500 above a floor at 3000 gives 5.50.
    return floorElevation ? fixedText((levelAboveFloor + *floorElevation) * 0.001, 2) : ustr();
}

std::optional<double> parseAttributeNumber(std::u16string_view text) {
    return win::strictNumber<double>(wideToAstr(win::trimmed(text)));
}
