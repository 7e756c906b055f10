// Takes over the project data of drawings from before 2005.

#include "platform/host/database/database.h"
#include "platform/host/database/dictionary.h"
#include "project/dwg_project.h"
#include "project/legacy/legacy_keys.h"
#include "project/legacy/legacy_objects.h"
#include "project/project_keeper.h"
#include "store/variable_ids.h"

namespace {

constexpr std::size_t kLongestLinetypeName = 1024;

// Callers have to test the pointer, since a drawing need not hold each of these objects. The
// object stays open until the pointer goes out of scope.
template <class Object>
AcDbObjectPointer<Object> openLegacy(std::string_view key, const AcDbDatabase* database) {
    return AcDbObjectPointer<Object>(findProjectObject(key, database));
}

void takeSettings(const LegacyProjectData& data, ProjectRecord& record) {
    // This object has a single stamp, which stands in for all three. Where there is a ZIRN2001,
    // takeKeyedValues replaces them later with its separate ones.
    record.recordStamp = record.dataStamp = record.savedByStamp = data.stamp;
    record.projectName = data.projectName;
    record.drawingNumber = data.drawingNumber;
    record.legacyHeight1 = data.legacyHeight1;
    record.legacyHeight2 = data.legacyHeight2;
    record.layerId = data.layerId;
    record.defaultLinetypeId = data.defaultLinetypeId;
    record.settingWord = data.settingWord;
    record.defaultColor = data.defaultColor;
    record.textStyleId = data.textStyleId;
    record.textHeight = data.textHeight;
    record.currentSelection = data.currentSelection;

    ProjectOptions& options = record.options;
    options.searchCircleSize = data.searchCircleSize;
    std::ranges::copy(data.modeFlags, options.modeFlags.begin());
    options.displayFlags = data.displayFlags;
    options.openEndArrows = data.openEndArrows;
    options.displayScale = data.displayScale;
    options.centreLineMinDiameter = data.centreLineMinDiameter;
    options.realDiameterAbove = data.realDiameterAbove;
}

void takeOptionBlocks(const AcDbDatabase* database, ZIRNProject& project) {
    const auto take = [database](std::string_view key, OptionBlock& block) {
        // A discipline without an object keeps the block that the record already had.
        if (const auto options = openLegacy<ZIRNDW2>(key, database)) {
            options->getData(block);
        }
    };
    OptionBlocks& blocks = project.record().optionBlocks;
    take(LegacyKey::kHeating, blocks.heating);
    take(LegacyKey::kWater, blocks.water);
    take(LegacyKey::kSewer, blocks.sewer);
    take(LegacyKey::kSprinkler, blocks.sprinkler);
    // The blocks arrive just as they were filed, so they are normalised once all four are in
    // place.
    project.normaliseOptionBlocks();
}

void appendSystem(ZIRNProject& project, const SystemRecord& system, const std::string& ansiName) {
    std::vector<SystemRecord>& systems = project.record().systems;
    // The record has to be in the table before it is named, because setSystemName finds it by its
    // index.
    systems.push_back(system);
    project.setSystemName(systems.size() - 1, char2TCHAR(ansiName));
}

void takeSystems(const LegacyProjectData& data, ZIRNProject& project) {
    for (const OneColorSystem& old : data.systems) {
        SystemRecord system;
        system.code = old.code;
        // The old entry knows one colour only; the other colours and the linetypes stay as a new
        // SystemRecord has them.
        system.colors[0] = old.color;
        appendSystem(project, system, old.name.str());
    }
}

void takeSystems(const ZIRNDWSYS& table, ZIRNProject& project) {
    for (const ThreeColorSystem& old : table.records()) {
        SystemRecord system;
        system.code = old.code;
        system.colors = {old.colors[0], old.colors[1], old.colors[2]};
        // This table has no linetypes, so each is set to CONTINUOUS. The id comes from the table's
        // own database, as an id of another drawing would be useless here.
        system.linetypes.fill(table.database()->continuousLinetype());
        appendSystem(project, system, old.name.str());
    }
}

void takeKeyedValues(const ZIRN2001& keyed, ZIRNProject& project) {
    ProjectRecord& record = project.record();
    const ZIRN2001::Stamps stamps = keyed.stamps();
    record.recordStamp = stamps.format;
    record.dataStamp = stamps.highestSaving;
    record.savedByStamp = stamps.lastSaving;
    // These are already of the project's own record type, so they need no conversion of names as
    // the two older tables do.
    record.systems = keyed.systems();

    QVar2 values;
    copyCQvarToQVar2(keyed.variables(), values);
    record.variables.insertCopies(values);

    // The defaults serve as fallback for each missing key. The two diameters are therefore always
    // set anew here, and what takeSettings took from ZIRNDWG for them does not remain.
    const ProjectOptions usual;
    ProjectOptions& options = record.options;
    options.centreLineMinDiameter =
        values.get(Var::kLegacyCentreLineDiameter, usual.centreLineMinDiameter);
    options.realDiameterAbove = values.get(Var::kLegacyRealDiameter, usual.realDiameterAbove);
    options.showFloorRectangle = values.get(Var::kLegacyFloorRectangle, usual.showFloorRectangle);
    options.drawSectionMarkBoundary =
        values.get(Var::kLegacySectionBoundary, usual.drawSectionMarkBoundary);
    options.overrideColour = values.get(Var::kLegacyOverrideColour, usual.overrideColour);
    NarrowText<kLongestLinetypeName> linetype;
    values.getBytes(Var::kLegacyLinetypeName, &linetype, sizeof linetype);
    options.displayLinetypeName = char2TCHAR(linetype.str());
    project.unpackTable(values.getRecords<std::int32_t>(Var::kLegacyTable));
}

bool removeLegacyObjects(const AcDbDatabase* database) {
    AcDbObjectPointer<AcDbDictionary> dictionary{findProjectDictionary(database), AcDb::kForWrite};
    if (!dictionary) {
        return false;
    }
    for (const std::string_view key : LegacyKey::kAll) {
        // The results are not looked at, since a drawing need not hold every key.
        dictionary->remove(key);
    }
    return true;
}

}  // namespace

