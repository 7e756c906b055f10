#pragma once

#include <string>

#include "platform/windows/resources.h"
#include "platform/windows/window.h"

namespace win {

struct Font {
    static constexpr int kNormal = 400;
    static constexpr int kBold = 700;

    std::string face;
    int height = 0;
    int weight = kNormal;
};

/// Paints a window, in client coordinates: each call becomes a line of the transcript.
class Painter {
public:
    explicit Painter(HWND window);

    void drawBitmap(POINT topLeft, const Bitmap& bitmap) const;
    /// On a transparent background.
    void drawText(POINT topLeft, const Font& font, const Text& text) const;

private:
    void paint(const std::string& what, POINT at) const;

    std::string className_;
};

}  // namespace win
