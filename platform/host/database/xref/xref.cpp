/*
 * Loads the drawings behind external references into databases owned by their block records, and
 * keeps that tree in step with paths, unload flags and places. Attaching, reloading, unloading and
 * detaching alter one record and, on success, run resolveXrefs. That walks from the outermost
 * drawing inwards and decides what is loaded, kept or dropped. Files that failed are remembered
 * beside each database, so that the next walk does not try them again. A watch on the outermost
 * drawing tells resolveChangedXrefs whether a new walk is due.
 */
#include "platform/host/database/xref/xref.h"

#include <unordered_map>
#include <unordered_set>

#include "platform/host/database/block_record.h"
#include "platform/host/database/clone/write_block.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/database/file/drawing_file.h"
#include "platform/host/database/internal/object_table.h"
#include "platform/host/database/xref/xref_places.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/editor_reactor.h"
#include "platform/host/editor/system_variables.h"
#include "platform/host/host_context.h"
#include "platform/windows/files.h"
#include "platform/windows/paths.h"

namespace {

using BlockPointer = AcDbObjectPointer<AcDbBlockTableRecord>;

// A count and not a flag, because locks overlap: readContent holds one while reactors run, and a
// reactor may take another.
int fileLockCount = 0;

/// Why references of a drawing show nothing, though the user has not unloaded them.
struct AbsentXrefs : DatabaseAttachment {
    explicit AbsentXrefs(AcDbDatabase&) {}
    std::unordered_set<AcDbObjectId> failed;  ///< And reported. Only a reload tries them again.
    /// With their files, which others show at the same places.
    std::unordered_map<AcDbObjectId, std::string> passedOver;
};

AbsentXrefs& absentBeside(AcDbObjectId block) {
    return block.database()->attachment<AbsentXrefs>();
}

/// Of an outermost drawing: whether what its references show may have to change.
struct XrefWatch : DatabaseAttachment {
    explicit XrefWatch(AcDbDatabase&) {}
    void objectChanged(AcDbObjectId id) final;

