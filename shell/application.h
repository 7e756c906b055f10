#pragma once

#include <list>

#include "shell/callbacks/com_objects.h"

/// The main module's life in the host. The module may stay mapped after `unload`, so that leaves
/// nothing behind, and `init` may follow again.
class ZIRNApplication {
public:
    void init();
    /// Also takes back an `init` that was cut short.
    void unload();
    /// For each drawing that is new, opened, or was open before the module came.
    void loadDrawing();

private:
    void createComObjects();
    void releaseComObjects() { comObjects_.clear(); }

    std::list<PublishedComObject> comObjects_;
};
