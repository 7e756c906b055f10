/*
 * Follows an attribute's path through nested lists, pairing each "[]/" in it with the caller's
 * next index. rest_ is the part of the path still ahead and depth_ the number of indexes used;
 * takeName moves both together. A handler enters one list after another and then answers with the
 * last item's fields. When a step yields nothing, the value or the error has already been
 * recorded, and the handler just returns.
 */
#include "api/attributes/project/project_query.h"

#include <algorithm>

#include "api/call_frame.h"
#include "api/last_error.h"
#include "api/value_text.h"
#include "drawing/text/text_conversion.h"
#include "platform/libraries/zor/project_link.h"

namespace {

constexpr std::string_view kItem = "[]/";

struct TextOfValue {
    ustr operator()(int number) const { return api::integerText(number); }
    ustr operator()(double number) const { return api::realText(number); }
    ustr operator()(std::string_view text) const { return narrowToUstr(text); }
    ustr operator()(std::u16string_view text) const { return text; }
};

}  // namespace

ProjectQuery::ProjectQuery(AttributeAccessContext& context)
    : context_(context), rest_(attributePath(context.id())) {}

bool ProjectQuery::requireOpenProject() const {
    if (!api::workingDrawingHasProjectRecord()) {
        setLastError(ApiError::kProjectFileMissing);
        return false;
    }
    if (!vyp_isProjectOpen()) {
        setNotInProject(ApiError::kProjectNotOpen);
        return false;
    }
    return true;
}

bool ProjectQuery::leadsInto(std::string_view list) const {
    // The name ends at an index or at the bracket that closes count(): "circular[]/dmax" and
    // "circular)" both lead into "circular".
    return rest_.substr(0, rest_.find_first_of("[)")) == list;
}

bool ProjectQuery::answersCount(std::size_t count) const {
    const bool endsAtList = rest_.find(kItem) == rest_.npos;
    if (endsAtList) {
        context_.setValue(api::integerText(static_cast<std::int64_t>(count)));
    }
    return endsAtList;
}

ustr ProjectQuery::takeName() {
    // Call only after answersCount has returned false. Without "[]/" ahead, npos plus 3 wraps
    // round to 2 and two characters of the name would be cut off.
    rest_.remove_prefix(rest_.find(kItem) + kItem.size());
    return context_.index(depth_++);
}

std::optional<int> ProjectQuery::enter(std::size_t count, Refusal refusal) {
    if (answersCount(count)) {
        return std::nullopt;
    }
    const int position = api::toInteger(takeName());
    if (position >= 0 && static_cast<std::size_t>(position) < count) {
        return position;
    }
    if (refusal == Refusal::kOutOfRange) {
        setLastErrorInt(ApiError::kIndexOutOfRange, position);
    } else {
        refuseIndex();
    }
    return std::nullopt;
}

void ProjectQuery::refuseIndex() const {
    // takeName has already moved depth_ on, hence the step back; at least one index must have been
    // taken.
    setLastErrorText(ApiError::kIllegalIndex, context_.index(depth_ - 1));
}

void ProjectQuery::answer(std::initializer_list<Field> fields) const {
    const auto field = std::ranges::find(fields, rest_, &Field::name);
    if (field == fields.end()) {
        return context_.refuseAttribute();
    }
    context_.setValue(std::visit(TextOfValue(), field->value));
}
