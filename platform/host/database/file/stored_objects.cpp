/*
 * Turns stored records into objects of a database, with a proxy where the class is missing or its
 * reader fails. The object is attached first and reads its fields afterwards. A database that has
 * received a proxy gets a watch, which tries the proxies again whenever the class hierarchy has
 * been rebuilt and puts real objects in their place under the same ids.
 */
#include "platform/host/database/file/stored_objects.h"

#include <algorithm>

#include "platform/host/barrier.h"
#include "platform/host/classes/class_registry.h"
#include "platform/host/database/file/file_filer.h"
#include "platform/host/database/file/proxy_content.h"
#include "platform/host/database/file/reading_order.h"
#include "platform/host/database/file/stored_graphics.h"
#include "platform/host/database/internal/object_table.h"
#include "platform/host/database/proxy.h"
#include "platform/host/database/xref/xref.h"
#include "platform/host/editor/documents.h"
#include "platform/host/host_context.h"

namespace {

/// Null when there is no class, or it makes no object of the stored kind.
std::unique_ptr<AcDbObject> construct(const AcRxClass* objectClass, const StoredClass& stored) {
    std::unique_ptr<AcRxObject> made;
    if (objectClass) {
        behindBarrier(Callee::at(objectClass), "constructor",
                      [&] { made.reset(objectClass->create()); });
    }
    const AcDbObject* object = AcDbObject::cast(made.get());
    // An entity stored under a class that now makes a plain object, or the reverse, is refused,
    // since its record would not suit it.
    if (!object || object->isKindOf(AcDbEntity::desc()) != stored.isEntity) {
        return nullptr;
    }
    // Released only after the checks, so that a refused object is deleted by its first owner.
    return std::unique_ptr<AcDbObject>(static_cast<AcDbObject*>(made.release()));
}

/// The object is in its database already: readers look at their owner and their drawing.
Acad::ErrorStatus readFields(AcDbObject& object, ByteView fields, ByteView graphics) {
    AcDbDatabase& database = *object.database();
    FileInFiler filer(database, fields);
    const Acad::ErrorStatus status = fileFieldsIn(object, filer);
    // Surplus bytes are no failure: the object stays real and only a report is made.
    if (status == Acad::eOk && filer.bytesLeft() > 0) {
        hostReport(std::string(object.isA()->name()) + " " + object.handle().ascii() + " has " +
                   std::to_string(filer.bytesLeft()) +
                   " bytes behind its fields, which a save will drop.");
    }
    // Kept only after a good read. When the read fails, the proxy takes the picture over from the
    // record or keeps its own.
    if (status == Acad::eOk && !graphics.empty()) {
        database.attachment<StoredGraphics>().keep(object, graphics);
    }
    return status;
}

void reportUnread(const StoredClass& stored, AcDbObjectId id, Acad::ErrorStatus status) {
    // With this status the object itself asks to be a proxy, so there is nothing to report.
    if (status != Acad::eMakeMeProxy) {
        hostReport(stored.name + " " + id.handle().ascii() + " cannot be read (" +
                   acadErrorStatusText(status) + ") and is kept as a proxy.");
    }
}

FileFault damagedObject(AcDbObjectId id, const std::string& what) {
    return {Acad::eDamagedData, "object " + id.handle().ascii() + " " + what};
}

class ProxyWatch : public DatabaseAttachment, public HostObserver {
public:
    explicit ProxyWatch(AcDbDatabase& database) : database_(database) {
        hostContext().observers.add(this);
    }
    ~ProxyWatch() override {
        // The host context may be gone before the database is. Then there is no list left to sign
        // off from.
        if (HostContext* context = HostContext::current()) {
            context->observers.remove(this);
        }
    }

    void classHierarchyBuilt() override {
        AcDbDatabase* drawing = &outermostDrawingOf(database_);
        // Readers of modules may consult the working database. It becomes the outermost drawing if
        // that has a document, and otherwise stays as it is.
        const WorkingDatabaseScope working(
            acDocManager()->document(drawing) ? drawing : acdbWorkingDatabase());
        // The order is a list of its own, so replacing objects does not disturb the loop. Owners
        // come before what they own and are thus revived first.
        for (const AcDbObjectId id : readingOrderOf(database_, ErasedObjects::kInclude)) {
            if (const AcDbProxy* proxy = AcDbProxy::of(ObjectTable::peek(id))) {
                revive(id, proxy->content());
            }
        }
    }

private:
    void revive(AcDbObjectId id, const ProxyContent& content) {
        const StoredClass& stored = content.storedClass;
        if (ObjectTable::peek(id)->isReadEnabled()) {
            return;  // Whoever holds it open counts on its address.
        }
        std::unique_ptr<AcDbObject> real = construct(acrxFindClass(stored.name), stored);
        if (!real) {
            return;
        }
        ObjectTable& objects = database_.objects();
        // The old proxy must be held until the end: content and stored refer into it, and it goes
        // back in if the read fails.
        std::unique_ptr<AcDbObject> proxy = objects.replace(id, std::move(real));
        const Acad::ErrorStatus status =
            readFields(*ObjectTable::peek(id), content.currentFields(), content.graphics);
        if (status != Acad::eOk) {
            reportUnread(stored, id, status);
            objects.replace(id, std::move(proxy));
        }
    }

    AcDbDatabase& database_;
};

}  // namespace

// The class must not come from a module and must be the very one registered under its name.
bool isHostClass(const AcRxClass& objectClass) {
    const std::vector<AcRxClass*>& ofModules = hostContext().classes->moduleClasses();
    return std::ranges::find(ofModules, &objectClass) == ofModules.end() &&
           acrxFindClass(objectClass.name()) == &objectClass;
}

// A fault from here means that the record is damaged beyond use; a module class that cannot read
// its fields costs no more than a proxy.
std::optional<FileFault> readStoredObject(AcDbObjectId id, AcDbObjectId owner,
                                          const AcRxClass* objectClass,
                                          const StoredClass& storedClass,
                                          const StoredRecord& record) {
    AcDbDatabase& database = *id.database();
    std::unique_ptr<AcDbObject> made = construct(objectClass, storedClass);
    const bool isReal = made != nullptr;
    if (!isReal) {
        made = makeProxy(storedClass, record, database);
        watchProxiesOf(database);
    }
    AcDbObject& object = database.objects().attach(id, std::move(made), owner);
    if (ObjectTable::setXDataBytes(object, textOf(record.extendedData)) != Acad::eOk) {
        return damagedObject(id, "has damaged extended data");
    }

    // A proxy already has its content from makeProxy, so there are no fields to read.
    const Acad::ErrorStatus status =
        isReal ? readFields(object, record.fields, record.graphics) : Acad::eOk;
    if (status == Acad::eOk) {
        return std::nullopt;
    }
    // Only a real object can have failed here, so objectClass is not null. A host object that is
    // no entity gets no proxy in its stead, and the fault goes to the caller.
    if (!storedClass.isEntity && isHostClass(*objectClass)) {
        return damagedObject(id, "(" + storedClass.name + ") cannot be read");
    }
    reportUnread(storedClass, id, status);
    // Made afresh from the record, so nothing of the half-read object remains.
    database.objects().replace(id, makeProxy(storedClass, record, database));
    watchProxiesOf(database);
    return std::nullopt;
}

void watchProxiesOf(AcDbDatabase& database) {
    // Asking for the attachment is enough: its constructor signs it up as an observer.
    database.attachment<ProxyWatch>();
}
