/*
 * Enters warnings and messages into the library's lists, together with the record of the part they
 * concern. The add functions all end in enterWarning, which creates the entry and answers the
 * number that the later setters need. Collisions first look up their type and message in two
 * tables by category.
 */
#include "parts/warnings.h"

#include "drawing/coordinates/floor_frame.h"
#include "parts/part.h"
#include "parts/part_dwp.h"
#include "platform/libraries/duc/message_centre.h"
#include "platform/libraries/duc/warnings.h"

namespace {

constexpr int kNamedCategories = 7;
constexpr int kGeneralCollisionMessage = 30320;
constexpr int kGeneralCollisionType = 1005;

// By the categories of the two that collide.
// clang-format off
constexpr int kCollisionMessages[kNamedCategories][kNamedCategories] = {
    {30320, 32100, 32101, 32102, 32103, 32104, 32105},
    {32100, 32110, 32111, 32112, 32113, 32114, 32115},
    {32101, 32111, 32120, 32121, 32122, 32123, 32124},
    {32102, 32112, 32121, 32130, 32131, 32132, 32133},
    {32103, 32113, 32122, 32131, 32140, 32141, 32142},
    {32104, 32114, 32123, 32132, 32141, 32150, 32151},
    {32105, 32115, 32124, 32133, 32142, 32151, 32160},
};
// Both tables are symmetric, which makes the order of the two parts irrelevant: 2 with 4 and 4
// with 2 both give type 1109 and message 32122. A change to one cell needs the same change in its
// mirror cell. Category 0 has the general type throughout, though its messages differ.
constexpr int kCollisionTypes[kNamedCategories][kNamedCategories] = {
    {1005, 1005, 1005, 1005, 1005, 1005, 1005},
    {1005, 1101, 1102, 1103, 1104, 1105, 1106},
    {1005, 1102, 1107, 1108, 1109, 1110, 1111},
    {1005, 1103, 1108, 1112, 1113, 1115, 1116},
    {1005, 1104, 1109, 1113, 1117, 1118, 1119},
    {1005, 1105, 1110, 1115, 1118, 1120, 1121},
    {1005, 1106, 1111, 1116, 1119, 1121, 1122},
};
// clang-format on

bool isNamedCategory(int category) {
    return category >= 0 && category < kNamedCategories;
}

/// Answers the number of the new warning.
int enterWarning(int type, int messageId, AcDbObjectId id) {
    const int number = warn_setType(kNewWarning, type);
    warn_setMsgID(number, messageId);
    if (PartDwp record(id, RecordMode::kGeneral); record.isFilled()) {
        // A warning without a position of its own is marked at that of its part.
        record.position = toFloorPoint(record.position);
        // Handed over only after the position is converted, since marking treats a part's position
        // as floor coordinates. An id that names no part leaves the warning without a record.
        warn_setDwp(number, record);
    }
    return number;
}

}  // namespace

void addWarning(int type, int messageId, const AcGePoint3d& position, AcDbObjectId id) {
    addWarningWithPoints(type, messageId, position, {}, id);
}

void addObjectWarning(int type, int messageId, AcDbObjectId id) {
    enterWarning(type, messageId, id);
}

void addWarningWithPoints(int type, int messageId, const AcGePoint3d& position,
                          std::span<const AcGePoint3d> points, AcDbObjectId id) {
    const int number = enterWarning(type, messageId, id);
    warn_setPosition(number, position);
    warn_setPoints(number, points);
}

void addCollisionWarning(const AcGePoint3d& position, int firstCategory, int secondCategory,
                         std::span<const AcGePoint3d> points, AcDbObjectId id) {
    // Both must be 0 to 6 before they index the tables; one outside is enough for the general
    // pair.
    if (isNamedCategory(firstCategory) && isNamedCategory(secondCategory)) {
        addWarningWithPoints(kCollisionTypes[firstCategory][secondCategory],
                             kCollisionMessages[firstCategory][secondCategory], position, points,
                             id);
    } else {
        addWarningWithPoints(kGeneralCollisionType, kGeneralCollisionMessage, position, points, id);
    }
}

void postObjectMessage(AcDbObjectId id, int messageType, std::u16string_view text) {
    const PartDwp record(id, RecordMode::kGeneral);
    MsgCenter::post(messageType, text, record.isFilled() ? &record : nullptr);
}
