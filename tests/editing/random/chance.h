#pragma once

#include <cstdlib>
#include <random>

/// How many seeds each random test tries: KORVEX_EDIT_SEEDS, or else its usual few.
inline int seedCount(int usual) {
    const char* wanted = std::getenv("KORVEX_EDIT_SEEDS");
    return wanted ? std::atoi(wanted) : usual;
}

/// The standard distributions differ from library to library; the engine does not.
class Chance {
public:
    explicit Chance(int seed) : engine_(static_cast<unsigned>(seed)) {}

    int below(std::size_t count) { return static_cast<int>(engine_() % count); }
    bool oneIn(int count) { return below(count) == 0; }
    template <class Range>
    const auto& oneOf(const Range& range) {
        return range[below(std::size(range))];
    }

private:
    std::mt19937 engine_;
};
