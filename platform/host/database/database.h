#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>

#include "platform/host/database/handle.h"
#include "platform/host/database/header_values.h"
#include "platform/host/database/types.h"
#include "platform/host/error_status.h"

class AcDbBlockTable;
class AcDbDatabaseReactor;
class AcDbDictionary;
class AcDbIdMapping;
class AcDbLayerTable;
class AcDbLinetypeTable;
class AcDbObject;
class AcDbRegAppTable;
class AcDbTextStyleTable;
class AcDbTransactionManager;
class AcDbViewportTable;
class ObjectTable;
class UndoHistory;

namespace AcDb {

/// What a reader of a drawing file denies to others meanwhile.
enum FileShareMode : int { kDenyReadWrite = 0x10, kDenyWrite = 0x20, kDenyNone = 0x40 };

}  // namespace AcDb

/// What another area of the host keeps per database: an index, a claim on the file.
class DatabaseAttachment {
public:
    virtual ~DatabaseAttachment() = default;

    /// The object was appended, erased, restored or is about to be changed. Comes often, and before
    /// the change is complete: note the id and look later.
    virtual void objectChanged(AcDbObjectId /*id*/) {}
};

/// The objects from which all others of a drawing are reached.
struct DatabaseRoots {
    AcDbObjectId blockTable;
    AcDbObjectId layerTable;
    AcDbObjectId linetypeTable;
    AcDbObjectId textStyleTable;
    AcDbObjectId viewportTable;
    AcDbObjectId regAppTable;
    AcDbObjectId namedObjects;
    AcDbObjectId modelSpace;
    AcDbObjectId paperSpace;
    AcDbObjectId layerZero;
    AcDbObjectId byLayerLinetype;
    AcDbObjectId byBlockLinetype;
    AcDbObjectId continuousLinetype;
};

/// One drawing in memory. It owns its objects; when it goes, their ids turn invalid.
class AcDbDatabase {
public:
    /// Without the default content the database is empty, ready for `readDwgFile`. Whether it has
    /// a document is the editor's doing, whatever `noDocument` says.
    explicit AcDbDatabase(bool buildDefaultDrawing = true, bool noDocument = false);
    ~AcDbDatabase();
    AcDbDatabase(const AcDbDatabase&) = delete;
    AcDbDatabase& operator=(const AcDbDatabase&) = delete;

    // Tables and dictionaries. Their ids are null in an empty database.

    AcDbObjectId blockTableId() const { return roots_.blockTable; }
    AcDbObjectId layerTableId() const { return roots_.layerTable; }
    AcDbObjectId linetypeTableId() const { return roots_.linetypeTable; }
    AcDbObjectId textStyleTableId() const { return roots_.textStyleTable; }
    AcDbObjectId viewportTableId() const { return roots_.viewportTable; }
    AcDbObjectId regAppTableId() const { return roots_.regAppTable; }
    AcDbObjectId namedObjectsDictionaryId() const { return roots_.namedObjects; }
    /// The entry `kLayoutDictionaryName` of the named objects.
    AcDbObjectId layoutDictionaryId() const;
    AcDbObjectId modelSpaceId() const { return roots_.modelSpace; }
    AcDbObjectId paperSpaceId() const { return roots_.paperSpace; }
    AcDbObjectId layerZero() const { return roots_.layerZero; }
    AcDbObjectId byLayerLinetype() const { return roots_.byLayerLinetype; }
    AcDbObjectId byBlockLinetype() const { return roots_.byBlockLinetype; }
    AcDbObjectId continuousLinetype() const { return roots_.continuousLinetype; }

    /// These open the table; the caller closes it.
    Acad::ErrorStatus getBlockTable(AcDbBlockTable*& table, AcDb::OpenMode mode) const;

    // Objects

    /// Takes a new object, gives it id and handle and leaves it open for write. Tables, blocks and
    /// dictionaries call this for what they are given.
    Acad::ErrorStatus addAcDbObject(AcDbObjectId& id, AcDbObject* object, AcDbObjectId owner = {});
    /// Null for the null handle and an unknown one.
    AcDbObjectId idOfHandle(AcDbHandle handle) const;
    /// The same with a status: `eUnknownHandle`.
    Acad::ErrorStatus getAcDbObjectId(AcDbObjectId& id, AcDbHandle handle) const;

    // Header values

    const HeaderValues& header() const { return header_; }
    /// Change a copy of `header()` and set it; transactions and undo take it back.
    Acad::ErrorStatus setHeader(const HeaderValues& values);

    AcDbObjectId clayer() const { return header_.currentLayer; }
    AcDbObjectId celtype() const { return header_.currentLinetype; }
    AcDbObjectId textstyle() const { return header_.currentTextStyle; }
    AcCmColor cecolor() const { return header_.currentColor; }
    AcDb::LineWeight celweight() const { return header_.currentLineWeight; }
    double elevation() const { return header_.elevation; }
    double angbase() const { return header_.angleBase; }
    bool angdir() const { return header_.anglesClockwise; }
    bool limcheck() const { return header_.limitsCheck; }
    std::int16_t dragmode() const { return header_.dragMode; }
    bool tilemode() const { return header_.tileMode; }
    bool saveproxygraphics() const { return header_.savesProxyGraphics; }
    AcGePoint3d ucsorg() const { return header_.ucsOrigin; }
    AcGeVector3d ucsxdir() const { return header_.ucsXAxis; }
    AcGeVector3d ucsydir() const { return header_.ucsYAxis; }

