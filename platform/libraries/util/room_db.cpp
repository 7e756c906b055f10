#include "platform/libraries/util/room_db.h"

#include "platform/libraries/catalogue/catalogue.h"

#include <algorithm>

namespace {

int readRoomText(bool isReady, std::u16string_view floorName, const AcGePoint3d& point,
                 std::string RoomRow::*text, ustr& out) {
    out.clear();
    const FloorRow* floor = Catalogue::current().floorNamed(TCHAR2utf8(floorName));
    if (!isReady || !floor) {
        return -1;
    }
    for (const RoomRow& room : floor->rooms) {
        if (room.contains(point.x, point.y)) {
            out = utf82TCHAR(room.*text);
            return 0;
        }
    }
    return -1;
}

}  // namespace

bool RoomDb::init() {
    isReady_ = std::ranges::any_of(Catalogue::current().content().floors,
                                   [](const FloorRow& floor) { return !floor.rooms.empty(); });
    return isReady_;
}

bool RoomDb::canAccessFloor() {
    return !Catalogue::current().content().floors.empty();
}

std::optional<std::span<const RoomRow>> RoomDb::roomsOf(std::u16string_view floor) const {
    const FloorRow* row = Catalogue::current().floorNamed(TCHAR2utf8(floor));
    return isReady_ && row ? std::optional(std::span(row->rooms)) : std::nullopt;
}

int RoomDb::getRoomCode(std::u16string_view floor, const AcGePoint3d& point, ustr& out) const {
    return readRoomText(isReady_, floor, point, &RoomRow::code, out);
}

int RoomDb::getRoomName(std::u16string_view floor, const AcGePoint3d& point, ustr& out) const {
    return readRoomText(isReady_, floor, point, &RoomRow::name, out);
}

int RoomDb::getRoomGUID(std::u16string_view floor, const AcGePoint3d& point, ustr& out) const {
    return readRoomText(isReady_, floor, point, &RoomRow::guid, out);
}
