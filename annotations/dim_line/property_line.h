#pragma once

#include "annotations/dim_line/dim_line.h"

/// A framed text that shows one value of one part as it was when the line was made. Such lines are
/// temporary: they live on the garbage layer until that is emptied.
class ZIRNPropertyLine : public ZIRNDimLine {
public:
    ACRX_DECLARE_MEMBERS(ZIRNPropertyLine)

    ZIRNPropertyLine() = default;
    /// A height below 0.1 asks for the project's annotation height.
    ZIRNPropertyLine(ustr text, const AcGePoint3d& attachPoint, const AcGePoint3d& position,
                     AcDbObjectId part, double textHeight);

    double textHeight() const override;
    /// Also takes the format's text colour, and moves the line to the garbage layer. False without
    /// a project, and when that layer is frozen, off or locked.
    bool applyDimensionFormat(bool useDefaultLayer = false) override;

    Acad::ErrorStatus dxfOutFields(AcDbDxfFiler& filer) const override;
    Acad::ErrorStatus dxfInFields(AcDbDxfFiler& filer) override;

protected:
    void writeFields(AcDbDwgFiler& filer, StreamLayout layout) const override;
    Acad::ErrorStatus readFields(AcDbDwgFiler& filer) override;
    bool layoutText(ZIRNDimLineDraw& draw) const override;

private:
    ustr propertyText_;
    double textHeight_ = kDefaultTextHeight;
};
