#pragma once

#include <span>
#include <string_view>

#include "platform/host/database/types.h"
#include "platform/host/error_status.h"
#include "platform/host/geometry/point.h"
#include "platform/host/result_buffer.h"

/// The group codes of a selection filter.
constexpr int kFilterEntityType = 0;  ///< DXF names, apart by commas; "*" matches any characters.
constexpr int kFilterLayer = 8;       ///< Layer names, likewise.
constexpr int kFilterOperator = -4;   ///< "<or" … "or>", "<and" … "and>", "<not" … "not>".

/// Selects entities without asking the user, in drawing order. `mode`, with or without "_", is
///
///     "W", "C"    what lies wholly inside, or reaches into, the window between two corners
///     "WP", "CP"  the same for a polygon of three or more points
///     "F"         what a fence of two or more points crosses
///     "X"         all entities of model space and the layouts, visible or not; no points
///     "I"         the pickfirst set, in its own order; no points
///
/// Points are in user coordinates. They are held against what the current viewport draws, as seen
/// along its direction, so entities on layers that are off or frozen never match. An entity must
/// meet every condition of `filter`, which may be null.
///
/// RTNORM, also when nothing matches. RTERROR for a wrong mode, points or filter, and without a
/// drawing; `selected` is empty then.
int acedSSGet(std::string_view mode, std::span<const AcGePoint3d> points, const resbuf* filter,
              AcDbObjectIdArray& selected);

/// What the user is asked, in a selection with a module's own prompt and keywords.
struct SelectionPrompt {
    std::string_view text = "Select objects: ";
    std::string_view keywords;  ///< As `acedInitGet` takes them; they go to the keyword callback.
};

/// Lets the user select as the host's own commands do, locked layers included. Answers each entity
/// once, in the order of selection, with RTNORM. Else `selected` is empty: RTNONE when nothing was
/// selected, RTCAN, or RTERROR when the running command has failed.
int acedSSGet(const SelectionPrompt& prompt, AcDbObjectIdArray& selected);

/// Gets the global keyword and answers entity names (RTENAME) that join the selection, or null. It
/// may ask questions of its own; Enter or a cancel there ends only those.
using SelectionKeywordCallback = ResultChain (*)(std::string_view keyword);

/// The callback stays until it is replaced; null is none.
int acedSSSetKwordCallbackPtr(SelectionKeywordCallback callback);
SelectionKeywordCallback acedSSGetKwordCallbackPtr();

/// Sets the pickfirst set of the current drawing, which is also its "Previous" selection. The next
/// command can read it; after that it is empty. RTERROR, and nothing changes, when an id is no
/// entity of the current space.
int acedSSSetFirst(const AcDbObjectIdArray& ids);

/// The entity that a click on this point, in world coordinates, hits in the current viewport; or
/// null.
AcDbObjectId pickInCurrentViewport(const AcGePoint3d& point);

/// Between ids and the entity names that result buffers carry.
Acad::ErrorStatus acdbGetAdsName(ads_name name, AcDbObjectId id);
Acad::ErrorStatus acdbGetObjectId(AcDbObjectId& id, const ads_name name);
