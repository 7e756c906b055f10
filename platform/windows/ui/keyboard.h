#pragma once

#include <array>
#include <streambuf>

namespace win {

/// The standard input of a person. While it lives, and only one may, no key ends the process:
/// Ctrl-C at a prompt reads as the line "^C", and Ctrl-D as an end of input after which reading may
/// go on. When the terminal or the reader of the output has gone, or the process is told to end,
/// the input ends for good.
class Keyboard : public std::streambuf {
public:
    Keyboard();
    ~Keyboard() override;
    Keyboard(const Keyboard&) = delete;
    Keyboard& operator=(const Keyboard&) = delete;

protected:
    int_type underflow() override;

private:
    int_type offer(std::size_t count);

    std::array<char, 4096> buffer_{};
};

/// For long work: whether it is to stop. So it is when Ctrl-C was pressed since the last call or
/// prompt, and always once the input has ended for good.
bool takeInterrupt();

}  // namespace win
