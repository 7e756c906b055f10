#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>

#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/database/handle.h"

/// DXF text in the making: for each group a line with its code and a line with its value.
class DxfText {
public:
    DxfText& text(int code, std::string_view value);
    DxfText& integer(int code, std::int64_t value);
    DxfText& real(int code, double value);
    DxfText& point(int code, const AcGePoint2d& value);
    DxfText& point(int code, const AcGePoint3d& value);
    DxfText& handle(int code, AcDbHandle value);
    DxfText& group(const DxfGroup& value);

    /// The groups with which every record begins.
    DxfText& record(std::string_view type, AcDbHandle own, AcDbHandle owner);
    DxfText& subclass(std::string_view name) { return text(AcDb::kDxfSubclass, name); }
    DxfText& section(std::string_view name, const DxfText& content);
    DxfText& append(const DxfText& other);

    const std::string& lines() const { return lines_; }
    /// How many numbers and points are missing from them, since they were not finite.
    int notFiniteCount() const { return notFinite_; }

private:
    DxfText& line(int code, std::string_view value);
    DxfText& coordinates(int code, std::initializer_list<double> values);

    std::string lines_;
    int notFinite_ = 0;
};

/// Hands out handles for the records that DXF needs and the drawing lacks.
class SpareHandles {
public:
    explicit SpareHandles(AcDbHandle first) : next_(first.value()) {}

    AcDbHandle take() { return AcDbHandle(next_++); }

private:
    std::uint64_t next_;
};
