/*
 * Keeps images of objects from before they change and puts them back, for transactions and for
 * undo. A change first goes through `remember`, which stores an image in the innermost level and
 * in the journal that the history names, wherever one is lacking. A commit merges a level into the
 * one around it, an abort restores it, and `swapState` exchanges a journal with the present state,
 * so that one journal serves both directions. Epochs spare repeated lookups, and `Pause` stops
 * recording while the log itself runs readers and writers.
 */
#include "platform/host/database/internal/journal.h"

#include <zlib.h>

#include <algorithm>
#include <new>
#include <utility>

#include "platform/host/barrier.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/internal/object_table.h"
#include "platform/host/database/symbol_table.h"
#include "platform/host/host_context.h"

namespace {

constexpr AcDbObjectId kHeaderId;

/// In bytes. All hidden lines of a drawing lie in one object, which each edit changes.
constexpr std::size_t kLongFields = 32 * 1024;

/// The order in which a file is read, since readers look up what comes before them.
enum class RestoreRank { Header, Tables, Entities, Others };
// `abortLevel` walks this list while `swapState` sorts by the value of the enumerator, so both
// must keep the same order.
constexpr RestoreRank kRestoreRanks[] = {RestoreRank::Header, RestoreRank::Tables,
                                         RestoreRank::Entities, RestoreRank::Others};

// An id without an object also ranks as the header. That does no harm, since restoring passes over
// it.
RestoreRank rankOf(AcDbObjectId id) {
    const AcDbObject* object = ObjectTable::peek(id);
    if (!object) {
        return RestoreRank::Header;
    }
    if (AcDbSymbolTable::cast(object) || AcDbSymbolTableRecord::cast(object)) {
        return RestoreRank::Tables;
    }
    return AcDbEntity::cast(object) ? RestoreRank::Entities : RestoreRank::Others;
}

/// Whatever a writer or reader throws is reported, and a lack of memory is then thrown on.
template <class Filing>
Acad::ErrorStatus fileOrRunShort(const AcDbObject& object, const char* call, Filing file) {
    // The barrier answers with a status, so this flag carries the lack of memory past it.
    // `swapFields` has to tell that from a refusal, because only the former is worth another
    // attempt.
    bool isShort = false;
    const HostAccess access(object);
    const Acad::ErrorStatus status = statusBehindBarrier(Callee::of(object), call, [&] {
        try {
            return file();
        } catch (const std::bad_alloc&) {
            isShort = true;
            throw;
        }
    });
    if (isShort) {
        throw std::bad_alloc();
    }
    return status;
}

void reportFailure(const AcDbObject& object, const char* what, Acad::ErrorStatus status) {
    hostReport(std::string(object.isA()->name()) + " " + object.handle().ascii() + " " + what +
               ": " + acadErrorStatusText(status));
}

Acad::ErrorStatus readImage(AcDbObject& object, std::string fields) {
    AcDbMemoryFiler filer(AcDb::kUndoFiler, std::move(fields));
    const HostAccess access(object);
    return statusBehindBarrier(Callee::of(object), "dwgInFields",
                               [&] { return object.dwgIn(filer); });
}

/// What fails is reported, or at least counted where there is no memory for a report.
template <class Work>
void passOverFailure(Work work) noexcept {
    try {
        work();
    } catch (...) {
        // The report may itself need memory, and an exception that left this `noexcept` function
        // would end the process.
        try {
            reportCurrentException(Callee::named("achost"), "taking back");
        } catch (...) {}
    }
}

/// Empty when that fails.
std::string presentFieldsOf(const AcDbObject& object) {
    std::string fields;
    passOverFailure([&] {
        AcDbMemoryFiler filer(AcDb::kUndoFiler);
        const HostAccess access(object);
        if (object.dwgOut(filer) == Acad::eOk) {
            fields = filer.bytes();
        }
    });
    return fields;
}

/// A reader that refuses leaves half an object, so that the newer state is put back if it is known.
void restoreFields(AcDbObject& object, std::string older) {
    // An empty older image makes both strings empty, so the return below leaves the fields alone.
    // If the present fields cannot be written, `newer` is empty and the older ones are read
    // without a way back.
    std::string newer = older.empty() ? older : presentFieldsOf(object);
    if (newer == older) {
        return;
    }
    if (const Acad::ErrorStatus status = readImage(object, std::move(older)); status != Acad::eOk) {
        if (!newer.empty()) {
            readImage(object, std::move(newer));
        }
        reportFailure(object, "cannot be restored", status);
    }
}

const Bytef* bytesOf(const std::string& fields) {
    return reinterpret_cast<const Bytef*>(fields.data());
}

}  // namespace

