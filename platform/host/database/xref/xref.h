#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/host/database/object_id.h"
#include "platform/host/error_status.h"

// An external reference is a block record that stands for the model space of another drawing
// file. That drawing is loaded into a read-only database of its own, which the database of the
// record owns. References inside it are records of *its* block table.

namespace AcDb {

enum XrefStatus : int {
    kXrfNotAnXref = 0,
    kXrfResolved = 1,
    kXrfUnloaded = 2,
    kXrfFileNotFound = 4,
    kXrfUnresolved = 5,  ///< The file is damaged, or refers back to a drawing above it.
};

}  // namespace AcDb

struct AcDbXrefGraphNode {
    std::string name;
    AcDbDatabase* database = nullptr;  ///< Null unless the reference is loaded.
    AcDbObjectId btrId;                ///< Null for the drawing itself.
    AcDb::XrefStatus xrefStatus = AcDb::kXrfResolved;
};

/// The drawing first, then every reference followed by those nested in it. A nested one that shows
/// nothing new is left out.
using AcDbXrefGraph = std::vector<AcDbXrefGraphNode>;

AcDbXrefGraph xrefGraphOf(AcDbDatabase& drawing);
/// Of the working database; empty without one.
AcDbXrefGraph acedGetCurDwgXrefGraph();

/// The loaded database of a block record, else null. Loads nothing. The way back is
/// `AcDbDatabase::xrefBlockId`.
AcDbDatabase* xrefDatabaseOf(AcDbObjectId block);

/// The file that a reference shows, or would show if it were loaded. Empty for any other block.
std::string xrefFileOf(AcDbObjectId block);
/// The drawing's own reference to a file. Null when there is none.
AcDbObjectId xrefShowing(const AcDbDatabase& drawing, std::string_view file);

/// While one lives, no reference is loaded, unloaded or detached (`eLockViolation`), so that a
/// walk can rely on their databases.
class AcDbXrefFileLock {
public:
    AcDbXrefFileLock();
    ~AcDbXrefFileLock();
    AcDbXrefFileLock(const AcDbXrefFileLock&) = delete;
    AcDbXrefFileLock& operator=(const AcDbXrefFileLock&) = delete;

    /// The value that XLOADCTL had when the reference was loaded; fails when it is not loaded.
    Acad::ErrorStatus getXloadctlType(AcDbObjectId block, int& type) const;
};

/// Makes the block record and loads the file; the caller places references to it. A relative path
/// counts from the folder of the drawing. After a failure there is no record.
Acad::ErrorStatus acdbAttachXref(AcDbDatabase& drawing, std::string_view path,
                                 std::string_view blockName, AcDbObjectId& block);
/// When the file cannot be read, what was loaded stays.
Acad::ErrorStatus acdbReloadXref(AcDbObjectId block);
/// It stays unloaded, also over a save, until it is reloaded.
Acad::ErrorStatus acdbUnloadXref(AcDbObjectId block);
/// Erases the record and all references to it.
Acad::ErrorStatus acdbDetachXref(AcDbObjectId block);

/// Reloads references of the working drawing, nested ones too, by their block names. Goes on after
/// a failure and answers the first.
Acad::ErrorStatus acedXrefReload(std::span<const std::string> names, bool quiet = true);

/// The drawing itself, or the one into which it is loaded as a reference.
AcDbDatabase& outermostDrawingOf(AcDbDatabase& drawing);

/// For the host, after a drawing's own `dwgFileOpened`: from the outermost drawing inwards, loads
/// what is to show and is not loaded, each with its `dwgFileOpened`, and drops the rest. Where
/// several ways lead to a file at one place, the least nested is loaded, and the others are passed
/// over. The functions above end with it.
void resolveXrefs(AcDbDatabase& drawing);
/// The same at the end of a command, if a reference or the drawing's name has changed since.
void resolveChangedXrefs(AcDbDatabase& drawing);
