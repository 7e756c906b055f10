#pragma once

#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/host/database/memory_filer.h"
#include "platform/host/database/undo_history.h"

class AcDbObject;

/// An object as it once was.
struct ObjectImage {
    /// What `dwgOut` wrote. Empty when only the erased state counts: before it was appended, an
    /// object is taken to have been erased.
    std::string fields;
    bool erased = false;
    /// While U or REDO is halfway: the fields that the object has by now exchanged these for, or
    /// the ones that it is to leave, since the attempt may have left it with half of each.
    bool isSwapped = false;
    std::string leaving;
    std::size_t unpackedSize = 0;  ///< Of the fields while they are packed, else 0.

    /// Compresses long fields. Where there is no memory for that, they stay as they are.
    void pack() noexcept;
    /// Throws `std::bad_alloc`, and then they are still packed.
    void unpack();

    bool isBeforeAppend() const { return erased && fields.empty(); }
    bool operator==(const ObjectImage&) const = default;
};

/// What the objects that changed in some span were at its start. The null id stands for the header.
class Journal : public std::unordered_map<AcDbObjectId, ObjectImage> {
public:
    /// Adds the span that followed this one; where both know an object, the older image holds.
    /// Spans end in destructors, so this needs no memory.
    void absorb(Journal& later) noexcept;
    /// For a span that has ended. The images of a running one are compared.
    void pack() noexcept;

    /// A swap ran out of memory. The next one goes on with it.
    bool isHalfway = false;
    /// The next swap goes back instead.
    void turnRound();

    std::string command;     ///< That has made the changes, if it is a record of undo.
    bool isOfGroup = false;  ///< Of several commands.
};

/// Takes the images that the transactions and the undo history of one database need, and restores
/// them. An object is imaged once per span, so the cost follows what is touched.
class ChangeLog {
public:
    explicit ChangeLog(AcDbDatabase& database) : database_(database), history_(*this) {}

    AcDbDatabase& database() const { return database_; }
    UndoHistory& history() { return history_; }

    /// Before a change. Fails, with a report, when the object's writer does.
    Acad::ErrorStatus remember(AcDbObject& object);
    /// For an object of another database, which the innermost transaction opens for write.
    Acad::ErrorStatus rememberForeign(const AcDbObject& object);
    void rememberAppended(AcDbObject& object);
    void rememberHeader();
    void forgetFields(AcDbObjectId id);
    void clear();

    void startLevel();
    void commitLevel();
    /// Destructors abort, and then often because the memory has run out. So this asks for as little
    /// as it can, and passes over what fails for want of it: the undo record has images of its own,
    /// and U finishes the work.
    void abortLevel() noexcept;
    bool isInTransaction() const { return !levels_.empty(); }

    /// Images go to other journals from now on, so every object has to be looked at again.
    void newEpoch() { ++epoch_; }

    bool hasChanges(const Journal& journal);
    void dropUnchanged(Journal& journal);
    /// Swaps the journal's images with the present state; a second swap takes the first back,
    /// unless the journal is halfway. Answers the objects whose erased state has changed.
    std::vector<AcDbObjectId> swapState(Journal& journal);

private:
    class Pause;

    /// The journals that lack an image of this id; null where there is none.
    struct Wanting {
        Journal* level;
        Journal* record;
    };

    Wanting journalsWanting(AcDbObjectId id);
    Acad::ErrorStatus rememberId(AcDbObjectId id);
    Acad::ErrorStatus takeImage(AcDbObjectId id, bool withFields, ObjectImage& image);
    bool isUnchanged(AcDbObjectId id, const ObjectImage& image);
    void restore(AcDbObjectId id, ObjectImage& image);
    /// These throw `std::bad_alloc`, since the same call may succeed later.
    std::string fieldsOf(AcDbObjectId id);
    Acad::ErrorStatus readFields(AcDbObjectId id, const std::string& fields);
    bool swapFields(AcDbObjectId id, ObjectImage& image);

    AcDbDatabase& database_;
    std::vector<Journal> levels_;
    UndoHistory history_;
    std::uint32_t epoch_ = 1;
    bool paused_ = false;
};
