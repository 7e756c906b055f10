/*
 * Keeps typed values in one vector sorted by id, where the id alone fixes the type of its value.
 * Getters look a value up through `findTyped` and setters make room through `createTyped`; both
 * compare the kind of the id with the kind asked for, so a setter of the wrong kind returns false
 * and leaves the store as it was. Filing walks the same vector and writes ids and values without
 * their kinds, so reading derives the kind from the id before it can read the value.
 */
#include "store/variable_store.h"

#include <algorithm>
#include <array>

#include "platform/libraries/qgeom/model.h"
#include "store/filing.h"
#include "store/variable_values.h"

using enum VariableKind;

// The value must hold the alternative that belongs to the kind of `id`: `put` and the filing code
// select by it without a further check. `createTyped` sees to this by assigning the blank value of
// the kind.
struct QVar2::Entry {
    std::int32_t id = 0;
    dataType value;

    bool operator==(const Entry&) const = default;
};

namespace {

// The kinds run without a gap from `kNone` at 0, so the number of the last one, 26, is also the
// count of real kinds. A kind added behind it must take its place here.
constexpr int kKindCount = static_cast<int>(kSoftPointerIdArray);

// Adding 1 skips `kNone`: element 0 is the blank byte, element 5 the blank string.
template <int... Index>
auto blankValuesOfAllKinds(std::integer_sequence<int, Index...>) {
    return std::array{QVar2::dataType(blankValueOf<static_cast<VariableKind>(Index + 1)>())...};
}

// The table is built at the first call. `kNone` must be turned away beforehand: 0 - 1 wraps round
// to a huge index, and `at` throws.
const QVar2::dataType& blankValue(VariableKind kind) {
    static const auto kBlanks =
        blankValuesOfAllKinds(std::make_integer_sequence<int, kKindCount>());
    return kBlanks.at(static_cast<std::size_t>(kind) - 1);
}

/// Where the entry of that id stands, or would stand.
auto placeOf(auto& entries, std::int32_t id) {
    // A binary search, which relies on the entries being sorted. With 1000, 6000 and 6020 stored,
    // 6001 gives the place of 6020, so a caller must still compare the id found.
    return std::partition_point(entries.begin(), entries.end(),
                                [id](const auto& entry) { return entry.id < id; });
}

template <VariableKind Kind>
const HeldValue<Kind>* valueIn(const QVar2& store, std::int32_t id) {
    // `get_if` passes a null pointer through, so a missing variable and one of another kind both
    // end as null.
    return std::get_if<HeldValue<Kind>>(store.findTyped(id, Kind));
}

// Overwrites `value` even when the variable is missing, so a default that the caller put there
// beforehand is lost. The result alone tells a missing variable from a stored blank.
template <VariableKind Kind>
bool fetch(const QVar2& store, std::int32_t id, VariableValue<Kind>& value) {
    const HeldValue<Kind>* held = valueIn<Kind>(store, id);
    value = held ? static_cast<VariableValue<Kind>>(*held) : VariableValue<Kind>();
    return held != nullptr;
}

// Unlike `fetch`, this adds to what `values` already holds and leaves it alone when the variable
// is missing. A caller who wants just the stored elements must pass an empty vector.
template <VariableKind Kind>
bool fetchAppending(const QVar2& store, std::int32_t id, HeldValue<Kind>& values) {
    const HeldValue<Kind>* held = valueIn<Kind>(store, id);
    if (held) {
        values.insert(values.end(), held->begin(), held->end());
    }
    return held != nullptr;
}

// `createTyped` has set the blank value of this kind, so `std::get` finds the right alternative
// whatever stood there before. Taking `value` by value keeps it intact even if it was copied from
// the entry being reset.
template <VariableKind Kind>
bool put(QVar2& store, std::int32_t id, HeldValue<Kind> value) {
    QVar2::dataType* held = store.createTyped(id, Kind);
    if (held) {
        std::get<HeldValue<Kind>>(*held) = std::move(value);
    }
    return held != nullptr;
}

// The array kinds are needed because the elements of an id array are filed under the kind of the
// whole array. The default serves the two soft pointer kinds; the other kinds hold no ids and do
// not come here.
AcDb::ReferenceType referenceTypeOf(VariableKind kind) {
    switch (kind) {
        case kHardOwnerId:
        case kHardOwnerIdArray:
            return AcDb::kHardOwnershipRef;
        case kHardPointerId:
        case kHardPointerIdArray:
            return AcDb::kHardPointerRef;
        case kSoftOwnerId:
        case kSoftOwnerIdArray:
            return AcDb::kSoftOwnershipRef;
        default:
            return AcDb::kSoftPointerRef;
    }
}

/// Files the value of one variable. A byte block and an array of bytes have the same form.
struct ValueWriter {
    AcDbDwgFiler& filer;
    TextEncoding encoding;
    VariableKind kind;

