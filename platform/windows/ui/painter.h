#pragma once

#include <string>

#include "platform/windows/ui/resources.h"
#include "platform/windows/ui/window.h"

namespace win {

struct Font {
    static constexpr int kNormal = 400;
    static constexpr int kBold = 700;

    std::string face;
    int height = 0;
    int weight = kNormal;
};

struct Rgb {
    int red = 0;  ///< Each from 0 to 255.
    int green = 0;
    int blue = 0;

    bool operator==(const Rgb&) const = default;
};

/// Colours that the user's desktop decides.
enum class SystemColor { kButtonShadow = 16, kButtonHighlight = 20 };

/// Paints a window, in client coordinates: each call becomes a line of the transcript.
class Painter {
public:
    explicit Painter(HWND window);

    void drawBitmap(POINT topLeft, const Bitmap& bitmap) const;
    /// On a transparent background.
    void drawText(POINT topLeft, const Font& font, const Text& text) const;
    void fillRectangle(const RECT& rectangle, Rgb color) const;
    /// One pixel wide.
    void drawLine(POINT from, POINT to, SystemColor color) const;

private:
    void paint(const std::string& what, POINT at) const;

    std::string name_;  ///< The class, and the id of a control.
};

}  // namespace win
