#pragma once

// The linetypes and text styles of the working database. layers.h has its layers.

#include "platform/host/database/object_id.h"
#include "platform/host/error_status.h"
#include "platform/libraries/util/strings.h"

#include <optional>
#include <vector>

class AcGiTextStyle;

inline constexpr std::u16string_view kContinuousLinetypeName = u"CONTINUOUS";
inline constexpr std::u16string_view kByLayerLinetypeName = u"ByLayer";
inline constexpr std::u16string_view kStandardTextStyleName = u"STANDARD";

/// These bring an erased record of that name back. The id is null unless the answer is `eOk`.
Acad::ErrorStatus getLinetypeId(std::u16string_view name, AcDbObjectId& id);
Acad::ErrorStatus getTextStyleId(std::u16string_view name, AcDbObjectId& id);
Acad::ErrorStatus findOrRestoreLayer(std::u16string_view name, AcDbObjectId& id);

/// The name is empty unless the answer is `eOk`.
Acad::ErrorStatus getLinetypeName(AcDbObjectId linetype, ustr& name);

struct LinetypeEntry {
    ustr name;
    ustr description;
};

using LinetypeList = std::vector<LinetypeEntry>;

/// In the order of the table. Nothing when the table or one of its records cannot be read.
std::optional<LinetypeList> readLinetypeList();

/// True when the database (null: the working one) has a style of exactly that name, be it that of
/// an xref. Otherwise `style` and `id` are those of "STANDARD", or else of the first style.
bool findTextStyle(std::u16string_view name, const AcDbDatabase* database, AcGiTextStyle& style,
                   AcDbObjectId& id);

/// The size of one line of text; an estimate where the style has no font. False, with both zero,
/// when there is no such style.
bool textExtents(std::u16string_view text, double& height, double& width, double textHeight,
                 AcDbObjectId styleId);
