/*
 * Carries changes between a drawing's live project and its stored record, and notices when that
 * record was altered behind its back. Two things are remembered for this: the revision of the
 * stored record, which tells whether it is still the one last seen, and a copy of the live record,
 * which tells whether the live side has changed since. load and followUndo renew the live side,
 * storeChanges and store carry it back, and disconnect stores before it empties name and number. A
 * drawing whose project data could not be loaded is not written to by store.
 */
#include "project/project_keeper.h"

#include <algorithm>
#include <cstring>

#include "platform/host/database/dictionary.h"
#include "platform/host/database/unasked_change.h"
#include "platform/libraries/zor/project_link.h"
#include "project/dwg_project.h"
#include "project/legacy/legacy_keys.h"
#include "project/viewports/drawing_options.h"
#include "project/viewports/viewport_options.h"
#include "store/variable_ids.h"

namespace {

// Gives 0 without a record, the value storedRevision_ has in that case. If 7 was noted and the
// record has since been removed, 0 differs from 7 and isRecordAsLeft returns false.
std::uint64_t revisionOfRecord(const AcDbDatabase* database) {
    const auto record = openProjectRecord(database);
    return record ? record->revision() : 0;
}

bool hasProjectData(const AcDbDatabase* database) {
    return !findProjectObject(kProjectRecordKey, database).isNull() ||
           !findProjectObject(LegacyKey::kData, database).isNull();
}

/// Looks only at what a store takes from a live project.
bool sameChanges(const ProjectRecord& first, const ProjectRecord& second) {
    // Compares bytes rather than fields, so a difference in the reserved bytes also counts as a
    // change.
    const auto sameBytes = [](const ViewportRecord& a, const ViewportRecord& b) {
        return std::memcmp(&a, &b, sizeof a) == 0;
    };
    return first.options == second.options && first.variables == second.variables &&
           first.systems == second.systems && first.dataStamp == second.dataStamp &&
           first.savedByStamp == second.savedByStamp &&
           std::ranges::equal(first.viewportRecords, second.viewportRecords, sameBytes);
}

/// What the GUIDs of parts are made of.
void takeGuidVariables(QVar2& variables, const QVar2& source) {
    // A variable that the source lacks leaves the target's value as it is.
    if (const ustr* guid = source.find(Var::kDrawingGuid)) {
        variables.set(Var::kDrawingGuid, *guid);
    }
    if (const std::int32_t* counter = source.find(Var::kGuidCounter)) {
        variables.set(Var::kGuidCounter, *counter);
    }
}

}  // namespace

ProjectKeeper::ProjectKeeper(ZIRNProject& live) : live_(live) {}

// Without a database nothing changes, not even the remembered state.
bool ProjectKeeper::load(AcDbDatabase* database) {
    if (!database) {
        return false;
    }
    live_.takeFloorOrigin(database);
    if (const auto stored = openProjectRecord(database)) {
        // The hide models are asked for only if the record's revision is not the one last seen.
        live_.takeStored(*stored, /*withHideModels=*/stored->revision() != storedRevision_);
        storedRevision_ = stored->revision();
        if (vyp_isProjectOpen()) {
            live_.buildSystemTable();
        }
        live_.normaliseOptionBlocks();
        dropVanishedPaperViewports(false, &live_);
    } else {
        // Values that came from a stored project must not outlive it, so they give way to
        // defaults. This has to be asked before forgetRecord clears the flag.
        if (live_.loaded_) {
            live_.setDefaults();
        } else {
            keepOnlyUsersSettings();
        }
        forgetRecord();
        takeDataRecords();
    }
    // Comes last, so that what loading itself has changed is not taken for a change by the user.
    noteInStep();
    return live_.loaded_;
}

/// What the user has set in a drawing without a stored project may exist nowhere else.
void ProjectKeeper::keepOnlyUsersSettings() {
    ProjectRecord& record = live_.record_;
    ProjectRecord kept;
    kept.savedByStamp = record.savedByStamp;
    kept.options = std::move(record.options);
    kept.variables = std::move(record.variables);
    kept.viewportRecords = std::move(record.viewportRecords);
    record = std::move(kept);
    // The fresh record has lost the ids along with everything else that was not moved over.
    live_.takeDefaultIds();
}

