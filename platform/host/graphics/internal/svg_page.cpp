/*
 * Builds an SVG document by appending elements to one string. The constructor writes the root
 * element and a white background, the drawing calls add shapes, and `finish` closes what is open
 * and gives the text away, so it comes last. Groups nest in a fixed order, the clip outside and
 * the entity inside, and are closed from the inside out. Long text is set aside in pieces, but
 * only between two entities.
 */
#include "platform/host/graphics/internal/svg_page.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "platform/host/database/entity.h"
#include "platform/host/database/open_object.h"
#include "platform/host/graphics/internal/decimal.h"
#include "platform/windows/code_pages.h"

namespace {

// A monospaced font at the size that the page sets.
constexpr double kFontSize = 10;
// Width of a character cell and height of a capital at that size; `text` divides by them to get a
// cell of 1 by 1.
constexpr double kFontAdvance = 6;
constexpr double kFontCapitalHeight = 7.2;

/// Closes the hairline that smoothing leaves between neighbouring areas.
constexpr double kSeamWidth = 0.6;

// A threshold and not a limit: it is tested only when a new entity begins, so a piece can grow
// beyond it.
constexpr std::size_t kPieceSize = 1 << 16;

std::string pixels(double value) {
    return decimal(value, 2);
}

std::string millimetres(double value) {
    return decimal(value, 3) + "mm";
}

// The value goes in as it stands, so free text such as a layer name must pass through `escaped`
// first.
std::string attribute(std::string_view name, const std::string& value) {
    return ' ' + std::string(name) + "=\"" + value + '"';
}

std::string hexOf(const UnitRgb& color) {
    // Shares must lie within 0 to 1 to fit a byte; 0.5 gives 127.5, which rounds to 128, or 80 in
    // hex.
    const auto byte = [](double share) {
        return static_cast<unsigned char>(std::lround(share * 255));
    };
    // Room for the hash, six digits and the closing zero.
    char text[8];
    std::snprintf(text, sizeof text, "#%02x%02x%02x", byte(color.red), byte(color.green),
                  byte(color.blue));
    return text;
}

/// XML has no control characters, and no surrogate without its partner.
bool isAllowedInXml(std::u16string_view text, std::size_t index) {
    constexpr char16_t kFirstNonCharacter = 0xFFFE;
    const auto leads = [&](std::size_t i) {
        return i < text.size() && (text[i] & 0xFC00) == 0xD800;
    };
    const auto trails = [&](std::size_t i) {
        return i < text.size() && (text[i] & 0xFC00) == 0xDC00;
    };
    // Half of a surrogate pair passes only beside its partner: a leading unit needs a trailing one
    // after it, a trailing unit a leading one before it.
    if (leads(index) || trails(index)) {
        return leads(index) ? trails(index + 1) : index > 0 && leads(index - 1);
    }
    return text[index] >= u' ' && text[index] < kFirstNonCharacter;
}

/// Whatever the bytes, the file stays well-formed.
std::string escaped(std::string_view text) {
    const std::u16string wide = win::toUtf16(text);
    std::u16string result;
    for (std::size_t i = 0; i < wide.size(); ++i) {
        const char16_t unit = wide[i];
        if (unit == u'&') {
            result += u"&amp;";
        } else if (unit == u'<') {
            result += u"&lt;";
        } else if (unit == u'>') {
            result += u"&gt;";
        } else if (unit == u'"') {
            result += u"&quot;";
        } else {
            // Each refused unit becomes one space, tabs and line breaks included, so the
            // characters after it keep their cells.
            result += isAllowedInXml(wide, i) ? unit : u' ';
        }
    }
    return win::toUtf8(result);
}

std::string pathOf(std::span<const Stroke> strokes, bool close) {
    std::string path;
    for (const Stroke& stroke : strokes) {
        for (const AcGePoint3d& point : stroke) {
            // The first point is known by its address, not its value, as a later point may have
            // the same coordinates.
            path +=
                (&point == &stroke.front() ? 'M' : 'L') + pixels(point.x) + ' ' + pixels(point.y);
        }
        // A lone point would paint nothing as a bare move; closed, it becomes a dot through the
        // round line ends.
        if (close || stroke.size() == 1) {
            path += 'Z';
        }
    }
    // The element is left open, so that callers can add attributes before they end it.
    return "<path" + attribute("d", path);
}

/// Round ends would fill short gaps, so each dash ends earlier by the pen's width.
std::vector<double> betweenRoundEnds(std::vector<double> dashes, double penWidth) {
    for (std::size_t gap = 1; gap < dashes.size(); gap += 2) {
        double& dash = dashes[gap - 1];
        // Takes at most half of a dash, so none vanishes, and a zero gap takes nothing. With a pen
        // of 1, a dash of 4 and a gap of 2 become 3 and 3; the pattern's length stays the same,
        // and so the dash offset still fits.
        const double taken = dashes[gap] > 0 ? std::min(penWidth, dash / 2) : 0;
        dash -= taken;
        dashes[gap] += taken;
    }
    return dashes;
}

std::string attributesOf(const SvgPen& pen) {
    std::string text = attribute("stroke", hexOf(pen.color));
    // A width of 1 is the SVG default and can be left out.
    if (pen.width != 1) {
        text += attribute("stroke-width", pixels(pen.width));
    }
    std::string dashes;
    for (const double length : betweenRoundEnds(pen.dashes, pen.width)) {
        dashes += (dashes.empty() ? "" : " ") + pixels(length);
    }
    if (!dashes.empty()) {
        text += attribute("stroke-dasharray", dashes);
        text += pen.dashOffset != 0 ? attribute("stroke-dashoffset", pixels(pen.dashOffset)) : "";
    }
    return text;
}

}  // namespace

