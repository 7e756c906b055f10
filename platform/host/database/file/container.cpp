/*
 * Lays out classes, header values and records as the bytes of a drawing file, and checks and reads
 * such bytes again. Front, handle index, records and trailer follow one another. A record carries
 * the index that addClass gave, so its class is added first, and finish builds front and trailer
 * when counts and sizes are known. The reader's open works inwards from the total size to the
 * front, the single records and at last their owners; each step relies on what the earlier ones
 * proved. Header values and records stay views into the caller's bytes.
 */
#include "platform/host/database/file/container.h"

#include <zlib.h>

#include <algorithm>
#include <array>
#include <cstdio>
#include <numeric>

namespace {

constexpr std::array<std::uint8_t, 8> kMagic = {'A', 'C', 'H', 'O', 'S', 'T', '\r', '\n'};
constexpr std::array<std::uint8_t, 4> kRealDwgMagic = {'A', 'C', '1', '0'};
constexpr std::uint32_t kContainerVersion = 1;
// A portion is 1,048,576 bytes. A record larger than that gets a portion which grows to hold it.
constexpr std::size_t kPortionSize = 1 << 20;
/// Leaves the handles that a drawing will still hand out far from running over.
constexpr std::uint64_t kHandleLimit = std::uint64_t{1} << 62;

using Checksum = std::uint32_t;

struct [[gnu::packed]] IndexEntry {
    std::uint64_t handle;
    // Counted from the first record, not from the start of the file. No length is stored, because
    // a record ends where the next one begins.
    std::uint64_t offset;
};

// Copied to and from the file as it lies in memory. Without packing, the handle would be aligned
// to 8 bytes and four bytes of padding would enter the format.
struct [[gnu::packed]] RecordHead {
    std::uint32_t classIndex;
    std::uint64_t handle;
    std::uint64_t owner;
    std::uint32_t referenceCount;
    std::uint32_t extendedDataSize;
    std::uint32_t fieldsSize;
    std::uint32_t graphicsSize;

    // With two references, 10 bytes of fields and nothing else, this is 36 + 10 + 10 + 4 = 60. The
    // sum is made in 64 bits, so that damaged counts cannot wrap round to a fitting length.
    std::uint64_t recordSize() const {
        return sizeof(RecordHead) + std::uint64_t{referenceCount} * sizeof(StoredReference) +
               extendedDataSize + fieldsSize + graphicsSize + sizeof(Checksum);
    }
};

struct [[gnu::packed]] Trailer {
    std::uint64_t fileSize;
    Checksum frontChecksum;
};

static_assert(sizeof(StoredReference) == 5 && sizeof(IndexEntry) == 16);
static_assert(sizeof(RecordHead) == 36 && sizeof(Trailer) == 12);

// Passing an earlier result continues it, as if both blocks were one. Empty bytes return early
// because zlib answers 0 for a null buffer, which would lose the sum so far.
Checksum checksumOf(ByteView bytes, Checksum ofBytesBefore = 0) {
    return bytes.empty() ? ofBytesBefore : crc32_z(ofBytesBefore, bytes.data(), bytes.size());
}

bool beginsWith(ByteView bytes, ByteView start) {
    return bytes.size() >= start.size() && std::equal(start.begin(), start.end(), bytes.begin());
}

FileFault damage(std::string reason) {
    return {Acad::eDamagedData, std::move(reason)};
}

FileFault damagedObject(std::uint64_t handle, const char* what) {
    char name[32];
    std::snprintf(name, sizeof name, "object %llX ", static_cast<unsigned long long>(handle));
    return damage(name + std::string(what));
}

}  // namespace

bool referencesFit(std::span<const StoredReference> references, std::size_t fieldsSize) {
    // The first offset that the next handle may take. With offsets 0 and 8 it ends at 16, which
    // fits fields of 20 bytes; offsets 0 and 4 overlap and are refused. As offsets only rise,
    // checking the last end against the size is enough.
    std::uint64_t firstFree = 0;
    for (const StoredReference& reference : references) {
        if (reference.kind >= StoredReference::kKindCount || reference.offset < firstFree) {
            return false;
        }
        firstFree = reference.offset + sizeof(StoredRecord::handle);
    }
    return firstFree <= fieldsSize;
}

