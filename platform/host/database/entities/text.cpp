/*
 * Places one line of text by an anchor, an alignment, a rotation and two mirror flags, and draws,
 * moves and files it. frame() turns these into the start of the base line, two directions and a
 * width, measured with the style from drawingStyle(). Drawing, the extents, the DXF position and
 * uneven transforms all start from that frame. Attributes reuse all of this and add a tag.
 */
#include "platform/host/database/entities/text.h"

#include <cmath>

#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/database/entities/internal/field_filer.h"
#include "platform/host/database/entities/internal/listing.h"
#include "platform/host/database/entities/internal/shapes.h"
#include "platform/host/database/symbol_table.h"
#include "platform/host/graphics/draw.h"
#include "platform/host/graphics/text_style.h"

ACRX_DEFINE_HOST_CLASS(AcDbText, AcDbEntity, "TEXT");
ACRX_DEFINE_HOST_CLASS(AcDbAttribute, AcDbText, "ATTRIB");

namespace {

/// What a text is drawn in when its style names no font.
constexpr std::string_view kSubstituteFont = "txt";

// The flags of group 71.
constexpr int kBackwards = 2;
constexpr int kUpsideDown = 4;

}  // namespace

/// The rectangle that the characters fill, mirroring included.
struct AcDbText::Frame {
    AcGePoint3d origin;  ///< Where the base line starts.
    AcGeVector3d along;  ///< Unit vectors.
    AcGeVector3d up;
    double width = 0;
};

AcDbText::AcDbText(const AcGePoint3d& position, std::string_view text, AcDbObjectId style,
                   double height, double rotation)
    : text_(text),
      style_(style),
      position_(position),
      alignmentPoint_(position),
      height_(height),
      rotation_(rotation) {}

// Decides both which point anchor() returns and whether writeTextGroups() adds the alignment
// point.
bool AcDbText::hangsOnPosition() const {
    return horizontalMode_ == AcDb::kTextLeft && verticalMode_ == AcDb::kTextBase;
}

AcGiTextStyle AcDbText::drawingStyle() const {
    AcGiTextStyle style;
    style.setStyleName("Standard");
    fromAcDbTextStyle(style, style_);
    if (!style.loadStyleRec()) {
        style.setFileName(kSubstituteFont);
    }
    // Set after the style record is loaded, so that the text's own size, width and slant are the
    // ones that count.
    style.setTextSize(height_);
    style.setXScale(widthFactor_);
    style.setObliquingAngle(oblique_);
    return style;
}

AcDbText::Frame AcDbText::frame() const {
    const AcGeVector3d direction = directionAt(rotation_);
    // Each flag turns one direction round and leaves the other alone, so the two mirrorings stay
    // independent.
    const AcGeVector3d along = mirroredInX_ ? -direction : direction;
    const AcGeVector3d up = normal().crossProduct(mirroredInY_ ? -direction : direction);
    const double width = drawingStyle().extents(text_).x;

    const bool centred = horizontalMode_ == AcDb::kTextCenter || horizontalMode_ == AcDb::kTextMid;
    const bool halfway = verticalMode_ == AcDb::kTextVertMid || horizontalMode_ == AcDb::kTextMid;
    // How far the anchor lies from the start of the text along the base line, and below it how far
    // above. With width 10, height 2 and the anchor at (0, 0), kTextMid starts at (-5, -1), and
    // right with top at (-10, -2). kTextBottom counts as the base line.
    const double before = centred ? width / 2 : horizontalMode_ == AcDb::kTextRight ? width : 0;
    const double below = halfway ? height_ / 2 : verticalMode_ == AcDb::kTextTop ? height_ : 0;
    return {anchor() - along * before - up * below, along, up, width};
}

bool AcDbText::worldDraw(AcGiWorldDraw& draw) {
    const Frame place = frame();
    // The normal comes from the two directions, not from normal(): one mirroring turns it over, so
    // the text shows its back, and two cancel out.
    draw.geometry().text(place.origin, place.along.crossProduct(place.up), place.along, text_,
                         kWholeText, false, drawingStyle());
    return true;
}

void AcDbText::list() const {
    AcDbEntity::list();
    listValue("Text", text_);
    listValue("Style", drawingStyle().styleName());
    listValue("Position", anchor());
    listValue("Height", height_);
    listAngle("Rotation", rotation_);
}

