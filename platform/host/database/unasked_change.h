#pragma once

#include <optional>

#include "platform/host/database/database.h"
#include "platform/host/database/undo_history.h"

/// Around what is stored in a drawing unasked: it is no step of undo, and no change that the user
/// would be asked about at the close. The drawing must outlive it.
class UnaskedChange {
public:
    explicit UnaskedChange(AcDbDatabase& drawing)
        : drawing_(drawing),
          wasModified_(drawing.isModified()),
          aside_(std::in_place, drawing.undoHistory()) {}
    ~UnaskedChange() {
        aside_.reset();
        drawing_.setModified(wasModified_);
    }
    UnaskedChange(const UnaskedChange&) = delete;
    UnaskedChange& operator=(const UnaskedChange&) = delete;

private:
    AcDbDatabase& drawing_;
    bool wasModified_;
    std::optional<UndoHistory::Aside> aside_;
};
