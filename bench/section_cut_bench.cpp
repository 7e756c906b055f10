/*
 * Measures cutting at a section boundary in two ways. The face benchmarks run the same random
 * quadrilaterals through FaceBreaker and through Clipper, compare the total areas and return the
 * quotient of the times. The last one fills a drawing with lines, then times the filter, the
 * breaker and the drawer together for 100,000 lines against 10,000. Results are checked as well as
 * timed, and a wrong area or item count throws instead of yielding a number.
 */
#include <cmath>
#include <polyclipping/clipper.hpp>
#include <random>
#include <stdexcept>

#include "bench/promise.h"
#include "drawing/modules/optional_modules.h"
#include "gs/cut/volume_breaker.h"
#include "gs/filters/line_filter.h"
#include "gs/filters/section_drawer.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/host_context.h"

namespace {

constexpr double kBottom = 0;
constexpr double kTop = 3000;
// Faces and lines lie between kBottom and kTop, so only the boundary in plan cuts them.
constexpr double kHeight = 1000;
// Clipper works on integers, so coordinates are kept to a thousandth: 1234.5678 becomes 1234568
// and comes back as 1234.568.
constexpr double kIntegersPerUnit = 1000;

const AcGePoint3dArray kSquare{{0, 0, 0}, {10000, 0, 0}, {10000, 10000, 0}, {0, 10000, 0}};
// Counter-clockwise like the square, but with four concave corners, such as (7000, 3000).
const AcGePoint3dArray kCross{{3000, 0, 0},     {7000, 0, 0},    {7000, 3000, 0},  {10000, 3000, 0},
                              {10000, 7000, 0}, {7000, 7000, 0}, {7000, 10000, 0}, {3000, 10000, 0},
                              {3000, 7000, 0},  {0, 7000, 0},    {0, 3000, 0},     {3000, 3000, 0}};

/// Each has its centre on the boundary.
std::vector<AcGePoint3dArray> quadrilateralsAcross(const AcGePoint3dArray& boundary, int count) {
    // The fixed seed repeats the same faces in each run of the program.
    std::mt19937 random(1);
    const auto between = [&](double low, double high) {
        return std::uniform_real_distribution(low, high)(random);
    };
    std::vector<AcGePoint3dArray> faces(count);
    for (int index = 0; index < count; ++index) {
        // Faces go round the edges in turn, and the last edge wraps to the first point. On the
        // square, face 5 falls on the edge from corner 1 to corner 2.
        const AcGePoint3d& from = boundary[index % boundary.size()];
        const AcGePoint3d centre =
            from + (boundary[(index + 1) % boundary.size()] - from) * between(0, 1);
        for (int corner = 0; corner < 4; ++corner) {
            // Each corner keeps to the first 0.8 of its own quarter turn: corner 0 between 0 and
            // 72 degrees, corner 1 between 90 and 162. The angles therefore rise without a gap of
            // 180 degrees, which keeps the face counter-clockwise, free of self-crossings and
            // around its centre.
            const double angle = AcGe::kHalfPi * (corner + between(0, 0.8));
            const double radius = between(300, 1500);
            faces[index].append({centre.x + radius * std::cos(angle),
                                 centre.y + radius * std::sin(angle), kHeight});
        }
    }
    return faces;
}

// Sums a fan of triangles from the first point of each piece; the cross product is twice a
// triangle's signed area. A square of side 2 gives 4 + 4, halved to 4. Pieces with fewer than
// three points add nothing, and a clockwise piece would count as negative, so both cutters have to
// wind their pieces alike.
double areaOf(const std::vector<PolyPiece>& pieces) {
    double twice = 0;
    for (const PolyPiece& piece : pieces) {
        const AcGePoint3dArray& points = piece.points;
        for (size_t index = 2; index < points.size(); ++index) {
            twice += (points[index - 1] - points[0]).crossProduct(points[index] - points[0]).z;
        }
    }
    return twice / 2;
}

/// The baseline, from points in doubles to pieces in doubles.
class ClipperCut {
public:
    explicit ClipperCut(const AcGePoint3dArray& boundary) { convert(boundary, boundary_); }

