#pragma once

#include <optional>

#include "platform/host/graphics/internal/outline.h"
#include "platform/host/graphics/palette.h"

/// How something is painted; lengths are pixels.
struct SvgPen {
    UnitRgb color;
    double width = 1;
    std::vector<double> dashes;  ///< Drawn and left out, in turns. Empty: continuous.
    double dashOffset = 0;
};

/// The text of an SVG file. Coordinates are pixels from the upper left corner; Z is ignored.
class SvgPage {
public:
    /// With `pixelsPerMillimetre` the file states the size in which it is to be printed.
    SvgPage(double width, double height, std::optional<double> pixelsPerMillimetre = {});

    /// What follows belongs to this entity. Naming the same one again continues its group.
    void enterEntity(AcDbObjectId id);
    /// What follows is cut at this outline, until the next one or `endClip`.
    void clipTo(const Stroke& outline);
    void endClip();

    void lines(std::span<const Stroke> strokes, const SvgPen& pen);
    void circle(const AcGePoint3d& center, double radius, const SvgPen& pen, bool filled);
    void area(std::span<const Stroke> loops, const UnitRgb& color);
    /// A character is 1 wide and 1 high in `frame`.
    void text(std::string_view text, const AcGeMatrix3d& frame, const UnitRgb& color);

    /// The text in pieces, so that a large one is never copied as it grows.
    std::vector<std::string> finish();

private:
    void leaveEntity();

    std::vector<std::string> fullPieces_;
    std::string text_;
    std::optional<AcDbObjectId> entity_;
    int clips_ = 0;
    bool clipping_ = false;
};
