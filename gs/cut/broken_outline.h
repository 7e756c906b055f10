#pragma once

#include <compare>
#include <span>

#include "gs/cut/pieces.h"

/// The outline of a face with the places where it passes a cutting surface, and the walk that
/// makes the inside polygons of it.
///
/// The cutting surface meets the face's plane in a track. Along the outline, passages lead in and
/// out by turns; along the track, they lead into the face and out of it by turns. So each passage
/// has one stretch of outline and one stretch of track that bound an inside polygon, and following
/// the two alternately goes round it. That holds for any shape of face and track.
class BrokenOutline {
public:
    /// A place on the track: the number of a straight stretch, and a measure that grows along it.
    struct TrackPlace {
        size_t side = 0;
        double along = 0;

        auto operator<=>(const TrackPlace&) const = default;
    };

    /// A track that is closed, as round a prism. A straight one has no corners.
    struct Track {
        std::span<const AcGePoint3d> corners;  ///< Side i starts at corner i.
        bool startsInFace = false;
        /// Whether it goes round what is kept in the sense in which the outline does.
        bool runsWithFace = true;
    };

    /// What lies inside is to be added in the order of the outline.
    void addVertex(const FlaggedPoint& vertex);
    void addPassage(const FlaggedPoint& point, bool isEntry, const TrackPlace& place);
    bool hasPassages() const { return !passages_.empty(); }

    /// Appends the inside polygons, each from an entry on and in the sense of the face. Edges along
    /// the track are visible. Throws "Invalid brokenPointArray_t" for an odd number of passages.
    void extractPolygons(const Track& track, std::vector<FaceOutline>& polygons);

private:
    struct Node {
        FlaggedPoint vertex;
        brokenPoint_t::Kind kind = brokenPoint_t::kInside;
        size_t rank = 0;  ///< Of a passage: its number along the track.
        bool used = false;
    };
    struct Passage {
        TrackPlace place;
        size_t node;
    };

    void alternateAtOnePlace(const Track& track);
    FaceOutline extractPolygon(size_t start, const Track& track);
    size_t followOutline(size_t from, FaceOutline& polygon);
    size_t connectExit(size_t exit, const Track& track, FaceOutline& polygon) const;
    size_t walkForward(size_t rank, const Track& track, FaceOutline& polygon) const;
    size_t walkBackward(size_t rank, const Track& track, FaceOutline& polygon) const;
    size_t cornersAfter(size_t rank, const Track& track) const;

    std::vector<Node> ring_;
    std::vector<Passage> passages_;
};
