#pragma once

#include <map>

#include "platform/host/database/object_id.h"

/// The pathway object that was placed last, for each drawing and system type. Supply and extract
/// air count as one type.
class LastObject {
public:
    /// Under the working drawing. Ignores what does not open as a pathway object.
    void set(AcDbObjectId id);

private:
    std::map<const AcDbDatabase*, std::map<int, AcDbObjectId>> byDrawing_;
};

/// The module's. The shell empties it at unloading.
LastObject& lastObject();
