#pragma once

#include <string>
#include <utility>

#include "platform/host/database/dwg_filer.h"

/// Files into memory. Writing appends; reading starts at the first byte and has its own position.
class AcDbMemoryFiler : public AcDbDwgFiler {
public:
    explicit AcDbMemoryFiler(AcDb::FilerType type = AcDb::kCopyFiler, std::string bytes = {})
        : type_(type), bytes_(std::move(bytes)) {}

    AcDb::FilerType filerType() const override { return type_; }

    std::size_t bytesLeft() const override { return bytes_.size() - position_; }
    Acad::ErrorStatus seek(std::size_t offset) override;
    std::size_t tell() const override { return position_; }

    /// Back to the first byte, with a clean status.
    void rewind();
    /// Empty again, with a clean status; the memory is kept for the next use.
    void clear();

    const std::string& bytes() const { return bytes_; }

protected:
    Acad::ErrorStatus getBytes(void* bytes, std::size_t count) override;
    Acad::ErrorStatus putBytes(const void* bytes, std::size_t count) override;

private:
    AcDb::FilerType type_;
    std::string bytes_;
    std::size_t position_ = 0;
};
