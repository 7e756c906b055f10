#pragma once

#include "platform/libraries/util/strings.h"
#include "platform/windows/code_pages.h"
#include "platform/windows/handles.h"

/// Without an answer from script or terminal a question is answered no.
enum class MessageKind {
    kInformation = 0,   ///< Answers IDOK.
    kWarning = 1,       ///< Answers IDOK.
    kConfirmation = 2,  ///< Answers IDOK for yes, else IDCANCEL.
    kYesNo = 4,         ///< Answers IDYES or IDNO.
};

inline constexpr int kTextOk = 11;
inline constexpr int kTextCancel = 12;

/// The owner of the boxes that name none. Null takes it away.
void vyp_setMainWindow(HWND window);

int vyp_msgbox(HWND owner, MessageKind kind, const win::Text& text);
int vyp_msgboxById(HWND owner, MessageKind kind, int textId);

/// The text of an id in the user's language, else `englishDefault`.
ustr vyp_text(int textId, std::u16string_view englishDefault = {});

/// Gives a dialog or control the text of an id. Where the language has none, it keeps the English
/// text of its template, less the "#" that marks such a text.
void vyp_setWindowText(HWND window, int textId);
