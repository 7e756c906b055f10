/*
 * Keeps the tiled viewports of model space in two forms: a working list in the document's state,
 * and the active records in the drawing's viewport table. The list is read from the records on
 * first use and then serves all callers by reference, so changes to it reach the drawing only when
 * acedVports2VportTableRecords writes them back. Reading supplies a default tile if there are no
 * records and sorts by number, which is why the list has a first element to fall back on.
 */
#include "platform/host/editor/internal/tiles.h"

#include "platform/host/database/symbol_records.h"
#include "platform/host/database/unasked_change.h"
#include "platform/host/editor/documents.h"
#include "platform/host/editor/internal/document_state.h"

#include <algorithm>

namespace {

using Record = AcDbObjectPointer<AcDbViewportTableRecord>;

// A clip distance survives only if its clip is on; one that is off reads as no value. The space is
// left for the caller to fill in.
EditorViewport viewportOf(const TiledViewport& tile) {
    return {.number = tile.number,
            .lowerLeft = tile.lowerLeft,
            .upperRight = tile.upperRight,
            .view = {.target = tile.target,
                     .direction = tile.direction,
                     .centre = tile.centre,
                     .height = tile.height,
                     .width = tile.width,
                     .twist = tile.twist,
                     .frontClip = tile.frontClipOn ? std::optional(tile.frontClip) : std::nullopt,
                     .backClip = tile.backClipOn ? std::optional(tile.backClip) : std::nullopt}};
}

TiledViewport tileOf(const EditorViewport& viewport) {
    const EditorView& view = viewport.view;
    return {.number = static_cast<std::int16_t>(viewport.number),
            .lowerLeft = viewport.lowerLeft,
            .upperRight = viewport.upperRight,
            .target = view.target,
            .direction = view.direction,
            .centre = view.centre,
            .height = view.height,
            .width = view.width,
            .twist = view.twist,
            .frontClipOn = view.frontClip.has_value(),
            .backClipOn = view.backClip.has_value(),
            .frontClip = view.frontClip.value_or(0),
            .backClip = view.backClip.value_or(0)};
}

std::vector<AcDbObjectId> activeRecords(const AcDbDatabase& drawing) {
    std::vector<AcDbObjectId> records;
    if (const AcDbObjectPointer<AcDbViewportTable> table{drawing.viewportTableId()}) {
        for (const AcDbObjectId id : table->newIterator()) {
            // Several records may bear this one name, one for each tile, so all of them are
            // collected and not just the first.
            if (const Record record{id}; record && record->name() == kActiveViewportName) {
                records.push_back(id);
            }
        }
    }
    return records;
}

std::vector<EditorViewport> readTiles(const AcDbDatabase& drawing) {
    std::vector<EditorViewport> tiles;
    for (const AcDbObjectId id : activeRecords(drawing)) {
        tiles.push_back(viewportOf(Record(id)->tile()));
    }
    if (tiles.empty()) {
        // A default record stands in, so that callers can count on at least one tile.
        tiles.push_back(viewportOf({}));
    }
    for (EditorViewport& tile : tiles) {
        tile.space = drawing.modelSpaceId();
    }
    sortByNumber(tiles);
    return tiles;
}

Acad::ErrorStatus updateRecord(AcDbObjectId id, EditorViewport tile) {
    // Tiles made from a record have no space, so with it set the comparison below would not find
    // equal tiles equal.
    tile.space = {};
    // An unchanged record is not opened for writing. The pointer that reads it is gone at the end
    // of this condition, before the record is opened again.
    if (viewportOf(Record(id)->tile()) == tile) {
        return Acad::eOk;
    }
    const Record record(id, AcDb::kForWrite);
    if (record) {
        record->setTile(tileOf(tile));
    }
    return record.openStatus();
}

Acad::ErrorStatus addRecord(const AcDbDatabase& drawing, const EditorViewport& tile) {
    const AcDbObjectPointer<AcDbViewportTable> table(drawing.viewportTableId(), AcDb::kForWrite);
    const Record record = acdbNewObject<AcDbViewportTableRecord>();
    // This name is what activeRecords looks for; without it the tile would not be found again.
    record->setName(kActiveViewportName);
    record->setTile(tileOf(tile));
    return table ? table->add(record.get()) : table.openStatus();
}

Acad::ErrorStatus eraseRecord(AcDbObjectId id) {
    const Record record(id, AcDb::kForWrite);
    return record ? record->erase() : record.openStatus();
}

}  // namespace

std::vector<EditorViewport>& tilesOf(AcApDocument& document) {
    DocumentState& state = document.state();
    // An empty list means not read yet. Once filled, it is not refreshed from the records here.
    if (state.tiles.empty()) {
        state.tiles = readTiles(*document.database());
    }
    return state.tiles;
}

EditorViewport& currentTileOf(AcApDocument& document) {
    for (EditorViewport& tile : tilesOf(document)) {
        if (tile.number == document.state().currentTile) {
            return tile;
        }
    }
    // If the current number belongs to no tile, the lowest-numbered one serves.
    return tilesOf(document).front();
}

void placeTile(EditorViewport& tile, const AcGePoint2d& lowerLeft, const AcGePoint2d& upperRight) {
    const AcGeVector2d size = upperRight - lowerLeft;
    tile.lowerLeft = lowerLeft;
    tile.upperRight = upperRight;
    // Keeps the view undistorted by matching its width to the tile's shape in pixels. On a screen
    // twice as wide as high, the left half, 0.5 by 1, with height 10 gets 10 * (0.5 * 2) / (1 * 1)
    // = 10. The corners must differ in y.
    tile.view.width = tile.view.height * (size.x * kScreenSize.x) / (size.y * kScreenSize.y);
}

int freeViewportNumber(const std::vector<EditorViewport>& viewports) {
    int number = kPaperViewportNumber + 1;
    // Captures the number by reference, so each round tests the raised one. Gaps are filled: with
    // the first and third candidates taken, the second is the answer.
    const auto hasNumber = [&](const EditorViewport& each) { return each.number == number; };
    while (std::any_of(viewports.begin(), viewports.end(), hasNumber)) {
        ++number;
    }
    return number;
}

void sortByNumber(std::vector<EditorViewport>& viewports) {
    std::sort(viewports.begin(), viewports.end(),
              [](const EditorViewport& a, const EditorViewport& b) { return a.number < b.number; });
}

Acad::ErrorStatus acedVports2VportTableRecords() {
    if (!curDoc()) {
        return Acad::eNoDocument;
    }
    AcDbDatabase& drawing = *curDoc()->database();
    const UnaskedChange unasked(drawing);
    const std::vector<EditorViewport> tiles = tilesOf(*curDoc());
    // Listed once before the loop, so that adding and erasing do not shift the pairs.
    const std::vector<AcDbObjectId> records = activeRecords(drawing);
    Acad::ErrorStatus status = Acad::eOk;
    // Tiles and records are paired by position, not by number. Three tiles and two records give
    // two updates and an addition; one tile and two records give an update and an erasure. The
    // first error ends the loop, and what was written before it stays.
    for (std::size_t i = 0; i < std::max(tiles.size(), records.size()) && status == Acad::eOk;
         ++i) {
        if (i >= records.size()) {
            status = addRecord(drawing, tiles[i]);
        } else {
            status =
                i < tiles.size() ? updateRecord(records[i], tiles[i]) : eraseRecord(records[i]);
        }
    }
    return status;
}
