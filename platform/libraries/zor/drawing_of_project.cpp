#include "platform/libraries/zor/drawing_of_project.h"

#include "platform/windows/file_watch.h"
#include "platform/windows/files.h"
#include "platform/windows/paths.h"

std::string rememberedProjectFile(const DrawingOfProject& drawing, win::FileWatch* watch) {
    const std::string& file = drawing.projectFile;
    if (file.empty()) {
        return "";
    }
    const std::string folder = win::folderOf(drawing.path);
    const std::string asWritten = win::fullPathFrom(folder, file);
    if (!drawing.projectFolder) {
        return asWritten;
    }
    const std::string atHome =
        win::fullPathFrom(folder, win::joinPath(*drawing.projectFolder, win::fileNameOf(file)));
    if (watch) {
        watch->add(asWritten);
        watch->add(atHome);
    }

    // A way by other folders than at home begins outside the job. Of a drawing that has left it,
    // what lies here as its own project does at home comes first.
    const std::string named = foldersNamedBy(win::folderOf(file));
    const bool mayLeadHome =
        named.empty() || win::equalsIgnoringCase(named, foldersNamedBy(*drawing.projectFolder));
    if (mayLeadHome && win::fileExists(asWritten)) {
        return asWritten;
    }
    return win::fileExists(atHome) ? atHome : asWritten;
}

std::string foldersNamedBy(const win::Text& way) {
    constexpr std::string_view kStepUp = "..\\";
    std::string_view named = way;
    while (named.starts_with(kStepUp)) {
        named.remove_prefix(kStepUp.size());
    }
    return std::string(named);
}
