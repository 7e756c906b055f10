#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

#include "platform/host/database/object_id.h"
#include "platform/host/error_status.h"
#include "platform/host/geometry/point.h"
#include "platform/host/geometry/vector.h"
#include "platform/libraries/util/strings.h"
#include "store/store_version.h"
#include "store/variable.h"

class AcDbDwgFiler;
struct gm_model;

using ByteBlock = std::vector<std::uint8_t>;

/// A value of the type in which a store holds that kind. Floats are held as doubles.
template <VariableKind Kind>
auto blankValueOf() {
    using enum VariableKind;
    if constexpr (Kind >= kByteArray) {
        constexpr int kArrayOffset = static_cast<int>(kByteArray) - static_cast<int>(kByte);
        constexpr auto kElement = static_cast<VariableKind>(static_cast<int>(Kind) - kArrayOffset);
        return std::vector<decltype(blankValueOf<kElement>())>();
    } else if constexpr (Kind == kByte) {
        return std::uint8_t();
    } else if constexpr (Kind == kInt16) {
        return std::int16_t();
    } else if constexpr (Kind == kInt32) {
        return std::int32_t();
    } else if constexpr (Kind == kFloat || Kind == kDouble) {
        return double();
    } else if constexpr (Kind == kString) {
        return ustr();
    } else if constexpr (Kind == kPoint) {
        return AcGePoint3d();
    } else if constexpr (Kind == kVector) {
        return AcGeVector3d();
    } else if constexpr (Kind == kBytes) {
        return ByteBlock();
    } else {
        return AcDbObjectId();
    }
}

template <VariableKind Kind>
using HeldValue = decltype(blankValueOf<Kind>());

/// What callers give and get.
template <VariableKind Kind>
using VariableValue = std::conditional_t<Kind == VariableKind::kFloat, float, HeldValue<Kind>>;

/// The attributes of an object: values by variable id, where the id tells the kind of value.
/// Plain data that knows nothing of what an id means; copies are deep.
///
///     store.set(Var::kStatusId, 3);
///     const int colour = store.get(Var::kThirdColour, kWhite);
///     if (const ustr* guid = store.find(Var::kGuidText)) { ... }
///
/// A pointer into the store is good until the store next changes.
class QVar2 {
public:
    /// The value of one variable, in the type that its id asks for.
    using dataType =
        std::variant<std::uint8_t, std::int16_t, std::int32_t, double, ustr, AcGePoint3d,
                     AcGeVector3d, ByteBlock, AcDbObjectId, std::vector<std::int16_t>,
                     std::vector<std::int32_t>, std::vector<double>, std::vector<ustr>,
                     std::vector<AcGePoint3d>, std::vector<AcGeVector3d>, std::vector<ByteBlock>,
                     std::vector<AcDbObjectId>>;

    QVar2();
    QVar2(const QVar2& other);
    QVar2(QVar2&& other) noexcept;
    QVar2& operator=(const QVar2& other);
    QVar2& operator=(QVar2&& other) noexcept;
    ~QVar2();

    bool operator==(const QVar2& other) const;

    static constexpr VariableKind typeOf(std::int32_t id) { return variableKindOf(id); }

    bool empty() const;
    /// Ascending.
    std::vector<std::int32_t> ids() const;
    bool exists(std::int32_t id) const;
    void erase(std::int32_t id);
    void clear();
    /// Adds what the other store has and this one lacks.
    void insertCopies(const QVar2& other);

    /// Null when the variable is absent.
    template <VariableKind Kind>
    const HeldValue<Kind>* find(Variable<Kind> id) const {
        return std::get_if<HeldValue<Kind>>(findTyped(id, Kind));
    }

    template <VariableKind Kind>
    VariableValue<Kind> get(Variable<Kind> id, VariableValue<Kind> whenAbsent = {}) const {
        const HeldValue<Kind>* value = find(id);
        return value ? static_cast<VariableValue<Kind>>(*value) : std::move(whenAbsent);
    }

    template <VariableKind Kind>
    void set(Variable<Kind> id, VariableValue<Kind> value) {
        std::get<HeldValue<Kind>>(*createTyped(id, Kind)) = std::move(value);
    }

    /// An empty text or array, a zero and a null id are kept as the absence of the variable.
    template <VariableKind Kind>
    void setUnlessBlank(Variable<Kind> id, VariableValue<Kind> value) {
        if (value == VariableValue<Kind>()) {
            erase(id);
        } else {
            set(id, std::move(value));
        }
    }

