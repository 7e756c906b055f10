#pragma once

#include <optional>
#include <span>

#include "platform/libraries/util/strings.h"

class AcGePoint3d;
struct RoomRow;

/// The rooms of the open project. Floors go by name; points are in floor coordinates, and their
/// height plays no part.
class RoomDb {
public:
    /// False when the project has no rooms. Until it has answered true, no room is found.
    bool init();
    void close() { isReady_ = false; }

    /// Whether the project has floors at all.
    static bool canAccessFloor();

    /// Nothing for an unknown floor. They stay valid until the project changes.
    std::optional<std::span<const RoomRow>> roomsOf(std::u16string_view floor) const;

    /// 0 when the point lies in a room; else -1, and `out` is empty.
    int getRoomCode(std::u16string_view floor, const AcGePoint3d& point, ustr& out) const;
    int getRoomName(std::u16string_view floor, const AcGePoint3d& point, ustr& out) const;
    int getRoomGUID(std::u16string_view floor, const AcGePoint3d& point, ustr& out) const;

private:
    bool isReady_ = false;
};
