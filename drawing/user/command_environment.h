#pragma once

// The editor's state as a command finds and leaves it.

#include "platform/libraries/util/strings.h"

#include <cstdint>
#include <optional>

class AcDbEntity;

// System variables. A value that cannot be read is zero, or empty.

bool setShortVar(std::u16string_view name, std::int16_t value);
bool getShortVar(std::u16string_view name, std::int16_t& value);
bool setRealVar(std::u16string_view name, double value);
bool getRealVar(std::u16string_view name, double& value);
bool getTextVar(std::u16string_view name, ustr& value);

/// Gives a 16-bit system variable another value, at most until the end of the scope.
class VariableHelper {
public:
    explicit VariableHelper(std::u16string_view name) : name_(name) {}
    ~VariableHelper() { restore(); }
    VariableHelper(const VariableHelper&) = delete;
    VariableHelper& operator=(const VariableHelper&) = delete;

    /// False, with nothing changed, for a variable of another type, a value that the host refuses,
    /// and until an earlier value is restored.
    bool set(std::int16_t value);
    /// False when there is nothing to restore, or the host refuses.
    bool restore();

private:
    ustr name_;
    std::optional<std::int16_t> saved_;
};

void cmdEchoOff();
void cmdEchoOn();

/// Opens an undo group unless one is open. Where they run a command, both leave CMDECHO at 1.
void beginUndoGroup();
/// Redraws, and closes the open group, whoever has opened it.
void endUndoGroup();

/// Shows a cursor, at most until the end of the scope.
class WaitCursor {
public:
    static constexpr unsigned kHourglass = 32514;

    explicit WaitCursor(bool showNow = true, unsigned cursorId = kHourglass);
    ~WaitCursor() { restore(); }
    WaitCursor(const WaitCursor&) = delete;
    WaitCursor& operator=(const WaitCursor&) = delete;

    /// Both are false when there is nothing to do.
    bool show();
    bool restore();

private:
    unsigned cursor_;
    unsigned previous_ = 0;
    bool shown_ = false;
};

/// The global name of the command that the host runs, as the editor reactor has set it.
const std::string& runningCommandName();
void setRunningCommandName(std::string_view name);

/// Whether an entity that is being read lies in an xref of the working drawing. What is on its way
/// through the clipboard does not count.
bool readsIntoOtherDatabase(const AcDbEntity* entity);
