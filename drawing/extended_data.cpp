#include "drawing/extended_data.h"

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <utility>

#include "drawing/text/text_conversion.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/symbol_records.h"
#include "platform/libraries/util/classify.h"
#include "platform/records/packed_fields.h"

namespace {

constexpr std::size_t kLongestKey = 39;

std::size_t roomIn(std::size_t capacity) {
    return std::max<std::size_t>(capacity, 1) - 1;
}

ResultChain fieldsOf(const AcDbEntity* entity) {
    return entity ? entity->xData(kXDataApplication) : nullptr;
}

/// Whether the item is the field of that key. If so, `value` has its text.
bool isField(const resbuf& item, const char* key, ustr& value, std::size_t capacity) {
    ustr wanted = narrowToUstr(key);
    trimBlanks(wanted);
    ustr found;
    return item.restype == AcDb::kDxfXdAsciiString && item.resval.rstring &&
           parseKeyValue(narrowToUstr(item.resval.rstring), found, value, capacity) >= 0 &&
           qm_wcsicmp(found, wanted) == 0;
}

bool isField(const resbuf& item, const char* key) {
    ustr value;
    return isField(item, key, value, kAnyCapacity);
}

int store(AcDbEntity& entity, const ResultChain& fields) {
    // A purge takes the application away while no object has data of it.
    if (entity.database() && entity.isWriteEnabled()) {
        acdbRegApp(kXDataApplication, entity.database());
    }
    return entity.setXData(fields.get()) == Acad::eOk ? 0 : XDataResult::kFailed;
}

template <class Number>
int getNumber(const AcDbEntity* entity, const char* key, Number& value) {
    value = 0;
    astr text;
    if (const int length = getXDataTextNarrow(entity, key, text); length <= 0) {
        return length;
    }
    const char* digits = text.data() + text.starts_with('+');
    return std::from_chars(digits, text.data() + text.size(), value).ec == std::errc() ? 1 : 0;
}

int numberOrZero(const AcDbEntity* entity, const char* key) {
    std::int32_t value = 0;
    getXDataInt(entity, key, value);
    return value;
}

}  // namespace

bool hasZirnXData(const AcDbEntity* entity) {
    return fieldsOf(entity) != nullptr;
}

int getXDataText(const AcDbEntity* entity, const char* key, ustr& value, std::size_t capacity) {
    const ResultChain fields = fieldsOf(entity);
    for (const resbuf* item = fields.get(); item && key; item = item->rbnext) {
        if (isField(*item, key, value, capacity)) {
            return static_cast<int>(value.size());
        }
    }
    value.clear();
    return fields ? XDataResult::kFailed : XDataResult::kNoData;
}

int getXDataTextNarrow(const AcDbEntity* entity, const char* key, astr& value,
                       std::size_t capacity) {
    ustr wide;
    const int result = getXDataText(entity, key, wide);
    value = cutAtCharacter(wideToAstr(wide), roomIn(capacity));
    return result < 0 ? result : static_cast<int>(value.size());
}

int getXDataInt(const AcDbEntity* entity, const char* key, std::int32_t& value) {
    return getNumber(entity, key, value);
}

int getXDataDouble(const AcDbEntity* entity, const char* key, double& value) {
    return getNumber(entity, key, value);
}

int setXDataText(AcDbEntity* entity, const char* key, const char16_t* value) {
    return value ? setXDataTextNarrow(entity, key, wideToAstr(value).c_str())
                 : XDataResult::kFailed;
}

int setXDataTextNarrow(AcDbEntity* entity, const char* key, const char* value) {
    if (!entity || !key || !value) {
        return XDataResult::kFailed;
    }
    ResultChain fields = fieldsOf(entity);
    if (!fields) {
        fields = acutBuildList({{AcDb::kDxfRegAppName, std::string(kXDataApplication)}});
    }

    resbuf** place = &fields->rbnext;
    while (*place && !isField(**place, key)) {
        place = &(*place)->rbnext;
    }
    if (!*place) {
        *place = acutNewRb(AcDb::kDxfXdAsciiString);
    }
    std::free((*place)->resval.rstring);
    (*place)->resval.rstring = acutNewString(std::string(key) + '=' + value);
    return store(*entity, fields);
}

int setXDataInt(AcDbEntity* entity, const char* key, std::int32_t value) {
    return setXDataTextNarrow(entity, key, std::to_string(value).c_str());
}

int setXDataDouble(AcDbEntity* entity, const char* key, double value, int decimals) {
    return setXDataTextNarrow(entity, key, formatText("%0.*lf", decimals, value).c_str());
}

int removeXDataKey(AcDbEntity* entity, const char* key) {
    if (!entity || !key) {
        return XDataResult::kFailed;
    }
    const ResultChain fields = fieldsOf(entity);
    int removed = 0;
    for (resbuf* before = fields.get(); before && before->rbnext;) {
        if (isField(*before->rbnext, key)) {
            const ResultChain gone(before->rbnext);
            before->rbnext = std::exchange(gone->rbnext, nullptr);
            ++removed;
        } else {
            before = before->rbnext;
        }
    }
    return removed > 0 && store(*entity, fields) != 0 ? XDataResult::kFailed : removed;
}

int getXDataObjectKind(const AcDbEntity* entity) {
    return entity ? numberOrZero(entity, XDataKey::kKind) : XDataResult::kFailed;
}

int getXDataStatusId(const AcDbEntity* entity) {
    return numberOrZero(entity, XDataKey::kStatusId);
}

int getXDataSystemType(const AcDbEntity* entity) {
    std::int32_t type = 0;
    if (getXDataInt(entity, XDataKey::kSubsystemType, type) > 0) {
        return type;
    }
    const bool isDuctwork =
        getXDataInt(entity, XDataKey::kSystemType, type) > 0 && Classify::systypeIsDuctwork(type);
    return isDuctwork ? type : kNoXDataSystemType;
}

bool isBlankChar(char16_t character) {
    return character >= 1 && character <= u' ';
}

void trimBlanks(ustr& text) {
    if (!text.empty() && isBlankChar(text.back())) {
        text.pop_back();
    }
    text.erase(text.begin(), std::find_if_not(text.begin(), text.end(), isBlankChar));
}

int parseKeyValue(std::u16string_view text, ustr& key, ustr& value, std::size_t capacity) {
    const std::size_t equals = text.find(u'=');
    if (equals > kLongestKey) {
        return XDataResult::kFailed;
    }
    key = text.substr(0, equals);
    trimBlanks(key);
    if (key.empty()) {
        return XDataResult::kFailed;
    }
    upperCaseAscii(key);
    value = cutAtCharacter(text.substr(equals + 1), roomIn(capacity));
    trimBlanks(value);
    return static_cast<int>(value.size());
}
