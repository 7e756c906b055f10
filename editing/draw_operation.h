#pragma once

#include "drawing/coordinates/snap_angle.h"

class VylGlob;

/// The base of the interactive operations. It turns the command echo off for good, and gives the
/// user's snap angle back when it goes.
class ZIRNDraw {
public:
    ZIRNDraw();
    virtual ~ZIRNDraw() = default;

    /// The run that asks nothing of the user.
    virtual int update() { return 0; }
    /// The interactive run.
    virtual bool execute() { return false; }
    virtual bool queryFlag() { return false; }
    /// In which a picked object describes its connection.
    virtual int connectionMode() { return 0; }

protected:
    /// The module's, which all operations share.
    VylGlob& glob() const { return glob_; }

private:
    VylGlob& glob_;
    UndoableSnapAngle snapAngle_;
};
