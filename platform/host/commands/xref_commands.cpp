// XREF.

#include "platform/host/commands/placing.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/clone/write_block.h"
#include "platform/host/database/database.h"
#include "platform/host/database/xref/xref.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/internal/built_in_command.h"
#include "platform/windows/paths.h"

namespace {

/// Drawings of several trades may have one name.
AcDbObjectId attachNew(const std::string& file) {
    // The block is named after the file. If that name is taken, say by a plan.dwg from another
    // folder, a free one is used and the user is told what holds the first.
    AcDbDatabase& drawing = currentDrawing();
    const std::string name = win::stemOf(file);
    const std::string freeName =
        freeBlockName(*AcDbObjectPointer<AcDbBlockTable>(drawing.blockTableId()), name);
    AcDbObjectId block;
    require(acdbAttachXref(drawing, file, freeName, block), "Cannot attach " + file);
    if (freeName != name) {
        // An empty answer means that the block of that name is no external reference.
        const std::string other = xrefFileOf(acdbSymbolId(drawing.blockTableId(), name));
        printLine("Attached as " + freeName + ": " + name + " is " +
                  (other.empty() ? "a block of the drawing" : other) + ".");
    }
    return block;
}

/// A file that is attached already only gets one more reference.
void attach() {
    const std::string file = askFileName("File name: ", ".dwg");
    // The placement is asked before anything is attached, so cancelling here leaves no reference
    // behind.
    const AcGeMatrix3d placement = askPlacement();
    // The search goes by file and not by block name, since the block may have been given another
    // name.
    const AcDbObjectId attached = xrefShowing(currentDrawing(), file);
    placeReference(attached.isNull() ? attachNew(file) : attached, placement);
}

const char* wordFor(AcDb::XrefStatus status) {
    switch (status) {
        case AcDb::kXrfResolved:
            return "loaded";
        case AcDb::kXrfUnloaded:
            return "unloaded";
        case AcDb::kXrfFileNotFound:
            return "not found";
        default:
            return "cannot be loaded";
    }
}

void listReferences() {
    for (const AcDbXrefGraphNode& node : xrefGraphOf(currentDrawing())) {
        if (!node.btrId.isNull()) {
            // The block of a nested reference lives in the database of the drawing that refers to
            // it, not in the current one.
            const bool isNested = node.btrId.database() != &currentDrawing();
            printLine(node.name + "  " + xrefFileOf(node.btrId) + "  " + wordFor(node.xrefStatus) +
                      (isNested ? ", nested" : ""));
        }
    }
}

// Reload, Unload and Detach differ only in the function that is passed in; `verb` serves the error
// message.
void changeReference(Acad::ErrorStatus (*change)(AcDbObjectId), const std::string& verb) {
    const std::string name = askWord("Name of the reference: ");
    const AcDbObjectId block = acdbSymbolId(currentDrawing().blockTableId(), name);
    // An ordinary block has no reference file, so it is refused here and never reaches `change`.
    if (xrefFileOf(block).empty()) {
        failCommand("There is no external reference " + name + ".");
    }
    require(change(block), "Cannot " + verb + " " + name);
}

void manageReferences() {
    const std::string option = askKeyword("[Attach/Reload/Unload/Detach/List] <Attach>: ",
                                          "Attach Reload Unload Detach List", "Attach");
    if (option == "Attach") {
        attach();
    } else if (option == "Reload") {
        changeReference(acdbReloadXref, "reload");
    } else if (option == "Unload") {
        changeReference(acdbUnloadXref, "unload");
    } else if (option == "Detach") {
        changeReference(acdbDetachXref, "detach");
    } else {
        listReferences();
    }
}

const BuiltInCommands kCommands{{"XREF", manageReferences}};

}  // namespace
