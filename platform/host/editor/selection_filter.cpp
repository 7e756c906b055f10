/*
 * Turns a chain of result buffers into a tree of conditions and tests entities against it. The
 * root made by parse demands all its operands, and each opening bracket becomes a child that
 * readOperands fills by calling itself. admits walks the tree down to its leaves, which compare a
 * DXF name or a layer with a pattern list. Names and filter texts are both folded beforehand, so
 * the comparison itself is exact.
 */
#include "platform/host/editor/selection_filter.h"

#include <algorithm>

#include "platform/host/database/entity.h"
#include "platform/host/database/symbol_table.h"
#include "platform/host/editor/selection.h"

namespace {

bool matchesPattern(std::string_view name, std::string_view pattern) {
    std::size_t star = pattern.find('*');
    if (star == std::string_view::npos) {
        return name == pattern;
    }
    // What stands before the first star is anchored to the start of the name.
    if (!name.starts_with(pattern.substr(0, star))) {
        return false;
    }
    name.remove_prefix(star);
    pattern.remove_prefix(star + 1);
    while ((star = pattern.find('*')) != std::string_view::npos) {
        // Taking the earliest find leaves the longest rest, so no later match is lost.
        // "WALL-EXT-1" against "W*EXT*1": after the W, "EXT" is found at 4, 4 + 3 characters go,
        // and "-1" must end with "1".
        const std::size_t found = name.find(pattern.substr(0, star));
        if (found == std::string_view::npos) {
            return false;
        }
        name.remove_prefix(found + star);
        pattern.remove_prefix(star + 1);
    }
    // Only unused characters are left here, so "AB*BC" does not fit "ABC".
    return name.ends_with(pattern);
}

}  // namespace

bool matchesAnyPattern(std::string_view name, std::string_view patterns) {
    const std::string folded = acdbFoldedName(name);
    for (std::size_t comma; (comma = patterns.find(',')) != std::string_view::npos;
         patterns.remove_prefix(comma + 1)) {
        if (matchesPattern(folded, patterns.substr(0, comma))) {
            return true;
        }
    }
    return matchesPattern(folded, patterns);
}

std::optional<SelectionFilter> SelectionFilter::parse(const resbuf* chain) {
    SelectionFilter filter(Test::kAll);
    return filter.readOperands(chain, {}) ? std::optional(std::move(filter)) : std::nullopt;
}

bool SelectionFilter::readOperands(const resbuf*& chain, const std::string& closing) {
    while (chain) {
        // The chain is a reference and moves on before the item is judged, so after a nested call
        // the outer level continues behind the closing bracket.
        const resbuf& item = *std::exchange(chain, chain->rbnext);
        const bool known = item.restype == kFilterEntityType || item.restype == kFilterLayer ||
                           item.restype == kFilterOperator;
        if (!known || !item.resval.rstring) {
            return false;
        }
        const std::string text = acdbFoldedName(item.resval.rstring);
        if (item.restype != kFilterOperator) {
            operands_.push_back(
                SelectionFilter(item.restype == kFilterLayer ? Test::kLayer : Test::kType, text));
        } else if (text == "<AND" || text == "<OR" || text == "<NOT") {
            operands_.push_back(SelectionFilter(text == "<AND"  ? Test::kAll
                                                : text == "<OR" ? Test::kAny
                                                                : Test::kNot));
            // "<OR" waits for "OR>".
            if (!operands_.back().readOperands(chain, text.substr(1) + '>')) {
                return false;
            }
        } else {
            // A closing bracket that nobody awaits fails, also at the top.
            return !closing.empty() && text == closing;
        }
    }
    return closing.empty();
}

bool SelectionFilter::admits(const AcDbEntity& entity) const {
    const auto holds = [&](const SelectionFilter& operand) { return operand.admits(entity); };
    switch (test_) {
        case Test::kAll:
            // Without operands this holds, so an empty chain admits everything, while an empty
            // "<OR" admits nothing.
            return std::ranges::all_of(operands_, holds);
        case Test::kAny:
            return std::ranges::any_of(operands_, holds);
        case Test::kNot:
            return std::ranges::none_of(operands_, holds);
        case Test::kType:
            return matchesAnyPattern(entity.isA()->dxfName(), patterns_);
        case Test::kLayer:
            return matchesAnyPattern(entity.layer(), patterns_);
    }
    return false;
}
