#pragma once

#include <string_view>
#include <vector>

#include "platform/host/database/object_id.h"
#include "platform/host/geometry/point.h"

/// The last question of an edit also takes the word "Copy": the edit then goes to copies, and the
/// originals stay.
class CopyOption {
public:
    AcGePoint3d askPoint(std::string_view what, const AcGePoint3d& base);
    double askReal(std::string_view what);

    /// The entities themselves, or if so asked, copies that are made now.
    std::vector<AcDbObjectId> targets(const std::vector<AcDbObjectId>& selection) const;

private:
    template <class Value, class Ask>
    Value askUntilAnswered(std::string_view what, Ask ask);

    bool copies_ = false;
};
