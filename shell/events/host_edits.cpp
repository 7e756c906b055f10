#include "shell/events/host_edits.h"

#include "drawing/user/command_environment.h"
#include "editing/copy/cloned_objects.h"
#include "platform/host/database/clone/id_mapping.h"
#include "platform/host/database/database.h"
#include "platform/libraries/duc/zirn_duc.h"
#include "project/database_record.h"

namespace {

enum class Edit {
    kNone,
    kErase,
    kWriteBlock,  ///< Erases the originals only if the user says so.
    kCopy,
    kPaste,
    kInsert,
    kExplode,
    kStretch,
    kMove,
    kRotate,
    kMirror,
    kOops,
    kScale,
    kCopyLink,
};

constexpr std::pair<std::string_view, Edit> kEdits[] = {
    {"ERASE", Edit::kErase},
    {"CUTCLIP", Edit::kErase},
    {"BLOCK", Edit::kErase},
    {"WBLOCK", Edit::kWriteBlock},
    {"COPY", Edit::kCopy},
    {"ARRAY", Edit::kCopy},
    {"ACDCINSERTBLOCK", Edit::kCopy},
    {"PASTECLIP", Edit::kPaste},
    {"PASTEORIG", Edit::kPaste},
    {"INSERT", Edit::kInsert},
    {"EXPLODE", Edit::kExplode},
    {"ZIRNEXP", Edit::kExplode},
    {"STRETCH", Edit::kStretch},
    {"GRIP_STRETCH", Edit::kStretch},
    {"DROPGEOM", Edit::kStretch},
    {"MOVE", Edit::kMove},
    {"GRIP_MOVE", Edit::kMove},
    {"ROTATE", Edit::kRotate},
    {"ROTATE3D", Edit::kRotate},
    {"MIRROR", Edit::kMirror},
    {"OOPS", Edit::kOops},
    {"SCALE", Edit::kScale},
    {"MOCORO", Edit::kScale},
    {"COPYLINK", Edit::kCopyLink},
};

constexpr std::string_view kGripPrefix = "GRIP_";

Edit editOf(std::string_view command) {
    for (const auto& [name, edit] : kEdits) {
        if (name == command) {
            return edit;
        }
    }
    return command.starts_with(kGripPrefix) ? Edit::kRotate : Edit::kNone;
}

/// These may turn into a copy halfway through.
bool isGripOrDrop(std::string_view command) {
    return command.starts_with(kGripPrefix) || command == "DROPGEOM";
}

template <class Collector, class... Arguments>
void renew(std::unique_ptr<Collector>& slot,
           const std::function<std::unique_ptr<Collector>(Arguments...)>& make,
           std::type_identity_t<Arguments>... arguments) {
    slot.reset();
    if (make) {
        slot = make(arguments...);
    }
}

void makeCollectors(DatabaseRecord& record, Edit edit) {
    const EditCollectorMakers& makers = editCollectorMakers();
    switch (edit) {
        case Edit::kErase:
        case Edit::kWriteBlock:
            renew(record.eraseInfo, makers.erase);
            renew(record.copyInfo, makers.copy);
            break;
        case Edit::kCopy:
        case Edit::kInsert:
            renew(record.copyInfo, makers.copy);
            break;
        case Edit::kPaste:
            renew(record.copyInfo, makers.copy);
            record.pasteRunning = true;
            break;
        case Edit::kExplode:
            renew(record.copyInfo, makers.copy);
            renew(record.explodeInfo, makers.erase);
            record.explodePending = true;
            break;
        case Edit::kStretch:
            renew(record.stretchInfo, makers.stretch);
            record.moveInfo.reset();
            break;
        case Edit::kMove:
        case Edit::kRotate:
            renew(record.moveInfo, makers.move);
            record.stretchInfo.reset();
            break;
        case Edit::kMirror:
            record.copyInfo.reset();
            renew(record.mirrorInfo, makers.move);
            record.mirroring = true;
            break;
        case Edit::kOops:
            renew(record.oopsInfo, makers.oops);
            break;
        default:
            break;
    }
}

/// Drops a command's collectors and flags at the end of a scope. Until then they stay in the
/// record, so that they also hear of the neighbours that their own repair changes.
class EndOfEdit {
public:
    EndOfEdit(DatabaseRecord& record, std::string_view command)
        : record_(record), command_(command) {
        record.cloneTracker.reset();
    }
    EndOfEdit(const EndOfEdit&) = delete;
    EndOfEdit& operator=(const EndOfEdit&) = delete;

