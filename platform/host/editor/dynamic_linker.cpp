/*
 * Loads modules into the host, sends them messages and takes them out again. A new module is
 * checked, initialised and told of the drawings that are open; later drawings are announced to the
 * started modules. Every message goes through one function, which notes the called module in the
 * editor state and keeps its exceptions from passing. At the end a module gets its unload message,
 * loses what it left registered, and is freed only if no drawing holds its objects.
 */
#include "platform/host/editor/dynamic_linker.h"

#include "platform/host/barrier.h"
#include "platform/host/database/database.h"
#include "platform/host/editor/clipboard.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/internal/document_state.h"
#include "platform/host/editor/internal/editor_state.h"
#include "platform/host/editor/internal/module_messages.h"
#include "platform/host/editor/internal/module_traces.h"
#include "platform/windows/module_names.h"
#include "platform/windows/modules.h"
#include "platform/windows/paths.h"
#include "platform/windows/threads.h"

#include <algorithm>
#include <utility>

/// Its address is the packet that the module gets with every message.
struct LoadedModule {
    using EntryPoint = AcRx::AppRetCode(AcRx::AppMsgCode, void*);

    std::string fileName;
    HMODULE handle;
    EntryPoint* entryPoint;
    // Set after a successful initialisation. A drawing opened during it is passed over by
    // announceDrawing and reaches the module through announceOpenDrawings instead.
    bool isStarted = false;
    // Set at the module's own request; until then unloadModule refuses.
    bool isUnlocked = false;
    // A count, because one message can lead to another for the same module before it returns.
    int runningMessages = 0;
};

namespace {

/// Nothing when the module threw, which has then been reported.
std::optional<AcRx::AppRetCode> send(LoadedModule& module, AcRx::AppMsgCode message) {
    // Messages nest: if module A opens a drawing that is announced to B, A has to be the called
    // module again afterwards.
    const HMODULE outer = std::exchange(editorState().calledModule, module.handle);
    ++module.runningMessages;
    std::optional<AcRx::AppRetCode> answer;
    // A throw skips the assignment and so leaves the answer empty, while the steps below still
    // restore count and module.
    behindBarrier(Callee::named(module.fileName), "acrxEntryPoint",
                  [&] { answer = module.entryPoint(message, &module); });
    --module.runningMessages;
    editorState().calledModule = outer;
    return answer;
}

void announceOpenDrawings(LoadedModule& module) {
    AcApDocument* current = curDoc();
    // The list is a copy, so a module may close drawings meanwhile. Activation comes first in the
    // condition because it refuses a closed document before its state is read.
    for (AcApDocument* document : acDocManager()->documents()) {
        // A drawing that is just being opened is announced when that is done.
        if (acDocManager()->activateDocument(document) == Acad::eOk &&
            document->state().isAnnounced) {
            send(module, AcRx::kLoadDwgMsg);
        }
    }
    acDocManager()->activateDocument(current);
}

/// What a module sets up in the drawings is no change of the user's, who would be asked about it.
class ChangeMarks {
public:
    ChangeMarks() {
        for (const AcApDocument* document : acDocManager()->documents()) {
            marks_.emplace_back(document->database(), document->database()->isModified());
        }
    }
    ~ChangeMarks() {
        for (const auto& [drawing, isModified] : marks_) {
            // If the drawing was closed meanwhile, its address is only compared and no longer
            // followed.
            if (acDocManager()->document(drawing)) {
                drawing->setModified(isModified);
            }
        }
    }
    ChangeMarks(const ChangeMarks&) = delete;
    ChangeMarks& operator=(const ChangeMarks&) = delete;

private:
    std::vector<std::pair<AcDbDatabase*, bool>> marks_;
};

/// The reason when the module cannot work with this host, else empty.
std::string introduce(LoadedModule& module) {
    if (!module.entryPoint) {
        return "it has no entry point";
    }
    // Both exports are optional, and a module that names no version is taken to fit.
    auto* apiVersion = win::findExport<int()>(module.handle, "acrxGetApiVersion");
    auto* setPacket = win::findExport<void(void*)>(module.handle, "_SetacrxPtp");
    // Stays false if the module throws in these calls, which then counts as not fitting.
    bool fits = false;
    behindBarrier(Callee::named(module.fileName), "loading", [&] {
        if (setPacket) {
            setPacket(&module);
        }
        fits = !apiVersion || apiVersion() == kHostApiVersion;
    });
    return fits ? "" : "it is made for another version of the host";
}

/// The reason when the module has to stay, else empty.
std::string whatKeeps(const LoadedModule* module) {
    if (!module) {
        return "it is not loaded";
    }
    if (!module->isUnlocked) {
        return "it does not allow that";
    }
    // Otherwise the module's own call would return into code that has been freed.
    if (module->runningMessages > 0 || runsCommandOf(module->handle)) {
        return "it is running";
    }
    // The clipboard is the exception, since unloadModule empties it before it stops the module.
    const AcDbDatabase* holder = databaseWithObjectsOf(module->handle, clipboardDatabase());
    if (!holder) {
        return {};
    }
    const AcApDocument* document = acDocManager()->document(holder);
    const std::string drawing = document ? document->fileName() : holder->getFilename();
    return (drawing.empty() ? "a drawing in memory" : drawing) + " holds its objects";
}

}  // namespace