    void operator()(RawValue auto number) const { writeRaw(filer, number); }
    void operator()(const ustr& text) const { writeUString(filer, text, encoding); }
    void operator()(const AcGePoint3d& point) const { filer.writePoint3d(point); }
    void operator()(const AcGeVector3d& vector) const { filer.writeVector3d(vector); }
    void operator()(AcDbObjectId id) const { filer.writeId(referenceTypeOf(kind), id); }
    void operator()(const ByteBlock& block) const { writeRawArray<std::int32_t>(filer, block); }

    // Elements go through the same visitor, so an array of texts or blocks writes its own count
    // and then each element in its usual form.
    template <class Element>
    void operator()(const std::vector<Element>& elements) const {
        writeCount<std::int32_t>(filer, elements.size());
        for (const Element& element : elements) {
            (*this)(element);
        }
    }
};

// The exact mirror of `ValueWriter`: a change to the form of a value must be made in both. The
// overload is chosen by what the variant holds already, so it must be given a blank of the right
// kind.
struct ValueReader {
    AcDbDwgFiler& filer;
    TextEncoding encoding;
    VariableKind kind;

    void operator()(RawValue auto& number) const { readRaw(filer, number); }
    void operator()(ustr& text) const { readUString(filer, text, encoding); }
    void operator()(AcGePoint3d& point) const { filer.readPoint3d(point); }
    void operator()(AcGeVector3d& vector) const { filer.readVector3d(vector); }
    void operator()(AcDbObjectId& id) const { filer.readId(referenceTypeOf(kind), id); }
    void operator()(ByteBlock& block) const { readRawArray<std::int32_t>(filer, block); }

    template <class Element>
    void operator()(std::vector<Element>& elements) const {
        // An empty text or block is its count alone.
        constexpr std::size_t kSmallest =
            std::is_trivially_copyable_v<Element> ? sizeof(Element) : sizeof(std::int32_t);
        // `kSmallest` is the least room one element takes in the file, 8 bytes for a double and 4
        // for a text, for judging the count before the vector grows to it.
        elements.resize(readCount<std::int32_t>(filer, kSmallest));
        for (Element& element : elements) {
            (*this)(element);
        }
    }
};

}  // namespace

// `Entry` is complete only in this file, and copying or destroying a vector of entries needs the
// complete type, so these are defaulted here and not in the class.
QVar2::QVar2() = default;
QVar2::QVar2(const QVar2& other) = default;
QVar2::QVar2(QVar2&& other) noexcept = default;
QVar2& QVar2::operator=(const QVar2& other) = default;
QVar2& QVar2::operator=(QVar2&& other) noexcept = default;
QVar2::~QVar2() = default;

// Both sides are sorted by id, so the order in which values were set makes no difference. A stored
// blank is not equal to a missing variable, and a store holding a NaN differs even from its own
// copy.
bool QVar2::operator==(const QVar2& other) const {
    return entries_ == other.entries_;
}

bool QVar2::empty() const {
    return entries_.empty();
}

// The ids come in ascending order.
std::vector<std::int32_t> QVar2::ids() const {
    std::vector<std::int32_t> ids;
    for (const Entry& entry : entries_) {
        ids.push_back(entry.id);
    }
    return ids;
}

bool QVar2::exists(std::int32_t id) const {
    return findTyped(id, typeOf(id)) != nullptr;
}

void QVar2::erase(std::int32_t id) {
    // For a missing id `placeOf` gives the next entry or the end, so without this test another
    // variable would be erased.
    if (exists(id)) {
        entries_.erase(placeOf(entries_, id));
    }
}

void QVar2::clear() {
    entries_.clear();
}

// Variables already present keep their values, even blank ones. `createTyped` cannot return null
// here, since an id without a kind never gets into a store.
void QVar2::insertCopies(const QVar2& other) {
    for (const Entry& entry : other.entries_) {
        if (!exists(entry.id)) {
            *createTyped(entry.id, typeOf(entry.id)) = entry.value;
        }
    }
}

