/*
 * Builds what is seen of a run between the faces of a volume, as a body with its outlines or as
 * single lines. The axis is broken first, and each piece then learns from its distance to the
 * run's own ends whether it is cut there or meets a collar. From that follow the slant of its
 * ends, the seams that are drawn and the end symbols. Run, volume and view direction must all be
 * given in the same coordinates. The order within a model matters: silhouettes are taken once all
 * bodies are in it, and end symbols come after them.
 */
#include "sections/run_outline.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "gs/cut/line_breaker.h"
#include "platform/libraries/a2d/end_symbols.h"
#include "platform/libraries/qgeom/section_outlines.h"
#include "platform/libraries/qgeom/views.h"

namespace {

// A piece whose end lies this near to the run's own is not cut there.
constexpr double kSingleLineEndDistance = 0.01;
constexpr double kCollarEndDistance = 0.1;
constexpr double kSymbolEndDistance = 1;

/// Of unit vectors.
constexpr AcGeTol kSeenEndOn(0.01);
constexpr double kLeastUpSide = 1e-6;

constexpr double kRingDistance = 60;
constexpr double kRingHeight = 5;
/// Only a damaged drawing has a flexible duct that is longer.
constexpr double kMostRings = 10'000;

/// One end of a piece.
struct PieceEnd {
    AcGePoint3d point;
    // Besides the normal of the face it holds a reach, which starts as the distance that the run
    // goes on beyond this end and is lowered by heldInVolume().
    EndPlane plane;
    bool atCollar = false;
    bool isCut = false;  ///< The run itself goes on.
};

struct Piece {
    PieceEnd start;
    PieceEnd end;

