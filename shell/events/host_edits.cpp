/*
 * Follows an editing command of the host from start to end by a table that gives, for a command
 * name, the collectors and flags to hold and the repair to run. beginEdit fills the record's
 * slots, the clone functions switch or feed the collectors while the command runs, and finishEdit
 * runs the repair, reports an edit that was taken back and then empties the slots. A cancelled
 * command skips the repair and at most finishes its copies. The state between these calls lives in
 * the drawing's DatabaseRecord, where an empty slot means that there is nothing to repair.
 */
#include "shell/events/host_edits.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "drawing/text/messages.h"
#include "drawing/text/text_ids.h"
#include "drawing/user/command_environment.h"
#include "editing/copy/cloned_objects.h"
#include "parts/warnings.h"
#include "platform/host/database/clone/id_mapping.h"
#include "platform/host/database/database.h"
#include "platform/host/editor/clipboard.h"
#include "platform/libraries/duc/warnings.h"
#include "platform/libraries/duc/zirn_duc.h"
#include "project/database_record.h"
#include "sections/shown_drawing.h"
#include "shell/events/cut_parts.h"

namespace {

constexpr std::string_view kGripPrefix = "GRIP_";

/// These may turn into a copy halfway through.
bool isGripOrDrop(std::string_view command) {
    // The bare prefix counts as well, since kOtherGripEdit stores it as its command.
    return command.starts_with(kGripPrefix) || command == "DROPGEOM";
}

// The repairs. Each is false when it has taken the edit back.

bool repairErased(IEraseCollector& erased, bool skipFloorOrigo) {
    const bool stands = erased.apply(skipFloorOrigo);
    if (!stands) {
        erased.undoErase();
    }
    return stands;
}

bool keepOrRestore(IMoveCollector& moved, bool stands) {
    if (stands) {
        moved.refreshGraphics();
    } else {
        moved.restoreObjects();
    }
    return stands;
}

/// The host's commands cannot make working copies of product objects, so these go again. The rest
/// of the copy stands.
bool eraseCopies(DatabaseRecord& record) {
    if (record.copyInfo) {
        record.copyInfo->eraseCopies();
        record.copyInfo.reset();
    }
    return true;
}

bool repairErase(DatabaseRecord& record) {
    // No collector means there is nothing to repair, which counts as success.
    return !record.eraseInfo || repairErased(*record.eraseInfo, false);
}

/// The originals are erased only if the user says so.
bool repairWriteBlock(DatabaseRecord& record) {
    return !record.eraseInfo || record.eraseInfo->erased().isEmpty() || repairErase(record);
}

bool repairInsert(DatabaseRecord& record) {
    if (record.copyInfo) {
        record.copyInfo->finishCopyInModelSpace();
    }
    return true;
}

bool repairCut(DatabaseRecord& record) {
    const bool stands = repairErase(record);
    // Asked only now, since the repair has put the floor origin back.
    if (record.eraseInfo && stands && clipboardDatabase()) {
        // Uses the clone that finishClone has noted on this clipboard while CUTCLIP ran. A cut
        // that was taken back leaves its parts unlisted, so a paste treats them as merely copied.
        clipboardDatabase()->attachment<CutParts>().addOriginals(record.eraseInfo->erased());
    }
    return stands;
}

/// Where the originals have gone, the copies are all that is left of them.
bool keepCopies(DatabaseRecord& record) {
    if (record.copyInfo && !record.copyInfo->copies().isEmpty()) {
        record.copyInfo->finishCopyInModelSpace();
        // With the slot emptied here, eraseCopies below finds nothing. It takes effect when no
        // copies were collected.
        record.copyInfo.reset();
    }
    return eraseCopies(record);
}

bool repairPaste(DatabaseRecord& record) {
    CutParts* cut = CutParts::onClipboard();
    // Asked before addCopies, since the new copies stand themselves. After a cut, the first paste
    // finds the originals erased and keeps its copies; a second paste finds those of the first
    // standing and erases its own.
    if (!cut || cut->standAnywhere()) {
        return eraseCopies(record);
    }
    cut->addCopies();
    return keepCopies(record);
}

bool repairExploded(DatabaseRecord& record) {
    const bool hasErased =
        record.explodeInfo && record.explodePending && record.explodeInfo->hasErased();
    return !hasErased || repairErased(*record.explodeInfo, true);
}

bool repairExplode(DatabaseRecord& record) {
    // The result is ignored, as keepCopies always returns true. The copies are finished before the
    // erased originals are repaired.
    keepCopies(record);
    return repairExploded(record);
}

bool repairProductExplode(DatabaseRecord& record) {
    eraseCopies(record);
    return repairExploded(record);
}

bool repairStretch(DatabaseRecord& record) {
    const bool stands = !record.stretchInfo || record.stretchInfo->apply(false);
    if (!stands) {
        record.stretchInfo->restoreObjects();
    }
    return stands;
}

bool repairMove(DatabaseRecord& record) {
    return !record.moveInfo || keepOrRestore(*record.moveInfo, record.moveInfo->apply(false));
}

bool repairRotate(DatabaseRecord& record) {
    return !record.moveInfo || keepOrRestore(*record.moveInfo, record.moveInfo->applyRotation());
}

bool repairMirror(DatabaseRecord& record) {
    // If the mirror made copies, beginClone has dropped mirrorInfo: no move is repaired, and just
    // the copies are erased.
    const bool stands =
        !record.mirrorInfo || keepOrRestore(*record.mirrorInfo, record.mirrorInfo->apply(true));
    record.mirroring = false;
    eraseCopies(record);
    return stands;
}

bool repairOops(DatabaseRecord& record) {
    if (record.oopsInfo) {
        record.oopsInfo->apply();
    }
    return true;
}

// The edits that are followed.

/// What a drawing's record holds while an edit runs: collectors, and states that its parts ask for.
enum Holding : unsigned {
    kErased = 1 << 0,
    kCopies = 1 << 1,
    kExploded = 1 << 2,
    kStretched = 1 << 3,
    kMoved = 1 << 4,
    kMirrored = 1 << 5,
    kRevived = 1 << 6,
    kPasting = 1 << 7,
    kScaling = 1 << 8,
    /// The state without the collector.
    kMirroring = 1 << 9,
};

/// What becomes of the copies of a command that is cancelled. One that repeats is usually ended so,
/// and its copies are meant to stay.
enum class OnCancel { kNothing, kFinishCopies };

// One row of the table. The number in holds combines Holding bits, and a null repair means that
// the edit is followed by its state alone.
struct FollowedEdit {
    std::string_view command;
    unsigned holds;
    bool (*repair)(DatabaseRecord&);
    OnCancel onCancel = OnCancel::kNothing;
};

// clang-format off
constexpr FollowedEdit kFollowedEdits[] = {
    {"ERASE",           kErased | kCopies,   repairErase},
    {"CUTCLIP",         kErased | kCopies,   repairCut},
    {"BLOCK",           kErased | kCopies,   repairErase},
    {"WBLOCK",          kErased | kCopies,   repairWriteBlock},
    {"OOPS",            kRevived,            repairOops},
    {"COPY",            kCopies,             eraseCopies,   OnCancel::kFinishCopies},
    {"ARRAY",           kCopies,             eraseCopies,   OnCancel::kFinishCopies},
    {"ACDCINSERTBLOCK", kCopies,             eraseCopies,   OnCancel::kFinishCopies},
    {"PASTECLIP",       kCopies | kPasting,  repairPaste},
    {"PASTEORIG",       kCopies | kPasting,  repairPaste,   OnCancel::kFinishCopies},
    {"INSERT",          kCopies,             repairInsert,  OnCancel::kFinishCopies},
    {"EXPLODE",         kCopies | kExploded, repairExplode, OnCancel::kFinishCopies},
    {"ZIRNEXP",         kCopies | kExploded, repairProductExplode, OnCancel::kFinishCopies},
    {"STRETCH",         kStretched,          repairStretch},
    {"GRIP_STRETCH",    kStretched,          repairStretch, OnCancel::kFinishCopies},
    {"DROPGEOM",        kStretched,          repairStretch, OnCancel::kFinishCopies},
    {"MOVE",            kMoved,              repairMove},
    {"GRIP_MOVE",       kMoved,              repairMove,    OnCancel::kFinishCopies},
    {"ROTATE",          kMoved,              repairRotate},
    {"ROTATE3D",        kMoved,              repairRotate},
    {"MIRROR",          kMirrored,           repairMirror},
    {"GRIP_MIRROR",     kMoved | kMirroring, repairRotate,  OnCancel::kFinishCopies},
    {"SCALE",           kScaling,            nullptr},
    {"MOCORO",          kScaling,            nullptr},
};
// clang-format on

constexpr FollowedEdit kOtherGripEdit{kGripPrefix, kMoved, repairRotate, OnCancel::kFinishCopies};

/// Once its repair has failed. The other edits are taken back with their voids.
bool leavesVoidsMoved(const FollowedEdit& edit) {
    // Goes by the repair and not by the name, so the grip forms of move and stretch count too, and
    // so does DROPGEOM.
    return edit.repair == repairMove || edit.repair == repairStretch || edit.repair == repairMirror;
}

/// Null for a command that is not followed.
const FollowedEdit* editOf(std::string_view command) {
    // Exact names win. GRIP_MOVE finds its own row, whereas a grip command without a row falls
    // through to kOtherGripEdit, which is repaired like a rotation.
    const auto edit = std::ranges::find(kFollowedEdits, command, &FollowedEdit::command);
    if (edit != std::end(kFollowedEdits)) {
        return edit;
    }
    return command.starts_with(kGripPrefix) ? &kOtherGripEdit : nullptr;
}

template <class Collector, class... Arguments>
void renew(std::unique_ptr<Collector>& slot,
           const std::function<std::unique_ptr<Collector>(Arguments...)>& make,
           std::type_identity_t<Arguments>... arguments) {
    // The old collector is destroyed before the new one is made, so the two do not overlap.
    // Without a maker the slot stays empty.
    slot.reset();
    if (make) {
        slot = make(arguments...);
    }
}

/// Makes what the edit holds anew, or drops it.
void setRunning(DatabaseRecord& record, const FollowedEdit& edit, bool running) {
    // A move and a stretch never share an object, and the copies of a mirror or a grip edit get
    // their collector when the first is made.
    if (edit.holds & (kMoved | kStretched)) {
        record.moveInfo.reset();
        record.stretchInfo.reset();
    }
    if ((edit.holds & kMirrored) || isGripOrDrop(edit.command)) {
        record.copyInfo.reset();
    }

    const auto setCollector = [&](Holding holding, auto& slot, const auto& make) {
        if (edit.holds & holding) {
            running ? renew(slot, make) : slot.reset();
        }
    };
    const EditCollectorMakers& makers = editCollectorMakers();
    setCollector(kErased, record.eraseInfo, makers.erase);
    setCollector(kCopies, record.copyInfo, makers.copy);
    // An explosion erases its originals, so the erase maker serves here, in a slot apart from
    // eraseInfo.
    setCollector(kExploded, record.explodeInfo, makers.erase);
    setCollector(kStretched, record.stretchInfo, makers.stretch);
    setCollector(kMoved, record.moveInfo, makers.move);
    setCollector(kMirrored, record.mirrorInfo, makers.move);
    setCollector(kRevived, record.oopsInfo, makers.oops);

    // A flag that does not apply keeps its value, so the end of ERASE does not lower one that
    // PASTECLIP has raised.
    const auto setFlag = [&](bool applies, bool& flag) { flag = applies ? running : flag; };
    setFlag(edit.holds & kExploded, record.explodePending);
    setFlag(edit.holds & (kMirrored | kMirroring), record.mirroring);
    setFlag(edit.holds & kPasting, record.pasteRunning);
    setFlag(isGripOrDrop(edit.command), record.gripOrDropRunning);
    // MOCORO inside SCALE is not begun by beginEdit, and at its end the names differ, so SCALE
    // stays recorded until it ends itself.
    if (running && (edit.holds & kScaling)) {
        record.scalingCommand = edit.command;
    } else if (!running && edit.command == record.scalingCommand) {
        record.scalingCommand.clear();
    }
}

/// Drops a command's collectors and flags at the end of a scope. Until then they stay in the
/// record, so that they also hear of the neighbours that their own repair changes.
class EndOfEdit {
public:
    EndOfEdit(DatabaseRecord& record, const FollowedEdit* edit) : record_(record), edit_(edit) {
        record.cloneTracker.reset();
    }
    EndOfEdit(const EndOfEdit&) = delete;
    EndOfEdit& operator=(const EndOfEdit&) = delete;

