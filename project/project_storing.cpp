// Loading a project from its drawing, and storing it there.

#include "gs/hide/hide_model_store.h"
#include "platform/libraries/duc/zirn_duc.h"
#include "platform/libraries/zor/project_link.h"
#include "project/dwg_project.h"
#include "project/project_keeper.h"
#include "store/variable_ids.h"

// Made at the first use and bound to this project, so the methods below can call it without a
// check for null.
ProjectKeeper& ZIRNProject::keeper() {
    if (!keeper_) {
        keeper_ = std::make_unique<ProjectKeeper>(*this);
    }
    return *keeper_;
}

bool ZIRNProject::loadFromDrawing(AcDbDatabase* database) {
    // Changes made on top of a record that has been taken back since go with it.
    if (keeper().isRecordAsLeft()) {
        storeChanges();
    }
    // Without a database the project's own drawing is read.
    return keeper().load(database ? database : drawing());
}

bool ZIRNProject::loadAtOpen() {
    reset();
    duc_refreshProject();
    vyp_refresh();
    // After a successful load the option counts as read. After a failed one, `proxyForeignObjects`
    // still looks for it in the drawing.
    drawingOptionRead_ = keeper().load(drawing());
    return drawingOptionRead_;
}

// Legacy objects are tried only when no project record can be opened. The floor origin is taken
// after either source, but not when both fail.
bool ZIRNProject::loadFromDatabase(AcDbDatabase* database) {
    if (const auto stored = openProjectRecord(database)) {
        takeStored(*stored, /*withHideModels=*/true);
    } else if (!importLegacyObjects(database)) {
        return false;
    }
    takeFloorOrigin(database);
    return true;
}

void ZIRNProject::takeStored(const ZIRNDwgProject& stored, bool withHideModels) {
    if (withHideModels) {
        setHideModelBlob(stored.project().hideBlob_);
    }
    replaceRecord(stored.project().record_);
    secondName_ = stored.secondName();
    rebuildSystemCopy();
    // From here on `getAnnotationSettingsIfLoaded` and the lookups that depend on it give answers.
    loaded_ = true;
}

bool ZIRNProject::storeToDrawing(bool create) {
    return keeper().store(create);
}

void ZIRNProject::storeChanges() {
    // Has to come before the keeper stores, so that it stores the hide models as this step leaves
    // them.
    if (hideModels_) {
        hideModels_->restoreUnchanged();
    }
    keeper().storeChanges();
}

void ZIRNProject::reloadIfRecordChanged() {
    keeper().followUndo();
}

void ZIRNProject::markConverted() {
    keeper().markConverted();
}

// Clears what ties the drawing to a project, namely its name, number, file, folder and floor
// origin. Systems and display options stay in the record.
void ZIRNProject::disconnect() {
    record_.projectName.clear();
    record_.drawingNumber = 0;
    record_.variables.erase(Var::kProjectFile);
    record_.variables.erase(Var::kProjectFolder);
    floorOrigin_ = AcGePoint3d::kOrigin;
    keeper().disconnect();
}
