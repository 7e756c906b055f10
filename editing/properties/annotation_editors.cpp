/*
 * Lets the user edit annotations in dialogs and writes back the difference. The editors with a
 * dialog here share one path: a first opening tests access and is closed again, the values shown
 * are kept beside an edited copy, and the object is opened anew after the dialog to take what
 * differs. Sections go to a service instead, which gets only the id. Nothing stays open while a
 * dialog runs, so the second opening can fail, and then nothing is written to the object.
 */
#include "editing/properties/annotation_editors.h"

#include <cstdint>
#include <optional>
#include <vector>

#include "annotations/dim_line/dim_line.h"
#include "annotations/dim_line/dim_line_refresh.h"
#include "annotations/dim_line/dim_text_table.h"
#include "annotations/section/section.h"
#include "annotations/section/section_mark.h"
#include "annotations/void_provision/void_provision.h"
#include "drawing/coordinates/floor_frame.h"
#include "drawing/styles/text_style_handler.h"
#include "editing/dialogs/void_provision_dialog.h"
#include "editing/properties/section_services.h"
#include "platform/host/database/open_object.h"
#include "platform/host/editor/command_line.h"
#include "platform/libraries/ser/dim_text_dialog.h"
#include "platform/libraries/ser/section_dialogs.h"
#include "store/variable_ids.h"

namespace {

template <class Object>
AcDbObjectPointer<Object> openForWrite(AcDbObjectId id) {
    // The pointer closes the object when it goes out of scope. Used as a bare condition, it is a
    // temporary that has closed again before the next statement.
    return AcDbObjectPointer<Object>(id, AcDb::kForWrite);
}

// Dimension lines.

int measureVariable(std::size_t index) {
    return Var::kFirstMeasureValue.plus(static_cast<int>(index));
}

DimTextRecord textsOf(const ZIRNDimLine& line) {
    DimTextRecord record;
    line.getTextPart(record.textTemplate, ZIRNDimLine::kWholeText);
    DimTextTable table = line.laidOutTexts();
    for (const DimTextTable::Row& row : table) {
        // The cells form one flat list, so every row must fill the full column count. With 3
        // columns, a second row of 2 items starts at 3, ends at 5 and is padded to 6; without that
        // the third row would slip one column to the left.
        const std::size_t rowEnd = record.cells.size() + table.columnCount();
        for (const DimTextItem& item : row) {
            record.cells.push_back({item.text, item.ruleUnder, item.ruleOver});
        }
        record.cells.resize(rowEnd);
    }
    for (std::size_t index = 0; index < record.measures.size(); ++index) {
        line.getStringVariable(measureVariable(index), record.measures[index]);
    }
    return record;
}

void writeTexts(ZIRNDimLine& line, const DimTextRecord& shown, const DimTextRecord& edited) {
    if (edited.cells != shown.cells) {
        // One state for each cell, padding included, in the same order in which `textsOf` has laid
        // them out.
        std::vector<std::uint16_t> states;
        for (const DimTextRecord::Cell& cell : edited.cells) {
            states.push_back((cell.ruleUnder ? CellState::kRuleUnder : 0) |
                             (cell.ruleOver ? CellState::kRuleOver : 0));
        }
        line.setCellStates(states);
    }
    for (std::size_t index = 0; index < edited.measures.size(); ++index) {
        if (edited.measures[index] != shown.measures[index]) {
            line.setStringVariable(measureVariable(index), edited.measures[index]);
        }
    }
}

// Section marks.

/// With floor levels, and a text style that the drawing has.
SectionMarkProperties asShown(SectionMarkProperties mark, const ITextStyleHandler& styles) {
    mark.lowerLevel = toFloorPoint({0, 0, mark.lowerLevel}).z;
    mark.upperLevel = toFloorPoint({0, 0, mark.upperLevel}).z;
    if (styles.indexOf(mark.textStyleName) == ITextStyleHandler::kNoStyle) {
        mark.textStyleName = styles.nameAt(styles.defaultIndex());
    }
    return mark;
}

/// The way back, on which what the user has left alone stays as it is stored.
SectionMarkProperties asStored(SectionMarkProperties edited, const SectionMarkProperties& shown,
                               const SectionMarkProperties& stored) {
    for (const auto level :
         {&SectionMarkProperties::lowerLevel, &SectionMarkProperties::upperLevel}) {
        // Comparing with the value shown spares an untouched level the way to the floor and back,
        // which could round it. With the floor at 2800, a stored 3000 is shown as 200: left at 200
        // it stays exactly 3000, changed to 300 it becomes 3100.
        edited.*level = edited.*level == shown.*level ? stored.*level : worldLevelOf(edited.*level);
    }
    if (edited.textStyleName == shown.textStyleName) {
        edited.textStyleName = stored.textStyleName;
    }
    return edited;
}

// Voids.

/// The owner text does not count: it follows from the disciplines.
bool hasSameEntries(const VoidProvisionData& first, const VoidProvisionData& second) {
    return first.shape == second.shape && first.length == second.length &&
           first.height == second.height && first.diameterOrWidth == second.diameterOrWidth &&
           first.disciplines == second.disciplines && first.existing == second.existing &&
           first.note == second.note;
}

}  // namespace

