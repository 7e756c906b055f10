/*
 * Builds DXF text group by group. The typed writers turn a value into characters and end in
 * line(), which appends code and value as two lines; they return the object, so calls can be
 * chained. Numbers and points pass through coordinates(), which leaves out and counts what is not
 * finite. append() takes over that count with the lines, so it reaches the text of the whole file.
 */
#include "platform/host/database/dxf/dxf_text.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace {

constexpr std::size_t kCodeWidth = 3;
/// From the code of a point's X to that of its Y, and on to its Z.
constexpr int kNextCoordinate = 10;

}  // namespace

DxfText& DxfText::line(int code, std::string_view value) {
    const std::string digits = std::to_string(code);
    // Codes are padded to three places: 5 gets two blanks, 100 none. The minimum keeps the
    // unsigned difference from wrapping for codes of four digits.
    lines_.append(kCodeWidth - std::min(digits.size(), kCodeWidth), ' ');
    lines_.append(digits).append("\r\n").append(value).append("\r\n");
    return *this;
}

/// A control character would break the line; DXF spells it as a caret and a letter.
DxfText& DxfText::text(int code, std::string_view value) {
    std::string spelt;
    for (const char character : value) {
        // The blank after a literal caret keeps readers from taking it for the start of an escape.
        if (character == '^') {
            spelt += "^ ";
        } else if (static_cast<unsigned char>(character) < ' ') {
            // A line feed, 10, becomes ^J, since '@' is 64 and J is 74. The comparison is unsigned
            // so that UTF-8 bytes from 128 up, negative where char is signed, do not end up here.
            spelt += {'^', static_cast<char>('@' + character)};
        } else {
            spelt += character;
        }
    }
    return line(code, spelt);
}

DxfText& DxfText::integer(int code, std::int64_t value) {
    return line(code, std::to_string(value));
}

DxfText& DxfText::coordinates(int code, std::initializer_list<double> values) {
    // One bad coordinate drops the whole point and counts once, so that no X is left without its
    // Y.
    if (!std::ranges::all_of(values, [](double value) { return std::isfinite(value); })) {
        ++notFinite_;
        return *this;
    }
    for (const double value : values) {
        // The shortest digits that read back as the same double, at most 24 characters, with a
        // decimal point in any locale.
        char digits[32];
        line(code, {digits, std::to_chars(std::begin(digits), std::end(digits), value).ptr});
        // A point with code 10 is written under 10, 20 and 30.
        code += kNextCoordinate;
    }
    return *this;
}

DxfText& DxfText::real(int code, double value) {
    return coordinates(code, {value});
}

DxfText& DxfText::point(int code, const AcGePoint2d& value) {
    return coordinates(code, {value.x, value.y});
}

DxfText& DxfText::point(int code, const AcGePoint3d& value) {
    return coordinates(code, {value.x, value.y, value.z});
}

DxfText& DxfText::handle(int code, AcDbHandle value) {
    return line(code, value.ascii());
}

DxfText& DxfText::group(const DxfGroup& value) {
    switch (value.kind) {
        case DxfGroup::Kind::Text:
            return text(value.code, value.text);
        case DxfGroup::Kind::Integer:
            return integer(value.code, value.integer);
        case DxfGroup::Kind::Real:
            return real(value.code, value.real);
        case DxfGroup::Kind::Point2d:
            return point(value.code, AcGePoint2d(value.point.x, value.point.y));
        case DxfGroup::Kind::Point3d:
            return point(value.code, value.point);
        case DxfGroup::Kind::Id:
            // A reference to an erased object becomes a null handle.
            return handle(value.code, value.id.isErased() ? AcDbHandle() : value.id.handle());
    }
    return *this;
}

DxfText& DxfText::record(std::string_view type, AcDbHandle own, AcDbHandle owner) {
    return text(0, type).handle(5, own).handle(AcDb::kDxfSoftPointerId, owner);
}

DxfText& DxfText::section(std::string_view name, const DxfText& content) {
    return text(0, "SECTION").text(AcDb::kDxfName, name).append(content).text(0, "ENDSEC");
}

DxfText& DxfText::append(const DxfText& other) {
    lines_ += other.lines_;
    notFinite_ += other.notFinite_;
    return *this;
}
