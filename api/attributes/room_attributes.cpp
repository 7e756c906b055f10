// Where a part lies in the building: its rooms, and the drawing that a flow node leads to.

#include <span>
#include <vector>

#include "api/attributes/attribute_context.h"
#include "api/attributes/part_attributes.h"
#include "api/last_error.h"
#include "api/value_text.h"
#include "drawing/coordinates/floor_frame.h"
#include "drawing/text/text_conversion.h"
#include "parts/part_dwp.h"
#include "pathway/flow_node/flow_node.h"
#include "pathway/segment/segment.h"
#include "platform/libraries/catalogue/rows.h"
#include "platform/libraries/qgeom/directions.h"
#include "platform/libraries/util/room_db.h"
#include "platform/libraries/util/texts.h"

using enum AttributeId;

namespace {

/// The names of the others follow, by `FlowNodeType`.
constexpr int kTextOfNoDirection = 6310;
/// In mm. Less is what rounding leaves of a run that ends at the wall.
constexpr double kLeastLengthInRoom = 1e-4;

struct Floor {
    ustr name;
    std::span<const RoomRow> rooms;
};

struct PassedRoom {
    const RoomRow* room;
    double length;
};

/// Nothing, with the last error set, when the project has no rooms, or not the part's floor.
std::optional<Floor> floorOf(const ZIRNPart& part) {
    // The name looked up is the storey name from the part's own DWP record, so a part is placed by
    // what that record says, and not by its height.
    RoomDb rooms;
    if (!rooms.init()) {
        setLastError(ApiError::kRoomsNotReady);
        return std::nullopt;
    }
    const ustr name = PartDwp(part, RecordMode::kReport).storeyName.str();
    // Only a floor that is not found fails here. One that is found without rooms is still
    // returned, and `getRoomSplitAttribute` tests for that itself.
    if (const auto onFloor = rooms.roomsOf(name)) {
        return Floor{name, *onFloor};
    }
    setLastErrorText(ApiError::kDrawingNotInRooms, name);
    return std::nullopt;
}

std::vector<AcGePoint2d> cornersOf(const RoomRow& room) {
    std::vector<AcGePoint2d> corners;
    // The outline is a flat list of x and y in turn: 0, 0, 500, 0 gives the corners (0, 0) and
    // (500, 0). An odd value at the end is dropped. Adding to `x`, instead of subtracting from the
    // unsigned size, keeps the test right for an empty outline.
    for (std::size_t x = 0; x + 1 < room.outline.size(); x += 2) {
        corners.emplace_back(room.outline[x], room.outline[x + 1]);
    }
    return corners;
}

// The result keeps the order of the floor's rooms, not the order in which the run meets them, so
// an index into it says nothing about the direction of flow. Each entry points into `floor.rooms`
// and must not outlive those rows.
std::vector<PassedRoom> roomsPassedBy(const ZIRNPathwaySegment& run, const Floor& floor) {
    const AcGePoint3d start = toFloorPoint(run.startPoint());
    const AcGePoint3d end = toFloorPoint(run.endPoint());
    std::vector<PassedRoom> passed;
    for (const RoomRow& room : floor.rooms) {
        if (const double length = gm_lengthInsideOutline(start, end, cornersOf(room));
            length >= kLeastLengthInRoom) {
            passed.push_back({&room, length});
        }
    }
    return passed;
}

/// Empty where the run passes no such room.
astr textOfPassedRooms(AttributeId id, const std::vector<PassedRoom>& passed, int index) {
    // With no room passed this gives "0", which is not empty, so the count is still answered where
    // the list of lengths would be refused.
    if (id == kPassedRoomCount) {
        return std::to_string(passed.size());
    }
    if (id == kPassedRoomLengths) {
        astr list;
        for (const auto& [room, length] : passed) {
            // Rooms A1 and B2 with 1200 and 350.5 give "A1;1200.00;B2;350.50;". A length that just
            // passes the least one, such as 0.001, is listed as 0.00.
            list += formatText("%s;%.2f;", room->code, length);
        }
        return list;
    }
    // Only the upper end is tested, because the caller has already turned away negative indexes.
    if (index >= std::ssize(passed)) {
        return {};
    }
    return id == kPassedRoomName ? passed[index].room->name : passed[index].room->code;
}

}  // namespace

void getFlowNodeAttribute(AttributeAccessContext& context) {
    const auto* node = context.require<ZIRNPathwayFlowNode>();
    if (!node) {
        return;
    }
    switch (context.id()) {
        case kNodeDestination:
            return context.setValue(node->getDestinationFullPath());
        case kNodeDirectionName:
            // The text number is the base plus the type, so type 2 reads text 6312. The texts must
            // therefore stay in the order of the types.
            return context.setValue(Qlg::text(kTextOfNoDirection + node->flowNodeType()));
        case kNodeDirectionId:
            return context.setValue(api::integerText(node->flowNodeType()));
        default:
            return context.setValue(api::integerText(node->nodeId()));
    }
}

void getRoomAttribute(AttributeAccessContext& context) {
    const auto* object = context.require<ZIRNPathwayObject>();
    const std::optional<Floor> floor = object ? floorOf(*object) : std::nullopt;
    if (!floor) {
        return;
    }
    const AcGePoint3d place = toFloorPoint(object->position());
    // The first room that contains the point wins, so where outlines overlap the order of the rows
    // decides.
    for (const RoomRow& room : floor->rooms) {
        if (room.contains(place.x, place.y)) {
            return context.setValue(narrowToUstr(context.id() == kRoomName   ? room.name
                                                 : context.id() == kRoomCode ? room.code
                                                                             : room.guid));
        }
    }
    setLastErrorObject(ApiError::kPartNotInRoom, context.objectId(), api::pointText(place));
}

void getRoomSplitAttribute(AttributeAccessContext& context) {
    const auto* run = context.require<ZIRNPathwaySegment>();
    const std::optional<Floor> floor = run ? floorOf(*run) : std::nullopt;
    if (!floor) {
        return;
    }
    const int index = api::toInteger(context.index());
    // This comes before the range test, which would otherwise report even index 0 as out of range
    // on a floor without rooms.
    if (floor->rooms.empty()) {
        setLastErrorText(ApiError::kDrawingNotInRooms, floor->name);
    } else if (index < 0 || index >= std::ssize(floor->rooms)) {
        setLastErrorInt(ApiError::kIndexOutOfRange, index);
    } else if (const astr text =
                   textOfPassedRooms(context.id(), roomsPassedBy(*run, *floor), index);
               text.empty()) {
        context.refuseAttribute();
    } else {
        context.setValue(narrowToUstr(text));
    }
}