    // Starts true, so that the first resolveChangedXrefs of a drawing does the walk.
    bool hasSeenChange = true;
    std::string resolvedAs;  ///< The drawing's file then. Nested references may lead to it.
};

/// Erased or not, and not opened. Null for any other id.
AcDbBlockTableRecord* recordOf(AcDbObjectId block) {
    return AcDbBlockTableRecord::cast(ObjectTable::peek(block));
}

bool isXref(AcDbObjectId block) {
    const BlockPointer record(block);
    return record && record->isFromExternalReference();
}

// A changed block record counts if it is an external reference, and a changed block reference if
// the block it shows is one. After the first hit nothing more is looked at until resolveXrefs
// clears the flag.
void XrefWatch::objectChanged(AcDbObjectId id) {
    if (hasSeenChange) {
        return;
    }
    const auto* reference = AcDbBlockReference::cast(ObjectTable::peek(id));
    const AcDbBlockTableRecord* block = recordOf(id);
    if (reference) {
        const HostAccess access(*reference);
        block = recordOf(reference->blockTableRecord());
    }
    if (block) {
        const HostAccess access(*block);
        // The flag is still false here, so this cannot wipe out a change seen earlier.
        hasSeenChange = block->isFromExternalReference();
    } else if (reference) {
        hasSeenChange = true;  // Its block is not known yet.
    }
}

bool isUnloaded(AcDbObjectId block) {
    const BlockPointer record(block);
    return record && record->isUnloaded();
}

/// The records of the block table, erased ones too.
std::vector<AcDbObjectId> blocksOf(const AcDbDatabase& drawing) {
    std::vector<AcDbObjectId> blocks;
    if (const AcDbObjectPointer<AcDbBlockTable> table{drawing.blockTableId()}) {
        // Passing false keeps erased records in, and resolveXrefs relies on that to drop their
        // content.
        for (const AcDbObjectId block : table->newIterator(false)) {
            blocks.push_back(block);
        }
    }
    return blocks;
}

/// Where the path of a reference leads. A file that is not there is looked for beside the drawing,
/// whose neighbours may have been put into one folder to be handed on.
std::string fileOf(AcDbObjectId block) {
    // The block has to be a reference that opens, since its record is used unchecked. Say
    // C:\job\plan.dwg names D:\old\grid.dwg: if that is missing and C:\job\grid.dwg exists, the
    // latter is taken. If both are missing, the named path comes back.
    const std::string& drawing = block.database()->getFilename();
    const std::string folder = win::folderOf(drawing);
    const std::string named = win::fullPathFrom(folder, BlockPointer(block)->xrefPath().locate());
    const std::string beside = folder + win::fileNameOf(named);
    // A missing file with the drawing's own name would otherwise lead to the drawing itself. An
    // unsaved drawing has no folder to look in.
    const bool isOnlyBeside = !folder.empty() && !win::equalsIgnoringCase(beside, drawing) &&
                              !win::fileExists(named) && win::fileExists(beside);
    return isOnlyBeside ? beside : named;
}

Acad::ErrorStatus loadFile(const AcDbDatabase& drawing, const std::string& path,
                           DrawingFile& file) {
    // Goes up through the drawings in which this one is nested; the null id of the outermost ends
    // the loop. If a.dwg shows b.dwg and b.dwg names a.dwg, loading for the record in b.dwg checks
    // b, then a, and is refused. Without this, resolveXrefs could go on loading the two in turn
    // for ever.
    for (const AcDbDatabase* above = &drawing; above; above = above->xrefBlockId().database()) {
        if (!above->getFilename().empty() && win::isSamePath(above->getFilename(), path)) {
            hostReport("Cannot load " + path + ": it would refer to itself.");
            return Acad::eInvalidInput;
        }
    }
    return file.load(path);
}

int currentLoadControl() {
    resbuf value{};
    return acedGetVar("XLOADCTL", value) == RTNORM ? value.resval.rint : 0;
}

/// What the record shows follows its file, and is no change of the drawing.
void setContent(AcDbObjectId block, std::unique_ptr<AcDbDatabase> content) {
    AcDbBlockTableRecord& record = *recordOf(block);
    if (content) {
        const HostAccess access(record);
        // The origin stays when content is dropped, because placeOfXref uses it before the file is
        // loaded again.
        record.setOrigin(content->header().insertionBase);
    }
    record.setXrefDatabase(std::move(content), currentLoadControl());
    // What the references further out show has changed, too.
    for (AcDbObjectId above = block.database()->xrefBlockId(); above.isValid();
         above = above.database()->xrefBlockId()) {
        above.database()->objects().announceChanged(*recordOf(above));
    }
}

Acad::ErrorStatus readContent(AcDbObjectId block, const DrawingFile& file) {
    setContent(block, nullptr);
    auto owned = std::make_unique<AcDbDatabase>(false, true);
    AcDbDatabase& content = *owned;
    content.setXrefBlockId(block);
    if (const Acad::ErrorStatus status = file.readInto(content); status != Acad::eOk) {
        return status;
    }
    // Only after readInto, which has to fill the database.
    content.setWriteGate([] { return Acad::eNotOpenForWrite; });
    setContent(block, std::move(owned));

    // Without the lock a reactor could reload or detach this reference and destroy the content
    // that the next reactor is about to get.
    const AcDbXrefFileLock whileReactorsHoldIt;
    acedEditor()->notify("dwgFileOpened", [&](AcEditorReactor& reactor) {
        reactor.dwgFileOpened(&content, content.getFilename());
    });
    return Acad::eOk;
}

/// A reload tells nothing: modules reload unasked.
void tellIfLeftBehind(AcDbObjectId block) {
    if (BlockPointer(block)->xrefPath().isLeftBehind()) {
        hostReport(block.database()->getFilename() + " still shows " +
                   xrefDatabaseOf(block)->getFilename() + ", as it did where it was saved.");
    }
}

/// Null when the file cannot be read, now or at an earlier attempt.
AcDbDatabase* loadedContent(AcDbObjectId block) {
    AbsentXrefs& absent = absentBeside(block);
    // Being asked for content means that the reference is no longer covered.
    absent.passedOver.erase(block);
    if (xrefDatabaseOf(block)) {
        // Content may be there without a walk having loaded it, as after acdbReloadXref. Then an
        // earlier failure is out of date.
        absent.failed.erase(block);
    } else if (!absent.failed.contains(block)) {
        DrawingFile file;
        if (loadFile(*block.database(), fileOf(block), file) != Acad::eOk ||
            readContent(block, file) != Acad::eOk) {
            absent.failed.insert(block);
        } else {
            tellIfLeftBehind(block);
        }
    }
    return xrefDatabaseOf(block);
}

void dropContent(AcDbObjectId block) {
    // With nothing loaded, setContent would announce a change to the drawings further out for no
    // reason.
    if (xrefDatabaseOf(block)) {
        setContent(block, nullptr);
    }
}

void passOver(AcDbObjectId block, const std::string& file) {
    AbsentXrefs& absent = absentBeside(block);
    absent.passedOver.emplace(block, file);
    // Forgetting the failure gives the file a fresh try once nothing covers the reference any
    // more.
    absent.failed.erase(block);
    dropContent(block);
}

/// Asks the disk only about what is neither loaded nor passed over.
std::string knownFileOf(AcDbObjectId block) {
    if (const AcDbDatabase* content = xrefDatabaseOf(block)) {
        return content->getFilename();
    }
    const auto& passedOver = absentBeside(block).passedOver;
    const auto known = passedOver.find(block);
    return known != passedOver.end() ? known->second : fileOf(block);
}

Acad::ErrorStatus checkChangeable(AcDbObjectId block) {
    if (!isXref(block)) {
        return Acad::eNotApplicable;
    }
    return fileLockCount > 0 ? Acad::eLockViolation : Acad::eOk;
}

Acad::ErrorStatus setUnloaded(AcDbObjectId block, bool unloaded) {
    // Nothing is opened for write when the flag is already right. So a nested reference that was
    // not unloaded can be reloaded, though its database is read-only.
    if (isUnloaded(block) == unloaded) {
        return Acad::eOk;
    }
    const BlockPointer record(block, AcDb::kForWrite);
    if (record) {
        record->setIsUnloaded(unloaded);
    }
    return record.openStatus();
}

AcDb::XrefStatus statusOf(AcDbObjectId block) {
    if (xrefDatabaseOf(block)) {
        return AcDb::kXrfResolved;
    }
    if (isUnloaded(block)) {
        return AcDb::kXrfUnloaded;
    }
    // With neither content nor flag, an existing file means that loading it failed or has not been
    // tried.
    return win::fileExists(fileOf(block)) ? AcDb::kXrfUnresolved : AcDb::kXrfFileNotFound;
}

void appendReferences(const AcDbDatabase& drawing, AcDbXrefGraph& graph) {
    for (const AcDbObjectId block : blocksOf(drawing)) {
        // A reference passed over is left out with all that it would bring, while one that failed
        // stays in with a null database.
        if (!isXref(block) || absentBeside(block).passedOver.contains(block)) {
            continue;
        }
        AcDbDatabase* content = xrefDatabaseOf(block);
        graph.push_back({acdbSymbolName(block), content, block, statusOf(block)});
        if (content) {
            appendReferences(*content, graph);
        }
    }
}

/// One name may stand in several branches of the graph.
Acad::ErrorStatus reloadAllNamed(const std::string& name) {
    Acad::ErrorStatus result = Acad::eKeyNotFound;
    // The graph is a copy from before the first reload. The drawing's own node has a null id, so
    // the test for stale nodes skips it as well.
    for (const AcDbXrefGraphNode& node : acedGetCurDwgXrefGraph()) {
        // A node is no longer valid once the one above it has been reloaded.
        if (node.btrId.isValid() && acdbFoldedName(node.name) == acdbFoldedName(name)) {
            const Acad::ErrorStatus status = acdbReloadXref(node.btrId);
            // Keeps the first failure: eOk, eInvalidInput, eOk in turn leave eInvalidInput.
            // Without a match it remains eKeyNotFound.
            result = result == Acad::eKeyNotFound || result == Acad::eOk ? status : result;
        }
    }
    return result;
}

}  // namespace

