#pragma once

class AcDbDatabase;
class ZIRNProject;

/// Where a command may run.
enum class CommandSpace { kModel = 0, kPaper = 1, kEither = 2 };

/// The bracket around a product command in the working drawing. Only one runs at a time.
///
///     CommandScope command({.allowWithoutFloorOrigin = true, .space = CommandSpace::kEither});
///     if (!command) { return; }
class CommandScope {
public:
    struct Checks {
        bool keepDialogState = false;
        bool allowWithoutFloorOrigin = false;
        CommandSpace space = CommandSpace::kModel;
        bool showMessages = true;
    };

    explicit CommandScope(const Checks& checks);
    ~CommandScope();
    CommandScope(const CommandScope&) = delete;
    CommandScope& operator=(const CommandScope&) = delete;

    /// Whether the command may run.
    explicit operator bool() const { return project_ != nullptr; }
    /// Only while it may.
    ZIRNProject& project() const { return *project_; }

    /// As `isCommandRunning`, without a word to the user.
    static bool isAnyRunning();

private:
    ZIRNProject* project_ = nullptr;
};

/// Makes what happens in a scope one step for the host's undo.
class UndoGroup {
public:
    UndoGroup();
    ~UndoGroup();
    UndoGroup(const UndoGroup&) = delete;
    UndoGroup& operator=(const UndoGroup&) = delete;
};

/// When a product command runs, also tells the user that another one cannot.
bool isCommandRunning();

// A product command may last over several of the host's, when another module starts and ends it.
// Until it ends, the working drawing has the command's `CommandSettings`.

/// For the end of each host command. An undo may have brought back the settings of a command that
/// has ended since.
void followUsersSettings(bool afterUndo);
/// Around a save, since the file gets the user's. Does nothing unless a command runs there.
void lendSettingsToUser(AcDbDatabase& database);
void returnSettingsToCommand(AcDbDatabase& database);

/// For a project that goes: a command that it runs no longer blocks the others.
void abandonCommandOf(const ZIRNProject* project);
