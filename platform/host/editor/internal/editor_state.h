#pragma once

#include "platform/host/classes/class_registry.h"
#include "platform/host/editor/command_stack.h"
#include "platform/host/editor/documents.h"
#include "platform/host/editor/dynamic_linker.h"
#include "platform/host/editor/editor_reactor.h"
#include "platform/host/editor/internal/command_runner.h"
#include "platform/host/editor/internal/console.h"
#include "platform/host/editor/internal/line_reader.h"
#include "platform/host/editor/selection.h"
#include "platform/host/editor/viewports.h"
#include "platform/host/host_context.h"

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

/// What `acedInitGet` has set for the next prompt.
struct PromptOptions {
    int flags = 0;
    std::string keywords;
};

struct RunningCommand {
    std::string name;
    CommandOutcome outcome = CommandOutcome::kEnded;
};

/// The editor's share of the host context.
class EditorState : private HostObserver {
public:
    explicit EditorState(HostContext& context);
    ~EditorState() override;

    /// The host exits: closes the drawings, then unloads the modules. They still use the editor
    /// meanwhile, so this comes before the destructor.
    void shutDown();

    Console console;
    AcEditor editor;
    AcEdCommandStack commands;
    AcRxDynamicLinker linker;
    AcApDocManager documents;
    AcApLayoutManager layouts;
    std::unique_ptr<AcDbDatabase> clipboard;
    AcRxDictionary services;
    std::map<std::string, AcRxObject, std::less<>> serviceEntries;
    std::string productKey = R"(SOFTWARE\Host\R17.2\ACAD-7001:409)";

    std::vector<RunningCommand> running;  ///< The innermost last.
    bool quitRequested = false;
    /// The module whose entry point runs, and the function that it is asked to invoke.
    HMODULE calledModule = nullptr;
    std::optional<int> functionCode;

    InputSource* input = nullptr;
    int scriptDepth = 0;
    KeptTexts keptTexts;
    PromptOptions nextPrompt;
    std::string lastKeyword;
    SelectionKeywordCallback selectionCallback = nullptr;
    AcGePoint3d lastPoint;  ///< In world coordinates.

    short commandEcho = 1;
    short xrefLoadControl = 2;
    std::set<std::string> unreadableVariables;

private:
    void hostReported(std::string_view message) override;
    void databaseToBeDestroyed(AcDbDatabase& database) override;

    HostContext& context_;
};

EditorState& editorState();
