#include "platform/host/database/database.h"
#include "platform/host/database/undo_history.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/internal/built_in_command.h"

namespace {

/// False when the history is at its end.
bool hasMoved(Acad::ErrorStatus status, const std::string& verb) {
    if (status == Acad::eNothingToUndo) {
        printLine("Nothing to " + verb + ".");
        return false;
    }
    require(status, "Cannot " + verb);
    return true;
}

void undoRecords(double count) {
    UndoHistory& history = currentDrawing().undoHistory();
    while (count-- >= 1 && hasMoved(history.undo(), "undo")) {
        printLine("Undone: " + std::string(history.lastUndone()) + ".");
    }
}

void undoOne() {
    undoRecords(1);
}

void undo() {
    const auto answer = askRealOrKeyword("Number of commands [BEgin/End] <1>: ", "BEgin End");
    const auto* option = std::get_if<std::string>(&answer);
    UndoHistory& history = currentDrawing().undoHistory();
    if (!option) {
        undoRecords(std::holds_alternative<Enter>(answer) ? 1 : std::get<double>(answer));
    } else if (*option == "BEgin") {
        history.beginGroup();
    } else if (!history.endGroup()) {
        printLine("No undo group is open.");
    }
}

void redo() {
    UndoHistory& history = currentDrawing().undoHistory();
    if (hasMoved(history.redo(), "redo")) {
        printLine("Redone: " + std::string(history.lastRedone()) + ".");
    }
}

const BuiltInCommands kCommands{{"U", undoOne}, {"UNDO", undo}, {"REDO", redo}};

}  // namespace