    /// A packed record in a byte block. All defaults when the block is absent or too short.
    template <class Record>
    Record getRecord(BytesVariable id) const {
        static_assert(std::is_trivially_copyable_v<Record> && alignof(Record) == 1);
        Record record{};
        if (getBytesLength(id) >= static_cast<int>(sizeof record)) {
            getBytes(id, &record, sizeof record);
        }
        return record;
    }

    template <class Record>
    void setRecord(BytesVariable id, const Record& record) {
        static_assert(std::is_trivially_copyable_v<Record> && alignof(Record) == 1);
        setBytes(id, &record, sizeof record);
    }

    /// Numbers or packed records, one after another in a byte block: as many as are whole.
    template <class Record>
    std::vector<Record> getRecords(BytesVariable id) const {
        static_assert(std::is_trivially_copyable_v<Record>);
        const ByteBlock* block = find(id);
        std::vector<Record> records(block ? block->size() / sizeof(Record) : 0);
        getBytes(id, records.data(), records.size() * sizeof(Record));
        return records;
    }

    template <class Records>
    void setRecords(BytesVariable id, const Records& records) {
        static_assert(std::is_trivially_copyable_v<typename Records::value_type>);
        setBytes(id, records.data(), records.size() * sizeof(typename Records::value_type));
    }

    // For ids that are known only at run time. An id of another kind than the accessor's is absent
    // to a getter, which then answers false and a zero, and is refused by a setter.

    bool getByte(std::int32_t id, std::uint8_t& value) const;
    bool getInt16(std::int32_t id, std::int16_t& value) const;
    bool getInt32(std::int32_t id, std::int32_t& value) const;
    bool getFloat(std::int32_t id, float& value) const;
    bool getDouble(std::int32_t id, double& value) const;
    bool getString(std::int32_t id, ustr& text) const;
    /// Cut to fit, and always terminated.
    bool getStringBuffer(std::int32_t id, std::span<char16_t> buffer) const;
    bool getPoint(std::int32_t id, AcGePoint3d& point) const;
    bool getVector(std::int32_t id, AcGeVector3d& vector) const;
    /// Leaves the buffer behind a shorter block as it is; an empty or absent block zeroes it all.
    bool getBytes(std::int32_t id, void* buffer, std::size_t size) const;
    /// -1 when absent.
    int getBytesLength(std::int32_t id) const;
    /// An absent block leaves the model alone. One that is not whole records empties it. Both are
    /// false.
    bool getGeometryRecords(std::int32_t id, gm_model& model) const;
    bool getHardPointerId(std::int32_t id, AcDbObjectId& target) const;
    bool getSoftPointerId(std::int32_t id, AcDbObjectId& target) const;
    /// These three append.
    bool getStringArray(std::int32_t id, std::vector<ustr>& texts) const;
    bool getBlobArray(std::int32_t id, std::vector<ByteBlock>& blocks) const;
    bool getHardPointerIdArray(std::int32_t id, std::vector<AcDbObjectId>& targets) const;

    bool setByte(std::int32_t id, std::uint8_t value);
    bool setInt16(std::int32_t id, std::int16_t value);
    bool setInt32(std::int32_t id, std::int32_t value);
    bool setFloat(std::int32_t id, float value);
    bool setDouble(std::int32_t id, double value);
    bool setString(std::int32_t id, ustr text);
    bool setPoint(std::int32_t id, AcGePoint3d point);
    bool setVector(std::int32_t id, AcGeVector3d vector);
    bool setBytes(std::int32_t id, const void* data, std::size_t length);
    bool setGeometryRecords(std::int32_t id, const gm_model& model);
    bool setHardPointerId(std::int32_t id, AcDbObjectId target);
    bool setSoftPointerId(std::int32_t id, AcDbObjectId target);
    bool setStringArray(std::int32_t id, std::vector<ustr> texts);
    bool setBlobArray(std::int32_t id, std::vector<ByteBlock> blocks);
    bool setHardPointerIdArray(std::int32_t id, std::vector<AcDbObjectId> targets);

    /// Null when the variable is absent or the id is of another kind.
    const dataType* findTyped(std::int32_t id, VariableKind kind) const;
    /// A blank value in place of the present one. Null, and no change, for an id of another kind.
    dataType* createTyped(std::int32_t id, VariableKind kind);

    /// All three answer the filer's status. The reader replaces the content; an id without a kind
    /// stops it and the filer with `eInvalidInput`, and what was read until then stays.
    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer, TextEncoding encoding) const;
    Acad::ErrorStatus dwgOutLegacyFields(AcDbDwgFiler& filer) const;
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer, TextEncoding encoding);

private:
    struct Entry;

    std::vector<Entry> entries_;  ///< Sorted by id.
};
