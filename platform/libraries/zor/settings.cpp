/*
 * Keeps user settings as text values in the current user's registry, below one root path held in a
 * static string. Opening fills that path and closing empties it. Reads and writes build their key
 * from it anew, so opening has to come first. Numbers and window rectangles are turned into text
 * and back here, and text that does not parse counts as no setting.
 */
#include "platform/libraries/zor/settings.h"

#include <charconv>
#include <cmath>
#include <sstream>

#include "platform/libraries/frame/call_log.h"
#include "platform/windows/paths.h"
#include "platform/windows/registry.h"
#include "platform/windows/text.h"
#include "platform/windows/ui/window.h"

namespace {

constexpr auto kUser = win::RegistryRoot::CurrentUser;

/// The path of the root key; empty while it is closed.
std::string& root() {
    static std::string path;
    return path;
}

// For "Window/Main" the part "Window" extends the key, and "Main" is the name of the value in it.
std::string keyOf(const win::Text& name) {
    return win::joinPath(root(), win::folderOf(name));
}

// Opens the key but does not create it, so asking for a setting leaves no empty keys behind.
std::optional<std::string> read(const win::Text& name) {
    const auto key = root().empty() ? std::nullopt : win::RegistryKey::open(kUser, keyOf(name));
    return key ? key->text(win::fileNameOf(name)) : std::nullopt;
}

bool write(const win::Text& name, const win::Text& value) {
    const auto key = root().empty() ? std::nullopt : win::RegistryKey::create(kUser, keyOf(name));
    return key && key->setText(win::fileNameOf(name), value);
}

// A partial overlap is enough: on a screen 1920 wide, a window from -100 to 300 passes, one that
// starts at 1920 does not.
bool isOnScreen(const RECT& rect) {
    const POINT screen = win::screenSize();
    return rect.left < rect.right && rect.top < rect.bottom && rect.right > 0 && rect.bottom > 0 &&
           rect.left < screen.x && rect.top < screen.y;
}

}  // namespace

void vyp_openSettings(const win::Text& company, const win::Text& product,
                      const win::Text& versionValue) {
    CallLog::enter("ZirnZor", __func__);
    root() = "SOFTWARE\\" + company + '\\' + product;
    // `read` looks below the root, so the product's key must be in place before the version can be
    // asked for.
    root() = win::joinPath(root(), read(versionValue).value_or(""));
}

void vyp_closeSettings() {
    CallLog::enter("ZirnZor", __func__);
    root().clear();
}

float vyp_getFloatSetting(const win::Text& name, float byDefault) {
    // A missing value goes in as empty text, which is no number, and so ends at the default like
    // unreadable text.
    return win::strictNumber<float>(read(name).value_or("")).value_or(byDefault);
}

bool vyp_setFloatSetting(const win::Text& name, float value) {
    CallLog::enter("ZirnZor", __func__);
    char text[32];
    // `to_chars` adds no closing 0, so the text has to end at the pointer it returns.
    return write(name, std::string(text, std::to_chars(text, std::end(text), value).ptr));
}

ustr vyp_getTextSetting(const win::Text& name, std::u16string_view byDefault) {
    const auto text = read(name);
    return text ? ustr::from8bit(*text) : ustr(byDefault);
}

bool vyp_setTextSetting(const win::Text& name, const win::Text& value) {
    CallLog::enter("ZirnZor", __func__);
    return write(name, value);
}

bool vyp_restoreWindowPosition(HWND window, const win::Text& name) {
    std::istringstream text(read(name).value_or(""));
    std::int16_t left = 0, top = 0, right = 0, bottom = 0;
    // A missing number, or one beyond 16 bits, makes the stream fail, and the whole position is
    // then refused.
    text >> left >> top >> right >> bottom;
    const RECT rect{left, top, right, bottom};
    if (!text || !isOnScreen(rect) || !win::isWindow(window)) {
        return false;
    }
    win::moveWindow(window, rect);
    return true;
}

bool vyp_saveWindowPosition(HWND window, const win::Text& name) {
    CallLog::enter("ZirnZor", __func__);
    const RECT rect = win::windowRect(window);
    return win::isWindow(window) &&
           write(name, formatText("%d %d %d %d", rect.left, rect.top, rect.right, rect.bottom));
}
