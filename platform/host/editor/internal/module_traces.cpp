/*
 * Finds what in the host still points into a loaded module, and takes it out, by asking which
 * module an address belongs to. Objects are traced by the address of their type information,
 * commands and the selection callback by their function pointers, class descriptors by their own
 * address; the functions of a document carry their module handle with them. Two queries tell
 * whether objects or running commands of a module remain, and remove nothing. The removal goes
 * through one kind of registration after the other and collects a text for each thing it took out.
 */
#include "platform/host/editor/internal/module_traces.h"

#include "platform/host/database/internal/object_table.h"
#include "platform/host/editor/internal/document_state.h"
#include "platform/host/editor/internal/editor_state.h"
#include "platform/windows/modules.h"

#include <algorithm>
#include <typeinfo>
#include <unordered_set>

namespace {

using Leftovers = std::vector<std::string>;

// For a reference to a polymorphic class, typeid yields the type of the actual object, so a
// module's class is recognised behind a host base class too.
template <class Polymorphic>
bool isDefinedIn(const Polymorphic& object, HMODULE module) {
    return win::moduleAt(&typeid(object)) == module;
}

bool isCommandOf(const AcEdCommand& command, HMODULE module) {
    return win::moduleAt(reinterpret_cast<const void*>(command.function)) == module;
}

bool holdsObjectsOf(const AcDbDatabase& database, HMODULE module) {
    const auto& attachments = database.attachments();
    if (std::any_of(attachments.begin(), attachments.end(),
                    [&](const auto& attachment) { return isDefinedIn(*attachment, module); })) {
        return true;
    }
    std::unordered_set<const std::type_info*> seen;  // Asking for an address's module is slow.
    const std::vector<AcDbObjectId>& ids = database.objects().ids();
    return std::any_of(ids.begin(), ids.end(), [&](AcDbObjectId id) {
        const AcDbObject* object = ObjectTable::peek(id);
        // A type met before answers false without a lookup: had it been the module's, the search
        // would have ended at its first object.
        return object && seen.insert(&typeid(*object)).second && isDefinedIn(*object, module);
    });
}

void removeCommands(HMODULE module, Leftovers& leftovers) {
    // Walks a copy, because removeCmd changes the registered commands; the names also stay valid
    // for the note after the removal.
    for (const AcEdCommand& command : std::vector(acedRegCmds()->commands())) {
        if (isCommandOf(command, module)) {
            acedRegCmds()->removeCmd(command.group, command.globalName);
            leftovers.push_back("the command " + command.globalName);
        }
    }
}

void removeReactors(HMODULE module, Leftovers& leftovers) {
    const auto isTheModules = [&](const auto& reactor) { return isDefinedIn(reactor, module); };
    // The result of removeIf is the repeat count: three removed reactors leave three equal
    // entries, none leaves nothing.
    leftovers.insert(leftovers.end(), acedEditor()->reactors().removeIf(isTheModules),
                     "an editor reactor");
    for (const AcDbDatabase* database : hostContext().databases) {
        leftovers.insert(leftovers.end(), database->objects().reactors().removeIf(isTheModules),
                         "a database reactor");
    }
}

void removeClasses(HMODULE module, Leftovers& leftovers) {
    for (AcRxClass* descriptor : std::vector(hostContext().classes->moduleClasses())) {
        if (win::moduleAt(descriptor) == module) {
            // The name has to be read before the descriptor is deleted.
            leftovers.push_back("the class " + std::string(descriptor->name()));
            deleteAcRxClass(descriptor);
        }
    }
}

void removeFunctions(HMODULE module, Leftovers& leftovers) {
    for (const AcApDocument* document : acDocManager()->documents()) {
        // The predicate notes the name while the entry still exists, then lets it go.
        std::erase_if(document->state().functions, [&](const auto& function) {
            if (function.second.module != module) {
                return false;
            }
            leftovers.push_back("the function " + function.first);
            return true;
        });
    }
}

void removeSelectionCallback(HMODULE module, Leftovers& leftovers) {
    SelectionKeywordCallback& callback = editorState().selectionCallback;
    if (callback && win::moduleAt(reinterpret_cast<const void*>(callback)) == module) {
        callback = nullptr;
        leftovers.push_back("a keyword callback");
    }
}

}  // namespace

const AcDbDatabase* databaseWithObjectsOf(HMODULE module, const AcDbDatabase* except) {
    for (const AcDbDatabase* database : hostContext().databases) {
        if (database != except && holdsObjectsOf(*database, module)) {
            return database;
        }
    }
    return nullptr;
}

bool runsCommandOf(HMODULE module) {
    const std::vector<RunningCommand>& running = editorState().running;
    return std::any_of(running.begin(), running.end(), [&](const RunningCommand& each) {
        const AcEdCommand* command = acedRegCmds()->lookup(each.name);
        // A running name that is no longer registered finds no command and does not count.
        return command && isCommandOf(*command, module);
    });
}

Leftovers removeRegistrationsOf(HMODULE module) {
    Leftovers leftovers;
    removeCommands(module, leftovers);
    removeReactors(module, leftovers);
    removeClasses(module, leftovers);
    removeFunctions(module, leftovers);
    removeSelectionCallback(module, leftovers);
    return leftovers;
}
