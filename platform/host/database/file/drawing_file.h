#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "platform/host/error_status.h"

class AcDbDatabase;

// Reading and writing whole drawings. Paths are Windows paths. Every failure is printed on the
// command line with file and reason, and leaves the file as it was.

/// A drawing file that has been read into memory and checked from end to end. Reading has two
/// steps so that a document is made only for a sound file, yet before its first object is read.
class DrawingFile {
public:
    DrawingFile();
    ~DrawingFile();

    /// Asks nobody whether the file is in use.
    Acad::ErrorStatus load(std::string_view path);

    /// Fills a database that was made without default content. Sends no notification. Objects
    /// that their class cannot read become proxies; only damage to the host's own tables and
    /// dictionaries is a failure, after which the database is good for nothing but deleting.
    Acad::ErrorStatus readInto(AcDbDatabase& database) const;

private:
    struct Content;
    std::unique_ptr<Content> content_;
};

/// The layout in which the modules' objects are saved.
enum class ReleaseLayout { Current, Previous };

/// Sends `beginSave`, replaces the file in one step and sends `saveComplete`. The database keeps
/// its file name and its modified mark: those are the caller's. A file that belongs to a document
/// is written from that document's database only.
Acad::ErrorStatus saveDrawing(AcDbDatabase& database, std::string_view path,
                              ReleaseLayout layout = ReleaseLayout::Current);

/// Refuses, as `saveDrawing` does at its end, to replace what somebody else has saved since the
/// drawing was read or written. Ask it first, so that nobody waits or answers in vain.
Acad::ErrorStatus checkReplaceable(const AcDbDatabase& database, const std::string& path);

/// The same without notifications, for a drawing that is made only to be written.
Acad::ErrorStatus writeDrawingFile(AcDbDatabase& database, std::string_view path);
