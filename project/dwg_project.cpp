/*
 * Keeps a project inside a drawing as one object in the product's dictionary, and answers
 * questions about it for open drawings and for files on disk. A record is filed as stamp,
 * variables and project, and has to be read in that order. The lookups lead from the named objects
 * through the dictionary to a key. Questions about what is stored go through `storedProjectInfo`,
 * which also knows legacy and unread records, while `openProjectRecord` hands out a record only if
 * its stamp is understood.
 */
#include "project/dwg_project.h"

#include "drawing/coordinates/floor_frame.h"
#include "drawing/text/text_conversion.h"
#include "platform/host/database/database.h"
#include "platform/host/database/dictionary.h"
#include "platform/host/database/file/file_filer.h"
#include "platform/host/database/file/proxy_content.h"
#include "platform/host/database/proxy.h"
#include "platform/libraries/duc/zirn_duc.h"
#include "platform/libraries/zor/project_link.h"
#include "platform/windows/paths.h"
#include "project/floor_origin.h"
#include "project/legacy/legacy_keys.h"
#include "project/legacy/legacy_objects.h"
#include "store/filing.h"
#include "store/variable_ids.h"

ACRX_DXF_DEFINE_MEMBERS(ZIRNDwgProject, AcDbObject, "ZIRNDwgProject", "Korvex");

namespace {

// One counter serves all records. It is raised before it is returned, so the first number is 1.
std::uint64_t newRevision() {
    static std::uint64_t last = 0;
    return ++last;
}

// Text in older streams is ANSI, so the stamp must be known before the first string is read.
TextEncoding encodingOfStamp(std::int32_t stamp) {
    return stamp >= ReleaseStamp::kUtf8 ? TextEncoding::kUtf8 : TextEncoding::kAnsi;
}

struct StoredProjectInfo {
    std::int32_t stamp = kNoProjectStamp;
    std::int32_t savedBy = kNoProjectStamp;
    ustr name;
    bool legacy = false;
};

/// What can be made out of a record that was not read: a newer one begins as ours does, and may go
/// on so.
StoredProjectInfo infoOfUnreadRecord(const AcDbObject& record) {
    StoredProjectInfo info;
    // This stays the answer at both early returns below.
    info.stamp = kUnreadableProjectStamp;
    const AcDbProxy* proxy = AcDbProxy::of(&record);
    if (!proxy) {
        return info;
    }
    FileInFiler filer(*record.database(), proxy->content().fields);
    std::int32_t stamp = 0;
    filer.readInt32(stamp);
    // A proxy whose stamp is not newer was refused for another reason, such as a failed
    // `readRecord`, so nothing more is taken from it.
    if (stamp <= ReleaseStamp::kCurrentRecord) {
        return info;
    }
    info.stamp = stamp;
    // Read only to move the filer on to the project; the values are dropped.
    QVar2().dwgInFields(filer, TextEncoding::kUtf8);
    // If this fails, the newer stamp is still reported, with an empty name.
    if (ZIRNProject project(record.database()); project.readRecord(filer) == Acad::eOk) {
        info.savedBy = project.savedByVersion();
        info.name = project.projectName();
    }
    return info;
}

// The current record wins. The legacy key is tried only when nothing can be opened under the
// current one, so an unread newer record is not hidden by old data beside it.
StoredProjectInfo storedProjectInfo(const AcDbDatabase* database) {
    if (AcDbObjectPointer<AcDbObject> object{findProjectObject(kProjectRecordKey, database)}) {
        const ZIRNDwgProject* record = ZIRNDwgProject::cast(object.get());
        if (!record) {
            return infoOfUnreadRecord(*object);
        }
        return {record->storedStamp(), record->savedByVersion(), record->project().projectName()};
    }
    if (AcDbObjectPointer<AcDbObject> object{findProjectObject(LegacyKey::kData, database)}) {
        const ZIRNDWG* legacy = ZIRNDWG::cast(object.get());
        if (!legacy) {
            return {kUnreadableProjectStamp, kNoProjectStamp, {}, true};
        }
        return {legacy->data().stamp, kNoProjectStamp, legacy->data().projectName, true};
    }
    return {};
}

}  // namespace

