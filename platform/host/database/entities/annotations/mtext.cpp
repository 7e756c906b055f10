/*
 * Turns contents with formatting codes into plain lines and draws them. text() removes the codes
 * with the help of readCode(), explode() cuts the result into lines and makes a single-line text
 * of each, and worldDraw() draws those pieces, so picture and exploded parts agree. Colours, fonts
 * and heights set by codes have no effect: every line has the style, height and rotation of the
 * whole.
 */
#include "platform/host/database/entities/annotations/mtext.h"

#include <sstream>

#include "platform/host/database/entities/internal/field_filer.h"
#include "platform/host/database/entities/internal/listing.h"
#include "platform/host/database/entities/internal/pieces.h"
#include "platform/host/database/entities/internal/shapes.h"
#include "platform/host/database/entities/text.h"

ACRX_DEFINE_HOST_CLASS(AcDbMText, AcDbEntity, "MTEXT");

namespace {

/// From base line to base line, in text heights.
constexpr double kLineSpacing = 5.0 / 3;

// The letters that may follow a backslash.
constexpr std::string_view kEscaped = "\\{}";
constexpr std::string_view kSwitches = "LlOoKk";
// These codes run up to a semicolon. Case matters: p takes a value, while P alone is a new line.
constexpr std::string_view kCodesWithValue = "ACcFfHQTWp";
constexpr char kNewLine = 'P';
constexpr char kFixedBlank = '~';
constexpr char kFraction = 'S';

bool isOneOf(char letter, std::string_view letters) {
    return letters.find(letter) != letters.npos;
}

/// Appends what the code shows, and answers its length. What is no code shows as it is.
std::size_t readCode(std::string_view code, std::string& shown) {
    constexpr std::size_t kHead = 2;
    // A backslash at the very end gets a letter that matches no list, and so is shown as it is.
    const char letter = code.size() < kHead ? '\0' : code[1];
    const bool hasValue = letter == kFraction || isOneOf(letter, kCodesWithValue);
    // For \H2.5; the semicolon is at 5, so 6 characters are consumed and nothing is shown. Without
    // a semicolon the code falls through, and its backslash is shown as text.
    if (const std::size_t end = hasValue ? code.find(';') : code.npos; end != code.npos) {
        if (letter == kFraction) {
            for (const char each : code.substr(kHead, end - kHead)) {
                // A stacked fraction is shown on one line: \S1^2; gives 1/2.
                shown += each == '^' || each == '#' ? '/' : each;
            }
        }
        return end + 1;
    }
    if (isOneOf(letter, kEscaped)) {
        shown += letter;
    } else if (letter == kNewLine) {
        shown += '\n';
    } else if (letter == kFixedBlank) {
        shown += ' ';
    } else if (!isOneOf(letter, kSwitches)) {
        // Consumes the backslash only; the letter after it is read as ordinary text in the next
        // round.
        shown += code.front();
        return 1;
    }
    return kHead;
}

}  // namespace

AcDbMText::AcDbMText(const AcGePoint3d& location, std::string_view contents, AcDbObjectId style,
                     double textHeight, double rotation)
    : contents_(contents),
      style_(style),
      location_(location),
      textHeight_(textHeight),
      rotation_(rotation) {}

std::string AcDbMText::text() const {
    std::string shown;
    for (std::string_view rest = contents(); !rest.empty();) {
        if (rest.front() == '\\') {
            // At least one character is consumed each time, so the loop comes to an end.
            rest.remove_prefix(readCode(rest, shown));
            continue;
        }
        // Bare braces only group text and are dropped; escaped ones have come through readCode().
        if (rest.front() != '{' && rest.front() != '}') {
            shown += rest.front();
        }
        rest.remove_prefix(1);
    }
    return shown;
}

bool AcDbMText::worldDraw(AcGiWorldDraw& draw) {
    AcDbEntitySet lines;
    explode(lines);
    for (const auto& line : lines) {
        line->worldDraw(draw);
    }
    return true;
}

Acad::ErrorStatus AcDbMText::explode(AcDbEntitySet& pieces) const {
    std::istringstream lines(text());
    // The location is at the top of the text, but a single line starts on its base line, one
    // height lower.
    AcGePoint3d start = location_ - up() * textHeight_;
    // At height 3 the base lines are 5 apart. An empty line makes no piece but still moves the
    // start, which keeps the gap.
    for (std::string line; std::getline(lines, line); start -= up() * kLineSpacing * textHeight_) {
        if (!line.empty()) {
            auto piece = pieceOf<AcDbText>(*this, start, line, style_, textHeight_, rotation_);
            piece->setNormal(normal());
            pieces.push_back(std::move(piece));
        }
    }
    return Acad::eOk;
}

void AcDbMText::list() const {
    AcDbEntity::list();
    listValue("Contents", contents_);
    listValue("Location", location_);
    listValue("Height", textHeight_);
    listAngle("Rotation", rotation_);
}

Acad::ErrorStatus AcDbMText::transform(const AcGeMatrix3d& matrix) {
    const auto image = PlaneImage::of(normal(), matrix);
    // Single-line pieces have one height, so only transforms with the same scale all over the
    // plane are accepted. Nothing has changed yet when this fails.
    if (!image || !image->keepsCircles) {
        return image ? Acad::eCannotScaleNonUniformly : Acad::eDegenerateGeometry;
    }
    // A mirror image is the same text seen from behind.
    const AcGeVector3d along = matrix * directionAt(rotation_);
    setNormal(image->mirrored ? -image->normal : image->normal);
    // The direction was taken in the old plane and is measured in the new one, so the normal has
    // to be set between the two steps.
    rotation_ = (worldToPlane() * along).convert2d().angle();
    textHeight_ *= image->scale;
    location_.transformBy(matrix);
    return Acad::eOk;
}

AcDbMText::Points AcDbMText::snaps(AcDb::OsnapMode mode, const AcGeLine3d&) const {
    return mode == AcDb::kOsModeIns ? grips() : Points{};
}

AcDbMText::Points AcDbMText::grips() const {
    return {location_};
}

void AcDbMText::file(FieldFiler& fields) {
    fields(contents_, location_, textHeight_, rotation_);
    fields.hardPointer(style_);
    fileExtrusion(fields);
}
