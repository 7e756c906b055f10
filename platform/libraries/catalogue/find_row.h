#pragma once

#include <algorithm>
#include <string>
#include <string_view>

#include "platform/windows/code_pages.h"

/// The first row with that key, in any case; else null. It walks the rows: for content that has no
/// index, as while it is being changed.
template <class Rows, class Row>
auto* findRow(Rows& rows, std::string Row::*column, std::string_view key) {
    const auto found = std::ranges::find_if(
        rows, [&](const Row& row) { return win::equalsIgnoringCase(row.*column, key); });
    return found == rows.end() ? nullptr : &*found;
}
