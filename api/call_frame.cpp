/*
 * Wraps the work of an export in layers. The outermost clears the last error and catches what is
 * thrown; inside it faults are translated and the working drawing is followed; an edit then locks
 * the document, checks for a project and starts a command; the XML is parsed last. So a malformed
 * edit request is reported as such only once the project and the command are in order. The exports
 * for the version and the last error stay outside these layers, because entering them would clear
 * the error that is to be read.
 */
#include "api/call_frame.h"

#include "api/exports.h"
#include "api/last_error.h"
#include "api/xml_request.h"
#include "platform/host/database/database.h"
#include "platform/host/editor/documents.h"
#include "platform/libraries/util/logging.h"
#include "platform/windows/automation_string.h"
#include "platform/windows/faults.h"
#include "project/command_scope.h"
#include "project/dwg_project.h"
#include "project/working_drawing.h"
#include "store/format_versions.h"

namespace api {
namespace {

std::int32_t parseAndRun(const char16_t* text, const RequestWork& work) {
    std::optional<XmlRequestReader> request = XmlRequestReader::parse(ustr(text));
    return request ? work(*request) : lastErrorCode();
}

std::int32_t runAsCommand(const char16_t* text, const RequestWork& work) {
    // Declared before the command, so the command ends while the document is still locked.
    const DocumentLock lock;
    if (!workingDrawingHasProjectRecord()) {
        return setLastError(ApiError::kNotConnected);
    }
    const CommandScope command({});
    return command ? parseAndRun(text, work) : setLastError(ApiError::kCommandRefused);
}

std::int32_t runCallAbout(const char16_t* text, std::int32_t* code, const CallWork& work) {
    // The text of the request becomes the detail of an internal error, which shows what was asked
    // when it failed.
    return runCall(code, work, [text] { setLastErrorText(ApiError::kInternal, ustr(text)); });
}

/// A frame of its own, so that a fault anywhere in it unwinds to the caller's handler.
[[gnu::noinline]] std::int32_t runTranslated(const CallWork& work) {
    const win::FaultTranslator translator;
    // Comes after the translator, so that a fault while switching drawings is caught too.
    followWorkingDrawing();
    return work();
}

}  // namespace

void refuse(std::int32_t code, std::string_view parameter) {
    setLastErrorText(code, parameter);
    throw Refusal();
}

std::int32_t runCall(std::int32_t* code, const CallWork& work,
                     const std::function<void()>& describeFault) {
    std::int32_t result = clearLastError();
    try {
        result = runTranslated(work);
    } catch (const Refusal&) {
        // `refuse` has set the last error before throwing, so its code only has to be read.
        result = lastErrorCode();
    } catch (...) {
        // The result is fixed before the description is added, so the caller gets the internal
        // code whatever `describeFault` does to the last error.
        result = setLastError(ApiError::kInternal);
        if (describeFault) {
            describeFault();
        }
    }
    storeIfWanted(result, code);
    return result;
}

std::int32_t runRequest(const char16_t* text, std::int32_t* code, const RequestWork& work) {
    return runCallAbout(text, code, [&] { return parseAndRun(text, work); });
}

std::int32_t runEditRequest(const char16_t* text, std::int32_t* code, const RequestWork& work) {
    return runCallAbout(text, code, [&] { return runAsCommand(text, work); });
}

std::int32_t runCreationRequest(const char16_t* text, std::int32_t* code, const RequestWork& work) {
    return runCallAbout(text, code, [&] {
        // A drawing without a project record skips the selection and is then turned down by
        // `runAsCommand` as not connected.
        if (workingDrawingHasProjectRecord()) {
            selectProjectOnce();
        }
        return runAsCommand(text, work);
    });
}

bool workingDrawingHasProjectRecord() {
    std::int32_t stamp = 0;
    bool legacy = false;
    return getDrawingDataVersion(acdbWorkingDatabase(), stamp, legacy);
}

void handOut(std::u16string_view text, char16_t** destination) {
    if (destination) {
        *destination = SysAllocString(text);
    }
}

}  // namespace api

std::int32_t ITAVGetVersion(std::int32_t* version) {
    Logging::getGlobal() << "getTavVersion(" << ReleaseStamp::kCurrentRelease << ")\n";
    // The caller gets the release as a negative number, while the log shows it positive: 1600
    // would be stored as -1600. The return value is the error code, not the version.
    api::storeIfWanted(-ReleaseStamp::kCurrentRelease, version);
    return ApiError::kNone;
}

std::int32_t ITAVGetLastError(char16_t** xml) {
    // Taken before the clearing at the end, so each error can be fetched once.
    const ustr text = lastErrorXml();
    Logging::getGlobal() << "getLastError(" << text << ")\n";
    api::handOut(text, xml);
    return clearLastError();
}
