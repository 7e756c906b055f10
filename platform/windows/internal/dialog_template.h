#pragma once

#include <string_view>
#include <vector>

#include "platform/windows/internal/window_table.h"

namespace win::internal {

/// The windows that a template describes, with their rectangles in pixels.
struct DialogTemplate {
    Window dialog;
    std::vector<Window> controls;
};

/// Throws std::invalid_argument with the line and what is wrong in it.
DialogTemplate parseDialogTemplate(std::string_view text);

}  // namespace win::internal
