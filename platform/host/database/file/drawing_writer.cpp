/*
 * Saves a database as a drawing file by filling a container in memory and putting its pieces in
 * place of the target at the very end. The target is checked first; then missing pictures are
 * drawn, the objects are filed in reading order, and the header values follow. A fault travels up
 * as an optional FileFault, empty for success, and the outer functions turn it into a report and a
 * status. A fault that is found before the replacement ends the save with no piece of the
 * container written.
 */
#include <unordered_map>

#include "platform/host/barrier.h"
#include "platform/host/database/file/drawing_file.h"
#include "platform/host/database/file/file_filer.h"
#include "platform/host/database/file/proxy_content.h"
#include "platform/host/database/file/reading_order.h"
#include "platform/host/database/file/stored_graphics.h"
#include "platform/host/database/internal/object_table.h"
#include "platform/host/database/proxy.h"
#include "platform/host/database/undo_history.h"
#include "platform/host/editor/documents.h"
#include "platform/host/editor/dynamic_linker.h"
#include "platform/host/editor/editor_reactor.h"
#include "platform/host/editor/internal/document_state.h"
#include "platform/host/host_context.h"
#include "platform/windows/files.h"
#include "platform/windows/modules.h"
#include "platform/windows/paths.h"
#include "platform/windows/replace_file.h"

namespace {

/// For a scope, the modules that know of an earlier release write the layout that it reads.
class PreviousReleaseScope {
public:
    // Constructor and destructor work as a pair. The second call sets the modules back on each way
    // out of the scope, a fault included; without it they would go on writing the earlier layout
    // in later saves.
    PreviousReleaseScope() { tellModules(kPreviousRelease); }
    ~PreviousReleaseScope() { tellModules(kCurrentRelease); }
    PreviousReleaseScope(const PreviousReleaseScope&) = delete;
    PreviousReleaseScope& operator=(const PreviousReleaseScope&) = delete;

private:
    static constexpr std::int32_t kPreviousRelease = 200711;
    static constexpr std::int32_t kCurrentRelease = 0;

    static void tellModules(std::int32_t storeVersion) {
        constexpr const char* kExport = "StoreVersion_SetVersion";
        for (const std::string& module : acrxDynamicLinker()->loadedModules()) {
            // A module without this export is passed over and writes the same layout in both
            // cases.
            if (auto* set =
                    win::findExport<void(std::int32_t)>(win::moduleByName(module), kExport)) {
                behindBarrier(Callee::named(module), kExport, [&] { set(storeVersion); });
            }
        }
    }
};

/// Files the objects of a database into a container.
class ObjectWriter {
public:
    // Only looks for the pictures, since writeFile has brought them up to date beforehand. With
    // saveproxygraphics off the pointer is null and real objects are stored without a picture,
    // while proxies still take along the one in their content.
    ObjectWriter(AcDbDatabase& database, const std::string& path, ContainerWriter& container)
        : database_(database),
          container_(container),
          filer_(database, path),
          graphics_(database.saveproxygraphics() ? database.findAttachment<StoredGraphics>()
                                                 : nullptr) {}

    std::optional<FileFault> write(const AcDbObject& object) {
        const AcDbObjectId owner = object.ownerId();
        const StoredRecord frame{
            .handle = object.handle().value(),
            .owner = owner.database() == &database_ ? owner.handle().value() : 0,
            .extendedData = bytesOf(ObjectTable::xDataBytes(object))};
        // A proxy has to go out under the class it stands for, not under its own. Its bytes are at
        // hand already, so no object code runs and this way cannot fail.
        if (const AcDbProxy* proxy = AcDbProxy::of(&object)) {
            writeProxy(proxy->content(), frame);
            return std::nullopt;
        }
        return writeReal(object, frame);
    }

private:
    void writeProxy(const ProxyContent& content, StoredRecord record) {
        // The record merely views these bytes, so the vector must live until addRecord has run.
        const std::vector<std::uint8_t> fields = content.currentFields();
        record.classIndex = container_.addClass(content.storedClass);
        record.references = content.references;
        record.fields = fields;
        record.graphics = content.graphics;
        container_.addRecord(record);
    }

