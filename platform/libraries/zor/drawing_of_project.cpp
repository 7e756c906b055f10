#include "platform/libraries/zor/drawing_of_project.h"

#include "platform/windows/files.h"
#include "platform/windows/paths.h"

namespace {

/// A way that leads nowhere still tells the name.
std::string fileAtEndOf(const std::string& way, const std::string& folder) {
    return win::followWay(folder, way).value_or(folder + win::fileNameOf(way));
}

}  // namespace

std::string rememberedProjectFile(const DrawingOfProject& drawing) {
    const std::vector<std::string> files = rememberedProjectFiles(drawing);
    return files.empty() ? std::string() : files.front();
}

std::vector<std::string> rememberedProjectFiles(const DrawingOfProject& drawing) {
    const std::string& file = drawing.projectFile;
    if (file.empty()) {
        return {};
    }
    const std::string folder = win::folderOf(drawing.path);
    const std::string asWritten = fileAtEndOf(file, folder);
    if (!drawing.projectFolder) {
        return {asWritten};
    }
    const std::string atHome =
        fileAtEndOf(win::joinPath(*drawing.projectFolder, win::fileNameOf(file)), folder);

    // A way that names other folders than at home was written for a place outside the job. Then
    // what lies to the drawing as its project does at home comes first.
    const std::string named = foldersNamedBy(win::folderOf(file));
    const bool mayLeadHome =
        named.empty() || win::equalsIgnoringCase(named, foldersNamedBy(*drawing.projectFolder));
    if ((mayLeadHome && win::fileExists(asWritten)) || !win::fileExists(atHome)) {
        return {asWritten, atHome};
    }
    return {atHome, asWritten};
}

std::string foldersNamedBy(const win::Text& way) {
    constexpr std::string_view kStepUp = "..\\";
    std::string_view named = way;
    while (named.starts_with(kStepUp)) {
        named.remove_prefix(kStepUp.size());
    }
    return std::string(named);
}
