#include "drawing/drawing_paths.h"

#include "drawing/user/command_environment.h"
#include "platform/libraries/util/file_names.h"
#include "platform/libraries/zor/project_link.h"

namespace {

constexpr char16_t kSeparator = u'\\';

/// Without the closing separator.
ustr projectFolder() {
    ustr folder = vyp_projectFolder();
    if (folder.ends_with(kSeparator)) {
        folder.pop_back();
    }
    return folder;
}

}  // namespace

ustr fileBaseName(std::u16string_view path, bool keepExtension) {
    if (const std::size_t last = path.find_last_of(u"\\:"); last != path.npos) {
        path.remove_prefix(last + 1);
    }
    return keepExtension ? path : path.substr(0, path.find(u'.'));
}

ustr getDrawingPathName() {
    ustr folder;
    ustr name;
    getTextVar(u"DWGPREFIX", folder);
    getTextVar(u"DWGNAME", name);
    return folder + name;
}

ustr toProjectRelativePath(std::u16string_view path) {
    const ustr folder = projectFolder();
    if (folder.empty() || qm_wcsicmp(path.substr(0, folder.size()), folder) != 0) {
        return path;
    }
    const std::u16string_view rest = path.substr(folder.size());
    if (rest.empty()) {
        return fileBaseName(path, true);
    }
    return rest.front() == kSeparator ? rest : path;
}

ustr fromProjectRelativePath(std::u16string_view stored) {
    ustr path = projectFolder();
    if (path.empty() || stored.empty() || FileNameIsLocal(stored) || FileNameIsUNC(stored)) {
        return stored;
    }
    if (stored.front() != kSeparator) {
        path += kSeparator;
    }
    path += stored;
    return path;
}
