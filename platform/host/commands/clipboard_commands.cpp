// COPYCLIP, CUTCLIP and PASTECLIP. The clipboard is a drawing in memory.

#include "platform/host/barrier.h"
#include "platform/host/commands/entity_edits.h"
#include "platform/host/commands/placing.h"
#include "platform/host/commands/selection_prompt.h"
#include "platform/host/commands/user_plane.h"
#include "platform/host/database/clone/write_block.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/open_object.h"
#include "platform/host/database/unasked_change.h"
#include "platform/host/editor/clipboard.h"
#include "platform/host/editor/internal/built_in_command.h"
#include "platform/host/geometry/extents.h"

namespace {

/// The lowest corner of the box around the entities.
AcGePoint3d basePointOf(EntityIds ids) {
    AcDbExtents all;
    for (const AcDbObjectId id : ids) {
        const AcDbObjectPointer<AcDbEntity> entity(id);
        AcDbExtents extents;
        // An entity that does not open, or that fails to give its extents, is left out of the box
        // and does not end the command.
        if (entity && statusBehindBarrier(Callee::of(*entity), "getGeomExtents", [&] {
                          return entity->getGeomExtents(extents);
                      }) == Acad::eOk) {
            all.addExt(extents);
        }
    }
    // Without a single usable box the origin serves as base. Otherwise each coordinate is the
    // lowest on its own: boxes that start at (2, 3, 0) and (5, 1, 0) give (2, 1, 0), which need
    // not lie on an entity.
    return all.isEmpty() ? AcGePoint3d::kOrigin : all.minPoint();
}

/// An empty selection, like a failure, leaves the clipboard as it is.
void putOnClipboard(const std::vector<AcDbObjectId>& ids) {
    if (ids.empty()) {
        return;
    }
    const UnaskedChange unasked(currentDrawing());
    // Filled aside and handed over only once the clone has succeeded; until then the old clipboard
    // stays in place.
    auto content = std::make_unique<AcDbDatabase>();
    require(cloneIntoDrawing(currentDrawing(), ids, basePointOf(ids), *content),
            "Cannot copy to the clipboard");
    setClipboard(std::move(content));
}

void copyToClipboard() {
    // Copying changes no original, so entities on locked layers may be taken. Cutting asks without
    // this option.
    putOnClipboard(askSelection(LockedLayers::kInclude));
}

void cutToClipboard() {
    const std::vector<AcDbObjectId> ids = askSelection();
    // Must come before the erasing: if the copy fails, the command ends here and nothing is lost.
    putOnClipboard(ids);
    // OOPS keeps what an earlier erasing left it, since these entities can be had back from the
    // clipboard.
    eraseEachWithoutOops(ids);
}

AcDbDatabase& requireClipboard() {
    if (!clipboardDatabase()) {
        failCommand("The clipboard is empty.");
    }
    return *clipboardDatabase();
}

/// Where a point without a height would be typed to lie under (or over) this one.
AcGePoint3d atTypedHeight(const AcGePoint3d& point) {
    // The height is replaced in user coordinates, where it is measured along the user's Z, and the
    // point is then taken back to world coordinates.
    AcGePoint3d typed = userPlane().inverse() * point;
    typed.z = currentDrawing().elevation();
    return userPlane() * typed;
}

void pasteAtPoint() {
    // An empty clipboard fails here, before a point is asked for.
    const AcGePoint3d base = atTypedHeight(requireClipboard().header().insertionBase);
    // Since the base is brought to the typed height, content above it keeps its height. In world
    // coordinates at elevation 0, a base of (2, 1, 7) becomes (2, 1, 0); picking (10, 1, 0) gives
    // the offset (8, 0, 0), and the content stays at 7.
    const AcGeVector3d offset = askPoint("Insertion point: ") - base;
    placeContentOf(requireClipboard().modelSpaceId(), AcGeMatrix3d::translation(offset));
}

void pasteInPlace() {
    // Nothing is asked: the entities land at the coordinates they have in the clipboard's drawing.
    placeContentOf(requireClipboard().modelSpaceId(), AcGeMatrix3d::kIdentity);
}

const BuiltInCommands kCommands{{"COPYCLIP", copyToClipboard},
                                {"COPYLINK", copyToClipboard},
                                {"CUTCLIP", cutToClipboard},
                                {"PASTECLIP", pasteAtPoint},
                                {"PASTEORIG", pasteInPlace}};

}  // namespace
