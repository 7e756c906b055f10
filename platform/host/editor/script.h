#pragma once

#include <iosfwd>
#include <string>
#include <string_view>

// Ways to feed the command line. The language is described in docs/host.md.

/// How a script came out. It stops at the first command that fails.
struct ScriptResult {
    bool succeeded = true;
    /// "tour.scr, line 12: MOVE failed"; already printed.
    std::string failure;

    explicit operator bool() const { return succeeded; }
};

/// Runs the lines of `text`; messages call them `name`.
ScriptResult runScriptText(std::string_view text, std::string_view name = "script");
ScriptResult runScriptFile(std::string_view path);

/// Asks for commands until QUIT. Failures are reported and nothing more. The end of `input` is QUIT
/// too; when its question gets no answer, the changed drawings are saved as AUTOSAVE does.
void runTerminal(std::istream& input);

/// As AUTOSAVE does, where nobody can be asked any more.
void saveChangedDrawings();
