#include "platform/host/editor/internal/autosave_names.h"

#include "platform/windows/files.h"
#include "platform/windows/paths.h"

namespace {

/// Between the drawing's name and the extension; `win::createTemporaryFile` draws them.
constexpr std::size_t kChanceCharacters = 6;

}  // namespace

bool isAutosave(const std::string& path) {
    return win::equalsIgnoringCase(win::extensionOf(path), kAutosaveExtension);
}

std::string autosavePrefix(const std::string& path) {
    constexpr std::size_t kMostBytes = 200;
    std::string stem = win::stemOf(path);
    if (isAutosave(path) && stem.size() > kChanceCharacters) {
        return stem.substr(0, stem.size() - kChanceCharacters);
    }
    const auto isInsideCharacter = [&](std::size_t at) { return (stem[at] & 0xC0) == 0x80; };
    if (stem.size() > kMostBytes) {
        std::size_t end = kMostBytes;
        while (end > 0 && isInsideCharacter(end)) {
            --end;
        }
        stem.resize(end);
    }
    return stem + '_';
}

bool isOfSameDrawing(const std::string& path, const std::string& other) {
    return win::equalsIgnoringCase(autosavePrefix(path), autosavePrefix(other));
}

std::optional<std::string> drawingOf(const std::string& autosave) {
    for (const std::string& drawing : win::listFiles(win::folderOf(autosave), ".dwg")) {
        if (isOfSameDrawing(drawing, autosave)) {
            return drawing;
        }
    }
    return std::nullopt;
}