void ObjectImage::pack() noexcept {
    // Packing twice would lose the true size, which `unpack` needs for its buffer.
    if (unpackedSize > 0 || fields.size() < kLongFields) {
        return;
    }
    try {
        std::string packed(compressBound(fields.size()), '\0');
        uLongf size = packed.size();
        if (compress2(reinterpret_cast<Bytef*>(packed.data()), &size, bytesOf(fields),
                      fields.size(), Z_BEST_SPEED) == Z_OK &&
            size < fields.size()) {
            // `substr` makes a string of the final size, whereas shrinking in place would keep the
            // large buffer. It may throw, so the image is altered only after it.
            packed = packed.substr(0, size);
            unpackedSize = fields.size();
            fields.swap(packed);
        }
    } catch (const std::bad_alloc&) {}
}

void ObjectImage::unpack() {
    if (unpackedSize == 0) {
        return;
    }
    // If this allocation throws, the image has not been touched and is still packed.
    std::string unpacked(unpackedSize, '\0');
    uLongf size = unpacked.size();
    if (uncompress(reinterpret_cast<Bytef*>(unpacked.data()), &size, bytesOf(fields),
                   fields.size()) != Z_OK) {
        throw std::bad_alloc();  // Nothing else can go wrong with what was packed here.
    }
    fields.swap(unpacked);
    unpackedSize = 0;
}

void Journal::pack() noexcept {
    for (auto& [id, image] : *this) {
        image.pack();
    }
}

void Journal::absorb(Journal& later) noexcept {
    const std::size_t most = size() + later.size();
    try {
        // Merging moves the nodes themselves, so only a growing bucket array could ask for memory.
        // That is settled beforehand: with 6 and 4 entries, room is made for 20. Failing that, the
        // huge load factor keeps the merge from growing the array, at the price of slower lookups.
        if (most >= bucket_count() * max_load_factor()) {
            reserve(2 * most);
        }
    } catch (const std::bad_alloc&) {
        constexpr float kNeverGrow = 1e6;
        max_load_factor(kNeverGrow);
    }
    merge(later);
    // `merge` leaves behind the images whose ids were already known here, and these newer ones are
    // dropped.
    later = {};
}

void Journal::turnRound() {
    isHalfway = false;
    for (auto& [id, image] : *this) {
        // An image already exchanged is marked as open, so that it is exchanged back. One not yet
        // begun is marked as done, so that the next swap skips it. One caught in between stays
        // open and trades its goal for the state it was to leave; its fields were unpacked before
        // `leaving` was filled, so `unpackedSize` is 0 and fits both.
        image.isSwapped = !image.isSwapped && image.leaving.empty();
        if (!image.leaving.empty()) {
            std::swap(image.fields, image.leaving);
        }
    }
}

/// Nothing is recorded while the log itself runs the writers and readers of objects.
class ChangeLog::Pause {
public:
    // The former value is kept so that an inner pause does not end an outer one.
    explicit Pause(ChangeLog& log) : log_(log), wasPaused_(std::exchange(log.paused_, true)) {}
    ~Pause() {
        log_.paused_ = wasPaused_;
        // `remember` stamps an object even while paused, although nothing is recorded then. The
        // new epoch voids those stamps.
        log_.newEpoch();
    }

private:
    ChangeLog& log_;
    bool wasPaused_;
};

ChangeLog::Wanting ChangeLog::journalsWanting(AcDbObjectId id) {
    const auto ifLacking = [&](Journal* journal) {
        // A journal that has the id is not asked again, because its first image shows the start of
        // the span.
        return journal && !paused_ && !journal->contains(id) ? journal : nullptr;
    };
    return {ifLacking(levels_.empty() ? nullptr : &levels_.back()), ifLacking(history_.target())};
}

Acad::ErrorStatus ChangeLog::takeImage(AcDbObjectId id, bool withFields, ObjectImage& image) {
    AcDbMemoryFiler filer(AcDb::kUndoFiler);
    Acad::ErrorStatus status = Acad::eOk;
    const AcDbObject* object = ObjectTable::peek(id);
    if (id == kHeaderId) {
        status = database_.header_.dwgOut(filer);
    } else if (object && withFields) {
        const HostAccess access(*object);
        status = statusBehindBarrier(Callee::of(*object), "dwgOutFields",
                                     [&] { return object->dwgOut(filer); });
        if (status != Acad::eOk) {
            reportFailure(*object, "cannot be recorded for undo", status);
            // Half-written fields must not pass for an image.
            filer.clear();
        }
    }
    image = {filer.bytes(), object && object->isErased()};
    return status;
}

