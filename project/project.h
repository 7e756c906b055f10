#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "platform/records/system_types.h"
#include "project/command_scope.h"
#include "project/project_record.h"
#include "project/viewports/display_settings.h"

class FloorFrame;
class HideModelStore;
class ProjectKeeper;
class ZIRNDwgProject;

/// What was last chosen when running indexes were given. The programming interface's record.
struct LatestRIOptions {
    std::int32_t value1 = 0;
    std::int32_t value2 = 0;
    std::int16_t word1 = 0;
    std::int16_t word2 = 0;
    bool flag1 = false;
    bool flag2 = false;
    std::int32_t value3 = 0;

    bool operator==(const LatestRIOptions&) const = default;
};
static_assert(sizeof(LatestRIOptions) == 20);

/// The answers of `ZIRNProject::checkProjectFiles`.
namespace ProjectFileChange {
inline constexpr int kProject = 1;
inline constexpr int kLinetypes = 2;
inline constexpr int kProducts = 4;
inline constexpr int kUnknown = 0xFFFF;
}  // namespace ProjectFileChange

/// What the product knows of one drawing: a `ProjectRecord`, and the operations on it.
///
/// Each open drawing has a *live* project in its `DatabaseRecord`, which commands read and change.
/// It keeps a *stored* one in its `ZIRNDwgProject`, where saving and undo reach it. A command loads
/// the live project from the stored one and stores its changes at its end: see `ProjectKeeper`.
/// Name, number, heights and systems are stored once, when the drawing is connected. The live ones
/// follow whichever project files the drawing works with, if any: see `ProjectBinding`.
class ZIRNProject {
public:
    /// Null is the working drawing, whose project is made on demand. Null without a drawing, and
    /// for another database that has no project yet.
    static ZIRNProject* ofDatabase(const AcDbDatabase* database = nullptr);

    /// Without a database, whatever touches a drawing touches the working one.
    explicit ZIRNProject(AcDbDatabase* database = nullptr);
    virtual ~ZIRNProject();
    ZIRNProject(const ZIRNProject&) = delete;
    ZIRNProject& operator=(const ZIRNProject&) = delete;

    const ProjectRecord& record() const { return record_; }
    ProjectRecord& record() { return record_; }
    const ProjectOptions& options() const { return record_.options; }
    ProjectOptions& options() { return record_.options; }
    const QVar2& variables() const { return record_.variables; }
    QVar2& variables() { return record_.variables; }
    const ustr& projectName() const { return record_.projectName; }
    std::int16_t drawingNumber() const { return record_.drawingNumber; }
    const ustr& secondName() const { return secondName_; }
    void setSecondName(ustr name) { secondName_ = std::move(name); }
    /// Good until the stored project changes under the live one, as by an undo.
    HideModelStore& hideModelStore() const;
    /// Changes with each hide pass and reset, and when an undo brings back other hidden lines.
    std::uint64_t hiddenLinesRevision() const;

    /// A new project's content, but for the drawing's GUID and counter: part GUIDs rest on those.
    void setDefaults();
    /// Forgets the name, the floor origin and the system table.
    void reset();

    // Loading and storing

    /// Whether the project has read, imported or created the stored one.
    bool isLoaded() const { return loaded_; }
    /// Stores what has changed, then takes the stored project and the floor origin. False, with
    /// the defaults, when the drawing has none that this release understands.
    bool loadFromDrawing(AcDbDatabase* database = nullptr);
    /// The first load of a drawing, with the libraries refreshed. False as above.
    bool loadAtOpen();
    /// For a drawing that is not open in the editor; reads the data of old releases too.
    bool loadFromDatabase(AcDbDatabase* database);
    /// True when the stored project holds the changes of this one afterwards; if it does so
    /// already, it is not touched. False without the product's dictionary, without a stored project
    /// unless `create`, and while the drawing has project data that this project has not loaded.
    bool storeToDrawing(bool create);
    /// For the end of a host command: stores only if the project has changed since it was last
    /// loaded or stored.
    void storeChanges();
    /// For the end of an undo or redo: stores nothing, and takes what that has changed.
    void reloadIfRecordChanged();
    /// Empties name and number, in the drawing too.
    void disconnect();
    /// The drawing has had all conversions, so `dataStamp` may be stored from now on.
    void markConverted();

