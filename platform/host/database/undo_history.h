#pragma once

#include <memory>
#include <string>
#include <string_view>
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
    /// The record gets the name of the command, if it is one.
    void endRecord(std::string command = {});

    /// Whether the open record holds a change. True when the memory does not suffice to tell.
    bool hasOpenChanges() const;

    /// A group keeps the record open across commands. Groups do not nest; `endGroup` answers
    /// false when none is open.
    void beginGroup();
    bool endGroup();
    bool isGroupOpen() const { return groupOpen_; }

    /// `eNothingToUndo` at either end, `eNotApplicable` inside a transaction. What else the calling
    /// command changes joins the last record. They throw `std::bad_alloc`; halfway, its text says
    /// so.
    Acad::ErrorStatus undo();
    Acad::ErrorStatus redo();
    std::size_t recordCount() const { return done_.size(); }
    /// What `undo` has just taken back or `redo` has brought back, for the user to read.
    std::string_view lastUndone() const;
    std::string_view lastRedone() const;

    /// Around saving, drawing and whatever a module keeps for itself: what changes meanwhile makes
    /// no record of its own, and leaves redo alone. It joins the running command's if that changes
    /// anything besides, else the last. What is made meanwhile stays: taken back and made anew, it
    /// would be there twice after a redo.
    class Aside {
    public:
        explicit Aside(UndoHistory& history);
        ~Aside();
        Aside(const Aside&) = delete;
        Aside& operator=(const Aside&) = delete;

    private:
        UndoHistory& history_;
        bool isOutermost_;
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
    /// Parts what was done aside from what the running command has changed.
    void closeSpan();
    void dropUnchanged(Journal& journal);
    void joinLastRecord();
    Acad::ErrorStatus moveRecord(Records& from, Records& to);

    ChangeLog& log_;
    std::unique_ptr<Journal> open_;
    std::unique_ptr<Journal> span_;   ///< Of the `Aside` that is open.
    std::unique_ptr<Journal> aside_;  ///< Of those that the open record has seen end.
    Records done_;
    Records undone_;
    int depth_ = 0;
    bool enabled_ = false;
    bool groupOpen_ = false;
    bool joining_ = false;     ///< An `Aside` is open.
    bool takingBack_ = false;  ///< The running command is an undo or redo, and all else is aside.
};
