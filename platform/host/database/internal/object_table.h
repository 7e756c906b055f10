#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "platform/host/database/database.h"
#include "platform/host/database/database_reactor.h"
#include "platform/host/database/object.h"
#include "platform/host/reactor_list.h"

class ChangeLog;

/// For a scope all checks pass on the object, and nothing that is done to it is recorded or
/// notified. So the host files an object, or reads into it, without opening it.
class HostAccess {
public:
    explicit HostAccess(const AcDbObject& object) : object_(object), had_(object.hostAccess_) {
        object.hostAccess_ = true;
    }
    ~HostAccess() { object_.hostAccess_ = had_; }
    HostAccess(const HostAccess&) = delete;
    HostAccess& operator=(const HostAccess&) = delete;

private:
    const AcDbObject& object_;
    bool had_;
};

/// The objects of one database, and the rules for opening and changing them. The host's own way
/// in: `database.objects()`.
class ObjectTable {
public:
    ObjectTable(AcDbDatabase& database, ChangeLog& log) : database_(database), log_(log) {}

    /// The object of an id of any database, erased or not, without opening it. Null when none.
    static AcDbObject* peek(AcDbObjectId id);

    /// Every id of the database by ascending handle, erased ones and those without object too.
    /// Appending invalidates iterators.
    const std::vector<AcDbObjectId>& ids() const { return ids_; }
    AcDbObjectId idOfHandle(AcDbHandle handle) const;

    // For the reader and writer of files. Nothing here is recorded or notified.

    /// Drops all objects, attachments, transactions and undo records; reactors stay.
    void clear();
    /// Only the loaded drawings of the external references. Their records stay.
    void dropXrefs();
    /// The id of that handle, made if need be; null for the null handle. Quickest in ascending
    /// order.
    AcDbObjectId reserveId(AcDbHandle handle);
    /// Gives a reserved id its object, closed. A table record is found by name once it is read.
    AcDbObject& attach(AcDbObjectId id, std::unique_ptr<AcDbObject> object, AcDbObjectId owner);
    /// Puts another object in the place of one that nobody holds open, as a proxy and the real
    /// thing take turns. Id, owner, erased state and extended data pass to it. Answers the old one.
    /// Undo images are of one class only, so the history forgets this id's fields.
    std::unique_ptr<AcDbObject> replace(AcDbObjectId id, std::unique_ptr<AcDbObject> object);

    AcDbHandle nextHandle() const { return AcDbHandle(nextHandle_); }
    /// Never lowers it.
    void setNextHandle(AcDbHandle handle);

    /// The roots that a drawing need not have, by their place in the header; see
    /// optional_tables.h. Null for one that it lacks.
    AcDbObjectId optionalRoot(std::size_t place) const;
    void addOptionalRoot(std::size_t place, std::unique_ptr<AcDbObject> root);

    /// The roots and the header values.
    Acad::ErrorStatus dwgOutHeader(AcDbDwgFiler& filer) const;
    Acad::ErrorStatus dwgInHeader(AcDbDwgFiler& filer);

    /// Extended data as it is filed; empty when there is none. Setting answers `eDamagedData` for
    /// bytes that are no such data.
    static std::string_view xDataBytes(const AcDbObject& object);
    static Acad::ErrorStatus setXDataBytes(AcDbObject& object, std::string_view bytes);

    /// True for a new object, and after a change or `recordGraphicsModified`, until `markSaved`.
    static bool isChangedSinceSave(const AcDbObject& object) { return object.changedSinceSave_; }
    static void markSaved(AcDbObject& object) { object.changedSinceSave_ = false; }

    // For the database's own classes.

    /// Finds the object and makes the checks that all ways of opening share.
    static Acad::ErrorStatus find(AcDbObject*& object, AcDbObjectId id, bool openErased);
    static Acad::ErrorStatus openDirect(AcDbObject& object, AcDb::OpenMode mode,
                                        bool onLockedLayer);
    Acad::ErrorStatus upgrade(AcDbObject& object);
    /// Ends all direct opens. Whether there were any.
    bool closeAll();
    /// Checks that the object may be written, takes its image and tells the reactors.
    Acad::ErrorStatus prepareWrite(AcDbObject& object, bool onLockedLayer);
    /// What a write check does once it has passed.
    void noteWrite(AcDbObject& object, bool autoUndo, bool recordModified);

    /// Takes a new object, open for write. `announceAppended` follows once its container holds it.
    Acad::ErrorStatus add(AcDbObject* object, AcDbObjectId owner);
    void announceAppended(AcDbObject& object);
    /// Erases whatever is open and whatever the object says; recorded and notified.
    Acad::ErrorStatus setErased(AcDbObject& object, bool erased);
    void announceErased(AcDbObject& object);
    /// Tells the attachments.
    void announceChanged(AcDbObject& object);

    ReactorList<AcDbDatabaseReactor>& reactors() { return reactors_; }

private:
    template <class Call>
    void notifyReactors(AcDbObject& object, std::string_view name, Call call);
    std::size_t positionOf(AcDbHandle handle) const;
    static bool isOnLockedLayer(const AcDbObject& object);

    AcDbDatabase& database_;
    ChangeLog& log_;
    std::vector<AcDbObjectId> ids_;
    std::vector<AcDbObjectId> optionalRoots_;  ///< Also those that only a later host knows.
    std::uint64_t nextHandle_ = 1;
    ReactorList<AcDbDatabaseReactor> reactors_;
};
