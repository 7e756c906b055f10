/*
 * Keeps hide models in nested maps, by database group and then by object handle, and turns them
 * into a blob and back. Work on a single object finds its group through groupKeyOf, which climbs
 * from the object's database through the reference blocks up to the project's drawing. An edit
 * runs in three steps: noteBeforeChange takes down the object's state, forgetObject sets its
 * models aside, and restoreUnchanged puts them back if the object ends as it began. The revision
 * counters move along with these changes, so each method that alters records must adjust them too.
 */
#include "gs/hide/hide_model_store.h"

#include <algorithm>
#include <utility>

#include "platform/host/database/database.h"
#include "platform/host/database/file/bytes.h"
#include "platform/host/database/open_object.h"
#include "platform/host/database/xref/xref.h"
#include "store/undo_filer.h"

// The blob: signature, version and the drawing's own records; the section mark, the number of
// groups and the groups; the end marker. A group is its key, high half first, and its records.
// Records come behind their number, each a `HideModelHeader` and the elements of its model.

namespace {

constexpr std::uint32_t kSignature = 0x5A49524E;    // ZIRN
constexpr std::uint32_t kSectionMark = 0x58524546;  // XREF
constexpr std::uint32_t kEndMarker = 0x4E5A4952;
constexpr std::uint32_t kVersion = 1;

constexpr std::uint64_t kOwnGroup = 0;
constexpr AcGeTol kMatch{0.01};

/// A nested reference has its block record in the reference above it, where the handle may be the
/// same as one in the drawing. So its key has, in the otherwise unused high half, a digest of the
/// key above. Readers that only know handles find no such block and pass the group over.
AcDbHandle nestedKey(AcDbHandle above, AcDbHandle block) {
    constexpr std::uint32_t kScatter = 0x9E3779B1;
    // Block 1F under a top-level reference 2A gets high half 2A and low half 1F. Block 30 below
    // that gets high half 2A * kScatter + 1F, cut to 32 bits, and low half 30. Saved blobs hold
    // these keys, so another formula would leave their nested groups unfindable.
    return {block.low(), above.high() * kScatter + above.low()};
}

bool isNestedKey(AcDbHandle key) {
    return key.high() != 0;
}

bool matches(const HideModelRecord& record, int viewport, const AcGeVector3d& viewDirection,
             const AcGeMatrix3d& modelToWorld) {
    return record.viewport == viewport &&
           (viewDirection.isZeroLength(kMatch) ||
            record.viewDirection.isCodirectionalTo(viewDirection, kMatch)) &&
           record.modelToWorld.isEqualTo(modelToWorld, kMatch);
}

/// Hands each record to `keep`, with the handle of its object.
template <class Keep>
void readRecords(ByteReader& reader, Keep keep) {
    for (auto count = reader.get<std::uint32_t>(); count > 0; --count) {
        const auto header = reader.get<HideModelHeader>();
        // The size is computed in 64 bits, so that a huge count from a damaged blob does not wrap
        // round to a small one.
        const ByteView elements =
            reader.getBytes(std::uint64_t{header.count} * sizeof(GeometryRecord));
        // Stops at the first short read: no partial record is handed on, and a damaged count does
        // not keep the loop going.
        if (reader.failed()) {
            return;
        }
        HideModelRecord record{header.viewport, header.viewDirection, {}, {}};
        static_assert(sizeof record.modelToWorld.entry == sizeof header.inverse);
        std::memcpy(record.modelToWorld.entry, &header.inverse, sizeof header.inverse);
        // A record without elements is still handed on, with an empty model. findModel then
        // returns that model and not null, so "nothing left to draw" differs from "not known".
        if (!elements.empty()) {
            std::memcpy(gm_resize(record.model, header.count).data(), elements.data(),
                        elements.size());
        }
        keep(AcDbHandle(header.handleLow, header.handleHigh), std::move(record));
    }
}

// The object's data as it files itself out, in a form that can be compared for equality.
std::string fieldsOf(const AcDbObject& object) {
    MyUndoFiler filer;
    object.dwgOut(filer);
    return filer.bytes();
}

struct SavedRecord {
    AcDbHandle object;
    // Points into the store's own lists, so it must be used up before the store changes.
    const HideModelRecord* record;
};
using SavedRecords = std::vector<SavedRecord>;

/// Those of the objects that are still there, by viewport and handle.
template <class Group>
SavedRecords livingRecords(const Group& group, const AcDbDatabase& database) {
    SavedRecords living;
    for (const auto& [handle, records] : group) {
        const AcDbObjectId id = database.idOfHandle(AcDbHandle(handle));
        if (id.isNull() || id.isErased()) {
            continue;
        }
        for (const HideModelRecord& record : records) {
            living.push_back({AcDbHandle(handle), &record});
        }
    }
    // The maps have no dependable order, so sorting keeps the blob from depending on it. The
    // stable sort leaves records of one object and viewport oldest first, which decides the one
    // that findModel meets first after loading.
    std::stable_sort(living.begin(), living.end(), [](const SavedRecord& a, const SavedRecord& b) {
        return std::pair(a.record->viewport, a.object.value()) <
               std::pair(b.record->viewport, b.object.value());
    });
    return living;
}

// Must write the same fields in the same order as readRecords takes them.
void writeRecords(ByteWriter& writer, const SavedRecords& records) {
    writer.put(static_cast<std::uint32_t>(records.size()));
    for (const auto& [object, record] : records) {
        const std::span<const GeometryRecord> elements = record->model.records();
        HideModelHeader header;
        header.handleHigh = object.high();
        header.handleLow = object.low();
        header.viewport = record->viewport;
        header.viewDirection = record->viewDirection;
        // Despite the field's name nothing is inverted here: modelToWorld goes in as it is, and
        // readRecords copies it back the same way.
        std::memcpy(static_cast<void*>(&header.inverse), record->modelToWorld.entry,
                    sizeof header.inverse);
        header.count = static_cast<std::uint32_t>(elements.size());
        writer.put(header);
        writer.putBytes(
            {reinterpret_cast<const std::uint8_t*>(elements.data()), elements.size_bytes()});
    }
}

}  // namespace