// load calls this after forgetRecord, so mayStore fails here exactly when there is no drawing or
// it holds project data that was not loaded. Then the viewport records stay as they are.
void ProjectKeeper::takeDataRecords() {
    if (!mayStore()) {
        live_.readDrawingOption();
        return;
    }
    live_.options().drawingOptionFlag = false;
    live_.readDrawingOption();

    std::vector<ViewportRecord> records;
    std::int32_t mainNumber = -1;
    loadViewportRecords(records, mainNumber, live_.drawing());
    // Releases before this one have not noted which paper viewport a data record means.
    for (ViewportRecord& record : records) {
        for (const ViewportRecord& known : live_.viewportRecords()) {
            // The number finds the partner, and a viewport already known is kept. Of several
            // partners with the same number, the first that has a viewport wins.
            if (known.number == record.number && record.viewport.get().isNull()) {
                record.viewport = known.viewport;
            }
        }
    }
    // Must follow the loop, which still reads the old list.
    live_.viewportRecords() = std::move(records);
    live_.noteViewportNumbers();
    dropVanishedPaperViewports(false, &live_);
    if (mainNumber != live_.mainViewportNumber()) {
        live_.setMainViewportNumber(mainNumber);
    }
}

bool ProjectKeeper::isRecordAsLeft() const {
    return revisionOfRecord(live_.drawing()) == storedRevision_;
}

// An untouched record needs just the floor origin again. Without a loaded project there is a full
// load even if the revisions agree at 0, because the undo may have changed the data records.
void ProjectKeeper::followUndo() {
    if (live_.loaded_ && isRecordAsLeft()) {
        live_.takeFloorOrigin(live_.drawing());
    } else {
        load(live_.drawing());
    }
}

// Leaves the live values alone and takes them as the new starting point, so they do not count as
// changes.
void ProjectKeeper::forgetRecord() {
    live_.loaded_ = false;
    storedRevision_ = 0;
    noteInStep();
}

void ProjectKeeper::noteInStep() {
    recordInStep_ = live_.record_;
    secondNameInStep_ = live_.secondName();
}

// Gives the record that a store would leave behind: the stored one, with the parts that belong to
// the live side laid over it. Name, number and systems stay the stored ones.
ProjectRecord ProjectKeeper::withChanges(ProjectRecord stored) const {
    const ProjectRecord& live = live_.record_;
    // The full names go with the stored systems, not with those of the project that is open now.
    QVar2 variables = live.variables;
    variables.setUnlessBlank(Var::kSystemNames, stored.variables.get(Var::kSystemNames));

    stored.variables = std::move(variables);
    stored.options = live.options;
    stored.viewportRecords = live.viewportRecords;
    stored.savedByStamp = live.savedByStamp;
    // The flag is set by markConverted or by createRecord, and nothing in this class clears it.
    // Until then the stored stamp stands.
    if (converted_) {
        stored.dataStamp = live.dataStamp;
    }
    stored.clearedWords = {};
    return stored;
}

// Asks whether a store would alter the given record. The hide models and the second name are
// judged apart from it, so they count whichever record is passed.
bool ProjectKeeper::differsFrom(const ProjectRecord& record) const {
    return live_.hideModelsChanged() || live_.secondName() != secondNameInStep_ ||
           !sameChanges(withChanges(record), record);
}

void ProjectKeeper::storeChanges() {
    if (live_.loaded_ && !isRecordAsLeft()) {
        // A transaction that was aborted has taken back what was stored in it.
        load(live_.drawing());
        return;
    }
    // Compares with the copy in memory, so the usual case of no change writes nothing.
    if (!differsFrom(recordInStep_)) {
        return;
    }
    // A part that was refused has taken a number, which is no step of the user's.
    ProjectRecord counted = recordInStep_;
    takeGuidVariables(counted.variables, live_.variables());
    // With the live GUID variables put into the copy, no remaining difference means that they
    // alone have changed. The guard lives to the end of the branch and so spans the whole store.
    if (live_.drawing() && !differsFrom(counted)) {
        const UnaskedChange unasked(*live_.drawing());
        store(false);
    } else {
        store(false);
    }
}

// Project data that is there but was not loaded blocks storing; otherwise it would be overwritten
// by a live project that knows nothing of it.
bool ProjectKeeper::mayStore() const {
    return live_.drawing() && (live_.loaded_ || !hasProjectData(live_.drawing()));
}