AcDbXrefGraph xrefGraphOf(AcDbDatabase& drawing) {
    AcDbXrefGraph graph{{.name = win::stemOf(drawing.getFilename()), .database = &drawing}};
    appendReferences(drawing, graph);
    return graph;
}

AcDbXrefGraph acedGetCurDwgXrefGraph() {
    return acdbWorkingDatabase() ? xrefGraphOf(*acdbWorkingDatabase()) : AcDbXrefGraph();
}

// Goes through recordOf, so that an erased record still hands out its content until resolveXrefs
// drops it.
AcDbDatabase* xrefDatabaseOf(AcDbObjectId block) {
    const AcDbBlockTableRecord* record = recordOf(block);
    return record ? record->xrefDatabase() : nullptr;
}

std::string xrefFileOf(AcDbObjectId block) {
    return isXref(block) ? knownFileOf(block) : std::string();
}

AcDbObjectId xrefShowing(const AcDbDatabase& drawing, std::string_view file) {
    for (const AcDbObjectId block : blocksOf(drawing)) {
        if (isXref(block) && win::isSamePath(knownFileOf(block), file)) {
            return block;
        }
    }
    return {};
}

AcDbXrefFileLock::AcDbXrefFileLock() {
    ++fileLockCount;
}

AcDbXrefFileLock::~AcDbXrefFileLock() {
    --fileLockCount;
}