    Acad::ErrorStatus writeRecord(AcDbDwgFiler& filer) const;
    Acad::ErrorStatus writeLegacyRecord(AcDbDwgFiler& filer) const;
    /// A damaged stream leaves the project as it was.
    Acad::ErrorStatus readRecord(AcDbDwgFiler& filer);
    /// Takes all that is filed.
    void copyFrom(const ZIRNProject& source);

    /// The ten lists as they are filed: each with a closing 0, unless it is full.
    std::vector<std::int32_t> packTable() const;
    void unpackTable(std::span<const std::int32_t> packed);

    /// 0 when no release of the product has saved the drawing.
    std::int32_t savedByVersion() const;
    void setSavedBy() { record_.savedByStamp = ReleaseStamp::kCurrentRelease; }
    void setSavedByStamp(std::int32_t stamp) { record_.savedByStamp = stamp; }
    void raiseDataStamp();
    void setStamps();

    // Drawings from before 2005

    /// False, with the defaults, when the drawing has no such data that can be used.
    bool importLegacyData(AcDbDatabase* database = nullptr);
    /// Imports, stores, and only then removes the old objects. `previousStamp` is the data stamp
    /// that they had, or -1 after a failure.
    bool convertLegacyData(std::int32_t& previousStamp);

    // What the libraries say before each command

    void refreshDefaults();
    /// The same, but it leaves no step of undo: for what follows an edit that may change nothing.
    void refreshDefaultsUnasked();
    void takeProjectPoints();
    void takeDefaultLinetype();
    void takeTextStyle();
    /// Has the libraries work with this drawing's project, or with none. A loaded project takes
    /// name and number from the one that lists its drawing.
    void lookupProjectDrawing();
    /// The drawing has project data, but no project to work with.
    bool isNotInProject() const;
    /// `ProjectFileChange` bits. No dates are remembered, so each readable file counts as changed.
    int checkProjectFiles() const;

    // Floor, as of the last load

    const AcGePoint3d& floorOrigin() const { return floorOrigin_; }
    const AcGeVector3d& floorDirection() const { return floorDirection_; }
    const FloorFrame& floorFrame() const { return *floorFrame_; }
    void setFloorOrigin(const AcGePoint3d& origin) { floorOrigin_ = origin; }

    // Systems. While the table is empty, look-ups read the copy that came with the drawing.

    void buildSystemTable();
    void allocateSystems(std::size_t count);
    void freeSystems() { record_.systems.clear(); }
    void rebuildSystemCopy() { systemCopy_ = record_.systems; }
    std::span<const SystemRecord> systems() const;
    void setSystemName(std::size_t index, const ustr& name);
    ustr systemName(std::size_t index) const;
    /// White for an unknown code.
    std::int16_t systemColor(int code, int systemType) const;
    /// CONTINUOUS for an unknown code.
    AcDbObjectId systemLinetype(int code, int systemType) const;
    /// False for an unknown code, and while the project is not loaded.
    bool getSystemInfo(int code, ProjectDisplaySettings& settings, SystemDrawInfo& system) const;

    // Display and design options

    void getAnnotationSettings(ProjectDisplaySettings& settings) const;
    bool getAnnotationSettingsIfLoaded(ProjectDisplaySettings& settings) const;
    void getDisplayOptions(za2optionstype& display) const;
    /// In the working drawing; null when nothing is overridden.
    AcDbObjectId displayLinetypeId() const;
    void copyPreferences(DrawingPreferences& preferences) const;
    void setPreferences(const DrawingPreferences& preferences);
    void readDrawingOption();
    /// Whether product objects that are read into other drawings stay proxies.
    bool proxyForeignObjects();
    /// In pixels. The user's setting goes before the drawing's.
    double searchCircleSize();
    void setSearchCircleSize(double size);

