#pragma once

/// The release of the product and of most of its libraries: year, month and two digits.
inline constexpr int kLibraryRelease = 20080500;

/// A module's own version when that is the expected one, else the same negated.
constexpr int answerVersion(int own, int expected) {
    return expected == own ? own : -own;
}

/// Exports the two functions by which the loader and the main module ask a library for its
/// version. `stem` is the file's name in lower case, without extension.
#define LIBRARY_VERSION(stem, number)                                                       \
    extern "C" [[gnu::visibility("default")]] int stem##_version_nmb(int expected) {        \
        return answerVersion(number, expected);                                             \
    }                                                                                       \
    extern "C" [[gnu::visibility("default")]] int stem##enabler_version_nmb(int expected) { \
        return answerVersion(number, expected);                                             \
    }
