/*
 * Turns what views draw into the pieces of an SVG text. The paper view of a sheet is gone through
 * twice: first to measure it, together with the frames of its windows, then to paint it, since the
 * size and matrix of the page must be known before anything is placed. The windows are painted
 * first, each clipped to its frame, and the paper over them. For each view a ViewContent hands its
 * primitives to a Painter, which draws them one by one in drawing order, or as pieces from far to
 * near where bodies hide others.
 */
#include "platform/host/graphics/svg.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "platform/host/database/symbol_records.h"
#include "platform/host/geometry/angle.h"
#include "platform/host/graphics/internal/body_pieces.h"
#include "platform/host/graphics/internal/paint_order.h"
#include "platform/host/graphics/internal/svg_page.h"

namespace {

// In pixels.
constexpr double kPictureSize = 1600;
// Kept free on each side, which leaves 1600 - 2 * 20 = 1560 pixels for the longer side of a fitted
// picture.
constexpr double kMargin = 20;
constexpr double kDeviation = 0.05;
// A linetype whose whole pattern comes out shorter than this is drawn as a continuous line.
constexpr double kShortestDashPattern = 3;

/// The lineweight, in hundredths of a millimetre, of a line one pixel wide.
constexpr double kWeightOfPixel = 25;
/// On paper, where lineweights are true.
constexpr double kPixelsPerMillimetre = 100 / kWeightOfPixel;

/// From the upper left, a little in front, in page coordinates.
constexpr AcGeVector3d kTowardsLight{-0.3, -0.7, 0.65};

// A true colour counts only with the method kByColor; otherwise the index decides, and one from
// kColorByLayer up is drawn as kColorWhite.
UnitRgb colorOf(const DrawnTraits& traits) {
    if (const TrueColor& rgb = traits.trueColor; rgb.method == TrueColor::Method::kByColor) {
        return {rgb.red / 255.0, rgb.green / 255.0, rgb.blue / 255.0};
    }
    return paletteColor(traits.color < AcDb::kColorByLayer ? traits.color : AcDb::kColorWhite);
}

/// The pattern alternates from a drawn length on, as SVG wants it.
std::vector<double> dashesOf(const DrawnTraits& traits, double scale) {
    const AcDbObjectPointer<AcDbLinetypeTableRecord> linetype(traits.linetype);
    if (!linetype) {
        return {};
    }
    std::vector<double> pattern;
    for (const double dash : linetype->dashes()) {
        // Even places hold drawn lengths and odd places gaps, so a 0 goes in where two of a kind
        // meet. At a scale of 1, dashes of 5, 3, -2 become 5, 0, 3, 2, and -2, 5 becomes 0, 2, 5.
        const bool gapIsDue = pattern.size() % 2 == 1;
        if ((dash < 0) != gapIsDue) {
            pattern.push_back(0);
        }
        pattern.push_back(std::abs(dash * traits.linetypeScale * scale));
    }
    // SVG repeats a list of odd length to make it even, which would swap lines and gaps in every
    // second round. A last gap of 0 prevents that.
    pattern.resize(pattern.size() + pattern.size() % 2);
    return std::reduce(pattern.begin(), pattern.end()) >= kShortestDashPattern
               ? pattern
               : std::vector<double>();
}

/// What has no lineweight, or that of 0, is one pixel wide.
double widthOf(const DrawnTraits& traits) {
    return traits.lineWeight > 0 ? traits.lineWeight / kWeightOfPixel : 1;
}

/// Paler than its edges, so that they stand out and black bodies come grey.
UnitRgb shaded(const UnitRgb& color, const Stroke& face) {
    constexpr double kPaleness = 0.6;
    constexpr double kAmbient = 0.66;
    const AcGeVector3d normal = normalOf(face);
    // A face may be wound either way, so its normal is first turned towards the viewer, who is at
    // positive Z.
    const double facing = (normal.z < 0 ? -normal : normal).dotProduct(kTowardsLight.normal());
    const double light = kAmbient + (1 - kAmbient) * std::max(facing, 0.0);
    // Black comes out between 0.6 * 0.66 = 0.396 and 0.6, depending on the light, and a full share
    // between 0.66 and 1.
    const auto tone = [&](double share) { return (kPaleness + (1 - kPaleness) * share) * light; };
    return {tone(color.red), tone(color.green), tone(color.blue)};
}

// One such primitive is enough to have a whole view that is no plan sorted by depth.
bool canHide(const DrawnPrimitive& primitive) {
    return primitive.kind == PrimitiveKind::kMesh || primitive.kind == PrimitiveKind::kShell ||
           primitive.traits.filled || primitive.traits.thickness != 0;
}

bool isPlan(const GraphicsView& view) {
    return view.direction.isParallelTo(AcGeVector3d::kZAxis, AcGeTol());
}

/// What a view shows. A plan needs no sorting, so it is never held: it is drawn anew, an entity at
/// a time, for whoever looks at it. Any other view is recorded, and comes all at once.
class ViewContent {
public:
    // Database, view and options are kept by reference and must outlive the content. The recording
    // is made once, here, so that handing it out again draws nothing anew.
    ViewContent(AcDbDatabase& database, const GraphicsView& view, const DrawOptions& options)
        : database_(database), view_(view), options_(options) {
        if (!isPlan(view)) {
            recorded_ = recordView(database, view, options);
        }
    }

