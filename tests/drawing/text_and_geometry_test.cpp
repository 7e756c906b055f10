/*
 * Checks functions that turn values into label text, cut file names and work out geometry, using
 * literal input and no drawing. The text cases compare whole strings, and the geometry cases use
 * figures that can be followed by hand, mostly 3-4-5 triangles. Several functions return their
 * result through reference arguments that are also inputs, so a test sets such a variable again
 * before it reuses it.
 */
#include <gmock/gmock.h>

#include "drawing/coordinates/geometry.h"
#include "drawing/drawing_paths.h"
#include "drawing/text/label_text.h"
#include "drawing/text/text_conversion.h"
#include "platform/host/geometry/angle.h"
#include "tests/support/geometry_matchers.h"

namespace {

constexpr AcGeVector3d kX = AcGeVector3d::kXAxis;
constexpr AcGeVector3d kY = AcGeVector3d::kYAxis;
constexpr AcGeVector3d kZ = AcGeVector3d::kZAxis;

TEST(LabelText, NumbersKeepTheirSignificantDigits) {
    // Digits count from the first one that is not zero: 12.345 to 3 digits leaves one decimal, and
    // 0.012345 leaves four. At least one decimal is added when the digits are not used up, as in
    // -5.0. The one-decimal form turns 123 into 123.0 and cuts 12.34 to 12.3, although 4 digits
    // were asked for.
    const struct {
        ustr (*format)(double, int);
        double value;
        int digits;
        const char* text;
    } cases[] = {
        {formatSignificant, 456.7, 3, "457"},
        {formatSignificant, 12.345, 3, "12.3"},
        {formatSignificant, 0.012345, 3, "0.0123"},
        {formatSignificant, 0, 3, "0.0"},
        {formatSignificant, -5, 2, "-5.0"},
        {formatSignificantOneDecimal, 123, 3, "123.0"},
        {formatSignificantOneDecimal, 12.34, 4, "12.3"},
        {formatSignificantOneDecimal, -12.34, 4, "-12.34"},
        {formatSignificantOneDecimal, -123, 3, "-123.0"},
        {formatSignificantTwoDecimals, 0.001234, 3, "0.00"},
    };
    for (const auto& [format, value, digits, text] : cases) {
        EXPECT_EQ(wideToAstr(format(value, digits)), text);
    }
}

TEST(LabelText, OnlyTheTokensPlaceholdersAreReplaced) {
    ustr text = u"{M1}/{M2}/{M1}";
    // The input string is also the output, so the function must not read its source after it has
    // started to write. A return of false means that something was replaced; true means that no
    // placeholder was found.
    EXPECT_FALSE(substitutePlaceholder(text, u"{M1}", u"ab", u'{', 100, text));
    EXPECT_EQ(text, u"ab/{M2}/ab");

    // The limit of 4 applies to the whole result: x12345y is cut to x123.
    substitutePlaceholder(u"x{M1}y", u"{M1}", u"12345", u'{', 4, text);
    EXPECT_EQ(text, u"x123");
    // A placeholder with no closing brace reaches to the end of the text, so " open" goes with it.
    substitutePlaceholder(u"x{M1 open", u"{M1", u"1", u'{', 100, text);
    EXPECT_EQ(text, u"x1");
    EXPECT_TRUE(substitutePlaceholder(u"plain", u"{M1}", u"1", u'{', 100, text));
    EXPECT_EQ(text, u"plain");
}

TEST(LabelText, OnlyTheFirstFieldCanSuppress) {
    // Fields are separated by semicolons, and a token after the first semicolon has no effect.
    EXPECT_TRUE(hasNoToken(u"a{NO};b"));
    EXPECT_FALSE(hasNoToken(u"a;{NO}"));
}

TEST(FileBaseName, EndsAtTheFirstDotOfTheLastComponent) {
    // The dot in the folder name a.x does not count, because the folders are taken off first. The
    // name is then cut at its first dot, which gives b and not b.c.
    EXPECT_EQ(fileBaseName(u"C:\\a.x\\b.c.dwg", false), u"b");
    EXPECT_EQ(fileBaseName(u"C:\\a.x\\b.c.dwg", true), u"b.c.dwg");
    // A drive letter without a backslash is taken off as well.
    EXPECT_EQ(fileBaseName(u"C:b", false), u"b");
    EXPECT_EQ(fileBaseName(u"", true), u"");
}

TEST(Geometry, PerpendicularStartsLevelAndTurnsUpwards) {
    const auto across = [](const AcGePoint3d& end, double angle) {
        AcGeVector3d direction;
        perpendicularAtAngle({}, end, angle, direction);
        return direction;
    };
    // At angle 0 the result is level and equals the line's direction crossed with the z axis. It
    // has unit length although the line is 5 long.
    EXPECT_THAT(across({5, 0, 0}, 0), IsAt(0, -1, 0));
    EXPECT_THAT(across({5, 0, 0}, AcGe::kHalfPi), IsAt(0, 0, 1));
    // A vertical line has no such cross product, so the x axis is used instead, with its sign
    // following the direction of the line.
    EXPECT_THAT(across({0, 0, 5}, 0), IsAt(1, 0, 0));
    EXPECT_THAT(across({0, 0, -5}, 0), IsAt(-1, 0, 0));
}

TEST(Geometry, LevelsTakeInTheCorners) {
    double top = 0;
    double bottom = 0;
    // The far end lies 50 * 0.6 = 30 lower, at 70. The sides reach 10 * 0.8 = 8 above and below
    // the axis, so the range runs from 100 + 8 to 70 - 8.
    verticalRangeOfRectangle({0, 0, 100}, {0.8, 0, -0.6}, 10, 50, top, bottom);
    EXPECT_NEAR(top, 108, 1e-9);
    EXPECT_NEAR(bottom, 62, 1e-9);

    verticalRangeOfRectangle({0, 0, 100}, kZ, 10, 50, top, bottom);
    EXPECT_EQ(std::pair(top, bottom), std::pair(150.0, 100.0));

    // The axis is level, so the length adds nothing. The given cross direction contributes 10 *
    // 0.8 = 8 and the one square to it 20 * 0.6 = 12, which makes 20 either way.
    verticalRangeOfBox({0, 0, 100}, kX, {0, 0.6, 0.8}, 10, 20, 50, top, bottom);
    EXPECT_NEAR(top, 120, 1e-9);
    EXPECT_NEAR(bottom, 80, 1e-9);
}

TEST(Geometry, FirstOfEquallyNearBoxEdgesWins) {
    AcGePoint3d nearest;
    // Half sides of 3 and 4 put each of the four long edges at a distance of 5 from the point. The
    // tie goes to the edge at (-3, -4).
    EXPECT_DOUBLE_EQ(nearestPointOnBoxEdges({}, kX, kZ, 100, 6, 8, {}, nearest), 5);
    EXPECT_THAT(nearest, IsAt(0, -3, -4));
}

TEST(Geometry, LineMeetsSegmentWithinTolerance) {
    const AcGePoint3d start(0, 0, 0);
    const AcGePoint3d end(100, 0, 0);
    SegmentLineResult result;
    AcGePoint3d point(40, 2, 500);
    EXPECT_FALSE(segmentLineMeet(start, end, 1, kZ, point, result));
    // The line passes 2 beside the segment, which is too far for tolerance 1 and near enough for
    // 3. The point is then overwritten with the place on the segment, so it is set afresh for the
    // later calls.
    EXPECT_TRUE(segmentLineMeet(start, end, 3, kZ, point, result));
    EXPECT_THAT(point, IsAt(40, 0, 0));

    // The tolerance applies past the ends too: 4 beyond the end is more than 3.
    point.set(104, 0, 500);
    EXPECT_FALSE(segmentLineMeet(start, end, 3, kZ, point, result));

    point.set(500, 9, 0);
    EXPECT_FALSE(segmentLineMeet(start, end, 3, -kX, point, result));
    EXPECT_TRUE(result.parallel);
    EXPECT_THAT(result.second, IsAt(0, 0, 0));

    point.set(0, 0, 500);
    // A segment without length is treated as a point, and must not lead to a division by its zero
    // length.
    EXPECT_TRUE(segmentLineMeet(start, start, 1, kZ, point, result));
}

TEST(Geometry, LinePassesTwoFacesOfABox) {
    const AcGePoint3d centre(10, 0, 0);
    AcGePoint3d first;
    AcGePoint3d second;
    const auto hits = [&](const AcGePoint3d& point, const AcGeVector3d& direction) {
        return lineBoxHits(centre, kX, kZ, 100, 40, 20, AcGeLine3d(point, direction), 0.1, first,
                           second);
    };
    // The box reaches 20 to either side along y and 10 along z. A line at y = 15 goes in and out
    // through the faces at z = 10 and -10, and the one at y = 25 below misses.
    EXPECT_TRUE(hits({55, 15, 0}, kZ));
    EXPECT_THAT(first, IsAt(55, 15, 10));
    EXPECT_THAT(second, IsAt(55, 15, -10));

    EXPECT_TRUE(hits({55, 0, 5}, kY));
    EXPECT_THAT(first, IsAt(55, 20, 5));

    EXPECT_FALSE(hits({55, 25, 0}, kZ));
    // After a miss the second point holds the centre of the box, not the hit left over from the
    // call before.
    EXPECT_EQ(second, centre);
}

TEST(PlanarPolygon, ContainsWhatItWindsAround) {
    // An L in the plane y = 0, with its first corner repeated at the end. A point 0.005 off the
    // plane still counts as inside and one 0.02 off does not. (3, 0, 3) lies in the notch, and the
    // inner corner (2, 0, 2) is not contained.
    const PlanarPolygon ell(AcGePoint3dArray{
        {0, 0, 0}, {4, 0, 0}, {4, 0, 2}, {2, 0, 2}, {2, 0, 4}, {0, 0, 4}, {0, 0, 0}});
    EXPECT_TRUE(ell.contains({1, 0.005, 3}));
    EXPECT_FALSE(ell.contains({1, 0.02, 3}));
    EXPECT_FALSE(ell.contains({3, 0, 3}));
    EXPECT_FALSE(ell.contains({2, 0, 2}));
}

TEST(PlanarPolygon, EdgesThatRunBackOrHaveNoLengthSpanNoPlane) {
    EXPECT_FALSE(PlanarPolygon(AcGePoint3dArray{{0, 0, 0}, {4, 0, 0}, {2, 0, 0}}).isValid());

    // The first edge has no length and the third runs back over the second. Neither gives a
    // normal, so the plane has to come from a later pair of edges.
    const PlanarPolygon spiked(
        AcGePoint3dArray{{0, 0, 0}, {0, 0, 0}, {6, 0, 0}, {4, 0, 0}, {4, 4, 0}, {0, 4, 0}});
    EXPECT_TRUE(spiked.contains({2, 2, 0}));
    EXPECT_FALSE(spiked.contains({2, 2, 1}));
}

}  // namespace
