/*
 * Keeps one error record for the module and renders it as XML. The setters come down to
 * setLastError for the code and fill in a parameter or an object beside it, without emptying the
 * field they do not set; clearLastError is what starts afresh. The record is made on first use and
 * dropped at unload.
 */
#include "api/last_error.h"

#include <optional>
#include <vector>

#include "api/value_text.h"
#include "drawing/text/text_conversion.h"
#include "drawing/text/text_ids.h"
#include "platform/host/database/handle.h"
#include "platform/libraries/zor/project_link.h"
#include "project/working_drawing.h"
#include "store/unload_step.h"

namespace {

struct LastErrorRecord {
    std::int32_t code = ApiError::kNone;
    ustr parameter;
    std::vector<AcDbObjectId> objects;
};

std::optional<LastErrorRecord> lastError;
const UnloadStep forgetAtUnload([] { lastError.reset(); });

LastErrorRecord& record() {
    // Makes an empty record when there is none, so even asking for the code leaves one behind.
    return lastError ? *lastError : lastError.emplace();
}

ustr escaped(std::u16string_view text) {
    ustr result;
    // One pass over the characters, so the ampersands it adds are not escaped again: R&D becomes
    // R&amp;D.
    for (const char16_t character : text) {
        if (character == u'&') {
            result += u"&amp;";
        } else if (character == u'<') {
            result += u"&lt;";
        } else if (character == u'>') {
            result += u"&gt;";
        } else {
            result += character;
        }
    }
    return result;
}

ustr element(std::u16string_view name, std::u16string_view text) {
    // The name goes in unescaped and must be a valid element name.
    return formatText(u"<%s>%s</%s>", name, escaped(text), name);
}

ustr handleList(const std::vector<AcDbObjectId>& objects) {
    ustr list;
    for (const AcDbObjectId object : objects) {
        if (!object.handle().isNull()) {
            // Each handle is followed by a space, the last one too.
            list += api::handleTextOfId(object) + u' ';
        }
    }
    return list;
}

ustr describe(const LastErrorRecord& error) {
    // The code is given even when it is kNone; the rest only when there is something to tell.
    ustr xml = element(u"ErrorCode", api::integerText(error.code));
    if (const std::string_view message = apiErrorMessage(error.code); !message.empty()) {
        xml += element(u"ErrorMsg", narrowToUstr(message));
    }
    if (!error.objects.empty()) {
        xml += element(u"ObjectsInvolved", handleList(error.objects));
    }
    if (!error.parameter.empty()) {
        xml += element(u"Param", error.parameter);
    }
    return xml;
}

}  // namespace

std::int32_t clearLastError() {
    return lastError.emplace().code;
}

std::int32_t lastErrorCode() {
    return record().code;
}

std::int32_t setLastError(std::int32_t code) {
    record().code = code;
    return code;
}

std::int32_t setLastErrorText(std::int32_t code, std::u16string_view parameter) {
    record().parameter = parameter;
    return setLastError(code);
}

std::int32_t setLastErrorText(std::int32_t code, std::string_view parameter) {
    return setLastErrorText(code, narrowToUstr(parameter));
}

std::int32_t setNotInProject(std::int32_t code, std::u16string_view parameter) {
    // Without an open project the reason for that takes the place of the caller's parameter.
    return setLastErrorText(code,
                            vyp_isProjectOpen() ? ustr(parameter) : reasonForNoProject().text());
}

std::int32_t setLastErrorInt(std::int32_t code, std::int64_t parameter) {
    return setLastErrorText(code, api::integerText(parameter));
}

std::int32_t setLastErrorObject(std::int32_t code, AcDbObjectId object) {
    // Replaces the list, so of two calls only the last object is told.
    record().objects = {object};
    return setLastError(code);
}

std::int32_t setLastErrorObject(std::int32_t code, AcDbObjectId object,
                                std::u16string_view parameter) {
    setLastErrorObject(code, object);
    return setLastErrorText(code, parameter);
}

std::int32_t setUnhandledAttribute(std::u16string_view path) {
    return setLastErrorText(ApiError::kUnhandledAttribute, path);
}

std::int32_t setWrongClassError(AcDbObjectId object, std::u16string_view expectedClass) {
    return setLastErrorObject(ApiError::kWrongClass, object, expectedClass);
}

ustr lastErrorXml() {
    // Does not make a record: before the first use the Error element is empty, while after
    // clearLastError it holds a code.
    return u"<Korvex><Error>" + (lastError ? describe(*lastError) : ustr()) + u"</Error></Korvex>";
}