    std::optional<FileFault> writeReal(const AcDbObject& object, StoredRecord record) {
        // One filer serves all objects. Without this the bytes of the last object would stand
        // before those of the next, and the listed offsets would count from the wrong start.
        filer_.clear();
        // One object that fails ends the whole save, because writeObjects hands on the first fault
        // it gets.
        if (const Acad::ErrorStatus status = fileFieldsOut(object, filer_); status != Acad::eOk) {
            return FileFault{status, nameOf(object) + " cannot be written (" +
                                         acadErrorStatusText(status) + ")"};
        }
        if (filer_.metForeignId()) {
            hostReport(nameOf(object) + " refers to another drawing; that is saved as null.");
        }
        record.classIndex = indexOf(*object.isA());
        record.references = filer_.references();
        record.fields = filer_.bytes();
        record.graphics = graphics_ ? graphics_->of(object.objectId()) : ByteView();
        container_.addRecord(record);
        return std::nullopt;
    }

    // The map holds one index for each class, so the container is asked once. If the first
    // circle's class is given index 3, try_emplace finds that entry for the second circle and 3 is
    // returned without another addClass.
    std::uint32_t indexOf(const AcRxClass& objectClass) {
        const auto [entry, isNew] = classIndices_.try_emplace(&objectClass);
        if (isNew) {
            entry->second = container_.addClass({std::string(objectClass.name()),
                                                 std::string(objectClass.dxfName()),
                                                 std::string(objectClass.appName()),
                                                 objectClass.isDerivedFrom(AcDbEntity::desc())});
        }
        return entry->second;
    }

    static std::string nameOf(const AcDbObject& object) {
        return std::string(object.isA()->name()) + " " + object.handle().ascii();
    }

    AcDbDatabase& database_;
    ContainerWriter& container_;
    FileOutFiler filer_;
    const StoredGraphics* graphics_;
    std::unordered_map<const AcRxClass*, std::uint32_t> classIndices_;
};

std::optional<FileFault> writeObjects(AcDbDatabase& database, const std::string& path,
                                      ReleaseLayout layout, ContainerWriter& container) {
    // Declared outside the condition so that it lasts for the whole loop. Within the braces the
    // modules would be set back before the first object is filed.
    std::optional<PreviousReleaseScope> previousRelease;
    if (layout == ReleaseLayout::Previous) {
        previousRelease.emplace();
    }
    ObjectWriter writer(database, path, container);
    // The list holds only ids for which peek found an object, hence the dereference without a
    // test.
    for (const AcDbObjectId id : readingOrderOf(database, ErasedObjects::kLeaveOut)) {
        if (auto fault = writer.write(*ObjectTable::peek(id))) {
            return fault;
        }
    }
    return std::nullopt;
}

/// Another process may have saved the document's file. One that has gone is written anew.
std::optional<FileFault> checkNotOvertaken(const AcDbDatabase& database, const std::string& path) {
    // A database without a document passes, as there is no remembered state to compare the file
    // with.
    const AcApDocument* document = acDocManager()->document(&database);
    if (document && document->isOvertakenBy(path)) {
        return FileFault{Acad::eFileAccessErr,
                         "somebody else has changed it meanwhile. Save under another name"};
    }
    return std::nullopt;
}

/// At once, or it would pass for what somebody else has saved, or that for this.
void noteWritten(const AcApDocument& document, const std::string& path) {
    const std::optional<win::FileStamp> stamp = win::stampOfFile(path);
    // If a document of a.dwg is saved as b.dwg, no document or another one answers for b.dwg, so
    // the stamp joins the copies and the one for a.dwg stays. For its own file the stamp is
    // replaced, even by an empty one when it could not be read.
    if (acDocManager()->documentOfFile(path) == &document) {
        document.state().fileStamp = stamp;
    } else if (stamp) {
        document.state().copies.push_back(*stamp);
    }
}

std::optional<FileFault> writeFile(AcDbDatabase& database, const std::string& path,
                                   ReleaseLayout layout) {
    // This has to come before the objects are listed: drawing may append objects, and those must
    // get into the file as well.
    if (database.saveproxygraphics()) {
        database.attachment<StoredGraphics>().bringUpToDate();
    }
    ContainerWriter container;
    if (auto fault = writeObjects(database, path, layout, container)) {
        return fault;
    }
    // The header has its own filer, because its bytes go to the container apart from the records.
    FileOutFiler header(database);
    if (const Acad::ErrorStatus status = database.objects().dwgOutHeader(header);
        status != Acad::eOk) {
        return FileFault{status, "its header values cannot be written"};
    }
    std::vector<std::string_view> pieces;
    for (const ByteView piece :
         container.finish(database.objects().nextHandle().value(), header.bytes())) {
        // These are views and not copies, so the container and the header filer must stay alive
        // until replaceFile has returned.
        pieces.push_back(textOf(piece));
    }
    // As late as can be: preparing and writing a large drawing takes a while.
    std::optional<FileFault> overtaken;
    // The assignment keeps the reason outside the callback, since replaceFile itself can hand back
    // no more than an error code.
    const auto mayReplace = [&] { return !(overtaken = checkNotOvertaken(database, path)); };
    if (const std::error_code error = win::replaceFile(path, pieces, mayReplace)) {
        // A refusal by the callback also arrives as an error. The fault it has left behind tells
        // the two apart and gives the better reason.
        return overtaken ? overtaken : FileFault{Acad::eFileWriteError, error.message()};
    }
    if (const AcApDocument* document = acDocManager()->document(&database)) {
        noteWritten(*document, path);
    }
    return std::nullopt;
}

// Tells whether a save may start at all. A file that is open as this very database passes; one
// open as another does not, since that document would then no longer match its file.
std::optional<FileFault> checkTarget(const AcDbDatabase& database, const std::string& path) {
    if (database.blockTableId().isNull()) {
        return FileFault{Acad::eNoDatabase, "the database holds no drawing"};
    }
    const AcApDocument* holder = acDocManager()->documentOfFile(path);
    if (holder && holder->database() != &database) {
        return FileFault{Acad::eFileAccessErr, "it is open as another drawing"};
    }
    // The claim is a temporary that ends with this condition. It tests whether the file can be had
    // for writing and holds nothing while the save runs.
    if (!holder && !win::FileClaim::take(path, win::FileAccess::Write, win::ShareMode::DenyNone)) {
        return FileFault{Acad::eFileAccessErr, "it is in use"};
    }
    return std::nullopt;
}

Acad::ErrorStatus refuse(const std::string& path, const FileFault& fault) {
    hostReport("Cannot save " + path + ": " + fault.reason + ".");
    return fault.status;
}

}  // namespace

