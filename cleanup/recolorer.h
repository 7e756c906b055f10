#pragma once

#include <functional>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/host/database/types.h"

class AcDbEntity;

/// The contents of a multiline text, with every inline colour code saying `color`.
std::string withInlineColor(std::string_view contents, int color);

/// Gives entities one colour, and makes all that they show of blocks follow them.
class Recolorer {
public:
    using Spares = std::function<bool(const AcDbEntity&)>;

    /// An entity that is spared is not even opened for write.
    explicit Recolorer(Spares spares) : spares_(std::move(spares)) {}

    /// What cannot be opened for write, a proxy for one, is passed over.
    void recolor(const AcDbObjectIdArray& entities, int color);

private:
    void recolorEntity(AcDbObjectId id, int color);
    void follow(AcDbObjectId block);

    Spares spares_;
    std::set<AcDbObjectId> blocksMet_;
    std::vector<AcDbObjectId> blocksToDo_;
};
