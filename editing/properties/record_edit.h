#pragma once

#include <cstring>

#include "parts/part_dwp.h"

class ZIRNPathwayObject;

/// What the dialogs show of a part: every text, and the position in the floor coordinates of the
/// part's own drawing. The record holds no pointer to the part.
PartDwp recordForDialog(const ZIRNPart& part);

/// A part's record as its dialog first showed it, and as the dialog leaves it.
///
/// A record holds less than a part: texts are cut, doubles are floats, and a calculated value
/// stands in for a missing one. So only what the user has changed may be written back.
struct RecordEdit {
    explicit RecordEdit(const PartDwp& record) : shown(record), edited(record) {}

    /// Whether any of these members has changed.
    template <class... Fields>
    bool changed(Fields dwptype::*... fields) const {
        return (differs(fields) || ...);
    }
    bool productChanged() const {
        return changed(&dwptype::productKey, &dwptype::shownProductCode, &dwptype::size,
                       &dwptype::shape, &dwptype::shapeCount);
    }

    /// Description, user variables, and a device id that is entered by hand.
    void writeTexts(ZIRNPart& part) const;
    void writeSizingFlow(ZIRNPathwayObject& part) const;
    void writePressureDrop(ZIRNPathwayObject& part) const;

    const PartDwp shown;
    PartDwp edited;

private:
    /// By bytes, since the members of a packed record may lie at any address.
    template <class Field>
    bool differs(Field dwptype::*field) const {
        return std::memcmp(&(shown.*field), &(edited.*field), sizeof(Field)) != 0;
    }
};
