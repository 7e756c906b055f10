/*
 * Records what the host tells a module, as lines in the transcript of hostTest(). On the init
 * message acrxEntryPoint resets that state, and start registers the classes, the commands and the
 * editor listener. Each load-drawing message attaches the database listener to the working
 * database, and the unload message makes stop take the registrations back. Some commands and one
 * notification fault on purpose.
 */
#include <set>

#include "platform/host/database/block_record.h"
#include "platform/host/database/clone/id_mapping.h"
#include "platform/host/database/database.h"
#include "platform/host/database/database_reactor.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/command_stack.h"
#include "platform/host/editor/dynamic_linker.h"
#include "platform/host/editor/editor_reactor.h"
#include "platform/host/editor/prompts.h"
#include "platform/windows/faults.h"
#include "tests/modules/host_test/host_test.h"

namespace {

constexpr std::string_view kCommandGroup = "HostTest";
constexpr std::string_view kFaultCommand = "TSTFAULT";

// The other two overloads end here. Without a detail no space follows the event, so the line is
// the bare name, such as "endWblock".
void note(std::string_view event, std::string_view detail = {}) {
    hostTest().note(std::string(event) + (detail.empty() ? "" : " ") + std::string(detail));
}

// Reads the class and handle through the object, which must therefore not be null.
void note(std::string_view event, const AcDbObject* object) {
    note(event, std::string(object->isA()->name()) + " " + object->handle().ascii());
}

void note(std::string_view event, const AcDbIdMapping& mapping) {
    note(event, std::to_string(mapping.deepCloneContext()));
}

// Never closes the block record: the fault strikes while model space is open for write, and the
// host is left with both.
void failWithModelSpaceOpen() {
    AcDbBlockTableRecord* space = nullptr;
    acdbOpenObject(space, acdbWorkingDatabase()->modelSpaceId(), AcDb::kForWrite);
    win::provokeAccessViolation();
}

class DatabaseListener : public AcDbDatabaseReactor {
public:
    void listenTo(AcDbDatabase* database) {
        // insert reports false for a database already in the set, so a repeated load message for
        // it adds no second reactor, which would double every line.
        if (databases_.insert(database).second) {
            database->addReactor(this);
        }
    }
    // Drops the pointer without calling removeReactor, for a database that is leaving.
    void forget(AcDbDatabase* database) { databases_.erase(database); }
    void leaveAll() {
        // Empties the set before the first reactor is removed. The loop runs over the old
        // contents, which live until it ends.
        for (AcDbDatabase* database : std::exchange(databases_, {})) {
            database->removeReactor(this);
        }
    }

    void objectAppended(const AcDbDatabase*, const AcDbObject* object) override {
        note("objectAppended", object);
    }
    void objectOpenedForModify(const AcDbDatabase*, const AcDbObject* object) override {
        note("objectOpenedForModify", object);
    }
    void objectErased(const AcDbDatabase*, const AcDbObject* object, bool erased) override {
        note(erased ? "objectErased" : "objectUnerased", object);
    }

private:
    std::set<AcDbDatabase*> databases_;
};

DatabaseListener databaseListener;

class EditorListener : public AcEditorReactor {
public:
    void dwgFileOpened(AcDbDatabase*, std::string_view file) override {
        note("dwgFileOpened", file);
    }
    void databaseToBeDestroyed(AcDbDatabase*) override { note("databaseToBeDestroyed"); }
    void databaseLeaves(AcDbDatabase* database) override {
        note("databaseLeaves");
        // Without this, leaveAll would later call removeReactor through a pointer to a database
        // that has gone.
        databaseListener.forget(database);
    }
    void beginSave(AcDbDatabase*, std::string_view file) override { note("beginSave", file); }
    void saveComplete(AcDbDatabase*, std::string_view file) override { note("saveComplete", file); }

    void wblockNotice(AcDbDatabase*) override { note("wblockNotice"); }
    // The three overloads write the same line, so the transcript does not tell which form of
    // wblock began.
    void beginWblock(AcDbDatabase*, AcDbDatabase*, const AcGePoint3d&) override {
        note("beginWblock");
    }
    void beginWblock(AcDbDatabase*, AcDbDatabase*, const AcDbObjectId&) override {
        note("beginWblock");
    }
    void beginWblock(AcDbDatabase*, AcDbDatabase*) override { note("beginWblock"); }
    void abortWblock(AcDbDatabase*) override { note("abortWblock"); }
    void endWblock(AcDbDatabase*) override { note("endWblock"); }

    void beginDeepClone(AcDbDatabase*, AcDbIdMapping& mapping) override {
        note("beginDeepClone", mapping);
    }
    void beginDeepCloneXlation(AcDbIdMapping& mapping, Acad::ErrorStatus&) override {
        note("beginDeepCloneXlation", mapping);
    }
    void abortDeepClone(AcDbIdMapping& mapping) override { note("abortDeepClone", mapping); }
    void endDeepClone(AcDbIdMapping& mapping) override { note("endDeepClone", mapping); }

