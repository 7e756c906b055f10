#pragma once

#include "project/project_record.h"
#include "project/viewports/viewport_options.h"

/// What the pictures that are saved for hosts without the product depend on, besides their parts.
struct PictureSettings {
    ViewportOptions options;
    DrawingPreferences preferences;
    AcGeVector3d viewDirection;

    bool operator==(const PictureSettings& other) const {
        return viewportOptionsEqual(options, other.options, /*ignoreFollow=*/true) &&
               preferences == other.preferences && viewDirection == other.viewDirection;
    }
};
