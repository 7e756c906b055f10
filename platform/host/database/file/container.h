#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "platform/host/database/file/bytes.h"
#include "platform/host/error_status.h"

// The container of a drawing file, as docs/drawing-file.md lays it out. This codec knows neither
// database nor classes: handles are numbers to it, and objects are bytes.

/// What a file remembers of a class, so that it can keep objects whose module is absent.
struct StoredClass {
    std::string name;
    std::string dxfName;
    std::string applicationName;
    bool isEntity = false;

    bool operator==(const StoredClass&) const = default;
};

/// Where in an object's fields a handle stands, and how it holds its target.
struct [[gnu::packed]] StoredReference {
    static constexpr std::uint8_t kKindCount = 4;

    std::uint8_t kind = 0;
    std::uint32_t offset = 0;
};

/// Whether every handle lies within the fields, behind the one before it.
bool referencesFit(std::span<const StoredReference> references, std::size_t fieldsSize);

/// One object. The views point into memory of whoever made the record.
struct StoredRecord {
    std::uint32_t classIndex = 0;
    std::uint64_t handle = 0;
    std::uint64_t owner = 0;  ///< 0 for the tables and the named-object dictionary.
    std::span<const StoredReference> references;
    ByteView extendedData;
    ByteView fields;
    ByteView graphics;
};

/// Why a file cannot be read or written.
struct FileFault {
    Acad::ErrorStatus status = Acad::eDamagedData;
    std::string reason;  ///< Without the file's name: "object 2F has a wrong checksum".
};

/// Collects the content of a drawing file. Records are read back in the order of adding.
class ContainerWriter {
public:
    std::uint32_t addClass(StoredClass storedClass);
    void addRecord(const StoredRecord& record);

    /// The file, in pieces to be written one behind the other. They last as long as the writer.
    /// Called once, after the last record.
    std::vector<ByteView> finish(std::uint64_t nextHandle, ByteView headerValues);

private:
    std::vector<StoredClass> classes_;
    ByteWriter front_;
    ByteWriter index_;
    std::vector<ByteWriter> records_;  ///< In portions, so that growing copies little.
    std::uint64_t recordsSize_ = 0;
    ByteWriter trailer_;
};

/// Looks into the bytes of a drawing file, which must outlive it.
class ContainerReader {
public:
    /// Checks every length, checksum, index and owner. Only after a success may the other
    /// members be used, and they cannot fail then.
    std::optional<FileFault> open(ByteView file);

    std::uint64_t nextHandle() const { return nextHandle_; }
    ByteView headerValues() const { return headerValues_; }
    const std::vector<StoredClass>& classes() const { return classes_; }

    std::size_t recordCount() const { return recordCount_; }
    std::uint64_t handleAt(std::size_t position) const;
    /// The positions of all records, by ascending handle.
    const std::vector<std::uint32_t>& positionsByHandle() const { return positionsByHandle_; }
    StoredRecord recordAt(std::size_t position) const;
    /// The whole record as it stands in the file, with its checksum.
    ByteView recordBytesAt(std::size_t position) const;

private:
    std::optional<FileFault> readFront(ByteReader& reader);
    std::optional<FileFault> checkRecords() const;
    std::optional<FileFault> checkRecord(std::size_t position) const;
    std::optional<FileFault> checkOwnership() const;
    void sortByHandle();
    std::uint64_t offsetAt(std::size_t position) const;

    std::uint64_t nextHandle_ = 0;
    ByteView headerValues_;
    std::vector<StoredClass> classes_;
    std::size_t recordCount_ = 0;
    ByteView index_;
    ByteView records_;
    std::vector<std::uint32_t> positionsByHandle_;
};
