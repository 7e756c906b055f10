/*
 * Adds, deletes, lists and switches the paper layouts of the current drawing. A layout is a pair
 * of objects that hold each other's ids: an entry in the layout dictionary and a block record with
 * the content of the paper. Adding gets the block first, then makes the layout with the block's id
 * and at last writes the layout's id back into the block. Deleting erases the content, the layout
 * and mostly the block too within one transaction, so that a refusal brings everything back.
 */
#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/dictionary.h"
#include "platform/host/database/entities/layout.h"
#include "platform/host/database/transaction_manager.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/internal/built_in_command.h"
#include "platform/host/editor/internal/layouts.h"
#include "platform/host/editor/viewports.h"
#include "platform/windows/code_pages.h"

namespace {

using Layout = AcDbObjectPointer<AcDbLayout>;
using Block = AcDbObjectPointer<AcDbBlockTableRecord>;

constexpr std::string_view kCannotAdd = "Cannot add the layout";
constexpr std::string_view kCannotDelete = "Cannot delete the layout";

/// Open for write. The first paper of a drawing is never erased, so it is used again when free.
Block newPaper() {
    const AcDbDatabase& drawing = currentDrawing();
    // The drawing's own paper space block is free when its layout no longer opens. deleteLayout
    // brings that about, since it erases the layout but keeps this block.
    if (!Layout(Block(drawing.paperSpaceId())->getLayoutId())) {
        return Block(drawing.paperSpaceId(), AcDb::kForWrite);
    }
    const AcDbObjectPointer<AcDbBlockTable> table(drawing.blockTableId(), AcDb::kForWrite);
    require(table.openStatus(), kCannotAdd);
    std::string name;
    // The empty name forces the first round. If the names with 0 and 1 are taken, the loop ends
    // with 2.
    for (int number = 0; name.empty() || table->has(name); ++number) {
        name = std::string(kPaperSpaceName) + std::to_string(number);
    }
    Block paper = acdbNewObject<AcDbBlockTableRecord>();
    paper->setName(name);
    require(table->add(paper.get()), kCannotAdd);
    return paper;
}

void addLayout(const std::string& name) {
    if (name.empty() || win::equalsIgnoringCase(name, kModelLayoutName) ||
        !acLayoutManager()->findLayoutNamed(name).isNull()) {
        failCommand("A new layout cannot be named \"" + name + "\".");
    }
    const std::vector<AcDbObjectId> others = paperLayouts(currentDrawing());
    // One more than the last layout has: after 3 comes 4, and the first layout gets 1. This relies
    // on paperLayouts putting the highest tab order last.
    const int tab = others.empty() ? 1 : Layout(others.back())->tabOrder() + 1;
    const AcDbObjectPointer<AcDbDictionary> layouts(currentDrawing().layoutDictionaryId(),
                                                    AcDb::kForWrite);
    require(layouts.openStatus(), kCannotAdd);
    const Block paper = newPaper();
    require(paper.openStatus(), kCannotAdd);
    const Layout layout = acdbNewObject<AcDbLayout>(name, paper->objectId(), tab);
    AcDbObjectId id;
    // The layout gets its id by entering the dictionary, so the block can be linked to it only
    // after this call.
    require(layouts->setAt(name, layout.get(), id), kCannotAdd);
    paper->setLayoutId(id);
}

// The object is closed again on return, before deleteLayout ends or aborts its transaction. One
// that does not open gives its open status, which counts as a refusal there.
Acad::ErrorStatus eraseEvenOnLockedLayer(AcDbObjectId id) {
    const AcDbObjectPointer<AcDbObject> object(id, AcDb::kForWrite, false, true);
    return object ? object->erase() : object.openStatus();
}

void deleteLayout(const std::string& name) {
    const AcDbObjectId layout = acLayoutManager()->findLayoutNamed(name);
    if (layout.isNull()) {
        failCommand("There is no layout \"" + name + "\".");
    }
    if (paperLayouts(currentDrawing()).size() == 1) {
        failCommand("The last layout cannot be deleted.");
    }
    const AcDbObjectId paper = Layout(layout)->getBlockTableRecordId();
    // The content comes first, then the layout, then the block that held it all. The drawing's own
    // paper space block is not added, so it stays behind empty for newPaper.
    AcDbObjectIdArray doomed = Block(paper)->memberIds();
    doomed.append(layout);
    if (paper != currentDrawing().paperSpaceId()) {
        doomed.append(paper);
    }
    // All or nothing: a proxy on the paper refuses to be erased.
    AcDbTransactionManager& transactions = *currentDrawing().transactionManager();
    transactions.startTransaction();
    for (const AcDbObjectId id : doomed) {
        if (const Acad::ErrorStatus status = eraseEvenOnLockedLayer(id); status != Acad::eOk) {
            // This has to come before require, which leaves the function by an exception and would
            // leave the transaction open.
            transactions.abortTransaction();
            require(status, kCannotDelete);
        }
    }
    transactions.endTransaction();
}

void layout() {
    // The list is dealt with before the name is asked for, since it needs none.
    const std::string option = askKeyword("Layout [New/Set/Delete/?]: ", "New Set Delete ?");
    if (option == "?") {
        for (const AcDbObjectId id : paperLayouts(currentDrawing())) {
            printLine(Layout(id)->layoutName());
        }
        return;
    }
    const std::string name = askWord("Name of the layout: ");
    if (option == "New") {
        addLayout(name);
    } else if (option == "Delete") {
        deleteLayout(name);
    } else {
        require(acLayoutManager()->setCurrentLayout(name), "Cannot show the layout " + name);
    }
}

const BuiltInCommands kCommands{{"LAYOUT", layout}};

}  // namespace
