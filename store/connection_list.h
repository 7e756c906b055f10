#pragma once

#include <vector>

#include "platform/host/database/types.h"
#include "platform/host/error_status.h"

class AcDbDwgFiler;
class QVar2;

/// The objects that an object is tied to, in the order of appending. The ids are soft pointers.
///
/// The list's own stream has room for 127 ids. The rest travels in the owner's variable store, so
/// every owner calls `saveOverflow` and `loadOverflow` for each of its lists.
class ZIRNConnection {
public:
    static constexpr int kMaxCount = 250;
    static constexpr int kMaxFiledCount = 127;

    int count() const { return ids_.length(); }
    bool isEmpty() const { return ids_.isEmpty(); }
    /// The null id outside the list.
    AcDbObjectId operator[](int index) const { return holds(index) ? ids_[index] : AcDbObjectId(); }
    const AcDbObjectIdArray& ids() const { return ids_; }
    auto begin() const { return ids_.begin(); }
    auto end() const { return ids_.end(); }

    bool contains(AcDbObjectId id) const { return ids_.contains(id); }
    /// Of the first occurrence; -1 for none.
    int indexOf(AcDbObjectId id) const { return ids_.find(id); }

    /// False when the list is full or has the id already.
    bool append(AcDbObjectId id);
    /// Both act on the first occurrence, and are false when there is none.
    bool remove(AcDbObjectId id);
    bool replaceId(AcDbObjectId oldId, AcDbObjectId newId);
    /// Nothing happens when a position lies outside the list.
    void swap(int first, int second);
    void clear();

    /// Prints the handles, for LIST.
    void list() const;

    /// All three answer the filer's status. Both layouts have the same bytes. The reader replaces
    /// the list and drops null ids.
    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const;
    Acad::ErrorStatus dwgOutLegacyFields(AcDbDwgFiler& filer) const;
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer);

    /// Puts the ids that the stream has no room for into the copy of the store that the owner is
    /// about to write. `listIndex` counts the owner's lists in stream order, from 0.
    void saveOverflow(QVar2& filedStore, int listIndex) const;
    /// Once both list and store are read: moves those ids from the store to the end of the list.
    void loadOverflow(QVar2& store, int listIndex);

    /// Where the last read, its overflow included, met null ids; ascending. An owner that addresses
    /// its neighbours by position must treat each as a removed connection, highest first.
    const std::vector<int>& droppedPositions() const { return droppedPositions_; }

private:
    bool holds(int index) const { return index >= 0 && index < count(); }
    void takeFromStream(AcDbObjectId id);

    AcDbObjectIdArray ids_;
    std::vector<int> droppedPositions_;
};
