#pragma once

#include <cstdint>

#include "platform/windows/exports.h"
#include "store/format_versions.h"

/// While the store version has this value, every object writes what the previous release reads,
/// into whatever filer it is given.
constexpr std::int32_t kStoreVersionOfPreviousRelease = 200711;

/// 0 when the module loads. Only other modules set it, for the span of a save.
MODULE_EXPORT std::int32_t StoreVersion_GetVersion();
MODULE_EXPORT void StoreVersion_SetVersion(std::int32_t version);

/// How texts stand in a stream. In memory, narrow text is always UTF-8.
enum class TextEncoding { kUtf8, kAnsi };

/// The two layouts differ in little more than version and encoding, so one writer serves both:
///
///     Acad::ErrorStatus Thing::dwgOutFields(AcDbDwgFiler& filer) const {
///         return savesPreviousRelease() ? dwgOutLegacyFields(filer)
///                                       : writeFields(filer, StreamLayout::kCurrent);
///     }
enum class StreamLayout { kCurrent, kPreviousRelease };

inline bool savesPreviousRelease() {
    return StoreVersion_GetVersion() == kStoreVersionOfPreviousRelease;
}

constexpr std::int16_t formatVersionOf(StreamLayout layout) {
    return layout == StreamLayout::kCurrent ? FormatVersion::kCurrent
                                            : FormatVersion::kPreviousRelease;
}

/// For readers.
constexpr TextEncoding encodingOfVersion(std::int16_t formatVersion) {
    return formatVersion >= FormatVersion::kUtf8 ? TextEncoding::kUtf8 : TextEncoding::kAnsi;
}

/// For writers.
constexpr TextEncoding encodingOf(StreamLayout layout) {
    return encodingOfVersion(formatVersionOf(layout));
}
