#pragma once

// What a walk along a network remembers. Neither class allocates for each step, which would
// outweigh the walk itself on a large network.

#include <cstdint>
#include <optional>
#include <span>
#include <unordered_map>
#include <vector>

#include "platform/host/database/object_id.h"

/// The ids that a walk has met: one bit each, since the parts of a network have neighbouring ids.
class VisitedIds {
public:
    /// False when it is there already.
    bool insert(AcDbObjectId id) {
        std::uint64_t& word = words_[id.value() / kWordBits];
        const bool isNew = (word & bitOf(id)) == 0;
        word |= bitOf(id);
        size_ += isNew ? 1 : 0;
        return isNew;
    }

    bool contains(AcDbObjectId id) const {
        const auto word = words_.find(id.value() / kWordBits);
        return word != words_.end() && (word->second & bitOf(id)) != 0;
    }

    int size() const { return size_; }

private:
    static constexpr std::uint32_t kWordBits = 64;

    static std::uint64_t bitOf(AcDbObjectId id) { return 1ULL << id.value() % kWordBits; }

    std::unordered_map<std::uint32_t, std::uint64_t> words_;
    int size_ = 0;
};

/// The ids that a walk has still to look at, level by level. It stands in for a stack of calls,
/// since a network may be deeper than any thread's stack.
class WalkStack {
public:
    /// With `eachStartsWalk` each id starts a walk of its own, which ends before the next id is
    /// looked at.
    void push(std::span<const AcDbObjectId> ids, bool eachStartsWalk = false) {
        const auto first = static_cast<std::uint32_t>(ids_.size());
        levels_.push_back({first, first, eachStartsWalk});
        extend(ids);
    }

    bool empty() const { return levels_.empty(); }

    // These work on the top level.

    void extend(std::span<const AcDbObjectId> ids) {
        ids_.insert(ids_.end(), ids.begin(), ids.end());
    }

    bool eachStartsWalk() const { return levels_.back().eachStartsWalk; }

    /// Nothing when the level is used up.
    std::optional<AcDbObjectId> next() {
        std::uint32_t& next = levels_.back().next;
        return next < ids_.size() ? std::optional(ids_[next++]) : std::nullopt;
    }

    void pop() {
        ids_.resize(levels_.back().first);
        levels_.pop_back();
    }

private:
    struct Level {
        std::uint32_t first;
        std::uint32_t next;
        bool eachStartsWalk;
    };

    std::vector<AcDbObjectId> ids_;
    std::vector<Level> levels_;
};