    ~EndOfEdit() {
        dropCollectors();
        if (isGripOrDrop(command_)) {
            record_.copyInfo.reset();
            record_.gripOrDropRunning = false;
        }
        if (command_ == record_.scalingCommand) {
            record_.scalingCommand.clear();
        }
    }

private:
    void dropCollectors() {
        switch (editOf(command_)) {
            case Edit::kErase:
            case Edit::kWriteBlock:
                record_.eraseInfo.reset();
                record_.copyInfo.reset();
                break;
            case Edit::kCopy:
            case Edit::kInsert:
                record_.copyInfo.reset();
                break;
            case Edit::kPaste:
                record_.copyInfo.reset();
                record_.pasteRunning = false;
                break;
            case Edit::kExplode:
                record_.copyInfo.reset();
                record_.explodeInfo.reset();
                record_.explodePending = false;
                break;
            case Edit::kStretch:
                record_.stretchInfo.reset();
                break;
            case Edit::kMove:
            case Edit::kRotate:
                record_.moveInfo.reset();
                break;
            case Edit::kMirror:
                record_.mirrorInfo.reset();
                record_.copyInfo.reset();
                record_.mirroring = false;
                break;
            case Edit::kOops:
                record_.oopsInfo.reset();
                break;
            default:
                break;
        }
    }

    DatabaseRecord& record_;
    std::string_view command_;
};

void repairErase(IEraseCollector& erased, bool skipFloorOrigo) {
    if (!erased.apply(skipFloorOrigo)) {
        erased.undoErase();
    }
}

void keepOrRestore(IMoveCollector& moved, bool repaired) {
    if (repaired) {
        moved.refreshGraphics();
    } else {
        moved.restoreObjects();
    }
}

/// The host's commands cannot make working copies of product objects, so these are taken back.
void eraseCopies(DatabaseRecord& record) {
    if (record.copyInfo) {
        record.copyInfo->eraseCopies();
        record.copyInfo.reset();
    }
}

void repair(DatabaseRecord& record, Edit edit) {
    switch (edit) {
        case Edit::kErase:
            if (record.eraseInfo) {
                repairErase(*record.eraseInfo, false);
            }
            break;
        case Edit::kWriteBlock:
            if (record.eraseInfo && record.eraseInfo->anyRecordedIsErased()) {
                repairErase(*record.eraseInfo, false);
            }
            break;
        case Edit::kCopy:
        case Edit::kPaste:
            eraseCopies(record);
            break;
        case Edit::kInsert:
            if (record.copyInfo) {
                record.copyInfo->finishCopyInModelSpace();
            }
            break;
        case Edit::kExplode:
            eraseCopies(record);
            if (record.explodeInfo && record.explodePending && record.explodeInfo->hasErased()) {
                repairErase(*record.explodeInfo, true);
            }
            break;
        case Edit::kStretch:
            if (record.stretchInfo && !record.stretchInfo->apply(false)) {
                record.stretchInfo->restoreObjects();
            }
            break;
        case Edit::kMove:
            if (record.moveInfo) {
                keepOrRestore(*record.moveInfo, record.moveInfo->apply(false));
            }
            break;
        case Edit::kRotate:
            if (record.moveInfo) {
                keepOrRestore(*record.moveInfo, record.moveInfo->applyRotation());
            }
            break;
        case Edit::kMirror:
            if (record.mirrorInfo) {
                keepOrRestore(*record.mirrorInfo, record.mirrorInfo->apply(true));
            }
            record.mirroring = false;
            eraseCopies(record);
            break;
        case Edit::kOops:
            if (record.oopsInfo) {
                record.oopsInfo->apply();
            }
            break;
        default:
            break;
    }
}

/// A command that repeats is usually ended by a cancel, and its copies are meant to stay.
bool keepsCopiesWhenCancelled(std::string_view command) {
    switch (editOf(command)) {
        case Edit::kCopy:
        case Edit::kInsert:
        case Edit::kExplode:
            return true;
        case Edit::kPaste:
            return command != "PASTECLIP";
        default:
            return isGripOrDrop(command);
    }
}

bool isOfInterest(const AcDbIdMapping& mapping) {
    // The design module's copy commands clone through drawings of their own.
    if (runningCommandName() == "ZIRNCPY" || runningCommandName() == "ZIRNSCP") {
        return true;
    }
    AcDbDatabase* destination = nullptr;
    AcDbDatabase* source = nullptr;
    return mapping.destDb(destination) == Acad::eOk && destination == acdbWorkingDatabase() &&
           mapping.origDb(source) == Acad::eOk;
}

void recordCopies(DatabaseRecord& record, AcDbIdMapping& mapping) {
    const EditCollectorMakers& makers = editCollectorMakers();
    if (record.copyInfo) {
        record.copyInfo->onEndDeepClone(mapping);
    } else if (!record.copyLinkRunning && makers.copy) {
        makers.copy()->onEndDeepClone(mapping);
    }
}

}  // namespace

