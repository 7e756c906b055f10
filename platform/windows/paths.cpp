/*
 * Translates between Windows paths and native ones, and does path arithmetic as text. `split`
 * takes a path apart into a root and a list of steps, and `SplitPath::text` joins them again, so
 * full and relative paths are worked out on steps, not characters. Towards the disk,
 * `folderOfRoot` gives the folder of the root and `entryOf` goes down one step at a time; on the
 * way back, `splitNative` picks the drive. Drives and search path share one mutex that is not
 * recursive, so code that holds it must not call `split`.
 */
#include "platform/windows/paths.h"

#include <algorithm>
#include <cctype>
#include <filesystem>
#include <map>
#include <mutex>

#include "platform/windows/files.h"
#include "platform/windows/internal/state.h"
#include "platform/windows/modules.h"

namespace win {
namespace {

namespace fs = std::filesystem;

constexpr std::string_view kSlashes = "\\/";
constexpr std::string_view kRootShare = "\\\\localhost\\root";

struct Drive {
    // Spelled as given to `mapDrive`, since it goes into results; only the map key is in capitals.
    std::string root;
    fs::path folder;
};

struct PathTables {
    std::mutex mutex;
    std::map<std::string, Drive> drives = {{"C:", {"C:", "/"}}};  // By root in capitals.
    std::optional<std::vector<std::string>> searchPath;
};

PathTables& tables() {
    return internal::the<PathTables>();
}

bool isSlash(char c) {
    return c == '\\' || c == '/';
}

bool hasDrive(std::string_view path) {
    return path.size() >= 2 && path[1] == ':' && std::isalpha(static_cast<unsigned char>(path[0]));
}

bool isRelative(std::string_view path) {
    return !path.empty() && !isSlash(path.front()) && !hasDrive(path);
}

bool isUnc(std::string_view path) {
    return path.size() >= 2 && isSlash(path[0]) && isSlash(path[1]);
}

/// A full path, taken apart.
struct SplitPath {
    std::string root;
    std::vector<std::string> steps;

    /// False when the way led above the root, where there is nothing.
    bool walk(std::string_view relative) {
        bool staysBelowRoot = true;
        while (!relative.empty()) {
            const std::string_view step = relative.substr(0, relative.find_first_of(kSlashes));
            relative.remove_prefix(std::min(step.size() + 1, relative.size()));
            if (step == "..") {
                // Once false it stays false, even if later steps lead down again: from "C:\a", the
                // way "..\..\b" ends at "C:\b" but reports false.
                staysBelowRoot = staysBelowRoot && !steps.empty();
                steps.resize(steps.empty() ? 0 : steps.size() - 1);
            } else if (!step.empty() && step != ".") {
                steps.emplace_back(step);
            }
        }
        return staysBelowRoot;
    }

