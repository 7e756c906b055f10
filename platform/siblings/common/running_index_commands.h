#pragma once

/// For the module's start: no command runs, and nothing is put back.
void forgetRunningIndexCommand();
