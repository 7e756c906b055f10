#pragma once

#include <string>
#include <string_view>

#include "platform/host/database/object_id.h"
#include "platform/host/error_status.h"
#include "platform/host/geometry/point.h"

/// As the length of a text: all of it.
inline constexpr int kWholeText = -1;

/// A text style as texts are drawn and measured with it, apart from any database.
class AcGiTextStyle {
public:
    /// The width of every character, as a share of the text size.
    static constexpr double kCharacterWidth = 0.6;

    const std::string& styleName() const { return styleName_; }
    /// The font.
    const std::string& fileName() const { return fileName_; }
    double textSize() const { return textSize_; }
    /// The width factor.
    double xScale() const { return xScale_; }
    double obliquingAngle() const { return obliquingAngle_; }

    void setStyleName(std::string_view name) { styleName_ = name; }
    void setFileName(std::string_view font) { fileName_ = font; }
    void setTextSize(double size) { textSize_ = size; }
    void setXScale(double factor) { xScale_ = factor; }
    void setObliquingAngle(double angle) { obliquingAngle_ = angle; }

    /// Whether the font is there to draw with. Every named font is: all have the same metrics.
    bool loadStyleRec() const { return !fileName_.empty(); }

    /// Width (x) and height (y) of `shownText(text, length, raw)`; zero without a font.
    /// Characters have no pen-up strokes, so it makes no difference whether those count.
    AcGePoint2d extents(std::string_view text, bool penUps = true, int length = kWholeText,
                        bool raw = false) const;

private:
    std::string styleName_;
    std::string fileName_;
    double textSize_ = 1;
    double xScale_ = 1;
    double obliquingAngle_ = 0;
};

/// Fills `style` from a text style record, and leaves it alone when that cannot be opened.
/// A record without a fixed height gives the text size 1.
Acad::ErrorStatus fromAcDbTextStyle(AcGiTextStyle& style, AcDbObjectId recordId);

/// The characters that appear of the first `length` bytes of a UTF-8 text. Unless it is `raw`,
/// "%%c", "%%d", "%%p" and "%%%" become Ø, °, ± and %, and the switches "%%u" and "%%o" vanish.
std::string shownText(std::string_view text, int length = kWholeText, bool raw = false);

/// The number of characters in a UTF-8 text.
int characterCount(std::string_view text);
