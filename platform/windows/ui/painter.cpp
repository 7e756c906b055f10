#include "platform/windows/ui/painter.h"

#include "platform/windows/internal/script.h"
#include "platform/windows/ui/user.h"

namespace win {

Painter::Painter(HWND window) : name_(classNameOf(window)) {
    if (const int id = controlId(window); id != 0) {
        name_ += ' ' + std::to_string(id);
    }
}

void Painter::drawBitmap(POINT topLeft, const Bitmap& bitmap) const {
    paint("bitmap " + bitmap.name + ' ' + std::to_string(bitmap.width) + 'x' +
              std::to_string(bitmap.height),
          topLeft);
}

void Painter::drawText(POINT topLeft, const Font& font, const Text& text) const {
    paint("text " + internal::inQuotes(text) + " in " + font.face + ' ' +
              std::to_string(font.height) + (font.weight >= Font::kBold ? " bold" : ""),
          topLeft);
}

void Painter::fillRectangle(const RECT& rectangle, Rgb color) const {
    paint("rectangle " + std::to_string(rectangle.width()) + 'x' +
              std::to_string(rectangle.height()) + " in " + std::to_string(color.red) + ',' +
              std::to_string(color.green) + ',' + std::to_string(color.blue),
          {rectangle.left, rectangle.top});
}

void Painter::drawLine(POINT from, POINT to, SystemColor color) const {
    paint("line to " + std::to_string(to.x) + ',' + std::to_string(to.y) + " in system colour " +
              std::to_string(static_cast<int>(color)),
          from);
}

void Painter::paint(const std::string& what, POINT at) const {
    record("paint " + name_ + " at " + std::to_string(at.x) + ',' + std::to_string(at.y) + ": " +
           what);
}

}  // namespace win
