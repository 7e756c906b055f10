#pragma once

/// The module's commands, all in one group.
void registerCommands();
void unregisterCommands();