    // Runs on every way out, also when the repair throws, so no collector outlives its command.
    ~EndOfEdit() {
        if (edit_) {
            setRunning(record_, *edit_, false);
        }
    }

private:
    DatabaseRecord& record_;
    const FollowedEdit* edit_;
};

bool isOfInterest(const AcDbIdMapping& mapping) {
    // The design module's copy commands clone through drawings of their own.
    if (runningCommandName() == "ZIRNCPY" || runningCommandName() == "ZIRNSCP") {
        return true;
    }
    AcDbDatabase* destination = nullptr;
    AcDbDatabase* source = nullptr;
    // The source is not used further; the clone just has to name one. A copy onto the clipboard
    // fails here, as its destination is another database.
    return mapping.destDb(destination) == Acad::eOk && destination == acdbWorkingDatabase() &&
           mapping.origDb(source) == Acad::eOk;
}

/// The clipboard knows which parts are whose copies, from the cut to each paste.
void followCutParts(const DatabaseRecord& record, const AcDbIdMapping& mapping) {
    AcDbDatabase* destination = nullptr;
    // A paste reads the lists the clipboard already has, whereas a cut starts them on the database
    // being filled.
    CutParts* cut = record.pasteRunning ? CutParts::onClipboard() : nullptr;
    if (runningCommandName() == "CUTCLIP" && mapping.destDb(destination) == Acad::eOk) {
        cut = &destination->attachment<CutParts>();
    }
    if (cut) {
        cut->noteClone(mapping);
    }
}

void recordCopies(DatabaseRecord& record, AcDbIdMapping& mapping) {
    const EditCollectorMakers& makers = editCollectorMakers();
    if (record.copyInfo) {
        record.copyInfo->onEndDeepClone(mapping);
    } else if (!record.copyLinkRunning && makers.copy) {
        // Without a held collector a temporary one takes in this clone and goes at once. COPYLINK
        // is left out.
        makers.copy()->onEndDeepClone(mapping);
    }
}

/// "Command aborted" is none.
bool hasReasonSince(int firstWarning) {
    // Numbers start at zero, so with two warnings before and four now, numbers 2 and 3 are looked
    // at.
    for (int number = firstWarning; number < warn_count(); ++number) {
        if (warn_at(number)->type != WarningType::kAborted) {
            return true;
        }
    }
    return false;
}

}  // namespace

