/*
 * Drags a new section and its parts with the cursor by giving them a drawing offset. The jig keeps
 * the objects open, while its circle has bare pointers to them and passes on moves and drawing
 * calls.
 */
#include "sections/section_jig.h"

#include <memory>
#include <utility>

SectionCircle::SectionCircle(std::vector<ZIRNSectionPart*> parts, ZIRNSection* section)
    : ZIRNAbstractCircle(AcGePoint3d::kOrigin), parts_(std::move(parts)), section_(section) {}

void SectionCircle::moveTo(const AcGePoint3d& point) {
    setCentre(point);
    for (ZIRNSectionPart* part : parts_) {
        part->setDragOffset(point.asVector());
    }
    if (section_) {
        section_->setDragOffset(point.asVector());
    }
}

bool SectionCircle::worldDraw(AcGiWorldDraw& draw) {
    // A section that answers true is finished, and viewportDraw must not draw it again. The circle
    // itself returns false so that the host goes on to call viewportDraw.
    sectionIsDrawn_ = section_ && section_->worldDraw(draw);
    return false;
}

void SectionCircle::viewportDraw(AcGiViewportDraw& draw) {
    ZIRNAbstractCircle::viewportDraw(draw);
    if (section_ && !sectionIsDrawn_) {
        section_->viewportDraw(draw);
    }
    for (ZIRNSectionPart* part : parts_) {
        part->viewportDraw(draw);
    }
}

SectionJig::SectionJig() {
    setDragEntity(std::make_unique<SectionCircle>());
}

void SectionJig::attach(const AcDbObjectIdArray& partIds, AcDbObjectId sectionId) {
    release();
    std::vector<ZIRNSectionPart*> carried;
    for (const AcDbObjectId id : partIds) {
        if (AcDbObjectPointer<ZIRNSectionPart> part{id}) {
            carried.push_back(part.get());
            parts_.push_back(std::move(part));
        }
    }
    section_.open(sectionId);
    setDragging(true);
    setDragEntity(std::make_unique<SectionCircle>(std::move(carried), section_.get()));
}

void SectionJig::release() {
    // The circle goes before the objects it points to are closed, and the preview is ended while
    // they are still open.
    setDragEntity(nullptr);
    setDragging(false);
    parts_.clear();
    section_.close();
}

void SectionJig::setDragging(bool dragging) {
    for (const AcDbObjectPointer<ZIRNSectionPart>& part : parts_) {
        part->setDragging(dragging);
    }
    if (section_) {
        section_->setDragPreview(dragging);
    }
}
