/*
 * Reads a drawing in two steps that share content_: load brings the whole file into memory and has
 * the container checked, and readInto turns its records into objects of an empty database. There
 * every handle gets its id first, then come the header values, the objects in file order and a
 * check of the finished structure. A fault travels up as a FileFault until refuse reports it and
 * gives its status. AcDbDatabase::readDwgFile runs both steps and puts the questions of sharing
 * and locking in front of them.
 */
#include <fcntl.h>
#include <sys/stat.h>

#include <cerrno>
#include <new>
#include <unordered_map>

#include "platform/host/database/block_record.h"
#include "platform/host/database/dictionary.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/file/drawing_file.h"
#include "platform/host/database/file/file_filer.h"
#include "platform/host/database/file/stored_objects.h"
#include "platform/host/database/internal/object_table.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/database/tables/optional_tables.h"
#include "platform/host/editor/documents.h"
#include "platform/host/host_context.h"
#include "platform/windows/file_lock.h"
#include "platform/windows/files.h"
#include "platform/windows/internal/descriptor.h"
#include "platform/windows/paths.h"
#include "platform/windows/replace_file.h"

// The container holds views into bytes, so nothing may be added to bytes once the container is
// open.
struct DrawingFile::Content {
    std::string path;
    ByteWriter bytes;
    ContainerReader container;
};