    double length() const { return start.point.distanceTo(end.point); }
    // The ends must lie apart, since a zero vector has no direction; drawnPieces() has dropped the
    // shortest pieces before.
    AcGeVector3d along() const { return (end.point - start.point).normal(); }
};

/// One of a run's two outlines: its own, or that of its insulation.
struct Skin {
    std::int16_t kind = LineKind::kOutline;
    // Added all round the run's own size, so 0 is the surface of the run itself.
    double margin = 0;
    bool hasCentreLine = false;
};

// If a run from 0 to 1000 enters the volume at 300, its piece starts 300 from the run's own start
// and is cut there, while its end at 1000 is not and may meet a collar. An end 0.5 away from the
// run's own is neither: too far for the collar, too near for a symbol.
Piece pieceOf(const CutRun& run, const LinePiece& piece) {
    const double before = piece.start.distanceTo(run.start);
    const double behind = piece.end.distanceTo(run.end);
    return {{piece.start,
             {piece.startNormal, before},
             run.collarAtStart && before <= kCollarEndDistance,
             before > kSymbolEndDistance},
            {piece.end,
             {piece.endNormal, behind},
             run.collarAtEnd && behind <= kCollarEndDistance,
             behind > kSymbolEndDistance}};
}

/// From the inside out.
std::vector<Skin> skinsOf(const CutRun& run) {
    const Skin own{LineKind::kOutline, 0, run.hasCentreLine};
    // There is at least one skin in any case, even if insulationAlone is set without a thickness;
    // callers take the first or last without asking.
    if (run.insulation <= 0) {
        return {own};
    }
    // The centre line goes with one skin only, or it would be drawn twice.
    const Skin insulation{LineKind::kInsulation, static_cast<double>(run.insulation),
                          run.hasCentreLine && run.insulationAlone};
    return run.insulationAlone ? std::vector{insulation} : std::vector{own, insulation};
}

bool hasBody(const CutRun& run) {
    if (!run.size.isRectangular()) {
        return run.size.first > 0;
    }
    // The product of two unit vectors is as long as the sine of their angle. Near zero, up runs
    // along the axis and cannot say how the rectangle is turned. A round run does not need it.
    const double upSide = (run.end - run.start).normal().crossProduct(run.up.normal()).length();
    return run.size.first > 0 && run.size.second > 0 && upSide > kLeastUpSide;
}

CrossSection crossSectionOf(const CutRun& run, const AcGePoint3d& centre, const AcGeVector3d& axis,
                            const AcGeVector3d& up) {
    const bool isRound = !run.size.isRectangular();
    // A round section is given as the square around it: its diameter serves as both width and
    // height.
    CrossSection section = CrossSection::rectangular(centre, axis, up, run.size.first,
                                                     isRound ? run.size.first : run.size.second);
    section.isRound = isRound;
    return section;
}

/// How far behind a slanted cut the side of the run that goes on longest stays in the volume.
double roomBehind(const CrossSection& end, const EndPlane& plane, const LineBreaker& volume) {
    const AcGePoint3d longest = end.outermost(-plane.normal);
    // The axis points into the piece, so a side that goes on beyond the end meets the plane at a
    // negative distance. The sign is turned to get a length.
    const double slant = -plane.meets(longest - end.centre, end.axis);
    std::vector<LinePiece> inside;
    volume.breakLine(longest, longest - end.axis * slant, inside);
    // The first piece counts only if it begins at the side itself. Otherwise the side is already
    // out of the volume at this end and has no room at all. If the slant asks for 40 and the next
    // face comes after 25, the answer is 25.
    const bool startsInside =
        !inside.empty() && inside.front().start.distanceTo(longest) < VerticalVolume::kSkin;
    return startsInside ? inside.front().start.distanceTo(inside.front().end) : 0;
}

/// Beside a corner of the volume, a slanted cut alone would let the run out through the next face.
Piece heldInVolume(Piece piece, const CutRun& run, const Skin& skin, const LineBreaker& volume) {
    // The piece is a copy, so each skin is held by its own width, and a thick insulation does not
    // shorten the reach of the run inside it. Only the planes change; the points stay, and with
    // them the direction used for the second end.
    const auto hold = [&](PieceEnd& end, const AcGeVector3d& inwards) {
        const CrossSection section =
            crossSectionOf(run, end.point, inwards, run.up).grown(skin.margin);
        end.plane.reach = std::min(end.plane.reach, roomBehind(section, end.plane, volume));
    };
    hold(piece.start, piece.along());
    hold(piece.end, -piece.along());
    return piece;
}

/// Where the line at `offset` from the axis meets the two end planes. One that misses the volume
/// shrinks to a point of the piece.
std::array<AcGePoint3d, 2> longEdge(const Piece& piece, const AcGeVector3d& offset) {
    const AcGeVector3d along = piece.along();
    // Both are measured from the start of the piece. If it is 100 long and the planes are met 30
    // from the start and 20 from the end, the edge goes from 30 to 80.
    double from = piece.start.plane.meets(offset, along);
    double to = piece.length() - piece.end.plane.meets(offset, -along);
    if (from > to) {
        // In a short piece between slanted cuts the planes may cross before they reach this line.
        // With 70 and 50 both ends go to 60, and the limits keep that point on the piece.
        from = to = std::clamp((from + to) / 2, 0.0, piece.length());
    }
    const AcGePoint3d base = piece.start.point + offset;
    return {base + along * from, base + along * to};
}

void addRectangularOutline(gm_model& model, const CutRun& run, const Piece& piece,
                           const Skin& skin) {
    const CrossSection start =
        crossSectionOf(run, piece.start.point, piece.along(), run.up).grown(skin.margin);
    const auto seamAt = [&](const PieceEnd& end) {
        return end.atCollar ? LineKind::kInvisible : skin.kind;
    };
    std::vector<AcGePoint3d> startRim;
    std::vector<AcGePoint3d> endRim;
    // One section serves both ends, so the same index in both rims is the same long edge. Two
    // sections with opposite axes might list their corners in different orders.
    for (const AcGePoint3d& corner : start.rim()) {
        const auto [atStart, atEnd] = longEdge(piece, corner - start.centre);
        startRim.push_back(atStart);
        endRim.push_back(atEnd);
    }
    for (std::size_t side = 0; side < startRim.size(); ++side) {
        const std::size_t next = (side + 1) % startRim.size();
        // Each kind belongs to the edge that begins at the point in the same place: along one long
        // edge, across the end, back along the next one, across the start. Points and kinds must
        // be reordered together.
        gm_addQuadrilateral(model, {startRim[side], endRim[side], endRim[next], startRim[next]},
                            {skin.kind, seamAt(piece.end), skin.kind, seamAt(piece.start)});
    }
    // Seen from its end, the run has nothing else to hide with.
    for (const std::vector<AcGePoint3d>& rim : {startRim, endRim}) {
        // The edges stay invisible because the sides have already drawn the rims, or left them out
        // at a collar.
        gm_addFace(model, rim, std::vector(rim.size(), LineKind::kInvisible));
    }
    if (skin.hasCentreLine) {
        gm_addLine(model, LineKind::kEntity, piece.start.point, piece.end.point);
    }
}

void addRoundOutline(gm_model& model, const CutRun& run, const Piece& piece, const Skin& skin,
                     const AcGeVector3d& viewDirection) {
    // With corners of its facets on the silhouette, the mantle is as wide as the run.
    const AcGeVector3d silhouette = piece.along().crossProduct(viewDirection);
    // Each half goes from its own end to the middle of the piece, so that the two ends can have
    // different planes and end codes.
    const auto addHalf = [&](const PieceEnd& end, const AcGeVector3d& inwards) {
        const int endCode = (end.atCollar ? EndCode::kHidden : EndCode::kOpen) +
                            (skin.hasCentreLine ? EndCode::kWithCentreLine : 0);
        gm_addHalfOutline(model, skin.kind,
                          crossSectionOf(run, end.point, inwards, silhouette).grown(skin.margin),
                          end.plane, piece.length() / 2, endCode);
    };
    addHalf(piece.start, piece.along());
    addHalf(piece.end, -piece.along());
}

void addRings(gm_model& model, const CutRun& run, const Piece& piece, const Skin& skin) {
    // A piece of 200 gets 3 rings, at 0, 66.7 and 133.3, and none at its end. Below half the
    // distance the count is 0, and the loop ends before anything is divided by it. Beyond the
    // limit the rings stand farther apart.
    const double count = std::min(std::round(piece.length() / kRingDistance), kMostRings);
    // The rings stand out from the outermost skin: a duct of 200 with insulation of 30 gets a
    // radius of 100 + 30 + 5 = 135.
    const double radius = run.size.first / 2.0 + skin.margin + kRingHeight;
    for (int ring = 0; ring < count; ++ring) {
        gm_addCircle(model, skin.kind,
                     piece.start.point + piece.along() * (piece.length() * ring / count),
                     piece.along(), radius);
    }
}

void addOutlines(gm_model& model, const CutRun& run, const Piece& piece, const LineBreaker& volume,
                 const AcGeVector3d& viewDirection) {
    const std::vector<Skin> skins = skinsOf(run);
    for (const Skin& skin : skins) {
        const Piece held = heldInVolume(piece, run, skin, volume);
        if (run.size.isRectangular()) {
            // A ringed round run has no mantle unless it is solid; otherwise the rings alone stand
            // for it.
            addRectangularOutline(model, run, held, skin);
        } else if (!run.isRinged || run.isSolid) {
            addRoundOutline(model, run, held, skin, viewDirection);
        }
    }
    if (run.isRinged && !run.size.isRectangular()) {
        // Rings stand square to the axis and have no use for the slanted ends, so they take the
        // piece as it was. The last skin is the outer one.
        addRings(model, run, piece, skins.back());
    }
}

void addEndSymbols(gm_model& model, const CutRun& run, const Piece& piece,
                   const AcGeVector3d& viewDirection) {
    // From the side a cut shows as an edge, and a symbol drawn on it would be seen as a mere line.
    if (!piece.along().isParallelTo(viewDirection, kSeenEndOn)) {
        return;
    }
    const auto addEndSymbol = [&](const PieceEnd& end, const AcGeVector3d& inwards) {
        if (end.isCut) {
            // The view direction leads away from the eye, so the end from which the piece goes on
            // in that direction is the near one. The two ends look inwards in opposite directions,
            // so one is near and the other far.
            const bool isNear = inwards.dotProduct(viewDirection) > 0;
            // Both symbols face the same way, so that a single diagonal does not become a cross.
            const CrossSection cut =
                crossSectionOf(run, end.point, isNear ? inwards : -inwards, run.up);
            za2_drawEndSymbol(model, cut.grown(skinsOf(run).front().margin),
                              isNear ? EndOrientation::kNearCut : EndOrientation::kFarCut,
                              run.flow);
        }
    };
    addEndSymbol(piece.start, piece.along());
    addEndSymbol(piece.end, -piece.along());
}

void addCutLine(gm_model& model, const ModelEdge& line, const LineBreaker& breaker, double radius) {
    for (const LinePiece& piece : drawnPieces(breaker, line.start, line.end)) {
        gm_addLine(model, LineKind::kOutline, piece.start, piece.end);
        // The disc closes the line where the volume cuts it. A line from 0 to 500 that enters at
        // 200 gets one at 200 and none at 500.
        if (piece.start.distanceTo(line.start) > kSingleLineEndDistance) {
            gm_addDisc(model, piece.start, piece.startNormal, radius);
        }
        if (piece.end.distanceTo(line.end) > kSingleLineEndDistance) {
            gm_addDisc(model, piece.end, piece.endNormal, radius);
        }
    }
}

}  // namespace

