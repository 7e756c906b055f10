#pragma once

#include <memory>
#include <string_view>

struct dwptype;

inline constexpr std::string_view kDucLibrary = "ZirnDuc";

void enterDucCall(std::string_view name, int ordinal = 0);

/// A copy that may outlive the part and its module: without object pointer and geometry model.
std::shared_ptr<const dwptype> keepRecord(const dwptype& part);
