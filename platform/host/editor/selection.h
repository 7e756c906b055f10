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
///
/// Points are in user coordinates. They are held against what the current viewport draws, as seen
/// along its direction, so entities on layers that are off or frozen never match. An entity must
/// meet every condition of `filter`, which may be null.
///
/// RTNORM, also when nothing matches. RTERROR for a wrong mode, points or filter, and without a
/// drawing; `selected` is empty then.
int acedSSGet(std::string_view mode, std::span<const AcGePoint3d> points, const resbuf* filter,
              AcDbObjectIdArray& selected);

/// The entity that a click on this point, in world coordinates, hits in the current viewport; or
/// null.
AcDbObjectId pickInCurrentViewport(const AcGePoint3d& point);

/// Between ids and the entity names that result buffers carry.
Acad::ErrorStatus acdbGetAdsName(ads_name name, AcDbObjectId id);
Acad::ErrorStatus acdbGetObjectId(AcDbObjectId& id, const ads_name name);