// The flag does two jobs: it allows a missing record to be made, and it tells updateRecord that
// the drawing is being saved.
bool ProjectKeeper::store(bool create) {
    if (!mayStore()) {
        return false;
    }
    storeDataRecords();
    const AcDbObjectId recordId = findProjectObject(kProjectRecordKey, live_.drawing());
    const bool stored =
        recordId.isNull() ? create && createRecord() : updateRecord(recordId, create);
    if (stored) {
        // Must follow updateRecord, which still asks whether the hide models have changed.
        live_.noteHideModelsFiled();
    }
    // Without a stored project the data records were the whole store, so the sides are in step. If
    // a record exists but could not be updated, the difference is kept and the next storeChanges
    // tries again.
    if (stored || recordId.isNull()) {
        noteInStep();
    }
    return stored;
}

void ProjectKeeper::storeDataRecords() const {
    AcDbDatabase* database = live_.drawing();
    const std::vector<ViewportRecord>& records = live_.viewportRecords();
    // A list that stayed behind would be taken up again as soon as the project has none.
    if (hasViewportRecords(database) || (!records.empty() && !live_.isNotInProject())) {
        storeViewportRecords(records, live_.mainViewportNumber(), database);
    }
    writeXrefObjectsOption(live_.options().drawingOptionFlag, database);
}

bool ProjectKeeper::createRecord() {
    AcDbObjectPointer<AcDbDictionary> dictionary{findProjectDictionary(live_.drawing()),
                                                 AcDb::kForWrite};
    if (!dictionary) {
        return false;
    }
    const auto record = acdbNewObject<ZIRNDwgProject>();
    record->setFrom(live_);
    if (AcDbObjectId id; dictionary->setAt(kProjectRecordKey, record.get(), id) != Acad::eOk) {
        return false;
    }
    // Noted at once, or the next check would take the new record for a foreign change.
    storedRevision_ = record->revision();
    converted_ = converted_ || live_.record_.dataStamp >= ReleaseStamp::kCurrentRelease;
    live_.loaded_ = true;
    live_.rebuildSystemCopy();
    return true;
}

bool ProjectKeeper::updateRecord(AcDbObjectId recordId, bool forSaving) {
    AcDbObjectPointer<ZIRNDwgProject> record{recordId};
    if (!record || !isUnderstoodProjectStamp(record->storedStamp())) {
        return false;
    }
    const ZIRNProject& old = record->project();
    ProjectRecord changed = withChanges(old.record_);
    // Wherever its project is away, the drawing shows these. Then there is no newer table.
    if (forSaving && !live_.record_.systems.empty()) {
        changed.systems = live_.record_.systems;
        changed.variables.setUnlessBlank(Var::kSystemNames,
                                         live_.variables().get(Var::kSystemNames));
    }
    // Chosen by the user after ZIRNDPRJ.
    if (forSaving && changed.projectName.empty()) {
        changed.projectName = live_.projectName();
        changed.drawingNumber = live_.drawingNumber();
    }

    // Filing the hide models is slow. A save does it anyway, to leave out those of erased objects.
    std::optional<ByteBlock> blob;
    // A differing revision means that the stored hide models may not be those last seen, so they
    // are compared too. Without a blob the stored ones stay.
    if (forSaving || live_.hideModelsChanged() || record->revision() != storedRevision_) {
        blob = live_.hideModelBlob();
    }
    const bool isUpToDate = sameChanges(changed, old.record_) &&
                            live_.secondName() == record->secondName() &&
                            (!blob || *blob == old.hideBlob_);
    // The record is opened for writing only if something differs, so a store without changes
    // leaves it untouched.
    if (!isUpToDate) {
        if (record->upgradeOpen() != Acad::eOk) {
            return false;
        }
        record->setSecondName(live_.secondName());
        ZIRNProject& target = record->projectForWrite();
        // The changed record is a full copy, so moving it over the one it was made from is sound.
        target.record_ = std::move(changed);
        if (blob) {
            target.setHideModelBlob(std::move(*blob));
        }
    }
    storedRevision_ = record->revision();
    return true;
}

void ProjectKeeper::disconnect() {
    // Also fails when there is no record, as none may be made here. The project is then forgotten
    // if its record was altered or removed, and otherwise left as it is.
    if (!store(false)) {
        if (!isRecordAsLeft()) {
            forgetRecord();
        }
        return;
    }
    const auto record = openProjectRecord(live_.drawing());
    if (record && record->upgradeOpen() == Acad::eOk) {
        ProjectRecord& stored = record->projectForWrite().record_;
        stored.projectName.clear();
        stored.drawingNumber = 0;
        // This change is the keeper's own. Without the new revision, isRecordAsLeft would take it
        // for an undo and storeChanges would load instead of storing.
        storedRevision_ = record->revision();
    }
}