// The pointer leads into the vector and holds only until a variable is added or erased.
const QVar2::dataType* QVar2::findTyped(std::int32_t id, VariableKind kind) const {
    const auto place = placeOf(entries_, id);
    const bool found = typeOf(id) == kind && place != entries_.end() && place->id == id;
    return found ? &place->value : nullptr;
}

QVar2::dataType* QVar2::createTyped(std::int32_t id, VariableKind kind) {
    // `kNone` needs its own test: an id without a kind would match it, and `blankValue` would
    // throw. For 6020 with `kInt32` the result is null and a text stored there stays.
    if (kind == kNone || typeOf(id) != kind) {
        return nullptr;
    }
    auto place = placeOf(entries_, id);
    if (place == entries_.end() || place->id != id) {
        // Inserting at the place found keeps the vector sorted, as `placeOf` requires.
        place = entries_.insert(place, Entry{id});
    }
    // An existing value is reset as well, so the caller starts from a blank in either case.
    place->value = blankValue(kind);
    return &place->value;
}

bool QVar2::getByte(std::int32_t id, std::uint8_t& value) const {
    return fetch<kByte>(*this, id, value);
}

bool QVar2::getInt16(std::int32_t id, std::int16_t& value) const {
    return fetch<kInt16>(*this, id, value);
}

bool QVar2::getInt32(std::int32_t id, std::int32_t& value) const {
    return fetch<kInt32>(*this, id, value);
}

bool QVar2::getFloat(std::int32_t id, float& value) const {
    return fetch<kFloat>(*this, id, value);
}

bool QVar2::getDouble(std::int32_t id, double& value) const {
    return fetch<kDouble>(*this, id, value);
}

bool QVar2::getString(std::int32_t id, ustr& text) const {
    return fetch<kString>(*this, id, text);
}

// A missing text is copied as an empty one, so the result is needed to tell the two apart.
bool QVar2::getStringBuffer(std::int32_t id, std::span<char16_t> buffer) const {
    const ustr* text = valueIn<kString>(*this, id);
    QM_wcscpy_s(buffer, text ? std::u16string_view(*text) : std::u16string_view());
    return text != nullptr;
}

bool QVar2::getPoint(std::int32_t id, AcGePoint3d& point) const {
    return fetch<kPoint>(*this, id, point);
}

bool QVar2::getVector(std::int32_t id, AcGeVector3d& vector) const {
    return fetch<kVector>(*this, id, vector);
}

bool QVar2::getBytes(std::int32_t id, void* buffer, std::size_t size) const {
    return copyBlockOut(valueIn<kBytes>(*this, id), buffer, size);
}

// An empty block gives 0, a missing one -1.
int QVar2::getBytesLength(std::int32_t id) const {
    const ByteBlock* block = valueIn<kBytes>(*this, id);
    return block ? static_cast<int>(block->size()) : -1;
}

// A missing variable leaves `model` untouched, but a block that is not a whole number of records,
// say two and a half, empties it and returns false.
bool QVar2::getGeometryRecords(std::int32_t id, gm_model& model) const {
    const ByteBlock* block = valueIn<kBytes>(*this, id);
    if (!block) {
        return false;
    }
    gm_empty(model);
    if (block->size() % sizeof(GeometryRecord) != 0) {
        return false;
    }
    const std::span records = gm_resize(model, block->size() / sizeof(GeometryRecord));
    return copyBlockOut(block, records.data(), records.size_bytes());
}

bool QVar2::getHardPointerId(std::int32_t id, AcDbObjectId& target) const {
    return fetch<kHardPointerId>(*this, id, target);
}

bool QVar2::getSoftPointerId(std::int32_t id, AcDbObjectId& target) const {
    return fetch<kSoftPointerId>(*this, id, target);
}

bool QVar2::getStringArray(std::int32_t id, std::vector<ustr>& texts) const {
    return fetchAppending<kStringArray>(*this, id, texts);
}

bool QVar2::getBlobArray(std::int32_t id, std::vector<ByteBlock>& blocks) const {
    return fetchAppending<kBlobArray>(*this, id, blocks);
}

bool QVar2::getHardPointerIdArray(std::int32_t id, std::vector<AcDbObjectId>& targets) const {
    return fetchAppending<kHardPointerIdArray>(*this, id, targets);
}

bool QVar2::setByte(std::int32_t id, std::uint8_t value) {
    return put<kByte>(*this, id, value);
}

bool QVar2::setInt16(std::int32_t id, std::int16_t value) {
    return put<kInt16>(*this, id, value);
}

