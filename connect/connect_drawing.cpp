/*
 * Connects the current drawing to a project in two stages: the project takes the drawing in, then
 * the drawing gets its styles, floor origin and project record. connectDrawing() makes the checks,
 * runs both stages and answers a ConnectResult, which describe() turns into a sentence.
 * connectCommand() collects the arguments and turns them into world coordinates before the call.
 * storeProject() looks the drawing up in the project again, so the entry into the project has to
 * come before it.
 */
#include "connect/connect_drawing.h"

#include "drawing/appending.h"
#include "drawing/coordinates/floor_frame.h"
#include "drawing/coordinates/user_coordinates.h"
#include "platform/host/database/database.h"
#include "platform/host/database/dictionary.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/command_stack.h"
#include "platform/host/editor/documents.h"
#include "platform/host/editor/dynamic_linker.h"
#include "platform/host/editor/prompts.h"
#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/util/file_names.h"
#include "platform/libraries/zor/project_link.h"
#include "platform/windows/files.h"
#include "project/database_record.h"
#include "project/dwg_project.h"
#include "project/floor_origin.h"
#include "store/variable_ids.h"

namespace {

/// Without a record, also when the drawing had one: name, number and systems are stored only when
/// a record is made.
bool prepareDictionary(AcDbDatabase& database) {
    // An existing project dictionary stays, with whatever else it holds; just the project record
    // is taken out. The values of that record must have been loaded by then, which
    // connectDrawing() does before it changes anything.
    if (const AcDbObjectPointer<AcDbDictionary> old{findProjectDictionary(&database),
                                                    AcDb::kForWrite}) {
        old->remove(kProjectRecordKey);
        return true;
    }
    const AcDbObjectPointer<AcDbDictionary> namedObjects{database.namedObjectsDictionaryId(),
                                                         AcDb::kForWrite};
    const auto dictionary = acdbNewObject<AcDbDictionary>();
    AcDbObjectId id;
    return namedObjects &&
           namedObjects->setAt(kProjectDictionaryKey, dictionary.get(), id) == Acad::eOk;
}

bool appendFloorOrigin(int floorId, const AcGePoint3d& position, const AcGeVector3d& xDirection) {
    const auto origin = acdbNewObject<ZIRNFloorOrigo>();
    origin->setFloorId(static_cast<std::int16_t>(floorId));
    origin->setPosition(position);
    origin->setXDirection(xDirection);
    AcDbObjectId id;
    return appendToModelSpace(id, origin.get()) == Acad::eOk;
}

/// What the drawing has under that name already stays as it is.
template <class Record, class Fill>
bool addMissingRecord(AcDbObjectId tableId, std::string_view name, Fill fill) {
    const AcDbObjectPointer<AcDbSymbolTable> table{tableId, AcDb::kForWrite};
    if (!table || name.empty() || table->has(name)) {
        // An empty name, or one that the table has already, counts as success because there is
        // nothing to add. The result is false here just when the table could not be opened.
        return static_cast<bool>(table);
    }
    const auto record = acdbNewObject<Record>();
    record->setName(name);
    fill(*record);
    return table->add(record.get()) == Acad::eOk;
}

bool addProjectStyles(AcDbDatabase& database) {
    const CatalogueContent& content = Catalogue::current().content();
    for (const LinetypeRow& row : content.linetypes) {
        const auto fill = [&row](AcDbLinetypeTableRecord& linetype) {
            linetype.setComments(row.description);
            linetype.setDashes(row.dashes);
        };
        if (!addMissingRecord<AcDbLinetypeTableRecord>(database.linetypeTableId(), row.name,
                                                       fill)) {
            return false;
        }
    }
    // The catalogue gives the name of the project's text style but the font file comes from the
    // drawing's current text style. When that style cannot be opened, the font name is left empty.
    const AcDbObjectPointer<AcDbTextStyleTableRecord> current{database.textstyle()};
    const std::string font = current ? current->fileName() : std::string();
    return addMissingRecord<AcDbTextStyleTableRecord>(
        database.textStyleTableId(), content.drawingDefaults.textStyle,
        [&font](AcDbTextStyleTableRecord& style) { style.setFileName(font); });
}

/// A drawing belongs to one project: were it listed in two, a look-up might find either.
bool leaveOtherProjects(std::string_view drawingPath) {
    // The path is copied before the other entries go, because the look-up below may settle on
    // another project file. Success means that looking up the drawing by its path alone leads back
    // to the project that was just chosen.
    const ustr chosen = vyp_projectFilePath();
    vyp_leaveOtherProjects(drawingPath);
    return vyp_lookupDrawing(nullptr, drawingPath) &&
           FileNamesAreSame(vyp_projectFilePath(), chosen);
}

bool storeProject(ZIRNProject& project) {
    // The binding may still hold what was found before the drawing was entered in the project. It
    // is forgotten first, so that the look-up that follows gives the new entry, from which the
    // name and the number are taken.
    findDatabaseRecord()->binding.forget();
    project.lookupProjectDrawing();
    const auto entry = findDatabaseRecord()->binding.entry();
    if (!entry) {
        return false;
    }
    project.record().projectName = entry->projectName;
    project.record().drawingNumber = entry->number;
    project.takeProjectPoints();
    // The three variables may have been loaded from the record of an earlier connection. They are
    // erased before refreshDefaults(), so that the old project's systems and paths are not there
    // when it runs.
    project.variables().erase(Var::kSystemNames);
    project.variables().erase(Var::kProjectFile);
    project.variables().erase(Var::kProjectFolder);
    project.refreshDefaults();
    // Reading the record back right after writing it makes success depend on a record that can be
    // loaded, not just on one that was written.
    return project.storeToDrawing(true) && project.loadFromDrawing();
}

/// Another program may make it at the same time.
bool makeProjectIfMissing(const std::string& file) {
    return win::fileExists(file) || vyp_createProject(file) || win::fileExists(file);
}

/// Enter takes the default.
bool isAnswered(int answer) {
    return answer == RTNORM || answer == RTNONE;
}

}  // namespace

