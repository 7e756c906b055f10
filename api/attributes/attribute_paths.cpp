#include "api/attributes/attribute_paths.h"

#include <unordered_map>

#include "api/last_error.h"
#include "drawing/text/text_conversion.h"
#include "platform/libraries/duc/zirn_duc.h"
#include "platform/libraries/util/logging.h"

namespace {

constexpr std::u16string_view kNamedAttributePrefix = u"ATT_";
constexpr std::u16string_view kPortPrefix = u"/part/connection[]";
constexpr std::u16string_view kFirstPortPrefix = u"/part/connection";

bool startsWith(std::u16string_view path, std::u16string_view prefix) {
    return qm_wcsicmp(path.substr(0, prefix.size()), prefix) == 0;
}

ustr lowerCase(ustr text) {
    for (char16_t& character : text) {
        if (character >= u'A' && character <= u'Z') {
            character += u'a' - u'A';
        }
    }
    return text;
}

struct PathIndex {
    std::unordered_map<ustr, AttributeId> idOfPath;  ///< In lower case.
    std::unordered_map<AttributeId, const AttributePathRow*> rowOfId;

    PathIndex() {
        for (const AttributePathRow& row : attributePathTable()) {
            const ustr path = lowerCase(narrowToUstr(row.path));
            idOfPath.emplace(path, row.id);
            rowOfId.emplace(row.id, &row);
            // A port may go without its index, and is then the first.
            if (path.starts_with(kPortPrefix)) {
                idOfPath.emplace(ustr(kFirstPortPrefix) + path.slice(kPortPrefix.size()), row.id);
            }
        }
    }
};

const PathIndex& pathIndex() {
    static const PathIndex index;
    return index;
}

const AttributePathRow* findRow(AttributeId id) {
    const auto found = pathIndex().rowOfId.find(id);
    return found == pathIndex().rowOfId.end() ? nullptr : found->second;
}

/// Copies the path with its brackets emptied. Answers an `ApiError`.
std::int32_t takeIndexes(std::u16string_view path, ustr& bare, std::vector<ustr>& indexes) {
    for (std::size_t open = path.find(u'['); open != path.npos; open = path.find(u'[')) {
        const std::size_t close = path.find(u']', open);
        if (close == path.npos) {
            return ApiError::kMismatchedBrackets;
        }
        if (close == open + 1) {
            return ApiError::kEmptyIndex;
        }
        indexes.emplace_back(path.substr(open + 1, close - open - 1));
        bare.append(path.substr(0, open)).append(u"[]");
        path.remove_prefix(close + 1);
    }
    bare.append(path);
    return ApiError::kNone;
}

}  // namespace

AttributeId attributeIdOfPath(std::u16string_view path, std::vector<ustr>& indexes) {
    indexes.clear();
    if (startsWith(path, kCustomAttributePrefix)) {
        return AttributeId::kCustom;
    }
    if (startsWith(path, kPropertySetPrefix)) {
        return AttributeId::kPropertySet;
    }
    if (startsWith(path, kNamedAttributePrefix)) {
        return AttributeId{duc_attributeId(wideToAstr(path))};
    }

    ustr bare;
    if (const std::int32_t error = takeIndexes(path, bare, indexes)) {
        setLastErrorText(error, path);
        return AttributeId::kNone;
    }
    bare = lowerCase(std::move(bare));
    const auto found = pathIndex().idOfPath.find(bare);
    if (found == pathIndex().idOfPath.end()) {
        Logging::getGlobal() << "ATTRIBUTE NOT FOUND :" << bare << '\n';
        setLastErrorText(ApiError::kUnknownAttribute, bare);
        return AttributeId::kNone;
    }
    return found->second;
}

std::string_view attributePath(AttributeId id) {
    const AttributePathRow* row = findRow(id);
    return row ? row->path : std::string_view();
}

AttributeAccess attributeAccess(AttributeId id) {
    if (id == AttributeId::kCustom || id == AttributeId::kPropertySet) {
        return AttributeAccess::kReadWrite;
    }
    const AttributePathRow* row = findRow(id);
    return row ? row->access : AttributeAccess::kRead;
}

AttributeType attributeType(AttributeId id) {
    const AttributePathRow* row = findRow(id);
    return row ? row->type : AttributeType::kText;
}