// Equal classes share one index. Add a class only for an object that follows: readFront limits the
// class count by the number of objects for which the file has room.
std::uint32_t ContainerWriter::addClass(StoredClass storedClass) {
    const auto known = std::find(classes_.begin(), classes_.end(), storedClass);
    // Taken before push_back, which may invalidate the iterator. For a new class it equals the old
    // size, which is where the class will stand.
    const auto index = static_cast<std::uint32_t>(known - classes_.begin());
    if (known == classes_.end()) {
        classes_.push_back(std::move(storedClass));
    }
    return index;
}

void ContainerWriter::addRecord(const StoredRecord& record) {
    const RecordHead head{record.classIndex,
                          record.handle,
                          record.owner,
                          static_cast<std::uint32_t>(record.references.size()),
                          static_cast<std::uint32_t>(record.extendedData.size()),
                          static_cast<std::uint32_t>(record.fields.size()),
                          static_cast<std::uint32_t>(record.graphics.size())};
    // A portion holding 1,000,000 bytes does not take a record of 60,000; a new one is begun, and
    // the full one is not copied again.
    if (records_.empty() || records_.back().size() + head.recordSize() > kPortionSize) {
        records_.emplace_back().reserve(kPortionSize);
    }
    ByteWriter& portion = records_.back();
    const std::size_t start = portion.size();
    portion.put(head);
    portion.putBytes({reinterpret_cast<const std::uint8_t*>(record.references.data()),
                      record.references.size_bytes()});
    portion.putBytes(record.extendedData);
    portion.putBytes(record.fields);
    portion.putBytes(record.graphics);
    // Covers this record alone, from its head on, and not what the portion held before.
    portion.put(checksumOf(portion.bytes().subspan(start)));

    // The offset is the total before this record is added: 0 for the first, and 60 for the second
    // if the first has 60 bytes. The order of both lines matters.
    index_.put(IndexEntry{record.handle, recordsSize_});
    recordsSize_ += head.recordSize();
}

// Appends to members that it does not clear, so a second call would file the front twice. The
// order of the fields here is the order in which open and readFront take them.
std::vector<ByteView> ContainerWriter::finish(std::uint64_t nextHandle, ByteView headerValues) {
    front_.put(kMagic);
    front_.put(kContainerVersion);
    front_.put(nextHandle);
    front_.put(static_cast<std::uint32_t>(headerValues.size()));
    front_.putBytes(headerValues);
    front_.put(static_cast<std::uint32_t>(classes_.size()));
    for (const StoredClass& storedClass : classes_) {
        front_.putText(storedClass.name);
        front_.putText(storedClass.dxfName);
        front_.putText(storedClass.applicationName);
        front_.put(std::uint8_t{storedClass.isEntity});
    }
    front_.put(static_cast<std::uint32_t>(index_.size() / sizeof(IndexEntry)));

    // The size includes the trailer itself. The checksum runs on from the front into the index, so
    // the reader can compute it over both in one go.
    trailer_.put(Trailer{front_.size() + index_.size() + recordsSize_ + sizeof(Trailer),
                         checksumOf(index_.bytes(), checksumOf(front_.bytes()))});

    std::vector<ByteView> pieces{front_.bytes(), index_.bytes()};
    for (const ByteWriter& portion : records_) {
        pieces.push_back(portion.bytes());
    }
    pieces.push_back(trailer_.bytes());
    return pieces;
}

