/*
 * Lists the viewports of the current drawing, tells and changes which one is current, sets its
 * view and passes them all on for drawing. isTiled chooses the source: the document's tiles, or
 * the viewport entities of the current layout with a made-up entry for the paper. The lists hold
 * copies, so a new view has to be written back to the tile, the entity or the document state.
 * DocumentState remembers the current one as a tile number, or as a flag with an entity id.
 */
#include "platform/host/editor/viewports.h"

#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/viewport.h"
#include "platform/host/database/internal/object_table.h"
#include "platform/host/database/unasked_change.h"
#include "platform/host/editor/documents.h"
#include "platform/host/editor/internal/document_state.h"
#include "platform/host/editor/internal/layouts.h"
#include "platform/host/editor/internal/tiles.h"
#include "platform/host/graphics/pipeline.h"

#include <algorithm>

namespace {

// Needs a current document; callers check that first.
bool isTiled() {
    return curDoc()->database()->tilemode();
}

// The width is not stored but follows from the height and the entity's proportions: a view height
// of 10 in an entity of 200 by 100 gives a width of 20.
EditorViewport viewportOf(const AcDbViewport& entity) {
    return {.number = entity.number(),
            .id = entity.objectId(),
            .space = entity.database()->modelSpaceId(),
            .lowerLeft = entity.lowerLeft(),
            .upperRight = entity.upperRight(),
            .view = {.target = entity.viewTarget(),
                     .direction = entity.viewDirection(),
                     .centre = entity.viewCenter(),
                     .height = entity.viewHeight(),
                     .width = entity.viewHeight() * entity.width() / entity.height(),
                     .twist = entity.twistAngle(),
                     .frontClip = entity.frontClip(),
                     .backClip = entity.backClip()}};
}

// The id stays null, and by that the other functions tell the paper from an entity.
EditorViewport paperViewport() {
    return {.number = kPaperViewportNumber,
            .space = currentPaper(*curDoc()->database()),
            .view = curDoc()->state().paperView};
}

/// The paper first. An entity without a number of its own, as a copy is, shows under a free one.
std::vector<EditorViewport> layoutViewports() {
    std::vector<EditorViewport> viewports{paperViewport()};
    const AcDbObjectPointer<AcDbBlockTableRecord> paper(viewports.front().space);
    std::vector<EditorViewport> unnumbered;
    // If the paper's block record cannot be opened, the empty iterator leaves the paper as the
    // only viewport.
    for (const AcDbObjectId id : paper ? paper->newIterator() : AcDbMemberIterator()) {
        const AcDbObjectPointer<AcDbViewport> entity(id);
        if (!entity || !entity->isOn()) {
            continue;
        }
        const auto hasItsNumber = [&](const auto& each) { return each.number == entity->number(); };
        // The first entity with a number keeps it: of two with number 3, the second goes to the
        // unnumbered ones. Numbers up to 1 are not accepted, as 1 belongs to the paper.
        const bool isNumbered = entity->number() > kPaperViewportNumber &&
                                std::none_of(viewports.begin(), viewports.end(), hasItsNumber);
        (isNumbered ? viewports : unnumbered).push_back(viewportOf(*entity));
    }
    // Free numbers are given out only once every entity's own number is known; otherwise a copy
    // could take one that a later entity holds. Each viewport joins the list before the next
    // number is sought, so no two get the same.
    for (EditorViewport& viewport : unnumbered) {
        viewport.number = freeViewportNumber(viewports);
        viewports.push_back(viewport);
    }
    sortByNumber(viewports);
    return viewports;
}

/// Looking around changes nothing that reactors or undo should hear of, here as in a tile.
void setViewOfEntity(AcDbObjectId id, const EditorView& view) {
    AcDbViewport& entity = *AcDbViewport::cast(ObjectTable::peek(id));
    const HostAccess access(entity);
    entity.setViewTarget(view.target);
    entity.setViewDirection(view.direction);
    entity.setViewCenter(view.centre);
    // view.width is not written. viewportOf works it out again from the height, so a view with
    // other proportions than the entity reads back with another width.
    entity.setViewHeight(view.height);
    entity.setTwistAngle(view.twist);
    entity.setFrontClip(view.frontClip);
    entity.setBackClip(view.backClip);
}

// The common way to change the current viewport. The test runs only after the document check, so
// it may use curDoc() itself.
template <class Test>
Acad::ErrorStatus enterFirstViewport(Test isWanted) {
    if (!curDoc()) {
        return Acad::eNoDocument;
    }
    const std::vector<EditorViewport> viewports = activeViewports();
    const auto found = std::find_if(viewports.begin(), viewports.end(), isWanted);
    if (found == viewports.end()) {
        return Acad::eKeyNotFound;
    }
    DocumentState& state = curDoc()->state();
    if (isTiled()) {
        state.currentTile = found->number;
        return Acad::eOk;
    }
    state.isInFloatingViewport = !found->id.isNull();
    // On the way to the paper the old id is kept, which lets acedMspace return to the same
    // viewport later.
    if (state.isInFloatingViewport) {
        state.floatingViewport = found->id;
    }
    return Acad::eOk;
}

}  // namespace

