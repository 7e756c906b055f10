#pragma once

// Pictures of drawings, on white, as SVG text. What an entity draws lies in a group with the
// attributes `data-handle` and `data-layer`.
//
// A view along the Z axis is a line drawing, in drawing order. In any other, meshes, shells and
// what has a thickness are shaded bodies that hide what is behind them; an entity then has several
// groups where others come between its pieces.

#include "platform/host/graphics/pipeline.h"

/// All that the view draws, fitted to the picture whatever its zoom.
std::string svgOfView(AcDbDatabase& database, const GraphicsView& view,
                      const DrawOptions& options = {});

/// In what a file states its width and height: for a screen, or for a printer.
enum class PictureUnit { kPixel, kMillimetre };

/// A sheet: the paper, and on it each of `windows` at its scale and cut at its corners. The whole
/// is turned counter-clockwise by `quarterTurns`. The pieces follow each other in the file.
std::vector<std::string> svgOfSheet(AcDbDatabase& database, const GraphicsView& paper,
                                    std::span<const GraphicsView> windows, int quarterTurns,
                                    PictureUnit unit, const DrawOptions& options = {});
