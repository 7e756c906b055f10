#pragma once

// The window class "ACCPALETTE": the colours 10 to 249 in a grid, a column for each hue. A click
// sends its parent the command `kPaletteCommandBase` + colour.

constexpr int kPaletteCommandBase = 200;
constexpr int kFirstPaletteColor = 10;
constexpr int kLastPaletteColor = 249;

/// Before a template names the class; harmless when it is there. It goes with the module.
void registerPaletteClass();