namespace {

Acad::ErrorStatus refuse(const std::string& path, const FileFault& fault) {
    hostReport("Cannot open " + path + ": " + fault.reason + ".");
    return fault.status;
}

// Reads errno, so call it directly after the failed call, before anything else can change it.
FileFault systemFault() {
    return {Acad::eFileNotFound, std::generic_category().message(errno)};
}

std::optional<FileFault> readBytesOf(const std::string& path, ByteWriter& bytes) {
    // Without O_NONBLOCK, opening a pipe that has no writer would wait for one; so it returns and
    // is refused below as not a file. A path without a native form becomes an empty one, which
    // cannot be opened.
    const win::internal::Descriptor file(
        open(win::nativePath(path).value_or("").c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC));
    struct stat status;
    if (!file.isOpen() || fstat(file.get(), &status) != 0) {
        return systemFault();
    }
    if (!S_ISREG(status.st_mode)) {
        return FileFault{Acad::eNotADrawing, "it is not a file"};
    }
    std::span<std::uint8_t> rest;
    try {
        // The whole size is asked for at once, so a file too large for memory is refused before
        // any of it is read. An empty file skips the loop and is left for the container to refuse.
        rest = {bytes.extend(status.st_size), static_cast<std::size_t>(status.st_size)};
    } catch (const std::bad_alloc&) {
        return FileFault{Acad::eNotADrawing, "it is larger than the memory"};
    }
    while (!rest.empty()) {
        const ssize_t count = read(file.get(), rest.data(), rest.size());
        // The file has shrunk since fstat. Without this test the loop would never end, as the rest
        // would stay the same.
        if (count == 0) {
            return FileFault{Acad::eDamagedData, "it was cut short while it was read"};
        }
        if (count < 0 && errno != EINTR) {
            return systemFault();
        }
        // A read may bring less than was asked: 60 of 100 bytes leave 40 for the next round. An
        // interrupted one gives -1, which counts as 0, and the same piece is asked for again.
        rest = rest.subspan(std::max<ssize_t>(count, 0));
    }
    return std::nullopt;
}

// An object of another class counts as little as none at all.
template <class Class>
bool names(AcDbObjectId id) {
    return Class::cast(ObjectTable::peek(id)) != nullptr;
}

bool hasSoundOptionalTables(const AcDbDatabase& database) {
    return std::ranges::all_of(optionalTableKinds(), [&](const OptionalTableKind& kind) {
        const AcDbObjectId id = optionalTableId(database, kind.table);
        const AcDbObject* table = ObjectTable::peek(id);
        // A drawing may do without such a table, but an id that is set must lead to an object of
        // the right class.
        return id.isNull() || (table && table->isKindOf(kind.tableClass()));
    });
}

bool hasSoundRoots(const AcDbDatabase& database) {
    return hasSoundOptionalTables(database) && names<AcDbBlockTable>(database.blockTableId()) &&
           names<AcDbLayerTable>(database.layerTableId()) &&
           names<AcDbLinetypeTable>(database.linetypeTableId()) &&
           names<AcDbTextStyleTable>(database.textStyleTableId()) &&
           names<AcDbViewportTable>(database.viewportTableId()) &&
           names<AcDbRegAppTable>(database.regAppTableId()) &&
           names<AcDbDictionary>(database.namedObjectsDictionaryId()) &&
           names<AcDbBlockTableRecord>(database.modelSpaceId()) &&
           names<AcDbBlockTableRecord>(database.paperSpaceId()) &&
           names<AcDbLayerTableRecord>(database.layerZero()) &&
           names<AcDbLinetypeTableRecord>(database.byLayerLinetype()) &&
           names<AcDbLinetypeTableRecord>(database.byBlockLinetype()) &&
           names<AcDbLinetypeTableRecord>(database.continuousLinetype());
}

/// The class of what a container may hold.
const AcRxClass* memberClassOf(const AcDbObject& container) {
    const std::pair<const AcRxClass*, const AcRxClass*> kinds[] = {
        {AcDbBlockTableRecord::desc(), AcDbEntity::desc()},
        {AcDbBlockTable::desc(), AcDbBlockTableRecord::desc()},
        {AcDbLayerTable::desc(), AcDbLayerTableRecord::desc()},
        {AcDbLinetypeTable::desc(), AcDbLinetypeTableRecord::desc()},
        {AcDbTextStyleTable::desc(), AcDbTextStyleTableRecord::desc()},
        {AcDbViewportTable::desc(), AcDbViewportTableRecord::desc()},
        {AcDbRegAppTable::desc(), AcDbRegAppTableRecord::desc()}};
    for (const auto& [containerClass, memberClass] : kinds) {
        if (container.isKindOf(containerClass)) {
            return memberClass;
        }
    }
    for (const OptionalTableKind& kind : optionalTableKinds()) {
        if (container.isKindOf(kind.tableClass())) {
            return kind.recordClass();
        }
    }
    // Stands for no restriction. Dictionaries end up here too, which is why listsAllItOwns has to
    // ask for them separately.
    return AcDbObject::desc();
}

bool ownsItsMembers(const AcDbObject& container) {
    const HostAccess access(container);
    const AcRxClass* memberClass = memberClassOf(container);
    // Each listed id must lead to an object that names this container as its owner. An object
    // listed by two containers therefore fails in one of them. An empty container passes.
    return std::ranges::all_of(container.memberIds(), [&](AcDbObjectId id) {
        const AcDbObject* member = ObjectTable::peek(id);
        return member && member->ownerId() == container.objectId() && member->isKindOf(memberClass);
    });
}

/// The rest of the host relies on this, and sound checksums do not prove it.
std::optional<FileFault> checkStructure(const AcDbDatabase& database,
                                        const std::vector<AcDbObjectId>& containers) {
    // Comes first, so that a lost root is reported as such and not as a fault of some container.
    if (!hasSoundRoots(database)) {
        return FileFault{Acad::eDamagedData, "one of its tables is missing"};
    }
    for (const AcDbObjectId id : containers) {
        if (!ownsItsMembers(*ObjectTable::peek(id))) {
            return FileFault{Acad::eDamagedData,
                             "object " + id.handle().ascii() + " lists what it does not own"};
        }
    }
    return std::nullopt;
}

/// Other objects may own some that they don't list.
bool listsAllItOwns(const AcDbObject& container) {
    return memberClassOf(container) != AcDbObject::desc() || AcDbDictionary::cast(&container);
}

/// What these own without listing it is saved again, but no command reaches it.
void reportUnlistedMembers(const std::vector<AcDbObjectId>& all,
                           const std::vector<AcDbObjectId>& containers) {
    // Counted in one pass over all objects, so that no container has to search them for its own.
    std::unordered_map<AcDbObjectId, std::size_t> owned;
    for (const AcDbObjectId id : all) {
        ++owned[ObjectTable::peek(id)->ownerId()];
    }
    for (const AcDbObjectId id : containers) {
        const AcDbObject& container = *ObjectTable::peek(id);
        if (!listsAllItOwns(container)) {
            continue;
        }
        const HostAccess access(container);
        // checkStructure has proved that what is listed is also owned, so a smaller number means
        // that some are unlisted. Three listed of five owned gives a message, but the drawing is
        // still read.
        if (const std::size_t listed = container.memberIds().size(); listed < owned[id]) {
            hostReport("Object " + id.handle().ascii() + " lists only " + std::to_string(listed) +
                       " of the " + std::to_string(owned[id]) +
                       " objects that it owns. The others are out of reach.");
        }
    }
}

std::optional<FileFault> readContent(const ContainerReader& file, AcDbDatabase& database) {
    ObjectTable& objects = database.objects();
    std::vector<AcDbObjectId> ids(file.recordCount());
    // All ids are reserved before the header or an object is read, because either may refer to
    // objects that come later. They are filed by position, as the loop over the records needs
    // them.
    for (const std::uint32_t position : file.positionsByHandle()) {
        ids[position] = objects.reserveId(AcDbHandle(file.handleAt(position)));
    }
    objects.setNextHandle(AcDbHandle(file.nextHandle()));

    FileInFiler header(database, file.headerValues());
    if (objects.dwgInHeader(header) != Acad::eOk) {
        return FileFault{Acad::eDamagedData, "its header values cannot be read"};
    }

    std::vector<const AcRxClass*> classes;
    for (const StoredClass& storedClass : file.classes()) {
        // Looked up once for each class, not for each object. The list runs parallel to
        // file.classes(), so one classIndex serves both.
        classes.push_back(acrxFindClass(storedClass.name));
    }
    std::vector<AcDbObjectId> containers;
    // The order of the file puts an owner before what it owns, as the container has checked, so
    // the owner has been read when its members come.
    for (std::size_t position = 0; position < ids.size(); ++position) {
        const StoredRecord record = file.recordAt(position);
        const StoredClass& storedClass = file.classes()[record.classIndex];
        const AcDbObjectId owner = objects.idOfHandle(AcDbHandle(record.owner));
        if (auto fault = readStoredObject(ids[position], owner, classes[record.classIndex],
                                          storedClass, record)) {
            return fault;
        }
        // Entities are not checked as containers.
        if (!storedClass.isEntity) {
            containers.push_back(ids[position]);
        }
    }
    // Has to wait for the last object, since members stand behind the container that lists them.
    std::optional<FileFault> fault = checkStructure(database, containers);
    if (!fault) {
        reportUnlistedMembers(ids, containers);
    }
    return fault;
}

/// A document holds a claim on its own file. Its references were read whole.
bool canDeny(const std::string& path, int shareMode) {
    if (shareMode != AcDb::kDenyWrite && shareMode != AcDb::kDenyReadWrite) {
        return true;
    }
    const bool exclusive = shareMode == AcDb::kDenyReadWrite;
    // The claim is a temporary that is gone when the function returns. It tells whether the file
    // could be claimed now, and keeps nobody out afterwards.
    return win::FileClaim::take(path, win::FileAccess::Read,
                                exclusive ? win::ShareMode::Exclusive : win::ShareMode::DenyWrite)
        .has_value();
}

/// An exclusive reader gets the `lock` that keeps them out.
bool canDenyOtherProcesses(const std::string& path, int shareMode,
                           std::optional<win::FileLock>& lock) {
    if (shareMode == AcDb::kDenyReadWrite) {
        lock = win::FileLock::take(path, win::FileLock::Kind::Exclusive);
        return lock.has_value();
    }
    // Denying only writers takes no lock: it fails if somebody holds one. The remaining modes pass
    // without asking.
    return shareMode != AcDb::kDenyWrite || !win::FileLock::isHeld(path);
}

// Keeps the lock with the database after readDwgFile has returned, until another read resets it.
struct ExclusiveRead : DatabaseAttachment {
    explicit ExclusiveRead(AcDbDatabase&) {}

