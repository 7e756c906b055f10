/*
 * Turns processor faults into C++ exceptions by way of signal handlers. The outermost translator
 * installs the handler and saves the former actions, which its destructor puts back. The handler
 * consults a counter kept for each thread, so a fault throws just where a translator is alive.
 */
#include "platform/windows/faults.h"

#include <signal.h>

#include <iterator>

namespace win {
namespace {

constexpr int kFaultSignals[] = {SIGSEGV, SIGBUS, SIGFPE, SIGILL};

// Runs parallel to kFaultSignals: the same index belongs to the same signal.
struct sigaction formerActions[std::size(kFaultSignals)];
thread_local int translators = 0;

void restoreFormerActions() {
    for (std::size_t i = 0; i < std::size(kFaultSignals); ++i) {
        sigaction(kFaultSignals[i], &formerActions[i], nullptr);
    }
}

void onFault(int signal) {
    if (translators == 0) {
        restoreFormerActions();  // Another thread's: it faults again and meets its usual fate.
        return;
    }
    throw ProcessorFault(signal == SIGFPE   ? FaultCode::DivisionByZero
                         : signal == SIGILL ? FaultCode::IllegalInstruction
                                            : FaultCode::AccessViolation);
}

}  // namespace

const char* ProcessorFault::what() const noexcept {
    switch (code_) {
        case FaultCode::DivisionByZero:
            return "division by zero";
        case FaultCode::IllegalInstruction:
            return "illegal instruction";
        default:
            return "access violation";
    }
}

FaultTranslator::FaultTranslator() {
    // A nested translator must not install again, since it would save onFault itself as the former
    // action.
    if (translators++ > 0) {
        return;
    }
    struct sigaction action = {};
    action.sa_handler = onFault;
    action.sa_flags =
        SA_NODEFER;  // The handler never returns, so nothing would unblock the signal.
    for (std::size_t i = 0; i < std::size(kFaultSignals); ++i) {
        sigaction(kFaultSignals[i], &action, &formerActions[i]);
    }
}

FaultTranslator::~FaultTranslator() {
    if (--translators == 0) {
        restoreFormerActions();
    }
}

__attribute__((noipa, no_sanitize("address", "undefined"))) void provokeAccessViolation() {
    // Both the pointer and its target are volatile, so the compiler can neither assume the null
    // nor drop the write.
    volatile int* volatile nowhere = nullptr;
    *nowhere = 0;
}

}  // namespace win