void editDimLineProperties(AcDbObjectId id) {
    // Asked before the dialog, so that the user does not type in vain on a line that cannot be
    // written.
    if (!openForWrite<ZIRNDimLine>(id)) {
        return;
    }
    const DimTextRecord shown = textsOf(*AcDbObjectPointer<ZIRNDimLine>(id));
    DimTextRecord edited = shown;
    if (ser_dimTextDialog(adsw_acadMainWnd(), edited) != IDOK) {
        return;
    }
    if (const auto line = openForWrite<ZIRNDimLine>(id)) {
        writeTexts(*line, shown, edited);
    }
}

void editSectionProperties(AcDbObjectId id) {
    // Only the answer is kept; the section is closed again before the service opens it by its id.
    const bool canChange = static_cast<bool>(openForWrite<ZIRNSection>(id));
    if (canChange && sectionServices().updateById) {
        sectionServices().updateById(id);
    }
}

void editSectionMarkById(AcDbObjectId id) {
    const auto styles = createTextStyleHandler();
    // The dialog belongs to the series library, so the text styles must have reached it first.
    if (!openForWrite<ZIRNSectionMark>(id) || !styles->publishToSeriesLibrary()) {
        return;
    }
    // Three sets are needed: `stored` in world levels, `shown` as the dialog starts, and `edited`.
    // Only `shown` tells what the user has touched.
    const SectionMarkProperties stored = AcDbObjectPointer<ZIRNSectionMark>(id)->getProperties();
    const SectionMarkProperties shown = asShown(stored, *styles);
    SectionMarkProperties edited = shown;
    if (ser_editSectionMarkDialog(adsw_acadMainWnd(), edited) != SectionDialog::kOk ||
        edited == shown) {
        return;
    }
    std::optional<AcGePoint3d> newReference;
    // A reference that has just been switched on has no place yet, so the user is asked for a
    // point. This comes before the mark is opened.
    if (edited.hasReference && !shown.hasReference && !edited.isPolygon) {
        const auto& ask = sectionServices().askReferencePoint;
        // Without a point the whole edit is dropped, the other changes in the dialog included.
        if (!ask || !(newReference = ask())) {
            return;
        }
    }
    if (const auto mark = openForWrite<ZIRNSectionMark>(id)) {
        AcGePoint3d reference;
        const bool hasReference = mark->getReferencePoint(reference);
        if (newReference || (hasReference && edited.referenceLevel != shown.referenceLevel)) {
            // A new point wins over the old one. When only the level has changed, x and y stay and
            // just the height below is replaced.
            reference = newReference.value_or(reference);
            reference.z = worldLevelOf(edited.referenceLevel);
            mark->setReferencePoint(reference);
        }
        mark->setProperties(asStored(edited, shown, stored));
    }
}

bool editVoidProvisionById(AcDbObjectId id, bool inXref) {
    VoidProvisionData shown;
    // The pointer lives only as long as this `if` and its `else`, so the provision is closed when
    // the dialog starts.
    if (const AcDbObjectPointer<ZIRNVoidProvision> provision{
            id, inXref ? AcDb::kForRead : AcDb::kForWrite}) {
        provision->getProvisionData(shown);
    } else {
        return false;
    }
    VoidProvisionDlg dialog(VoidProvisionDlg::Mode::kProperties);
    dialog.data = shown;
    // For a void in a reference, even a confirmed dialog counts as not edited.
    if (dialog.run() != IDOK || inXref) {
        return false;
    }
    if (!hasSameEntries(dialog.data, shown)) {
        if (const auto provision = openForWrite<ZIRNVoidProvision>(id)) {
            provision->setProvisionData(dialog.data);
        }
        // The provision has been closed by the end of the inner block. Confirming without a change
        // skips both the writing and this refresh, yet still returns true.
        refreshReferencingDimLines(id, /*applyFormat=*/false);
    }
    return true;
}
