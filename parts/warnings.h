#pragma once

// The one way into the warning list and the message centre. Positions are in floor coordinates.
// When the id names a part, its record goes with the entry; the id may be null.

#include <span>
#include <string_view>

#include "platform/host/database/object_id.h"
#include "platform/host/geometry/point.h"

/// What a warning is about. Collisions have types of their own.
namespace WarningType {
constexpr int kMirrored = 1000;
constexpr int kAborted = 1001;
constexpr int kAlignment = 1003;
constexpr int kPart = 1004;
}  // namespace WarningType

/// `messageId` is that of a language text.
void addWarning(int type, int messageId, const AcGePoint3d& position, AcDbObjectId id = {});
void addObjectWarning(int type, int messageId, AcDbObjectId id);
/// The points are shown in pairs, as lines, when the warning is marked.
void addWarningWithPoints(int type, int messageId, const AcGePoint3d& position,
                          std::span<const AcGePoint3d> points, AcDbObjectId id = {});
/// Type and message follow from what collides, in either order. Categories outside 0 to 6 give the
/// general warning.
void addCollisionWarning(const AcGePoint3d& position, int firstCategory, int secondCategory,
                         std::span<const AcGePoint3d> points, AcDbObjectId id = {});

void postObjectMessage(AcDbObjectId id, int messageType, std::u16string_view text);
