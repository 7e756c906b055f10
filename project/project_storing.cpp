// Keeps the live project and the one that its drawing stores in step.

#include <cstring>

#include "gs/hide/hide_model_store.h"
#include "platform/host/database/database.h"
#include "platform/host/database/dictionary.h"
#include "platform/libraries/duc/zirn_duc.h"
#include "platform/libraries/zor/project_link.h"
#include "project/dwg_project.h"
#include "project/legacy/legacy_keys.h"
#include "project/viewports/drawing_options.h"
#include "project/viewports/viewport_options.h"
#include "store/variable_ids.h"

namespace {

/// Holds nothing unless the drawing has a record that this release may load and change.
AcDbObjectPointer<ZIRNDwgProject> openRecord(const AcDbDatabase* database) {
    AcDbObjectPointer<ZIRNDwgProject> record{findProjectObject(kProjectRecordKey, database)};
    if (record && !isUnderstoodProjectStamp(record->storedStamp())) {
        record.close();
    }
    return record;
}

std::uint64_t revisionOfRecord(const AcDbDatabase* database) {
    const auto record = openRecord(database);
    return record ? record->revision() : 0;
}

bool hasProjectData(const AcDbDatabase* database) {
    return !findProjectObject(kProjectRecordKey, database).isNull() ||
           !findProjectObject(LegacyKey::kData, database).isNull();
}

/// Looks only at what `withChanges` takes from a live project.
bool sameChanges(const ProjectRecord& first, const ProjectRecord& second) {
    const auto sameBytes = [](const ViewportRecord& a, const ViewportRecord& b) {
        return std::memcmp(&a, &b, sizeof a) == 0;
    };
    return first.options == second.options && first.variables == second.variables &&
           first.dataStamp == second.dataStamp && first.savedByStamp == second.savedByStamp &&
           std::ranges::equal(first.viewportRecords, second.viewportRecords, sameBytes);
}

}  // namespace

bool ZIRNProject::loadFromDrawing(AcDbDatabase* database) {
    // Changes made on top of a record that has been taken back since go with it.
    if (revisionOfRecord(drawing()) == storedRevision_) {
        storeChanges();
    }
    return load(database ? database : drawing());
}

bool ZIRNProject::loadAtOpen() {
    reset();
    duc_refreshProject();
    vyp_refresh();
    drawingOptionRead_ = load(drawing());
    return drawingOptionRead_;
}

void ZIRNProject::reloadIfRecordChanged() {
    if (revisionOfRecord(drawing()) != storedRevision_) {
        load(drawing());
    }
}

bool ZIRNProject::loadFromDatabase(AcDbDatabase* database) {
    if (const auto stored = openRecord(database)) {
        takeStored(*stored);
    } else if (!importLegacyObjects(database)) {
        return false;
    }
    takeFloorOrigin(database);
    return true;
}

bool ZIRNProject::load(AcDbDatabase* database) {
    if (!database) {
        return false;
    }
    takeFloorOrigin(database);
    if (const auto stored = openRecord(database)) {
        takeStored(*stored);
        normaliseOptionBlocks();
        dropVanishedPaperViewports(false, this);
    } else {
        forgetStored();
        readDrawingOption();
    }
    noteInStep();
    return loaded_;
}

void ZIRNProject::takeStored(const ZIRNDwgProject& stored) {
    if (stored.revision() != storedRevision_) {
        setHideModelBlob(stored.project().hideBlob_);
    }
    replaceRecord(stored.project().record_);
    secondName_ = stored.secondName();
    rebuildSystemCopy();
    storedRevision_ = stored.revision();
    loaded_ = true;
}

void ZIRNProject::forgetStored() {
    if (loaded_) {
        setDefaults();
    } else {
        // What the user has set in a drawing that never had a record exists nowhere else.
        ProjectRecord kept;
        kept.savedByStamp = record_.savedByStamp;
        kept.options = std::move(record_.options);
        kept.variables = std::move(record_.variables);
        kept.viewportRecords = std::move(record_.viewportRecords);
        record_ = std::move(kept);
        takeDefaultIds();
    }
    storedRevision_ = 0;
    loaded_ = false;
}

