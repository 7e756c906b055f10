#pragma once

#include <vector>

#include "editing/repair/id_list.h"

/// Where a set of parts is joined to others. The move pass cannot see a turn, so a request that
/// turns the set looks afterwards whether it has torn anything. Works in the current transaction.
class CutJoints {
public:
    CutJoints() = default;
    /// Before the parts are turned.
    explicit CutJoints(const IdList& parts);

    /// Whether the two parts of each joint meet, and no run of the set has had to give way for it.
    bool areWhole() const;

private:
    struct Joint {
        AcDbObjectId inside;
        AcDbObjectId outside;
        double length;  ///< Of the part inside; 0 for what is no run.
    };

    std::vector<Joint> joints_;
};
