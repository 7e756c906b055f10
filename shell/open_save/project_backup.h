#pragma once

// A drawing carries the files of its project as a zip archive, so that it can be sent alone.
// The common module does the packing; without it everything here fails.

#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "platform/libraries/catalogue/catalogue.h"

/// The data record that holds the backup.
constexpr std::u16string_view kProjectBackupRecord = u"PROJECT_BACKUP_DATA";

/// Packs the open project into the working drawing. A failure is told on the command line, and
/// leaves the old backup.
bool backupProjectToDrawing();
void removeProjectBackup();
/// Writes the files into the drawing's folder, unless the project is there and not older, and asks
/// before it changes any. From then on that project lists the drawing, unless another does.
bool restoreProjectBackup();

// A blob is the bytes of an archive between two markers.

/// False when a file is missing, empty or above 100 MiB, or the archive is.
bool packFilesIntoBlob(std::span<const std::string> paths, std::string& blob);
bool readFileAsBackupBlob(const std::string& path, std::string& blob);
bool writeBackupBlobToFile(std::string_view blob, const std::string& path);
/// Brings the packed files into the folder, unless that takes a step beyond `allowed`: see
/// `Catalogue::restore`. An archive with anything but the three files of one project fails, and so
/// does one with a file that is too large to be packed. After a failure the folder is as it was.
std::optional<RestoreResult> extractBackupBlob(std::string_view blob, const std::string& folder,
                                               RestoreStep allowed);