    void normaliseOptionBlocks();
    /// Corrects each wrong line kind, after an alert.
    static void checkOptionBlock(Discipline kind, OptionBlock& block);
    void getKindOptions(KindOptions& options, Discipline kind);
    bool getKindSetting(Discipline kind, std::int32_t& integer, double& real) const;
    std::int32_t statusId() const;
    void currentSelectionRecord(vyldesignoptionstype& selection, std::int32_t& status) const;
    SizeRecord currentSelectionTail() const { return record_.currentSelection.sizeRecord; }

    // Variables

    /// Made at the first call.
    astr drawingGuid();
    /// 1, 2, 3 and so on; no reload or undo takes it back.
    std::int32_t nextCounter();
    /// The same counter, as part GUIDs know it.
    std::int32_t nextGuidCounter() { return nextCounter(); }
    void setLatestRIOptions(const LatestRIOptions& options);
    /// Stops at the first value that was never set.
    bool getLatestRIOptions(LatestRIOptions& options) const;
    void setDimensionFormat(const DimensionTextFormat& format);
    bool getDimensionFormat(int kind, DimensionTextFormat& format) const;
    std::vector<DimensionTextFormat> loadDimensionFormats() const;
    void saveDimensionFormats(std::span<const DimensionTextFormat> formats);

    // Viewports; see viewport_options.h

    std::vector<ViewportRecord>& viewportRecords() { return record_.viewportRecords; }
    /// Above all numbers that the project's records have ever had, as long as there are any.
    std::int32_t nextViewportNumber();
    /// -1 when there never was one, 0 after it has gone.
    std::int32_t mainViewportNumber() const;
    /// Also marks that viewport's record as one that follows the main viewport.
    void setMainViewportNumber(std::int32_t number);
    /// While the project has no records, takes those of the drawing's data record.
    void determineMainViewport();

private:
    friend class CommandScope;
    friend class ProjectKeeper;

    /// False, with no setting of the drawing changed, when the command must not run.
    bool beginCommand(const CommandScope::Checks& checks);
    /// Ends the running command, in whichever drawing it began.
    void endCommand();

    ProjectKeeper& keeper();
    AcDbDatabase* drawing() const;
    Acad::ErrorStatus write(AcDbDwgFiler& filer, StreamLayout layout) const;
    void replaceRecord(ProjectRecord record);
    void noteViewportNumbers();
    void takeFloorOrigin(AcDbDatabase* database);
    void takeDefaultIds();
    void takeStored(const ZIRNDwgProject& stored, bool withHideModels);
    bool hideModelsChanged() const;
    void noteHideModelsFiled();
    ByteBlock hideModelBlob() const;
    void setHideModelBlob(ByteBlock blob);
    bool importLegacyObjects(AcDbDatabase* database);

    AcDbDatabase* database_;
    ProjectRecord record_;
    /// The store is built from the blob at its first use, which a stored project never makes.
    ByteBlock hideBlob_;
    mutable std::unique_ptr<HideModelStore> hideModels_;
    mutable std::uint64_t filedHideModelRevision_ = 0;
    std::uint64_t hiddenLinesBefore_ = 0;  ///< The revision when the blob was set.
    ustr secondName_;
    std::vector<SystemRecord> systemCopy_;
    std::int32_t highestViewportNumber_ = 0;

    AcGePoint3d floorOrigin_;
    AcGeVector3d floorDirection_ = AcGeVector3d::kXAxis;
    std::unique_ptr<FloorFrame> floorFrame_;

    bool loaded_ = false;
    bool drawingOptionRead_ = false;
    /// Only a live project has one.
    std::unique_ptr<ProjectKeeper> keeper_;
};

/// Null is the working drawing's project. False without one.
bool copyDrawingPreferences(DrawingPreferences& preferences, const ZIRNProject* project = nullptr);
