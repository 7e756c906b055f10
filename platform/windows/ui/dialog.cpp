#include "platform/windows/ui/dialog.h"

#include <algorithm>
#include <stdexcept>

#include "platform/windows/internal/dialog_template.h"
#include "platform/windows/internal/dialog_words.h"
#include "platform/windows/internal/script.h"
#include "platform/windows/ui/user.h"

using namespace win;
using namespace win::internal;

namespace {

std::optional<DialogTemplate> loadTemplate(HINSTANCE module, const ResourceName& name) {
    const auto text = findResource(module, ResourceType::Dialog, name);
    if (!text) {
        reportFailure("dialog template " + name.text + " is missing");
        return std::nullopt;
    }
    try {
        return parseDialogTemplate(*text);
    } catch (const std::invalid_argument& error) {
        reportFailure("dialog template " + name.text + ", " + error.what());
        return std::nullopt;
    }
}

void addControl(HWND dialog, Window window) {
    window.parent = dialog;
    const bool isMeasured = window.has(kOwnerDrawn) && window.hasItems();
    MEASUREITEMSTRUCT measure{window.id, 0, window.rect.width(), 0};
    sendMessage(add(std::move(window)), WM_CREATE);
    if (isMeasured) {
        sendMessage(dialog, WM_MEASUREITEM, measure.CtlID, reinterpret_cast<LPARAM>(&measure));
    }
}

HWND firstToFocus(HWND dialog) {
    for (const HWND control : childrenOf(dialog)) {
        const Window& window = *find(control);
        if (window.kind != Kind::Text && window.kind != Kind::Group && !window.has(kHidden) &&
            !window.has(kDisabled)) {
            return control;
        }
    }
    return nullptr;
}

HWND open(DialogTemplate parsed, HWND parent, DLGPROC procedure, LPARAM parameter) {
    parsed.dialog.parent = parent;
    parsed.dialog.procedure = procedure;
    parsed.dialog.set(kHidden, !parsed.dialog.has(kVisible));
    const HWND dialog = add(std::move(parsed.dialog));
    for (Window& control : parsed.controls) {
        addControl(dialog, std::move(control));
    }
    const auto first = reinterpret_cast<WPARAM>(firstToFocus(dialog));
    if (sendMessage(dialog, WM_INITDIALOG, first, parameter) != 0) {
        setFocus(firstToFocus(dialog));
    }
    return isWindow(dialog) ? dialog : nullptr;
}

/// One run of a modal dialog, from its first painting until it has a result.
class ModalRun {
public:
    explicit ModalRun(HWND dialog)
        : dialog_(dialog), name_("dialog " + inQuotes(windowText(dialog))) {}

    std::intptr_t run() {
        if (isOpen()) {
            showWindow(dialog_, true);
            updateWindow(dialog_);
            record(describeDialog(dialog_));
        }
        for (pumpMessages(); isOpen(); pumpMessages()) {
            if (!playScriptLine() && !playTypedLine()) {
                closeUnattended();
            }
        }
        const std::intptr_t result = isWindow(dialog_) ? *find(dialog_)->dialogResult : IDCANCEL;
        show(name_ + " -> " + std::to_string(result) + remark_);
        return result;
    }

private:
    bool isOpen() const { return isWindow(dialog_) && !find(dialog_)->dialogResult; }

    bool playScriptLine() {
        const auto line = takeScriptLine(isDialogWord);
        if (!line) {
            return false;
        }
        wasScripted_ = true;
        record(*line);
        if (const auto refusal = playDialogLine(dialog_, *line)) {
            reportFailure(name_ + ", " + inQuotes(*line) + ": " + *refusal);
        }
        return true;
    }

    bool playTypedLine() {
        const auto line = askUser(describeDialog(dialog_) + "\ndialog> ");
        if (!line) {
            return false;
        }
        record(*line);
        if (const auto refusal = playDialogLine(dialog_, *line)) {
            show(*refusal);
        }
        return true;
    }

    void closeUnattended() {
        if (wasScripted_) {
            reportFailure(name_ + " was left open by the script");
        }
        sendMessage(dialog_, WM_CLOSE);
        pumpMessages();
        remark_ = isOpen() ? " (unattended; it ignored its close box)" : " (unattended)";
        if (isOpen()) {
            EndDialog(dialog_, IDCANCEL);
        }
    }

    HWND dialog_;
    std::string name_;
    std::string remark_;
    bool wasScripted_ = false;
};

}  // namespace

std::intptr_t DialogBoxParamW(HINSTANCE module, const ResourceName& dialogTemplate, HWND owner,
                              DLGPROC procedure, LPARAM parameter) {
    std::optional<DialogTemplate> parsed = loadTemplate(module, dialogTemplate);
    if (!parsed) {
        return -1;
    }
    parsed->dialog.set(kChild, false);
    const HWND focus = focusedWindow();
    const bool ownerWasEnabled = isWindowEnabled(owner);
    enableWindow(owner, false);

    const HWND dialog = open(std::move(*parsed), owner, procedure, parameter);
    const std::intptr_t result = ModalRun(dialog).run();

    DestroyWindow(dialog);
    enableWindow(owner, ownerWasEnabled);
    setFocus(focus);
    return result;
}

HWND CreateDialogParamW(HINSTANCE module, const ResourceName& dialogTemplate, HWND parent,
                        DLGPROC procedure, LPARAM parameter) {
    std::optional<DialogTemplate> parsed = loadTemplate(module, dialogTemplate);
    if (!parsed || (parsed->dialog.has(kChild) && !isWindow(parent))) {
        return nullptr;
    }
    return open(std::move(*parsed), parent, procedure, parameter);
}

bool EndDialog(HWND dialog, std::intptr_t result) {
    Window* window = find(dialog);
    if (!window || window->kind != Kind::Dialog) {
        return false;
    }
    window->dialogResult = result;
    return true;
}

HWND win::dialogItem(HWND dialog, int id) {
    const std::vector<HWND> controls = dialog ? childrenOf(dialog) : std::vector<HWND>();
    const auto found = std::ranges::find(controls, id, controlId);
    return found == controls.end() ? nullptr : *found;
}
