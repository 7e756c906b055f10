#pragma once

// What the exports of the interface share. Each `run...` is the whole body of an export: it clears
// the last error, does the work behind a barrier, and answers the code, which it also stores.
// Whatever is thrown, but a `Refusal`, becomes `ApiError::kInternal`; a processor fault too.

#include <cstdint>
#include <functional>
#include <string_view>

class XmlRequestReader;

namespace api {

/// These answer the code of the call, which need not be the last error's.
using CallWork = std::function<std::int32_t()>;
using RequestWork = std::function<std::int32_t(XmlRequestReader& request)>;

/// Thrown inside a call to end it with the last error as it stands.
struct Refusal {};
/// Sets the last error, and throws that.
[[noreturn]] void refuse(std::int32_t code, std::string_view parameter = {});

/// After any other exception, `describeFault` may add to the last error what the call was about.
std::int32_t runCall(std::int32_t* code, const CallWork& work,
                     const std::function<void()>& describeFault = {});

/// For a request that changes no drawing. `work` does not run for a text that is no XML.
std::int32_t runRequest(const char16_t* text, std::int32_t* code, const RequestWork& work);

/// For a request that changes the working drawing: `work` runs as a product command, with the
/// document locked. It does not run when the drawing has no project or the command is refused.
std::int32_t runEditRequest(const char16_t* text, std::int32_t* code, const RequestWork& work);

/// Whether the working drawing has ever been connected to a project.
bool workingDrawingHasProjectRecord();

/// The same for a request that makes a part, and so needs the project from its first line on.
std::int32_t runCreationRequest(const char16_t* text, std::int32_t* code, const RequestWork& work);

/// Gives the caller a new automation string, unless `destination` is null.
void handOut(std::u16string_view text, char16_t** destination);

template <class Value>
void storeIfWanted(Value value, Value* destination) {
    if (destination) {
        *destination = value;
    }
}

}  // namespace api