bool QVar2::setInt32(std::int32_t id, std::int32_t value) {
    return put<kInt32>(*this, id, value);
}

bool QVar2::setFloat(std::int32_t id, float value) {
    return put<kFloat>(*this, id, value);
}

bool QVar2::setDouble(std::int32_t id, double value) {
    return put<kDouble>(*this, id, value);
}

bool QVar2::setString(std::int32_t id, ustr text) {
    return put<kString>(*this, id, std::move(text));
}

bool QVar2::setPoint(std::int32_t id, AcGePoint3d point) {
    return put<kPoint>(*this, id, point);
}

bool QVar2::setVector(std::int32_t id, AcGeVector3d vector) {
    return put<kVector>(*this, id, vector);
}

// With null `data` the length is ignored and an empty block is stored; the variable then exists,
// with length 0.
bool QVar2::setBytes(std::int32_t id, const void* data, std::size_t length) {
    const auto* bytes = static_cast<const std::uint8_t*>(data);
    return put<kBytes>(*this, id, bytes ? ByteBlock(bytes, bytes + length) : ByteBlock());
}

// The records are stored as they lie in memory, so changing the size or layout of `GeometryRecord`
// changes how stored blocks are read. An empty model stores an empty block and does not erase the
// variable.
bool QVar2::setGeometryRecords(std::int32_t id, const gm_model& model) {
    const std::span records = gm_records(model);
    return setBytes(id, records.data(), records.size_bytes());
}

bool QVar2::setHardPointerId(std::int32_t id, AcDbObjectId target) {
    return put<kHardPointerId>(*this, id, target);
}

bool QVar2::setSoftPointerId(std::int32_t id, AcDbObjectId target) {
    return put<kSoftPointerId>(*this, id, target);
}

bool QVar2::setStringArray(std::int32_t id, std::vector<ustr> texts) {
    return put<kStringArray>(*this, id, std::move(texts));
}

bool QVar2::setBlobArray(std::int32_t id, std::vector<ByteBlock> blocks) {
    return put<kBlobArray>(*this, id, std::move(blocks));
}

bool QVar2::setHardPointerIdArray(std::int32_t id, std::vector<AcDbObjectId> targets) {
    return put<kHardPointerIdArray>(*this, id, std::move(targets));
}

// The form is a count, then for each variable its id and value, by ascending id. Errors are not
// looked at on the way; the status of the filer at the end stands for the whole.
Acad::ErrorStatus QVar2::dwgOutFields(AcDbDwgFiler& filer, TextEncoding encoding) const {
    writeCount<std::int32_t>(filer, entries_.size());
    for (const Entry& entry : entries_) {
        filer.writeInt32(entry.id);
        std::visit(ValueWriter{filer, encoding, typeOf(entry.id)}, entry.value);
    }
    return filer.filerStatus();
}

// The layout is the same and only texts differ, so reading it back takes `dwgInFields` with the
// same encoding.
Acad::ErrorStatus QVar2::dwgOutLegacyFields(AcDbDwgFiler& filer) const {
    return dwgOutFields(filer, TextEncoding::kAnsi);
}

// What was stored before is dropped first. After an error the variables read up to then remain, so
// the store may be partly filled and the returned status must be checked.
Acad::ErrorStatus QVar2::dwgInFields(AcDbDwgFiler& filer, TextEncoding encoding) {
    clear();
    std::int32_t count = 0;
    std::int32_t id = 0;
    filer.readInt32(count);
    // Each entry takes at least the 4 bytes of its id, so the count is checked against that before
    // memory is reserved for it.
    if (count > 0 && filer.checkCount(count, sizeof id)) {
        entries_.reserve(static_cast<std::size_t>(count));
    }

    for (; count > 0 && filer.readInt32(id) == Acad::eOk; --count) {
        const VariableKind kind = typeOf(id);
        if (kind == kNone) {
            // Nothing tells how long its value is, so nothing behind it can be read.
            reportVariableWithoutKind();
            filer.setFilerStatus(Acad::eInvalidInput);
            break;
        }
        // The blank makes `std::visit` choose the reader for this kind.
        dataType value = blankValue(kind);
        std::visit(ValueReader{filer, encoding, kind}, value);
        // A value cut short by an error is not stored. Going through `createTyped` sorts ids that
        // come out of order and lets the later of two equal ids win.
        if (filer.filerStatus() == Acad::eOk) {
            *createTyped(id, kind) = std::move(value);
        }
    }
    return filer.filerStatus();
}
