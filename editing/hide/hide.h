#pragma once

// Hidden lines of the working drawing. They are a snapshot, kept for each viewport: nothing follows
// a cover that moves, until the next pass.

#include <vector>

#include "editing/hide/hide_pass.h"
#include "platform/host/database/types.h"
#include "platform/host/geometry/arrays.h"

/// Chooses what goes into a hide pass, and runs it. Without a project nothing happens.
class QMHide {
public:
    QMHide();
    virtual ~QMHide() = default;

    /// Asks for a window or for all, and replaces the hidden lines of the current viewport.
    void hide();
    /// Asks for which viewports. Section parts keep their hidden lines.
    void unhide();

    /// For a save: hides anew in each viewport that asks for it, and ends in the viewport where it
    /// began. It never throws.
    void refreshAllViewports();

    /// Hides parts or section parts of the working drawing behind each other, as the current
    /// viewport shows them. None may be open. Destroys the `TransformStack`.
    HideResult hideObjects(const AcDbObjectIdArray& ids);

private:
    enum class Answer { kPoint, kAll, kAskAgain, kCancel };

    /// False when the user has cancelled; so with the next.
    bool askWindow();
    bool collectItems();
    template <class Ask>
    Answer askCorner(int textId, Ask ask);
    Answer handleKeyword();
    AcGePoint3dArray windowBoundary(AcGeMatrix3d& worldToView) const;
    void addSectionParts();
    void addItems(const AcDbObjectIdArray& ids);
    void dropExcludedItems();
    HideResult hidePass();
    void hideInViewports(const std::vector<int>& numbers);

    ZIRNProject* project_;
    /// Of the window, in user coordinates.
    AcGePoint3d corner1_;
    AcGePoint3d corner2_;
    bool hideAll_ = false;
    std::vector<SectionDrawItem> items_;
};

/// ZIRNHID and ZIRNRHI.
void hideCommand();
void unhideCommand();
