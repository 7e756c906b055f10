/*
 * Lets tests work with objects in their stored form. One half lets a callback write an object's
 * fields into a file filer, wraps the bytes in a proxy of the named class and adds it to a
 * database. The other half loads a drawing file into plain objects that a test can inspect or
 * change, and writes them out as a file again.
 */
#include "tests/support/host/stored_drawing.h"

#include <algorithm>
#include <stdexcept>

#include "platform/host/database/clone/object_clone.h"
#include "platform/host/database/dictionary.h"
#include "platform/host/database/file/file_filer.h"
#include "platform/host/database/file/proxy_content.h"
#include "platform/host/database/proxy.h"
#include "platform/windows/files.h"
#include "tests/support/host/host_fixture.h"

namespace {

std::unique_ptr<AcDbObject> proxyOf(const AcDbDatabase& database, std::string_view className,
                                    bool isEntity, const StreamWriter& write) {
    StoredClass storedClass{.name = std::string(className), .isEntity = isEntity};
    // A class that the host knows lends its DXF and application names; for any other name these
    // fields keep their defaults.
    if (const AcRxClass* known = acrxFindClass(className)) {
        storedClass.dxfName = known->dxfName();
        storedClass.applicationName = known->appName();
    }
    FileOutFiler filer(database);
    if (isEntity) {
        AcDbProxyEntity fresh;
        fresh.setDatabaseDefaults(&database);
        // An entity's stream begins with the fields common to all entities, so a fresh entity
        // supplies defaults for them. The qualified call files just that common part, without the
        // proxy's own override.
        fresh.AcDbEntity::dwgOutFields(filer);
    }
    write(filer);
    // The filer remembers a failed write, so one check after the callback covers everything
    // written before it.
    requireOk(filer.filerStatus());
    return makeProxy(storedClass, {.references = filer.references(), .fields = filer.bytes()},
                     database);
}

}  // namespace

AcDbObjectId appendStoredEntity(AcDbDatabase& database, std::string_view className,
                                const StreamWriter& write) {
    std::unique_ptr<AcDbEntity> proxy(
        AcDbEntity::cast(proxyOf(database, className, true, write).release()));
    return appendEntity(std::move(proxy), database.modelSpaceId());
}

AcDbObjectId addStoredObject(AcDbObjectId dictionary, std::string_view key,
                             std::string_view className, const StreamWriter& write) {
    const auto owner = openForWrite<AcDbDictionary>(dictionary);
    const AcDbObjectPointer<AcDbObject> proxy(
        proxyOf(*owner->database(), className, false, write).release());
    AcDbObjectId id;
    requireOk(owner->setAt(key, proxy.get(), id));
    return id;
}

// Uses the same kind of filer as the proxies, so the result can be compared with an object's
// stored fields. Nothing is put in front for an entity: only what the callback writes is returned.
std::string bytesFiledBy(const AcDbDatabase& database, const StreamWriter& write) {
    FileOutFiler filer(database);
    write(filer);
    requireOk(filer.filerStatus());
    return std::string(textOf(filer.bytes()));
}

std::size_t StoredDrawing::Object::streamOffset() const {
    // Ids take the room of handles in a file.
    CloneFiler common;
    // Measures the common fields by filing them, then adds the extra width of each reference. If a
    // handle took 4 bytes more than an id, 3 references would move the offset by 12. Other objects
    // have no common part and start at 0.
    writeDefaultEntityFields(common);
    const std::size_t widening = sizeof(AcDbHandle) - sizeof(AcDbObjectId);
    return storedClass.isEntity ? common.bytes().size() + common.references().size() * widening : 0;
}

StoredDrawing::StoredDrawing(std::string_view path) {
    // value() throws when the file can't be read.
    const std::string bytes = win::readFile(path).value();
    ContainerReader file;
    if (const auto fault = file.open(bytesOf(bytes))) {
        throw std::runtime_error(std::string(path) + ": " + fault->reason);
    }
    nextHandle = AcDbHandle(file.nextHandle());
    headerValues = textOf(file.headerValues());
    for (std::size_t position = 0; position < file.recordCount(); ++position) {
        const StoredRecord record = file.recordAt(position);
        // Every part is copied into the object, because the reader and the bytes it was opened on
        // end with this constructor. The class is stored whole instead of by index, so objects can
        // be removed or reordered freely.
        objects.push_back({file.classes()[record.classIndex],
                           AcDbHandle(record.handle),
                           AcDbHandle(record.owner),
                           {record.references.begin(), record.references.end()},
                           std::string(textOf(record.extendedData)),
                           std::string(textOf(record.fields)),
                           std::string(textOf(record.graphics))});
    }
}

void StoredDrawing::writeTo(std::string_view path) const {
    ContainerWriter file;
    for (const Object& object : objects) {
        // Class indexes are made anew from the class that each object carries.
        file.addRecord({file.addClass(object.storedClass), object.handle.value(),
                        object.owner.value(), object.references, bytesOf(object.extendedData),
                        bytesOf(object.fields), bytesOf(object.graphics)});
    }
    std::string bytes;
    // The next handle is written as it stands; it is not raised for objects that a test has added.
    for (const ByteView piece : file.finish(nextHandle.value(), bytesOf(headerValues))) {
        bytes += textOf(piece);
    }
    if (!win::writeFile(path, bytes)) {
        throw std::runtime_error("Cannot write " + std::string(path));
    }
}

StoredDrawing::Object& StoredDrawing::operator[](AcDbHandle handle) {
    // The reference leads into the vector, so adding or removing objects can invalidate it.
    const auto found = std::ranges::find(objects, handle, &Object::handle);
    if (found == objects.end()) {
        throw std::out_of_range("The file holds no object " + handle.ascii());
    }
    return *found;
}

std::vector<StoredDrawing::Object> StoredDrawing::objectsOfClass(std::string_view className) const {
    // These are copies: changing them leaves the drawing as it is, so changes have to go through
    // the handle lookup or the list itself.
    std::vector<Object> found;
    std::ranges::copy_if(objects, std::back_inserter(found), [&](const Object& object) {
        return object.storedClass.name == className;
    });
    return found;
}
