#pragma once

#include "platform/host/database/database.h"

/// What changes in the drawing while it lives is no change of the user's, who would be asked about
/// it at the close. The drawing must outlive it.
class ChangeMark {
public:
    explicit ChangeMark(AcDbDatabase& drawing)
        : drawing_(drawing), wasModified_(drawing.isModified()) {}
    ~ChangeMark() { drawing_.setModified(wasModified_); }
    ChangeMark(const ChangeMark&) = delete;
    ChangeMark& operator=(const ChangeMark&) = delete;

private:
    AcDbDatabase& drawing_;
    bool wasModified_;
};
