#pragma once

#include <cstdint>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>

#include "platform/host/classes/rx_object.h"
#include "platform/host/database/handle.h"
#include "platform/host/database/types.h"
#include "platform/host/error_status.h"
#include "platform/host/result_buffer.h"

class AcDbDwgFiler;
class AcDbDxfFiler;
class AcDbIdMapping;

/// Thrown when an object is read or changed without being open for it.
struct OpenModeError : std::logic_error {
    using std::logic_error::logic_error;
};

/// Anything that can live in a database.
///
/// A new object belongs to its maker, has the null id and passes all checks. Once added to a
/// database it belongs to that, keeps its address until the database goes, and is used between
/// an open and a `close`.
class AcDbObject : public AcRxObject {
public:
    ACRX_DECLARE_MEMBERS(AcDbObject)

    ~AcDbObject() override;
    AcDbObject(const AcDbObject&) = delete;
    AcDbObject& operator=(const AcDbObject&) = delete;

    AcDbObjectId objectId() const { return id_; }
    AcDbObjectId ownerId() const { return owner_; }
    AcDbDatabase* database() const { return id_.database(); }
    AcDbHandle handle() const { return id_.handle(); }

    bool isReadEnabled() const;
    bool isWriteEnabled() const;
    /// Both throw `OpenModeError`. Every setter calls the second before it changes anything, which
    /// lets transactions and undo take their image and marks the drawing as modified.
    void assertReadEnabled() const;
    void assertWriteEnabled(bool autoUndo = true, bool recordModified = true);

    /// From read to write, as an open for write would; harmless when writable already.
    Acad::ErrorStatus upgradeOpen();
    /// Gives up a direct open's write access. What a transaction holds stays until that ends.
    Acad::ErrorStatus downgradeOpen();
    /// Ends one direct open. Harmless when there is none.
    Acad::ErrorStatus close();
    /// True when the next `close` leaves no direct open, whatever transactions hold.
    bool isReallyClosing() const { return directOpens_ <= 1; }
    bool isTransactionResident() const { return transactionAccess_ != Access::None; }

    /// Needs write access. An erased object keeps its id and can be brought back with false.
    /// What `DatabaseRoots` names cannot be erased.
    Acad::ErrorStatus erase(bool erasing = true);
    bool isErased() const { return erased_; }

    virtual bool isAProxy() const { return false; }

    /// A copy of fields and extended data outside any database, for the caller to own. Null when
    /// the class has no constructor, or its writer or reader fails.
    AcDbObject* clone() const;

    /// A copy of one application's chain, from its name on; without a name, of all chains. Null
    /// when there is none.
    ResultChain xData(std::string_view application = {}) const;
    /// Replaces the data of the applications in the chain, each of which begins with its name;
    /// a name alone removes them. They must be registered in the object's database.
    Acad::ErrorStatus setXData(const resbuf* chain);

    /// One pair serves file, undo, copy and write block. An override calls its base first. The
    /// reader also runs on objects in use, and must leave nothing of their newer values.
    virtual Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const;
    virtual Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer);
    /// The fields, with owner and extended data around them.
    Acad::ErrorStatus dwgOut(AcDbDwgFiler& filer) const;
    Acad::ErrorStatus dwgIn(AcDbDwgFiler& filer);

    /// The groups behind handle and owner. `eInvalidResBuf` says that there is no DXF form.
    virtual Acad::ErrorStatus dxfOutFields(AcDbDxfFiler& filer) const;
    virtual Acad::ErrorStatus dxfInFields(AcDbDxfFiler& filer);

    /// Clones the object and what it owns into `owner` and enters the pairs. The clone comes back
    /// open for write, or null when there is nothing to clone.
    virtual Acad::ErrorStatus deepClone(AcDbObject* owner, AcDbObject*& clone,
                                        AcDbIdMapping& mapping, bool isPrimary = true) const;
    /// The same into another database, where hard pointers take their targets along.
    virtual Acad::ErrorStatus wblockClone(AcDbObject* owner, AcDbObject*& clone,
                                          AcDbIdMapping& mapping, bool isPrimary = true) const;

    /// What a table, block or dictionary holds and is not erased, in its own order. Members are
    /// filed for files and for `kIdFiler` only: a copy or clone of a container starts empty, and
    /// undo never has to remember a whole list.
    virtual AcDbObjectIdArray memberIds() const { return {}; }

protected:
    AcDbObject();

    /// Asked before the object is opened or upgraded; any status but `eOk` refuses.
    virtual Acad::ErrorStatus subOpen(AcDb::OpenMode /*mode*/) { return Acad::eOk; }

private:
    friend class ObjectTable;
    friend class HostAccess;
    friend class ChangeLog;
    friend class AcDbTransactionManager;

    enum class Access : std::uint8_t { None, Read, Write };

    std::unique_ptr<std::string> xData_;  ///< Encoded; null when there is none.
    AcDbObjectId id_;
    AcDbObjectId owner_;
    std::uint32_t imagedAt_ = 0;  ///< The change log's epoch in which its image was last taken.
    std::uint32_t directOpens_ = 0;
    bool directWrite_ = false;
    Access transactionAccess_ = Access::None;
    bool erased_ = false;
    bool changedSinceSave_ = true;
    mutable bool hostAccess_ = false;
};
