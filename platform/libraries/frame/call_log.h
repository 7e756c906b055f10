#pragma once

#include <string>
#include <string_view>
#include <vector>

/// A call of a library that changed state or showed something.
struct LibraryCall {
    std::string library;  ///< Such as "ZirnSer".
    std::string name;
    int ordinal = 0;  ///< 0 for a function that is known by name only.

    bool operator==(const LibraryCall&) const = default;
};

/// The calls made while it was switched on, which at first it is not. Any thread may use it.
namespace CallLog {

void enable(bool on);
void enter(std::string_view library, std::string_view name, int ordinal = 0);
std::vector<LibraryCall> calls();
int count(std::string_view name);
void clear();

}  // namespace CallLog

/// Says why a library refused something. The line goes to the global log of ZirnUtil.
void reportLibraryProblem(std::string_view line);

/// How ZirnUtil, which lies above, gets those lines. With null they go to the standard error.
void setLibraryProblemListener(void (*listener)(std::string_view line));