// The checks stand before beginSave, so a refused target is not announced to the reactors. They
// hear saveComplete only after the file has been replaced.
Acad::ErrorStatus saveDrawing(AcDbDatabase& database, std::string_view path, ReleaseLayout layout) {
    if (path.empty()) {
        return Acad::eInvalidInput;
    }
    // From here on the checks, the reactors and the writer share one full path, so they cannot
    // disagree about a relative one.
    const std::string file = win::fullPath(path);
    if (const auto fault = checkTarget(database, file)) {
        return refuse(file, *fault);
    }
    // Lives until the function returns, and so spans the handlers of both events as well as the
    // writing.
    const UndoHistory::Aside aside(database.undoHistory());
    // A handler that throws has been reported. The planner's work is saved all the same.
    acedEditor()->notify("beginSave",
                         [&](AcEditorReactor& reactor) { reactor.beginSave(&database, file); });
    if (const auto fault = writeFile(database, file, layout)) {
        return refuse(file, *fault);
    }
    acedEditor()->notify("saveComplete",
                         [&](AcEditorReactor& reactor) { reactor.saveComplete(&database, file); });
    return Acad::eOk;
}

// Asks early what writeFile asks again just before it replaces the file. A good answer here is
// therefore no promise for a later save.
Acad::ErrorStatus checkReplaceable(const AcDbDatabase& database, const std::string& path) {
    const std::optional<FileFault> fault = checkNotOvertaken(database, path);
    return fault ? refuse(path, *fault) : Acad::eOk;
}

// Writes without editor events and without setting the undo history aside, always in the current
// layout.
Acad::ErrorStatus writeDrawingFile(AcDbDatabase& database, std::string_view path) {
    const std::string file = win::fullPath(path);
    std::optional<FileFault> fault = checkTarget(database, file);
    // The assignment runs only if the target has passed, so the fault is that of whichever step
    // failed first.
    if (fault || (fault = writeFile(database, file, ReleaseLayout::Current))) {
        return refuse(file, *fault);
    }
    return Acad::eOk;
}

Acad::ErrorStatus AcDbDatabase::saveAs(std::string_view path) {
    const Acad::ErrorStatus status = saveDrawing(*this, path);
    if (status != Acad::eOk) {
        return status;
    }
    // A document keeps its name and a reference its file: of them this makes a copy.
    if (!acDocManager()->document(this) && xrefBlockId().isNull()) {
        setFilename(win::fullPath(path));
    }
    // Has to follow the naming above, so that a database that has just taken this path counts as
    // saved. A document of a.dwg that is saved as b.dwg keeps its modified mark, since its own
    // file still lacks the changes.
    if (win::isSamePath(getFilename(), path)) {
        setModified(false);
    }
    return Acad::eOk;
}
