#pragma once

#include <cstdint>
#include <exception>

namespace win {

enum class FaultCode : std::uint32_t {
    AccessViolation = 0xC0000005,
    IllegalInstruction = 0xC000001D,
    DivisionByZero = 0xC0000094,
};

class ProcessorFault : public std::exception {
public:
    explicit ProcessorFault(FaultCode code) : code_(code) {}

    FaultCode code() const { return code_; }
    const char* what() const noexcept override;

private:
    FaultCode code_;
};

/// While one lives, a processor fault on its thread is thrown as `ProcessorFault`, from the
/// instruction that caused it. They nest; the last to go puts the former handling back. Main thread
/// only. An overflowing stack and a fault inside a `noexcept` function still end the process.
class FaultTranslator {
public:
    FaultTranslator();
    ~FaultTranslator();
    FaultTranslator(const FaultTranslator&) = delete;
    FaultTranslator& operator=(const FaultTranslator&) = delete;
};

/// For tests: causes a true access violation, one that the sanitizers don't catch first.
void provokeAccessViolation();

}  // namespace win
