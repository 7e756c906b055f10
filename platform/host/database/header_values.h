#pragma once

#include <cstdint>

#include "platform/host/database/color.h"
#include "platform/host/database/object_id.h"
#include "platform/host/error_status.h"
#include "platform/host/geometry/point.h"

class AcDbDwgFiler;

/// The settings that are saved with a drawing. Undo takes back all but the tab that shows.
struct HeaderValues {
    AcDbObjectId currentLayer;
    AcDbObjectId currentLinetype;
    AcDbObjectId currentTextStyle;
    AcDbObjectId currentLayout;  ///< The one that shows when `tileMode` is off; null for the first.
    AcCmColor currentColor;
    AcDb::LineWeight currentLineWeight = AcDb::kLnWtByLayer;
    double elevation = 0;
    double angleBase = 0;
    bool anglesClockwise = false;
    bool limitsCheck = false;
    std::int16_t dragMode = 2;
    bool tileMode = true;
    bool savesProxyGraphics = true;
    AcGePoint3d insertionBase;
    AcGePoint3d ucsOrigin;
    AcGeVector3d ucsXAxis{1, 0, 0};
    AcGeVector3d ucsYAxis{0, 1, 0};

    bool operator==(const HeaderValues&) const = default;

    Acad::ErrorStatus dwgOut(AcDbDwgFiler& filer) const;
    Acad::ErrorStatus dwgIn(AcDbDwgFiler& filer);
};