    std::string text() const {
        std::string path = root;
        for (const std::string& step : steps) {
            path += '\\' + step;
        }
        return steps.empty() ? path + '\\' : path;
    }
};

fs::path normalised(std::string_view native) {
    std::error_code ignored;
    const fs::path path = fs::absolute(native, ignored).lexically_normal();
    // A trailing slash would count as an empty last component and spoil the comparison and the cut
    // in `splitNative`, so "/data/" becomes "/data"; "/" stays.
    return path.has_filename() ? path : path.parent_path();
}

SplitPath splitNative(std::string_view native) {
    const fs::path path = normalised(native);
    const std::lock_guard lock(tables().mutex);
    const Drive* nearest = nullptr;
    for (const auto& [key, drive] : tables().drives) {
        // Compares whole components, so a drive on "/data" does not claim "/database".
        const bool leadsThere =
            std::mismatch(drive.folder.begin(), drive.folder.end(), path.begin(), path.end())
                .first == drive.folder.end();
        if (leadsThere &&
            (!nearest || drive.folder.native().size() > nearest->folder.native().size())) {
            nearest = &drive;
        }
    }
    // `nearest` points into the table, so the lock must last until its root and folder have been
    // used.
    SplitPath split{nearest ? nearest->root : std::string(kRootShare)};
    split.walk(path.native().substr(nearest ? nearest->folder.native().size() : 0));
    return split;
}

// The order of the cases matters: two leading slashes must be seen as a share before a single
// forward slash is taken as native. "C:a" counts from the root of C:, whatever the current folder
// is. The result of `walk` is dropped, so surplus ".." steps simply stop at the root.
SplitPath split(std::string_view path) {
    SplitPath result;
    if (hasDrive(path)) {
        result.root = path.substr(0, 2);
        path.remove_prefix(2);
    } else if (isUnc(path)) {
        const std::size_t endOfServer = std::min(path.find_first_of(kSlashes, 2), path.size());
        result.root = path.substr(0, path.find_first_of(kSlashes, endOfServer + 1));
        std::ranges::replace(result.root, '/', '\\');
        path.remove_prefix(result.root.size());
    } else if (path.starts_with('/')) {
        return splitNative(path);
    } else {
        result = splitNative(".");
        if (path.starts_with('\\')) {
            result.steps.clear();
        }
    }
    result.walk(path);
    return result;
}

std::optional<fs::path> folderOfRoot(const std::string& root) {
    if (equalsIgnoringCase(root, kRootShare)) {
        return "/";
    }
    const std::lock_guard lock(tables().mutex);
    const auto found = tables().drives.find(toUpper(root));
    return found == tables().drives.end() ? std::nullopt : std::optional(found->second.folder);
}

/// Nothing when several entries differ from `name` in case only.
std::optional<fs::path> entryOf(const fs::path& folder, const std::string& name) {
    std::error_code error;
    // Looks at the link itself, so a symbolic link whose target is gone still counts as an entry.
    if (fs::exists(fs::symlink_status(folder / name, error))) {
        return folder / name;
    }
    std::optional<fs::path> match;
    for (fs::directory_iterator entry(folder, error); !error && entry != fs::directory_iterator();
         entry.increment(error)) {
        if (equalsIgnoringCase(entry->path().filename().native(), name)) {
            if (match) {
                return std::nullopt;
            }
            match = entry->path();
        }
    }
    // Also reached when the folder is missing or cannot be listed, so a path yet to be created
    // keeps its spelling.
    return match.value_or(folder / name);
}

std::size_t startOfFileName(std::string_view path) {
    const std::size_t slash = path.find_last_of(kSlashes);
    return slash != std::string_view::npos ? slash + 1 : hasDrive(path) ? 2 : 0;
}

}  // namespace

void internal::resetPaths() {
    const std::lock_guard lock(tables().mutex);
    tables().drives = PathTables().drives;
    tables().searchPath.reset();
}

void mapDrive(std::string_view root, std::string_view nativeFolder) {
    // Done before the lock, since `split` may take the same mutex. It also reduces "D:\" to the
    // bare root "D:".
    const std::string name = split(root).root;
    const std::lock_guard lock(tables().mutex);
    if (nativeFolder.empty()) {
        tables().drives.erase(toUpper(name));
    } else {
        tables().drives[toUpper(name)] = {name, normalised(nativeFolder)};
    }
}

std::optional<std::string> nativePath(const Text& path) {
    // A null inside would end the name early in system calls.
    if (path.empty() || path.find('\0') != std::string::npos) {
        return std::nullopt;
    }
    const SplitPath parts = split(path);
    std::optional<fs::path> native = folderOfRoot(parts.root);
    for (auto step = parts.steps.begin(); native && step != parts.steps.end(); ++step) {
        native = entryOf(*native, *step);
    }
    return native ? std::optional(native->native()) : std::nullopt;
}

std::string windowsPath(std::string_view nativePath) {
    return nativePath.empty() ? std::string() : splitNative(nativePath).text();
}

std::string fullPath(const Text& path) {
    return path.empty() ? std::string() : split(path).text();
}

std::string fullPathFrom(const Text& folder, const Text& path) {
    return fullPath(isRelative(path) ? joinPath(folder, path) : std::string(path));
}

std::optional<std::string> relativePath(const Text& folder, const Text& path) {
    const SplitPath from = split(folder);
    const SplitPath to = split(path);
    if (folder.empty() || path.empty() || !equalsIgnoringCase(from.root, to.root)) {
        return std::nullopt;
    }
    // From "C:\job\vent" to "C:\JOB\heat\g.dwg" one step is common; the step left in `from` gives
    // "..", then the rest of `to` follows: "..\heat\g.dwg". Equal paths give an empty string, not
    // nothing.
    const auto [fromStep, toStep] = std::ranges::mismatch(
        from.steps, to.steps,
        [](const auto& a, const auto& b) { return equalsIgnoringCase(a, b); });
    std::string relative;
    for (auto step = fromStep; step != from.steps.end(); ++step) {
        relative = joinPath(relative, "..");
    }
    for (auto step = toStep; step != to.steps.end(); ++step) {
        relative = joinPath(relative, *step);
    }
    return relative;
}

std::string wayFrom(const Text& folder, const Text& path) {
    if (const auto way = relativePath(folder, path)) {
        return *way;
    }
    const auto onNearestDrive = [](const Text& any) {
        return windowsPath(nativePath(any).value_or(""));
    };
    // With C: on "/" and D: on "/data", the folder "C:\data\a" becomes "D:\a", so the way to
    // "D:\b" is "..\b". A path without a native one becomes empty, which makes `relativePath` give
    // nothing and leaves the full path.
    return relativePath(onNearestDrive(folder), onNearestDrive(path)).value_or(fullPath(path));
}

std::optional<std::string> followWay(const Text& folder, const Text& way) {
    if (!isRelative(way)) {
        return fullPath(way);
    }
    SplitPath seen = split(folder);
    return seen.walk(way) ? std::optional(seen.text()) : std::nullopt;
}

std::string pathByWayOf(const Text& folder, const Text& path) {
    const auto way = relativePath(folder, path);
    if (!way) {
        return fullPath(path);
    }
    std::string start = fullPath(folder);
    // Only a bare root ends in a backslash; kept, it would double the one that begins
    // `kStartOfWay`. `start` is not empty here, since `relativePath` gives nothing for an empty
    // folder.
    if (isSlash(start.back())) {
        start.pop_back();
    }
    return start + std::string(kStartOfWay) + *way;
}

std::optional<std::string> pathSeenFrom(const Text& folder, const Text& rememberedPath) {
    // `fullPath` drops "." steps, so the first match is the one that `pathByWayOf` put in.
    const std::size_t start = rememberedPath.find(kStartOfWay);
    if (start == std::string::npos) {
        return std::nullopt;
    }
    return followWay(folder, rememberedPath.substr(start + kStartOfWay.size()));
}

bool isSamePath(const Text& a, const Text& b) {
    const auto nativeA = nativePath(a);
    const auto nativeB = nativePath(b);
    if (!nativeA || !nativeB) {
        return equalsIgnoringCase(fullPath(a), fullPath(b));
    }
    std::error_code error;
    const bool isOneFile = fs::equivalent(*nativeA, *nativeB, error);
    // `equivalent` reports an error when neither file exists; then the native spellings decide.
    return error ? equalsIgnoringCase(*nativeA, *nativeB) : isOneFile;
}

std::string folderOf(const Text& path) {
    return path.substr(0, startOfFileName(path));
}

std::string fileNameOf(const Text& path) {
    return path.substr(startOfFileName(path));
}

std::string stemOf(const Text& path) {
    const std::string name = fileNameOf(path);
    // The last dot counts: "a.b.dwg" gives "a.b" and, in `extensionOf`, ".dwg". Without a dot, the
    // stem is the whole name and the extension is empty.
    return name.substr(0, name.rfind('.'));
}

std::string extensionOf(const Text& path) {
    return fileNameOf(path).substr(stemOf(path).size());
}

std::string joinPath(const Text& folder, const Text& name) {
    if (folder.empty() || isSlash(folder.back())) {
        return folder + name;
    }
    return folder + '\\' + name;
}

std::vector<std::string> searchPath() {
    {
        // The lock ends with this block, so the module look-up below runs without it. That default
        // is worked out at each call and not stored.
        const std::lock_guard lock(tables().mutex);
        if (tables().searchPath) {
            return *tables().searchPath;
        }
    }
    return {moduleFolder(moduleAt(kRootShare.data()))};
}

void setSearchPath(std::vector<std::string> folders) {
    const std::lock_guard lock(tables().mutex);
    tables().searchPath = std::move(folders);
}

std::optional<std::string> findOnSearchPath(const Text& name) {
    if (name.empty() || name.front() == '.' || isSlash(name.front()) || hasDrive(name)) {
        return std::nullopt;
    }
    for (const std::string& folder : searchPath()) {
        if (const std::string path = joinPath(folder, name); fileExists(path)) {
            return fullPath(path);
        }
    }
    return std::nullopt;
}

}  // namespace win