    // Takes the same arguments as the breaker's method, so that one timing lambda can call either;
    // the edge flags are ignored.
    void breakFace(const AcGePoint3dArray& points, const EdgeFlagMap*,
                   std::vector<PolyPiece>& pieces) {
        convert(points, face_);
        // The clipper keeps its paths after Execute. Without this, earlier faces would pile up;
        // since it drops the boundary too, that is added again for each face.
        clipper_.Clear();
        clipper_.AddPath(face_, ClipperLib::ptSubject, true);
        clipper_.AddPath(boundary_, ClipperLib::ptClip, true);
        clipper_.Execute(ClipperLib::ctIntersection, inside_);
        for (const ClipperLib::Path& path : inside_) {
            AcGePoint3dArray& piece = pieces.emplace_back().points;
            piece.reserve(path.size());
            for (const ClipperLib::IntPoint& point : path) {
                piece.append({point.X / kIntegersPerUnit, point.Y / kIntegersPerUnit, kHeight});
            }
        }
    }

private:
    static void convert(const AcGePoint3dArray& points, ClipperLib::Path& path) {
        path.clear();
        for (const AcGePoint3d& point : points) {
            path.emplace_back(std::llround(point.x * kIntegersPerUnit),
                              std::llround(point.y * kIntegersPerUnit));
        }
    }

    ClipperLib::Clipper clipper_;
    ClipperLib::Path boundary_;
    ClipperLib::Path face_;
    ClipperLib::Paths inside_;
};

double breakerAgainstClipper(const AcGePoint3dArray& boundary) {
    const auto faces = quadrilateralsAcross(boundary, 100'000);
    // The cutter is constructed by the caller, so its setup stays out of the time, while the
    // summing of areas is in it for both cutters.
    const auto secondsOf = [&](auto&& cutter, double& area) {
        return bestSeconds(5, [&] {
            // Each of the five runs starts from zero, or the area would come out as a sum over the
            // runs.
            area = 0;
            std::vector<PolyPiece> pieces;
            for (const AcGePoint3dArray& face : faces) {
                pieces.clear();
                cutter.breakFace(face, nullptr, pieces);
                area += areaOf(pieces);
            }
        });
    };
    double ourArea = 0;
    double theirArea = 0;
    const double ours = secondsOf(FaceBreaker(boundary, kBottom, kTop), ourArea);
    const double theirs = secondsOf(ClipperCut(boundary), theirArea);
    // The tolerance is relative, one part in a million, and leaves room for the rounding to
    // integers.
    if (std::abs(ourArea - theirArea) > 1e-6 * theirArea) {
        throw std::runtime_error("The two cuts have different areas");
    }
    return ours / theirs;
}

/// Half of the lines lie in one block; each crosses the boundary.
double secondsToCut(int lines) {
    const HostContext host;
    AcDbDatabase drawing;
    {
        const AcDbObjectPointer<AcDbBlockTableRecord> space(drawing.modelSpaceId(),
                                                            AcDb::kForWrite);
        const auto block = acdbNewObject<AcDbBlockTableRecord>();
        block->setName("Half");
        // The block needs its place in the table first: the reference below is made from its
        // object id.
        AcDbObjectPointer<AcDbBlockTable>(drawing.blockTableId(), AcDb::kForWrite)
            ->add(block.get());
        space->appendAcDbEntity(
            acdbNewObject<AcDbBlockReference>(AcGePoint3d(), block->objectId()).get());
        for (int index = 0; index < lines; ++index) {
            // Each line runs from x -500 to 400 and so crosses the edge at x 0. Its y starts
            // between 1 and 9000 and rises by 50, which stays below the square's top at 10000. Odd
            // lines go into the block, even ones into model space.
            const AcGePoint3d start(-500, 1 + index % 9000, kHeight);
            (index % 2 ? block : space)
                ->appendAcDbEntity(
                    acdbNewObject<AcDbLine>(start, start + AcGeVector3d(900, 50, 0)).get());
        }
    }
    const double seconds = bestSeconds(7, [&] {
        std::vector<SectionDrawItem> items;
        GS::LineFilter(kSquare, kBottom, kTop, &drawing, GS::FilterFlag::kOtherEntities, true)
            .run(items);
        VolumeBreaker breaker(kSquare, kBottom, kTop);
        SectionDrawer drawer(std::move(items), &drawing, AcGeVector3d::kYAxis, breaker, nullptr);
        // One item for each line in model space and one for the block reference: 100,000 lines
        // make 50,001.
        if (std::ssize(drawer.drawItems()) != lines / 2 + 1) {
            throw std::runtime_error("The section lacks some lines");
        }
    });
    releaseOptionalModules();  // The filter has bound them, and they go with the host.
    return seconds;
}

}  // namespace

BENCH_PROMISE(faces_at_a_square_against_clipper, 2) {
    return breakerAgainstClipper(kSquare);
}

BENCH_PROMISE(faces_at_a_concave_boundary_against_clipper, 2) {
    return breakerAgainstClipper(kCross);
}

BENCH_PROMISE(section_of_ten_times_the_entities, 12) {
    return secondsToCut(100'000) / secondsToCut(10'000);
}
