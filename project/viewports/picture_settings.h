#pragma once

#include "project/project_record.h"
#include "project/viewports/viewport_options.h"

/// What the pictures that are saved for hosts without the product depend on, besides their parts.
struct PictureSettings {
    ViewportOptions options;
    DrawingPreferences preferences;
    AcGeVector3d viewDirection;
    int hiddenLinesRecord = 0;  ///< The viewport record with the lines; 0 when there are none.
    std::uint64_t hiddenLinesRevision = 0;

    bool operator==(const PictureSettings& other) const {
        return viewportOptionsEqual(options, other.options, /*ignoreFollow=*/true) &&
               preferences == other.preferences && viewDirection == other.viewDirection &&
               hiddenLinesRecord == other.hiddenLinesRecord &&
               hiddenLinesRevision == other.hiddenLinesRevision;
    }
};
