/*
 * Converts whole records to text and back without code for each record type. An overload of
 * fieldsOf ties a record's members into a tuple of references, which textOf reads and parseRecord
 * writes through. A new record type therefore needs such an overload, and its members need a
 * textOf and, to be read back, a parseField.
 */
#pragma once

// The interface's values as a script sees them. A record is its fields in order, parted by '|'.

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

#include "platform/host/database/object_id.h"
#include "platform/host/geometry/point.h"
#include "platform/records/interface_records.h"

/// Empty pieces count.
std::vector<std::string> splitAt(char separator, std::string_view text);
std::string joinWith(char separator, const std::vector<std::string>& pieces);

// The order in the tuple is the order of the pieces in the text, so moving a member here changes
// what scripts have to write and read.
inline auto fieldsOf(RI_InfoC& r) {
    return std::tie(r.groupText, r.groupDescription, r.groupId, r.text, r.description,
                    r.textFormatId, r.number, r.digits, r.componentGroup, r.systemId,
                    r.componentType, r.flag);
}
// The fields of the index follow the handle in one flat row, 1 + 12 = 13 pieces, with no mark
// where the inner record begins.
inline auto fieldsOf(RI_InstalledIndexC& r) {
    return std::tuple_cat(std::tie(r.handle), fieldsOf(r.index));
}
inline auto fieldsOf(RI_TextDefinitionC& r) {
    return std::tie(r.id, r.text, r.description, r.startingIndex, r.digits, r.flag, r.groupId);
}
inline auto fieldsOf(RI_TextGroupDefinitionC& r) {
    return std::tie(r.id, r.text, r.description);
}
inline auto fieldsOf(RI_ComponentTypeC& r) {
    return std::tie(r.type, r.group, r.name);
}
inline auto fieldsOf(LatestRIOptionsC& r) {
    return std::tie(r.value2, r.value1, r.flag1, r.word1, r.word2, r.value3, r.flag2);
}
inline auto fieldsOf(SystemInfoC& r) {
    return std::tie(r.id, r.code, r.name, r.description, r.group);
}
inline auto fieldsOf(SystemGroupInfoC& r) {
    return std::tie(r.id, r.name);
}

// Keeps the record templates away from types without a fieldsOf overload, so that plain values go
// to their own functions.
template <class Record>
concept HasFields = requires(Record& record) {
    fieldsOf(record);
};

/// Of a flag too.
std::string textOf(int number);
std::string textOf(double number);
std::string textOf(const AcGePoint3d& point);
std::string textOf(AcDbObjectId id);

template <std::size_t N>
std::string textOf(const AnsiText<N>& text) {
    return win::toUtf8(text.str());
}

// The record is taken by value because fieldsOf needs an object that it may bind non-const
// references to.
template <HasFields Record>
std::string textOf(Record record) {
    return std::apply([](const auto&... field) { return joinWith('|', {textOf(field)...}); },
                      fieldsOf(record));
}

bool parseField(std::string_view text, std::int32_t& number);
bool parseField(std::string_view text, std::uint8_t& flag);

// Text of any content is accepted, so such a field never makes parseRecord fail.
template <std::size_t N>
bool parseField(std::string_view text, AnsiText<N>& field) {
    field = win::toUtf16(text);
    return true;
}

/// False unless the text has each field once, and numbers where they belong.
template <HasFields Record>
bool parseRecord(std::string_view text, Record& record) {
    const std::vector<std::string> pieces = splitAt('|', text);
    auto piece = pieces.begin();
    return std::apply(
        [&](auto&... field) {
            // The count is compared first, so the iterator cannot run past the last piece. A
            // record of three fields takes "4|Pump|", whose last piece is empty, but refuses
            // "4|Pump". Fields are filled from left to right up to the first that fails, so after
            // false the record may be partly overwritten.
            return pieces.size() == sizeof...(field) && (parseField(*piece++, field) && ...);
        },
        fieldsOf(record));
}
