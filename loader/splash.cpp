#include "loader/splash.h"

#include <optional>

#include "platform/windows/ui/painter.h"

namespace {

constexpr const char* kWindowClass = "LOGOWND";
constexpr int kLogoBitmap = 99;
constexpr unsigned kTimer = 1;
constexpr int kBorders = 2;
constexpr POINT kSizeWithoutLogo = {100, 100};

const win::Resource kLogo(win::ResourceType::Bitmap, kLogoBitmap,
                          "400 265 a duct and two pipes rise through a floor, over a white band");

HWND splashWindow = nullptr;
std::optional<win::Bitmap> logo;

void paint(HWND window) {
    const win::Font title{"Arial", 15, win::Font::kBold};
    const win::Font smallPrint{"Arial", 11, win::Font::kNormal};
    const win::Painter painter(window);
    if (logo) {
        painter.drawBitmap({0, 0}, *logo);
    }
    painter.drawText({25, 205}, title, "Korvex 2008.5");
    painter.drawText({25, 230}, smallPrint, "Copyright Saldera.");
    painter.drawText({25, 243}, smallPrint, "All rights reserved.");
}

LRESULT splashProcedure(HWND window, unsigned message, WPARAM, LPARAM) {
    if (message == WM_PAINT) {
        paint(window);
    } else if (message == WM_TIMER) {
        DestroyWindow(window);
    } else if (message == WM_DESTROY) {
        splashWindow = nullptr;
    }
    return 0;
}

/// On the screen.
RECT centredIn(HWND parent, POINT size) {
    const RECT area = win::clientRect(parent);
    const POINT corner = {(area.width() - size.x) / 2, (area.height() - size.y) / 2};
    return RECT{0, 0, size.x, size.y}.movedBy(win::clientToScreen(parent, corner));
}

}  // namespace

void showSplash(HMODULE module, HWND parent, unsigned milliseconds) {
    if (win::isWindow(splashWindow)) {
        return;
    }
    win::registerWindowClass(kWindowClass, splashProcedure);  // Refused, harmlessly, a second time.
    logo = win::loadBitmap(module, kLogoBitmap);
    const POINT size =
        logo ? POINT{logo->width + kBorders, logo->height + kBorders} : kSizeWithoutLogo;
    splashWindow = win::createWindow(
        {.className = kWindowClass, .text = {}, .rect = centredIn(parent, size), .parent = parent});
    win::updateWindow(splashWindow);
    win::setTimer(splashWindow, kTimer, milliseconds);
    win::setFocus(parent);
}

void destroySplash() {
    DestroyWindow(splashWindow);
    logo.reset();
}
