#pragma once

#include <concepts>
#include <string>
#include <string_view>

/// A log that is written piece by piece. A line counts when its "\n" has come. Any thread may
/// write.
class Logging {
public:
    /// Gets each finished line, with its line break.
    using Echo = void (*)(const char16_t* line);

    /// The libraries report what they refuse here too.
    static Logging& getGlobal();

    /// An empty `file` means none; it starts afresh unless `append` is set. A module that gave an
    /// echo calls this again with null before it unloads. Without file and echo, lines go to the
    /// standard error.
    void Init(std::string_view file, Echo echo, bool append);

    Logging& operator<<(std::string_view text);
    Logging& operator<<(std::u16string_view text);
    Logging& operator<<(char character) { return *this << std::string_view(&character, 1); }
    Logging& operator<<(std::integral auto number) { return *this << std::to_string(number); }
    Logging& operator<<(double number);

private:
    Logging() = default;
    void emit(const std::string& line) const;

    std::string nativeFile_;
    Echo echo_ = nullptr;
    std::string unfinished_;
};
