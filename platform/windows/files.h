#pragma once

#include <cstdint>
#include <ctime>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/windows/code_pages.h"

/// Files by their Windows paths. No call throws.
namespace win {

bool fileExists(const Text& path);
/// False also when there is no such file.
bool isWritable(const Text& path);
bool folderExists(const Text& path);
std::optional<std::uint64_t> fileSize(const Text& path);
/// In units of 100 ns since the year 1601, as all file times here.
std::optional<std::uint64_t> lastChangeTime(const Text& path);
/// Only the owner of a file may do it.
bool setLastChangeTime(const Text& path, std::uint64_t time);
std::uint64_t fileTimeOf(std::time_t time);
/// "2008-05-31 14:05:09", in local time.
std::string fileTimeText(std::uint64_t time);
bool deleteFile(const Text& path);
/// Makes the folder and those that lead to it. True when it exists afterwards.
bool createFolder(const Text& path);
/// The full paths of a folder's files, sorted; only those with `extension` (".epj") if given.
std::vector<std::string> listFiles(const Text& folder, std::string_view extension = {});

std::optional<std::string> readFile(const Text& path);
/// Writes beside the file, syncs and renames: after a failure or a crash the old file is whole.
bool writeFile(const Text& path, std::string_view bytes);

/// Ends in a backslash. At first that of the environment (TMPDIR).
std::string temporaryFolder();
void setTemporaryFolder(const Text& folder);
/// Makes a new empty file that only this user can open, so that nobody else can take its name.
/// The caller deletes it. Without `folder` it lies in the temporary folder.
std::optional<std::string> createTemporaryFile(const Text& prefix, const Text& folder = {},
                                               std::string_view extension = ".tmp");

/// Where this user's settings lie; ends in a backslash and may not exist yet. At first the native
/// folder in KORVEX_SETTINGS, else "korvex" in the user's configuration folder.
std::string settingsFolder();
void setSettingsFolder(const Text& folder);

enum class FileAccess { Read, Write };
/// What the holder of a file denies to all others.
enum class ShareMode { Exclusive = 0x10, DenyWrite = 0x20, DenyNone = 0x40 };

/// Holds a file against others in this process, for as long as it lives. The claim is on the path,
/// so it outlasts a save that renames a new file over the old one.
class FileClaim {
public:
    /// Nothing when a standing claim denies `access`, or uses the file in a way that `share`
    /// denies.
    static std::optional<FileClaim> take(const Text& path, FileAccess access, ShareMode share);

    FileClaim(FileClaim&& other) noexcept;
    FileClaim& operator=(FileClaim&& other) noexcept;
    ~FileClaim();

private:
    explicit FileClaim(std::uint64_t ticket) : ticket_(ticket) {}

    std::uint64_t ticket_;
};

}  // namespace win
