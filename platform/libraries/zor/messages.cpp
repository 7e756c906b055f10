/*
 * Shows message boxes and fetches texts in the user's language. A box asked for by id gets its
 * text first and then takes the same way as one with a ready text, so the fallback owner and the
 * mapping of answers apply to both.
 */
#include "platform/libraries/zor/messages.h"

#include "platform/libraries/frame/call_log.h"
#include "platform/libraries/util/texts.h"
#include "platform/windows/ui/message_box.h"
#include "platform/windows/ui/window.h"

namespace {

constexpr std::string_view kCaption = "Korvex";

HWND mainWindow = nullptr;

unsigned styleOf(MessageKind kind) {
    switch (kind) {
        case MessageKind::kConfirmation:
        case MessageKind::kYesNo:
            return MB_YESNO | MB_ICONQUESTION;
        case MessageKind::kWarning:
            return MB_OK | MB_ICONWARNING;
        default:
            return MB_OK | MB_ICONINFORMATION;
    }
}

}  // namespace

void vyp_setMainWindow(HWND window) {
    CallLog::enter("ZirnZor", __func__);
    mainWindow = window;
}

int vyp_msgbox(HWND owner, MessageKind kind, const win::Text& text) {
    CallLog::enter("ZirnZor", __func__);
    const int answer = win::messageBox(owner ? owner : mainWindow, text, kCaption, styleOf(kind));
    // The box has Yes and No buttons, but callers expect OK or Cancel: IDYES becomes IDOK,
    // anything else IDCANCEL. `kYesNo` passes its answer on unchanged.
    if (kind == MessageKind::kConfirmation) {
        return answer == IDYES ? IDOK : IDCANCEL;
    }
    return answer;
}

int vyp_msgboxById(HWND owner, MessageKind kind, int textId) {
    const ustr text = vyp_text(textId);
    // An id without a text still shows something: 57 gives "Message 57".
    return vyp_msgbox(owner, kind, text.empty() ? formatText(u"Message %d", textId) : text);
}

ustr vyp_text(int textId, std::u16string_view englishDefault) {
    return Qlg::text(textId, englishDefault);
}

void vyp_setWindowText(HWND window, int textId) {
    // Only one leading mark is dropped: "#Close" gives "Close".
    const ustr present = ustr::from8bit(win::windowText(window));
    win::setWindowText(window, vyp_text(textId, present.slice(present.starts_with(u'#') ? 1 : 0)));
}