AcRxDynamicLinker::AcRxDynamicLinker() {
    loadOnCommand("ZIRNLOADH", win::namesOf(win::KnownModule::Main).front());
    loadOnCommand("ZIRNLOADE", win::namesOf(win::KnownModule::Electrical).front());
}

// Defined where LoadedModule is complete, as deleting the list's elements requires.
AcRxDynamicLinker::~AcRxDynamicLinker() = default;

bool AcRxDynamicLinker::loadModule(std::string_view path, bool reportMissingFile) {
    // Only file names are compared, so another path to a module of the same name counts as loaded.
    if (isLoaded(path)) {
        return true;
    }
    std::string failure;
    const HMODULE handle = win::loadLibrary(path, &failure);
    if (handle) {
        // Listed before it is started, because calls that the module makes during initialisation,
        // such as unlockApplication, look for its packet in the list.
        modules_.push_back(std::make_unique<LoadedModule>(
            win::fileNameOf(win::moduleFileName(handle)), handle,
            win::findExport<LoadedModule::EntryPoint>(handle, "acrxEntryPoint")));
        failure = start(*modules_.back());
    }
    // A missing file is reported only on request, but one that is there and fails is reported in
    // either case.
    if (!failure.empty() && (reportMissingFile || win::findModuleFile(path))) {
        printLine("Cannot load " + std::string(path) + ": " + failure + ".");
    }
    return failure.empty();
}

std::string AcRxDynamicLinker::start(LoadedModule& module) {
    // Made before the module's first call and kept until it has heard of the open drawings, so
    // set-up in answer to those messages is covered too.
    const ChangeMarks marks;
    std::string failure = introduce(module);
    // An empty answer, left by a throw, also differs from kRetOK and ends here.
    if (failure.empty() && send(module, AcRx::kInitAppMsg) != AcRx::kRetOK) {
        failure = "its initialisation failed";
    }
    if (!failure.empty()) {
        // Registrations point into the module's code and have to go before it is freed.
        removeRegistrationsOf(module.handle);
        drop(module);
        return failure;
    }
    module.isStarted = true;
    announceOpenDrawings(module);
    return {};
}

bool AcRxDynamicLinker::unloadModule(std::string_view name) {
    LoadedModule* module = find(name);
    if (const std::string reason = whatKeeps(module); !reason.empty()) {
        printLine("Cannot unload " + std::string(name) + ": " + reason + ".");
        return false;
    }
    // Destroying these objects runs the module's code, so it has to happen before stop can free
    // that.
    emptyClipboard();
    stop(*module);
    return true;
}

void AcRxDynamicLinker::stop(LoadedModule& module) {
    // Threads must have ended while the code that they run is still loaded.
    win::waitForThreads(module.handle);
    send(module, AcRx::kUnloadAppMsg);
    // Asked after the unload message, which gives the module its chance to clean up, so only what
    // it forgot is reported.
    for (const std::string& leftover : removeRegistrationsOf(module.handle)) {
        printLine(module.fileName + " left " + leftover + " behind; it was removed.");
    }
    drop(module);
}

void AcRxDynamicLinker::drop(LoadedModule& module) {
    // Objects that it made before it failed need its code for as long as they live.
    if (!databaseWithObjectsOf(module.handle)) {
        win::freeLibrary(module.handle);
    }
    // Destroys the module's record, even when the library stays in memory. The reference is dead
    // from here on, for the callers as well.
    std::erase_if(modules_, [&](const auto& each) { return each.get() == &module; });
}

bool AcRxDynamicLinker::isLoaded(std::string_view name) const {
    return find(name) != nullptr;
}

std::vector<std::string> AcRxDynamicLinker::loadedModules() const {
    std::vector<std::string> names;
    for (const auto& module : modules_) {
        names.push_back(module->fileName);
    }
    return names;
}