    void commandWillStart(std::string_view name) override { note("commandWillStart", name); }
    void commandEnded(std::string_view name) override { note("commandEnded", name); }
    void commandCancelled(std::string_view name) override { note("commandCancelled", name); }
    void commandFailed(std::string_view name) override {
        note("commandFailed", name);
        // Faults a second time, now inside a notification, when the host reports TSTFAULT as
        // failed. Other failed commands are just noted.
        if (name == kFaultCommand) {
            failWithModelSpaceOpen();
        }
    }
};

EditorListener editorListener;

void makeNode() {
    TstNode::Fields fields;
    // The prompts come in this order, and the first that does not return RTNORM ends the command
    // with nothing created.
    if (acedGetPoint(nullptr, "Centre: ", fields.centre) != RTNORM ||
        acedGetReal("Radius: ", fields.radius) != RTNORM ||
        acedGetString(true, "Text: ", fields.text) != RTNORM) {
        return;
    }
    const auto node = acdbNewObject<TstNode>(fields);
    node->setDatabaseDefaults();
    const AcDbObjectPointer<AcDbBlockTableRecord> space(acdbWorkingDatabase()->modelSpaceId(),
                                                        AcDb::kForWrite);
    // Tests the open before using the pointer, so a model space that cannot be opened and a
    // refused entity end in the same failure.
    if (!space || space->appendAcDbEntity(node.get()) != Acad::eOk) {
        acedFailCommand("Cannot add the node");
    }
}

// Because of noexcept, an exception raised in here cannot reach a handler in the host: the runtime
// calls std::terminate instead.
void failForGood() noexcept {
    win::provokeAccessViolation();
}

void start(void* packet) {
    // An application starts out locked; without this the host would refuse to unload it on
    // request.
    acrxUnlockApplication(packet);
    acrxRegisterAppMDIAware(packet);
    // Both classes must be registered before acrxBuildClassHierarchy, which links them into the
    // runtime class tree. Only then can TSTMAKE create a node.
    TstData::rxInit();
    TstNode::rxInit();
    acrxBuildClassHierarchy();
    acedRegCmds()->addCommand(kCommandGroup, "TSTMAKE", "TestMake", ACRX_CMD_MODAL, makeNode);
    acedRegCmds()->addCommand(kCommandGroup, "TSTECHO", "TestEcho", ACRX_CMD_MODAL,
                              [] { hostTest().echoes = true; });
    acedRegCmds()->addCommand(kCommandGroup, kFaultCommand, "TestFault", ACRX_CMD_MODAL,
                              failWithModelSpaceOpen);
    acedRegCmds()->addCommand(kCommandGroup, "TSTEND", "TestEnd", ACRX_CMD_MODAL, failForGood);
    acedEditor()->addReactor(&editorListener);
}

// Detaches the listeners first, so that no notification arrives during the rest, then removes the
// commands that create nodes, and last the classes, in the reverse order of their registration.
void stop() {
    acedEditor()->removeReactor(&editorListener);
    databaseListener.leaveAll();
    acedRegCmds()->removeGroup(kCommandGroup);
    deleteAcRxClass(TstNode::desc());
    deleteAcRxClass(TstData::desc());
}

}  // namespace

void HostTestState::note(std::string line) {
    if (echoes) {
        // Printed before the move below, which leaves line without its text.
        printLine(line);
    }
    transcript.push_back(std::move(line));
}

HostTestState& hostTest() {
    // Made at the first call. A reload assigns a fresh value to this same object, so references to
    // it stay valid, but the transcript is cleared.
    static HostTestState state;
    return state;
}

MODULE_EXPORT AcRx::AppRetCode acrxEntryPoint(AcRx::AppMsgCode message, void* packet) {
    if (message == AcRx::kInitAppMsg) {
        // Comes before the note below; the other way round, the line for the init message would be
        // wiped.
        hostTest() = {};
    }
    note("message", std::to_string(message));
    if (message == AcRx::kInitAppMsg) {
        start(packet);
    } else if (message == AcRx::kLoadDwgMsg) {
        // Relies on the drawing that the message is about being the working database at this
        // moment.
        databaseListener.listenTo(acdbWorkingDatabase());
    } else if (message == AcRx::kUnloadAppMsg) {
        stop();
    }
    return AcRx::kRetOK;
}

MODULE_EXPORT int acrxGetApiVersion() {
    // A compiled-in constant: the value is that of the headers the module was built with.
    return kHostApiVersion;
}

MODULE_EXPORT void StoreVersion_SetVersion(std::int32_t version) {
    note("storeVersion", std::to_string(version));
    // Read by TstNode::dwgOutFields, which picks the layout of the stream from it.
    hostTest().storeVersion = version;
}