HideModelStore::HideModelStore(AcDbDatabase* database, std::span<const std::uint8_t> blob)
    : database_(database) {
    // Without a database load is not even tried. If it fails halfway, clear drops the records
    // already taken in, so no partly filled store remains.
    if (!database_ || !load(blob)) {
        clear();
    }
}

bool HideModelStore::load(std::span<const std::uint8_t> blob) {
    ByteReader reader(blob);
    // The two reads depend on || evaluating its left side first.
    if (reader.get<std::uint32_t>() != kSignature || reader.get<std::uint32_t>() != kVersion) {
        return false;
    }
    readRecords(reader, [&](AcDbHandle object, HideModelRecord&& record) {
        // The drawing's own handles can be checked now; those of objects in references are only
        // checked by livingRecords when saving.
        if (!database_->idOfHandle(object).isNull()) {
            groups_[kOwnGroup][object.value()].push_back(std::move(record));
        }
    });

    if (reader.get<std::uint32_t>() != kSectionMark) {
        return false;
    }
    for (auto count = reader.get<std::uint32_t>(); count > 0 && !reader.failed(); --count) {
        // Read in a statement of its own, because the order in which two arguments are evaluated
        // is not fixed.
        const auto high = reader.get<std::uint32_t>();
        const AcDbHandle key(reader.get<std::uint32_t>(), high);
        // References are loaded after their drawing, so nested ones cannot be looked up yet.
        const bool isWanted = isNestedKey(key) || !database_->idOfHandle(key).isNull();
        // An unwanted group is read all the same, to bring the reader to the next one.
        readRecords(reader, [&](AcDbHandle object, HideModelRecord&& record) {
            if (isWanted) {
                groups_[key.value()][object.value()].push_back(std::move(record));
            }
        });
    }
    // Bytes left over behind the end marker count as damage too.
    return reader.get<std::uint32_t>() == kEndMarker && reader.rest().empty();
}

