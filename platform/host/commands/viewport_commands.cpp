// Tiles of model space, and viewport entities on the paper.

#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/viewport.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/documents.h"
#include "platform/host/editor/internal/built_in_command.h"
#include "platform/host/editor/internal/document_state.h"
#include "platform/host/editor/internal/layouts.h"
#include "platform/host/editor/internal/tiles.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr std::size_t kMostTiles = 64;

void listViewports() {
    for (const EditorViewport& each : activeViewports()) {
        acutPrintf("Viewport %d: %g,%g to %g,%g\n", each.number, each.lowerLeft.x, each.lowerLeft.y,
                   each.upperRight.x, each.upperRight.y);
    }
}

// Answers a copy of the viewport, so changes to it reach the editor only when they are written
// back. The paper's own number is refused even though it is the default there. failCommand() does
// not return, so nothing follows it.
EditorViewport askViewport(std::string_view prompt) {
    const int number = askInteger(prompt, currentViewport().number);
    for (const EditorViewport& viewport : activeViewports()) {
        if (viewport.number == number && number != kPaperViewportNumber) {
            return viewport;
        }
    }
    failCommand("There is no viewport " + std::to_string(number) + ".");
}

/// The current tile keeps the lower left piece; the others start with its view.
void splitCurrentTile(int columns, int rows) {
    std::vector<EditorViewport>& tiles = tilesOf(*curDoc());
    // One piece takes the place of the current tile, hence the -1. Splitting into four with 61
    // tiles open gives 64 and is allowed; with 62 it would be 65.
    if (tiles.size() + columns * rows - 1 > kMostTiles) {
        failCommand("There is no room for more viewports.");
    }
    // This has to be a copy: the current tile shrinks below, while corner() and the new tiles
    // still need the full size.
    const EditorViewport whole = currentTileOf(*curDoc());
    // Takes grid positions to places in the old tile. If that runs from 0.5 to 1 across and gets
    // two columns, column 1 starts at 0.75. At the last column and row the result is exactly the
    // old edge, so no gap opens to the neighbours.
    const auto corner = [&](double column, double row) {
        return AcGePoint2d(std::lerp(whole.lowerLeft.x, whole.upperRight.x, column / columns),
                           std::lerp(whole.lowerLeft.y, whole.upperRight.y, row / rows));
    };
    placeTile(currentTileOf(*curDoc()), corner(0, 0), corner(1, 1));
    // Piece 0 is the one placed above. The rest run along the rows from the bottom: in a 2 by 2
    // split, piece 3 is column 1 of row 1, the upper right.
    for (int piece = 1; piece < columns * rows; ++piece) {
        const int column = piece % columns;
        const int row = piece / columns;
        EditorViewport tile = whole;
        // Each new tile joins the list before the next number is sought, so no two get the same
        // one.
        tile.number = freeViewportNumber(tiles);
        placeTile(tile, corner(column, row), corner(column + 1, row + 1));
        tiles.push_back(tile);
    }
    sortByNumber(tiles);
    // The current tile is remembered by number, because sorting may move it within the list.
    curDoc()->state().currentTile = whole.number;
}

void splitCurrentTileInto(int pieces) {
    if (askKeyword("[Horizontal/Vertical] <Vertical>: ", "Horizontal Vertical", "Vertical") ==
        "Vertical") {
        splitCurrentTile(pieces, 1);
    } else {
        splitCurrentTile(1, pieces);
    }
}

void keepCurrentTileAlone() {
    // The copy is needed because the list that holds the current tile is replaced. Tiles are
    // placed in fractions of the drawing area, so 0 to 1 fills it.
    EditorViewport tile = currentTileOf(*curDoc());
    placeTile(tile, {0, 0}, {1, 1});
    tilesOf(*curDoc()) = {tile};
}

double areaOf(const EditorViewport& tile) {
    const AcGeVector2d size = tile.upperRight - tile.lowerLeft;
    return size.x * size.y;
}

// Two tiles that do not overlap form a rectangle when the box around both has the sum of their
// areas. Halves of 0.5 and 0.5 fill the box of 1; a half beside a quarter gives 0.75 and is
// refused. Up to that test only copies change, so a refusal leaves the tiles as they were.
void joinTiles() {
    EditorViewport joined = askViewport("Viewport that stays <current>: ");
    const EditorViewport other = askViewport("Viewport to join: ");
    const double area = areaOf(joined) + areaOf(other);
    placeTile(joined,
              {std::min(joined.lowerLeft.x, other.lowerLeft.x),
               std::min(joined.lowerLeft.y, other.lowerLeft.y)},
              {std::max(joined.upperRight.x, other.upperRight.x),
               std::max(joined.upperRight.y, other.upperRight.y)});
    if (joined.number == other.number || std::abs(areaOf(joined) - area) > AcGeTol::kDefault) {
        failCommand("The two viewports do not form a rectangle.");
    }
    std::erase_if(tilesOf(*curDoc()),
                  [&](const EditorViewport& tile) { return tile.number == other.number; });
    // The tile that stays must be made current before the next line, which writes the enlarged
    // copy over whichever tile is current.
    acedSetCurrentVPort(joined.number);
    currentTileOf(*curDoc()) = joined;
}

