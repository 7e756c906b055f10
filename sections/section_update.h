#pragma once

#include "sections/section_creation.h"

/// Asks for the options of a section of the working drawing, and brings it up to date. An operation
/// runs once.
class ZIRNSectionUpdateEx : public ZIRNSectionDrawEx {
public:
    /// Unless the three layers are all named, new parts go to the project's.
    explicit ZIRNSectionUpdateEx(SectionPartLayers partLayers = {});

    /// The user picks the section. Always 0.
    int update() override;
    /// The section keeps the options that were confirmed, unless the update is refused or fails.
    SectionOutcome updateById(AcDbObjectId sectionId);

private:
    SectionOutcome askAndUpdate(bool hidesInPolygons);
};
