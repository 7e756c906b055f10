#pragma once

#include <map>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "platform/host/database/open_object.h"

/// Owns objects under keys, which compare exactly. An entry whose object is erased is absent.
class AcDbDictionary : public AcDbObject {
public:
    ACRX_DECLARE_MEMBERS(AcDbDictionary)

    struct Entry {
        std::string name;
        AcDbObjectId id;
    };

    /// Null when there is no such entry.
    AcDbObjectId idOf(std::string_view key) const;
    bool has(std::string_view key) const { return !idOf(key).isNull(); }
    /// The same with a status: `eKeyNotFound`.
    Acad::ErrorStatus getAt(std::string_view key, AcDbObjectId& id) const;
    /// Opens the object; the caller closes it.
    template <class T>
    Acad::ErrorStatus getAt(std::string_view key, T*& object, AcDb::OpenMode mode) const {
        object = nullptr;
        const AcDbObjectId id = idOf(key);
        return id.isNull() ? Acad::eKeyNotFound : acdbOpenObject(object, id, mode);
    }
    /// `eKeyNotFound`, and the empty key, when the dictionary does not hold the object.
    Acad::ErrorStatus nameAt(AcDbObjectId id, std::string& key) const;

    /// Takes a new object, which stays open for write, and erases the one that had the key. After
    /// a failure the object is still the caller's.
    Acad::ErrorStatus setAt(std::string_view key, AcDbObject* object, AcDbObjectId& id);
    /// Erases the entry's object.
    Acad::ErrorStatus remove(std::string_view key);

    /// As they are now, sorted by key.
    std::vector<Entry> entries() const;
    AcDbObjectIdArray memberIds() const override;

    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const override;
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;

private:
    void enter(std::string key, AcDbObjectId id);

    /// All objects that ever had a key, oldest first, so that undo only has to un-erase one.
    std::map<std::string, std::vector<AcDbObjectId>, std::less<>> holders_;
    std::unordered_map<AcDbObjectId, std::string_view> keys_;
};
