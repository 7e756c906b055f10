// What users and other programs set by name.

#include "pathway/base/pathway_object.h"

#include "pathway/base/property_fields.h"

namespace {

constexpr std::string_view kSizingFlowTag = "ATT_QV_SIZING_LS";
// The limit itself is accepted: 0 and 1'000'000 are both valid, 1'000'001 is not.
constexpr double kLargestSizingFlow = 1'000'000;

constexpr std::size_t kLongestName = 256;
constexpr std::size_t kLongestValue = 800;
constexpr std::size_t kMostAttributes = 100;

// The first failing test decides the result, and callers that only look a name up leave `value`
// empty, so its length test passes. An equals sign is refused in the name alone, because entries
// are split at their first one: "a=b=c" reads as name "a" with value "b=c".
int checkAttribute(std::u16string_view name, std::u16string_view value = {}) {
    if (name.empty()) {
        return UserAttributeResult::kEmptyName;
    }
    if (name.size() > kLongestName) {
        return UserAttributeResult::kNameTooLong;
    }
    if (value.size() > kLongestValue) {
        return UserAttributeResult::kValueTooLong;
    }
    return name.find(u'=') == name.npos ? UserAttributeResult::kOk
                                        : UserAttributeResult::kEqualsSignInName;
}

/// Entries are "name=value".
auto findEntry(std::vector<ustr>& entries, std::u16string_view name) {
    // An entry without an equals sign is compared whole, since `substr` with `npos` as its length
    // takes everything.
    return std::ranges::find_if(entries, [name](std::u16string_view entry) {
        return qm_wcsicmp(entry.substr(0, entry.find(u'=')), name) == 0;
    });
}

int getUserAttribute(const QVar2& store, StringArrayVariable list, std::u16string_view name,
                     ustr& value) {
    // Cleared before any test, so each failure leaves the caller with an empty text and not an old
    // one.
    value.clear();
    if (const int result = checkAttribute(name); result != UserAttributeResult::kOk) {
        return result;
    }
    std::vector<ustr> entries = store.get(list);
    const auto entry = findEntry(entries, name);
    if (entry == entries.end()) {
        return UserAttributeResult::kNotFound;
    }
    // The added 1 steps over the equals sign: for the name "Room", the entry "Room=12" is cut from
    // position 5 and gives "12".
    value = entry->slice(name.size() + 1);
    return UserAttributeResult::kOk;
}

int setUserAttribute(QVar2& store, StringArrayVariable list, std::u16string_view name,
                     std::u16string_view value) {
    if (const int result = checkAttribute(name, value); result != UserAttributeResult::kOk) {
        return result;
    }
    std::vector<ustr> entries = store.get(list);
    auto entry = findEntry(entries, name);
    if (entry == entries.end()) {
        // The limit holds for new names only; with 100 entries stored, an existing one can still
        // be changed or removed.
        if (entries.size() >= kMostAttributes) {
            return UserAttributeResult::kTooMany;
        }
        // The iterator must be taken anew, because adding to the vector may move its storage. The
        // blank entry is filled below, or erased again when the value is empty.
        entry = entries.emplace(entry);
    }
    if (value.empty()) {
        entries.erase(entry);
    } else {
        entry->format(u"%s=%s", name, value);
    }
    store.set(list, std::move(entries));
    return UserAttributeResult::kOk;
}

}  // namespace

int ZIRNPathwayObject::setAttribute(std::string_view tag, std::u16string_view value) {
    if (tag != kSizingFlowTag) {
        return AttributeResult::kUnknownTag;
    }
    const std::optional<double> flow = parseAttributeNumber(value);
    if (!flow || *flow < 0 || *flow > kLargestSizingFlow) {
        return AttributeResult::kBadValue;
    }
    setSizingFlow(static_cast<float>(*flow));
    return AttributeResult::kOk;
}

int ZIRNPathwayObject::getCustomAttribute(std::u16string_view name, ustr& value) const {
    return getUserAttribute(variables(), Var::kCustomAttributes, name, value);
}

// An empty value removes the attribute.
int ZIRNPathwayObject::setCustomAttribute(std::u16string_view name, std::u16string_view value) {
    return setUserAttribute(writableVariables(), Var::kCustomAttributes, name, value);
}

int ZIRNPathwayObject::getIfcPropertyAttribute(std::u16string_view name, ustr& value) const {
    return getUserAttribute(variables(), Var::kIfcPropertyAttributes, name, value);
}

// This list is separate from the custom attributes: one name can stand in both with different
// values, and each list has its own limit of 100.
int ZIRNPathwayObject::setIfcPropertyAttribute(std::u16string_view name,
                                               std::u16string_view value) {
    return setUserAttribute(writableVariables(), Var::kIfcPropertyAttributes, name, value);
}
