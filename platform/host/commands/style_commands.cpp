#include "platform/host/commands/property_prompts.h"
#include "platform/host/database/database.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/internal/built_in_command.h"
#include "platform/host/editor/internal/typed_values.h"

// STYLE and LINETYPE, which define text styles and linetypes.

namespace {

void defineTextStyle() {
    AcDbDatabase& drawing = currentDrawing();
    const std::string name = askWord("Text style: ");
    const std::string font = askWord("Font <txt>: ");
    const double height = askReal("Height, or 0 to leave it to each text <0>: ", 0.0);
    if (height < 0) {
        failCommand("The height cannot be negative.");
    }
    const double widthFactor = askPositiveReal("Width factor <1>: ", 1.0);
    const double obliquingAngle = askAngle("Obliquing angle <0>: ", 0.0);

    const AcDbObjectId id = recordNamed<AcDbTextStyleTableRecord>(drawing.textStyleTableId(), name);
    AcDbObjectPointer<AcDbTextStyleTableRecord> style(id, AcDb::kForWrite);
    require(style.openStatus(), "Cannot change the text style");
    style->setFileName(font.empty() ? "txt" : font);
    style->setTextSize(height);
    style->setXScale(widthFactor);
    style->setObliquingAngle(obliquingAngle);
    style.close();
    require(drawing.setTextstyle(id), "Cannot make the text style current");
}

std::vector<double> askDashes() {
    std::vector<double> dashes;
    for (const std::string& item :
         commaSeparated(askWord("Dashes, gaps negative, as in 12,-6: "))) {
        const std::optional<double> length = parseReal(item);
        if (!length) {
            failCommand('"' + item + "\" is not a length.");
        }
        dashes.push_back(*length);
    }
    return dashes;
}

void defineLinetype() {
    const AcDbDatabase& drawing = currentDrawing();
    const std::string name = askWord("Name of the linetype: ");
    std::vector<double> dashes = askDashes();

    const AcDbObjectId id = recordNamed<AcDbLinetypeTableRecord>(drawing.linetypeTableId(), name);
    if (id == drawing.byLayerLinetype() || id == drawing.byBlockLinetype() ||
        id == drawing.continuousLinetype()) {
        failCommand("The linetype \"" + acdbSymbolName(id) + "\" cannot be changed.");
    }
    const AcDbObjectPointer<AcDbLinetypeTableRecord> linetype(id, AcDb::kForWrite);
    require(linetype.openStatus(), "Cannot change the linetype");
    linetype->setDashes(std::move(dashes));
}

void editLinetypes() {
    while (true) {
        const std::string option = askKeyword("[?/Create/Set] <end>: ", "? Create Set", "");
        if (option == "Create") {
            defineLinetype();
        } else if (option == "Set") {
            require(currentDrawing().setCeltype(askLinetype(Inheritance::kAllowed)),
                    "Cannot make the linetype current");
        } else if (option == "?") {
            for (const AcDbObjectId id : recordsOf(currentDrawing().linetypeTableId())) {
                printLine(acdbSymbolName(id));
            }
        } else {
            return;
        }
    }
}

const BuiltInCommands kCommands{{"STYLE", defineTextStyle}, {"LINETYPE", editLinetypes}};

}  // namespace
