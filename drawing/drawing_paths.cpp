#include "drawing/drawing_paths.h"

#include <utility>

#include "drawing/user/command_environment.h"
#include "platform/libraries/util/file_names.h"
#include "platform/libraries/zor/project_link.h"
#include "platform/windows/files.h"
#include "platform/windows/paths.h"

namespace {

constexpr char16_t kSeparator = u'\\';

ustr withoutClosingSeparator(ustr folder) {
    if (folder.ends_with(kSeparator)) {
        folder.pop_back();
    }
    return folder;
}

bool isFullPath(std::u16string_view path) {
    return FileNameIsLocal(path) || FileNameIsUNC(path);
}

}  // namespace

ustr fileBaseName(std::u16string_view path, bool keepExtension) {
    if (const std::size_t last = path.find_last_of(u"\\:"); last != path.npos) {
        path.remove_prefix(last + 1);
    }
    return keepExtension ? path : path.substr(0, path.find(u'.'));
}

bool isAutomaticSave(std::string_view path) {
    return win::extensionOf(path) == ".sv$";
}

ustr getDrawingPathName() {
    ustr folder;
    ustr name;
    getTextVar(u"DWGPREFIX", folder);
    getTextVar(u"DWGNAME", name);
    return folder + name;
}

ustr toProjectRelativePath(std::u16string_view path) {
    return toProjectFolder(vyp_projectFolder(), path);
}

ustr fromProjectRelativePath(std::u16string_view stored) {
    return fromProjectFolder(vyp_projectFolder(), stored);
}

ustr toProjectFolder(ustr folder, std::u16string_view path) {
    folder = withoutClosingSeparator(std::move(folder));
    if (folder.empty()) {
        return path;
    }
    if (qm_wcsicmp(path.substr(0, folder.size()), folder) == 0) {
        const std::u16string_view rest = path.substr(folder.size());
        if (rest.empty()) {
            return fileBaseName(path, true);
        }
        if (rest.front() == kSeparator) {
            return rest;
        }
    }
    return utf82TCHAR(win::pathByWayOf(folder, path));
}

ustr fromProjectFolder(ustr folder, std::u16string_view stored) {
    ustr path = withoutClosingSeparator(std::move(folder));
    if (path.empty() || stored.empty()) {
        return shownPathOf(stored);
    }
    if (isFullPath(stored)) {
        const auto seen = win::pathSeenFrom(path, stored);
        return seen && win::fileExists(*seen) ? utf82TCHAR(*seen) : shownPathOf(stored);
    }
    if (stored.front() != kSeparator) {
        path += kSeparator;
    }
    path += stored;
    return path;
}

ustr shownPathOf(std::u16string_view stored) {
    return isFullPath(stored) ? utf82TCHAR(win::fullPath(stored)) : ustr(stored);
}
