#include "platform/libraries/qgeom/hiding.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>

#include "platform/host/geometry/angle.h"
#include "platform/libraries/qgeom/internal/picture.h"
#include "platform/libraries/qgeom/internal/shadow.h"

namespace {

/// A cover must hide the parallels at this distance to both sides of a line.
constexpr double kSideMargin = 0.1;
/// And it must be nearer to the eye by this much.
constexpr double kDepthMargin = 1;
constexpr double kShortestCovered = 0.5;
/// What is shorter in the picture is seen end-on.
constexpr double kDot = 1e-6;

/// How far the chords of a curve stray from it: less than the side margin.
constexpr double kChordError = 0.05;
constexpr double kMostChords = 720;

bool isOpenKind(int16_t kind) {
    return kind != LineKind::kHidden && kind != LineKind::kInvisible;
}

double lengthOrZero(double value) {
    return std::isfinite(value) && value > 0 ? value : 0;
}

/// In even steps of its angle.
std::vector<AcGePoint3d> chordEndsOf(const ModelCurve& curve) {
    const double step = std::sqrt(8 * kChordError / curve.majorAxis.length());
    const double wanted = std::ceil(curve.sweep() / std::min(step, AcGe::kPi / 4));
    const int count = wanted >= 1 ? static_cast<int>(std::min(wanted, kMostChords)) : 1;
    std::vector<AcGePoint3d> points;
    for (int index = 0; index <= count; ++index) {
        points.push_back(curve.pointAt(curve.startAngle + curve.sweep() * index / count));
    }
    return points;
}

bool overlapInPicture(const AcDbExtents& first, const AcDbExtents& second) {
    const AcGeVector3d before = second.maxPoint() - first.minPoint();
    const AcGeVector3d beyond = first.maxPoint() - second.minPoint();
    return before.x >= 0 && before.y >= 0 && beyond.x >= 0 && beyond.y >= 0;
}

/// Whether something within the first box can lie before something within the second.
bool mayLieBefore(const AcDbExtents& near, const AcDbExtents& far) {
    return far.maxPoint().z - near.minPoint().z >= kDepthMargin && overlapInPicture(near, far);
}

/// A straight piece of a line, in the picture.
struct Chord {
    AcGePoint3d start;
    AcGeVector3d along;  ///< The way gone for each unit of its length, depth included.
    double reach = 0;    ///< How long its line is up to its start.
    double length = 0;
    AcDbExtents box;
    bool isOpen = false;
    /// Nothing more can happen to it.
    bool isSettled = false;
};

/// Stretches of the two parallels beside a chord.
struct Parallels {
    std::vector<Stretch> left;
    std::vector<Stretch> right;

    void add(const Shadow& shadow, const Chord& chord) {
        const AcGeVector3d side = kIntoPicture.crossProduct(chord.along) * kSideMargin;
        const auto shade = [&](const AcGePoint3d& start, std::vector<Stretch>& shaded) {
            const Stretch stretch = shadow.on(start, chord.along, {0, chord.length});
            if (stretch.length() > 0) {
                shaded.push_back(stretch);
            }
        };
        shade(chord.start + side, left);
        shade(chord.start - side, right);
    }
};

/// How the triangles of one cover lie about one chord.
struct Shading {
    Chord* chord;
    std::vector<Stretch>* coveredOfLine;
    Parallels behind = {};
    /// Only for a cover that is joined to the body.
    Parallels before = {};