bool AcRxDynamicLinker::unlockApplication(void* packet) {
    LoadedModule* module = moduleOfPacket(packet);
    if (module) {
        module->isUnlocked = true;
    }
    return module != nullptr;
}

// Every module has to cope with several documents here, so there is nothing to remember.
bool AcRxDynamicLinker::registerAppMDIAware(void* packet) {
    return moduleOfPacket(packet) != nullptr;
}

void AcRxDynamicLinker::loadOnCommand(std::string_view command, std::string_view moduleFile) {
    // The key is a bare name, and loadForCommand looks up its argument unchanged, so it must be
    // given one. A second entry for a command replaces the first.
    demandLoads_[bareCommandName(command)] = moduleFile;
}

LoadedModule* AcRxDynamicLinker::find(std::string_view name) const {
    const std::string fileName = win::fileNameOf(name);
    for (const auto& module : modules_) {
        if (win::equalsIgnoringCase(win::fileNameOfModule(module->fileName),
                                    win::fileNameOfModule(fileName))) {
            return module.get();
        }
    }
    return nullptr;
}

LoadedModule* AcRxDynamicLinker::moduleOfPacket(const void* packet) const {
    // The packet is compared as an address and not read, so null or a foreign pointer simply finds
    // nothing.
    const auto found = std::find_if(modules_.begin(), modules_.end(),
                                    [&](const auto& module) { return module.get() == packet; });
    return found == modules_.end() ? nullptr : found->get();
}

void ModuleMessages::announceDrawing(AcApDocument& document) {
    const AcRxDynamicLinker& linker = *acrxDynamicLinker();
    // Marked before the messages, so that a module loaded during one of them gets the drawing
    // through announceOpenDrawings. It does not get it twice, because the names below were
    // collected before.
    document.state().isAnnounced = true;
    for (const std::string& name : linker.loadedModules()) {
        // Looked up again by name, since an earlier message may have unloaded this one.
        if (LoadedModule* module = linker.find(name); module && module->isStarted) {
            send(*module, AcRx::kLoadDwgMsg);
        }
    }
}

void ModuleMessages::invoke(const LispFunction& function) {
    LoadedModule* module = acrxDynamicLinker()->find(win::moduleFileName(function.module));
    // Lies in the editor state for the time of the message; the outer code is put back because
    // functions can call each other.
    const std::optional<int> outer = std::exchange(editorState().functionCode, function.code);
    // Whatever the module answers counts as done; only a missing module or a throw makes the
    // command fail.
    if (!module || !send(*module, AcRx::kInvkSubrMsg)) {
        acedFailCommand({});
    }
    editorState().functionCode = outer;
}

bool ModuleMessages::loadForCommand(const std::string& command) {
    AcRxDynamicLinker& linker = *acrxDynamicLinker();
    const auto listed = linker.demandLoads_.find(command);
    if (listed == linker.demandLoads_.end()) {
        return false;
    }
    // The user has named no file, so none of the working folder may be run.
    const std::optional<std::string> installed = win::findOnSearchPath(listed->second);
    return installed && linker.loadModule(*installed, false);
}

void ModuleMessages::unloadAll(AcRx::AppMsgCode farewell) {
    AcRxDynamicLinker& linker = *acrxDynamicLinker();
    const std::vector<std::string> names = linker.loadedModules();
    // Each module gets the farewell before the first is stopped, the last loaded one first, so
    // they can still reach each other.
    for (auto name = names.rbegin(); name != names.rend(); ++name) {
        if (LoadedModule* module = linker.find(*name)) {
            send(*module, farewell);
        }
    }
    // whatKeeps is not asked here, so modules that were never unlocked go too. The loop ends
    // because stop takes the module out of the list.
    while (!linker.modules_.empty()) {
        linker.stop(*linker.modules_.back());
    }
}

AcRxDynamicLinker* acrxDynamicLinker() {
    return &editorState().linker;
}

bool acrxUnlockApplication(void* packet) {
    return acrxDynamicLinker()->unlockApplication(packet);
}

bool acrxRegisterAppMDIAware(void* packet) {
    return acrxDynamicLinker()->registerAppMDIAware(packet);
}

int acedArxLoad(std::string_view path) {
    return acrxDynamicLinker()->loadModule(path, false) ? RTNORM : RTERROR;
}

int acedArxUnload(std::string_view name) {
    return acrxDynamicLinker()->unloadModule(name) ? RTNORM : RTERROR;
}

std::string acrxProductKey() {
    return editorState().productKey;
}

void setProductKey(std::string_view key) {
    editorState().productKey = key;
}
