#pragma once

#include "platform/host/database/object.h"
#include "store/variable_store.h"

/// The data record of drawings from before 2005. Opening such a drawing replaces it.
class DataObject : public AcDbObject {
public:
    ACRX_DECLARE_MEMBERS(DataObject)

    const QVar2& store() const;
    /// As the store's, but false for an empty block; the model is emptied in any case.
    bool getGeometryRecords(std::int32_t id, gm_model& model) const;

    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;
    /// The layout has not changed since the previous release.
    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const override;
    virtual Acad::ErrorStatus dwgOutLegacyFields(AcDbDwgFiler& filer) const;

private:
    QVar2 store_;
};

/// A variable store that belongs to the drawing and not to one entity: options, the packed project,
/// the data that parts of one product share. See data_records.h for where it lives.
class DataObject2 : public AcDbObject {
public:
    ACRX_DECLARE_MEMBERS(DataObject2)

    DataObject2() = default;
    explicit DataObject2(const DataObject& old);

    const QVar2& store() const;
    /// Needs write access, and counts as a change.
    QVar2& storeForWrite();

    /// Those of the store, behind the check for access.
    bool getInt16(std::int32_t id, std::int16_t& value) const;
    bool getInt32(std::int32_t id, std::int32_t& value) const;
    int getBytesLength(std::int32_t id) const;
    bool getBytes(std::int32_t id, void* buffer, std::size_t size) const;
    bool getGeometryRecords(std::int32_t id, gm_model& model) const;
    bool getBlobArray(std::int32_t id, std::vector<ByteBlock>& blocks) const;
    bool setInt16(std::int32_t id, std::int16_t value);
    bool setInt32(std::int32_t id, std::int32_t value);
    bool setBytes(std::int32_t id, const void* data, std::size_t length);
    bool setBlobArray(std::int32_t id, std::vector<ByteBlock> blocks);

    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;
    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const override;
    virtual Acad::ErrorStatus dwgOutLegacyFields(AcDbDwgFiler& filer) const;

private:
    Acad::ErrorStatus writeFields(AcDbDwgFiler& filer, StreamLayout layout) const;

    QVar2 store_;
};
