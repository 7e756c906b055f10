#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "platform/records/project_records.h"
#include "platform/records/viewport_records.h"
#include "project/system_record.h"
#include "store/variable_store.h"

inline constexpr std::int16_t kDefaultProjectColour = 7;
/// In place of a colour index: the drawing overrides no colours.
inline constexpr std::uint16_t kNoOverrideColour = 65535;

/// What the user sets for a whole drawing.
struct DrawingPreferences {
    bool autoHide = false;  ///< Viewports that ask for it are hidden anew at each save.
    double viewTolerance = 5.0;
    bool viewAlignedTexts = false;
    ustr linetypeName;  ///< Overrides the linetypes of all product objects; empty for none.
    std::uint16_t colour = kNoOverrideColour;
    /// Product objects in external references show as they were saved in model space.
    bool xrefObjectsAsSaved = false;

    bool operator==(const DrawingPreferences&) const = default;
};

/// How product objects are shown where no viewport says otherwise, and what else the user sets.
struct ProjectOptions {
    double searchCircleSize = 20.0;
    /// Presentation of ducts and of pipes, then their insulation: 1 with the part, 3 alone.
    std::array<std::int8_t, 4> modeFlags{2, 1, 1, 2};
    std::int16_t openEndArrows = 1;
    std::uint16_t displayFlags = 0x111;  ///< centre lines, and four exclusive choices
    double displayScale = 1.0;           ///< size of symbols
    double centreLineMinDiameter = 0.0;
    double realDiameterAbove = 50.0;  ///< larger pipes are drawn with their real diameter
    std::int16_t showFloorRectangle = 1;
    std::int16_t drawSectionMarkBoundary = 1;
    std::int16_t overrideColour = -1;
    /// By name, because a record is also read while its drawing is not the working one.
    ustr displayLinetypeName;
    bool autoHide = false;
    bool viewAlignedTexts = false;
    bool drawingOptionFlag = false;  ///< `DrawingPreferences::xrefObjectsAsSaved`
    /// Ten lists of at most `kLongestTableList` values, none of them 0.
    std::array<std::vector<std::int32_t>, 10> table;

    static constexpr std::size_t kLongestTableList = 2001;

    bool operator==(const ProjectOptions&) const = default;
};

/// The design options of the four piping disciplines, in the order in which they are filed.
struct OptionBlocks {
    OptionBlock sewer;
    OptionBlock heating;
    OptionBlock water;
    OptionBlock sprinkler;

    static OptionBlocks defaults();
};

/// The plain data of a live or a stored `ZIRNProject`: all that is filed, but for the hide models.
struct ProjectRecord {
    ustr projectName;
    std::int16_t drawingNumber = 0;
    /// The floor's origin and its size. Only their heights are filed.
    AcGePoint3d referencePointA;
    AcGePoint3d referencePointB;
    double legacyHeight1 = 0.0;
    double legacyHeight2 = 0.0;
    std::array<std::int16_t, 6> clearedWords{};

    AcDbObjectId layerId;
    AcDbObjectId defaultLinetypeId;
    std::int16_t settingWord = 300;
    std::int16_t defaultColor = kDefaultProjectColour;
    AcDbObjectId textStyleId;
    double textHeight = 175.0;
    vyldesignoptionstype currentSelection;
    OptionBlocks optionBlocks = OptionBlocks::defaults();

    std::int32_t recordStamp = ReleaseStamp::kCurrentRecord;
    /// The release whose conversions the drawing has had.
    std::int32_t dataStamp = ReleaseStamp::kCurrentRelease;
    std::int32_t savedByStamp = ReleaseStamp::kCurrentRelease;

    /// Their full names are a variable, by index.
    std::vector<SystemRecord> systems;
    ProjectOptions options;
    QVar2 variables;
    std::vector<ViewportRecord> viewportRecords;
};
