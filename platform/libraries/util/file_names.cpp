/*
 * Tests, compares, splits and joins paths, and asks for module folders and file stamps. The tests
 * and the splitting look at the text alone, without touching the disk. Splitting cuts off the
 * drive or share first, so that folder, name and extension come from the remainder.
 */
#include "platform/libraries/util/file_names.h"

#include "platform/windows/files.h"
#include "platform/windows/modules.h"
#include "platform/windows/paths.h"

namespace {

bool isSlash(char character) {
    return character == '\\' || character == '/';
}

bool hasDriveLetter(std::string_view path) {
    return path.size() >= 2 && path[1] == ':' &&
           ((path[0] >= 'A' && path[0] <= 'Z') || (path[0] >= 'a' && path[0] <= 'z'));
}

/// "C:" or "\\server\share"; empty for a relative path.
std::string driveOf(const std::string& path) {
    if (!FileNameIsUNC(path)) {
        return hasDriveLetter(path) ? path.substr(0, 2) : "";
    }
    // In "\\server\share\a.dwg" the server ends at index 8 and the share at 14, so the first 14
    // characters are the drive. Without a slash behind the share, the whole path is.
    const std::size_t serverEnd = path.find_first_of("\\/", 2);
    return serverEnd == std::string::npos
               ? path
               : path.substr(0, path.find_first_of("\\/", serverEnd + 1));
}

}  // namespace

bool FileNameIsLocal(const win::Text& path) {
    // "C:a.dwg" has a drive letter but is relative to that drive's current folder, so it does not
    // count.
    return hasDriveLetter(path) && path.size() > 2 && isSlash(path[2]);
}

bool FileNameIsUNC(const win::Text& path) {
    // A third slash would leave the server without a name.
    return path.size() > 2 && path.starts_with("\\\\") && !isSlash(path[2]);
}

bool FileNamesAreSame(const win::Text& first, const win::Text& second) {
    return win::isSamePath(first, second);
}

ustr GetFileRelativePath(const win::Text& fromFile, const win::Text& path) {
    return utf82TCHAR(win::relativePath(win::folderOf(fromFile), path).value_or(path));
}

FileNameParts FileNameSplitLocal(const win::Text& path) {
    const std::string drive = driveOf(path);
    const std::string rest = path.substr(drive.size());
    return {utf82TCHAR(drive), utf82TCHAR(win::folderOf(rest)), utf82TCHAR(win::stemOf(rest)),
            utf82TCHAR(win::extensionOf(rest))};
}

ustr FileNameCombineLocal(const FileNameParts& parts) {
    ustr path = parts.drive + parts.folder;
    // An empty folder gets no backslash, since that would turn the relative "C:b" into the rooted
    // "C:\b".
    if (!parts.folder.empty() && path.back() != u'\\' && path.back() != u'/') {
        path += u'\\';
    }
    path += parts.name;
    if (!parts.extension.empty() && parts.extension.front() != u'.') {
        path += u'.';
    }
    return path + parts.extension;
}

std::optional<ustr> GetModuleDirectory(HMODULE module) {
    const std::string folder = win::moduleFolder(module);
    return folder.empty() ? std::nullopt : std::optional(utf82TCHAR(folder));
}

std::optional<std::uint64_t> GetFileLastUpdate(const win::Text& path) {
    return win::lastChangeTime(path);
}
