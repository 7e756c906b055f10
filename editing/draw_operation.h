#pragma once

#include <memory>

#include "drawing/coordinates/snap_angle.h"
#include "editing/pick/object_searcher.h"
#include "platform/host/geometry/point.h"

class VylGlob;
class ZIRNAbstractJig;

/// The base of the interactive operations. It turns the command echo off for good, and gives the
/// user's snap angle back when it goes.
class ZIRNDraw {
public:
    ZIRNDraw();
    virtual ~ZIRNDraw();

    /// The run that asks nothing of the user.
    virtual int update() { return 0; }
    /// The interactive run.
    virtual bool execute() { return false; }
    virtual bool queryFlag() { return false; }
    /// In which a picked object describes its connection.
    virtual int connectionMode() { return 0; }

    /// May be null.
    void setJig(std::unique_ptr<ZIRNAbstractJig> jig);

    /// Finds what the user means at `point`, which then becomes the object's reference point. With
    /// `useEndPoints` the user is asked at which level a run is meant that is seen end-on.
    PickResult pickObject(AcGePoint3d& point, AcDbObjectId& id, ISearchContext& context,
                          bool useEndPoints = false);

protected:
    /// One must be set.
    ZIRNAbstractJig& jig() const { return *jig_; }
    /// The jig's; without one, a usual one.
    double pickRadius() const;
    /// Makes `pickObject` take only what can be connected to the first, or failing that, to the
    /// second.
    void setSystemTypes(int first, int second = SystemType::kNone);

    /// The module's, which all operations share.
    VylGlob& glob() const { return glob_; }

private:
    VylGlob& glob_;
    UndoableSnapAngle snapAngle_;
    std::unique_ptr<ZIRNAbstractJig> jig_;
    int firstSystemType_ = SystemType::kNone;
    int secondSystemType_ = SystemType::kNone;
};
