#include "platform/libraries/zor/internal/drawing_list.h"

#include <algorithm>
#include <limits>

#include "platform/libraries/catalogue/catalogue.h"
#include "platform/windows/files.h"
#include "platform/windows/paths.h"

DrawingRow* DrawingList::find(const win::Text& drawingPath) const {
    const auto row = std::ranges::find_if(content_.drawings, [&](const DrawingRow& drawing) {
        return win::isSamePath(Catalogue::fullPathOf(drawing, folder_), drawingPath);
    });
    return row == content_.drawings.end() ? nullptr : &*row;
}

DrawingRow* DrawingList::find(int number) const {
    const auto row = std::ranges::find(content_.drawings, number, &DrawingRow::number);
    return row == content_.drawings.end() ? nullptr : &*row;
}

void DrawingList::enter(const win::Text& drawingPath, int number, int floorId) {
    if (DrawingRow* listed = find(drawingPath)) {
        listed->floor = floorId;
        return;
    }
    const std::string fullPath = win::fullPath(drawingPath);
    const std::string path = liesBelowFolder(fullPath) ? fullPath.substr(folder_.size()) : fullPath;
    DrawingRow* numbered = find(number);
    if (numbered && !win::fileExists(Catalogue::fullPathOf(*numbered, folder_))) {
        *numbered = {number, floorId, path};
        return;
    }
    int highest = 0;
    for (const DrawingRow& row : content_.drawings) {
        highest = std::max(highest, row.number);
    }
    if (numbered || number < 1) {
        number = highest + 1;
    }
    if (number <= std::numeric_limits<std::int16_t>::max()) {
        content_.drawings.push_back({number, floorId, path});
    }
}

bool DrawingList::liesBelowFolder(const std::string& fullPath) const {
    return win::equalsIgnoringCase(fullPath.substr(0, folder_.size()), folder_);
}
