/*
 * Owns the records of the drawings, keyed by database address, from creation until each is
 * destroyed or everything is shut down. The same static object answers the drawing code's
 * questions about the current project and a running explode, and is handed over whenever a record
 * is created. A null database means the working one. At shutdown the records go first, then the
 * collector makers and the handed-over pointer.
 */
#include "project/database_record.h"

#include <unordered_map>

#include "drawing/drawing_state.h"
#include "drawing/user/command_environment.h"
#include "platform/host/database/database.h"
#include "platform/host/database/object.h"
#include "platform/host/editor/command_line.h"
#include "platform/libraries/zor/messages.h"
#include "project/database_reactor.h"
#include "project/project.h"
#include "project/viewports/viewports.h"
#include "project/warning_indicator.h"
#include "project/working_drawing.h"
#include "project/xrefs.h"

namespace {

class Drawings final : public DrawingState {
public:
    bool hasProject() override { return ZIRNProject::ofDatabase() != nullptr; }

    bool* explodeFlag() override {
        DatabaseRecord* record = findDatabaseRecord();
        return record ? &record->productExplodeRunning : nullptr;
    }

    void recordErasedObject(const AcDbObject& object) override {
        // A null database would make `findDatabaseRecord` fall back to the working drawing, so an
        // object that is in no drawing is sorted out first.
        DatabaseRecord* record =
            object.database() ? findDatabaseRecord(object.database()) : nullptr;
        if (record && record->explodeInfo) {
            record->explodeInfo->markErased();
            record->explodeInfo->recordObject(object);
        }
    }

    std::unordered_map<const AcDbDatabase*, std::unique_ptr<DatabaseRecord>> records;
    EditCollectorMakers makers;
};

Drawings drawings;

}  // namespace

DatabaseRecord::DatabaseRecord(AcDbDatabase& database)
    : project(std::make_unique<ZIRNProject>(&database)),
      reactor(std::make_unique<ZIRNDatabaseReactor>(database, *this)),
      usersSettings(CommandSettings::of(database)) {}

DatabaseRecord::~DatabaseRecord() {
    // Nothing may be handed to a collector that is gone already.
    reactor.reset();
}

void DatabaseRecord::transformClonedPackageMembers(const AcGeMatrix3d& matrix) {
    // The members are pathway objects, whose transforms come back here.
    std::unique_ptr<ICloneTracker> tracker = std::move(cloneTracker);
    // With the tracker moved out, those nested calls find none and do nothing. It is put back only
    // when it answers false, for a later call; otherwise it is destroyed here.
    if (tracker && !tracker->applyTransform(matrix)) {
        cloneTracker = std::move(tracker);
    }
}

EditCollectorMakers& editCollectorMakers() {
    return drawings.makers;
}

void createDatabaseRecord(AcDbDatabase* database) {
    database = database ? database : acdbWorkingDatabase();
    if (!database || drawings.records.contains(database)) {
        return;
    }
    drawings.records.emplace(database, std::make_unique<DatabaseRecord>(*database));
    setDrawingState(&drawings);
    vyp_setMainWindow(adsw_acadMainWnd());
    cmdEchoOff();
}

// The map holds pointers to the records, so an answer stays valid while other drawings are added,
// until its own record is destroyed.
DatabaseRecord* findDatabaseRecord(const AcDbDatabase* database) {
    const auto found = drawings.records.find(database ? database : acdbWorkingDatabase());
    return found == drawings.records.end() ? nullptr : found->second.get();
}

void destroyDatabaseRecord(const AcDbDatabase* database) {
    database = database ? database : acdbWorkingDatabase();
    if (!database) {
        return;
    }
    // Out of the map first: a collector that goes may ask for its record.
    drawings.records.extract(database);
    // The extracted entry dies with the statement above, so the record and its project are already
    // gone here.
    XRefProjectCache::forget(database);
    forgetTiledViewportList(database);
}

void shutDownProjects() {
    waitForWarningIndicator();
    // Each pass removes the first entry, so no iterator is kept across a removal.
    while (!drawings.records.empty()) {
        destroyDatabaseRecord(drawings.records.begin()->first);
    }
    drawings.makers = {};
    setDrawingState(nullptr);
    XRefProjectCache::clear();
    forgetTiledViewportList(nullptr);
    setSkipOpenMessage(false);
}
