/*
 * Asks for the value that completes an edit, repeating the question until a value comes, and notes
 * on the way whether Copy was typed. `targets` reads that note, so it belongs after the question;
 * before it, the answer would be the originals.
 */
#include "platform/host/commands/copy_option.h"

#include "platform/host/commands/entity_edits.h"
#include "platform/host/editor/internal/built_in_command.h"
#include "platform/host/editor/internal/question.h"

template <class Value, class Ask>
Value CopyOption::askUntilAnswered(std::string_view what, Ask ask) {
    while (true) {
        const auto answer = ask(std::string(what) + " or [Copy]: ");
        if (const auto* value = std::get_if<Value>(&answer)) {
            return *value;
        }
        if (std::holds_alternative<Enter>(answer)) {
            rejectAnswer("Enter is no answer here");
        } else {
            // Copy is the one keyword offered, so this can be nothing else. Typing it twice
            // changes nothing more.
            copies_ = true;
        }
    }
}

AcGePoint3d CopyOption::askPoint(std::string_view what, const AcGePoint3d& base) {
    return askUntilAnswered<AcGePoint3d>(
        what, [&](const std::string& prompt) { return askPointOrKeyword(prompt, "Copy", &base); });
}

double CopyOption::askReal(std::string_view what) {
    return askUntilAnswered<double>(
        what, [](const std::string& prompt) { return askRealOrKeyword(prompt, "Copy"); });
}

std::vector<AcDbObjectId> CopyOption::targets(const std::vector<AcDbObjectId>& selection) const {
    // Once Copy was typed, each call makes a fresh set of copies, so an edit should call this once
    // and keep the result.
    return copies_ ? copyEntities(selection) : selection;
}
