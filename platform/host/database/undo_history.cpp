#include "platform/host/database/undo_history.h"

#include <new>
#include <utility>

#include "platform/host/database/internal/journal.h"
#include "platform/host/database/internal/object_table.h"

namespace {

struct RanOutHalfway : std::bad_alloc {
    const char* what() const noexcept override {
        return "the memory ran out halfway. U takes back the rest.";
    }
};

std::string_view titleOf(const Journal& record) {
    if (record.isOfGroup) {
        return "a group of commands";
    }
    return record.command.empty() ? std::string_view("the last changes") : record.command;
}

}  // namespace

UndoHistory::UndoHistory(ChangeLog& log)
    : log_(log),
      open_(std::make_unique<Journal>()),
      span_(std::make_unique<Journal>()),
      aside_(std::make_unique<Journal>()) {}

UndoHistory::~UndoHistory() = default;

void UndoHistory::setEnabled(bool enabled) {
    enabled_ = enabled;
    *open_ = {};
    *span_ = {};
    *aside_ = {};
    done_.clear();
    undone_.clear();
    log_.newEpoch();
}

Journal* UndoHistory::target() {
    if (!enabled_) {
        return nullptr;
    }
    if (joining_ || takingBack_) {
        return span_.get();
    }
    if (isRecordOpen()) {
        return open_.get();
    }
    return done_.empty() ? nullptr : done_.back().get();
}

void UndoHistory::beginRecord() {
    if (!isRecordOpen() && !open_->empty()) {
        closeRecord();  // At its own end, there was no memory for that.
    }
    ++depth_;
    log_.newEpoch();
}

void UndoHistory::endRecord(std::string command) {
    if (depth_ == 0 || --depth_ > 0) {
        return;
    }
    if (std::exchange(takingBack_, false)) {
        closeSpan();
    }
    log_.newEpoch();
    open_->command = std::move(command);
    open_->isOfGroup = open_->isOfGroup || groupOpen_;
    // A record that began inside an `Aside` is part of that.
    if (!groupOpen_ && !joining_) {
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

void UndoHistory::closeSpan() {
    std::erase_if(*span_, [this](const auto& entry) {
        const auto& [id, image] = entry;
        const auto own = open_->find(id);
        const bool isOpenedOnly = own != open_->end() && own->second == image;
        const bool isChangedBefore = own != open_->end() && !isOpenedOnly;
        if (isOpenedOnly) {
            open_->erase(own);  // What the command changes from here on is compared anew.
        }
        return isChangedBefore || image.isBeforeAppend();
    });
    aside_->absorb(*span_);
}

void UndoHistory::dropUnchanged(Journal& journal) {
    try {
        log_.dropUnchanged(journal);
    } catch (const std::bad_alloc&) {
        // Records end in destructors. Images of what has not changed do no harm.
    }
}

void UndoHistory::joinLastRecord() {
    if (!done_.empty()) {
        dropUnchanged(*aside_);
        aside_->pack();
        done_.back()->absorb(*aside_);
    }
    *aside_ = {};
}

void UndoHistory::closeRecord() {
    dropUnchanged(*open_);
    if (open_->empty()) {
        *open_ = {};  // Gives the buckets back, too.
        joinLastRecord();
        return;
    }
    // Of an object that both know, the image from before the first of them holds.
    for (const auto& [id, image] : *aside_) {
        open_->erase(id);
    }
    dropUnchanged(*aside_);
    open_->absorb(*aside_);
    if (open_->empty()) {
        *open_ = {};
        return;
    }
    try {
        done_.push_back(std::make_unique<Journal>());
    } catch (const std::bad_alloc&) {
        return;  // The next record tries again, and begins with these changes if that fails too.
    }
    std::swap(done_.back(), open_);
    done_.back()->pack();
    undone_.clear();
}

void UndoHistory::settleOpenRecord() {
    // What the reactors of the undo command itself change must never become a record: the next
    // undo would take back only that, for ever.
    const bool isOwnCommand = depth_ == 1;
    if (isOwnCommand && !groupOpen_) {
        span_->absorb(*open_);
        closeSpan();
        joinLastRecord();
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

std::string_view UndoHistory::lastUndone() const {
    return titleOf(*undone_.back());
}

std::string_view UndoHistory::lastRedone() const {
    return titleOf(*done_.back());
}

Acad::ErrorStatus UndoHistory::moveRecord(Records& from, Records& to) {
    if (log_.isInTransaction()) {
        return Acad::eNotApplicable;
    }
    settleOpenRecord();
    if (from.empty()) {
        return Acad::eNothingToUndo;
    }
    to.reserve(to.size() + 1);
    log_.database().setModified(true);
    const std::vector<AcDbObjectId> turned = log_.swapState(*from.back());
    Journal& record = *from.back();
    const bool isHalfway = record.isHalfway;
    if (isHalfway && &to == &done_) {
        record.turnRound();
    }
    if (!isHalfway || &to == &done_) {
        to.push_back(std::move(from.back()));
        from.pop_back();
    }
    for (const AcDbObjectId id : turned) {
        if (AcDbObject* object = ObjectTable::peek(id)) {
            log_.database().objects().announceErased(*object);
        }
    }
    if (isHalfway) {
        throw RanOutHalfway();
    }
    return Acad::eOk;
}

void UndoHistory::setJoining(bool joining) {
    joining_ = joining;
    log_.newEpoch();
}

UndoHistory::Aside::Aside(UndoHistory& history)
    : history_(history), isOutermost_(!history.joining_ && !history.takingBack_) {
    if (isOutermost_) {
        history_.setJoining(true);
    }
}

UndoHistory::Aside::~Aside() {
    if (!isOutermost_) {
        return;
    }
    history_.closeSpan();
    history_.setJoining(false);
    if (!history_.isRecordOpen()) {
        history_.joinLastRecord();
    }
}
