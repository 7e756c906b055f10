#include "platform/libraries/zor/project_restore.h"

#include <algorithm>
#include <vector>

#include "platform/libraries/catalogue/internal/catalogue_files.h"
#include "platform/libraries/frame/call_log.h"
#include "platform/libraries/util/file_names.h"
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

/// The drawings that lie where the project's files that are there list them.
std::vector<PlacedDrawing> drawingsToKeep(const CatalogueContent* present,
                                          const CatalogueContent& restored,
                                          const std::string& folder) {
    std::vector<PlacedDrawing> drawings;
    if (present) {
        for (const DrawingRow& row : present->drawings) {
            const std::string path = Catalogue::fullPathOf(row, folder);
            if (win::fileExists(path) && hasFloor(restored, row.floor)) {
                drawings.push_back({path, row.number, row.floor});
            }
        }
    }
    return drawings;
}

/// The project has such a drawing in another folder than its own, and those below that.
bool isListedByFullPath(const DrawingRow& row) {
    return FileNameIsLocal(row.path) || FileNameIsUNC(row.path);
}

}  // namespace

bool vyp_isAtHome(const PackedProject& packed, const win::Text& drawingPath) {
    const auto list = parseDrawingList(packed.files.front());
    return list && std::ranges::any_of(list->drawings, [&](const DrawingRow& row) {
               return isListedByFullPath(row) && win::isSamePath(row.path, drawingPath);
           });
}

std::optional<RestoreResult> vyp_restoreProject(const win::Text& projectFile,
                                                const PackedProject& packed, RestoreStep allowed,
                                                const DrawingOfProject& drawing,
                                                const DescribeDrawing& describe) {
    CallLog::enter("ZirnZor", __func__);
    const std::string fullPath = win::fullPath(projectFile);
    const std::string folder = win::folderOf(fullPath);
    const auto mayJoin = [&](const std::string& path) {
        const std::optional<DrawingOfProject> known = describe(path);
        if (!known) {
            return false;
        }
        // While these files are damaged, a safety copy may list it too.
        if (win::isSamePath(searchProjectOf(*known).damagedFile, fullPath)) {
            return true;
        }
        const ProjectSearch elsewhere = searchProjectOf(*known, /*passedOver=*/{&fullPath, 1});
        return !elsewhere.isListed && elsewhere.damagedFile.empty();
    };
    const auto editList = [&](CatalogueContent& restored, const CatalogueContent* present) {
        const std::vector<PlacedDrawing> kept = drawingsToKeep(present, restored, folder);
        DrawingList list(restored, folder);
        // Under its number, another drawing may have taken its place here.
        const DrawingRow* numbered = list.find(drawing.number);
        const int floorId =
            numbered && !hasFloor(restored, drawing.floorId) ? numbered->floor : drawing.floorId;

        // A drawing looks for its project in the folders above it first. So one that lies where the
        // packed list has it would take this project for its own.
        std::erase_if(restored.drawings, [&](const DrawingRow& row) {
            const std::string path = Catalogue::fullPathOf(row, folder);
            const bool isKept = std::ranges::any_of(
                kept, [&](const PlacedDrawing& each) { return win::isSamePath(each.path, path); });
            return !isKept && list.liesBelowFolder(path) && win::fileExists(path) &&
                   (isListedByFullPath(row) || !mayJoin(path));
        });
        for (const PlacedDrawing& each : kept) {
            list.enter(each.path, each.number, each.floorId);
        }
        if (!list.find(drawing.path) && hasFloor(restored, floorId) && mayJoin(drawing.path)) {
            list.enter(drawing.path, drawing.number, floorId);
        }
    };
    return Catalogue::restore(fullPath, packed, allowed, editList);
}
