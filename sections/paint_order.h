#pragma once

#include <span>
#include <vector>

#include "sections/section_cut_record.h"

/// The order in which to paint records that are seen from above, as indices: of two lines that lie
/// over one another, the nearer one is painted last.
///
/// The distance of whole records would not do. Where the eye looks aslant at two ducts side by
/// side, a piece of the rear one may begin nearer than the piece that it passes behind.
std::vector<std::size_t> farToNear(std::span<const SectionCutRecord> records);