GraphicsView graphicsViewOf(const EditorViewport& viewport) {
    const EditorView& view = viewport.view;
    GraphicsView graphics{.number = viewport.number,
                          .viewportId = viewport.id,
                          .spaceId = viewport.space,
                          .target = view.target,
                          .direction = view.direction,
                          .twist = view.twist,
                          .center = view.centre,
                          .width = view.width,
                          .height = view.height,
                          .frontClip = view.frontClip,
                          .backClip = view.backClip,
                          .lowerLeft = viewport.lowerLeft,
                          .upperRight = viewport.upperRight,
                          .pixelsHigh = kScreenSize.y};
    if (const AcDbObjectPointer<AcDbViewport> entity{viewport.id}) {
        graphics.frozenLayers.assign(entity->frozenLayers().begin(), entity->frozenLayers().end());
    } else {
        // The corners of a tile and of the paper are fractions of the screen: a tile from 0.5 to 1
        // gets 800 * 0.5 = 400 pixels. An entity's corners are paper coordinates, so the branch
        // above leaves the full height.
        graphics.pixelsHigh *= viewport.upperRight.y - viewport.lowerLeft.y;
    }
    return graphics;
}

std::vector<EditorViewport> activeViewports() {
    if (!curDoc()) {
        return {};
    }
    return isTiled() ? tilesOf(*curDoc()) : layoutViewports();
}

EditorViewport currentViewport() {
    if (!curDoc()) {
        return {};
    }
    if (isTiled()) {
        return currentTileOf(*curDoc());
    }
    // If the remembered entity is no longer listed, for instance because it was switched off, the
    // paper counts as current. The state itself is not changed.
    if (const DocumentState& state = curDoc()->state(); state.isInFloatingViewport) {
        for (const EditorViewport& viewport : layoutViewports()) {
            if (viewport.id == state.floatingViewport) {
                return viewport;
            }
        }
    }
    return paperViewport();
}

Acad::ErrorStatus setCurrentView(const EditorView& view) {
    if (!curDoc()) {
        return Acad::eNoDocument;
    }
    // Written as a negated comparison so that NaN is refused as well.
    if (view.direction.isZeroLength() || !(view.height > 0) || !(view.width > 0)) {
        return Acad::eInvalidInput;
    }
    if (isTiled()) {
        currentTileOf(*curDoc()).view = view;
    } else if (const AcDbObjectId entity = acedGetCurViewportObjectId(); !entity.isNull()) {
        setViewOfEntity(entity, view);
    } else {
        curDoc()->state().paperView = view;
    }
    return Acad::eOk;
}

AcDbObjectId currentSpaceId() {
    return currentViewport().space;
}

int acedVports(resbuf*& chain) {
    ResultChainBuilder builder;
    for (const EditorViewport& viewport : activeViewports()) {
        builder.add({RTSHORT, viewport.number});
        builder.add({RTPOINT, viewport.lowerLeft});
        builder.add({RTPOINT, viewport.upperRight});
    }
    // Without a drawing nothing was added, so the chain is null and the answer RTERROR. The
    // argument is overwritten in both cases; a chain it held before must be released by the
    // caller.
    chain = builder.take().release();
    return chain ? RTNORM : RTERROR;
}

Acad::ErrorStatus acedSetCurrentVPort(int number) {
    return enterFirstViewport([&](const EditorViewport& each) { return each.number == number; });
}

Acad::ErrorStatus acedSetCurrentVPort(const AcDbViewport* viewport) {
    // A null id has to be refused here, because it would match the paper or the first tile, whose
    // ids are null too.
    if (!viewport || viewport->objectId().isNull()) {
        return Acad::eInvalidInput;
    }
    return enterFirstViewport(
        [&](const EditorViewport& each) { return each.id == viewport->objectId(); });
}

AcDbObjectId acedGetCurViewportObjectId() {
    return currentViewport().id;
}

Acad::ErrorStatus acedMspace() {
    const auto isEntity = [](const EditorViewport& each) { return !each.id.isNull(); };
    const auto wasLastCurrent = [&](const EditorViewport& each) {
        return isEntity(each) && each.id == curDoc()->state().floatingViewport;
    };
    if (curDoc() && isTiled()) {
        return Acad::eNotApplicable;
    }
    // Tries the viewport that was current last and, if it is gone, the entity with the lowest
    // number. Without a document both attempts end in eNoDocument.
    return enterFirstViewport(wasLastCurrent) == Acad::eOk ? Acad::eOk
                                                           : enterFirstViewport(isEntity);
}

// isTiled needs a document, so curDoc() is asked first; without one, acedSetCurrentVPort reports
// that.
Acad::ErrorStatus acedPspace() {
    return curDoc() && isTiled() ? Acad::eNotApplicable : acedSetCurrentVPort(kPaperViewportNumber);
}

void acedRegen() {
    if (!curDoc()) {
        return;
    }
    std::vector<GraphicsView> views;
    for (const EditorViewport& viewport : activeViewports()) {
        views.push_back(graphicsViewOf(viewport));
    }
    AcDbDatabase& drawing = *curDoc()->database();
    // A named local, so that it lasts until regenerateViews has returned.
    const UnaskedChange unasked(drawing);
    regenerateViews(drawing, views);
}