std::vector<LinePiece> drawnPieces(const LineBreaker& breaker, const AcGePoint3d& start,
                                   const AcGePoint3d& end) {
    std::vector<LinePiece> pieces;
    // Coordinates that are not numbers, or are too large to measure, give no piece instead of
    // reaching the breaker.
    if (std::isfinite(start.distanceTo(end))) {
        breaker.breakLine(start, end, pieces);
    }
    // PartCutter uses the same rule to decide what belongs, so a run that passes there has a piece
    // to draw here. The allowance keeps a piece of just the shortest length from being lost to a
    // rounding.
    std::erase_if(pieces, [](const LinePiece& piece) {
        return piece.start.distanceTo(piece.end) < kShortestPiece - VerticalVolume::kRounding;
    });
    return pieces;
}

RunOutline buildRunOutline(const CutRun& run, const LineBreaker& volume,
                           const AcGeVector3d& viewDirection) {
    const std::vector<LinePiece> pieces = drawnPieces(volume, run.start, run.end);
    RunOutline outline;
    for (const LinePiece& axis : pieces) {
        const Piece piece = pieceOf(run, axis);
        if (run.isOutlined && hasBody(run)) {
            addOutlines(outline.model, run, piece, volume, viewDirection);
            outline.pipePoints.append(axis.start);
            outline.pipePoints.append(axis.end);
        } else {
            // Without a body the axis alone stands for the run, and no pipe points are recorded.
            gm_addLine(outline.model, LineKind::kOutline, axis.start, axis.end);
        }
    }
    if (run.isSolid) {
        // A smooth mantle shows nothing of itself.
        gm_addSilhouettes(outline.model, outline.model, gm_makeView(viewDirection));
    }
    // This does not ask for isOutlined, so a branch behind its fitting still gets its symbols
    // although its rim is left out. It is a loop of its own because the silhouettes above must not
    // include the symbols.
    if (hasBody(run) && !outline.model.empty()) {
        for (const LinePiece& axis : pieces) {
            addEndSymbols(outline.model, run, pieceOf(run, axis), viewDirection);
        }
    }
    return outline;
}

GeometryModel buildSingleLine(const gm_model& symbol, const LineBreaker& breaker,
                              int verticalDiameter) {
    // Whole numbers are divided here, so a diameter of 25 gives a radius of 12.
    const int radius = verticalDiameter / 2;
    GeometryModel model;
    for (const ModelElement& element : gm_elements(symbol)) {
        // Lines are cut at the volume, but circles are taken over whole, with the length of the
        // major axis as radius. Elements of other forms are dropped.
        if (element.form == ElementForm::kPolyline) {
            for (const ModelEdge& line : element.edges()) {
                addCutLine(model, line, breaker, radius);
            }
        } else if (element.form == ElementForm::kCircle) {
            const ModelCurve circle = element.curve();
            gm_addCircle(model, LineKind::kOutline, circle.centre, circle.normal,
                         circle.majorAxis.length());
        }
    }
    return model;
}
