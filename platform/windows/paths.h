#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/windows/code_pages.h"

/// Modules see Windows paths only: a drive or a UNC share, and backslashes. A *native* path is
/// one of this machine. The drive table leads from one to the other; at first C: is "/".
namespace win {

/// The length of a fixed path buffer with its terminator. Paths as such may be longer.
constexpr std::size_t kMaxPath = 260;

/// Lays `root` ("D:" or "\\server\share") on a native folder; an empty folder takes it away.
void mapDrive(std::string_view root, std::string_view nativeFolder);

/// The native file behind a path, which may be relative and use either slash. Each component is
/// the entry of exactly that name, else the only one that differs in case; components that do not
/// exist keep their spelling. Nothing for an empty path, an unknown drive or an ambiguous name.
/// A path that begins with one forward slash is taken as native, for scripts and terminals.
std::optional<std::string> nativePath(const Text& path);

/// The full Windows path of a native one, on the drive that lies nearest to it. What no drive
/// leads to is on the share "\\localhost\root", which always is "/".
std::string windowsPath(std::string_view nativePath);

/// From the root, with backslashes and without "." and ".." steps; the disk is not consulted.
/// Relative paths start at the current folder of the process. Empty stays empty.
std::string fullPath(const Text& path);
/// The same for a path that counts from `folder` if it is relative.
std::string fullPathFrom(const Text& folder, const Text& path);

/// `path` as seen from `folder`, such as "..\b\c.dwg". Nothing when it is on another drive or
/// share.
std::optional<std::string> relativePath(const Text& folder, const Text& path);
/// The same, also when the two are named by different drives that lead to one. The full path when
/// nothing leads from one to the other.
std::string wayFrom(const Text& folder, const Text& path);
/// Where such a way leads from a folder. Nothing when that is above the root of a drive or share.
std::optional<std::string> followWay(const Text& folder, const Text& way);

/// The path of a file as a document in `folder` remembers it. It is full, but leads by way of that
/// folder, and so also tells how the file is seen from the document, wherever both are moved:
/// "C:\job\vent\.\..\heat\ground.dwg". On another drive or share it is the plain full path.
std::string pathByWayOf(const Text& folder, const Text& path);
/// Stands before the way in such a path. No full path has such a step otherwise.
constexpr std::string_view kStartOfWay = "\\.\\";
/// Where such a path leads from the folder in which the document is now. Nothing for a plain path,
/// and when the way leads above the root of a drive or share.
std::optional<std::string> pathSeenFrom(const Text& folder, const Text& rememberedPath);

/// Whether both name one file, existing or not, whatever their case, slashes and drives.
bool isSamePath(const Text& a, const Text& b);

/// "C:\a\b.dwg" gives "C:\a\", "b.dwg", "b" and ".dwg". Pure text, for either slash.
std::string folderOf(const Text& path);
std::string fileNameOf(const Text& path);
std::string stemOf(const Text& path);
std::string extensionOf(const Text& path);
/// Folder and name with one backslash between them.
std::string joinPath(const Text& folder, const Text& name);

/// Where modules are looked for first. At first: the folder of the programs and libraries.
std::vector<std::string> searchPath();
void setSearchPath(std::vector<std::string> folders);

/// The full path of the file in the first folder of the search path that holds it. Nothing for a
/// name that tells by itself where its file is: a full path, or one that begins with a dot.
std::optional<std::string> findOnSearchPath(const Text& name);

}  // namespace win
