#pragma once

#include <memory>
#include <vector>

#include "platform/host/error_status.h"

class ChangeLog;
class Journal;

/// What U takes back in one database: a record for each command or group that changed something.
/// What changes outside a record joins the last one.
class UndoHistory {
public:
    explicit UndoHistory(ChangeLog& log);
    ~UndoHistory();

    /// Nothing is recorded until a document turns this on. Either way the history starts empty.
    void setEnabled(bool enabled);
    bool isEnabled() const { return enabled_; }

    /// Around a command with its notifications, or a lock on another document. They nest, and the
    /// outermost pair makes the record.
    void beginRecord();
    void endRecord();

    /// Whether the open record holds a change. True when the memory does not suffice to tell.
    bool hasOpenChanges() const;

    /// A group keeps the record open across commands. Groups do not nest; `endGroup` answers
    /// false when none is open.
    void beginGroup();
    bool endGroup();
    bool isGroupOpen() const { return groupOpen_; }

    /// `eNothingToUndo` at either end, `eNotApplicable` inside a transaction. They may be called
    /// inside `beginRecord`; whatever else that command changes then joins the last record.
    Acad::ErrorStatus undo();
    Acad::ErrorStatus redo();
    std::size_t recordCount() const { return done_.size(); }

    /// Around saving and drawing: what changes meanwhile makes no record of its own. It joins the
    /// running command's if that has changed anything, else the last.
    class Aside {
    public:
        explicit Aside(UndoHistory& history);
        ~Aside();
        Aside(const Aside&) = delete;
        Aside& operator=(const Aside&) = delete;

    private:
        UndoHistory& history_;
        bool wasJoining_;
    };

private:
    friend class ChangeLog;
    using Records = std::vector<std::unique_ptr<Journal>>;

    /// Where images go now; null when nowhere.
    Journal* target();
    bool isRecordOpen() const { return depth_ > 0 || groupOpen_; }
    void closeRecord();
    void settleOpenRecord();
    void setJoining(bool joining);
    Acad::ErrorStatus moveRecord(Records& from, Records& to);

    ChangeLog& log_;
    std::unique_ptr<Journal> open_;
    Records done_;
    Records undone_;
    int depth_ = 0;
    bool enabled_ = false;
    bool groupOpen_ = false;
    bool joining_ = false;     ///< An `Aside` sends images to the last record.
    bool takingBack_ = false;  ///< The running command is an undo or redo.
};
