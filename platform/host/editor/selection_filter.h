#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

class AcDbEntity;
struct resbuf;

/// Whether the name, without case, fits one of the patterns. These are in capitals and parted by
/// commas; "*" stands for any characters.
bool matchesAnyPattern(std::string_view name, std::string_view patterns);

/// The conditions of `acedSSGet`, as a tree.
class SelectionFilter {
public:
    /// The empty chain admits everything. Nothing for an unknown group or a bracket without
    /// partner.
    static std::optional<SelectionFilter> parse(const resbuf* chain);

    bool admits(const AcDbEntity& entity) const;

private:
    enum class Test { kAll, kAny, kNot, kType, kLayer };

    explicit SelectionFilter(Test test, std::string patterns = {})
        : test_(test), patterns_(std::move(patterns)) {}

    /// Reads operands up to and including `closing`; when that is empty, to the end of the chain.
    bool readOperands(const resbuf*& chain, const std::string& closing);

    Test test_;
    std::string patterns_;
    std::vector<SelectionFilter> operands_;
};
