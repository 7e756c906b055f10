#include "gs/cut/broken_outline.h"

#include <algorithm>

#include "store/product_error.h"

namespace {

/// Whether the track runs through the face from its passage of that number on.
bool faceLiesAhead(size_t rank, const BrokenOutline::Track& track) {
    return (rank % 2 == 0) != track.startsInFace;
}

}  // namespace

void BrokenOutline::addVertex(const FlaggedPoint& vertex) {
    ring_.push_back({vertex});
}

void BrokenOutline::addPassage(const FlaggedPoint& point, bool isEntry, const TrackPlace& place) {
    passages_.push_back({place, ring_.size()});
    ring_.push_back({point, isEntry ? brokenPoint_t::kEntry : brokenPoint_t::kExit});
}

void BrokenOutline::extractPolygons(const Track& track, std::vector<FaceOutline>& polygons) {
    if (passages_.size() % 2 != 0) {
        throw ProductError("Invalid brokenPointArray_t");
    }
    std::sort(passages_.begin(), passages_.end(),
              [](const Passage& one, const Passage& other) { return one.place < other.place; });
    alternateAtOnePlace(track);
    for (size_t rank = 0; rank < passages_.size(); ++rank) {
        ring_[passages_[rank].node].rank = rank;
    }
    for (size_t node = 0; node < ring_.size(); ++node) {
        if (ring_[node].kind == brokenPoint_t::kEntry && !ring_[node].used) {
            polygons.push_back(extractPolygon(node, track));
        }
    }
}

/// The two banks of a slit pass the track at one place, so only rounding has put them in order.
void BrokenOutline::alternateAtOnePlace(const Track& track) {
    constexpr double kOnePlace = 0.001;
    const auto nodeAt = [&](size_t rank) -> const Node& { return ring_[passages_[rank].node]; };
    for (size_t rank = 0; rank < passages_.size(); ++rank) {
        const auto due = faceLiesAhead(rank, track) == track.runsWithFace ? brokenPoint_t::kExit
                                                                          : brokenPoint_t::kEntry;
        for (size_t other = rank + 1;
             nodeAt(rank).kind != due && other < passages_.size() &&
             nodeAt(other).vertex.point.distanceTo(nodeAt(rank).vertex.point) < kOnePlace;
             ++other) {
            std::swap(passages_[rank].node, passages_[other].node);
        }
    }
}

FaceOutline BrokenOutline::extractPolygon(size_t start, const Track& track) {
    FaceOutline polygon;
    polygon.reserve(std::min<size_t>(ring_.size(), 16) + 2);
    for (size_t node = start; !ring_[node].used;) {
        node = connectExit(followOutline(node, polygon), track, polygon);
    }
    return polygon;
}

/// From one passage to the next, on the inside. The track leads from an exit to an entry, except
/// where an outline crosses itself: then this goes on from an exit, against the outline's sense.
size_t BrokenOutline::followOutline(size_t from, FaceOutline& polygon) {
    const bool forward = ring_[from].kind == brokenPoint_t::kEntry;
    const size_t step = forward ? 1 : ring_.size() - 1;
    size_t node = from;
    do {
        const size_t next = (node + step) % ring_.size();
        polygon.push_back(
            {ring_[node].vertex.point, ring_[forward ? node : next].vertex.edgeVisible});
        node = next;
    } while (ring_[node].kind == brokenPoint_t::kInside);
    ring_[from].used = true;
    ring_[node].used = true;
    return node;
}

/// Along the track, in the direction in which it runs through the face, to the first passage met.
size_t BrokenOutline::connectExit(size_t exit, const Track& track, FaceOutline& polygon) const {
    polygon.push_back({ring_[exit].vertex.point});
    const size_t rank = ring_[exit].rank;
    const size_t reached = faceLiesAhead(rank, track) ? walkForward(rank, track, polygon)
                                                      : walkBackward(rank, track, polygon);
    return passages_[reached].node;
}

size_t BrokenOutline::walkForward(size_t rank, const Track& track, FaceOutline& polygon) const {
    const size_t side = passages_[rank].place.side;
    for (size_t step = 1, count = cornersAfter(rank, track); step <= count; ++step) {
        polygon.push_back({track.corners[(side + step) % track.corners.size()]});
    }
    return (rank + 1) % passages_.size();
}

size_t BrokenOutline::walkBackward(size_t rank, const Track& track, FaceOutline& polygon) const {
    const size_t previous = (rank + passages_.size() - 1) % passages_.size();
    const size_t side = passages_[previous].place.side;
    for (size_t step = cornersAfter(previous, track); step > 0; --step) {
        polygon.push_back({track.corners[(side + step) % track.corners.size()]});
    }
    return previous;
}

/// How many corners the track has between this passage and the next.
size_t BrokenOutline::cornersAfter(size_t rank, const Track& track) const {
    const size_t nextSide = rank + 1 < passages_.size()
                                ? passages_[rank + 1].place.side
                                : passages_.front().place.side + track.corners.size();
    return nextSide - passages_[rank].place.side;
}
