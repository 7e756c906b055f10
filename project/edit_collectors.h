#pragma once

// What follows the host's own editing commands. A collector lives for one command: it is handed
// each product object before the host changes it, and repairs the networks when the command ends.
// The collectors belong to editing/; the shell installs their makers when the module loads.

#include <functional>
#include <memory>

#include "platform/host/database/types.h"

class AcDbIdMapping;
class AcDbObject;
class AcGeMatrix3d;

/// Moving, rotating, mirroring and stretching.
class IMoveCollector {
public:
    virtual ~IMoveCollector() = default;

    /// True when the object was not recorded before.
    virtual bool recordObject(const AcDbObject& object) = 0;
    /// Both answer whether the command's result stands. A stretch collector's `apply` is the
    /// stretch pass, and is never asked to mirror.
    virtual bool apply(bool mirror) = 0;
    virtual bool applyRotation() = 0;
    virtual void refreshGraphics() = 0;
    virtual void restoreObjects() = 0;
};

/// Erasing, and exploding.
class IEraseCollector {
public:
    virtual ~IEraseCollector() = default;

    virtual void recordObject(const AcDbObject& object) = 0;
    /// An exploding entity says so itself.
    virtual void markErased() = 0;
    virtual bool hasErased() const = 0;
    /// Those of the recorded objects that are erased now.
    virtual AcDbObjectIdArray erased() const = 0;
    /// True when the repair was committed.
    virtual bool apply(bool skipFloorOrigo) = 0;
    virtual void undoErase() = 0;
};

class IOopsCollector {
public:
    virtual ~IOopsCollector() = default;

    virtual void recordObject(const AcDbObject& object) = 0;
    virtual void apply() = 0;
};

class ICopyCollector {
public:
    virtual ~ICopyCollector() = default;

    virtual void onEndDeepClone(AcDbIdMapping& mapping) = 0;
    virtual bool sourceErased() const = 0;
    /// Of product objects, in a space.
    virtual const AcDbObjectIdArray& copies() const = 0;
    virtual void eraseCopies() = 0;
    virtual void finishCopy() = 0;
    virtual void finishCopyInModelSpace() = 0;
};

/// The package members that a deep clone took along without being asked.
class ICloneTracker {
public:
    virtual ~ICloneTracker() = default;

    /// The clone is complete: the next transform of a copy is theirs too.
    virtual void finish() = 0;
    /// True when that transform was pending; the tracker is spent then.
    virtual bool applyTransform(const AcGeMatrix3d& matrix) = 0;
};

/// While a maker is empty, no such collector is made.
struct EditCollectorMakers {
    std::function<std::unique_ptr<IMoveCollector>()> move;
    std::function<std::unique_ptr<IMoveCollector>()> stretch;
    std::function<std::unique_ptr<IEraseCollector>()> erase;
    std::function<std::unique_ptr<IOopsCollector>()> oops;
    std::function<std::unique_ptr<ICopyCollector>()> copy;
    /// Starts the tracker too: it clones the missing members into the mapping.
    std::function<std::unique_ptr<ICloneTracker>(AcDbIdMapping&)> cloneTracker;
    /// Whether the originals of a clone are connected to nothing outside it.
    std::function<bool(AcDbIdMapping&)> copySourcesAreClosed;
};

/// The module's; empty until they are installed, and again after `shutDownProjects`.
EditCollectorMakers& editCollectorMakers();