    std::optional<win::FileLock> lock;
};

}  // namespace

// Defined here because unique_ptr can delete Content only where its definition is known.
DrawingFile::DrawingFile() = default;
DrawingFile::~DrawingFile() = default;

Acad::ErrorStatus DrawingFile::load(std::string_view path) {
    // Dropped at once, so that after a failed load readInto finds nothing, rather than the drawing
    // loaded before.
    content_.reset();
    if (path.empty()) {
        return Acad::eInvalidInput;
    }
    auto content = std::make_unique<Content>();
    content->path = win::fullPath(path);
    std::optional<FileFault> fault = readBytesOf(content->path, content->bytes);
    // The container is opened only if the bytes were read. Either way fault holds the reason.
    if (fault || (fault = content->container.open(content->bytes.bytes()))) {
        return refuse(content->path, *fault);
    }
    // Only now: beside a damaged drawing, an unfinished save may be the best there is.
    win::removeLeftOverOf(content->path);
    // Only the pointer moves, so the container's views stay valid.
    content_ = std::move(content);
    return Acad::eOk;
}

Acad::ErrorStatus DrawingFile::readInto(AcDbDatabase& database) const {
    // Needs a successful load and a database without objects. Handles from the file could
    // otherwise meet some that are already in use.
    if (!content_ || !database.objects().ids().empty()) {
        return Acad::eNotApplicable;
    }
    database.setFilename(content_->path);
    database.setOriginalFileName(content_->path);
    // Takes back what a failed read has done, names included, so that no half-read drawing
    // remains.
    const auto leaveEmpty = [&database] {
        database.objects().clear();
        database.setFilename({});
        database.setOriginalFileName({});
    };
    try {
        if (const auto fault = readContent(content_->container, database)) {
            leaveEmpty();
            return refuse(content_->path, *fault);
        }
    } catch (const std::bad_alloc&) {
        // The file's bytes fitted into memory, but the objects made from them need more beside
        // them.
        leaveEmpty();
        return refuse(content_->path, {Acad::eNotADrawing, "it is larger than the memory"});
    }
    // Set last, so that filling the database does not count as a change to the drawing.
    database.setModified(false);
    return Acad::eOk;
}

