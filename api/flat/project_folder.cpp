/*
 * Finds the project's folder, and walks a relative path from it step by step as text, without
 * looking whether the resulting folder exists.
 */
#include "api/flat/project_folder.h"

#include <vector>

#include "api/value_text.h"
#include "platform/libraries/zor/project_link.h"
#include "platform/records/interface_records.h"
#include "project/working_drawing.h"

using namespace InterfaceResult;

int findProjectFolder(ustr& folder) {
    const int connection = isConnectedToCurrentProject();
    if (connection == ProjectConnection::kNoDrawing) {
        return kNoProject;
    }
    if (connection != ProjectConnection::kConnected && selectProject() != 0) {
        return kNotConnected;
    }
    folder = vyp_projectFolder();
    return folder.empty() ? kNoProject : kOk;
}

int findFolderFromProject(std::u16string_view relativePath, ustr& folder) {
    ustr start;
    if (const int result = findProjectFolder(start); result != kOk) {
        return result;
    }
    std::vector<ustr> steps = api::splitPath(start, u'\\');
    if (relativePath.starts_with(u'\\')) {
        // A server's share is its drive.
        steps.resize(start.starts_with(u"\\\\") ? 2 : 1);
    }
    for (const ustr& step : api::splitPath(relativePath, u'\\')) {
        if (step == u"..") {
            if (steps.empty()) {
                return kFailed;
            }
            steps.pop_back();
        } else if (step != u".") {
            steps.push_back(step);
        }
    }
    // Puts back the leading backslashes of a network path, which the steps lack; a drive path has
    // none.
    folder = start.slice(0, start.find_first_not_of(u'\\'));
    for (const ustr& step : steps) {
        folder += step + u'\\';
    }
    return kOk;
}
