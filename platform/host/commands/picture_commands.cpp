// Commands that show what is drawn: as text, as a picture, as a plot.

#include <algorithm>
#include <functional>

#include "platform/host/database/database.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/internal/built_in_command.h"
#include "platform/host/editor/viewports.h"
#include "platform/host/graphics/svg.h"
#include "platform/windows/files.h"
#include "platform/windows/replace_file.h"

namespace {

/// A viewport's number, "Plan" for model space from above, or Enter for the current viewport.
GraphicsView askView() {
    const auto answer =
        askRealOrKeyword("Viewport number or [Plan/Current] <Current>: ", "Plan Current");
    // The number is compared as it was typed, so 2.5 matches no viewport and fails like an unknown
    // number.
    if (const double* number = std::get_if<double>(&answer)) {
        for (const EditorViewport& viewport : activeViewports()) {
            if (viewport.number == *number) {
                return graphicsViewOf(viewport);
            }
        }
        failCommand("There is no active viewport with that number");
    }
    // After Enter the answer holds neither a number nor a keyword. The null pointer then leads to
    // the current viewport, just as "Current" does.
    const std::string* keyword = std::get_if<std::string>(&answer);
    return keyword && *keyword == "Plan" ? GraphicsView() : graphicsViewOf(currentViewport());
}

void writePicture(const std::string& path, const std::vector<std::string>& svg) {
    // The claim is a temporary that only tests whether the file can be had for writing. It is gone
    // when the condition has been evaluated, so it is not held while replaceFile works on the same
    // path.
    if (!win::FileClaim::take(path, win::FileAccess::Write, win::ShareMode::DenyNone)) {
        failCommand("Cannot write " + path + ": it is in use.");
    }
    // These are views into the strings of `svg`, which the caller keeps alive until this function
    // returns.
    const std::vector<std::string_view> pieces(svg.begin(), svg.end());
    if (const std::error_code error = win::replaceFile(path, pieces)) {
        failCommand("Cannot write " + path + ": " + error.message() + ".");
    }
    printLine("Wrote " + path);
}

/// Draws with options that notice what is not finite, and says afterwards that it was left out.
void drawReporting(const std::function<void(DrawOptions)>& draw) {
    // The callback refers to this local flag, so `draw` must not keep the options beyond its own
    // call. However often the callback runs, one message is printed.
    bool anyLeftOut = false;
    DrawOptions options;
    options.onNotFinite = [&anyLeftOut] { anyLeftOut = true; };
    draw(options);
    if (anyLeftOut) {
        printLine("What is not finite was left out.");
    }
}

void listPrimitives() {
    const GraphicsView view = askView();
    drawReporting([&](const DrawOptions& options) {
        // drawViews takes a range of views, hence the single one is passed as a pointer and a
        // length of 1.
        drawViews(currentDrawing(), {&view, 1}, options, [](const DrawList& primitives) {
            for (const DrawnPrimitive& primitive : primitives) {
                printLine(describe(primitive));
            }
        });
    });
}

void writeSvg() {
    // Both questions come before the drawing and writing, so a wrong answer leaves an existing
    // file as it was.
    const std::string path = askFileToWrite("SVG file: ", ".svg");
    const GraphicsView view = askView();
    drawReporting([&](const DrawOptions& options) {
        // No windows and a rotation of 0: these are the arguments for which plotOfLayout passes
        // its viewports and the plot rotation.
        writePicture(path, svgOfSheet(currentDrawing(), view, {}, 0, PictureUnit::kPixel, options));
    });
}

std::vector<std::string> plotOfLayout(const DrawOptions& options) {
    GraphicsView paper;
    std::vector<GraphicsView> windows;
    // The viewport with the paper's number becomes the sheet, each other one a window on it.
    // emplace_back runs only for those others, so the paper leaves no empty entry: with the paper
    // and two more active, there are two windows.
    for (const EditorViewport& viewport : activeViewports()) {
        (viewport.number == kPaperViewportNumber ? paper : windows.emplace_back()) =
            graphicsViewOf(viewport);
    }
    return svgOfSheet(currentDrawing(), paper, windows, acLayoutManager()->plotRotation(),
                      PictureUnit::kMillimetre, options);
}

/// The current layout, or in tiled model space the current viewport.
void plot() {
    const std::string path = askFileToWrite("Plot to SVG file: ", ".svg");
    AcDbDatabase& drawing = currentDrawing();
    // The options are taken by value here because one is changed. The copied callback still sets
    // the flag in drawReporting.
    drawReporting([&](DrawOptions options) {
        options.plotting = true;
        // Tiled model space gives one view in pixels, a layout the sheet with its windows in
        // millimetres. The plot rotation applies to both.
        writePicture(
            path, drawing.tilemode()
                      ? svgOfSheet(drawing, graphicsViewOf(currentViewport()), {},
                                   acLayoutManager()->plotRotation(), PictureUnit::kPixel, options)
                      : plotOfLayout(options));
    });
}

const BuiltInCommands kCommands{{"DRAWLIST", listPrimitives}, {"SVGOUT", writeSvg}, {"PLOT", plot}};

}  // namespace
