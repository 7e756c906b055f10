#pragma once

// ZirnSer's dialogs of sections and their marks. Their fields are named like the members that they
// edit. After a cancel the arguments are as they were.

#include "platform/libraries/ser/section_choices.h"
#include "platform/windows/handles.h"

/// The only two answers.
namespace SectionDialog {
inline constexpr int kOk = 0;
inline constexpr int kCancelled = -1;
}  // namespace SectionDialog

/// The properties of a mark that exists. The text styles on offer are `ser_textStyles`.
int ser_editSectionMarkDialog(HWND parent, SectionMarkProperties& mark);
/// The same for a new mark, whose text height of 0 becomes the project's.
int ser_createSectionMarkDialog(HWND parent, SectionMarkProperties& mark, bool& optionFlag);

/// Starts with everything chosen to be cut. Both tell the user when a module is missing without
/// which some options find nothing.
int ser_createSectionDialog(HWND parent, SectionOptions& options,
                            bool architectureUnavailable);  // 201
int ser_updateSectionDialog(HWND parent, SectionOptions& options, SectionUpdateOptions& update,
                            bool electricalUnavailable);  // 201