void beginEdit(DatabaseRecord& record, std::string_view command) {
    record.cloneTracker.reset();
    record.copyLinkRunning = command == "COPYLINK";
    const FollowedEdit* edit = editOf(command);
    // A scaling inside a scaling changes nothing, so the outer command keeps its mark.
    if (edit && !((edit->holds & kScaling) && record.isScaling())) {
        duc_reset();
        setRunning(record, *edit, true);
    }
}

void finishEdit(DatabaseRecord& record, std::string_view command) {
    const FollowedEdit* edit = editOf(command);
    // Declared before the repair, so that the collectors are dropped last, after the messages and
    // the erasing of copies.
    const EndOfEdit end(record, edit);
    const int warningsBefore = warn_count();
    if (edit && edit->repair && !edit->repair(record)) {
        const LanguageText& outcome =
            leavesVoidsMoved(*edit) ? TextId::kPartsAsTheyWere : TextId::kPartsAndVoidsAsTheyWere;
        printMessage("\n%s\n", formatText(outcome.text(), command));
        if (hasReasonSince(warningsBefore)) {
            printMessage("%s\n", TextId::kWarningsTellWhy.text());
        }
        if (command == "MIRROR") {
            printMessage("%s\n", TextId::kGripMirrorTakesNetworks.text());
        }
    }
    if (isGripOrDrop(command)) {
        // A grip edit may have turned into a copy, whose collector beginClone made; those copies
        // go even if the repair succeeded.
        eraseCopies(record);
    }
}

