// XREF.

#include "platform/host/commands/placing.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/xref/xref.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/internal/built_in_command.h"
#include "platform/windows/paths.h"

namespace {

/// Empty for a block that is no reference.
std::string attachPathOf(AcDbObjectId block) {
    std::string path;
    const AcDbObjectPointer<AcDbBlockTableRecord> record(block);
    if (record && record->isFromExternalReference()) {
        record->pathName(path);
    }
    return path;
}

/// A file that is attached already only gets one more reference.
void attach() {
    const std::string file = askFileName("File name: ", ".dwg");
    const AcGeMatrix3d placement = askPlacement();
    const std::string name = win::stemOf(file);
    AcDbObjectId block = acdbSymbolId(currentDrawing().blockTableId(), name);
    if (block.isNull()) {
        require(acdbAttachXref(currentDrawing(), file, name, block), "Cannot attach " + file);
    } else if (!win::isSamePath(attachPathOf(block), file)) {
        failCommand("Cannot attach " + file + ": the drawing has another block " + name + ".");
    }
    placeReference(block, placement);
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
            const bool isNested = node.btrId.database() != &currentDrawing();
            printLine(node.name + "  " + attachPathOf(node.btrId) + "  " +
                      wordFor(node.xrefStatus) + (isNested ? ", nested" : ""));
        }
    }
}

void changeReference(Acad::ErrorStatus (*change)(AcDbObjectId), const std::string& verb) {
    const std::string name = askWord("Name of the reference: ");
    const AcDbObjectId block = acdbSymbolId(currentDrawing().blockTableId(), name);
    if (attachPathOf(block).empty()) {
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
