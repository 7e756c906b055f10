#pragma once

#include <cstdint>

#include "platform/host/array.h"
#include "platform/host/database/object_id.h"

using AcDbObjectIdArray = AcArray<AcDbObjectId>;
using AcDbIntArray = AcArray<int>;

namespace AcDb {

enum OpenMode : int { kForRead = 0, kForWrite = 1 };

enum Visibility : std::uint8_t { kVisible = 0, kInvisible = 1 };

enum OsnapMode : int {
    kOsModeEnd = 1,
    kOsModeMid = 2,
    kOsModeCen = 3,
    kOsModeNode = 4,
    kOsModeQuad = 5,
    kOsModeIns = 7,
    kOsModePerp = 8,
    kOsModeTan = 9,
    kOsModeNear = 10,
};

}  // namespace AcDb
