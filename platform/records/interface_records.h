#pragma once

// What sibling modules exchange with the main module's `prj_`, `ri_` and `dwg_` functions. Unlike
// the filed records these are aligned as the compiler aligns them, and their texts are ANSI.

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

#include "platform/windows/code_pages.h"

/// What those functions answer.
namespace InterfaceResult {
inline constexpr int kOk = 0;
inline constexpr int kNoOptionsStored = 1;
inline constexpr int kNameMissing = -2;
inline constexpr int kUnreadableDrawing = -3;
inline constexpr int kCannotList = -4;
/// An unknown mode; or the common module, or its function, is missing.
inline constexpr int kNotSupported = -5;
/// Also for a null pointer that is needed, and after an exception.
inline constexpr int kFailed = -6;
inline constexpr int kNoRunningIndex = -7;
inline constexpr int kNoComponentType = -8;
inline constexpr int kCommandRefused = -10;
inline constexpr int kTemplatesRefused = -11;
inline constexpr int kNotConnected = -12;
inline constexpr int kCannotOpen = -13;
inline constexpr int kWriteFailed = -14;
inline constexpr int kOptionsNotStored = -15;
inline constexpr int kNoDrawing = -16;
inline constexpr int kNoProductData = -17;
inline constexpr int kNoProject = -18;
inline constexpr int kDrawingInUse = -19;
inline constexpr int kUnknownObject = -20;
inline constexpr int kCommandRunning = -21;
}  // namespace InterfaceResult

/// A field of N bytes in the ANSI code page. A text that is assigned is cut to leave room for the
/// terminator; a field that a caller has filled to the brim needs none.
template <std::size_t N>
struct AnsiText {
    char bytes[N] = {};

    AnsiText& operator=(std::u16string_view text) {
        text = text.substr(0, N - 1);
        std::string encoded = win::encode(text, win::kCodePageAnsi);
        // Some code pages take two bytes for a character.
        while (encoded.size() >= N) {
            text.remove_suffix(1);
            encoded = win::encode(text, win::kCodePageAnsi);
        }
        std::fill(std::copy(encoded.begin(), encoded.end(), bytes), bytes + N, '\0');
        return *this;
    }

    std::u16string str() const {
        return win::decode({bytes, std::find(bytes, bytes + N, '\0')}, win::kCodePageAnsi);
    }
};

/// The running index of one object.
struct RI_InfoC {
    AnsiText<31> groupText{};
    AnsiText<51> groupDescription{};
    std::int32_t groupId = -1;
    AnsiText<31> text{};
    AnsiText<51> description{};
    std::int32_t textFormatId = -1;
    std::int32_t number = -1;
    std::int32_t digits = 0;  ///< The object keeps 8 bits.
    // These three are worked out for a reader, and ignored when the index is written.
    std::int32_t componentGroup = -1;
    std::int32_t systemId = -1;
    std::int32_t componentType = -1;
    std::uint8_t flag = 0;
};
static_assert(sizeof(RI_InfoC) == 200 && offsetof(RI_InfoC, groupId) == 84 &&
              offsetof(RI_InfoC, textFormatId) == 172 && offsetof(RI_InfoC, flag) == 196);

struct RI_InstalledIndexC {
    AnsiText<17> handle{};
    RI_InfoC index;
};
static_assert(sizeof(RI_InstalledIndexC) == 220 && offsetof(RI_InstalledIndexC, index) == 20);

/// One of the project's text formats for running indexes.
struct RI_TextDefinitionC {
    std::int32_t id = 0;
    AnsiText<31> text{};
    AnsiText<51> description{};
    std::int32_t startingIndex = 0;
    std::int32_t digits = 0;  ///< The project keeps 8 bits.
    std::uint8_t flag = 0;
    std::int32_t groupId = 0;
};
static_assert(sizeof(RI_TextDefinitionC) == 104 &&
              offsetof(RI_TextDefinitionC, startingIndex) == 88);

struct RI_TextGroupDefinitionC {
    std::int32_t id = 0;
    AnsiText<31> text{};
    AnsiText<51> description{};
};
static_assert(sizeof(RI_TextGroupDefinitionC) == 88);

struct RI_ComponentTypeC {
    std::int32_t type = 0;
    std::int32_t group = 0;
    AnsiText<51> name{};
};
static_assert(sizeof(RI_ComponentTypeC) == 60);

/// What was last chosen when running indexes were given. Only the callers know what it means.
struct LatestRIOptionsC {
    std::int32_t value2 = 0;  ///< Callers have it before `value1`.
    std::int32_t value1 = 0;
    std::uint8_t flag1 = 0;
    std::int32_t word1 = 0;  ///< Of both words the drawing keeps 16 bits.
    std::int32_t word2 = 0;
    std::int32_t value3 = 0;
    std::uint8_t flag2 = 0;
};
static_assert(sizeof(LatestRIOptionsC) == 28);

struct SystemInfoC {
    std::int32_t id = -1;
    AnsiText<9> code{};
    AnsiText<31> name{};
    AnsiText<51> description{};
    std::int32_t group = -1;
};
static_assert(sizeof(SystemInfoC) == 100 && offsetof(SystemInfoC, description) == 44);

struct SystemGroupInfoC {
    std::int32_t id = 0;
    AnsiText<51> name{};
};
static_assert(sizeof(SystemGroupInfoC) == 56);

/// A path of at most 260 characters.
using DrawingPathC = AnsiText<261>;
static_assert(sizeof(DrawingPathC) == 261);