    /// The three ids must name records of their kind in this database.
    Acad::ErrorStatus setClayer(AcDbObjectId layer);
    Acad::ErrorStatus setCeltype(AcDbObjectId linetype);
    Acad::ErrorStatus setTextstyle(AcDbObjectId style);
    Acad::ErrorStatus setElevation(double elevation);
    Acad::ErrorStatus setAngbase(double angle);
    Acad::ErrorStatus setAngdir(bool clockwise);
    Acad::ErrorStatus setLimcheck(bool check);
    Acad::ErrorStatus setDragmode(std::int16_t mode);
    Acad::ErrorStatus setTilemode(bool tiled);
    Acad::ErrorStatus setSaveproxygraphics(bool save);
    Acad::ErrorStatus setUcs(const AcGePoint3d& origin, const AcGeVector3d& xAxis,
                             const AcGeVector3d& yAxis);

    // Changes

    AcDbTransactionManager* transactionManager() const;
    UndoHistory& undoHistory() const;

    /// Reactors are not owned. Removing one that is not there answers `eKeyNotFound`.
    Acad::ErrorStatus addReactor(AcDbDatabaseReactor* reactor);
    Acad::ErrorStatus removeReactor(AcDbDatabaseReactor* reactor);

    bool isModified() const { return modified_; }
    void setModified(bool modified) { modified_ = modified; }

    /// Asked before each open for write, append and change of the header; any status but `eOk`
    /// refuses. The editor checks document locks here, and an xref is read only through it.
    void setWriteGate(std::function<Acad::ErrorStatus()> gate) { writeGate_ = std::move(gate); }
    Acad::ErrorStatus checkWritable() const { return writeGate_ ? writeGate_() : Acad::eOk; }

    // Files

    /// Replaces the whole content by that of the file. A refused file changes nothing.
    Acad::ErrorStatus readDwgFile(std::string_view path, int shareMode = AcDb::kDenyWrite,
                                  bool allowCodePageConversion = false,
                                  std::string_view password = {});
    Acad::ErrorStatus saveAs(std::string_view path);

    /// Full Windows paths, empty while there is none: where the drawing lives now, and the file
    /// that it was read from.
    const std::string& getFilename() const { return fileName_; }
    const std::string& originalFileName() const { return originalFileName_; }
    void setFilename(std::string path) { fileName_ = std::move(path); }
    void setOriginalFileName(std::string path) { originalFileName_ = std::move(path); }

    /// For a database loaded as an xref: its block record in the drawing that refers to it.
    AcDbObjectId xrefBlockId() const { return xrefBlock_; }
    void setXrefBlockId(AcDbObjectId record) { xrefBlock_ = record; }

    // Cloning

    /// Clones objects of this database into `owner`; the mapping tells the context.
    Acad::ErrorStatus deepCloneObjects(const AcDbObjectIdArray& ids, AcDbObjectId owner,
                                       AcDbIdMapping& mapping);
    /// A new database whose model space holds the entities, or those of a block.
    Acad::ErrorStatus wblock(std::unique_ptr<AcDbDatabase>& result, const AcDbObjectIdArray& ids,
                             const AcGePoint3d& basePoint);
    Acad::ErrorStatus wblock(std::unique_ptr<AcDbDatabase>& result, AcDbObjectId block);
    /// Takes the model space of `source` in as a block definition of that name.
    Acad::ErrorStatus insert(AcDbObjectId& block, std::string_view name, AcDbDatabase& source);

    // For the host's other areas

    ObjectTable& objects() const;

    /// The database's `T`, made from the database at the first call and kept as long as the
    /// content.
    template <class T>
    T& attachment() {
        if (T* found = findAttachment<T>()) {
            return *found;
        }
        return static_cast<T&>(attach(std::make_unique<T>(*this)));
    }
    template <class T>
    T* findAttachment() const {
        return static_cast<T*>(attachmentOfType(typeid(T)));
    }
    const std::vector<std::unique_ptr<DatabaseAttachment>>& attachments() const;

private:
    friend class ObjectTable;
    friend class ChangeLog;
    friend class TiledSpaceScope;
    struct State;

    void buildDefaultContent();
    DatabaseAttachment& attach(std::unique_ptr<DatabaseAttachment> attachment);
    DatabaseAttachment* attachmentOfType(const std::type_info& type) const;
    template <class Value>
    Acad::ErrorStatus setHeaderValue(Value HeaderValues::*field, const Value& value);

    std::unique_ptr<State> state_;
    DatabaseRoots roots_;
    HeaderValues header_;
    std::function<Acad::ErrorStatus()> writeGate_;
    std::string fileName_;
    std::string originalFileName_;
    AcDbObjectId xrefBlock_;
    bool modified_ = false;
};

constexpr std::string_view kLayoutDictionaryName = "ACAD_LAYOUT";

/// The database that functions without a database argument act on. Null without a document.
AcDbDatabase* acdbWorkingDatabase();
void acdbSetWorkingDatabase(AcDbDatabase* database);

/// Makes a database the working one for a scope.
class WorkingDatabaseScope {
public:
    explicit WorkingDatabaseScope(AcDbDatabase* database);
    ~WorkingDatabaseScope();
    WorkingDatabaseScope(const WorkingDatabaseScope&) = delete;
    WorkingDatabaseScope& operator=(const WorkingDatabaseScope&) = delete;

private:
    AcDbDatabase* previous_;
};