// Texts are filed as their classes wrote them, and drawings are not encrypted, so neither a code
// page nor a password plays a part.
Acad::ErrorStatus AcDbDatabase::readDwgFile(std::string_view path, int shareMode, bool,
                                            std::string_view) {
    // A database that belongs to a document or serves as a reference is not replaced underneath
    // its user.
    if (acDocManager()->document(this) || !xrefBlockId().isNull()) {
        return Acad::eNotApplicable;
    }
    // No message: callers go on to look for the document, which is the usual way to it.
    if (!path.empty() && !canDeny(win::fullPath(path), shareMode)) {
        return Acad::eFileAccessErr;
    }
    // Let go before a new lock is sought, or reading the same file again could meet the database's
    // own lock. It stays released even if this read fails.
    if (auto* earlier = findAttachment<ExclusiveRead>()) {
        earlier->lock.reset();
    }
    // Held here while the file is read. If anything below fails, it ends with this function.
    std::optional<win::FileLock> lock;
    if (!canDenyOtherProcesses(std::string(path), shareMode, lock)) {
        return Acad::eFileLockedByOther;
    }
    DrawingFile file;
    if (const Acad::ErrorStatus status = file.load(path); status != Acad::eOk) {
        return status;
    }
    // Cleared only after load has succeeded, so a file that cannot be loaded leaves the old
    // objects in place. readInto would refuse a database that still has some.
    objects().clear();
    const Acad::ErrorStatus status = file.readInto(*this);
    if (status == Acad::eOk && lock) {
        attachment<ExclusiveRead>().lock = std::move(lock);
    }
    return status;
}
