/*
 * Runs the cleaning command: the dialog fills in the options, then audit, purge and recolouring
 * follow in that order, each if chosen. Guards on the stack frame the work. UndoGroup spans all
 * the steps, and UnlockedLayers spans the recolouring and locks the layers again when it ends.
 */
#include "cleanup/clean.h"

#include <optional>
#include <vector>

#include "cleanup/options_dialog.h"
#include "cleanup/recolorer.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/editor/command_call.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/selection.h"
#include "platform/host/editor/system_variables.h"

namespace {

// Gives nothing if the variable can't be read. The type isn't checked, so the name has to be that
// of a short integer variable.
std::optional<int> shortVariable(std::string_view name) {
    resbuf value{};
    return acedGetVar(name, value) == RTNORM ? std::optional<int>(value.resval.rint) : std::nullopt;
}

void setCommandEcho(bool on) {
    acedSetVar("CMDECHO", *acutBuildList({{RTSHORT, on ? 1 : 0}}));
}

/// Leaves the echo on, whatever it was.
void runSilently(const char* command, const char* option) {
    setCommandEcho(false);
    acedCommand(command, option);
    setCommandEcho(true);
}

/// An undo group for a scope, unless the caller has one open.
class UndoGroup {
public:
    // An unreadable UNDOCTL counts as 0, that is, as no open group, and a group is begun. The
    // answer is stored because the destructor may end only a group begun here.
    UndoGroup() : isOwn_(!(shortVariable("UNDOCTL").value_or(0) & kUndoGroupOpen)) {
        if (isOwn_) {
            runSilently("_UNDO", "BEGIN");
        }
    }
    ~UndoGroup() {
        if (isOwn_) {
            runSilently("_UNDO", "END");
        }
    }
    UndoGroup(const UndoGroup&) = delete;
    UndoGroup& operator=(const UndoGroup&) = delete;

private:
    bool isOwn_;
};

/// For a scope no layer of the drawing is locked.
class UnlockedLayers {
public:
    explicit UnlockedLayers(const AcDbDatabase& drawing) {
        const AcDbObjectPointer<AcDbLayerTable> layers(drawing.layerTableId());
        for (const AcDbObjectId id : layers ? layers->memberIds() : AcDbObjectIdArray()) {
            const AcDbObjectPointer<AcDbLayerTableRecord> layer(id);
            // Only a layer that was locked and could be opened for writing is noted, so the
            // destructor locks no others.
            if (layer && layer->isLocked() && layer->upgradeOpen() == Acad::eOk) {
                layer->setIsLocked(false);
                unlocked_.push_back(id);
            }
        }
    }
    ~UnlockedLayers() {
        for (const AcDbObjectId id : unlocked_) {
            if (const AcDbObjectPointer<AcDbLayerTableRecord> layer{id, AcDb::kForWrite}) {
                layer->setIsLocked(true);
            }
        }
    }
    UnlockedLayers(const UnlockedLayers&) = delete;
    UnlockedLayers& operator=(const UnlockedLayers&) = delete;

private:
    std::vector<AcDbObjectId> unlocked_;
};

AcDbObjectIdArray modelSpaceEntities(const AcDbDatabase& drawing) {
    // Success returns from inside the chain; both failures show their own alert and fall through
    // to the common message. The empty result then leaves nothing to recolour.
    if (const AcDbObjectPointer<AcDbBlockTable> blocks{drawing.blockTableId()}; !blocks) {
        acedAlert("Cannot read block table");
    } else if (const AcDbObjectPointer<AcDbBlockTableRecord> space{blocks->idOf(kModelSpaceName)}) {
        return space->memberIds();
    } else {
        acedAlert("Cannot open blocktable record");
    }
    acutPrintf("\nCan't open ModelSpace\n");
    return {};
}

AcDbObjectIdArray selectedEntities() {
    AcDbObjectIdArray selected;
    acedSSGet(SelectionPrompt{.text = "Select objects: \n"}, selected);
    return selected;
}

void changeColors(const CleaningOptions& options, const ProductFiles& files) {
    // Either module may have been unloaded since the last run.
    CTavInterface design(files.designModule);
    CQmeInterface electrical(files.electricalModule);
    design.bind();
    electrical.bind();
    // The test refers to the two local interfaces, so the recolorer mustn't outlive them.
    Recolorer recolorer([&](const AcDbEntity& entity) {
        return design.isProductEntity(entity) || electrical.isProductEntity(entity);
    });

    const AcDbDatabase& drawing = *acdbWorkingDatabase();
    // Entities on a locked layer can't be opened for writing. The guard needs a name: a temporary
    // would lock the layers again at once.
    const UnlockedLayers unlocked(drawing);
    if (options.range == CleaningOptions::Range::kModelSpace) {
        recolorer.recolor(modelSpaceEntities(drawing), options.color);
    } else {
        recolorer.recolor(selectedEntities(), options.color);
        // Sets snap to the state it already has: 0 gives OFF and 1 gives ON. An unreadable
        // variable isn't equal to 0 and gives ON as well.
        runSilently("_SNAP", shortVariable("SNAPMODE") == 0 ? "OFF" : "ON");
    }
}

}  // namespace

void runClean(CleaningOptions& options, const ProductFiles& files) {
    // Returning before the group is begun keeps a cancelled dialog out of the undo history.
    if (!editCleaningOptions(adsw_acadMainWnd(), options)) {
        return;
    }
    const UndoGroup group;
    if (options.audits) {
        acedCommand("_.audit", options.fixesErrors ? "_Y" : "_N");
    }
    if (options.purges) {
        // The last answer declines the question for each single item.
        acedCommand("_.purge", "_A", "", "_N");
    }
    if (options.changesColors) {
        changeColors(options, files);
    }
}
