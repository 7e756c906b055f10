#pragma once

#include <memory>
#include <optional>
#include <string_view>

#include "platform/host/database/object_id.h"
#include "platform/host/editor/documents.h"
#include "platform/libraries/util/strings.h"
#include "platform/records/interface_records.h"

class AcDbDatabase;

/// The drawing that a caller names by its path, for the span of one call: the working one for the
/// empty path, else the editor's if it has the file open, else a side drawing read from the file.
class NamedDrawing {
public:
    /// For writing, a document is locked, and a file must not be in use anywhere.
    enum class Purpose { kReading, kWriting };

    NamedDrawing(std::u16string_view path, Purpose purpose);
    ~NamedDrawing();

    /// An `InterfaceResult`. All else needs it to be 0.
    int status() const { return status_; }

    AcDbDatabase& database() const { return *database_; }
    bool isSideDrawing() const { return sideDrawing_ != nullptr; }
    /// Null when the drawing has no such object.
    AcDbObjectId idOfHandle(std::string_view handle) const;
    /// Writes a side drawing back to its file. The others are the user's to save.
    bool saveIfSideDrawing() const;

private:
    int find(Purpose purpose);
    int read(Purpose purpose);

    astr path_;
    AcDbDatabase* database_ = nullptr;
    std::unique_ptr<AcDbDatabase> sideDrawing_;
    std::optional<DocumentLock> lock_;
    int status_;
};
