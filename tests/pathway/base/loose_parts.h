/*
 * Gives tests bare parts and passes them round by id, not by pointer. A part is made and appended
 * to model space, then reopened for each change, and links are written on both sides because a
 * walk may arrive from either.
 */
#pragma once

// Parts that are put into the drawing and linked by hand, with nothing fitted to anything.

#include <gmock/gmock.h>

#include "drawing/appending.h"
#include "pathway/segment/segment.h"
#include "platform/host/database/open_object.h"
#include "tests/support/product/product_fixture.h"

inline constexpr int kSupply = 1;
inline constexpr int kExtract = 2;
inline constexpr int kHeating = 11;

template <class Part = ZIRNPathwayObject>
AcDbObjectPointer<Part> opened(AcDbObjectId id) {
    return AcDbObjectPointer<Part>(id);
}

template <class Part = ZIRNPathwayObject>
AcDbObjectPointer<Part> edited(AcDbObjectId id) {
    return AcDbObjectPointer<Part>(id, AcDb::kForWrite);
}

template <class Part, class... Arguments>
AcDbObjectId added(const Arguments&... arguments) {
    const auto part = acdbNewObject<Part>(arguments...);
    // Decided at compile time, so a class without setSystemId can be added too.
    if constexpr (std::is_base_of_v<ZIRNPathwayObject, Part>) {
        part->setSystemId(kSupply);
    }
    AcDbObjectId id;
    EXPECT_EQ(appendToModelSpace(id, part.get()), Acad::eOk);
    return id;
}

inline AcDbObjectId addedDuct(const AcGePoint3d& from = {0, 0, 2500},
                              const AcGePoint3d& to = {1000, 0, 2500},
                              SizeTriple size = {SizeShape::kRound, 250, 250}) {
    const AcDbObjectId id = added<ZIRNPathwaySegment>(from, to, AcGeVector3d::kZAxis);
    // The pointer closes at the end of the statement, which leaves the duct free for the next
    // opening for write.
    edited(id)->setDuctSize(size);
    edited(id)->setProductCode(size.isRectangular() ? "RECT" : "SPIRO");
    return id;
}

inline void linkInARow(const std::vector<AcDbObjectId>& ids) {
    // A list of one or none links nothing. Naming an id again later in the list closes a ring.
    for (std::size_t index = 1; index < ids.size(); ++index) {
        edited(ids[index - 1])->addConnection(ids[index]);
        edited(ids[index])->addConnection(ids[index - 1]);
    }
}
