#pragma once

// Callers name an attribute by a path; inside, it is a number.

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "api/attributes/attribute_ids.h"
#include "platform/libraries/util/strings.h"

enum class AttributeAccess { kRead = 1, kWrite = 2, kReadWrite = 3 };
/// What a caller may expect of the text. Nothing is converted by it.
enum class AttributeType { kText = 1, kReal = 2, kInteger = 3, kPoint = 4 };

struct AttributePathRow {
    AttributeId id;
    std::string_view path;  ///< With "[]" where a caller writes an index.
    AttributeAccess access = AttributeAccess::kRead;
    AttributeType type = AttributeType::kText;
};

/// Some ids stand twice, under an older path too.
std::span<const AttributePathRow> attributePathTable();

/// Behind these follows a name of the caller's choice.
constexpr std::u16string_view kCustomAttributePrefix = u"/part/custom/";
constexpr std::u16string_view kPropertySetPrefix = u"/part/ifcpropertyset/";

/// Case does not matter. `indexes` gets what stands between the path's square brackets.
/// `AttributeId::kNone`, with the last error set, for a path that names nothing.
AttributeId attributeIdOfPath(std::u16string_view path, std::vector<ustr>& indexes);

/// As the table has it first; empty for an id without a row.
std::string_view attributePath(AttributeId id);
AttributeAccess attributeAccess(AttributeId id);
AttributeType attributeType(AttributeId id);