    std::vector<Stretch> covered() const {
        if (behind.left.empty() || behind.right.empty()) {
            return {};
        }
        const Stretch whole{0, chord->length};
        std::vector<Stretch> open = gm_subtract(whole, behind.left);
        std::ranges::copy(gm_subtract(whole, behind.right), std::back_inserter(open));
        std::ranges::copy(before.left, std::back_inserter(open));
        std::ranges::copy(before.right, std::back_inserter(open));
        return gm_subtract(whole, std::move(open));
    }
};

/// Enters in one member of the shadings where the triangles lie before the chords, looking along
/// `sight`: into the picture or out of it.
void shade(std::vector<Shading>& shadings, const ModelCover& cover, const AcGeVector3d& sight,
           Parallels Shading::*shaded) {
    const auto mayShade = [&](const AcDbExtents& triangle, const AcDbExtents& chord) {
        return sight.z > 0 ? mayLieBefore(triangle, chord) : mayLieBefore(chord, triangle);
    };
    for (size_t index = 0; index < cover.triangleCount(); ++index) {
        const std::array<AcGePoint3d, 3> corners = cover.triangle(index);
        AcDbExtents box(corners[0], corners[1]);
        box.addPoint(corners[2]);

        std::optional<Shadow> shadow;
        for (Shading& shading : shadings) {
            if (!mayShade(box, shading.chord->box)) {
                continue;
            }
            if (!shadow && !(shadow = Shadow::behind(corners, sight, kDepthMargin))) {
                break;
            }
            (shading.*shaded).add(*shadow, *shading.chord);
        }
    }
}

}  // namespace

/// One element as a line in the picture. Places on it are told by their reach from its start; on a
/// closed one they may run on into a second lap.
class HideTest::Track {
public:
    Track(const ModelElement& element, const Picture& picture);

    /// Around its open chords.
    const AcDbExtents& box() const { return box_; }
    size_t openChords() const { return std::ranges::count_if(chords_, &Chord::isOpen); }

    /// Appends the chords of which a cover within the box may hide more.
    void findChordsBehind(const AcDbExtents& cover, std::vector<Shading>& shadings);

    struct Outcome {
        bool isNewlyCovered = false;
        bool hasOpenLine = false;
    };
    /// Appends what is left of the element.
    Outcome cut(const HiddenLineBlock& settings, gm_model& pieces) const;

private:
    struct Span {
        Stretch stretch;
        bool isOpen;
    };

    double length() const { return chords_.back().reach + chords_.back().length; }
    std::vector<Stretch> coveredStretches() const;
    std::vector<Span> spans(const std::vector<Stretch>& covered) const;
    /// Counted in chords. Where some are seen end-on, `isEnd` chooses the place before them.
    double placeAt(double reach, bool isEnd) const;
    /// Without a kind, the piece keeps those that it has.
    void addPiece(gm_model& pieces, const Stretch& piece, std::optional<int16_t> kind) const;
    void addPolylinePiece(gm_model& pieces, double from, double to,
                          std::optional<int16_t> kind) const;

    ModelElement element_;
    std::vector<Chord> chords_;  ///< None for what is no line, or holds values that are not finite.
    bool isClosed_ = false;
    AcDbExtents box_;
    std::vector<Stretch> covered_;  ///< In no order; they may overlap.
};

HideTest::Track::Track(const ModelElement& element, const Picture& picture) : element_(element) {
    if (!element.isCurve() && element.form != ElementForm::kPolyline) {
        return;
    }
    const std::vector<AcGePoint3d> points =
        picture.of(element.isCurve() ? chordEndsOf(element.curve()) : element.vertices());
    double reach = 0;
    isClosed_ = points.size() > 2 && points.front().distanceTo(points.back()) < kDot;
    for (size_t index = 1; index < points.size(); ++index) {
        const AcGeVector3d way = points[index] - points[index - 1];
        const bool isOpen =
            isOpenKind(element.records[element.isCurve() ? 0 : index - 1].attribute);
        Chord chord{.start = points[index - 1], .reach = reach};
        if (const double length = std::hypot(way.x, way.y); length > kDot) {
            chord.along = way / length;
            chord.length = length;
            // The parallels of a chord along a seam lie on the facets to both its sides.
            const AcGeVector3d margin(kSideMargin, kSideMargin, 0);
            chord.box.set(points[index - 1], points[index]);
            chord.box.set(chord.box.minPoint() - margin, chord.box.maxPoint() + margin);
            chord.isOpen = isOpen;
        }
        if (chord.isOpen) {
            box_.addExt(chord.box);
        }
        isClosed_ = isClosed_ && isOpen;
        reach += chord.length;
        chords_.push_back(chord);
    }
}

