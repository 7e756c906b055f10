#pragma once

#include "platform/host/classes/rx_object.h"
#include "platform/host/error_status.h"
#include "platform/host/reactor_list.h"

#include <functional>
#include <string_view>

class AcDbDatabase;
class AcDbIdMapping;
class AcDbObjectId;
class AcGePoint3d;

/// Hears what the host does with drawings and commands. File names are full Windows paths; command
/// names are global names in capitals, without "_", "." or "'".
class AcEditorReactor {
public:
    virtual ~AcEditorReactor() = default;

    virtual void dwgFileOpened(AcDbDatabase* /*database*/, std::string_view /*fileName*/) {}
    /// Another document has become the current one. One that is being opened is still empty.
    virtual void documentActivated(AcDbDatabase* /*database*/) {}
    /// The drawing is whole, and modules may still ask each other about it.
    virtual void databaseToBeDestroyed(AcDbDatabase* /*database*/) {}
    /// All have heard that, and its external references have gone. Drop what you keep about the
    /// drawing, and ask nobody. Its objects can still be opened.
    virtual void databaseLeaves(AcDbDatabase* /*database*/) {}
    /// What a handler writes into the database is saved.
    virtual void beginSave(AcDbDatabase* /*database*/, std::string_view /*fileName*/) {}
    virtual void saveComplete(AcDbDatabase* /*database*/, std::string_view /*fileName*/) {}

    virtual void wblockNotice(AcDbDatabase* /*source*/) {}
    /// Selected entities are written out.
    virtual void beginWblock(AcDbDatabase* /*to*/, AcDbDatabase* /*from*/,
                             const AcGePoint3d& /*basePoint*/) {}
    /// A block definition is written out.
    virtual void beginWblock(AcDbDatabase* /*to*/, AcDbDatabase* /*from*/,
                             const AcDbObjectId& /*block*/) {}
    /// The whole drawing is written out.
    virtual void beginWblock(AcDbDatabase* /*to*/, AcDbDatabase* /*from*/) {}
    virtual void abortWblock(AcDbDatabase* /*to*/) {}
    virtual void endWblock(AcDbDatabase* /*to*/) {}

    virtual void beginDeepClone(AcDbDatabase* /*to*/, AcDbIdMapping& /*mapping*/) {}
    /// All clones exist, their references are not yet translated. A handler that sets `status` to
    /// anything but `eOk` makes the host abandon the clone.
    virtual void beginDeepCloneXlation(AcDbIdMapping& /*mapping*/, Acad::ErrorStatus& /*status*/) {}
    virtual void abortDeepClone(AcDbIdMapping& /*mapping*/) {}
    virtual void endDeepClone(AcDbIdMapping& /*mapping*/) {}

    virtual void commandWillStart(std::string_view /*command*/) {}
    virtual void commandEnded(std::string_view /*command*/) {}
    virtual void commandCancelled(std::string_view /*command*/) {}
    virtual void commandFailed(std::string_view /*command*/) {}
};

/// Keeps the editor reactors, which it does not own. "AcEditor" in the system registry.
class AcEditor : public AcRxObject {
public:
    /// Both may be called inside a notification. Adding twice adds once; removing a reactor that
    /// is not there answers `eKeyNotFound`.
    void addReactor(AcEditorReactor* reactor);
    Acad::ErrorStatus removeReactor(AcEditorReactor* reactor);
    ReactorList<AcEditorReactor>& reactors() { return reactors_; }

    /// For the host: calls `send` with each reactor in the order of adding, each behind a barrier
    /// that names `call`. False when one of them threw.
    bool notify(const char* call, const std::function<void(AcEditorReactor&)>& send);

private:
    ReactorList<AcEditorReactor> reactors_;
};

/// Null while there is no host context.
AcEditor* acedEditor();
