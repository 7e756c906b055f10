/*
 * Finds the host's viewports by number, corners or object id, makes them current, reads their view
 * directions and has their graphics drawn anew. Tiles are looked up in a list kept for each
 * database, which can be read from the host only while model space is active and serves later
 * lookups from a layout. Going through several viewports is the work of `ViewportRound`, which
 * notes where the user was, enters one viewport after another and returns at its end.
 * `regenerateFollowingViewports` uses it to redraw those that show the main viewport's options.
 */
#include "project/viewports/viewports.h"

#include <map>
#include <utility>

#include "drawing/product_entity.h"
#include "drawing/styles/layers.h"
#include "drawing/text/text_ids.h"
#include "drawing/user/command_environment.h"
#include "drawing/walkers.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/viewport.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/database/xref/xref.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/viewports.h"
#include "platform/windows/ui/message_box.h"
#include "project/project.h"
#include "project/viewports/viewport_options.h"
#include "project/xrefs.h"

namespace {

/// In fractions of the screen.
constexpr double kCornerTolerance = 0.01;

// The key is an address, so a closed database has to be taken out with `forgetTiledViewportList`.
// Otherwise a new one at the same address would inherit its tiles.
std::map<const AcDbDatabase*, std::vector<ListedTile>> tileLists;

std::vector<ListedTile> tilesOf(const resbuf* chain) {
    const auto isPoint = [](const resbuf* entry) { return entry && entry->restype == RTPOINT; };
    const auto pointOf = [](const resbuf* entry) {
        return AcGePoint2d(entry->resval.rpoint[0], entry->resval.rpoint[1]);
    };
    std::vector<ListedTile> tiles;
    for (const resbuf* entry = chain; entry; entry = entry->rbnext) {
        const resbuf* corner = entry->rbnext;
        // A tile is a short with its number, followed by two points for the lower left and upper
        // right corners. Thus 2, (0, 0), (0.5, 1) becomes tile 2. Other entries, and a chain that
        // ends too early, are passed over.
        if (entry->restype == RTSHORT && isPoint(corner) && isPoint(corner->rbnext)) {
            tiles.push_back({entry->resval.rint, {pointOf(corner), pointOf(corner->rbnext)}});
        }
    }
    return tiles;
}

// An empty span stands both for no list and for a list without tiles; whoever needs the difference
// asks `listTiledViewports`. It refers to the kept list, so it must not outlive a refresh.
std::span<const ListedTile> listedTiles() {
    const std::vector<ListedTile>* tiles = listTiledViewports();
    return tiles ? std::span<const ListedTile>(*tiles) : std::span<const ListedTile>();
}

// Serves viewport entities and records of the viewport table alike. The direction comes back with
// length 1, and stays untouched when the object cannot be opened.
template <class Viewport>
bool takeViewDirection(AcDbObjectId id, AcGeVector3d& direction) {
    const AcDbObjectPointer<Viewport> viewport{id};
    if (viewport) {
        direction = viewport->viewDirection().normal();
    }
    return static_cast<bool>(viewport);
}

bool enterLayoutViewport(AcDbObjectId id) {
    // The order matters: the layout must be current before the host can go into model space
    // through it, and only then can one of its viewports become the current one.
    if (acLayoutManager()->setCurrentLayoutId(layoutOfViewport(id)) != Acad::eOk ||
        acedMspace() != Acad::eOk) {
        return false;
    }
    const AcDbObjectPointer<AcDbViewport> viewport{id};
    return viewport && acedSetCurrentVPort(viewport.get()) == Acad::eOk;
}

void markGraphicsModified(bool (*isWanted)(EntityKind)) {
    const AcDbDatabase* database = acdbWorkingDatabase();
    if (!database) {
        return;
    }
    // On failure to open, as when the current viewport is no `AcDbViewport`, the pointer is null
    // and `isLayerShown` goes by the layer alone.
    const AcDbObjectPointer<AcDbViewport> viewport{acedGetCurViewportObjectId()};
    const AcDbObjectPointer<AcDbBlockTableRecord> modelSpace{database->modelSpaceId()};
    if (!modelSpace) {
        return;
    }
    for (const auto entity : BlockRecordWrapperEx(*modelSpace)) {
        if (entity && isWanted(entityKindOf(entity.get())) &&
            isLayerShown(entity->layerId(), viewport.get()) && entity->upgradeOpen() == Acad::eOk) {
            // `upgradeOpen` comes last in the condition, so that only entities of a wanted kind on
            // a visible layer are opened for writing.
            entity->recordGraphicsModified();
        }
    }
}

}  // namespace

// Each corner may be off by less than 0.01 of the screen: (0.5, 0) matches (0.505, 0), but not
// (0.52, 0).
bool ViewportCorners::matches(const ViewportCorners& other) const {
    return lowerLeft.distanceTo(other.lowerLeft) < kCornerTolerance &&
           upperRight.distanceTo(other.upperRight) < kCornerTolerance;
}

