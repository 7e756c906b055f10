#include "platform/libraries/zor/project_restore.h"

#include <algorithm>
#include <vector>

#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/frame/call_log.h"
#include "platform/libraries/zor/internal/drawing_list.h"
#include "platform/libraries/zor/internal/project_search.h"
#include "platform/windows/files.h"
#include "platform/windows/paths.h"

namespace {

struct PlacedDrawing {
    std::string path;
    int number;
    int floorId;
};

bool hasFloor(const CatalogueContent& project, int floorId) {
    return std::ranges::count(project.floors, floorId, &FloorRow::id) > 0;
}

/// What the replaced files know better than the restored ones: the drawings that lie where they
/// list them.
std::vector<PlacedDrawing> drawingsToKeep(const CatalogueContent* replaced,
                                          const CatalogueContent& restored,
                                          const std::string& folder) {
    std::vector<PlacedDrawing> drawings;
    if (replaced && replaced->project.id == restored.project.id &&
        replaced->project.name == restored.project.name) {
        for (const DrawingRow& row : replaced->drawings) {
            const std::string path = Catalogue::fullPathOf(row, folder);
            if (win::fileExists(path) && hasFloor(restored, row.floor)) {
                drawings.push_back({path, row.number, row.floor});
            }
        }
    }
    return drawings;
}

}  // namespace

bool vyp_restoreProject(const win::Text& projectFile, const std::array<std::string, 3>& files,
                        const DrawingOfProject& drawing,
                        const std::function<bool(const std::string& drawingPath)>& isDisconnected) {
    CallLog::enter("ZirnZor", __func__);
    const std::string fullPath = win::fullPath(projectFile);
    const std::string folder = win::folderOf(fullPath);
    const auto mayJoin = [&](const std::string& path) {
        return searchProjectOf(path, fullPath).projectFile.empty() && !isDisconnected(path);
    };
    const auto editList = [&](CatalogueContent& restored, const CatalogueContent* replaced) {
        const std::vector<PlacedDrawing> kept = drawingsToKeep(replaced, restored, folder);
        DrawingList list(restored, folder);
        const DrawingRow* packedRow = list.find(drawing.number);
        const int floorId = packedRow ? packedRow->floor : drawing.floorId;

        // A drawing looks for its project in the folders above it first. So one that lies where the
        // packed list has it would take this project for its own.
        std::erase_if(restored.drawings, [&](const DrawingRow& row) {
            const std::string path = Catalogue::fullPathOf(row, folder);
            return list.liesBelowFolder(path) && win::fileExists(path) &&
                   std::ranges::count(kept, path, &PlacedDrawing::path) == 0 && !mayJoin(path);
        });
        for (const PlacedDrawing& each : kept) {
            list.enter(each.path, each.number, each.floorId);
        }
        if (!list.find(drawing.path) && hasFloor(restored, floorId) && mayJoin(drawing.path)) {
            list.enter(drawing.path, drawing.number, floorId);
        }
    };
    return Catalogue::restore(fullPath, files, editList);
}
