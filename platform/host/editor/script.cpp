#include "platform/host/editor/script.h"

#include "platform/host/database/database.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/documents.h"
#include "platform/host/editor/internal/command_runner.h"
#include "platform/host/editor/internal/document_state.h"
#include "platform/host/editor/internal/editor_state.h"
#include "platform/host/editor/internal/line_reader.h"
#include "platform/windows/files.h"
#include "platform/windows/text.h"
#include "platform/windows/ui/keyboard.h"
#include "platform/windows/ui/user.h"
#include "platform/windows/ui/window.h"

#include <new>
#include <sstream>

namespace {

/// Deeper than this, a script has most likely started itself.
constexpr int kDeepestScriptNesting = 32;

/// Answers prompts, boxes and dialogs from lines, for as long as it lives.
class LineInput : public InputSource, public win::User {
public:
    explicit LineInput(std::istream& lines)
        : reader_(lines, editorState().keptTexts), scope_(*this), outerUser_(win::setUser(this)) {
        ++editorState().scriptDepth;
    }

    ~LineInput() override {
        --editorState().scriptDepth;
        win::setUser(outerUser_);
    }

    void show(std::string_view text) override { printLine(text); }

protected:
    LineReader& reader() { return reader_; }

private:
    LineReader reader_;
    ScopedInput scope_;
    win::User* outerUser_;
};

class Script : public LineInput {
public:
    Script(std::istream& lines, std::string_view name) : LineInput(lines), name_(name) {}

    ScriptResult run() {
        while (result_ && !editorState().quitRequested) {
            const std::optional<LineReader::Answer> word = next(AnswerExtent::kWord);
            if (!word) {
                break;
            }
            if (win::takeInterrupt()) {
                fail("cancelled");
            } else if (!word->text.empty()) {
                runNamed(word->text);
            }
        }
        return result_;
    }

    std::optional<CommandItem> answer(std::string_view prompt, AnswerExtent extent) override {
        const std::optional<LineReader::Answer> word = result_ ? next(extent) : std::nullopt;
        if (!word) {
            failAt(commandLine_,
                   "the script ends at the prompt \"" + std::string(win::trimmed(prompt)) + "\"");
            return std::nullopt;
        }
        echoAnswer(prompt, word->isCancel ? "*Cancel*" : word->text);
        return word->isCancel ? std::nullopt : std::optional<CommandItem>(word->text);
    }

    void reject(std::string_view reason) override {
        printLine(atLine(reader().lineNumber(), reason));
    }

    std::optional<std::string> peekScriptLine() override {
        return result_ ? reader().peekLine() : std::nullopt;
    }

    void takeScriptLine() override {
        try {
            reader().takeLine();
        } catch (const LineReader::SyntaxError& error) {
            fail(error.reason);
        }
    }

    std::optional<std::string> ask(std::string_view) override { return std::nullopt; }
    void fail(std::string_view reason) override { failAt(reader().lineNumber(), reason); }

private:
    void runNamed(const std::string& command) {
        commandLine_ = reader().lineNumber();
        echoAnswer(kCommandPrompt, command);
        const CommandOutcome outcome = runCommand(command);
        if (outcome == CommandOutcome::kFailed) {
            failAt(commandLine_, command + " failed");
        } else if (outcome == CommandOutcome::kUnknown) {
            failAt(commandLine_, command + " is no command");
        }
        win::pumpMessages();
    }

    std::optional<LineReader::Answer> next(AnswerExtent extent) {
        try {
            return reader().next(extent);
        } catch (const LineReader::SyntaxError& error) {
            fail(error.reason);
        } catch (const std::bad_alloc&) {
            fail("there is no memory to read on");
        }
        return std::nullopt;
    }

    std::string atLine(int line, std::string_view text) const {
        return name_ + ", line " + std::to_string(line) + ": " + std::string(text);
    }

    /// The first failure counts; the others follow from it.
    void failAt(int line, std::string_view reason) {
        if (result_) {
            result_ = {false, atLine(line, reason)};
            printLine(result_.failure);
        }
    }