bool ZIRNProject::importLegacyObjects(AcDbDatabase* database) {
    const auto object = openLegacy<ZIRNDWG>(LegacyKey::kData, database);
    if (!object) {
        return false;
    }
    const LegacyProjectData& data = object->data();
    // Both ends of the range are accepted. Nothing has been taken yet, so a refused drawing leaves
    // the record as the caller prepared it.
    if (data.stamp < ReleaseStamp::kOldestProject || data.stamp > ReleaseStamp::kKeyedValues) {
        return false;
    }
    takeSettings(data, record_);
    // The stamp tells where the systems are: before kSystemTableObject in ZIRNDWG itself, then in
    // ZIRNDWSYS, and at kKeyedValues in ZIRN2001. Option blocks are looked for only in the two
    // later cases. A missing second object does not fail the import; the project merely gets no
    // systems from it.
    if (data.stamp < ReleaseStamp::kSystemTableObject) {
        takeSystems(data, *this);
    } else {
        takeOptionBlocks(database, *this);
        if (data.stamp >= ReleaseStamp::kKeyedValues) {
            if (const auto keyed = openLegacy<ZIRN2001>(LegacyKey::kKeyedValues, database)) {
                takeKeyedValues(*keyed, *this);
            }
        } else if (const auto table = openLegacy<ZIRNDWSYS>(LegacyKey::kSystems, database)) {
            takeSystems(*table, *this);
        }
    }
    // The copy answers look-ups while the table is empty, so it can only be made once the systems
    // have been taken.
    rebuildSystemCopy();
    loaded_ = true;
    return true;
}

bool ZIRNProject::importLegacyData(AcDbDatabase* database) {
    database = database ? database : drawing();
    // The defaults come first, so that a drawing without usable data leaves them behind and no
    // rest of the former project.
    setDefaults();
    keeper().forgetRecord();
    takeFloorOrigin(database);
    return importLegacyObjects(database);
}

bool ZIRNProject::convertLegacyData(std::int32_t& previousStamp) {
    previousStamp = kNoProjectStamp;
    if (!importLegacyData()) {
        return false;
    }
    // The record must be stored with the current stamp, so the imported one is put aside for the
    // caller in the same step.
    const std::int32_t importedStamp =
        std::exchange(record_.dataStamp, ReleaseStamp::kCurrentRelease);
    if (!storeToDrawing(true)) {
        // No later save may put a record beside the old objects, and so pass for a conversion.
        loaded_ = false;
        return false;
    }
    previousStamp = importedStamp;
    // By now the import has closed the old objects and the new record is in the drawing, so
    // removing them loses nothing.
    return removeLegacyObjects(drawing());
}
