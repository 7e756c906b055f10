#pragma once

#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// Who sits in front of the boxes and dialogs: lines that a test has queued come first, then the
/// `User` that the host has installed. With neither, everything runs unattended.
/// The words of the lines are described in docs/dialogs.md.
namespace win {

class User {
public:
    virtual ~User() = default;

    /// The next line of the running script, which stays there. Nothing when there is none. A box or
    /// dialog takes only lines that begin with one of its words, and leaves all others to the host.
    virtual std::optional<std::string> peekScriptLine() = 0;
    /// Takes away the line that `peekScriptLine` answered.
    virtual void takeScriptLine() = 0;

    /// Prints `prompt` and reads a line from the terminal. Nothing, and nothing printed, while a
    /// script runs or nobody is there.
    virtual std::optional<std::string> ask(std::string_view prompt) = 0;

    /// One entry of the transcript, without closing line break: a box, a dialog, a beep.
    virtual void show(std::string_view text) = 0;

    /// The script went wrong: a line was refused, an expectation failed, a dialog was left open or
    /// its procedure threw. The run should fail and name the line.
    virtual void fail(std::string_view reason) = 0;
};

/// Null for nobody. Answers the one before. The user is not owned and is called on the main thread.
User* setUser(User* user);

/// Lines for the next boxes and dialogs: `queueScript({"text 111 = 250", "press 1"})`.
void queueScript(std::initializer_list<std::string_view> lines);
void queueScriptLine(std::string_view line);
std::size_t queuedScriptLines();

/// For a box or dialog: the next queued or scripted line, if `isMine` accepts its first word.
std::optional<std::string> takeScriptLine(bool (*isMine)(std::string_view firstWord));
/// A line from the terminal; nothing when nobody is there.
std::optional<std::string> askUser(std::string_view prompt);

/// What was shown, and the quieter things that are only recorded (painting, mouse and keys).
/// Only the latest 10,000 entries are kept.
std::vector<std::string> transcript();
/// The reasons of all failures, whether or not a user was told.
std::vector<std::string> scriptFailures();
void clearTranscript();

/// Enters a line in the transcript; from any thread.
void record(std::string_view line);
/// Enters it and shows it to the user.
void show(std::string_view line);
/// Enters it among the failures and tells the user.
void reportFailure(std::string_view reason);

}  // namespace win