const char* describe(ConnectResult result) {
    switch (result) {
        case ConnectResult::kConnected:
            return "The drawing is connected.";
        case ConnectResult::kNotCurrent:
            return "Only the current drawing can be connected.";
        case ConnectResult::kUnnamed:
            return "Save the drawing under its name first.";
        case ConnectResult::kHasFloorOrigin:
            return "The drawing has a floor origin already. ZIRNDPRJ disconnects it.";
        case ConnectResult::kUnreadableProjectData:
            return "The drawing has project data of another release.";
        case ConnectResult::kCannotCreateProject:
            return "The project cannot be created.";
        case ConnectResult::kRefusedByProject:
            return "The project cannot be read or written, or has no such floor.";
        // Leaves the switch for the return at the end, so that the function gives a sentence on
        // every path.
        case ConnectResult::kCannotWriteDrawing:
            break;
    }
    return "The drawing cannot be changed.";
}

ConnectResult connectDrawing(AcDbDatabase* database, std::string_view projectName, int floorId,
                             const AcGePoint3d& position, const AcGeVector3d& xDirection) {
    const AcApDocument* document = curDoc();
    // The database must be that of the current document and the working one too. Later steps such
    // as appendToModelSpace() and findDatabaseRecord() are given no database, so they could not be
    // told to use another.
    if (!document || document->database() != database || database != acdbWorkingDatabase()) {
        return ConnectResult::kNotCurrent;
    }
    if (!document->isNamed()) {
        return ConnectResult::kUnnamed;
    }
    if (!floorOriginId(database).isNull()) {
        return ConnectResult::kHasFloorOrigin;
    }
    // Options, counter and hide models of an earlier connection go into the new record.
    ZIRNProject& project = *ZIRNProject::ofDatabase(database);
    std::int32_t stamp = 0;
    bool legacy = false;
    // A failed load alone is no error, since a drawing that was never connected has nothing to
    // load. It becomes one when a data version can still be read: then there is project data, and
    // going on would replace it.
    if (!project.loadFromDrawing() && getDrawingDataVersion(database, stamp, legacy)) {
        return ConnectResult::kUnreadableProjectData;
    }
    const std::optional<std::string> projectFile = vyp_projectFileNamed(projectName);
    if (!projectFile || !makeProjectIfMissing(*projectFile)) {
        return ConnectResult::kCannotCreateProject;
    }
    // The entry comes first, because leaveOtherProjects() takes the current project file as the
    // chosen one and expects to find the drawing there. Up to this point the drawing itself has
    // not been changed, so a refusal by the project leaves it as it was.
    if (!vyp_enterDrawing(*projectFile, document->fileName(), floorId) ||
        !leaveOtherProjects(document->fileName())) {
        return ConnectResult::kRefusedByProject;
    }
    // Each step runs just when the one before it succeeded. prepareDictionary() has to come before
    // storeProject(), which then makes a new record with the name and number of this project.
    const bool written = addProjectStyles(*database) &&
                         appendFloorOrigin(floorId, position, xDirection) &&
                         prepareDictionary(*database) && storeProject(project);
    return written ? ConnectResult::kConnected : ConnectResult::kCannotWriteDrawing;
}

void connectCommand() {
    std::string projectFile;
    int floorId = 1;
    AcGePoint3d position;
    AcGePoint3d direction(1, 0, 0);
    if (acedGetLongString("\nProject file: ", projectFile) != RTNORM || projectFile.empty() ||
        !isAnswered(acedGetInt("\nFloor <1>: ", floorId)) ||
        !isAnswered(acedGetPoint(nullptr, "\nFloor origin <0,0,0>: ", position)) ||
        !isAnswered(acedGetPoint(nullptr, "\nX direction <1,0,0>: ", direction))) {
        return;
    }
    // The direction is typed as a point and read as the vector from 0,0,0 to it. It goes through
    // the vector conversion, which leaves out the shift of the user origin: with that origin at
    // 10,0,0 and unturned axes, position 1,2,0 becomes 11,2,0, while direction 0,2,0 stays and is
    // then shortened to 0,1,0.
    AcGeVector3d xDirection = direction.asVector();
    ucsToWcs(position);
    ucsToWcsVector(xDirection);
    if (!xDirection.isZeroLength()) {
        xDirection = xDirection.normal();
    }
    const ConnectResult result =
        connectDrawing(acdbWorkingDatabase(), projectFile, floorId, position, xDirection);
    if (result == ConnectResult::kConnected) {
        printLine(describe(result));
    } else {
        acedFailCommand(describe(result));
    }
}
