#pragma once

#include "platform/host/database/entities/annotations/drawn_entity.h"

/// Lines of text that hang on their upper left corner, which is the grip.
///
/// The contents have inline codes. `\P` begins a line, `\~` is a blank, and a backslash before a
/// backslash or a brace makes that text. Braces, and the codes for colour (`\C1;`), font, size and
/// the like, are kept but change nothing in the picture.
class AcDbMText : public DrawnEntity {
public:
    ACRX_DECLARE_MEMBERS(AcDbMText)

    AcDbMText() = default;
    /// The null style stands for "Standard".
    AcDbMText(const AcGePoint3d& location, std::string_view contents, AcDbObjectId style = {},
              double textHeight = 1, double rotation = 0);

    const std::string& contents() const { return read(contents_); }
    void setContents(std::string_view contents) { write(contents_) = contents; }
    /// The contents without their codes; a line feed parts the lines.
    std::string text() const;

    AcDbObjectId textStyle() const { return read(style_); }
    void setTextStyle(AcDbObjectId style) { write(style_) = style; }
    AcGePoint3d location() const { return read(location_); }
    double textHeight() const { return read(textHeight_); }
    double rotation() const { return read(rotation_); }

    bool worldDraw(AcGiWorldDraw& draw) override;
    /// Into a text for each line that is not empty.
    Acad::ErrorStatus explode(AcDbEntitySet& pieces) const override;
    void list() const override;

private:
    Acad::ErrorStatus transform(const AcGeMatrix3d& matrix) override;
    Points snaps(AcDb::OsnapMode mode, const AcGeLine3d& sight) const override;
    Points grips() const override;
    void file(FieldFiler& fields) override;

    AcGeVector3d up() const { return normal().crossProduct(directionAt(rotation_)); }

    std::string contents_;
    AcDbObjectId style_;
    AcGePoint3d location_;
    double textHeight_ = 1;
    double rotation_ = 0;
};
