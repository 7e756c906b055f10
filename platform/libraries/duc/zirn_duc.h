#pragma once

// ZirnDuc: what the dialog library knows about parts. Numbers are the ordinals. Its other topics
// have headers beside this one: fitting calculation, warnings, message centre and dialogs.

#include <optional>
#include <string_view>

#include "platform/libraries/qgeom/directions.h"
#include "platform/libraries/util/strings.h"
#include "platform/records/product_records.h"

struct dwptype;

/// Ends what a command may have left running in the library. Warnings and messages stay.
void duc_reset();  // 21
/// Takes in what others have changed in the project's files.
void duc_refreshProject();  // 97

// The table of part classes. A class's id is its type letter.

/// Such as "VYLPART_CUSTOM"; empty for an unknown class.
astr dwp_class_define(int classId);
/// Negative for an unknown name.
int dwp_class_ID_from_define(std::string_view define);
/// Empty for an unknown class.
ustr duc_typeName(char type);
/// A run is a "Duct" or a "Pipe" here, and a custom part has the type that its maker gave it.
ustr duc_typeName(const dwptype& part);

/// The number of the product class of a type; negative when it has no products.
int duc_productIndex(char type);  // 84
/// The id of that class, such as "ATD"; empty when there is none. Radiators in water systems, and
/// runs and fittings, have classes of their own.
astr duc_productClassText(char type, int systemType);
std::optional<astr> duc_productClassId(const dwptype& part);

struct ComponentDimensions {
    double length = 0;
    double width = 0;
    double height = 0;
};

/// From the record's type letter, size and shape values.
ComponentDimensions duc_componentDimensions(const dwptype& part);  // 110
/// Fills in the DN and the two diameters of a round size.
void duc_completeRecord(dwptype& part);  // 112

/// The smallest product of a family that fits round a run, for a part that is seated on one.
std::optional<ProductRecord> duc_findSeatedProduct(int productIndex,  // 109
                                                   std::string_view productCode,
                                                   std::u16string_view serieId, SizeTriple runSize);

/// Takes the warning code out of a run's record when the run has its minimum length again.
void duc_recheckWarning(dwptype& run);

/// The id of a name such as "ATT_QV_SIZING_LS", in any case; negative when unknown.
int duc_attributeId(std::string_view name);
/// Empty for an unknown id, and when the part has no such value.
ustr duc_attributeText(const dwptype& part, int attributeId);  // 300

/// The angle of a reference vector about an axis, in radians, and its exact inverse.
inline double rotationAngleAboutAxis(const AcGeVector3d& axis, const AcGeVector3d& reference) {
    return gm_rotationAngleAboutAxis(axis, reference);
}

inline AcGeVector3d rotationVectorAboutAxis(const AcGeVector3d& axis, double angle) {
    return gm_rotationVectorAboutAxis(axis, angle);
}
