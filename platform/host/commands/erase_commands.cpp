/*
 * Registers two commands: one hands the user's selection to eraseEach, the other runs
 * restoreErased directly.
 */
#include "platform/host/commands/entity_edits.h"
#include "platform/host/commands/selection_prompt.h"
#include "platform/host/editor/internal/built_in_command.h"

namespace {

void erase() {
    eraseEach(askSelection());
}

const BuiltInCommands kCommands{{"ERASE", erase}, {"OOPS", restoreErased}};

}  // namespace