void HideTest::Track::findChordsBehind(const AcDbExtents& cover, std::vector<Shading>& shadings) {
    if (!mayLieBefore(cover, box_)) {
        return;
    }
    for (Chord& chord : chords_) {
        if (chord.isOpen && !chord.isSettled && mayLieBefore(cover, chord.box)) {
            shadings.push_back({&chord, &covered_});
        }
    }
}

/// In order. On a closed line, a stretch over its start comes last and runs on into the second lap.
std::vector<Stretch> HideTest::Track::coveredStretches() const {
    if (covered_.empty()) {
        return {};
    }
    std::vector<Stretch> united = gm_unite({0, length()}, covered_);
    if (isClosed_ && united.size() > 1 && united.front().from == 0 &&
        united.back().to == length()) {
        united.back().to += united.front().to;
        united.erase(united.begin());
    }
    std::erase_if(united, [](const Stretch& each) { return each.length() < kShortestCovered; });
    return united;
}

/// The stretches that were open, and those that were not, by turns. A closed line is opened where
/// it is first covered, so that its own start cuts no piece in two.
std::vector<HideTest::Track::Span> HideTest::Track::spans(
    const std::vector<Stretch>& covered) const {
    if (isClosed_) {
        return {{{covered.front().from, covered.front().from + length()}, true}};
    }
    std::vector<Span> spans;
    for (const Chord& chord : chords_) {
        if (chord.length == 0) {
            continue;
        }
        if (spans.empty() || spans.back().isOpen != chord.isOpen) {
            spans.push_back({{chord.reach, chord.reach}, chord.isOpen});
        }
        spans.back().stretch.to = chord.reach + chord.length;
    }
    return spans;
}

HideTest::Track::Outcome HideTest::Track::cut(const HiddenLineBlock& settings,
                                              gm_model& pieces) const {
    const std::vector<Stretch> covered = coveredStretches();
    if (covered.empty()) {
        gm_append(pieces, element_.records);
        return {.isNewlyCovered = false, .hasOpenLine = !box_.isEmpty()};
    }
    const double gap = lengthOrZero(settings.gap);
    std::vector<Stretch> lost;
    for (const Stretch& stretch : covered) {
        lost.push_back({stretch.from - gap, stretch.to + gap});
    }
    if (isClosed_) {
        lost.push_back({lost.front().from + length(), lost.front().to + length()});
    }

    Outcome outcome{.isNewlyCovered = true};
    for (const auto& [span, isOpen] : spans(covered)) {
        if (!isOpen) {
            addPiece(pieces, span, std::nullopt);
            continue;
        }
        const double shortest =
            std::max(std::min(lengthOrZero(settings.shortestLine), span.length()) - kDot, kDot);
        for (const Stretch& piece : gm_subtract(span, lost)) {
            if (piece.length() >= shortest) {
                addPiece(pieces, piece, std::nullopt);
                outcome.hasOpenLine = true;
            }
        }
        for (const Stretch& piece : gm_unite(span, covered)) {
            if (piece.length() >= shortest && settings.lineKind != LineKind::kInvisible) {
                addPiece(pieces, piece, LineKind::kHidden);
            }
        }
    }
    return outcome;
}

double HideTest::Track::placeAt(double reach, bool isEnd) const {
    const bool isInSecondLap = isClosed_ && (isEnd ? reach > length() : reach >= length());
    if (isInSecondLap) {
        reach -= length();
    }
    const auto isPassed = [&](const Chord& chord) {
        const double end = chord.reach + chord.length;
        return isEnd ? end < reach : end <= reach;
    };
    const auto chord = std::partition_point(chords_.begin(), chords_.end() - 1, isPassed);
    const double share = chord->length > 0 ? (reach - chord->reach) / chord->length : 0;
    return static_cast<double>(chord - chords_.begin() +
                               (isInSecondLap ? std::ssize(chords_) : 0)) +
           std::clamp(share, 0.0, 1.0);
}