void beginEdit(DatabaseRecord& record, std::string_view command) {
    const Edit edit = editOf(command);
    record.cloneTracker.reset();
    record.copyLinkRunning = edit == Edit::kCopyLink;
    if (edit == Edit::kNone || edit == Edit::kCopyLink ||
        (edit == Edit::kScale && record.isScaling())) {
        return;
    }

    duc_reset();
    makeCollectors(record, edit);
    if (edit == Edit::kScale) {
        record.scalingCommand = command;
    }
    if (isGripOrDrop(command)) {
        record.gripOrDropRunning = true;
        record.copyInfo.reset();
    }
}

void finishEdit(DatabaseRecord& record, std::string_view command) {
    const EndOfEdit end(record, command);
    repair(record, editOf(command));
    if (isGripOrDrop(command)) {
        eraseCopies(record);
    }
}

void abandonEdit(DatabaseRecord& record, std::string_view command) {
    const EndOfEdit end(record, command);
    if (record.copyInfo && keepsCopiesWhenCancelled(command)) {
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
        return false;
    }
    if (record.mirrorInfo) {
        record.mirrorInfo.reset();
        renew(record.copyInfo, makers.copy);
        return !makers.copySourcesAreClosed || makers.copySourcesAreClosed(mapping);
    }
    if (record.gripOrDropRunning) {
        record.stretchInfo.reset();
        record.moveInfo.reset();
        if (!record.copyInfo) {
            renew(record.copyInfo, makers.copy);
        }
    } else if (record.pasteRunning) {
        renew(record.copyInfo, makers.copy);
    }
    return true;
}

void finishClone(DatabaseRecord& record, AcDbIdMapping& mapping) {
    if (record.cloneTracker && mapping.deepCloneContext() == AcDb::kDcCopy) {
        record.cloneTracker->finish();
    } else {
        record.cloneTracker.reset();
    }

    if (isOfInterest(mapping)) {
        recordCopies(record, mapping);
        renewClonedGuids(mapping);
        clearClonedRunningIndexes(mapping);
    }
}

void abandonClone(DatabaseRecord& record) {
    record.cloneTracker.reset();
    record.copyInfo.reset();
}