std::optional<FileFault> ContainerReader::open(ByteView file) {
    if (beginsWith(file, kRealDwgMagic)) {
        return FileFault{Acad::eNotADrawing, "it is a real DWG file, which this host cannot read"};
    }
    if (!beginsWith(file, kMagic)) {
        return FileFault{Acad::eNotADrawing, "it is not a drawing"};
    }
    ByteReader reader(file.subspan(kMagic.size()));
    if (const auto version = reader.get<std::uint32_t>(); version > kContainerVersion) {
        return FileFault{Acad::eNotADrawing, "a newer host has written it (container version " +
                                                 std::to_string(version) + ")"};
    }
    // If fewer than 12 bytes are left, the trailer reads as zeros, and a size of 0 never equals
    // that of a file with the magic in it. Past this test the trailer can therefore be cut off
    // without underflow.
    const ByteView rest = reader.rest();
    const auto trailer =
        ByteReader(rest.last(std::min(rest.size(), sizeof(Trailer)))).get<Trailer>();
    if (trailer.fileSize != file.size()) {
        return damage("it is cut short, or has bytes behind its end");
    }

    // The checksum can be compared only after readFront has found where the index ends. So
    // readFront has to cope with counts that are still unproved.
    reader = ByteReader(rest.first(rest.size() - sizeof(Trailer)));
    if (auto fault = readFront(reader)) {
        return fault;
    }
    records_ = reader.rest();
    const ByteView front = file.first(file.size() - records_.size() - sizeof(Trailer));
    if (checksumOf(front) != trailer.frontChecksum) {
        return damage("its header has a wrong checksum");
    }
    if (auto fault = checkRecords()) {
        return fault;
    }
    sortByHandle();
    return checkOwnership();
}

std::optional<FileFault> ContainerReader::readFront(ByteReader& reader) {
    nextHandle_ = reader.get<std::uint64_t>();
    headerValues_ = reader.getBytes(reader.get<std::uint32_t>());
    if (reader.failed() || nextHandle_ > kHandleLimit) {
        return damage("its header values are damaged");
    }

    // Every class has an object, so a count that the file cannot hold is refused unread.
    const auto classCount = reader.get<std::uint32_t>();
    // This is 16 + 36 + 4 = 56 bytes, so 5,600 remaining bytes allow at most 100 classes.
    const std::size_t smallestObject = sizeof(IndexEntry) + sizeof(RecordHead) + sizeof(Checksum);
    if (classCount > reader.rest().size() / smallestObject) {
        return damage("its class table is longer than the file");
    }
    classes_.clear();
    for (std::uint32_t i = 0; i < classCount && !reader.failed(); ++i) {
        // Braces evaluate their parts from left to right, which keeps the reads in the order of
        // the file. Arguments in parentheses would not promise that.
        classes_.push_back({std::string(reader.getText()), std::string(reader.getText()),
                            std::string(reader.getText()), reader.get<std::uint8_t>() != 0});
    }
    if (reader.failed()) {
        return damage("its class table is longer than the file");
    }

    recordCount_ = reader.get<std::uint32_t>();
    index_ = reader.getBytes(recordCount_ * sizeof(IndexEntry));
    if (reader.failed()) {
        return damage("its handle index is longer than the file");
    }
    return std::nullopt;
}

std::optional<FileFault> ContainerReader::checkRecords() const {
    // Without records, offsetAt(0) is the size of the record area, so an empty drawing passes only
    // if nothing lies between index and trailer.
    if (offsetAt(0) != 0) {
        return damage("its handle index does not match its objects");
    }
    for (std::size_t position = 0; position < recordCount_; ++position) {
        if (auto fault = checkRecord(position)) {
            return fault;
        }
    }
    return std::nullopt;
}

// The extent is proved before the bytes are viewed, and the length before recordAt splits them by
// the counts in the head.
std::optional<FileFault> ContainerReader::checkRecord(std::size_t position) const {
    const std::uint64_t handle = handleAt(position);
    const std::uint64_t end = offsetAt(position + 1);
    // The start was bounded as the end of the record before, or is 0, so adding to it cannot
    // overflow. A record starting at 60 must end at 100 or later.
    if (end > records_.size() || end < offsetAt(position) + sizeof(RecordHead) + sizeof(Checksum)) {
        return damagedObject(handle, "lies outside the file");
    }
    const ByteView bytes = recordBytesAt(position);
    if (checksumOf(bytes.first(bytes.size() - sizeof(Checksum))) !=
        ByteReader(bytes.last(sizeof(Checksum))).get<Checksum>()) {
        return damagedObject(handle, "has a wrong checksum");
    }
    const auto head = ByteReader(bytes).get<RecordHead>();
    if (head.recordSize() != bytes.size()) {
        return damagedObject(handle, "has a wrong length");
    }
    // The handle stands in index and head, and both must agree because sorting and searching use
    // the index alone. Zero is kept for having no owner.
    if (head.handle != handle || handle == 0 || handle >= nextHandle_) {
        return damagedObject(handle, "has a wrong handle");
    }
    if (head.classIndex >= classes_.size()) {
        return damagedObject(handle, "has no class");
    }
    if (!referencesFit(recordAt(position).references, head.fieldsSize)) {
        return damagedObject(handle, "has a damaged list of references");
    }
    return std::nullopt;
}

