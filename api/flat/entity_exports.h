#pragma once

// What sibling modules may ask about, and do to, single entities; see docs/interface.md. They bind
// these by name. A failure shows in the result alone: false, type 0 or -1, also after an exception
// and for a null pointer that is needed. Narrow texts are ANSI. Main thread only.

#include <cstddef>
#include <cstdint>

#include "parts/texts/property_code.h"
#include "platform/host/database/object_id.h"
#include "platform/windows/exports.h"

class AcDbEntity;
class AcDbObject;

/// An `EntityKind`. The object is open.
MODULE_EXPORT std::int32_t tavGetEntityType(const AcDbObject* object);
MODULE_EXPORT std::int32_t tavGetEntityTypeById(AcDbObjectId id);

/// In characters, with the terminator: no value of a property field is longer.
inline constexpr std::size_t kDimValueLimit = 102400;

/// The value of a property field, of a part, a section part or a void provision. The other
/// arguments are those of a `PropertyFormat`. `text` must have room for it.
MODULE_EXPORT bool tavGetDimValueU(AcDbObjectId id, PropertyCode code, char16_t* text, double scale,
                                   int width, int precision, AcGePoint3d referencePoint,
                                   int useReferencePoint);
MODULE_EXPORT bool tavGetDimValueA(AcDbObjectId id, PropertyCode code, char* text, double scale,
                                   int width, int precision, AcGePoint3d referencePoint,
                                   int useReferencePoint);

/// Where a dimension line attaches to a void provision, which is open; false for all else.
MODULE_EXPORT bool tavDimlineDefaultRefPoint(const AcDbEntity* entity, AcGePoint3d picked,
                                             AcGePoint3d* point);
/// The objects that the line measures forget it. Both answer 0; or -1, with nothing changed, when
/// the id is no dimension line or a locked layer is in the way.
MODULE_EXPORT std::int32_t tavEraseDimLine(AcDbObjectId id);
MODULE_EXPORT std::int32_t tavDisconnectDimLine(AcDbObjectId id);

/// The properties dialog of a void provision; false for all else.
MODULE_EXPORT bool tavPartProperties(AcDbObjectId id);
/// `shape` is a `VoidShape`.
MODULE_EXPORT bool tavVoidDimensions(AcDbObjectId id, std::int32_t* shape, double* width,
                                     double* height, double* length);
/// Answers the code of the button that has closed the series library's property dialog.
MODULE_EXPORT std::int16_t showKTProperties(AcDbObjectId id);