ZIRNDwgProject::ZIRNDwgProject() : revision_(newRevision()) {}

std::int32_t ZIRNDwgProject::storedStamp() const {
    assertReadEnabled();
    return dataStamp_;
}

std::int32_t ZIRNDwgProject::savedByVersion() const {
    return project().savedByVersion();
}

const ZIRNProject& ZIRNDwgProject::project() const {
    assertReadEnabled();
    return project_;
}

// The revision changes when the reference is handed out, not when something is written through it.
// Call this again for a later change instead of keeping the reference.
ZIRNProject& ZIRNDwgProject::projectForWrite() {
    assertWriteEnabled();
    revision_ = newRevision();
    return project_;
}

ustr ZIRNDwgProject::secondName() const {
    assertReadEnabled();
    return variables_.get(Var::kSecondProjectName);
}

void ZIRNDwgProject::setSecondName(const ustr& name) {
    assertWriteEnabled();
    revision_ = newRevision();
    variables_.set(Var::kSecondProjectName, name);
}

// The stamp is set after the copy, so that one copied from the source cannot remain. The second
// name lies in the record's own variables, outside the project, and is therefore set separately.
// `dataStamp_` still names the format last read.
void ZIRNDwgProject::setFrom(const ZIRNProject& source) {
    ZIRNProject& target = projectForWrite();
    target.copyFrom(source);
    target.record().recordStamp = ReleaseStamp::kCurrentRecord;
    setSecondName(source.secondName());
}

Acad::ErrorStatus ZIRNDwgProject::dwgInFields(AcDbDwgFiler& filer) {
    AcDbObject::dwgInFields(filer);
    skipOwnerForWblock(filer);
    std::int32_t stamp = 0;
    filer.readInt32(stamp);
    // This comes before the variables and the project, whose layout may differ in a newer release.
    // `infoOfUnreadRecord` can still look into the proxy.
    if (stamp > ReleaseStamp::kCurrentRecord) {
        return Acad::eMakeMeProxy;
    }
    QVar2 variables;
    variables.dwgInFields(filer, encodingOfStamp(stamp));
    if (const Acad::ErrorStatus status = project_.readRecord(filer); status != Acad::eOk) {
        return status;
    }
    // Stamp and variables are taken over only once the project has been read.
    dataStamp_ = stamp;
    variables_ = std::move(variables);
    // Undo brings old content back through this method, so that content gets a new number too.
    revision_ = newRevision();
    return Acad::eOk;
}

// Whatever format the record was read from, it is written in the current one, unless the drawing
// is being saved for the previous release.
Acad::ErrorStatus ZIRNDwgProject::dwgOutFields(AcDbDwgFiler& filer) const {
    if (savesPreviousRelease()) {
        return dwgOutLegacyFields(filer);
    }
    AcDbObject::dwgOutFields(filer);
    writeOwnerForWblock(filer, *this);
    filer.writeInt32(ReleaseStamp::kCurrentRecord);
    variables_.dwgOutFields(filer, TextEncoding::kUtf8);
    return project_.writeRecord(filer);
}

Acad::ErrorStatus ZIRNDwgProject::dwgOutLegacyFields(AcDbDwgFiler& filer) const {
    AcDbObject::dwgOutFields(filer);
    writeOwnerForWblock(filer, *this);
    filer.writeInt32(ReleaseStamp::kProjectRecord);
    variables_.dwgOutLegacyFields(filer);
    return project_.writeLegacyRecord(filer);
}

AcDbObjectId findProjectDictionary(const AcDbDatabase* database) {
    database = database ? database : acdbWorkingDatabase();
    if (!database) {
        return {};
    }
    const AcDbObjectPointer<AcDbDictionary> namedObjects{database->namedObjectsDictionaryId()};
    return namedObjects ? namedObjects->idOf(kProjectDictionaryKey) : AcDbObjectId();
}

AcDbObjectId findProjectObject(std::string_view key, const AcDbDatabase* database) {
    const AcDbObjectPointer<AcDbDictionary> dictionary{findProjectDictionary(database)};
    return dictionary ? dictionary->idOf(key) : AcDbObjectId();
}