Acad::ErrorStatus AcDbXrefFileLock::getXloadctlType(AcDbObjectId block, int& type) const {
    if (!xrefDatabaseOf(block)) {
        return Acad::eNotApplicable;
    }
    type = recordOf(block)->xrefLoadControl();
    return Acad::eOk;
}

Acad::ErrorStatus acdbAttachXref(AcDbDatabase& drawing, std::string_view path,
                                 std::string_view blockName, AcDbObjectId& block) {
    block.setNull();
    if (path.empty() || fileLockCount > 0) {
        return path.empty() ? Acad::eInvalidInput : Acad::eLockViolation;
    }
    const std::string fullPath = win::fullPathFrom(win::folderOf(drawing.getFilename()), path);
    DrawingFile file;
    Acad::ErrorStatus status = loadFile(drawing, fullPath, file);
    if (status == Acad::eOk) {
        const auto record = acdbNewObject<AcDbBlockTableRecord>();
        record->setPathName(fullPath);
        status = addBlock(drawing, blockName, *record, block);
    }
    if (status == Acad::eOk && (status = readContent(block, file)) != Acad::eOk) {
        // The record is already in the block table by now, so it has to be erased again.
        drawing.objects().setErased(*recordOf(block), true);
        block.setNull();
    }
    if (status == Acad::eOk) {
        resolveXrefs(drawing);
    }
    return status;
}

Acad::ErrorStatus acdbReloadXref(AcDbObjectId block) {
    DrawingFile file;
    Acad::ErrorStatus status = checkChangeable(block);
    if (status == Acad::eOk) {
        // Comes before the flag and the old content are touched, so that a missing file or a
        // circle changes nothing.
        status = loadFile(*block.database(), fileOf(block), file);
    }
    if (status == Acad::eOk) {
        status = setUnloaded(block, false);
    }
    if (status == Acad::eOk && (status = readContent(block, file)) == Acad::eOk) {
        resolveXrefs(*block.database());
    }
    return status;
}

