#pragma once

#include <string>
#include <vector>

class AcApDocument;

/// The span of one command with its notifications. It holds the command's document, makes one undo
/// record of all changes there, and lets no transaction or lock of the command outlast it. With the
/// outermost command of a document goes the pickfirst set, unless that command has set it, and
/// after a throw all objects there are closed.
class CommandBracket {
public:
    /// Without a document nothing is held: such a command may open and close drawings.
    CommandBracket(std::string command, AcApDocument* document);
    ~CommandBracket();
    CommandBracket(const CommandBracket&) = delete;
    CommandBracket& operator=(const CommandBracket&) = delete;

    /// Aborts the transactions and releases the locks that were added since the start, closes what
    /// a throw has left open, and reports them.
    void releaseLeftovers() const;
    /// Whether anything has, also in a notification.
    bool hasThrown() const;
    /// So far, and as far as U would take back.
    bool hasChangedDrawing() const;
    /// Loads and drops what the edited references ask for. An inner command leaves that to the
    /// outermost of its document, which may hold something of their drawings.
    void resolveReferences() const;

private:
    struct Holdings {
        const AcApDocument* document = nullptr;
        int transactions = 0;
        int locks = 0;
    };

    Holdings holdingsAtStart(const AcApDocument* document) const;
    bool isOutermostOf(const AcApDocument& document) const;

    std::string command_;
    AcApDocument* document_;
    std::vector<Holdings> atStart_;
    unsigned exceptionsAtStart_;
};
