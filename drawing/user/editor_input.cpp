/*
 * Asks the user for texts and points through the host's editor, and lists what a rectangle
 * selects. The three questions pass the prompt on and turn the host's status into a bool; an
 * answer counts only when that status is RTNORM.
 */
#include "drawing/user/editor_input.h"

#include "drawing/text/text_conversion.h"
#include "platform/host/database/handle.h"
#include "platform/host/editor/prompts.h"
#include "platform/host/editor/selection.h"
#include "platform/host/result_buffer.h"

bool promptString(bool allowSpaces, std::u16string_view prompt, ustr& answer) {
    std::string typed;
    if (acedGetString(allowSpaces, wideToAstr(prompt), typed) != RTNORM) {
        return false;
    }
    answer = narrowToUstr(typed);
    return true;
}

bool promptPoint(const AcGePoint3d* base, std::u16string_view prompt, AcGePoint3d* point) {
    return point && acedGetPoint(base, wideToAstr(prompt), *point) == RTNORM;
}

bool promptCorner(const AcGePoint3d& base, std::u16string_view prompt, AcGePoint3d* point) {
    return point && acedGetCorner(base, wideToAstr(prompt), *point) == RTNORM;
}

char* crossingWindowHandles(double x1, double y1, double x2, double y2) {
    // The corners run round the rectangle, so the polygon never crosses itself: 0, 0, 4, 2 gives
    // (0,0), (4,0), (4,2), (0,2).
    const AcGePoint3d corners[] = {{x1, y1, 0}, {x2, y1, 0}, {x2, y2, 0}, {x1, y2, 0}};
    AcDbObjectIdArray selected;
    if (acedSSGet("CP", corners, nullptr, selected) != RTNORM) {
        return nullptr;
    }
    std::string handles;
    for (const AcDbObjectId id : selected) {
        handles += (handles.empty() ? "" : " ") + id.handle().ascii();
    }
    return acutNewString(handles);
}