Acad::ErrorStatus acdbUnloadXref(AcDbObjectId block) {
    Acad::ErrorStatus status = checkChangeable(block);
    // Only the flag is set here. The walk drops the content, and may then load the same file
    // through a nested reference that this one had covered.
    if (status == Acad::eOk && (status = setUnloaded(block, true)) == Acad::eOk) {
        resolveXrefs(*block.database());
    }
    return status;
}

Acad::ErrorStatus acdbDetachXref(AcDbObjectId block) {
    Acad::ErrorStatus status = checkChangeable(block);
    // Asked before the first erase, so that a read-only drawing is refused before anything is
    // gone.
    if (status != Acad::eOk || (status = block.database()->checkWritable()) != Acad::eOk) {
        return status;
    }
    AcDbObjectIdArray leaving;
    BlockPointer(block)->getBlockReferenceIds(leaving);
    leaving.append(block);
    for (const AcDbObjectId id : leaving) {
        // A locked layer keeps no reference alive whose block goes.
        const AcDbObjectPointer<AcDbObject> object(id, AcDb::kForWrite, false, true);
        if ((status = object ? object->erase() : object.openStatus()) != Acad::eOk) {
            return status;
        }
    }
    // The erased record no longer passes isXref, so the walk drops its content.
    resolveXrefs(*block.database());
    return Acad::eOk;
}

Acad::ErrorStatus acedXrefReload(std::span<const std::string> names, bool quiet) {
    Acad::ErrorStatus firstFailure = Acad::eOk;
    for (const std::string& name : names) {
        const Acad::ErrorStatus status = reloadAllNamed(name);
        if (status == Acad::eOk && !quiet) {
            printLine("Reloaded " + name + ".");
        }
        firstFailure = firstFailure == Acad::eOk ? status : firstFailure;
    }
    return firstFailure;
}

AcDbDatabase& outermostDrawingOf(AcDbDatabase& drawing) {
    const AcDbObjectId block = drawing.xrefBlockId();
    return block.isValid() ? outermostDrawingOf(*block.database()) : drawing;
}

void resolveXrefs(AcDbDatabase& drawing) {
    // Leaves hasSeenChange as it was, so that resolveChangedXrefs can catch up after the lock has
    // gone.
    if (fileLockCount > 0) {
        return;
    }
    // Starts from the outermost drawing even for a nested change, since what is loaded in one
    // branch decides what is passed over in another.
    AcDbDatabase& outermost = outermostDrawingOf(drawing);
    ShownFiles files(outermost);
    // They grow while they are walked, so that what is nested less deeply comes first.
    for (std::size_t next = 0; next < files.size(); ++next) {
        const ShownFile& above = files[next];
        const bool isNested = above.content != &outermost;
        for (const AcDbObjectId block : blocksOf(*above.content)) {
            if (!isXref(block) || isUnloaded(block)) {
                dropContent(block);
                continue;
            }
            ShownFile file{knownFileOf(block), placeOfXref(block, above), isNested};
            // Suppose the outermost drawing shows A and B, and A shows B at the same place. Both
            // of its own references are added before A is walked, so the B inside A is covered and
            // passed over. The drawing's own references are not even asked.
            if (isNested && files.cover(file)) {
                passOver(block, file.path);
            } else if ((file.content = loadedContent(block))) {
                // A file that cannot be loaded is not added, so it covers nothing and is not
                // walked.
                files.add(std::move(file));
            }
        }
    }
    auto& watch = outermost.attachment<XrefWatch>();
    watch.resolvedAs = outermost.getFilename();
    // Comes last, because loading and dropping announce changes themselves, which could set the
    // flag again.
    watch.hasSeenChange = false;
}

// Expects an outermost drawing, as resolveXrefs clears the flag only there. A new file name counts
// as a change, since relative paths and the test for circles depend on it.
void resolveChangedXrefs(AcDbDatabase& drawing) {
    const auto& watch = drawing.attachment<XrefWatch>();
    if (watch.hasSeenChange || watch.resolvedAs != drawing.getFilename()) {
        resolveXrefs(drawing);
    }
}
