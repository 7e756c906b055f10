#pragma once

// Texts of property fields that several classes of the network answer alike.

#include <optional>

#include "parts/texts/property_code.h"
#include "platform/libraries/util/strings.h"
#include "platform/records/size_records.h"

class ZIRNPathwayObject;

/// Flows are kept in l/s, and some fields show them by the hour.
inline constexpr double kSecondsPerHour = 3600;
inline constexpr double kCubicMetresPerHour = 3.6;  ///< In a litre a second.

/// With the format's width and precision. Its scale is the caller's to apply.
ustr fixedText(double value, const PropertyFormat& format);
ustr fixedText(double value, int precision);

/// For "DC", "DD" and "Dd": "600x300", or a diameter, bare or behind one of the two signs.
ustr sizeText(PropertyCode code, SizeTriple size, const PropertyFormat& format);
/// The object's size for those three, and for "LS" while it is locked; else nothing.
std::optional<ustr> sizeFieldText(PropertyCode code, const ZIRNPathwayObject& object,
                                  const PropertyFormat& format);

/// For "A1" and "A2": the setting of a valve or damper; empty when it has none.
ustr settingText(float setting, const PropertyFormat& format);

/// For "KV": the flow coefficient of a flow in l/s at a pressure drop in Pa.
ustr flowCoefficientText(float flow, float pressureDrop);

/// What one of "HT", "HC", "HB", "H1", "H2" and "H3" asks for.
struct LevelField {
    enum class Side { kTop, kCentre, kBottom };

    /// Nothing for any other code.
    static std::optional<LevelField> of(PropertyCode code);

    Side side = Side::kCentre;
    /// In metres, with the floor's elevation added; else in millimetres above the floor.
    bool absolute = false;

    /// Of a part that reaches `above` and `below` its centre.
    double pick(double centre, double above, double below) const;
    /// Whole millimetres, or metres with two decimals; empty without the elevation that it needs.
    ustr text(double levelAboveFloor, std::optional<double> floorElevation) const;
};

/// The finite number that the text is, blanks around it aside; else nothing.
std::optional<double> parseAttributeNumber(std::u16string_view text);
