#pragma once

/// Lets the maker's libraries ask what only this module knows.
void registerLibraryCallbacks();
/// The libraries outlive the module, so this must precede its unloading.
void unregisterLibraryCallbacks();
