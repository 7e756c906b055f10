#pragma once

#include <compare>
#include <cstdint>
#include <type_traits>
#include <variant>  // The lightest header that brings std::hash.

class AcDbDatabase;
class AcDbHandle;
class AcRxClass;

/// Names an object of any database for as long as the process lives; ids are never reused.
/// The null id sorts first. Ids are not stable over a save: handles are.
///
/// Aligned to one byte, so that it can stand anywhere in a packed record. Only the members that
/// are not defined here need the host library.
class [[gnu::packed]] AcDbObjectId {
public:
    static const AcDbObjectId kNull;

    constexpr AcDbObjectId() = default;

    static constexpr AcDbObjectId fromValue(std::uint32_t value) {
        AcDbObjectId id;
        id.value_ = value;
        return id;
    }
    constexpr std::uint32_t value() const { return value_; }

    constexpr bool isNull() const { return value_ == 0; }
    constexpr void setNull() { value_ = 0; }

    /// False for the null id, and once the database is gone. Erased objects are valid.
    bool isValid() const;
    bool isErased() const;
    /// Erased itself, or through one of its owners.
    bool isEffectivelyErased() const;
    /// Null when the id is not valid, as are the handle and the class.
    AcDbDatabase* database() const;
    AcDbHandle handle() const;
    /// The class of the object, without opening it.
    AcRxClass* objectClass() const;

    friend constexpr bool operator==(AcDbObjectId a, AcDbObjectId b) {
        return a.value() == b.value();
    }
    friend constexpr std::strong_ordering operator<=>(AcDbObjectId a, AcDbObjectId b) {
        return a.value() <=> b.value();
    }

private:
    std::uint32_t value_ = 0;
};

inline constexpr AcDbObjectId AcDbObjectId::kNull{};

static_assert(sizeof(AcDbObjectId) == 4 && alignof(AcDbObjectId) == 1);
static_assert(std::is_trivially_copyable_v<AcDbObjectId>);

constexpr bool c5ObjIdIsLessThan(AcDbObjectId a, AcDbObjectId b) {
    return a < b;
}

template <>
struct std::hash<AcDbObjectId> {
    std::size_t operator()(AcDbObjectId id) const noexcept { return id.value(); }
};
