#pragma once

// How the product objects of a drawing are shown: that of the working drawing, or of one that it
// refers to.

#include <array>
#include <cstdint>

#include "platform/host/database/object_id.h"
#include "platform/libraries/util/strings.h"

struct ProjectDisplaySettings {
    AcDbObjectId defaultLinetypeId;
    AcDbObjectId layerId;
    AcDbObjectId secondLinetypeId;
    std::int16_t defaultColor = 0;
    std::int16_t settingWord = 0;
    std::int16_t secondColor = 0;
    double textHeight = 0;
    AcDbObjectId textStyleId;
    /// These four in the project's own codes: see `ProjectOptions::modeFlags`.
    std::int8_t ductInsulation = 0;
    std::int8_t pipeInsulation = 0;
    std::int8_t ductPresentation = 0;
    std::int8_t pipePresentation = 0;
    std::uint32_t displayFlags = 0;
    float centreLineMinDiameter = 0;
    float realDiameterAbove = 0;
    float symbolSize = 0;
    std::int16_t openEndArrows = 0;
    float floorLevel = 0;
    float floorHeight = 0;
    float legacyHeight1 = 0;
    float legacyHeight2 = 0;
    std::int16_t showFloorRectangle = 0;
    std::int16_t drawSectionMarkBoundary = 0;
    /// These two go before an object's own. 65535 and the null id override nothing.
    std::uint16_t overrideColour = 0;
    AcDbObjectId overrideLinetypeId;

    void clear() { *this = {}; }
    /// What holds in a drawing without a project.
    static ProjectDisplaySettings builtIn();
};

/// A system's three colours, by `systemLineIndexOf`, and its full name.
struct SystemDrawInfo {
    std::array<std::int16_t, 3> colours{7, 7, 7};
    ustr name;
};

/// False, with the built-in settings, for null and for a drawing whose project is not loaded.
bool getAnnotationSettings(AcDbDatabase* database, ProjectDisplaySettings& settings);

/// The same, and the system as that drawing knows it. False also for an unknown system, which is
/// white and nameless.
bool getSystemDrawInfo(AcDbDatabase* database, int systemCode, ProjectDisplaySettings& settings,
                       SystemDrawInfo& system);
