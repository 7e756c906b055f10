#pragma once

#include "editing/draw_operation.h"
#include "platform/libraries/ser/section_choices.h"
#include "sections/section_maker.h"

class ZIRNSection;
struct SectionVolume;

/// How a new section's frame and label look.
struct SectionStyle {
    ustr layer;
    ustr linetype;
    std::uint16_t colour = 0;
    std::uint16_t labelColour = 0;
};

/// Turns a section mark of the working drawing into a section view, which the user drags to its
/// place. An operation runs once.
class ZIRNSectionDrawEx : public ZIRNDraw {
public:
    /// Unless the section's layer and the parts' three are all named, section and parts take the
    /// project's styles.
    explicit ZIRNSectionDrawEx(SectionStyle style = {}, SectionPartLayers partLayers = {});

    /// For a null id the user picks the mark. Unless it is done, nothing is left in the drawing.
    SectionOutcome create(AcDbObjectId markId = {});

    /// Has the user place what was made. When no place is given that is erased, and false.
    bool execute() override;

protected:
    /// Before any dialog: binding may run a command, which drops the side databases.
    static void bindOptionalModules();
    /// These tell the user why there is no new picture. The first answers what it is given.
    static SectionOutcome told(SectionOutcome outcome);
    static SectionOutcome refuseAtLock();

    /// Asks with the operation's jig until something is found; null after a cancel.
    AcDbObjectId pickEntity(ISearchContext& context);
    /// When the options ask for hidden lines. The section is whole without them, so a cancel is no
    /// failure. False when the memory has run out.
    bool runHidePass() const;

    SectionPartLayers partLayers_;
    SectionOptions options_;
    AcDbObjectId sectionId_;
    AcDbObjectIdArray partIds_;

private:
    AcDbObjectId selectSectionMark();
    bool askOptions();
    /// About the origin. Throws `CannotChange` at a locked layer, with nothing made.
    SectionOutcome createSection(AcDbObjectId markId, const SectionVolume& volume);
    void applyStyle(ZIRNSection& section) const;

    /// Those of the parts, and the section's.
    AcDbObjectIdArray createdIds() const;
    void eraseCreated() const;

    SectionStyle style_;
};
