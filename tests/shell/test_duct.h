#pragma once

#include "drawing/appending.h"
#include "pathway/segment/segment.h"
#include "tests/support/host/host_fixture.h"

/// A round supply duct along X, in the working drawing.
inline AcDbObjectId appendDuct(const AcGePoint3d& start = {0, 0, 0}) {
    const auto duct = acdbNewObject<ZIRNPathwaySegment>(start, start + AcGeVector3d(1000, 0, 0),
                                                        AcGeVector3d::kZAxis);
    duct->setSerieSelection(1, SystemType::kSupplyAir, SerieKey());
    duct->setDuctSize({SizeShape::kRound, 200, 200});
    AcDbObjectId id;
    requireOk(appendToModelSpace(id, duct.get()));
    return id;
}

/// Selects it in a script.
inline std::string selecting(AcDbObjectId id) {
    return " _H " + id.handle().ascii() + " \"\" ";
}