void HideTest::Track::addPiece(gm_model& pieces, const Stretch& piece,
                               std::optional<int16_t> kind) const {
    const double from = placeAt(piece.from, /*isEnd=*/false);
    const double to = placeAt(piece.to, /*isEnd=*/true);
    if (!element_.isCurve()) {
        addPolylinePiece(pieces, from, to, kind);
        return;
    }
    ModelCurve curve = element_.curve();
    const double step = curve.sweep() / static_cast<double>(chords_.size());
    curve.endAngle = curve.startAngle + to * step;
    curve.startAngle += from * step;
    gm_addCurve(pieces, kind.value_or(element_.lineKind()), curve);
}

void HideTest::Track::addPolylinePiece(gm_model& pieces, double from, double to,
                                       std::optional<int16_t> kind) const {
    const auto addVertex = [&](int16_t code, size_t chord, double share) {
        const GeometryRecord& start = element_.records[chord % chords_.size()];
        const AcGePoint3d end = element_.records[chord % chords_.size() + 1].point;
        gm_append(pieces, GeometryRecord{code, kind.value_or(int16_t{start.attribute}),
                                         end + (start.point.get() - end) * (1 - share)});
    };
    const auto first = static_cast<size_t>(from);
    const auto last = std::max(first + 1, static_cast<size_t>(std::ceil(to))) - 1;
    addVertex(ElementCode::kPolylineStart, first, from - static_cast<double>(first));
    for (size_t chord = first + 1; chord <= last; ++chord) {
        addVertex(ElementCode::kPolylineVertex, chord, 0);
    }
    addVertex(ElementCode::kPolylineEnd, last, to - static_cast<double>(last));
}

HideTest::HideTest(gm_model& body, const ModelView& view, const HiddenLineBlock& settings)
    : body_(body), settings_(settings) {
    const Picture picture(view);
    for (const ModelElement& element : gm_elements(body)) {
        const Track& track = tracks_.emplace_back(element, picture);
        openChords_ += track.openChords();
        box_.addExt(track.box());
    }
}

HideTest::~HideTest() = default;

bool HideTest::feed(const ModelCover& cover, CoverBond bond) {
    std::vector<Shading> shadings;
    for (Track& track : tracks_) {
        track.findChordsBehind(cover.box(), shadings);
    }
    if (!shadings.empty()) {
        shade(shadings, cover, kIntoPicture, &Shading::behind);
        if (bond == CoverBond::kJoined) {
            shade(shadings, cover, -kIntoPicture, &Shading::before);
        }
    }
    for (const Shading& shading : shadings) {
        Chord& chord = *shading.chord;
        for (const Stretch& stretch : shading.covered()) {
            shading.coveredOfLine->push_back(
                {chord.reach + stretch.from, chord.reach + stretch.to});
            chord.isSettled = stretch.length() == chord.length;
        }
        openChords_ -= chord.isSettled;
    }
    return openChords_ > 0;
}

HideLevel HideTest::finish() {
    GeometryModel pieces;
    bool isNewlyCovered = false;
    bool hasOpenLine = false;
    for (const Track& track : tracks_) {
        const Track::Outcome outcome = track.cut(settings_, pieces);
        isNewlyCovered |= outcome.isNewlyCovered;
        hasOpenLine |= outcome.hasOpenLine;
    }
    tracks_.clear();
    if (!isNewlyCovered) {
        return HideLevel::kUntouched;
    }
    pieces.swap(body_);
    return hasOpenLine ? HideLevel::kPartly : HideLevel::kWholly;
}

void gm_removeLineKind(gm_model& model, int16_t kind) {
    const auto isOfKind = [kind](const ModelEdge& edge) { return edge.lineKind == kind; };
    GeometryModel kept;
    for (const ModelElement& element : gm_elements(model)) {
        const bool goes = element.form != ElementForm::kConnectionPoint &&
                          element.lineKind() == kind &&
                          (element.form != ElementForm::kPolyline ||
                           std::ranges::all_of(element.edges(), isOfKind));
        if (!goes) {
            gm_append(kept, element.records);
        }
    }
    kept.swap(model);
}
