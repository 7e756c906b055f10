#pragma once

/// Marks a function that others find by its plain name in the loaded module.
#define MODULE_EXPORT extern "C" __attribute__((visibility("default")))

/// Marks a class or function that a module with hidden symbols shares with those who link to it.
#define MODULE_SHARED __attribute__((visibility("default")))

// There is one calling convention here.
#define WINAPI
#define CALLBACK
