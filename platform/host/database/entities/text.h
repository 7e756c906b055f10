#pragma once

#include "platform/host/database/entities/built_in_entity.h"

class AcGiTextStyle;

namespace AcDb {
/// Which point of a text lies on its alignment point. `kTextMid` centres it both ways.
enum TextHorzMode : std::uint8_t { kTextLeft = 0, kTextCenter = 1, kTextRight = 2, kTextMid = 4 };
enum TextVertMode : std::uint8_t { kTextBase = 0, kTextBottom = 1, kTextVertMid = 2, kTextTop = 3 };
}  // namespace AcDb

/// One line of text. It hangs on its position while it is aligned left on the base line, and else
/// on its alignment point; that anchor is its grip.
class AcDbText : public PlanarEntity {
public:
    ACRX_DECLARE_MEMBERS(AcDbText)

    AcDbText() = default;
    /// The null style stands for "Standard".
    AcDbText(const AcGePoint3d& position, std::string_view text, AcDbObjectId style = {},
             double height = 1, double rotation = 0);

    const std::string& textString() const { return read(text_); }
    void setTextString(std::string_view text) { write(text_) = text; }
    AcDbObjectId textStyle() const { return read(style_); }
    void setTextStyle(AcDbObjectId style) { write(style_) = style; }

    AcGePoint3d position() const { return read(position_); }
    void setPosition(const AcGePoint3d& point) { write(position_) = point; }
    AcGePoint3d alignmentPoint() const { return read(alignmentPoint_); }
    void setAlignmentPoint(const AcGePoint3d& point) { write(alignmentPoint_) = point; }
    AcDb::TextHorzMode horizontalMode() const { return read(horizontalMode_); }
    void setHorizontalMode(AcDb::TextHorzMode mode) { write(horizontalMode_) = mode; }
    AcDb::TextVertMode verticalMode() const { return read(verticalMode_); }
    void setVerticalMode(AcDb::TextVertMode mode) { write(verticalMode_) = mode; }

    double height() const { return read(height_); }
    void setHeight(double height) { write(height_) = height; }
    double rotation() const { return read(rotation_); }
    void setRotation(double angle) { write(rotation_) = angle; }
    double widthFactor() const { return read(widthFactor_); }
    void setWidthFactor(double factor) { write(widthFactor_) = factor; }
    double oblique() const { return read(oblique_); }
    void setOblique(double angle) { write(oblique_) = angle; }
    using PlanarEntity::setThickness;
    using PlanarEntity::thickness;

    /// Mirrored in X it runs backwards from its anchor, in Y it stands upside down.
    bool isMirroredInX() const { return read(mirroredInX_); }
    void mirrorInX(bool mirrored) { write(mirroredInX_) = mirrored; }
    bool isMirroredInY() const { return read(mirroredInY_); }
    void mirrorInY(bool mirrored) { write(mirroredInY_) = mirrored; }

    bool worldDraw(AcGiWorldDraw& draw) override;
    void list() const override;

protected:
    Acad::ErrorStatus transform(const AcGeMatrix3d& matrix) override;
    Points snaps(AcDb::OsnapMode mode, const AcGeLine3d& sight) const override;
    Points grips() const override;
    AcDbExtents box() const override;
    void file(FieldFiler& fields) override;
    void writeDxf(AcDbDxfFiler& filer) const override;

    /// All groups but the vertical mode, which texts and attributes file apart.
    void writeTextGroups(AcDbDxfFiler& filer) const;

private:
    struct Frame;
    Frame frame() const;
    AcGiTextStyle drawingStyle() const;
    bool hangsOnPosition() const;
    AcGePoint3d anchor() const { return hangsOnPosition() ? position_ : alignmentPoint_; }

    std::string text_;
    AcDbObjectId style_;
    AcGePoint3d position_;
    AcGePoint3d alignmentPoint_;
    double height_ = 1;
    double rotation_ = 0;
    double widthFactor_ = 1;
    double oblique_ = 0;
    AcDb::TextHorzMode horizontalMode_ = AcDb::kTextLeft;
    AcDb::TextVertMode verticalMode_ = AcDb::kTextBase;
    bool mirroredInX_ = false;
    bool mirroredInY_ = false;
};

/// A named text that belongs to a block reference. It lies in the coordinates of the reference's
/// owner, and is a value of the reference, not an object of the database.
class AcDbAttribute : public AcDbText {
public:
    ACRX_DECLARE_MEMBERS(AcDbAttribute)

    AcDbAttribute() = default;
    AcDbAttribute(const AcGePoint3d& position, std::string_view text, std::string_view tag,
                  AcDbObjectId style = {})
        : AcDbText(position, text, style), tag_(tag) {}

    const std::string& tag() const { return read(tag_); }

private:
    void file(FieldFiler& fields) override;
    void writeDxf(AcDbDxfFiler& filer) const override;

    std::string tag_;
};
