#pragma once

// The way in for a tool that tests the product from outside. It is shut unless the settings
// "Developer/Word" and "Developer/UseIDrawing" hold the same nine lower-case letters.
//
// Request and answer are laid out alike: four 32-bit words, then a wide text that ends in a zero.
// The answer is zeroed first, and what does not fit it is left out, unless a code says otherwise.

#include "platform/windows/exports.h"

/// Each with what its request holds. Numbers and windows come back in the first word.
enum class AutomationCode : int {
    kDrawingFileName = 1,   ///< Answers narrow text, from the first byte on.
    kNearestPart = 2,       ///< Three doubles in place of the words. Answers the handle.
    kClassName = 3,         ///< handle
    kIntegerAttribute = 4,  ///< attribute id; handle
    kRealAttribute = 5,     ///< attribute id; handle. Answers a double in place of the words.
    kTextAttribute = 6,     ///< attribute id; handle

    /// Four doubles in place of the words: two corners in user coordinates. Answers the handles of
    /// what lies in the rectangle or crosses it, as narrow text from the first byte on. A list that
    /// does not fit is refused, since a part of it would read like the whole.
    kHandlesWithin = 20,

    kFindByCaption = 201,        ///< parent, match a part; caption
    kFindByClass = 202,          ///< parent, match a part; class name
    kFindById = 203,             ///< parent, id
    kSetText = 210,              ///< window, id; text
    kSetRadioButton = 211,       ///< window, id, state
    kSetCheckBox = 212,          ///< window, id, state
    kListSelectIndex = 213,      ///< window, id, index
    kListSelectText = 214,       ///< window, id; text
    kPressButton = 215,          ///< window, id
    kComboSelectIndex = 216,     ///< window, id, index
    kComboSelectText = 217,      ///< window, id; text
    kTreeSelectText = 218,       ///< window, id, level; text
    kListViewSelectIndex = 220,  ///< window, id, index
    kSendKeys = 250,             ///< text
    kActivateWindow = 251,       ///< window
    kMouseMove = 252,            ///< x, y
    kMouseLeftClick = 253,       ///< x, y
    kMouseRightClick = 254,      ///< x, y
    kMouseLeftDrag = 255,        ///< from x, y to x, y
    kMouseRightDrag = 256,       ///< from x, y to x, y
    kSendKey = 257,              ///< the key's name
    kWait = 258,                 ///< milliseconds
    kCloseWindow = 259,          ///< window
    kSendCommand = 260,          ///< window; text
    kWindowText = 261,           ///< window. Answers the text, and its length.
};

namespace AutomationResult {
constexpr int kOk = 0;
/// The hook is shut; a request, buffer or handle is missing; or the selection fails.
constexpr int kRefused = -1;
constexpr int kNoSuchObject = -2;
constexpr int kUnknownCode = -3;
constexpr int kCannotOpen = -5;
}  // namespace AutomationResult

MODULE_EXPORT int comGetData(int code, const void* request, void* answer, int answerSize);
