// DXFOUT.

#include "platform/host/database/dxf/dxf_out.h"
#include "platform/host/editor/internal/built_in_command.h"
#include "platform/host/editor/viewports.h"

namespace {

void writeDxf() {
    const std::string file = askFileToWrite("File name: ", ".dxf");
    // Must come before the writing, which is given only the database: the viewports have to be in
    // its table by then.
    require(acedVports2VportTableRecords(), "Cannot write " + file);
    if (writeDxfFile(currentDrawing(), file) != Acad::eOk) {
        failCommand({});
    }
}

const BuiltInCommands kCommands{{"DXFOUT", writeDxf}};

}  // namespace
