#pragma once

#include <vector>

#include "annotations/section/section.h"
#include "annotations/section/section_part.h"
#include "editing/pick/abstract_jig.h"
#include "platform/host/database/open_object.h"

/// The pick circle, and with it a new section and its parts. They lie about the origin, so the
/// cursor's position is their offset.
class SectionCircle final : public ZIRNAbstractCircle {
public:
    /// They are open, and must outlive the circle. The section may be null.
    explicit SectionCircle(std::vector<ZIRNSectionPart*> parts = {},
                           ZIRNSection* section = nullptr);

    void moveTo(const AcGePoint3d& point) override;
    bool worldDraw(AcGiWorldDraw& draw) override;
    void viewportDraw(AcGiViewportDraw& draw) override;

private:
    std::vector<ZIRNSectionPart*> parts_;
    ZIRNSection* section_;
    bool sectionIsDrawn_ = false;
};

/// Lets a section follow the cursor. The drawing knows nothing of the move.
class SectionJig final : public ZIRNAbstractJig {
public:
    SectionJig();
    ~SectionJig() override { release(); }

    /// What opens stays open for read, and draws as a preview, until it is released.
    void attach(const AcDbObjectIdArray& partIds, AcDbObjectId sectionId);
    /// The drag entity goes too.
    void release();

private:
    void setDragging(bool dragging);

    std::vector<AcDbObjectPointer<ZIRNSectionPart>> parts_;
    AcDbObjectPointer<ZIRNSection> section_;
};