ViewportKey ViewportKey::current() {
    return inActiveSpace(currentViewportNumber(), acedGetCurViewportObjectId());
}

ViewportKey ViewportKey::inActiveSpace(int number, AcDbObjectId id) {
    return {isModelSpaceActive() ? ViewportSpace::kModel : ViewportSpace::kPaper, number, id};
}

void refreshTiledViewportList() {
    resbuf* first = nullptr;
    // On a layout `acedVports` would give the viewports of the paper instead. There, or when the
    // call fails, the earlier list stays in place.
    if (isModelSpaceActive() && acedVports(first) == RTNORM) {
        const ResultChain chain(first);
        tileLists[acdbWorkingDatabase()] = tilesOf(chain.get());
    }
}

// Null forgets the lists of all databases.
void forgetTiledViewportList(const AcDbDatabase* database) {
    if (database) {
        tileLists.erase(database);
    } else {
        tileLists.clear();
    }
}

// Null means that the tiles of the working drawing were never listed, which is not the same as an
// empty list.
const std::vector<ListedTile>* listTiledViewports() {
    const auto found = tileLists.find(acdbWorkingDatabase());
    return found == tileLists.end() ? nullptr : &found->second;
}

int countTiledViewports() {
    return static_cast<int>(listedTiles().size());
}

bool tiledViewportCorners(int number, ViewportCorners& corners) {
    // A drawing that has opened on a layout is drawn in plan before anyone has seen its tiles.
    if (!listTiledViewports()) {
        refreshTiledViewportList();
    }
    // On a layout the refresh above does nothing, so a drawing without a list finds no tile here
    // and the corners stay as they were.
    for (const ListedTile& tile : listedTiles()) {
        if (tile.number == number) {
            corners = tile.corners;
            return true;
        }
    }
    return false;
}

int tiledViewportNumberAt(const ViewportCorners& corners) {
    for (const ListedTile& tile : listedTiles()) {
        if (tile.corners.matches(corners)) {
            return tile.number;
        }
    }
    // The two answers must stay distinct: with a list the tile is gone, without one nothing is
    // known. `isVanishedTile` relies on this to keep records whose tiles cannot be checked.
    return listTiledViewports() ? kNoSuchTiledViewport : kNoTiledViewportList;
}

int currentViewportNumber() {
    std::int16_t number = 0;
    getShortVar(u"CVPORT", number);
    return number;
}

// False also inside a viewport on a layout, where TILEMODE is off, and when there is no working
// drawing. `isPaperSpaceActive` is true in both cases.
bool isModelSpaceActive() {
    const AcDbDatabase* database = acdbWorkingDatabase();
    return database && database->tilemode();
}

bool isPaperSpaceActive() {
    return !isModelSpaceActive();
}

// TILEMODE is written only when it has to change.
bool setTileMode(bool on) {
    return isModelSpaceActive() == on || setShortVar(u"TILEMODE", on);
}

bool switchToPaperSpace() {
    return acedPspace() == Acad::eOk;
}

void regenerate() {
    acedRegen();
}

bool requireViewportSelected(bool showMessage) {
    // On a layout, the number of the paper itself means that no viewport has been entered.
    if (isModelSpaceActive() || currentViewportNumber() != kPaperViewportNumber) {
        return true;
    }
    if (showMessage) {
        win::messageBox(adsw_acadMainWnd(), TextId::kNoViewportSelected.text(),
                        TextId::kViewportPreferences.text(), MB_OK);
    }
    return false;
}

bool makeViewportCurrent(const ViewportKey& viewport) {
    if (viewport.space == ViewportSpace::kPaper) {
        return enterLayoutViewport(viewport.id);
    }
    // Tiles must be on first, since on a layout the same number would belong to another viewport.
    return setTileMode(true) && acedSetCurrentVPort(viewport.number) == Acad::eOk;
}

ViewportRound::ViewportRound()
    : start_(ViewportKey::current()), startLayout_(acLayoutManager()->currentLayoutId()) {}

ViewportRound::~ViewportRound() {
    // Undone in reverse: first out of the viewport last visited, then back to the layout, and last
    // into the viewport or onto the paper where the round began.
    leaveLayout();
    const bool isOnPaper =
        start_.space == ViewportSpace::kPaper && start_.number == kPaperViewportNumber;
    if (isOnPaper || acLayoutManager()->currentLayoutId() != startLayout_) {
        acLayoutManager()->setCurrentLayoutId(startLayout_);
    }
    if (isOnPaper) {
        switchToPaperSpace();
    } else {
        // Takes a tile by its number and a viewport on a layout by its id.
        makeViewportCurrent(start_);
    }
}

bool ViewportRound::visit(const ViewportRecord& record) {
    leaveLayout();
    if (spaceOf(record) == ViewportSpace::kPaper) {
        // Keeps the result as well as returning it, so that the next visit or the destructor knows
        // there is a viewport to leave.
        return isInLayout_ = enterLayoutViewport(record.viewport);
    }
    if (!setTileMode(true)) {
        return false;
    }
    // Must follow the switch to tiles, as the list is read only in model space. The record has
    // corners but no host number, and the number is looked up in the fresh list.
    refreshTiledViewportList();
    const int number = tiledViewportNumberAt(cornersOf(record));
    // Neither answer for a tile that was not found is positive, so one test turns both away.
    return number > 0 && acedSetCurrentVPort(number) == Acad::eOk;
}

