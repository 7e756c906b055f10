#pragma once

#include <string_view>

#include "platform/host/database/object.h"
#include "platform/host/database/open_object.h"
#include "platform/libraries/zor/drawing_of_project.h"
#include "project/project.h"

/// The product's dictionary among a drawing's named objects. Only connecting a drawing makes it.
constexpr std::string_view kProjectDictionaryKey = "ZIRN_DICTIONARY";
constexpr std::string_view kProjectRecordKey = "ZIRN_PROJECT_DATA";

/// The object in a drawing that holds its stored project. That of a newer release, or a damaged
/// one, is not read, so that the host keeps its bytes.
class ZIRNDwgProject : public AcDbObject {
public:
    ACRX_DECLARE_MEMBERS(ZIRNDwgProject)

    ZIRNDwgProject();

    /// The format of the stream that it was read from.
    std::int32_t storedStamp() const;
    std::int32_t savedByVersion() const;
    const ZIRNProject& project() const;
    ZIRNProject& projectForWrite();
    ustr secondName() const;
    void setSecondName(const ustr& name);
    void setFrom(const ZIRNProject& source);

    /// Changes with the content, also by undo. No two records share one, and none is 0.
    std::uint64_t revision() const { return revision_; }

    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;
    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const override;
    virtual Acad::ErrorStatus dwgOutLegacyFields(AcDbDwgFiler& filer) const;

private:
    std::int32_t dataStamp_ = ReleaseStamp::kCurrentRecord;
    ZIRNProject project_;
    QVar2 variables_;
    std::uint64_t revision_;
};

/// Null for what the drawing lacks. A null database is the working one.
AcDbObjectId findProjectDictionary(const AcDbDatabase* database = nullptr);
AcDbObjectId findProjectObject(std::string_view key, const AcDbDatabase* database = nullptr);

/// Holds nothing unless the drawing has a record that this release may load and change.
AcDbObjectPointer<ZIRNDwgProject> openProjectRecord(const AcDbDatabase* database);

/// `path` is where the drawing lies. One that has no project name, as after ZIRNDPRJ, remembers no
/// file.
DrawingOfProject describeDrawing(const AcDbDatabase& database, const std::string& path);

constexpr std::int32_t kNoProjectStamp = -1;
/// Stands for a record that cannot be read, whatever stamp it has.
constexpr std::int32_t kUnreadableProjectStamp = 99999999;

/// Whether project data of that stamp can be loaded or converted.
constexpr bool isUnderstoodProjectStamp(std::int32_t stamp) {
    return stamp >= ReleaseStamp::kOldestProject && stamp <= ReleaseStamp::kCurrentRecord;
}

/// The stamp of the drawing's project data, or `kNoProjectStamp`; `savedBy` is that too where it
/// is not recorded. For the working drawing it first resets the live project, so that a load must
/// follow; with null it also refreshes the libraries.
std::int32_t getStoredProjectInfo(AcDbDatabase* database, ustr& name, std::int32_t& savedBy);

/// The same stamp, without touching anything. False for null and for a drawing without such data.
bool getDrawingDataVersion(const AcDbDatabase* database, std::int32_t& stamp, bool& legacy);

enum class ProjectNameStatus {
    kOk = 0,
    kNoPath = -2,
    kUnreadableFile = -3,
    kNoDictionary = -5,
    kNoProjectData = -6,
};

/// Of a drawing that need not be open.
ProjectNameStatus readProjectNameOfDrawingFile(std::u16string_view path, ustr& name);
