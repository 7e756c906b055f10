#pragma once

#include <stdexcept>
#include <string>
#include <string_view>
#include <typeinfo>

#include "platform/host/error_status.h"

// Every call from the host into a module runs behind this barrier, so that nothing a module throws
// ends the process.

/// Thrown by `acrx_abort`; it unwinds to the loading of the module, which fails.
struct HostAbort : std::runtime_error {
    using std::runtime_error::runtime_error;
};

[[noreturn]] void acrx_abort(std::string_view message);

/// The module that a call goes to. Its name is only worked out when there is something to report.
class Callee {
public:
    static Callee named(std::string_view module) { return Callee(module, nullptr); }
    /// By any address within the module's code or static data.
    static Callee at(const void* address) { return Callee({}, address); }
    /// The module that defines the object's class.
    template <class Polymorphic>
    static Callee of(const Polymorphic& object) {
        return at(&typeid(object));
    }

    /// The file name, without its folder.
    std::string name() const;

private:
    Callee(std::string_view name, const void* address) : name_(name), address_(address) {}

    std::string_view name_;
    const void* address_;
};

/// Only inside a catch block: what was thrown, as a text that outlives the module.
std::string currentExceptionText();
/// Only inside a catch block: reports module, call and text.
void reportCurrentException(const Callee& callee, std::string_view call);
/// How many that has reported so far.
unsigned reportedExceptionCount();

/// Runs `action`. False when it threw, which has then been reported.
template <class Action>
bool behindBarrier(const Callee& callee, std::string_view call, Action&& action) {
    try {
        action();
        return true;
    } catch (...) {
        reportCurrentException(callee, call);
        return false;
    }
}

/// The status that `action` answers, or `eModuleFailed` when it threw.
template <class Action>
Acad::ErrorStatus statusBehindBarrier(const Callee& callee, std::string_view call,
                                      Action&& action) {
    Acad::ErrorStatus status = Acad::eModuleFailed;
    behindBarrier(callee, call, [&] { status = action(); });
    return status;
}
