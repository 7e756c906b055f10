#include "platform/host/editor/internal/command_bracket.h"

#include "platform/host/barrier.h"
#include "platform/host/database/database.h"
#include "platform/host/database/internal/object_table.h"
#include "platform/host/database/transaction_manager.h"
#include "platform/host/database/undo_history.h"
#include "platform/host/database/xref/xref.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/internal/document_state.h"
#include "platform/host/editor/internal/editor_state.h"

#include <new>
#include <utility>

namespace {

/// Where there is no memory for the text, the work goes on without it.
template <class MakeText>
void tell(MakeText makeText) {
    try {
        printLine(makeText());
    } catch (const std::bad_alloc&) {}
}

}  // namespace

CommandBracket::CommandBracket(std::string command, AcApDocument* document)
    : command_(std::move(command)),
      document_(document),
      exceptionsAtStart_(reportedExceptionCount()) {
    for (const AcApDocument* open : acDocManager()->documents()) {
        atStart_.push_back(
            {open, open->transactionManager()->numActiveTransactions(), open->lockCount()});
    }
    editorState().running.push_back({command_});
    if (document_) {
        ++document_->commandCount_;
        document_->database()->undoHistory().beginRecord();
    }
}

CommandBracket::~CommandBracket() {
    releaseLeftovers();
    if (document_) {
        document_->database()->undoHistory().endRecord(std::move(command_));
        DocumentState& state = document_->state();
        if (--document_->commandCount_ == 0 && !std::exchange(state.pickfirstIsNew, false)) {
            state.pickfirst.clear();
        }
    }
    editorState().running.pop_back();
    if (editorState().running.empty()) {
        editorState().nextPrompt = {};
    }
}

void CommandBracket::releaseLeftovers() const {
    for (const auto& document : acDocManager()->documents_) {
        const Holdings before = holdingsAtStart(document.get());
        AcDbTransactionManager& transactions = *document->transactionManager();
        for (int open = transactions.numActiveTransactions(); open > before.transactions; --open) {
            transactions.abortTransaction();
            tell([&] { return command_ + " left a transaction open; it was aborted."; });
        }
        while (document->lockCount() > before.locks) {
            acDocManager()->unlockDocument(document.get());
            tell([&] {
                return command_ + " left " + document->fileName() + " locked; it was released.";
            });
        }
        if (hasThrown() && isOutermostOf(*document) && document->database()->objects().closeAll()) {
            tell([&] { return command_ + " left objects open; they were closed."; });
        }
    }
}

bool CommandBracket::hasThrown() const {
    return reportedExceptionCount() != exceptionsAtStart_;
}

/// What another command holds or has locked, it may have open.
bool CommandBracket::isOutermostOf(const AcApDocument& document) const {
    return document.lockCount_ == 0 && document.commandCount_ == (&document == document_ ? 1 : 0);
}

bool CommandBracket::hasChangedDrawing() const {
    return document_ && document_->database()->undoHistory().hasOpenChanges();
}

void CommandBracket::resolveReferences() const {
    if (document_ && document_->commandCount_ == 1) {
        behindBarrier(Callee::named("achost"), "loading references",
                      [&] { resolveChangedXrefs(*document_->database()); });
    }
}

CommandBracket::Holdings CommandBracket::holdingsAtStart(const AcApDocument* document) const {
    for (const Holdings& holdings : atStart_) {
        if (holdings.document == document) {
            return holdings;
        }
    }
    return {};
}
