#include "platform/libraries/frame/library_dialog.h"

#include "platform/libraries/frame/call_log.h"

#include <algorithm>
#include <charconv>
#include <deque>

namespace {

std::deque<LibraryDialogAnswer> script;

template <class Number>
Number parsedOrZero(std::string_view text) {
    Number number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

}  // namespace

double DialogEntry::number() const {
    return parsedOrZero<double>(text);
}

int DialogEntry::integer() const {
    return parsedOrZero<int>(text);
}

void LibraryDialogScript::push(LibraryDialogAnswer answer) {
    script.push_back(std::move(answer));
}

std::size_t LibraryDialogScript::pendingCount() {
    return script.size();
}

void LibraryDialogScript::clear() {
    script.clear();
}

int LibraryDialog::show(const std::vector<LibraryDialogField>& fields) const {
    CallLog::enter(library, name, ordinal);
    if (script.empty()) {
        return cancelCode;
    }
    const LibraryDialogAnswer answer = std::move(script.front());
    script.pop_front();
    if (answer.closingCode == cancelCode) {
        return cancelCode;
    }

    const auto fieldOf = [&](const DialogEntry& entry) {
        return std::ranges::find(fields, entry.field, &LibraryDialogField::name);
    };
    for (const DialogEntry& entry : answer.entries) {
        if (fieldOf(entry) == fields.end()) {
            reportLibraryProblem(std::string(name) + " has no field \"" + entry.field + '"');
            return cancelCode;
        }
    }
    for (const DialogEntry& entry : answer.entries) {
        fieldOf(entry)->enter(entry);
    }
    return answer.closingCode;
}