SvgPage::SvgPage(double width, double height, std::optional<double> pixelsPerMillimetre) {
    const std::string size =
        attribute("width", pixels(width)) + attribute("height", pixels(height));
    // Only the stated size changes to millimetres; the view box stays in pixels, and so do all
    // coordinates. At 4 pixels per millimetre, a width of 800 is stated as 200 mm.
    const std::string statedSize =
        pixelsPerMillimetre ? attribute("width", millimetres(width / *pixelsPerMillimetre)) +
                                  attribute("height", millimetres(height / *pixelsPerMillimetre))
                            : size;
    // Shapes inherit these settings: they are unfilled unless they name a fill, and the even-odd
    // rule makes a loop inside another a hole.
    text_ =
        "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<svg xmlns=\"http://www.w3.org/2000/svg\"" +
        statedSize + attribute("viewBox", "0 0 " + pixels(width) + ' ' + pixels(height)) +
        " fill=\"none\" fill-rule=\"evenodd\" stroke-linecap=\"round\" stroke-linejoin=\"round\" "
        "font-family=\"monospace\"" +
        attribute("font-size", pixels(kFontSize)) + ">\n<rect" + size + " fill=\"#ffffff\"/>\n";
}

void SvgPage::leaveEntity() {
    if (entity_) {
        text_ += "</g>\n";
        entity_.reset();
    }
}

void SvgPage::endClip() {
    // The entity's group lies inside the clip's, so it has to be closed first.
    leaveEntity();
    if (clipping_) {
        clipping_ = false;
        text_ += "</g>\n";
    }
}

void SvgPage::enterEntity(AcDbObjectId id) {
    if (entity_ == id) {
        return;
    }
    leaveEntity();
    if (text_.size() >= kPieceSize) {
        fullPieces_.push_back(text_);
        text_.clear();
    }
    entity_ = id;
    // Opened only to read the layer; if that fails, the group is still written, with an empty
    // layer.
    const AcDbObjectPointer<AcDbEntity> entity(id);
    text_ += "<g" + attribute("data-handle", id.handle().ascii()) +
             attribute("data-layer", entity ? escaped(entity->layer()) : "") + ">\n";
}

void SvgPage::clipTo(const Stroke& outline) {
    endClip();
    clipping_ = true;
    // The count runs through the whole page, because an id may occur only once in a document.
    const std::string name = "window" + std::to_string(++clips_);
    text_ +=
        "<clipPath" + attribute("id", name) + '>' + pathOf({&outline, 1}, true) + "/></clipPath>\n";
    text_ += "<g" + attribute("clip-path", "url(#" + name + ')') + ">\n";
}

void SvgPage::lines(std::span<const Stroke> strokes, const SvgPen& pen) {
    if (!strokes.empty()) {
        text_ += pathOf(strokes, false) + attributesOf(pen) + "/>\n";
    }
}

void SvgPage::circle(const AcGePoint3d& center, double radius, const SvgPen& pen, bool filled) {
    text_ += "<circle" + attribute("cx", pixels(center.x)) + attribute("cy", pixels(center.y)) +
             attribute("r", pixels(radius)) + (filled ? attribute("fill", hexOf(pen.color)) : "") +
             attributesOf(pen) + "/>\n";
}

void SvgPage::area(std::span<const Stroke> loops, const UnitRgb& color) {
    text_ += pathOf(loops, true) + attribute("fill", hexOf(color)) +
             attributesOf({color, kSeamWidth}) + "/>\n";
}

void SvgPage::text(std::string_view text, const AcGeMatrix3d& frame, const UnitRgb& color) {
    constexpr int kPlaces = 5;
    // SVG counts y downwards, hence the negative height. A frame with axes (12,0) and (0,-14.4)
    // gives factors of 2 both ways, so a capital is 14.4 pixels high.
    const AcGeVector3d right = frame.xAxis() / kFontAdvance;
    const AcGeVector3d down = frame.yAxis() / -kFontCapitalHeight;
    std::string matrix = "matrix(";
    for (const double value : {right.x, right.y, down.x, down.y}) {
        matrix += decimal(value, kPlaces) + ' ';
    }
    matrix += pixels(frame.origin().x) + ' ' + pixels(frame.origin().y) + ')';
    text_ += "<text xml:space=\"preserve\"" + attribute("transform", matrix) +
             attribute("fill", hexOf(color)) + '>' + escaped(text) + "</text>\n";
}

std::vector<std::string> SvgPage::finish() {
    // Closes the open groups before the root element ends. The pieces are moved out, so the page
    // is spent afterwards.
    endClip();
    fullPieces_.push_back(text_ + "</svg>\n");
    return std::move(fullPieces_);
}
