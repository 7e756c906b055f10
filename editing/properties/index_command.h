#pragma once

#include "platform/host/database/object_id.h"

struct dwptype;

/// The common module's running-index command of one dialog. It starts when the user first asks for
/// it. Unless it is ended it is aborted, which puts the indexes back.
class RunningIndexCommand {
public:
    RunningIndexCommand() = default;
    RunningIndexCommand(const RunningIndexCommand&) = delete;
    RunningIndexCommand& operator=(const RunningIndexCommand&) = delete;
    ~RunningIndexCommand();

    /// Has the user edit the object's index, and brings its record up to date. True when the index
    /// has changed. A failure is told to the user.
    bool editRunningIndex(dwptype& record, AcDbObjectId id);

    /// Keeps what was changed.
    void end();

private:
    bool isStarted_ = false;
};
