/*
 * Keeps an ordered list of object ids and files it in two parts: the first 127 go into the owner's
 * stream, the rest into its variable store. Reading runs in the same order, `dwgInFields` before
 * `loadOverflow`, because the first clears the list and the second appends to it. Both pass each
 * id through `takeFromStream`, which leaves out null ids and notes where they stood.
 */
#include "store/connection_list.h"

#include <algorithm>
#include <string>

#include "platform/host/database/entity.h"
#include "platform/host/database/open_object.h"
#include "platform/host/editor/command_line.h"
#include "store/filing.h"
#include "store/variable_ids.h"
#include "store/variable_store.h"

namespace {

// A null id shows as 0, and one that cannot be opened as an entity as FFFFFFFF.
std::string listedHandle(AcDbObjectId id) {
    if (id.isNull()) {
        return "0";
    }
    return AcDbObjectPointer<AcDbEntity>(id) ? id.handle().ascii() : "FFFFFFFF";
}

}  // namespace

bool ZIRNConnection::append(AcDbObjectId id) {
    if (count() >= kMaxCount || contains(id)) {
        return false;
    }
    ids_.append(id);
    return true;
}

bool ZIRNConnection::remove(AcDbObjectId id) {
    return ids_.remove(id);
}

bool ZIRNConnection::replaceId(AcDbObjectId oldId, AcDbObjectId newId) {
    const int index = indexOf(oldId);
    if (index >= 0) {
        ids_[index] = newId;
    }
    return index >= 0;
}

void ZIRNConnection::swap(int first, int second) {
    if (holds(first) && holds(second)) {
        std::swap(ids_[first], ids_[second]);
    }
}

void ZIRNConnection::clear() {
    ids_.clear();
    droppedPositions_.clear();
}

void ZIRNConnection::list() const {
    std::string handles;
    for (const AcDbObjectId id : ids_) {
        handles += (handles.empty() ? "" : ", ") + listedHandle(id);
    }
    acutPrintf("\n              Connections : %s\n", handles.c_str());
}

Acad::ErrorStatus ZIRNConnection::dwgOutFields(AcDbDwgFiler& filer) const {
    const int filedCount = std::min(count(), kMaxFiledCount);
    // 127 is the largest count that a signed byte holds. Of 200 ids 127 are written here, and 73
    // are left to `saveOverflow`.
    filer.writeInt8(static_cast<std::int8_t>(filedCount));
    for (int index = 0; index < filedCount; ++index) {
        filer.writeSoftPointerId(ids_[index]);
    }
    return filer.filerStatus();
}

Acad::ErrorStatus ZIRNConnection::dwgOutLegacyFields(AcDbDwgFiler& filer) const {
    return dwgOutFields(filer);
}

Acad::ErrorStatus ZIRNConnection::dwgInFields(AcDbDwgFiler& filer) {
    clear();
    // Old releases wrote the count of a longer list as a negative byte, and no ids behind it.
    std::int8_t filedCount = 0;
    filer.readInt8(filedCount);
    AcDbObjectId id;
    for (int index = 0; index < filedCount && filer.readSoftPointerId(id) == Acad::eOk; ++index) {
        takeFromStream(id);
    }
    return filer.filerStatus();
}

void ZIRNConnection::saveOverflow(QVar2& filedStore, int listIndex) const {
    // With 127 ids or fewer this is the end of the list, and the overflow is empty.
    const auto rest = ids_.begin() + std::min(count(), kMaxFiledCount);
    filedStore.setUnlessBlank(Var::kListOverflow.plus(listIndex),
                              std::vector<AcDbObjectId>(rest, ids_.end()));
}

void ZIRNConnection::loadOverflow(QVar2& store, int listIndex) {
    const SoftPointerArrayVariable variable = Var::kListOverflow.plus(listIndex);
    for (const AcDbObjectId id : store.get(variable)) {
        takeFromStream(id);
    }
    // A second call would otherwise append the same ids again.
    store.erase(variable);
}

void ZIRNConnection::takeFromStream(AcDbObjectId id) {
    if (id.isNull()) {
        // The position counts the dropped ids too, as the stream had them: in A, null, B, null the
        // nulls are at 1 + 0 = 1 and 2 + 1 = 3.
        droppedPositions_.push_back(count() + static_cast<int>(droppedPositions_.size()));
    } else {
        ids_.append(id);
    }
}
