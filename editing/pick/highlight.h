#pragma once

#include "platform/host/database/types.h"

/// Highlights entities until the end of the scope. What is highlighted already is left to whoever
/// has done that.
class Highlight {
public:
    explicit Highlight(const AcDbObjectIdArray& ids = {}) { add(ids); }
    ~Highlight() { clear(); }
    Highlight(const Highlight&) = delete;
    Highlight& operator=(const Highlight&) = delete;

    void add(const AcDbObjectIdArray& ids);
    void clear();

private:
    AcDbObjectIdArray ids_;
};
