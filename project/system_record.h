#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "platform/host/error_status.h"
#include "platform/records/packed_fields.h"

class AcDbDwgFiler;

/// One system of a drawing's system table. The project record and `ZIRN2001` file it alike.
struct SystemRecord {
    /// The fewest bytes that one takes in a stream, for checking counts.
    static constexpr std::size_t kSmallestFiledSize = 48;

    std::int16_t code = 0;
    std::array<std::int16_t, 3> colors = {};
    NarrowText<10> name;  ///< The bytes as they are filed.
    std::array<AcDbObjectId, 3> linetypes = {};
    std::array<std::int16_t, 3> words = {};
    std::array<float, 3> values = {};

    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const;
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer);

    bool operator==(const SystemRecord&) const = default;
};
