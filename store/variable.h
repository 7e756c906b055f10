#pragma once

#include <cstdint>

#include "store/product_error.h"

/// What a variable holds. The numbers stand in drawings, as the thousands of each variable id.
enum class VariableKind : std::int32_t {
    kNone = 0,
    kByte,
    kInt16,
    kInt32,
    kFloat,
    kDouble,
    kString,
    kPoint,
    kVector,
    kBytes,
    kHardOwnerId,
    kHardPointerId,
    kSoftOwnerId,
    kSoftPointerId,
    kByteArray,
    kInt16Array,
    kInt32Array,
    kFloatArray,
    kDoubleArray,
    kStringArray,
    kPointArray,
    kVectorArray,
    kBlobArray,
    kHardOwnerIdArray,
    kHardPointerIdArray,
    kSoftOwnerIdArray,
    kSoftPointerIdArray,
};

/// 6020 is a string, and so is 106020. Ids below 1000 and from 27000 to 100999 have no kind.
constexpr VariableKind variableKindOf(std::int32_t id) {
    const auto kind = static_cast<VariableKind>(id / 1000 % 100);
    const bool known = kind > VariableKind::kNone && kind <= VariableKind::kSoftPointerIdArray;
    return known ? kind : VariableKind::kNone;
}

/// A variable id whose kind the compiler knows: a number of another kind does not compile.
/// It also goes wherever a plain id is asked for.
template <VariableKind Kind>
class Variable {
public:
    consteval explicit Variable(std::int32_t id) : id_(id) {
        if (variableKindOf(id) != Kind) {
            throw ProductError("The id is of another kind");
        }
    }

    constexpr operator std::int32_t() const { return id_; }

    /// The member `index` of a run of variables that begins with this one.
    constexpr Variable plus(int index) const {
        Variable member = *this;
        member.id_ += index;
        return member;
    }

private:
    std::int32_t id_;
};

using ByteVariable = Variable<VariableKind::kByte>;
using Int16Variable = Variable<VariableKind::kInt16>;
using Int32Variable = Variable<VariableKind::kInt32>;
using FloatVariable = Variable<VariableKind::kFloat>;
using DoubleVariable = Variable<VariableKind::kDouble>;
using StringVariable = Variable<VariableKind::kString>;
using PointVariable = Variable<VariableKind::kPoint>;
using VectorVariable = Variable<VariableKind::kVector>;
using BytesVariable = Variable<VariableKind::kBytes>;
using HardPointerVariable = Variable<VariableKind::kHardPointerId>;
using SoftPointerVariable = Variable<VariableKind::kSoftPointerId>;
using StringArrayVariable = Variable<VariableKind::kStringArray>;
using BlobArrayVariable = Variable<VariableKind::kBlobArray>;
using HardPointerArrayVariable = Variable<VariableKind::kHardPointerIdArray>;
using SoftPointerArrayVariable = Variable<VariableKind::kSoftPointerIdArray>;
