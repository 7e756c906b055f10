/*
 * Exercises the project code without loading the product modules, by registering its classes and
 * passing the host's events on to it through a reactor. Opening a drawing looks up its project,
 * saving stores it, and the end of each command either stores changes or reloads after an undo.
 * start() and stop() are a pair around each host session.
 */
#include "tests/support/product/project_fixture.h"

#include "connect/connect_drawing.h"
#include "drawing/coordinates/floor_frame.h"
#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/duc/warnings.h"
#include "platform/windows/files.h"
#include "project/database_record.h"
#include "project/dwg_project.h"
#include "project/floor_origin.h"
#include "project/legacy/legacy_objects.h"
#include "project/viewports/viewports.h"
#include "project/xrefs.h"
#include "store/data_object.h"

void saveAndConnect(std::string_view drawingPath, std::string_view projectFile,
                    const AcGePoint3d& floorOrigin, const AcGeVector3d& xDirection) {
    // The path needs a backslash, as the folder is all that stands before the last one: C:\p for
    // C:\p\a.dwg.
    win::createFolder(drawingPath.substr(0, drawingPath.rfind('\\')));
    requireOk(acDocManager()->saveDocument(curDoc(), drawingPath));
    const ConnectResult result =
        connectDrawing(curDoc()->database(), projectFile, 1, floorOrigin, xDirection);
    if (result != ConnectResult::kConnected) {
        throw std::runtime_error(describe(result));
    }
    // The second save puts the new connection into the file.
    requireOk(acDocManager()->saveDocument(curDoc(), drawingPath));
}

ProjectFixture::ProjectFixture() {
    start();
    createDatabaseRecord();
    refreshTiledViewportList();
}

ProjectFixture::~ProjectFixture() {
    stop();
}

void ProjectFixture::start() {
    for (AcRxClass* each :
         {ZIRNFloorOrigo::desc(), ZIRNDwgProject::desc(), DataObject::desc(), DataObject2::desc(),
          ZIRNDWG::desc(), ZIRNDW2::desc(), ZIRNDWSYS::desc(), ZIRN2001::desc()}) {
        acrxRegisterClass(each);
    }
    // The registered classes become usable only once the hierarchy has been built, so this follows
    // the loop.
    acrxBuildClassHierarchy();
    acedEditor()->addReactor(&reactor_);
}

void ProjectFixture::stop() {
    // The reactor goes first, so that no event reaches the projects while they are shut down.
    acedEditor()->removeReactor(&reactor_);
    shutDownProjects();
    forgetFloorOrigins();
    warn_reset();
    Catalogue::close();
}

void ProjectFixture::restartAndOpen(std::string_view path) {
    // Comes before the host restart, while the editor that holds the reactor still exists.
    stop();
    restartHost();
    start();
    registerClasses();
    acrxBuildClassHierarchy();
    requireOk(acDocManager()->openDocument(path));
}

void ProjectFixture::saveAndRestart() {
    const std::string path = curDoc()->fileName();
    requireOk(acDocManager()->saveDocument(curDoc(), path));
    restartAndOpen(path);
}

void ProjectFixture::Reactor::dwgFileOpened(AcDbDatabase* database, std::string_view) {
    // A database other than the working one is treated as an external reference and gets no
    // viewport list or project lookup.
    if (database != acdbWorkingDatabase()) {
        XRefProjectCache::onDrawingOpened(database);
        return;
    }
    refreshTiledViewportList();
    if (project().loadAtOpen()) {
        project().lookupProjectDrawing();
    }
}

void ProjectFixture::Reactor::beginSave(AcDbDatabase* database, std::string_view) {
    if (database == acdbWorkingDatabase()) {
        // Stored before the host writes the file, so that the save includes it.
        project().storeToDrawing(true);
    }
}

void ProjectFixture::Reactor::databaseLeaves(AcDbDatabase* database) {
    destroyDatabaseRecord(database);
}

void ProjectFixture::Reactor::commandWillStart(std::string_view) {
    refreshTiledViewportList();
}

void ProjectFixture::Reactor::commandEnded(std::string_view command) {
    refreshTiledViewportList();
    const DatabaseRecord* record = findDatabaseRecord();
    if (record && (command == "U" || command == "UNDO" || command == "REDO")) {
        // An undo or redo has changed the record in the drawing, so the project follows it;
        // storing here would overwrite the restored state.
        record->project->reloadIfRecordChanged();
    } else if (record) {
        record->project->storeChanges();
    }
}
