/*
 * Holds the prompts and the text conversions behind the argument types with which an export is
 * called from the command line. Each ask() stores the typed value in its argument and answers
 * whether the call may go on; each report() adds an output to the answers as text in the program's
 * narrow encoding.
 */
#include "connect/export_arguments.h"

#include <utility>

#include "api/value_text.h"
#include "drawing/text/text_conversion.h"
#include "platform/host/editor/command_stack.h"
#include "platform/host/editor/prompts.h"
#include "platform/windows/automation_string.h"

bool askText(std::string_view prompt, std::string& text) {
    return acedGetLongString(prompt, text) == RTNORM;
}

bool refuseAnswer(const std::string& answer, std::string_view expected) {
    acedFailCommand(formatText("\"%s\" is no %s.", answer, expected));
    return false;
}

bool Argument<const char16_t*>::ask() {
    std::string typed;
    const bool answered = askText("\nText: ", typed);
    text = narrowToUstr(typed);
    return answered;
}

bool Argument<const char*>::ask() {
    std::string typed;
    const bool answered = askText("\nText: ", typed);
    ansi = win::utf8ToAnsi(typed);
    return answered;
}

bool Argument<std::int32_t>::ask() {
    // Enter alone is not accepted, because there is no default to stand for it. The setting holds
    // for the next prompt only, so it is made again before each one.
    acedInitGet(RSG_NONULL);
    return acedGetInt("\nInteger: ", number) == RTNORM;
}

bool Argument<double>::ask() {
    acedInitGet(RSG_NONULL);
    return acedGetReal("\nNumber: ", number) == RTNORM;
}

bool Argument<AcGePoint3d>::ask() {
    acedInitGet(RSG_NONULL);
    return acedGetPoint(nullptr, "\nPoint: ", point) == RTNORM;
}

bool Argument<std::int16_t>::ask() {
    // The number is asked for as 32 bits and then tested, so that the cast in pass() cannot change
    // it: 32767 goes through, 32768 fails the command.
    return Argument<std::int32_t>::ask() && (std::in_range<std::int16_t>(number) ||
                                             refuseAnswer(textOf(number), "number of 16 bits"));
}

bool FieldCodeInput::ask() {
    std::string letters;
    if (acedGetString(false, "\nField code: ", letters) != RTNORM) {
        return false;
    }
    if (letters.size() != 2) {
        return refuseAnswer(letters, "code of two letters");
    }
    code = propertyCode(letters[0], letters[1]);
    return true;
}

bool Argument<AcDbObjectId>::ask() {
    std::string handle;
    const bool answered = acedGetString(false, "\nHandle: ", handle) == RTNORM;
    // A handle that finds no object is not refused here. The null id is passed on, so that a
    // script can also see how an export answers it.
    id = api::idOfHandleText(narrowToUstr(handle));
    return answered;
}

Argument<char16_t**>::~Argument() {
    // The export allocates the string and this argument owns it, which is why it cannot be copied.
    // Freeing null does nothing, so an export that set no string needs no special case.
    SysFreeString(text);
}

void Argument<char16_t**>::report(Answers& answers) const {
    answers.push_back(wideToAstr(ustr(text)));
}

void Argument<char16_t*>::report(Answers& answers) const {
    answers.push_back(wideToAstr(buffer.data()));
}

void Argument<char*>::report(Answers& answers) const {
    answers.push_back(win::ansiToUtf8(buffer.data()));
}