    const GraphicsView& view() const { return view_; }

    // The sink may be called many times for a plan, so it has to add up what it gets, as the
    // measuring in svgOfSheet does.
    void handTo(const DrawSink& sink) {
        if (isPlan(view_)) {
            drawViews(database_, {&view_, 1}, options_, sink);
        } else {
            sink(recorded_);
        }
    }

private:
    AcDbDatabase& database_;
    const GraphicsView& view_;
    const DrawOptions& options_;
    DrawList recorded_;
};

/// Paints the primitives of one view on the page.
class Painter {
public:
    Painter(SvgPage& page, const AcGeMatrix3d& worldToPage)
        : page_(page), worldToPage_(worldToPage) {}

    void paint(ViewContent content) {
        content.handTo([&](const DrawList& primitives) { paint(primitives, content.view()); });
    }

private:
    void paint(const DrawList& primitives, const GraphicsView& view) {
        // Where nothing can hide anything, drawing order will do from any direction. Otherwise
        // lines and texts are sorted along with the bodies, as these may cover them.
        if (isPlan(view) || std::ranges::none_of(primitives, canHide)) {
            for (const DrawnPrimitive& primitive : primitives) {
                paintFlat(primitive);
            }
            return;
        }
        for (const BodyPiece& piece : piecesFarToNear(primitives, worldToPage_, kDeviation)) {
            paintPiece(piece);
        }
    }

    // Dashes grow with the scale of the view and widths do not, so a window at another scale keeps
    // its lineweights.
    SvgPen penOf(const DrawnPrimitive& primitive) const {
        const DrawnTraits& traits = primitive.traits;
        return {colorOf(traits), widthOf(traits), dashesOf(traits, worldToPage_.scale())};
    }

    void paintText(const DrawnPrimitive& text) {
        page_.text(text.text, worldToPage_ * textFrameOf(text), colorOf(text.traits));
    }

    /// False when it would not appear as a plain circle.
    bool paintAsCircle(const DrawnPrimitive& circle) {
        if (circle.kind != PrimitiveKind::kCircle || circle.traits.thickness != 0) {
            return false;
        }
        const AcGeMatrix3d toPage = worldToPage_ * circle.modelToWorld;
        // Two radii at a right angle, flattened onto the page. The circle still looks round only
        // if v is u turned by 90 degrees: u = (10, 0) with v = (0, 5) is an ellipse, and is left
        // to the outline.
        const AcGeVector2d u = (toPage * circle.direction).convert2d() * circle.radius;
        const AcGeVector2d v =
            (toPage * circle.normal.crossProduct(circle.direction)).convert2d() * circle.radius;
        const AcGeTol tolerance(kDeviation);
        // Both senses of turning count, because the page mirrors Y and a circle can be seen from
        // behind.
        if (!v.isEqualTo(u.perpVector(), tolerance) && !v.isEqualTo(-u.perpVector(), tolerance)) {
            return false;
        }
        page_.circle(worldToPage_ * circle.points.front(), u.length(), penOf(circle),
                     circle.traits.filled);
        return true;
    }

    void paintFlat(const DrawnPrimitive& primitive) {
        page_.enterEntity(primitive.path.front());
        if (primitive.kind == PrimitiveKind::kText) {
            paintText(primitive);
        } else if (!paintAsCircle(primitive)) {
            const SvgPen pen = penOf(primitive);
            Outline outline = outlineOf(primitive, worldToPage_, kDeviation);
            for (const OutlineFace& face : outline.faces) {
                if (face.filled) {
                    page_.area(face.loops, pen.color);
                }
                // The edges wait until all areas are painted, so that no face covers the edges of
                // another in the same primitive.
                outline.strokes.insert(outline.strokes.end(), face.edges.begin(), face.edges.end());
            }
            page_.lines(outline.strokes, pen);
        }
    }

    void paintPiece(const BodyPiece& piece) {
        page_.enterEntity(piece.primitive->path.front());
        if (piece.primitive->kind == PrimitiveKind::kText) {
            paintText(*piece.primitive);
            return;
        }
        SvgPen pen = penOf(*piece.primitive);
        // A stroke that was cut into pieces would otherwise begin its pattern anew at each cut.
        pen.dashOffset = piece.dashOffset;
        if (const OutlineFace& face = piece.face; !face.loops.empty()) {
            // Unlike in a flat picture, a face without a fill is painted too, since it has to
            // cover what lies behind it. Its edges follow, to lie on top.
            page_.area(face.loops, face.filled ? pen.color : shaded(pen.color, face.loops.front()));
        }
        page_.lines(piece.face.edges, pen);
    }

