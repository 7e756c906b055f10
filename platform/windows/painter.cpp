/*
 * Turns drawing calls into text: each drawing method describes what it draws, and `paint` records
 * that with the position and the window's class name, which is looked up once, at construction.
 */
#include "platform/windows/painter.h"

#include "platform/windows/internal/script.h"
#include "platform/windows/user.h"

namespace win {

Painter::Painter(HWND window) : className_(classNameOf(window)) {}

void Painter::drawBitmap(POINT topLeft, const Bitmap& bitmap) const {
    paint("bitmap " + bitmap.name + ' ' + std::to_string(bitmap.width) + 'x' +
              std::to_string(bitmap.height),
          topLeft);
}

void Painter::drawText(POINT topLeft, const Font& font, const Text& text) const {
    // Bold starts at 700 and includes heavier weights: 600 adds no suffix, 900 does.
    paint("text " + internal::inQuotes(text) + " in " + font.face + ' ' +
              std::to_string(font.height) + (font.weight >= Font::kBold ? " bold" : ""),
          topLeft);
}

void Painter::paint(const std::string& what, POINT at) const {
    record("paint " + className_ + " at " + std::to_string(at.x) + ',' + std::to_string(at.y) +
           ": " + what);
}

}  // namespace win