std::vector<std::uint8_t> HideModelStore::save() const {
    SavedRecords own;
    std::vector<std::pair<AcDbHandle, SavedRecords>> references;
    // Goes by the graph and not by the groups, because livingRecords needs the database behind
    // each key. An empty store skips the graph and writes only the frame, with both counts zero.
    for (const AcDbXrefGraphNode& node :
         groups_.empty() ? AcDbXrefGraph() : xrefGraphOf(*database_)) {
        const std::optional<std::uint64_t> key = groupKeyOf(node.database);
        const auto group = key ? groups_.find(*key) : groups_.end();
        if (group == groups_.end()) {
            continue;
        }
        SavedRecords records = livingRecords(group->second, *node.database);
        if (*key == kOwnGroup) {
            own = std::move(records);
        } else if (!records.empty()) {
            references.emplace_back(*key, std::move(records));
        }
    }

    ByteWriter writer;
    writer.put(kSignature);
    writer.put(kVersion);
    writeRecords(writer, own);
    writer.put(kSectionMark);
    writer.put(static_cast<std::uint32_t>(references.size()));
    for (const auto& [key, records] : references) {
        writer.put(key.high());
        writer.put(key.low());
        writeRecords(writer, records);
    }
    writer.put(kEndMarker);
    return {writer.bytes().begin(), writer.bytes().end()};
}

// Calls itself for the database that holds the reference's block. It ends at the project's
// database with kOwnGroup, or at a null database with nothing, and that nothing is passed down to
// the caller.
std::optional<std::uint64_t> HideModelStore::groupKeyOf(const AcDbDatabase* database) const {
    if (!database) {
        return std::nullopt;
    }
    if (database == database_) {
        return kOwnGroup;
    }
    const AcDbObjectId block = database->xrefBlockId();
    const std::optional<std::uint64_t> above = groupKeyOf(block.database());
    if (!above) {
        return std::nullopt;
    }
    return (*above == kOwnGroup ? block.handle() : nestedKey(AcDbHandle(*above), block.handle()))
        .value();
}

// Creates no entries. The list it returns may be empty, because forgetting clears a list but
// leaves it in the map.
const HideModelStore::Records* HideModelStore::recordsOf(const AcDbObject* object) const {
    const std::optional<std::uint64_t> key = groupKeyOf(object ? object->database() : nullptr);
    const auto group = key ? groups_.find(*key) : groups_.end();
    if (group == groups_.end()) {
        return nullptr;
    }
    const auto found = group->second.find(object->handle().value());
    return found == group->second.end() ? nullptr : &found->second;
}

HideModelStore::Records* HideModelStore::recordsOf(const AcDbObject* object) {
    return const_cast<Records*>(std::as_const(*this).recordsOf(object));
}

const gm_model* HideModelStore::findModel(const AcDbObject* object, int viewport,
                                          const AcGeVector3d& viewDirection,
                                          const AcGeMatrix3d& modelToWorld) const {
    if (const Records* records = recordsOf(object)) {
        for (const HideModelRecord& record : *records) {
            if (matches(record, viewport, viewDirection, modelToWorld)) {
                return &record.model;
            }
        }
    }
    return nullptr;
}

void HideModelStore::storeModel(const AcDbObject* object, int viewport,
                                const AcGeVector3d& viewDirection, const gm_model& model,
                                const AcGeMatrix3d& worldToModel) {
    const std::optional<std::uint64_t> key = groupKeyOf(object ? object->database() : nullptr);
    if (!key) {
        return;
    }
    // Copied first: the model may be the very one that is replaced.
    HideModelRecord fresh{viewport, viewDirection, worldToModel.inverse(), GeometryModel(model)};
    Records& records = groups_[*key][object->handle().value()];
    // Takes the first match, the same one that findModel would return. A zero direction therefore
    // replaces the oldest record with this viewport and matrix, whatever its direction. The new
    // record goes to the end, which keeps the list oldest first.
    const auto replaced = std::find_if(records.begin(), records.end(), [&](const auto& record) {
        return matches(record, viewport, viewDirection, fresh.modelToWorld);
    });
    if (replaced != records.end()) {
        records.erase(replaced);
    }
    records.push_back(std::move(fresh));
    ++revision_;
    ++passRevision_;
}

