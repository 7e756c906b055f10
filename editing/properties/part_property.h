#pragma once

#include "editing/draw_operation.h"
#include "editing/properties/part_editors.h"
#include "platform/host/database/types.h"

/// The body of the part-property commands. With `preselected` it edits one of the objects that were
/// selected before the command; else the user picks one object after another.
void partPropertyCommand(bool preselected);

/// Runs the editor of the object's kind. A cancel, and an exception, leave the drawing as it was.
/// `reopened` is for a part whose dialog comes back after its custom properties.
EditOutcome editPartProperties(AcDbObjectId id, bool inXref, bool reopened = false);

/// Lets the user pick objects and edit them, until the pick is cancelled, an editor fails, or the
/// user asks for a part's custom properties.
class ZIRNPartProperty : public ZIRNDraw {
public:
    ZIRNPartProperty();

    /// Answers how the last edit has ended; as cancelled when there was none.
    EditOutcome run();
    /// The object of that edit.
    AcDbObjectId pickedId() const { return pickedId_; }

protected:
    enum class Choice { kObject, kAskAgain, kQuit };

    /// Prepares the next choice.
    virtual void prompt();
    virtual Choice process(AcDbObjectId& id);

    bool reopened_ = false;

private:
    bool pickInExternalReference(const AcGePoint3d& point, AcDbObjectId& id) const;

    AcDbObjectId pickedId_;
    /// For one object, after which the ordinary pick returns.
    bool inXref_ = false;
};

/// Edits one of the given objects: the only one, or that which the user chooses from a list.
class ZIRNPartPropertyPreselected final : public ZIRNPartProperty {
public:
    ZIRNPartPropertyPreselected(AcDbObjectIdArray ids, bool reopened);

private:
    void prompt() override {}
    Choice process(AcDbObjectId& id) override;

    AcDbObjectIdArray preselectedIds_;  ///< Empty once the choice is made.
};
