#pragma once

/// For the module's start: forgets the project's name and the version that was set.
void resetAttributeInterface();
