#pragma once

// The library's dialogs. They have no windows: see `LibraryDialog`.

#include <span>

#include "platform/libraries/util/strings.h"
#include "platform/windows/handles.h"

struct ExchangeRecord;
struct za2optionstype;

/// Lets the user choose a row, by the field "row" and the closing code IDOK. Negative when
/// cancelled.
int duc_chooseFromList(HWND parent, std::span<const ExchangeRecord> rows);  // 150

/// What the two requests for a value answer. After a button for a pick the caller lets the user
/// pick in the drawing, and asks again.
namespace ValueRequest {
inline constexpr int kCancelled = -1;
inline constexpr int kAccepted = 0;
inline constexpr int kPick = 1;  ///< Of the distance request; the others are the elevation's.
inline constexpr int kAlignBottom = 1;
inline constexpr int kAlignCentre = 2;
inline constexpr int kAlignTop = 3;
}  // namespace ValueRequest

/// Both have the field "value", which is kept between the bounds; these come in either order.
/// Cancel leaves the value as it was.
int duc_requestDistance(HWND parent, double& value, double oneBound, double otherBound);  // 128
/// `value` is the level of the centre of something that is `height` high.
int duc_requestElevation(HWND parent, double& value, double oneBound, double otherBound,  // 136
                         double height);

/// Its fields are named as the two flags. False, with both as they were, when cancelled.
bool duc_explodeOptions(HWND parent, bool& lineSpecificLayers, bool& setZToZero);

/// The width of a clipped slice, in the field "width". Cancel leaves it as it was.
void duc_clipWidth(HWND parent, double& width);

/// The two pages of the symbol options.
enum class SymbolOptionsPage { Pipes = 5206, Ducts = 5207 };

/// Fields: "choice1" to "choice4" and "openEndArrows". Answers IDOK or IDCANCEL.
int za2_ductwork_options_dlg(HWND parent, za2optionstype& options, SymbolOptionsPage page);

// There is one progress window; starting another replaces it.

void vyldlg_progress_start(HWND parent, std::u16string_view title);
/// Negative when the user has cancelled.
int vyldlg_progress_position(double percent);
void vyldlg_progress_end();        // 140
bool vyldlg_progress_isRunning();  // 141

/// What the progress window shows, or showed last.
struct ProgressDisplay {
    ustr title;
    double percent = 0;
};
const ProgressDisplay& vyldlg_progress_display();

/// The user's part: Cancel is pressed once this many more positions have been shown.
void vyldlg_progress_cancelAfter(int positions);
