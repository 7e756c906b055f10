/*
 * Turns the exception in flight into text and names the module at fault for the host's report.
 * `reportCurrentException` counts first, then joins module, call and text. Both it and
 * `currentExceptionText` depend on a handler being active.
 */
#include "platform/host/barrier.h"

#include <cxxabi.h>
#include <dlfcn.h>

#include <atomic>
#include <cstdlib>
#include <memory>

#include "platform/host/host_context.h"

namespace {

std::atomic<unsigned> reportedExceptions = 0;

std::string currentExceptionType() {
    const std::type_info* type = abi::__cxa_current_exception_type();
    // Null also for an exception that is not a C++ one.
    if (!type) {
        return "unknown";
    }
    // `__cxa_demangle` allocates with malloc, hence `free`. On failure it gives null, and the
    // mangled name serves.
    const std::unique_ptr<char, decltype(&std::free)> readable(
        abi::__cxa_demangle(type->name(), nullptr, nullptr, nullptr), &std::free);
    return readable ? readable.get() : type->name();
}

}  // namespace

void acrx_abort(std::string_view message) {
    throw HostAbort(std::string(message));
}

std::string Callee::name() const {
    Dl_info module{};
    if (!address_ || !dladdr(address_, &module) || !module.dli_fname) {
        return name_.empty() ? "A module" : std::string(name_);
    }
    // "/opt/wall.so" gives "wall.so". Without a slash, `npos + 1` wraps to 0 and the whole path
    // stays.
    const std::string_view path = module.dli_fname;
    return std::string(path.substr(path.rfind('/') + 1));
}

std::string currentExceptionText() {
    try {
        // Rethrows so that the handlers below can sort by type; with no active exception this ends
        // in `std::terminate`.
        throw;
    } catch (const char* text) {
        return text ? text : "";
    } catch (const std::string& text) {
        return text;
    } catch (const std::exception& exception) {
        return exception.what();
    } catch (Acad::ErrorStatus status) {
        return acadErrorStatusText(status);
    } catch (int number) {
        return "error " + std::to_string(number);
    } catch (...) {
        return "an exception of type " + currentExceptionType();
    }
}

void reportCurrentException(const Callee& callee, std::string_view call) {
    ++reportedExceptions;
    hostReport(callee.name() + " failed in " + std::string(call) + ": " + currentExceptionText());
}

unsigned reportedExceptionCount() {
    return reportedExceptions;
}
