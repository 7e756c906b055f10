#pragma once

#include <string>
#include <utility>
#include <vector>

#include "platform/host/database/dwg_filer.h"
#include "platform/host/database/file/container.h"

class AcDbObject;

/// Makes the bytes that a file keeps of an object: ids become handles, and their places are listed.
class FileOutFiler : public AcDbDwgFiler {
public:
    /// Objects that remember other files do so as seen from `drawingFile`.
    explicit FileOutFiler(const AcDbDatabase& database, std::string drawingFile = {})
        : database_(database), drawingFile_(std::move(drawingFile)) {}

    AcDb::FilerType filerType() const override { return AcDb::kFileFiler; }
    std::size_t bytesLeft() const override { return 0; }
    std::size_t tell() const override { return bytes_.size(); }

    /// Ready for the next object.
    void clear();

    const std::string& drawingFile() const { return drawingFile_; }
    ByteView bytes() const { return bytes_.bytes(); }
    std::span<const StoredReference> references() const { return references_; }
    /// An id of another database was filed. Like that of an erased object it has become null.
    bool metForeignId() const { return metForeignId_; }

protected:
    Acad::ErrorStatus getBytes(void*, std::size_t) override { return Acad::eNotApplicable; }
    Acad::ErrorStatus putBytes(const void* bytes, std::size_t count) override;
    Acad::ErrorStatus putId(AcDb::ReferenceType type, AcDbObjectId id) override;

private:
    const AcDbDatabase& database_;
    std::string drawingFile_;
    ByteWriter bytes_;
    std::vector<StoredReference> references_;
    bool metForeignId_ = false;
};

/// Reads such bytes, which must outlive it. A handle that the database lacks gives the null id.
class FileInFiler : public AcDbDwgFiler {
public:
    FileInFiler(const AcDbDatabase& database, ByteView bytes)
        : database_(database), bytes_(bytes) {}

    AcDb::FilerType filerType() const override { return AcDb::kFileFiler; }
    std::size_t bytesLeft() const override { return bytes_.size() - position_; }
    Acad::ErrorStatus seek(std::size_t offset) override;
    std::size_t tell() const override { return position_; }

    const std::string& drawingFile() const;

protected:
    Acad::ErrorStatus getBytes(void* bytes, std::size_t count) override;
    Acad::ErrorStatus putBytes(const void*, std::size_t) override { return Acad::eNotApplicable; }
    Acad::ErrorStatus getId(AcDb::ReferenceType type, AcDbObjectId& id) override;

private:
    const AcDbDatabase& database_;
    ByteView bytes_;
    std::size_t position_ = 0;
};

/// The full path of the drawing file that a filer writes or reads. Empty for one in memory.
std::string drawingFileOf(const AcDbDwgFiler& filer);

/// Run an object's writer or reader with the host's own access, behind the barrier. A failure of
/// the filer counts even when the object has overlooked it.
Acad::ErrorStatus fileFieldsOut(const AcDbObject& object, AcDbDwgFiler& filer);
Acad::ErrorStatus fileFieldsIn(AcDbObject& object, AcDbDwgFiler& filer);