void abandonEdit(DatabaseRecord& record, std::string_view command) {
    const FollowedEdit* edit = editOf(command);
    const EndOfEdit end(record, edit);
    if (record.copyInfo && edit && edit->onCancel == OnCancel::kFinishCopies) {
        // The collector is still held at this point, since EndOfEdit drops it on return.
        record.copyInfo->finishCopy();
    }
}

bool beginClone(DatabaseRecord& record, AcDbIdMapping& mapping) {
    const EditCollectorMakers& makers = editCollectorMakers();
    const AcDb::DeepCloneType context = mapping.deepCloneContext();
    if (context == AcDb::kDcCopy || context == AcDb::kDcObjects) {
        renew(record.cloneTracker, makers.cloneTracker, mapping);
    }

    if (record.isScaling()) {
        // Refuses clones outright while SCALE or MOCORO runs; the host then hears eNotApplicable.
        return false;
    }
    if (record.mirrorInfo) {
        // The first clone shows that MIRROR makes copies, so following the originals ends and the
        // copies are collected instead. A later clone in the same command no longer comes here.
        record.mirrorInfo.reset();
        renew(record.copyInfo, makers.copy);
        return !makers.copySourcesAreClosed || makers.copySourcesAreClosed(mapping);
    }
    if (record.gripOrDropRunning) {
        record.stretchInfo.reset();
        record.moveInfo.reset();
        // A grip edit may copy several times. The collector is kept, so that finishEdit or
        // abandonEdit handles the copies together.
        if (!record.copyInfo) {
            renew(record.copyInfo, makers.copy);
        }
    } else if (record.pasteRunning) {
        renew(record.copyInfo, makers.copy);
    }
    return true;
}

void finishClone(DatabaseRecord& record, AcDbIdMapping& mapping) {
    // beginClone makes the tracker for kDcObjects too, but finish is kept for kDcCopy; in other
    // contexts the tracker is dropped unfinished.
    if (record.cloneTracker && mapping.deepCloneContext() == AcDb::kDcCopy) {
        record.cloneTracker->finish();
    } else {
        record.cloneTracker.reset();
    }

    // Stands outside the test below, because a cut clones onto the clipboard and not into the
    // working drawing.
    followCutParts(record, mapping);
    followCopiedMarks(mapping);
    if (isOfInterest(mapping)) {
        recordCopies(record, mapping);
        renewClonedGuids(mapping);
        clearClonedRunningIndexes(mapping);
    }
}

void abandonClone(DatabaseRecord& record) {
    record.cloneTracker.reset();
    // With the collector gone, a later repair finds no copies to finish or erase.
    record.copyInfo.reset();
}