Acad::ErrorStatus ChangeLog::rememberId(AcDbObjectId id) {
    // Spares running the object's writer when no journal would take the result.
    if (const Wanting wanting = journalsWanting(id); !wanting.level && !wanting.record) {
        return Acad::eOk;
    }
    ObjectImage image;
    const Acad::ErrorStatus status = takeImage(id, true, image);
    if (status != Acad::eOk) {
        return status;
    }
    // Asked anew, because the object's writer may have run transactions of its own.
    // The record comes first: it has to know whatever an abort may restore only in part.
    const auto [level, record] = journalsWanting(id);
    if (record) {
        record->emplace(id, image);
    }
    if (level) {
        level->emplace(id, std::move(image));
    }
    return Acad::eOk;
}

Acad::ErrorStatus ChangeLog::remember(AcDbObject& object) {
    // The stamp means that the present journals have been seen to. It is set only on success, so a
    // failed image is tried again at the next change.
    if (object.imagedAt_ == epoch_) {
        return Acad::eOk;
    }
    const Acad::ErrorStatus status = rememberId(object.objectId());
    if (status == Acad::eOk) {
        object.imagedAt_ = epoch_;
    }
    return status;
}

Acad::ErrorStatus ChangeLog::rememberForeign(const AcDbObject& object) {
    ObjectImage image;
    const Acad::ErrorStatus status = takeImage(object.objectId(), true, image);
    if (status == Acad::eOk) {
        // Needs an open level. The undo record gets nothing, and the object is not stamped, since
        // its stamp counts the epochs of its own database's log.
        levels_.back().try_emplace(object.objectId(), std::move(image));
    }
    return status;
}

void ChangeLog::rememberAppended(AcDbObject& object) {
    const auto [level, record] = journalsWanting(object.objectId());
    for (Journal* journal : {level, record}) {
        if (journal) {
            // Going back over an append only sets the erased flag. The fields stay in the object,
            // so going forward again needs only the flag.
            journal->emplace(object.objectId(), ObjectImage{.erased = true});
        }
    }
    object.imagedAt_ = epoch_;
}

void ChangeLog::rememberHeader() {
    rememberId(kHeaderId);
}

void ChangeLog::forgetFields(AcDbObjectId id) {
    const auto forgetIn = [id](Journal& journal) {
        if (const auto found = journal.find(id); found != journal.end()) {
            // The entry stays, so the erased state can still be restored and no new image is taken
            // in that span.
            found->second = {.erased = found->second.erased};
        }
    };
    std::for_each(levels_.begin(), levels_.end(), forgetIn);
    for (Journal* running : {history_.open_.get(), history_.span_.get(), history_.aside_.get()}) {
        forgetIn(*running);
    }
    for (const UndoHistory::Records* records : {&history_.done_, &history_.undone_}) {
        for (const auto& record : *records) {
            forgetIn(*record);
        }
    }
}

void ChangeLog::clear() {
    levels_.clear();
    history_.setEnabled(history_.isEnabled());
}

void ChangeLog::startLevel() {
    levels_.emplace_back();
    // The new level has no images yet, so stamps from before it must not count.
    newEpoch();
}

void ChangeLog::commitLevel() {
    // The outermost level has nowhere to go and is dropped; the undo record holds images of its
    // own.
    if (levels_.size() > 1) {
        levels_[levels_.size() - 2].absorb(levels_.back());
    }
    levels_.pop_back();
    newEpoch();
}

void ChangeLog::abortLevel() noexcept {
    Journal level = std::move(levels_.back());
    levels_.pop_back();
    // Erased states first, so that each reader finds the objects that it refers to.
    for (const auto& [id, image] : level) {
        if (AcDbObject* object = ObjectTable::peek(id)) {
            object->erased_ = image.erased;
        }
    }
    // Its destructor also starts the new epoch that the removal of a level calls for.
    const Pause pause(*this);
    // One pass for each rank instead of a sorted list, which would need memory that an abort may
    // lack.
    for (const RestoreRank rank : kRestoreRanks) {
        for (auto& [id, image] : level) {
            if (rankOf(id) == rank) {
                restore(id, image);
            }
        }
    }
}

void ChangeLog::restore(AcDbObjectId id, ObjectImage& image) {
    AcDbObject* object = ObjectTable::peek(id);
    if (id == kHeaderId) {
        AcDbMemoryFiler filer(AcDb::kUndoFiler, std::move(image.fields));
        passOverFailure([&] { database_.header_.dwgIn(filer); });
    } else if (object) {
        passOverFailure([&] { restoreFields(*object, std::move(image.fields)); });
        // Guarded apart from the restoring, so that the change is announced even if that has
        // thrown.
        passOverFailure([&] { object->database()->objects().announceChanged(*object); });
    }
}

bool ChangeLog::isUnchanged(AcDbObjectId id, const ObjectImage& image) {
    ObjectImage present;
    // An image without fields is compared by its erased state alone. If the writer fails, the
    // present fields come out empty and the object counts as changed. Packed images would not
    // match, so they must not come here.
    takeImage(id, !image.fields.empty(), present);
    return present == image;
}