    std::string name_;
    int commandLine_ = 0;
    ScriptResult result_;
};

class Terminal : public LineInput {
public:
    explicit Terminal(std::istream& typed) : LineInput(typed), typed_(typed) {}

    void run() {
        while (!editorState().quitRequested) {
            try {
                runNext();
            } catch (const std::exception& failure) {  // The memory has run out round a command.
                reject(failure.what());
            }
        }
    }

    std::optional<CommandItem> answer(std::string_view prompt, AnswerExtent extent) override {
        if (hasEnded_ || dropsCommand_) {
            return std::nullopt;
        }
        if (reader().isAtLineEnd()) {
            editorState().console.showPrompt(prompt);
        }
        try {
            const std::optional<LineReader::Answer> word = reader().next(extent);
            hasEnded_ = !word;
            return word && !word->isCancel ? std::optional<CommandItem>(word->text) : std::nullopt;
        } catch (const LineReader::SyntaxError& error) {
            reject(error.reason);
            dropsCommand_ = true;
            return std::nullopt;
        }
    }

    void reject(std::string_view reason) override {
        printLine(std::string(reason) + ".");
        reader().dropRestOfLine();
    }

    bool isInteractive() const override { return true; }

    // What has not been typed yet cannot be looked at.
    std::optional<std::string> peekScriptLine() override { return std::nullopt; }
    void takeScriptLine() override {}

    std::optional<std::string> ask(std::string_view prompt) override {
        const std::optional<CommandItem> line = answer(prompt, AnswerExtent::kRestOfLine);
        return line ? std::optional(std::get<std::string>(*line)) : std::nullopt;
    }

    void fail(std::string_view reason) override { printLine(reason); }

private:
    void runNext() {
        dropsCommand_ = false;
        const std::optional<CommandItem> word = answer(kCommandPrompt, AnswerExtent::kWord);
        const std::string command = word ? std::get<std::string>(*word) : "";
        noteTypedChanges();
        if (!command.empty() && runCommand(command) != CommandOutcome::kEnded) {
            reader().dropRestOfLine();
        }
        win::pumpMessages();
        if (hasEnded_) {
            quit();
        }
    }

    /// A script that is typed next may close drawings, and is not asked.
    static void noteTypedChanges() {
        for (const AcApDocument* document : acDocManager()->documents()) {
            document->state().hasTypedChanges = document->database()->isModified();
        }
    }

    /// A person can go on typing after Ctrl-D. If the input ends again, nobody is there to answer.
    void quit() {
        hasEnded_ = false;
        typed_.clear();
        printLine("");
        runCommand(".QUIT");
        if (hasEnded_) {
            printLine("");
            saveChangedDrawings();
            editorState().quitRequested = true;
        }
    }

    std::istream& typed_;
    bool hasEnded_ = false;
    /// A line has broken the rules of the language. More lines may be on their way, pasted with it:
    /// they are no answers for the command that it was meant for.
    bool dropsCommand_ = false;
};

ScriptResult refuse(std::string reason) {
    printLine(reason);
    return {false, std::move(reason)};
}

}  // namespace

ScriptResult runScriptText(std::string_view text, std::string_view name) {
    if (editorState().scriptDepth == kDeepestScriptNesting) {
        return refuse(std::string(name) + ": too many scripts run inside each other");
    }
    std::istringstream lines{std::string(text)};
    return Script(lines, name).run();
}

ScriptResult runScriptFile(std::string_view path) {
    const std::optional<std::string> text = win::readFile(path);
    if (!text) {
        return refuse(std::string(path) + ": the script cannot be read");
    }
    return runScriptText(*text, path);
}

void saveChangedDrawings() {
    for (AcApDocument* document : acDocManager()->documents()) {
        if (document->database()->isModified()) {
            acDocManager()->activateDocument(document);
            runCommand(".AUTOSAVE");
        }
    }
}

void runTerminal(std::istream& input) {
    Terminal(input).run();
}