void ViewportRound::leaveLayout() {
    // Clears the flag while reading it, so a second call does nothing.
    if (std::exchange(isInLayout_, false)) {
        switchToPaperSpace();
    }
}

// A layer can be on for the drawing and yet frozen in one viewport. With a null viewport only the
// first counts.
bool isLayerShown(AcDbObjectId id, const AcDbViewport* viewport) {
    return isLayerShown(id) && !(viewport && viewport->isLayerFrozenInViewport(id));
}

AcDbObjectId viewportTableRecordAt(const ViewportCorners& corners) {
    const AcDbDatabase* database = acdbWorkingDatabase();
    const AcDbObjectPointer<AcDbViewportTable> table{database ? database->viewportTableId()
                                                              : AcDbObjectId()};
    if (!table) {
        return {};
    }
    for (const AcDbObjectId id : table->newIterator()) {
        const AcDbObjectPointer<AcDbViewportTableRecord> tile{id};
        if (tile && corners.matches({tile->lowerLeftCorner(), tile->upperRightCorner()})) {
            return id;
        }
    }
    return {};
}

// Goes from the viewport to the block of the paper that owns it, and from there to the layout. Any
// step that fails ends in a null id.
AcDbObjectId layoutOfViewport(AcDbObjectId viewport) {
    const AcDbObjectPointer<AcDbViewport> entity{viewport};
    const AcDbObjectPointer<AcDbBlockTableRecord> paper{entity ? entity->blockId()
                                                               : AcDbObjectId()};
    return paper ? paper->getLayoutId() : AcDbObjectId();
}

bool viewDirectionOf(AcGeVector3d& direction, ViewportSpace space, const ViewportCorners& corners,
                     AcDbObjectId id, bool synchronise) {
    if (space == ViewportSpace::kPaper) {
        return takeViewDirection<AcDbViewport>(id, direction);
    }
    if (synchronise) {
        // Writes the current state of the tiles into the viewport table, which is read next.
        // Without it, the table can still have the direction from before the user's last change of
        // view.
        acedVports2VportTableRecords();
    }
    return takeViewDirection<AcDbViewportTableRecord>(viewportTableRecordAt(corners), direction);
}

// Looks in the working drawing's project only, and gives the direction of the record's own
// viewport even if that follows the main one.
bool viewDirectionOfRecord(AcGeVector3d& direction, int recordNumber, bool synchronise) {
    ZIRNProject* project = ZIRNProject::ofDatabase();
    if (!project) {
        return false;
    }
    for (const ViewportRecord& record : project->viewportRecords()) {
        if (record.number == recordNumber) {
            return viewDirectionOf(direction, spaceOf(record), cornersOf(record), record.viewport,
                                   synchronise);
        }
    }
    return false;
}

bool viewDirectionAt(AcGeVector3d& direction, const ViewportKey& viewport, bool synchronise) {
    ViewportCorners corners;
    if (viewport.space == ViewportSpace::kModel &&
        !tiledViewportCorners(viewport.number, corners)) {
        return false;
    }
    return viewDirectionOf(direction, viewport.space, corners, viewport.id, synchronise);
}

bool currentViewDirection(AcGeVector3d& direction, bool synchronise) {
    return viewDirectionAt(direction, ViewportKey::current(), synchronise);
}

bool regenerateFollowingViewports(ZIRNProject* project) {
    project = project ? project : ZIRNProject::ofDatabase();
    if (!project) {
        return false;
    }
    // Its destructor takes the user back when the function returns.
    ViewportRound round;
    // A copy, since drawing may add records.
    const std::vector<ViewportRecord> records = project->viewportRecords();
    for (const ViewportRecord& record : records) {
        // A viewport that cannot be entered is left out, and the answer is still true. Each has to
        // be made current, since the host regenerates the current one.
        if (followsMainViewport(record.options, project) && round.visit(record)) {
            regenerate();
        }
    }
    return true;
}

void refreshProductGraphics(bool reloadXrefs) {
    markGraphicsModified([](EntityKind kind) {
        return isPartKind(kind) || kind == EntityKind::kSection || kind == EntityKind::kFloorOrigin;
    });
    if (reloadXrefs) {
        reloadProductXrefs();
    }
}

// Takes every kind of entity, but still only those in model space on layers that show in the
// current viewport.
void markAllGraphicsModified() {
    markGraphicsModified([](EntityKind) { return true; });
}

void reloadProductXrefs() {
    std::vector<std::string> names;
    for (const auto& [block, name] : collectProductXrefNames()) {
        names.push_back(name);
    }
    // With no names there is nothing to reload, and the host is not called.
    if (!names.empty()) {
        acedXrefReload(names);
    }
}