AcDbObjectPointer<ZIRNDwgProject> openProjectRecord(const AcDbDatabase* database) {
    AcDbObjectPointer<ZIRNDwgProject> record{findProjectObject(kProjectRecordKey, database)};
    // The record opened, but its stamp is out of range. Closing it makes the result empty for the
    // caller.
    if (record && !isUnderstoodProjectStamp(record->storedStamp())) {
        record.close();
    }
    return record;
}

DrawingOfProject describeDrawing(const AcDbDatabase& database, const std::string& path) {
    DrawingOfProject drawing{.path = path};
    // The floor is read apart from the record, so a drawing without a project still tells its
    // floor.
    if (const AcDbObjectPointer<ZIRNFloorOrigo> origin{floorOriginId(&database)}) {
        drawing.floorId = origin->floorId();
    }
    const auto record = openProjectRecord(&database);
    if (!record) {
        return drawing;
    }
    const ZIRNProject& project = record->project();
    drawing.number = project.drawingNumber();
    if (!project.projectName().empty()) {
        // Older drawings know only the name. The path comes from outside.
        const std::string file = wideToAstr(project.variables().get(Var::kProjectFile));
        // The stored value counts only with the project extension. With the name "Tower" and an
        // empty variable, the file becomes "Tower" plus `kProjectExtension`, without a folder in
        // front.
        const bool isProjectFile =
            win::equalsIgnoringCase(win::extensionOf(file), kProjectExtension);
        drawing.projectFile =
            isProjectFile ? file
                          : wideToAstr(project.projectName()) + std::string(kProjectExtension);
        if (const ustr* folder = project.variables().find(Var::kProjectFolder)) {
            drawing.projectFolder = wideToAstr(*folder);
        }
    }
    return drawing;
}

std::int32_t getStoredProjectInfo(AcDbDatabase* database, ustr& name, std::int32_t& savedBy) {
    if (!database) {
        duc_refreshProject();
        vyp_refresh();
        database = acdbWorkingDatabase();
    }
    // Compared after null was replaced, so null and the working database passed by pointer both
    // reset the live project. Other databases leave it alone.
    ZIRNProject* project = database == acdbWorkingDatabase() ? ZIRNProject::ofDatabase() : nullptr;
    if (project) {
        project->reset();
        project->determineMainViewport();
        project->readDrawingOption();
    }
    StoredProjectInfo info = storedProjectInfo(database);
    name = std::move(info.name);
    savedBy = info.savedBy;
    return info.stamp;
}

// Null means no data here, not the working database. Missing data gives stamp 0 and false, but an
// unreadable record counts as found, with `kUnreadableProjectStamp`.
bool getDrawingDataVersion(const AcDbDatabase* database, std::int32_t& stamp, bool& legacy) {
    const StoredProjectInfo info = database ? storedProjectInfo(database) : StoredProjectInfo();
    const bool found = info.stamp != kNoProjectStamp;
    stamp = found ? info.stamp : 0;
    legacy = info.legacy;
    return found;
}

ProjectNameStatus readProjectNameOfDrawingFile(std::u16string_view path, ustr& name) {
    if (path.empty()) {
        return ProjectNameStatus::kNoPath;
    }
    // Built empty, as `readDwgFile` needs it, and without a document. It goes when the function
    // returns, so the name is copied out first. On every failure `name` keeps its old value.
    AcDbDatabase database(false, true);
    if (database.readDwgFile(wideToAstr(path), AcDb::kDenyNone) != Acad::eOk) {
        return ProjectNameStatus::kUnreadableFile;
    }
    if (findProjectDictionary(&database).isNull()) {
        return ProjectNameStatus::kNoDictionary;
    }
    const StoredProjectInfo info = storedProjectInfo(&database);
    // A newer record passes, and its name may be empty if it could not be read.
    if (info.stamp == kNoProjectStamp || info.stamp == kUnreadableProjectStamp) {
        return ProjectNameStatus::kNoProjectData;
    }
    name = info.name;
    return ProjectNameStatus::kOk;
}
