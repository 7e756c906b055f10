#pragma once

#include "platform/host/database/dxf/dxf_text.h"

/// Records of the OBJECTS section that the tables name, and that the drawing lacks.
struct DxfStandardObjects {
    AcDbHandle plotStyle;
    AcDbHandle modelLayout;
    AcDbHandle sparePaperLayout;  ///< Null unless the layout of the first paper was deleted.
};

/// The content of the HEADER section; `nextHandle` lies above every handle of the file.
DxfText dxfHeaderOf(const AcDbDatabase& database, AcDbHandle nextHandle);

/// The content of the TABLES section.
DxfText dxfTablesOf(const AcDbDatabase& database, const DxfStandardObjects& standard,
                    SpareHandles& spare);
