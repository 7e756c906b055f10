/*
 * Reads, searches, writes back and converts the variable lists of older drawings. An entry is
 * filed as its id and its value; the kind is not filed but follows from the id, and it decides how
 * the value is read. The value's type in the variant then selects the matching call when
 * `std::visit` writes or converts it. `readVariablesOfVersion` spares its caller the question
 * whether a stream holds a list or a store.
 */
#include "store/legacy_variable_list.h"

#include <algorithm>

#include "store/filing.h"
#include "store/variable_values.h"

using enum VariableKind;

namespace {

using LegacyValue = decltype(CQvarEntry::value);

template <class Number>
Number readNumber(AcDbDwgFiler& filer) {
    Number number{};
    readRaw(filer, number);
    return number;
}

template <class Triple>
Triple readTriple(AcDbDwgFiler& filer) {
    // The braces matter: they fix evaluation from left to right, so the three numbers are read in
    // the order filed. Parentheses would leave that order open.
    return Triple{readNumber<double>(filer), readNumber<double>(filer), readNumber<double>(filer)};
}

/// Unlike anywhere else, a negative length is the empty text.
ustr readText(AcDbDwgFiler& filer) {
    const std::int16_t length = readNumber<std::int16_t>(filer);
    ustr text;
    // The sign is tested first, so a negative length never reaches `checkCount` and no text bytes
    // are read for it.
    if (length > 0 && filer.checkCount(length, 1)) {
        readFixedString(filer, text, static_cast<std::size_t>(length), TextEncoding::kAnsi);
    }
    return text;
}

ByteBlock readBlock(AcDbDwgFiler& filer) {
    ByteBlock block;
    filer.readBChunk(block);
    return block;
}

LegacyValue readValue(AcDbDwgFiler& filer, VariableKind kind) {
    switch (kind) {
        case kByte:
            return readNumber<std::uint8_t>(filer);
        case kInt16:
            return readNumber<std::int16_t>(filer);
        case kInt32:
            return readNumber<std::int32_t>(filer);
        case kFloat:
            return readNumber<float>(filer);
        case kDouble:
            return readNumber<double>(filer);
        case kString:
            return readText(filer);
        case kPoint:
            return readTriple<AcGePoint3d>(filer);
        case kVector:
            return readTriple<AcGeVector3d>(filer);
        case kBytes:
            return readBlock(filer);
        default:
            // No value is taken from the filer here, so the next id is expected right after this
            // one.
            reportVariableWithoutKind();
            return {};
    }
}

struct ValueWriter {
    AcDbDwgFiler& filer;

    // `std::monostate` meets `RawValue` too, but a plain overload wins over a template; without
    // this one a stray byte would be filed for an entry without a value.
    void operator()(std::monostate) const {}
    void operator()(RawValue auto number) const { writeRaw(filer, number); }
    void operator()(const ustr& text) const { writeLegacyString16(filer, text); }
    void operator()(const AcGePoint3d& point) const { filer.writePoint3d(point); }
    void operator()(const AcGeVector3d& vector) const { filer.writeVector3d(vector); }
    void operator()(const ByteBlock& block) const { filer.writeBChunk(block); }
};

struct ValueConverter {
    QVar2& store;
    std::int32_t id;

    bool operator()(std::monostate) const { return false; }
    bool operator()(float number) const { return store.setFloat(id, number); }
    bool operator()(const auto& value) const {
        QVar2::dataType* held = store.createTyped(id, QVar2::typeOf(id));
        *held = value;
        return true;
    }
};

}  // namespace

VariableKind legacyVariableType(std::int16_t id) {
    const VariableKind kind = variableKindOf(id);
    // Relies on the order of the enumeration: a kind that sorts after `kBytes` counts as none
    // here.
    return kind <= kBytes ? kind : kNone;
}

CQvar::CQvar() = default;
CQvar::~CQvar() = default;

void CQvar::clear() {
    entries_.clear();
}

int CQvar::find(std::int16_t id, VariableKind kind) const {
    if (legacyVariableType(id) != kind) {
        return -1;
    }
    const auto found = std::find_if(entries_.begin(), entries_.end(),
                                    [id](const CQvarEntry& entry) { return entry.id == id; });
    return found == entries_.end() ? -1 : static_cast<int>(found - entries_.begin());
}

template <class Value>
const Value* CQvar::valueOf(std::int16_t id, VariableKind kind) const {
    const int index = find(id, kind);
    // The pointer leads into `entries_`, so it must not be kept once the list is cleared or read
    // again.
    return index < 0 ? nullptr : std::get_if<Value>(&entries_[index].value);
}

bool CQvar::getShort(std::int16_t id, std::int16_t& value) const {
    const auto* held = valueOf<std::int16_t>(id, kInt16);
    // A missing variable also gives 0; only the result tells it from a stored 0.
    value = held ? *held : 0;
    return held != nullptr;
}

bool CQvar::getFloat(std::int16_t id, float& value) const {
    const auto* held = valueOf<float>(id, kFloat);
    value = held ? *held : 0.0F;
    return held != nullptr;
}

bool CQvar::getBinary(std::int16_t id, void* buffer, std::size_t size) const {
    return copyBlockOut(valueOf<ByteBlock>(id, kBytes), buffer, size);
}

Acad::ErrorStatus CQvar::dwgInFields(AcDbDwgFiler& filer) {
    clear();
    std::int16_t id = 0;
    // An entry takes at least the two bytes of its id, so 100 entries need 200.
    const std::size_t count = readCount<std::int16_t>(filer, sizeof id);
    while (entries_.size() < count && filer.readInt16(id) == Acad::eOk) {
        // The entry is added even if its value could not be read; the sticky status then ends the
        // loop at the next id. Use the list only after `eOk`.
        entries_.push_back({id, readValue(filer, legacyVariableType(id))});
    }
    return filer.filerStatus();
}

Acad::ErrorStatus CQvar::dwgOutFields(AcDbDwgFiler& filer) const {
    writeCount<std::int16_t>(filer, entries_.size());
    for (const CQvarEntry& entry : entries_) {
        filer.writeInt16(entry.id);
        std::visit(ValueWriter{filer}, entry.value);
    }
    return filer.filerStatus();
}

bool copyCQvarToQVar2(const CQvar& list, QVar2& store) {
    bool complete = true;
    for (const CQvarEntry& entry : list.entries()) {
        // `&=` does not stop at the first false, so the entries after it are still converted.
        complete &= std::visit(ValueConverter{store, entry.id}, entry.value);
    }
    return complete;
}

Acad::ErrorStatus readVariablesOfVersion(AcDbDwgFiler& filer, QVar2& store,
                                         std::int16_t formatVersion) {
    // 20011 takes the list and 20054 the store, still in ANSI; UTF-8 starts with 20055.
    if (formatVersion >= FormatVersion::kVariableStore) {
        return store.dwgInFields(filer, encodingOfVersion(formatVersion));
    }
    // Cleared first, so that no old variables remain when reading the list fails.
    store.clear();
    CQvar list;
    if (list.dwgInFields(filer) == Acad::eOk) {
        copyCQvarToQVar2(list, store);
    }
    return filer.filerStatus();
}