bool HideModelStore::hasModelsIn(int viewport) const {
    // The records themselves must be looked at, since groups and lists stay in the maps after they
    // are emptied.
    const auto isThere = [&](const HideModelRecord& record) { return record.viewport == viewport; };
    for (const auto& [key, group] : groups_) {
        for (const auto& [handle, records] : group) {
            if (std::ranges::any_of(records, isThere)) {
                return true;
            }
        }
    }
    return false;
}

void HideModelStore::noteBeforeChange(const AcDbObject& object) {
    const Records* records = recordsOf(&object);
    // The first note of an edit stands, since a later one would already hold changed fields.
    // Objects without models are passed over, which spares filing them out.
    if (records && !records->empty() && !noted_.contains(object.objectId())) {
        noted_.emplace(object.objectId(), NotedObject{fieldsOf(object), {}});
    }
}

void HideModelStore::restoreUnchanged() {
    // The notes are taken out before the loop, so the next edit starts with none.
    for (auto& [id, noted] : std::exchange(noted_, {})) {
        const AcDbObjectPointer<AcDbObject> object(id, AcDb::kForRead, /*openErased=*/true);
        Records* records = noted.forgotten.empty() ? nullptr : recordsOf(object.get());
        // A list that is no longer empty holds models made since, and these are not overwritten.
        // An object that could not be opened has no records here and is passed over.
        if (records && records->empty() && fieldsOf(*object) == noted.fields) {
            *records = std::move(noted.forgotten);
            // Takes back what forgetObject added: with three models, 40 became 43 and is 40 again,
            // so the project sees no change.
            revision_ -= records->size();
        }
    }
}

void HideModelStore::forgetObject(const AcDbObject* object) {
    Records* records = recordsOf(object);
    if (!records) {
        return;
    }
    // passRevision_ is left alone here, as this loss comes from an edit of a single object.
    revision_ += records->size();
    Records forgotten = std::exchange(*records, {});
    // What was made since the first time shows the object as it has become.
    if (const auto noted = noted_.find(object->objectId());
        noted != noted_.end() && noted->second.forgotten.empty()) {
        noted->second.forgotten = std::move(forgotten);
    }
}

void HideModelStore::forgetObjectInViewport(const AcDbObject* object, int viewport) {
    if (Records* records = recordsOf(object)) {
        // What goes here is not set aside in the notes, so restoreUnchanged does not bring it
        // back.
        revision_ += std::erase_if(*records,
                                   [&](const auto& record) { return record.viewport == viewport; });
    }
}

template <class Predicate>
void HideModelStore::forgetIf(Predicate isStale) {
    for (auto& [key, group] : groups_) {
        for (auto& [handle, records] : group) {
            const std::size_t gone = std::erase_if(records, isStale);
            revision_ += gone;
            passRevision_ += gone;
        }
    }
    // Models set aside during an edit must go as well, or restoreUnchanged would revive them. They
    // are not counted again: if one of three goes, 43 falls back only to 41, which still tells of
    // the loss.
    for (auto& [id, noted] : noted_) {
        std::erase_if(noted.forgotten, isStale);
    }
}

void HideModelStore::forgetViewport(int viewport) {
    forgetIf([&](const HideModelRecord& record) { return record.viewport == viewport; });
}

void HideModelStore::clear() {
    // Counts groups, not records: enough to move both counters whenever there was a group, while
    // clearing an empty store leaves them as they are.
    revision_ += groups_.size();
    passRevision_ += groups_.size();
    groups_.clear();
    noted_.clear();
}

void HideModelStore::keepViewports(const std::set<int>& viewports) {
    // An empty set forgets the models of all viewports.
    forgetIf([&](const HideModelRecord& record) { return !viewports.contains(record.viewport); });
}
