#pragma once

// The stand-in for the full design module: it connects a drawing to a project, which the main
// module alone cannot do.

#include <string_view>

#include "platform/host/geometry/point.h"

class AcDbDatabase;

enum class ConnectResult {
    kConnected,
    kNotCurrent,  ///< The database is not that of the current document.
    kUnnamed,
    kHasFloorOrigin,
    kUnreadableProjectData,
    kCannotCreateProject,
    kRefusedByProject,  ///< Its files cannot be read or written, or it has no such floor.
    kCannotWriteDrawing,
};

/// One sentence for the user.
const char* describe(ConnectResult result);

/// Lists the drawing in the project and gives it a floor origin, the project's linetypes and text
/// style, and its project record. A project file may be named without its extension; one that does
/// not exist yet is made as a copy of the minimal set. Position and direction are in world
/// coordinates.
ConnectResult connectDrawing(AcDbDatabase* database, std::string_view projectName, int floorId,
                             const AcGePoint3d& position = AcGePoint3d::kOrigin,
                             const AcGeVector3d& xDirection = AcGeVector3d::kXAxis);

/// ZIRNCONNECT asks for the project file, the floor, its origin and its X direction.
void connectCommand();