void ZIRNProject::noteInStep() {
    recordInStep_ = record_;
    secondNameInStep_ = secondName_;
}

ProjectRecord ZIRNProject::withChanges(ProjectRecord stored) const {
    // The full names go with the stored systems, not with those of the project that is open now.
    QVar2 variables = record_.variables;
    variables.setUnlessBlank(Var::kSystemNames, stored.variables.get(Var::kSystemNames));

    stored.variables = std::move(variables);
    stored.options = record_.options;
    stored.viewportRecords = record_.viewportRecords;
    stored.savedByStamp = record_.savedByStamp;
    if (converted_) {
        stored.dataStamp = record_.dataStamp;
    }
    stored.clearedWords = {};
    return stored;
}

void ZIRNProject::storeChanges() {
    if (hideModelsChanged() || secondName_ != secondNameInStep_ ||
        !sameChanges(withChanges(recordInStep_), recordInStep_)) {
        storeToDrawing(false);
    }
}

bool ZIRNProject::storeToDrawing(bool create) {
    AcDbDatabase* database = drawing();
    if (!database || (!loaded_ && hasProjectData(database))) {
        return false;
    }
    if (!notInProject_ && !record_.viewportRecords.empty()) {
        storeViewportRecords(record_.viewportRecords, mainViewportNumber(), database);
    }
    writeXrefObjectsOption(record_.options.drawingOptionFlag, database);

    const AcDbObjectId recordId = findProjectObject(kProjectRecordKey, database);
    const bool stored = recordId.isNull() ? create && createRecord(findProjectDictionary(database))
                                          : updateRecord(recordId, create);
    if (stored) {
        hideModelRevision_ = hideModels_ ? hideModels_->revision() : 0;
        noteInStep();
    }
    return stored;
}

bool ZIRNProject::createRecord(AcDbObjectId dictionaryId) {
    AcDbObjectPointer<AcDbDictionary> dictionary{dictionaryId, AcDb::kForWrite};
    if (!dictionary) {
        return false;
    }
    const auto record = acdbNewObject<ZIRNDwgProject>();
    record->setFrom(*this);
    if (AcDbObjectId id; dictionary->setAt(kProjectRecordKey, record.get(), id) != Acad::eOk) {
        return false;
    }
    storedRevision_ = record->revision();
    loaded_ = true;
    converted_ = converted_ || record_.dataStamp >= ReleaseStamp::kCurrentRelease;
    rebuildSystemCopy();
    return true;
}

bool ZIRNProject::updateRecord(AcDbObjectId recordId, bool forSaving) {
    AcDbObjectPointer<ZIRNDwgProject> record{recordId};
    if (!record || !isUnderstoodProjectStamp(record->storedStamp())) {
        return false;
    }
    const ZIRNProject& old = record->project();
    ProjectRecord changed = withChanges(old.record_);

    // Filing the hide models is slow. A save does it anyway, to leave out those of erased objects.
    std::optional<ByteBlock> blob;
    if (forSaving || hideModelsChanged() || record->revision() != storedRevision_) {
        blob = hideModelBlob();
    }
    const bool isUpToDate = sameChanges(changed, old.record_) &&
                            secondName_ == record->secondName() &&
                            (!blob || *blob == old.hideBlob_);
    if (!isUpToDate) {
        if (record->upgradeOpen() != Acad::eOk) {
            return false;
        }
        record->setSecondName(secondName_);
        ZIRNProject& target = record->projectForWrite();
        target.record_ = std::move(changed);
        if (blob) {
            target.setHideModelBlob(std::move(*blob));
        }
    }
    storedRevision_ = record->revision();
    return true;
}

void ZIRNProject::disconnect() {
    record_.projectName.clear();
    record_.drawingNumber = 0;
    floorOrigin_ = AcGePoint3d::kOrigin;
    if (!storeToDrawing(false)) {
        return;
    }
    const auto record = openRecord(drawing());
    if (record && record->upgradeOpen() == Acad::eOk) {
        ProjectRecord& stored = record->projectForWrite().record_;
        stored.projectName.clear();
        stored.drawingNumber = 0;
        storedRevision_ = record->revision();
    }
}