void ContainerReader::sortByHandle() {
    const auto byHandle = [this](std::uint32_t a, std::uint32_t b) {
        return handleAt(a) < handleAt(b);
    };
    positionsByHandle_.resize(recordCount_);
    std::iota(positionsByHandle_.begin(), positionsByHandle_.end(), 0);
    // Handles come in a few long rising runs, so merging the runs takes a few passes.
    const auto end = positionsByHandle_.end();
    // Each pass merges neighbouring runs in pairs. Handles 5 7 2 9 1 become 2 5 7 9 1, then 1 2 5
    // 7 9. A pass whose first pair reaches the end leaves one run and is the last.
    for (bool merged = true; merged;) {
        merged = false;
        for (auto first = positionsByHandle_.begin(); first != end;) {
            const auto middle = std::is_sorted_until(first, end, byHandle);
            const auto last = std::is_sorted_until(middle, end, byHandle);
            std::inplace_merge(first, middle, last, byHandle);
            merged = merged || last != end;
            first = last;
        }
    }
}

/// Handles are unique, and an owner stands before what it owns, which also rules out circles.
std::optional<FileFault> ContainerReader::checkOwnership() const {
    const auto handleOf = [this](std::uint32_t position) { return handleAt(position); };
    const auto twice = std::ranges::adjacent_find(positionsByHandle_, {}, handleOf);
    if (twice != positionsByHandle_.end()) {
        return damagedObject(handleAt(*twice), "is there twice");
    }

    // Siblings often follow each other, so the last owner found is remembered. It needs no new
    // search, since it stands before every later position too.
    std::uint64_t soundOwner = 0;
    for (std::size_t position = 0; position < recordCount_; ++position) {
        const std::uint64_t owner = recordAt(position).owner;
        if (owner == 0 || owner == soundOwner) {
            continue;
        }
        const auto found = std::ranges::lower_bound(positionsByHandle_, owner, {}, handleOf);
        // An owner at the record's own position or behind it is refused, even if its handle
        // exists.
        if (found == positionsByHandle_.end() || handleAt(*found) != owner || *found >= position) {
            return damagedObject(handleAt(position), "has no owner");
        }
        soundOwner = owner;
    }
    return std::nullopt;
}

std::uint64_t ContainerReader::handleAt(std::size_t position) const {
    // Copied out, because the texts in front of the index have any length and an entry may lie
    // unaligned.
    return ByteReader(index_.subspan(position * sizeof(IndexEntry))).get<IndexEntry>().handle;
}

std::uint64_t ContainerReader::offsetAt(std::size_t position) const {
    // The place behind the last record, so that its end needs no special case in the callers.
    if (position == recordCount_) {
        return records_.size();
    }
    return ByteReader(index_.subspan(position * sizeof(IndexEntry))).get<IndexEntry>().offset;
}

ByteView ContainerReader::recordBytesAt(std::size_t position) const {
    return records_.subspan(offsetAt(position), offsetAt(position + 1) - offsetAt(position));
}

StoredRecord ContainerReader::recordAt(std::size_t position) const {
    ByteReader reader(recordBytesAt(position));
    const auto head = reader.get<RecordHead>();
    const ByteView references = reader.getBytes(head.referenceCount * sizeof(StoredReference));
    // The views are taken in the order of the file, which the braces guarantee. StoredReference is
    // packed and has an alignment of 1, so its span may begin at any address.
    return {head.classIndex,
            head.handle,
            head.owner,
            {reinterpret_cast<const StoredReference*>(references.data()), head.referenceCount},
            reader.getBytes(head.extendedDataSize),
            reader.getBytes(head.fieldsSize),
            reader.getBytes(head.graphicsSize)};
}
