#pragma once

#include <string_view>

#include "platform/records/viewport_records.h"

class ZIRNProject;

/// Makes the project's viewport records follow the host's commands that divide and join viewports.
/// The main viewport and its options outlast them.
class ViewportCommandState {
public:
    void commandWillStart(ZIRNProject& project, std::string_view command);
    void commandEnded(ZIRNProject& project, std::string_view command) const;

private:
    void followTiles(ZIRNProject& project) const;

    bool hadMainViewport_ = false;
    ViewportOptions mainOptions_;
};
