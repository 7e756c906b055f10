#pragma once

// The toolbar button of the warning dialog shows whether there are new warnings.

#include <string_view>

#include "platform/windows/ui/menus.h"

constexpr std::u16string_view kWarningButtonTag = u"ZIRNC_warningdialog";

/// Returns at once: a worker blinks the button. While one does, and without a button, nothing
/// happens.
void refreshWarningIndicator();
void waitForWarningIndicator();

/// On a visible toolbar of the host; empty when there is none.
ComPtr<win::ToolbarItem> findToolbarButton(std::u16string_view tag);
