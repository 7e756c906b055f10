#pragma once

#include <memory>
#include <vector>

#include "platform/host/database/file/container.h"
#include "platform/host/database/object_id.h"

class AcDbDwgFiler;
class AcDbObject;

/// What a proxy keeps of its object.
struct ProxyContent {
    StoredClass storedClass;
    std::vector<std::uint8_t> fields;
    std::vector<StoredReference> references;
    /// What each reference names. A clone has other targets than the handles in `fields` say.
    std::vector<AcDbObjectId> targets;
    std::vector<std::uint8_t> graphics;

    /// The fields with the handles of the targets. A handle that named nothing stays as it was.
    std::vector<std::uint8_t> currentFields() const;

    /// For clones: the targets pass through the filer as ids of their kind, so that they are taken
    /// along and translated like those of any object.
    Acad::ErrorStatus dwgOut(AcDbDwgFiler& filer) const;
    Acad::ErrorStatus dwgIn(AcDbDwgFiler& filer);
};

/// A new proxy for a record whose handles are those of `database`.
std::unique_ptr<AcDbObject> makeProxy(const StoredClass& storedClass, const StoredRecord& record,
                                      const AcDbDatabase& database);
