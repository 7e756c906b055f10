/*
 * Carries objects that have no usable class as raw field bytes, with a list of the places where
 * handles stand. makeProxy resolves those handles to ids, and from then on the targets say what is
 * referred to: currentFields writes their handles back for a save, and dwgOut and dwgIn pass them
 * on as ids for a clone. References and targets are walked by one index, so they must keep equal
 * length and order.
 */
#include "platform/host/database/file/proxy_content.h"

#include "platform/host/database/database.h"
#include "platform/host/database/dwg_filer.h"
#include "platform/host/database/proxy.h"

namespace {

// The items go out in one block just as they lie in memory, so Item must be trivially copyable. An
// empty vector leaves only its count, 0.
template <class Item>
void writeItems(AcDbDwgFiler& filer, const std::vector<Item>& items) {
    filer.writeUInt32(static_cast<std::uint32_t>(items.size()));
    if (!items.empty()) {
        filer.writeBytes(items.data(), items.size() * sizeof(Item));
    }
}

template <class Item>
void readItems(AcDbDwgFiler& filer, std::vector<Item>& items) {
    std::uint32_t count = 0;
    filer.readUInt32(count);
    // The count comes from the data and is checked before memory is taken for it. A refused one
    // gives an empty vector.
    items.resize(filer.checkCount(count, sizeof(Item)) ? count : 0);
    if (!items.empty()) {
        filer.readBytes(items.data(), items.size() * sizeof(Item));
    }
}

AcDb::ReferenceType typeOf(const StoredReference& reference) {
    return static_cast<AcDb::ReferenceType>(reference.kind);
}

void putHandle(std::vector<std::uint8_t>& fields, StoredReference at, AcDbHandle handle) {
    // Copied bytewise, since the offset need not be aligned for a handle. The caller must know
    // that the handle fits within the fields there.
    std::memcpy(fields.data() + at.offset, &handle, sizeof handle);
}

}  // namespace

std::vector<std::uint8_t> ProxyContent::currentFields() const {
    std::vector<std::uint8_t> current = fields;
    for (std::size_t i = 0; i < references.size(); ++i) {
        // After makeProxy an unresolved handle is still the stored one, but dwgIn has blanked it,
        // so a clone saves it as null.
        if (!targets[i].isNull()) {
            putHandle(current, references[i], targets[i].handle());
        }
    }
    return current;
}

Acad::ErrorStatus ProxyContent::dwgOut(AcDbDwgFiler& filer) const {
    filer.writeString(storedClass.name);
    filer.writeString(storedClass.dxfName);
    filer.writeString(storedClass.applicationName);
    filer.writeBool(storedClass.isEntity);
    writeItems(filer, fields);
    writeItems(filer, graphics);
    writeItems(filer, references);
    // The ids come last because dwgIn needs the number and kinds of the references before it can
    // read them.
    for (std::size_t i = 0; i < references.size(); ++i) {
        filer.writeId(typeOf(references[i]), targets[i]);
    }
    return filer.filerStatus();
}

Acad::ErrorStatus ProxyContent::dwgIn(AcDbDwgFiler& filer) {
    filer.readString(storedClass.name);
    filer.readString(storedClass.dxfName);
    filer.readString(storedClass.applicationName);
    filer.readBool(storedClass.isEntity);
    readItems(filer, fields);
    readItems(filer, graphics);
    readItems(filer, references);
    // Has to precede the loop, where putHandle writes at these offsets unchecked. With the list
    // cleared, the loop has no turns and the targets end up empty too.
    if (!referencesFit(references, fields.size())) {
        references.clear();
        filer.setFilerStatus(Acad::eDamagedData);
    }
    targets.resize(references.size());
    for (std::size_t i = 0; i < references.size(); ++i) {
        filer.readId(typeOf(references[i]), targets[i]);
        // In another drawing the old handle would name some other object.
        putHandle(fields, references[i], AcDbHandle());
    }
    return filer.filerStatus();
}

std::unique_ptr<AcDbObject> makeProxy(const StoredClass& storedClass, const StoredRecord& record,
                                      const AcDbDatabase& database) {
    ProxyContent content{.storedClass = storedClass,
                         .fields = {record.fields.begin(), record.fields.end()},
                         .references = {record.references.begin(), record.references.end()},
                         .graphics = {record.graphics.begin(), record.graphics.end()}};
    for (const StoredReference& reference : record.references) {
        // The offset must lie within the fields, as subspan does not check it.
        const auto handle = ByteReader(record.fields.subspan(reference.offset)).get<AcDbHandle>();
        content.targets.push_back(database.idOfHandle(handle));
    }
    if (storedClass.isEntity) {
        return std::make_unique<AcDbProxyEntity>(std::move(content), database);
    }
    return std::make_unique<AcDbProxyObject>(std::move(content));
}
