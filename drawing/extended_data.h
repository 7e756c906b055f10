#pragma once

// What the product keeps on entities that are not its own: one "key=value" string a field, in the
// extended data of its application. Keys match without regard to case and surrounding blanks.

#include <cstddef>
#include <cstdint>
#include <string_view>

#include "platform/libraries/util/strings.h"

class AcDbEntity;

/// Writing a field registers it in a drawing that lacks it.
inline constexpr std::string_view kXDataApplication = "ZIRN";

/// They stand in drawings and never change.
namespace XDataKey {

inline constexpr char kSystemType[] = "1002";
inline constexpr char kKind[] = "1003";  ///< a `LabelKind`
inline constexpr char kSystemId[] = "1004";
inline constexpr char kSubsystemType[] = "1013";

// Revision marks and clouds.
inline constexpr char kSystemTypeName[] = "1005";
inline constexpr char kSystemName[] = "1007";
inline constexpr char kRevisionVariable[] = "1009";
inline constexpr char kMarkType[] = "1011";

// Labelled objects.
inline constexpr char kUserCode[] = "1006";
inline constexpr char kProductCode[] = "1008";
inline constexpr char kDescription[] = "1010";
inline constexpr char kUserVariable1[] = "1012";
inline constexpr char kUserVariable2[] = "1014";
inline constexpr char kNationalCode[] = "1015";
inline constexpr char kFloorId[] = "1016";
inline constexpr char kIfcGuid[] = "1038";
inline constexpr char kStatusId[] = "1040";

// The running index.
inline constexpr char kIndexNumber[] = "1018";
inline constexpr char kIndexText[] = "1020";
inline constexpr char kIndexFormatId[] = "1022";
inline constexpr char kIndexDigits[] = "1024";
inline constexpr char kIndexFlag[] = "1026";
inline constexpr char kIndexGroupId[] = "1028";
inline constexpr char kIndexGroupText[] = "1030";
inline constexpr char kIndexGroupDescription[] = "1032";
inline constexpr char kIndexDescription[] = "1034";
inline constexpr char kIndexStart[] = "1036";

}  // namespace XDataKey

/// What the functions below answer in place of a length or a count.
namespace XDataResult {
inline constexpr int kFailed = -1;  ///< No such key; of a writer, a null argument or a refusal.
inline constexpr int kNoData = -2;  ///< The entity has no field at all.
}  // namespace XDataResult

inline constexpr std::size_t kAnyCapacity = SIZE_MAX;
inline constexpr int kNoXDataSystemType = 65535;

bool hasZirnXData(const AcDbEntity* entity);

/// The length of the value, which is cut to `capacity` - 1 characters. Without one it is empty.
int getXDataText(const AcDbEntity* entity, const char* key, ustr& value,
                 std::size_t capacity = kAnyCapacity);
int getXDataTextNarrow(const AcDbEntity* entity, const char* key, astr& value,
                       std::size_t capacity = kAnyCapacity);
/// 1 when the value begins with a number; else less, and the number is 0.
int getXDataInt(const AcDbEntity* entity, const char* key, std::int32_t& value);
int getXDataDouble(const AcDbEntity* entity, const char* key, double& value);

/// All four answer 0 for success. The entity is open for write.
int setXDataText(AcDbEntity* entity, const char* key, const char16_t* value);
int setXDataTextNarrow(AcDbEntity* entity, const char* key, const char* value);
int setXDataInt(AcDbEntity* entity, const char* key, std::int32_t value);
int setXDataDouble(AcDbEntity* entity, const char* key, double value, int decimals);

/// The number of strings removed.
int removeXDataKey(AcDbEntity* entity, const char* key);

/// A `LabelKind`, 0 when none is given; -1 for null.
int getXDataObjectKind(const AcDbEntity* entity);
int getXDataStatusId(const AcDbEntity* entity);
/// The subsystem type; without one, the system type if that is ductwork.
int getXDataSystemType(const AcDbEntity* entity);

/// The characters 1 to 32.
bool isBlankChar(char16_t character);
/// Drops all leading blanks, but only one trailing blank: stored values rely on the others.
void trimBlanks(ustr& text);
/// The length of the value, or -1 for a text that is no field. The key comes in upper case.
int parseKeyValue(std::u16string_view text, ustr& key, ustr& value,
                  std::size_t capacity = kAnyCapacity);