    SvgPage& page_;
    AcGeMatrix3d worldToPage_;
};

// Four corners in order around the frame and not a box, because the matrix may turn them.
Stroke frameOf(const GraphicsView& window, const AcGeMatrix3d& paperTo) {
    const AcGePoint2d& low = window.lowerLeft;
    const AcGePoint2d& high = window.upperRight;
    return {paperTo * AcGePoint3d(low.x, low.y, 0), paperTo * AcGePoint3d(high.x, low.y, 0),
            paperTo * AcGePoint3d(high.x, high.y, 0), paperTo * AcGePoint3d(low.x, high.y, 0)};
}

// Applied from right to left: world to eye, the middle of the picture to the origin, the scale,
// and the move to the middle of the window. A window 200 high that shows a height of 1000 has the
// scale 0.2. The heights alone decide it, and `height` must not be 0.
AcGeMatrix3d worldToPaper(const GraphicsView& window) {
    const AcGePoint2d middle = midpoint(window.lowerLeft, window.upperRight);
    return AcGeMatrix3d::translation({middle.x, middle.y, 0}) *
           AcGeMatrix3d::scaling((window.upperRight.y - window.lowerLeft.y) / window.height) *
           AcGeMatrix3d::translation({-window.center.x, -window.center.y, 0}) * window.worldToEye();
}

/// Puts a box in eye coordinates on a page, whose Y runs downwards: a sheet in its size, anything
/// else fitted to the picture.
struct PageFit {
    PageFit(AcDbExtents box, PictureUnit unit) {
        // Nothing drawn counts as a single point at the origin, which gives a page of 40 by 40
        // pixels, its margins alone.
        if (box.isEmpty()) {
            box.addPoint({});
        }
        const AcGeVector3d span = box.maxPoint() - box.minPoint();
        if (unit == PictureUnit::kMillimetre) {
            scale = kPixelsPerMillimetre;
        } else if (const double longer = std::max(span.x, span.y); longer > AcGeTol::kDefault) {
            // A box of 400 by 200 gets the scale 1560 / 400 = 3.9 and a page of 1600 by 820. One
            // without a size keeps the scale 1, as there is nothing to divide by.
            scale = (kPictureSize - 2 * kMargin) / longer;
        }
        width = std::round(span.x * scale + 2 * kMargin);
        height = std::round(span.y * scale + 2 * kMargin);
        // The centre of the box goes to the centre of the page, so what rounding adds or takes is
        // shared by both sides. Z keeps its sign, and greater still means nearer.
        eyeToPage = AcGeMatrix3d::translation({width / 2, height / 2, 0}) *
                    AcGeMatrix3d::scaling(AcGeScale3d(scale, -scale, scale)) *
                    AcGeMatrix3d::translation(-box.center().asVector());
    }

    double scale = 1;
    double width;
    double height;
    AcGeMatrix3d eyeToPage;
};

}  // namespace

std::string svgOfView(AcDbDatabase& database, const GraphicsView& view,
                      const DrawOptions& options) {
    std::string whole;
    for (const std::string& piece :
         svgOfSheet(database, view, {}, 0, PictureUnit::kPixel, options)) {
        whole += piece;
    }
    return whole;
}

std::vector<std::string> svgOfSheet(AcDbDatabase& database, const GraphicsView& paper,
                                    std::span<const GraphicsView> windows, int quarterTurns,
                                    PictureUnit unit, const DrawOptions& options) {
    // The turn comes last, so everything below is measured as turned: a quarter turn makes a sheet
    // of 400 by 200 one of 200 by 400.
    const AcGeMatrix3d paperToEye =
        AcGeMatrix3d::rotation(quarterTurns * AcGe::kHalfPi, AcGeVector3d::kZAxis) *
        paper.worldToEye();
    ViewContent onPaper(database, paper, options);
    AcDbExtents box;
    onPaper.handTo(
        [&](const DrawList& primitives) { box.addExt(extentsOf(primitives, paperToEye)); });
    for (const GraphicsView& window : windows) {
        // The frames suffice to measure the windows, whose content is cut there.
        for (const AcGePoint3d& corner : frameOf(window, paperToEye)) {
            box.addPoint(corner);
        }
    }

    const PageFit fit(box, unit);
    const AcGeMatrix3d paperToPage = fit.eyeToPage * paperToEye;
    SvgPage page(fit.width, fit.height,
                 unit == PictureUnit::kMillimetre ? std::optional(fit.scale) : std::nullopt);
    for (const GraphicsView& window : windows) {
        page.clipTo(frameOf(window, paperToPage));
        Painter(page, paperToPage * worldToPaper(window)).paint({database, window, options});
    }
    // Without this the paper would be cut at the frame of the last window.
    page.endClip();
    Painter(page, paperToPage).paint(std::move(onPaper));
    return page.finish();
}