Acad::ErrorStatus AcDbText::transform(const AcGeMatrix3d& matrix) {
    const auto image = PlaneImage::of(normal(), matrix);
    if (!image) {
        return Acad::eDegenerateGeometry;
    }
    // An even scale keeps the letters' shape, so the width factor and the slant can stay.
    if (image->keepsCircles) {
        height_ *= image->scale;
        rotation_ = image->angleOf(rotation_);
    } else {
        // Taken before any field changes, since it depends on the height, the rotation, the slant
        // and the flags.
        const Frame old = frame();
        const AcGeVector3d along = matrix * old.along;
        // The image of a slanted stroke that rises by 1 above the base line.
        const AcGeVector3d stem = matrix * (old.up + old.along * std::tan(oblique_));
        // The part of the stroke at right angles to the new base line is the growth in height.
        const double rise = stem.orthoProject(along.normal()).length();
        height_ *= rise;
        // The width follows the height as well, so the growth in height is divided out. Scaling
        // level, upright text by 2 in x and 3 in y multiplies the height by 3 and the factor by
        // 2/3.
        widthFactor_ *= along.length() / rise;
        // The part along the base line is the new slant: a shear that moves the stroke to (1, 1)
        // gives 45 degrees.
        oblique_ = std::atan2(stem.dotProduct(along.normal()), rise);
        // The rotation describes the direction before mirroring in X, so that flag is undone
        // first.
        rotation_ =
            image->normal.perpVector().angleTo(mirroredInX_ ? -along : along, image->normal);
    }
    // A mirroring is recorded by flipping this flag alone, and a second one takes it back.
    mirroredInY_ = mirroredInY_ != image->mirrored;
    position_.transformBy(matrix);
    alignmentPoint_.transformBy(matrix);
    transformExtrusion(matrix, image->normal);
    return Acad::eOk;
}

AcDbText::Points AcDbText::snaps(AcDb::OsnapMode mode, const AcGeLine3d&) const {
    return mode == AcDb::kOsModeIns ? grips() : Points{};
}

AcDbText::Points AcDbText::grips() const {
    return {anchor()};
}

AcDbExtents AcDbText::box() const {
    const Frame place = frame();
    const AcGePoint3d end = place.origin + place.along * place.width;
    // The stroke leans with the slant, so the four corners form a parallelogram, not a rectangle.
    const AcGeVector3d stem = (place.up + place.along * std::tan(oblique_)) * height_;
    return extruded(boxAround(Points{place.origin, end, place.origin + stem, end + stem}));
}

void AcDbText::file(FieldFiler& fields) {
    fields(text_, position_, alignmentPoint_, height_, rotation_, widthFactor_, oblique_);
    fields(horizontalMode_, verticalMode_, mirroredInX_, mirroredInY_);
    fields.hardPointer(style_);
    fileExtrusion(fields);
}

void AcDbText::writeTextGroups(AcDbDxfFiler& filer) const {
    filer.writeSubclassMarker("AcDbText");
    // Group 10 holds the left end of the base line whatever the alignment, in the coordinates of
    // the plane. The alignment point follows in group 11 only when the text hangs on it.
    filer.writePoint3d(10, worldToPlane() * frame().origin);
    filer.writeDouble(40, height_);
    filer.writeString(1, text_);
    filer.writeAngle(50, rotation_);
    filer.writeDouble(41, widthFactor_);
    filer.writeAngle(51, oblique_);
    filer.writeString(7, drawingStyle().styleName());
    // Text mirrored both ways gets 2 + 4 = 6.
    filer.writeInt32(71, (mirroredInX_ ? kBackwards : 0) | (mirroredInY_ ? kUpsideDown : 0));
    filer.writeInt16(72, horizontalMode_);
    if (!hangsOnPosition()) {
        filer.writePoint3d(11, worldToPlane() * alignmentPoint_);
    }
    writeExtrusion(filer);
}

void AcDbText::writeDxf(AcDbDxfFiler& filer) const {
    writeTextGroups(filer);
    // The vertical mode follows a second marker of the same name. An attribute writes it as group
    // 74 after its own marker, which is why writeTextGroups() leaves it out.
    filer.writeSubclassMarker("AcDbText");
    filer.writeInt16(73, verticalMode_);
}

void AcDbAttribute::file(FieldFiler& fields) {
    // The text's fields come first, and the tag follows them.
    AcDbText::file(fields);
    fields(tag_);
}

void AcDbAttribute::writeDxf(AcDbDxfFiler& filer) const {
    writeTextGroups(filer);
    filer.writeSubclassMarker("AcDbAttribute");
    filer.writeString(2, tag_);
    filer.writeInt16(70, 0);
    filer.writeInt16(74, verticalMode());
}
