#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "platform/host/reactor_list.h"

class AcDbDatabase;
class ClassRegistry;
class EditorState;

/// How the lower areas of the host reach the higher ones. Not for modules, which have reactors.
class HostObserver {
public:
    virtual ~HostObserver() = default;

    /// One line for the user, without a line break.
    virtual void hostReported(std::string_view /*message*/) {}
    /// `acrxBuildClassHierarchy` has made new classes usable.
    virtual void classHierarchyBuilt() {}
    /// The database is still whole, and its objects can be opened. Its xrefs may go already.
    virtual void databaseToBeDestroyed(AcDbDatabase& /*database*/) {}
};

/// All state of the host, an area a member. The functions of the API act on the one context that
/// exists; tests make a fresh one each. Ids alone outlive it.
class HostContext {
public:
    /// Throws `std::logic_error` while another context exists.
    HostContext();
    ~HostContext();
    HostContext(const HostContext&) = delete;
    HostContext& operator=(const HostContext&) = delete;

    /// Null while there is none.
    static HostContext* current();

    ReactorList<HostObserver> observers;
    /// Every database made in this context and still alive, oldest first. Not owned.
    std::vector<AcDbDatabase*> databases;
    AcDbDatabase* workingDatabase = nullptr;

    // The areas, from the ground up; they go in the opposite order.
    std::unique_ptr<ClassRegistry> classes;
    std::unique_ptr<EditorState> editor;
};

/// The current context. Throws `std::logic_error` when there is none.
HostContext& hostContext();

/// Tells the user of a problem, in one line without a line break. Without an observer, or the
/// memory to tell one, it goes to the standard error stream.
void hostReport(std::string_view message);
