// Lets the scripts of tests set and print what no command of the product shows. Load it after the
// product.

#include "drawing/appending.h"
#include "drawing/text/messages.h"
#include "drawing/text/text_conversion.h"
#include "drawing/walkers.h"
#include "gs/hide/hide_model_store.h"
#include "parts/warnings.h"
#include "pathway/segment/segment.h"
#include "platform/host/database/database.h"
#include "platform/host/database/xref/xref.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/command_stack.h"
#include "platform/host/editor/documents.h"
#include "platform/host/editor/dynamic_linker.h"
#include "platform/host/editor/prompts.h"
#include "platform/libraries/qgeom/building.h"
#include "platform/windows/paths.h"
#include "project/project.h"
#include "project/viewports/viewport_options.h"
#include "project/warning_indicator.h"
#include "project/working_drawing.h"
#include "tests/support/product/test_part.h"

namespace {

constexpr std::string_view kCommandGroup = "ProductTest";
// Shared by setProjectValues and printProject, so that the one looks for the kind the other has
// stored.
constexpr int kFormatKind = 4;

ZIRNProject& project() {
    // Dereferenced unchecked: the current database must have a project, which is one reason for
    // loading the product first.
    return *ZIRNProject::ofDatabase();
}

// Visits the entities of model space that cast to Part and skips the rest. The visitor gets a
// const reference to an entity opened by the loop, so it should not keep it.
template <class Part, class Visit>
void forEach(const AcDbDatabase& database, Visit visit) {
    const AcDbObjectPointer<AcDbBlockTableRecord> modelSpace(database.modelSpaceId());
    for (const auto entity : BlockRecordWrapperEx(*modelSpace)) {
        if (const Part* part = Part::cast(entity.get())) {
            visit(*part);
        }
    }
}

void append(AcDbEntity* entity) {
    // The id exists only because appendToModelSpace wants somewhere to put it; the status alone is
    // used.
    if (AcDbObjectId id; appendToModelSpace(id, entity) != Acad::eOk) {
        acedFailCommand("Cannot add the part");
    }
}

/// A round supply duct of 1000 along X.
void addDuct() {
    AcGePoint3d start;
    if (acedGetPoint(nullptr, "Start: ", start) != RTNORM) {
        return;
    }
    // The segment takes two end points and a normal: a start at 500,0,0 gives an end at 1500,0,0.
    const auto duct = acdbNewObject<ZIRNPathwaySegment>(start, start + AcGeVector3d(1000, 0, 0),
                                                        AcGeVector3d::kZAxis);
    duct->setSerieSelection(1, SystemType::kSupplyAir, SerieKey());
    duct->setDuctSize({SizeShape::kRound, 200, 200});
    append(duct.get());
}

void addDamper() {
    const auto part = acdbNewObject<TestPart>('M');
    part->setSerieId(u"DA1");
    part->setProductKey("DMP-R-200");
    part->setDescription(u"Tuloilma ä");
    // 70000 does not fit in 16 bits, so a store that narrowed the numbers would show in what
    // TSTDAMPERS prints.
    part->setShape(std::vector<std::int32_t>{130, 0, 70000});
    append(part.get());
}

void printDampers() {
    forEach<TestPart>(*acdbWorkingDatabase(), [](const TestPart& part) {
        // Ends without a line break; the shape's numbers and the break follow in separate calls. A
        // damper from addDamper ends its line with " 130 0 70000", and one with an empty shape
        // ends at the last bar.
        printMessage("damper %s|%s|%s|", part.serieId(), part.description(),
                     part.composedProductCode());
        for (const int value : part.shape()) {
            printMessage(" %d", value);
        }
        printMessage("\n");
    });
}

/// Leaves of each duct, those of external references too, a line from its start along X: in the
/// plan of the current viewport. The references must lie at the origin.
void hideDucts() {
    double length = 0;
    if (acedGetReal("Length: ", length) != RTNORM) {
        return;
    }
    // Fetched once ahead of the loops, so that all lines are stored for the same viewport.
    const int viewport = getCurrentViewportRecord(/*follow=*/false, /*create=*/true);
    // The graph also holds the current drawing, as its root node, so its own ducts need no
    // separate pass.
    for (const AcDbXrefGraphNode& node : acedGetCurDwgXrefGraph()) {
        forEach<ZIRNPathwaySegment>(*node.database, [&](const ZIRNPathwaySegment& duct) {
            // A new model for each duct, in the coordinates of the duct's own database. No
            // reference transform is applied, hence the rule about the origin. With a length of
            // 400, a duct that starts at x 1000 gets a line to x 1400.
            GeometryModel line;
            gm_addLine(line, LineKind::kOutline, duct.startPoint(),
                       duct.startPoint() + AcGeVector3d(length, 0, 0));
            // The store is that of the current project, even for a duct that lives in a referenced
            // database.
            project().hideModelStore().storeModel(&duct, viewport, {0, 0, -1}, line, {});
        });
    }
}

void printHideModelSize() {
    // Serialises the whole store just to measure it, so the number is the size of the saved form,
    // not of the memory in use.
    printLine(formatText("hide models: %zu bytes", project().hideModelStore().save().size()));
}

/// Saves the drawing that was opened first, whichever is current.
void saveFirstDrawing() {
    AcApDocument* first = acDocManager()->documents().front();
    // Saves under the document's own name, handed over as a copy.
    if (acDocManager()->saveDocument(first, std::string(first->fileName())) != Acad::eOk) {
        acedFailCommand("Cannot save");
    }
}

void setProjectValues() {
    DimensionTextFormat format;
    format.kind = kFormatKind;
    project().setDimensionFormat(format);
    project().setSecondName(u"Annex");
}

/// Takes a number from the counter.
void printProject() {
    DimensionTextFormat format;
    // Changes the project as well as showing it: nextCounter hands out a number at each run, so
    // two runs print different lines.
    printLine(formatText("guid %s", project().drawingGuid()));
    printLine(formatText("project %s|%s, counter %d, main viewport %d, format %d, connection %d",
                         project().projectName(), project().secondName(), project().nextCounter(),
                         project().mainViewportNumber(),
                         int{project().getDimensionFormat(kFormatKind, format)},
                         isConnectedToCurrentProject()));
    // Gives a line such as "2 systems: A; B;", with the number first and a semicolon after each
    // name.
    std::string names = formatText("%zu systems:", project().systems().size());
    for (std::size_t index = 0; index < project().systems().size(); ++index) {
        names += " " + wideToAstr(project().systemName(index)) + ";";
    }
    printLine(names);
}

void addCollision() {
    addCollisionWarning({1, 0, 0}, 3, 2, {});
}

void printWarningButton() {
    // Has to come before the button is examined, or changes still on their way would be missing
    // from the count.
    waitForWarningIndicator();
    const auto button = findToolbarButton(kWarningButtonTag);
    if (!button) {
        return acedFailCommand("No warning button");
    }
    const auto changes = button->bitmapChanges();
    // The last change is the bitmap now shown. The test for an empty list guards back(), which
    // needs at least one element.
    printLine(
        formatText("button: %zu changes, shows %s", changes.size(),
                   changes.empty() ? "nothing" : win::fileNameOf(changes.back().smallBitmap)));
}

// A new row is all that a further command needs: the init branch registers each row, with its name
// as both the global and the local one.
constexpr std::pair<std::string_view, AcRxFunctionPtr> kCommands[] = {
    {"TSTDUCT", addDuct},
    {"TSTDAMPER", addDamper},
    {"TSTDAMPERS", printDampers},
    {"TSTHIDE", hideDucts},
    {"TSTHIDESIZE", printHideModelSize},
    {"TSTSAVEFIRST", saveFirstDrawing},
    {"TSTSETPROJECT", setProjectValues},
    {"TSTPROJECT", printProject},
    {"TSTCOLLISION", addCollision},
    {"TSTBUTTON", printWarningButton},
};

}  // namespace

MODULE_EXPORT AcRx::AppRetCode acrxEntryPoint(AcRx::AppMsgCode message, void* /*packet*/) {
    if (message == AcRx::kInitAppMsg) {
        // The class is registered and linked into the hierarchy before the commands, because
        // TSTDAMPER creates a TestPart.
        TestPart::rxInit();
        acrxBuildClassHierarchy();
        for (const auto& [name, function] : kCommands) {
            acedRegCmds()->addCommand(kCommandGroup, name, name, ACRX_CMD_MODAL, function);
        }
    } else if (message == AcRx::kUnloadAppMsg) {
        // The commands go first, so that none can create a TestPart after its class has been
        // deleted.
        acedRegCmds()->removeGroup(kCommandGroup);
        deleteAcRxClass(TestPart::desc());
    }
    return AcRx::kRetOK;
}

MODULE_EXPORT int acrxGetApiVersion() {
    return kHostApiVersion;
}
