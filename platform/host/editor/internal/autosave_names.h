#pragma once

#include <optional>
#include <string>
#include <string_view>

// An automatic save of C:\job\plan.dwg is called C:\job\plan_k3Xw9a.sv$. So it tells whose it is,
// also in another process.

constexpr std::string_view kAutosaveExtension = ".sv$";

bool isAutosave(const std::string& path);

/// What the automatic saves of a drawing begin with, also those of one that was opened: its name,
/// cut short where a file's name would have no room for what is added to it.
std::string autosavePrefix(const std::string& path);

bool isOfSameDrawing(const std::string& path, const std::string& other);

/// The drawing beside an automatic save of it.
std::optional<std::string> drawingOf(const std::string& autosave);
