#pragma once

// What the user chooses in the dialogs of sections and their marks.

#include <cstdint>

#include "platform/libraries/util/strings.h"

/// Any other value draws a single barb.
namespace SectionArrowStyle {
constexpr std::int16_t kFilled = 1;
constexpr std::int16_t kOpen = 2;
}  // namespace SectionArrowStyle

struct SectionMarkProperties {
    // A mark keeps world levels; its dialog shows those of the floor.
    double lowerLevel = 0;
    double upperLevel = 0;
    /// The section line is the boundary itself, without depth, arrows or labels.
    bool isPolygon = false;
    double depth = 0;
    std::int16_t arrowStyle = 0;
    ustr label;
    double textHeight = 0;  ///< It scales the arrows too.
    ustr textStyleName;
    ustr secondText;  ///< Kept, and not drawn.
    bool hasReference = false;
    double referenceLevel = 0;  ///< Above the floor.

    bool operator==(const SectionMarkProperties&) const = default;
};

/// A section keeps these for its updates. The first six choose what is cut.
struct SectionOptions {
    bool option1 = false;  ///< Architectural objects.
    bool option2 = false;  ///< Cable routes.
    bool option3 = true;   ///< Electrical devices.
    bool option4 = false;  ///< The product's parts.
    bool option5 = false;  ///< All other entities.
    bool option6 = false;  ///< External references.
    bool option7 = false;  ///< Only kept.
    bool option8 = false;  ///< Hidden lines.
    bool option9 = false;  ///< The label names the drawing that the section was cut from.

    bool operator==(const SectionOptions&) const = default;
};

struct SectionUpdateOptions {
    /// The section takes its mark's label, and a polygon's corners.
    bool updateFromMark = true;
    /// Else rebuilt parts keep the values that their labels have shown so far.
    bool takeNewSourceData = true;
    /// Else parts keep their geometry, and only their values are brought up to date.
    bool rebuildParts = true;
};
