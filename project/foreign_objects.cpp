/*
 * Decides whether an entity read into another database stays a proxy; without a live project it
 * does not.
 */
#include "project/foreign_objects.h"

#include "drawing/user/command_environment.h"
#include "project/project.h"

bool staysProxyInOtherDrawing(const AcDbEntity& entity) {
    if (!readsIntoOtherDatabase(&entity)) {
        return false;
    }
    ZIRNProject* project = ZIRNProject::ofDatabase();
    return project && project->proxyForeignObjects();
}