void arrangeTiles() {
    const std::string option =
        askKeyword("Viewports [2/3/4/Join/SIngle/?]: ", "2 3 4 Join SIngle ?");
    if (option == "?") {
        listViewports();
        return;
    }
    if (option == "Join") {
        joinTiles();
    } else if (option == "SIngle") {
        keepCurrentTileAlone();
    } else if (option == "4") {
        splitCurrentTile(2, 2);
    } else {
        splitCurrentTileInto(option == "2" ? 2 : 3);
    }
    // Tiles are kept with the document and not as objects of the drawing, so the change is marked
    // by hand. A listing has already returned.
    currentDrawing().setModified(true);
}

// The layers whose own setting has them frozen in viewports made from now on.
AcDbObjectIdArray layersFrozenInNewViewports() {
    AcDbObjectIdArray layers;
    for (const AcDbObjectId id :
         AcDbObjectPointer<AcDbLayerTable>(currentDrawing().layerTableId())->newIterator()) {
        if (const AcDbObjectPointer<AcDbLayerTableRecord> layer{id}; layer && layer->VPDFLT()) {
            layers.append(id);
        }
    }
    return layers;
}

/// It starts with the view of the current tile, and is the one that MSPACE enters next.
void addViewport(const AcGePoint3d& corner) {
    const AcGePoint3d opposite = askPoint("Opposite corner: ", &corner);
    // The corners may be picked in any order, but a shared x or y leaves no area.
    if (corner.x == opposite.x || corner.y == opposite.y) {
        failCommand("A viewport needs width and height.");
    }
    const EditorView view = currentTileOf(*curDoc()).view;
    const auto viewport = acdbNewObject<AcDbViewport>(corner.convert2d(), opposite.convert2d());
    viewport->setDatabaseDefaults(&currentDrawing());
    viewport->setNumber(freeViewportNumber(activeViewports()));
    viewport->setViewTarget(view.target);
    viewport->setViewDirection(view.direction);
    viewport->setViewCenter(view.centre);
    viewport->setViewHeight(view.height);
    viewport->setTwistAngle(view.twist);
    viewport->freezeLayersInViewport(layersFrozenInNewViewports());

    // The paper is opened only after the questions are answered and the viewport is filled in, so
    // a cancelled prompt leaves it alone.
    const AcDbObjectPointer<AcDbBlockTableRecord> paper(currentPaper(currentDrawing()),
                                                        AcDb::kForWrite);
    require(paper ? paper->appendAcDbEntity(viewport.get()) : paper.openStatus(),
            "Cannot add the viewport");
    // The entity gets its id by being appended, so this cannot come earlier.
    curDoc()->state().floatingViewport = viewport->objectId();
}

void removeViewport(const EditorViewport& viewport) {
    const AcDbObjectPointer<AcDbViewport> entity(viewport.id, AcDb::kForWrite);
    require(entity ? entity->erase() : entity.openStatus(),
            "Cannot remove viewport " + std::to_string(viewport.number));
}

/// The current one stays; on the paper, the first.
void keepOneViewport() {
    AcDbObjectId kept = acedGetCurViewportObjectId();
    for (const EditorViewport& viewport : activeViewports()) {
        // On the paper there is no current viewport entity, and the first one found with an id is
        // taken. An entry without an id leaves this null and the search goes on.
        if (kept.isNull()) {
            kept = viewport.id;
        } else if (!viewport.id.isNull() && viewport.id != kept) {
            removeViewport(viewport);
        }
    }
}

void requireLayout() {
    if (currentDrawing().tilemode()) {
        failCommand("This command needs a layout: set TILEMODE to 0.");
    }
}

void arrangePaperViewports() {
    requireLayout();
    const auto answer =
        askPointOrKeyword("Corner of the viewport [Remove/SIngle/?]: ", "Remove SIngle ?");
    if (const auto* corner = std::get_if<AcGePoint3d>(&answer)) {
        addViewport(*corner);
    } else if (const auto* option = std::get_if<std::string>(&answer)) {
        if (*option == "Remove") {
            removeViewport(askViewport("Viewport <current>: "));
        } else if (*option == "SIngle") {
            keepOneViewport();
        } else {
            listViewports();
        }
    }
}

void arrangeViewports() {
    if (currentDrawing().tilemode()) {
        arrangeTiles();
    } else {
        arrangePaperViewports();
    }
}

void enterModelSpace() {
    requireLayout();
    if (acedMspace() != Acad::eOk) {
        failCommand("The layout has no viewport.");
    }
}

void enterPaperSpace() {
    requireLayout();
    acedPspace();
}

// The VPORTS names choose between tiles and paper by TILEMODE. MVIEW and the others that share its
// function go straight to the paper, and so fail while tiles are shown.
const BuiltInCommands kCommands{
    {"VPORTS", arrangeViewports},       {"-VPORTS", arrangeViewports},
    {"+VPORTS", arrangeViewports},      {"VIEWPORTS", arrangeViewports},
    {"MVIEW", arrangePaperViewports},   {"SOLVIEW", arrangePaperViewports},
    {"MVSETUP", arrangePaperViewports}, {"MSPACE", enterModelSpace},
    {"PSPACE", enterPaperSpace},
};

}  // namespace
