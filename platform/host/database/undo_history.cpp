#include "platform/host/database/undo_history.h"

#include <new>
#include <utility>

#include "platform/host/database/internal/journal.h"
#include "platform/host/database/internal/object_table.h"

UndoHistory::UndoHistory(ChangeLog& log) : log_(log), open_(std::make_unique<Journal>()) {}

UndoHistory::~UndoHistory() = default;

void UndoHistory::setEnabled(bool enabled) {
    enabled_ = enabled;
    *open_ = {};
    done_.clear();
    undone_.clear();
    log_.newEpoch();
}

Journal* UndoHistory::target() {
    if (!enabled_) {
        return nullptr;
    }
    if (isRecordOpen() && !joining_ && !takingBack_) {
        return open_.get();
    }
    return done_.empty() ? nullptr : done_.back().get();
}

void UndoHistory::beginRecord() {
    ++depth_;
    log_.newEpoch();
}

void UndoHistory::endRecord() {
    if (depth_ == 0 || --depth_ > 0) {
        return;
    }
    takingBack_ = false;
    log_.newEpoch();
    if (!groupOpen_) {
        closeRecord();
    }
}

bool UndoHistory::hasOpenChanges() const {
    try {
        return log_.hasChanges(*open_);
    } catch (const std::bad_alloc&) {
        return true;
    }
}

void UndoHistory::beginGroup() {
    groupOpen_ = true;
    log_.newEpoch();
}

bool UndoHistory::endGroup() {
    if (!groupOpen_) {
        return false;
    }
    groupOpen_ = false;
    if (depth_ == 0) {
        closeRecord();
    }
    return true;
}

void UndoHistory::closeRecord() {
    try {
        log_.dropUnchanged(*open_);
    } catch (const std::bad_alloc&) {
        // Records end in destructors. Images of what has not changed do no harm.
    }
    if (open_->empty()) {
        *open_ = {};  // Gives the buckets back, too.
        return;
    }
    done_.push_back(std::exchange(open_, std::make_unique<Journal>()));
    undone_.clear();
}

void UndoHistory::settleOpenRecord() {
    // What the reactors of the undo command itself change must never become a record: the next
    // undo would take back only that, for ever.
    const bool isOwnCommand = depth_ == 1;
    if (isOwnCommand && !groupOpen_) {
        log_.dropUnchanged(*open_);
        if (!done_.empty()) {
            done_.back()->absorb(*open_);
        }
        *open_ = {};
    } else {
        closeRecord();
    }
    takingBack_ = takingBack_ || isOwnCommand;
}

Acad::ErrorStatus UndoHistory::undo() {
    return moveRecord(done_, undone_);
}

Acad::ErrorStatus UndoHistory::redo() {
    return moveRecord(undone_, done_);
}

Acad::ErrorStatus UndoHistory::moveRecord(Records& from, Records& to) {
    if (log_.isInTransaction()) {
        return Acad::eNotApplicable;
    }
    settleOpenRecord();
    if (from.empty()) {
        return Acad::eNothingToUndo;
    }
    to.push_back(std::move(from.back()));
    from.pop_back();

    log_.database().setModified(true);
    for (const AcDbObjectId id : log_.swapState(*to.back())) {
        if (AcDbObject* object = ObjectTable::peek(id)) {
            log_.database().objects().announceErased(*object);
        }
    }
    return Acad::eOk;
}

void UndoHistory::setJoining(bool joining) {
    joining_ = joining;
    log_.newEpoch();
}

UndoHistory::Aside::Aside(UndoHistory& history) : history_(history), wasJoining_(history.joining_) {
    if (!history.log_.hasChanges(*history.open_)) {
        *history.open_ = {};
        history.setJoining(true);
    }
}

UndoHistory::Aside::~Aside() {
    history_.setJoining(wasJoining_);
}
