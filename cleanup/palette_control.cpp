/*
 * Draws a window as a grid of colours and turns a press of the left button into a command for the
 * parent. Painting and pressing both work out the cell size from the current client area and
 * number the cells with the same function, so they share one grid.
 */
#include "cleanup/palette_control.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "cleanup/colors.h"
#include "platform/windows/ui/painter.h"
#include "platform/windows/ui/window.h"

namespace {

/// The first column from top to bottom: the full colours in the middle, the darkest outside.
constexpr int kRowBases[] = {18, 16, 14, 12, 10, 11, 13, 15, 17, 19};
constexpr int kRows = std::size(kRowBases);
constexpr int kColumns = 24;

// Each column is ten numbers further on: row 4 of column 0 is 10, and row 9 of column 23 is 19 +
// 230 = 249.
int colorOfCell(int row, int column) {
    return kRowBases[row] + kRows * column;
}

/// In pixels, which need not be whole.
struct CellSize {
    explicit CellSize(HWND palette)
        : width(static_cast<double>(win::clientRect(palette).width()) / kColumns),
          height(static_cast<double>(win::clientRect(palette).height()) / kRows) {}

    double width;
    double height;
};

int floorOf(double value) {
    return static_cast<int>(std::floor(value));
}

void paint(HWND palette) {
    // One pixel of background stays before each cell.
    constexpr int kGap = 1;
    const win::Painter painter(palette);
    const CellSize cell(palette);
    const RECT filled = {0, 0, floorOf(cell.width) - kGap, floorOf(cell.height) - kGap};
    for (int row = 0; row < kRows; ++row) {
        for (int column = 0; column < kColumns; ++column) {
            // Corners are rounded from the exact cell width, so the error does not add up. In 250
            // pixels a cell is 10.42 wide, and column 23 begins at 241, where whole cells of 10
            // would put it at 231.
            const POINT corner = {floorOf(column * cell.width + 0.5) + kGap,
                                  floorOf(row * cell.height + 0.5) + kGap};
            painter.fillRectangle(filled.movedBy(corner), aciToRgb(colorOfCell(row, column)));
        }
    }
}

void press(HWND palette, POINT at) {
    const CellSize cell(palette);
    // The clamp keeps the row a valid index into kRowBases.
    const int row = std::clamp(floorOf(at.y / cell.height), 0, kRows - 1);
    const int column = std::clamp(floorOf(at.x / cell.width), 0, kColumns - 1);
    // The sum is at most 449, so the high word stays 0, which the parent reads as BN_CLICKED.
    win::sendMessage(win::parentOf(palette), WM_COMMAND,
                     kPaletteCommandBase + colorOfCell(row, column),
                     reinterpret_cast<LPARAM>(palette));
}

LRESULT paletteProcedure(HWND palette, unsigned message, WPARAM, LPARAM lParam) {
    if (message == WM_PAINT) {
        paint(palette);
    } else if (message == WM_LBUTTONDOWN) {
        press(palette, {win::lowWord(lParam), win::highWord(lParam)});
    }
    return 0;
}

}  // namespace

void registerPaletteClass() {
    win::registerWindowClass("ACCPALETTE", paletteProcedure);
}
