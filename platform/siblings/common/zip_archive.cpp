/*
 * Adds files to zip archives, unpacks single entries and lists entry names through libzip, for
 * callers with 16-bit strings. Each call opens the archive by its path and lets go of it before
 * returning, so nothing is kept between calls. The readers open it read-only; adding is the one
 * call that changes an archive, and its change reaches the disk only in `zip_close`.
 */
#include <zip.h>

#include <algorithm>
#include <memory>

#include "platform/siblings/common/common_module.h"
#include "platform/windows/files.h"
#include "platform/windows/paths.h"

namespace {

/// An entry is unpacked in memory, and a small archive from outside may claim any size. No larger
/// file is ever packed.
constexpr std::size_t kLargestEntry = 100 * 1024 * 1024;

using Archive = std::unique_ptr<zip_t, decltype(&zip_discard)>;
using Entry = std::unique_ptr<zip_file_t, decltype(&zip_fclose)>;

// The owner's deleter is `zip_discard`, so an archive that goes out of scope drops its pending
// changes. A path without a native form gives null, just as a failed open does.
Archive openArchive(const char16_t* path, int flags) {
    const auto native = win::nativePath(path);
    return {native ? zip_open(native->c_str(), flags, nullptr) : nullptr, zip_discard};
}

/// Nothing when the entry is damaged: its checksum is tested at its end.
std::optional<std::string> unpack(zip_file_t* entry) {
    std::string bytes;
    char block[16384];
    // Tested before each block, so an entry of exactly the limit still gets the read that finds
    // its end.
    while (bytes.size() <= kLargestEntry) {
        const zip_int64_t count = zip_fread(entry, block, sizeof block);
        if (count <= 0) {
            return count == 0 ? std::optional(std::move(bytes)) : std::nullopt;
        }
        bytes.append(block, count);
    }
    return std::nullopt;
}

// Each name is closed by a 0 and the list by one more: "a.txt" and "b" make 6 + 2 + 1 = 9
// characters, an archive without entries makes 1.
std::optional<std::u16string> nameList(const char16_t* path) {
    const Archive archive = openArchive(path, ZIP_RDONLY);
    if (!archive) {
        return std::nullopt;
    }
    std::u16string names;
    for (zip_int64_t index = 0; index < zip_get_num_entries(archive.get(), 0); ++index) {
        if (const char* name = zip_get_name(archive.get(), index, 0); name && *name) {
            names += win::toUtf16(name) + u'\0';
        }
    }
    return names + u'\0';
}

}  // namespace

bool ZipArchive_AddFileW(const char16_t* path, const char16_t* folderInArchive,
                         const char16_t* file, int mode) {
    const auto nativeFile = win::nativePath(file);
    if (!nativeFile || !win::fileExists(file) || (mode != kZipCreate && mode != kZipAdd)) {
        return false;
    }
    // Creating empties an archive that exists already; adding passes no flags, so the archive must
    // exist.
    Archive archive = openArchive(path, mode == kZipCreate ? ZIP_CREATE | ZIP_TRUNCATE : 0);
    zip_source_t* source =
        archive ? zip_source_file(archive.get(), nativeFile->c_str(), 0, 0) : nullptr;
    if (!source) {
        return false;
    }
    std::string name = win::joinPath(folderInArchive, win::fileNameOf(file));
    std::ranges::replace(name, '\\', '/');
    if (zip_file_add(archive.get(), name.c_str(), source, ZIP_FL_OVERWRITE | ZIP_FL_ENC_UTF_8) <
        0) {
        // The archive takes over the source only when the entry is added.
        zip_source_free(source);
        return false;
    }
    // Only here does libzip read the file and write the archive. After a failure the archive is
    // still open, and its owner discards it.
    if (zip_close(archive.get()) != 0) {
        return false;
    }
    archive.release();  // Closing has freed it.
    return true;
}

bool ZipArchive_GetFileW(const char16_t* path, const char16_t* name, const char16_t* target) {
    const Archive archive = openArchive(path, ZIP_RDONLY);
    // Declared after the archive, so that the entry is closed first.
    const Entry entry(archive ? zip_fopen(archive.get(), win::Text(name).c_str(), 0) : nullptr,
                      zip_fclose);
    const auto bytes = entry ? unpack(entry.get()) : std::nullopt;
    if (!bytes || !win::writeFile(target, *bytes)) {
        return false;
    }
    // Stamped after writing, which would itself change the time. The file counts as unpacked even
    // when the entry's time can't be read.
    if (zip_stat_t status; zip_stat(archive.get(), win::Text(name).c_str(), 0, &status) == 0) {
        win::setLastChangeTime(target, win::fileTimeOf(status.mtime));
    }
    return true;
}

bool ZipArchive_GetFileListSizeW(const char16_t* path, std::uint32_t* size) {
    const auto names = nameList(path);
    if (!names || !size) {
        return false;
    }
    *size = names->size();
    return true;
}

bool ZipArchive_GetFileListW(const char16_t* path, char16_t* buffer, std::uint32_t size) {
    const auto names = nameList(path);
    // The size counts characters with all closing zeros, as `ZipArchive_GetFileListSizeW` reports
    // it.
    if (!names || !buffer || size < names->size()) {
        return false;
    }
    std::ranges::copy(*names, buffer);
    return true;
}