bool ChangeLog::hasChanges(const Journal& journal) {
    const Pause pause(*this);
    return std::any_of(journal.begin(), journal.end(),
                       [&](const auto& entry) { return !isUnchanged(entry.first, entry.second); });
}

void ChangeLog::dropUnchanged(Journal& journal) {
    const Pause pause(*this);
    std::erase_if(journal,
                  [&](const auto& entry) { return isUnchanged(entry.first, entry.second); });
}

std::vector<AcDbObjectId> ChangeLog::swapState(Journal& journal) {
    std::vector<std::pair<RestoreRank, AcDbObjectId>> order;
    order.reserve(journal.size());
    // Ranks and ids are copied out first, so that the order is settled before any reader runs.
    for (const auto& [id, image] : journal) {
        order.emplace_back(rankOf(id), id);
    }
    std::sort(order.begin(), order.end());

    // Erased states first, so that each reader finds the objects that it refers to.
    std::vector<AcDbObjectId> turned;
    turned.reserve(order.size());
    for (const auto& [rank, id] : order) {
        AcDbObject* object = ObjectTable::peek(id);
        ObjectImage& image = journal.at(id);
        // The first attempt has already exchanged all erased states, and doing so again would turn
        // them back. A resumed swap therefore answers an empty list.
        if (!journal.isHalfway && object && object->erased_ != image.erased) {
            std::swap(object->erased_, image.erased);
            turned.push_back(id);
        }
    }

    const Pause pause(*this);
    journal.isHalfway = false;
    for (const auto& [rank, id] : order) {
        AcDbObject* object = ObjectTable::peek(id);
        // One failure does not end the loop. If A succeeds and B runs short, the next call skips A
        // by its `isSwapped` mark and tries B again.
        if ((object || id == kHeaderId) && !swapFields(id, journal.at(id))) {
            journal.isHalfway = true;
        }
        if (object) {
            passOverFailure([&] { object->database()->objects().announceChanged(*object); });
        }
    }
    if (!journal.isHalfway) {
        // The marks serve only to resume. Left standing, they would make the next swap skip every
        // image.
        for (auto& [id, image] : journal) {
            image.isSwapped = false;
        }
    }
    return turned;
}

// Without an object the header is meant, here and in `readFields`, so the caller must first rule
// out ids whose object is missing.
std::string ChangeLog::fieldsOf(AcDbObjectId id) {
    AcDbMemoryFiler filer(AcDb::kUndoFiler);
    const AcDbObject* object = ObjectTable::peek(id);
    const Acad::ErrorStatus status =
        object ? fileOrRunShort(*object, "dwgOutFields", [&] { return object->dwgOut(filer); })
               : database_.header_.dwgOut(filer);
    return status == Acad::eOk ? filer.bytes() : std::string();
}

Acad::ErrorStatus ChangeLog::readFields(AcDbObjectId id, const std::string& fields) {
    AcDbMemoryFiler filer(AcDb::kUndoFiler, fields);
    AcDbObject* object = ObjectTable::peek(id);
    return object ? fileOrRunShort(*object, "dwgInFields", [&] { return object->dwgIn(filer); })
                  : database_.header_.dwgIn(filer);
}

/// False when the memory has run out.
bool ChangeLog::swapFields(AcDbObjectId id, ObjectImage& image) {
    // Either only the erased state counts, or an earlier attempt has finished this image.
    if (image.fields.empty() || image.isSwapped) {
        return true;
    }
    try {
        image.unpack();
        // What an earlier attempt saved is kept, since the object may by now hold half of each
        // state and writing it out again would record that mixture.
        if (image.leaving.empty()) {
            image.leaving = fieldsOf(id);
        }
        const Acad::ErrorStatus status =
            image.leaving == image.fields ? Acad::eOk : readFields(id, image.fields);
        if (status != Acad::eOk) {
            reportFailure(*ObjectTable::peek(id), "cannot be restored", status);
            // A refusal counts as done, because another try would bring nothing new. The image
            // then holds the state that was put back, so swapping again finds nothing to do.
            readFields(id, image.leaving);
        }
    } catch (const std::bad_alloc&) {
        // `leaving` is not cleared here, so that the next attempt or `turnRound` can start from
        // it.
        if (!image.leaving.empty()) {
            passOverFailure([&] { readFields(id, image.leaving); });
        }
        return false;
    }
    // With A in the image and B in the object, the object now has A and the image B. The emptied
    // `leaving` shows that nothing is pending.
    image.fields = std::exchange(image.leaving, {});
    image.isSwapped = true;
    image.pack();
    return true;
}
