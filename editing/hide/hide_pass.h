#pragma once

#include <cstdint>
#include <span>

#include "gs/filters/section_draw_item.h"

class ZIRNProject;

enum class HideResult {
    kFailed = -1,  ///< The viewport can have no record, or its direction cannot be read.
    kDone = 0,
    kCancelled = 1,  ///< What was finished by then keeps its hidden lines.
};

/// Whether a pass has been given everything that could cover its items.
enum class HideReach {
    /// A section part that nothing covers keeps what it has: its cover may lie outside.
    kSomeObjects,
    kAllObjects,
};

/// How many covers a pass may find for the parts of one outermost block reference. A whole building
/// in one reference needs fewer. Blocks that hold each other several times would need any number,
/// and end after about two minutes.
inline constexpr std::int64_t kMostCoversPerReference = 15'000'000;

/// Finds which lines of each item lie behind the other items, as the current viewport shows them;
/// for nothing but parts of vertical sections, which look the same from everywhere, as the plan
/// does. Parts leave the result in the project's hide models, section parts in their own cache.
/// Nothing is recorded for what is not covered or is drawn as a solid, and nothing is redrawn.
///
/// Items that are neither part nor section part are passed over, as are those that throw; but a
/// lack of memory ends the pass with `std::bad_alloc`. Once a reference has had its number of
/// covers, which the user is told, its other parts neither hide nor are hidden.
HideResult runHidePass(ZIRNProject& project, std::span<const SectionDrawItem> items,
                       HideReach reach, std::int64_t coversPerReference = kMostCoversPerReference);
