#pragma once

#include <cstdint>
#include <vector>

#include "platform/host/database/object_id.h"
#include "platform/host/geometry/point.h"
#include "platform/libraries/util/strings.h"

/// One object that a search has found.
struct SearchHit {
    char partType = 0;           ///< 0 for what is no part.
    std::int16_t systemId = -1;  ///< -1 for what is no pathway object.
    AcDbObjectId id;
    AcGePoint3d point;

    /// Whether one looks along a linear part. Its ends are known then, the nearer first.
    bool endOn = false;
    AcGePoint3d firstEndPoint;
    AcGePoint3d secondEndPoint;
    ustr kindText;  ///< Such as "Segment".
};

/// Lets the user say which of several hits was meant.
class SearchHitChooser {
public:
    static constexpr int kChosen = 0;
    static constexpr int kCancelled = 1;
    /// Of any list from which the user chooses an object.
    static constexpr std::size_t kMostRows = 100;

    /// The hits must outlive the choice.
    void setHits(const std::vector<SearchHit>* hits) { hits_ = hits; }
    /// A single hit is taken without asking; of many, the first hundred are offered. Without any
    /// the answer is `kCancelled`.
    int choose(AcDbObjectId& id) const;

private:
    const std::vector<SearchHit>* hits_ = nullptr;
};
