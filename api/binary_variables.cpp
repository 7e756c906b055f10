/*
 * Keeps raw bytes between separate calls, so that a caller can hand over a large value piece by
 * piece as hexadecimal text. A buffer has to be sized first and is then written at offsets, since
 * writing does not make it grow. The exports reach the buffers through one helper, which runs them
 * in the call frame and answers the last error. The two readers have no frame of their own: they
 * add to the last error of the call that uses them and do not clear it.
 */
#include "api/binary_variables.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <new>
#include <vector>

#include "api/call_frame.h"
#include "api/exports.h"
#include "api/last_error.h"
#include "drawing/text/text_conversion.h"
#include "platform/host/geometry/polygon.h"
#include "platform/libraries/qgeom/model.h"
#include "store/unload_step.h"

namespace {

using BinaryVariable = std::vector<std::uint8_t>;

// 10,485,760 bytes; a buffer of exactly this size is still allowed.
constexpr std::int32_t kLargestSize = 10 * 1024 * 1024;

std::array<BinaryVariable, 10> binaryVariables;
const UnloadStep freeAtUnload([] { binaryVariables = {}; });

/// Null, with the last error set, for a wrong number.
BinaryVariable* findVariable(std::int32_t number) {
    if (number < 0 || number >= std::ssize(binaryVariables)) {
        setLastError(ApiError::kBufferNumberOutOfRange);
        return nullptr;
    }
    return &binaryVariables[number];
}

// What `change` returns is ignored: it reports a failure by setting the last error, which the
// frame has cleared beforehand and which is read afterwards.
template <class Change>
std::int32_t changeVariable(std::int32_t number, std::int32_t* code, Change change) {
    return api::runCall(code, [&] {
        if (BinaryVariable* variable = findVariable(number)) {
            change(*variable);
        }
        return lastErrorCode();
    });
}

bool allocate(BinaryVariable& variable, std::int32_t size) {
    // A negative size must be stopped here, because `resize` takes it as unsigned and would see a
    // huge number.
    if (size < 0 || size > kLargestSize) {
        return false;
    }
    try {
        variable.resize(size);
        return true;
    } catch (const std::bad_alloc&) {
        // Caught here so that the caller hears that the buffer is too big; further out, the frame
        // would turn it into an internal error.
        return false;
    }
}

/// Nothing unless the text is one or more pairs of hexadecimal digits.
std::optional<BinaryVariable> decodeHex(std::string_view text) {
    if (text.empty() || text.size() % 2 != 0) {
        return std::nullopt;
    }
    BinaryVariable bytes(text.size() / 2);
    const char* pair = text.data();
    for (std::uint8_t& byte : bytes) {
        // Parsing stops at the first character that is no digit, so the end is reached only if
        // both are digits. "0AFF" gives 10 and 255, while "1G" stops after the 1 and fails.
        if (std::from_chars(pair, pair + 2, byte, 16).ptr != pair + 2) {
            return std::nullopt;
        }
        pair += 2;
    }
    return bytes;
}

}  // namespace

std::optional<std::span<const std::uint8_t>> getBinaryVariable(std::int32_t number) {
    const BinaryVariable* variable = findVariable(number);
    if (!variable) {
        return std::nullopt;
    }
    if (variable->empty()) {
        setLastError(ApiError::kBufferEmpty);
        return std::nullopt;
    }
    return *variable;
}

bool copyBinaryVariableToModel(std::int32_t number, gm_model& model) {
    const auto bytes = getBinaryVariable(number);
    if (!bytes) {
        return false;
    }
    // The division drops an incomplete record at the end. Fewer bytes than one record give no
    // records, which pass the test below and leave the model empty.
    std::vector<GeometryRecord> records(bytes->size() / sizeof(GeometryRecord));
    std::copy_n(bytes->begin(), records.size() * sizeof(GeometryRecord),
                reinterpret_cast<std::uint8_t*>(records.data()));
    // Tested before the model is touched, so a failure leaves it unchanged.
    if (!std::ranges::all_of(
            records, [](GeometryRecord record) { return AcGe::isFinite(record.point.get()); })) {
        setLastErrorInt(ApiError::kIllegalValue, number);
        return false;
    }
    gm_assign(model, records);
    return true;
}

std::int32_t ITAVSetBinVariableSize(std::int32_t number, std::int32_t size, std::int32_t* code) {
    return changeVariable(number, code, [size](BinaryVariable& variable) {
        // The old bytes go first, so the new buffer is all zeros and old and new memory are not
        // held together. After a refused size the buffer is empty.
        variable = BinaryVariable();
        if (!allocate(variable, size)) {
            setLastErrorInt(ApiError::kBufferTooBig, size);
        }
    });
}

std::int32_t ITAVSetBinVariableData(std::int32_t number, std::int32_t offset,
                                    const char16_t* hexText, std::int32_t* code) {
    return changeVariable(number, code, [&](BinaryVariable& variable) {
        const std::optional<BinaryVariable> bytes = decodeHex(wideToAstr(ustr(hexText)));
        if (!bytes) {
            setLastError(ApiError::kNotHexadecimal);
        } else if (offset < 0 || offset > std::ssize(variable) - std::ssize(*bytes)) {
            setLastError(ApiError::kBufferOffsetOutOfRange);
        } else {
            std::ranges::copy(*bytes, variable.begin() + offset);
        }
    });
}

std::int32_t ITAVFreeBinVariable(std::int32_t number, std::int32_t* code) {
    return changeVariable(number, code,
                          [](BinaryVariable& variable) { variable = BinaryVariable(); });
}
