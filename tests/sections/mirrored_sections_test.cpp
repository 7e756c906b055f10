// Sections that were mirrored or turned, alone or with the plan.

#include "drawing/coordinates/geometry.h"
#include "drawing/text/messages.h"
#include "platform/host/commands/user_plane.h"
#include "tests/sections/section_fixture.h"

namespace {

struct Kind {
    std::string name;
    std::string fields;
    std::string picks;  ///< Of the mark.
    std::string ucs = "UCS World";
};

const Kind kLine{"line",
                 "label = A, textHeight = 200, lowerLevel = 0, upperLevel = 3000, depth = 1000",
                 "0,0 5000,0 \"\" 5000,1000"};
const Kind kPolygon{
    "polygon",
    "label = A, textHeight = 200, lowerLevel = 0, upperLevel = 3000, depth = 1000, isPolygon = 1",
    "0,0 5000,0 5000,1000 0,1000 \"\""};

/// A duct from (500, 500) to (1500, 500) at 1000, and its section at (0, -5000).
class MirroredSections : public SectionFixture {
protected:
    void draw(const Kind& kind) {
        run("UCS World ERASE ALL \"\"");
        network::run({500, 500, 1000}, {1500, 500, 1000});
        addMark(kind.fields, kind.picks);
        run(kind.ucs);
        ASSERT_EQ(addSection(onMark(), at({0, -5000, 0})), 1);
    }

    /// A point as one types it.
    static std::string at(const AcGePoint3d& point) {
        const AcGePoint3d typed = userPlane().inverse() * point;
        return formatText("%.9f,%.9f", typed.x, typed.y);
    }
    static std::string onMark() {
        const AcGePoint3dArray line = openForRead<ZIRNSectionMark>(mark())->getSectionLinePoints();
        return at(midpoint(line[0], line[1]));
    }

    static Ids wholeSection(AcDbObjectId frame) {
        Ids ids = parts();
        std::erase_if(ids, [&](AcDbObjectId id) {
            return openForRead<ZIRNSectionPart>(id)->section() != frame;
        });
        ids.push_back(frame);
        return ids;
    }
    /// A command whose star stands for a selection of the section alone.
    static std::string withSection(std::string edit) {
        if (const std::size_t star = edit.find('*'); star != std::string::npos) {
            std::string selected;
            for (const AcDbObjectId id : wholeSection(section())) {
                selected += " H " + id.handle().ascii();
            }
            edit.replace(star, 1, selected + " \"\"");
        }
        return edit;
    }
    static AcGeVector3d titleDirection() {
        return only(PrimitiveKind::kText, recordEntity(section())).at(0).direction;
    }
};

DrawList moved(DrawList picture, const AcGeMatrix3d& matrix) {
    for (DrawnPrimitive& primitive : picture) {
        transformPoints(primitive.points, matrix);
        primitive.direction.transformBy(matrix);
    }
    return picture;
}

/// Two pictures whose points lie in the same places.
MATCHER_P(LooksLike, expected, "") {
    if (arg.size() != expected.size()) {
        *result_listener << arg.size() << " primitives in place of " << expected.size();
        return false;
    }
    for (std::size_t index = 0; index < arg.size(); ++index) {
        const DrawnPrimitive& one = arg[index];
        const DrawnPrimitive& other = expected[index];
        const auto isNear = [](const AcGePoint3d& a, const AcGePoint3d& b) {
            return a.distanceTo(b) < kPictureTolerance;
        };
        if (one.kind != other.kind || one.text != other.text ||
            !one.direction.isEqualTo(other.direction, AcGeTol(1e-6)) ||
            !std::ranges::equal(one.points, other.points, isNear)) {
            *result_listener << one << " in place of " << other;
            return false;
        }
    }
    return true;
}

TEST_F(MirroredSections, ShowTheMirroredPlanInTheirPlace) {
    struct Span {
        double x1, y1, x2, y2;
    };
    const struct {
        std::string edit;
        Span line;
        Span polygon;
        AcGeVector3d title;
    } cases[] = {
        {"GRIP_MIRROR ALL \"\" 0,0 0,900",
         {-1500, -4125, -500, -3875},
         {-1500, -4625, -500, -4375},
         AcGeVector3d::kXAxis},
        {"GRIP_MIRROR ALL \"\" 0,0 900,0",
         {3500, 2875, 4500, 3125},
         {500, 4375, 1500, 4625},
         AcGeVector3d::kXAxis},
        {"GRIP_MIRROR* 0,0 0,900",
         {-4500, -4125, -3500, -3875},
         {-4500, -4625, -3500, -4375},
         AcGeVector3d::kXAxis},
        {"ROTATE ALL \"\" 0,0 90",
         {3875, 500, 4125, 1500},
         {4375, 500, 4625, 1500},
         AcGeVector3d::kYAxis},
    };
    for (const Kind& kind : {kLine, kPolygon}) {
        draw(kind);
        const auto before = filed();
        for (const auto& [edit, line, polygon, title] : cases) {
            SCOPED_TRACE(kind.name + ": " + edit);
            run(withSection(edit));
            update();

            const Span& span = kind.name == kLine.name ? line : polygon;
            EXPECT_THAT(picture(), Spans(span.x1, span.y1, span.x2, span.y2));
            EXPECT_EQ(titleDirection(), title);

            run("U U");
            EXPECT_EQ(filed(), before);
        }
    }
}

/// It may stand turned, but never mirrored.
TEST_F(MirroredSections, LookLikeNewOnesOfTheirMarks) {
    const std::string common =
        "label = A, textHeight = 200, lowerLevel = 0, upperLevel = 3000, depth = 2000";
    const Kind kinds[] = {
        kLine,
        kPolygon,
        {"stepped", common, "0,0 2000,0 2000,300 5000,300 \"\" 5000,1000"},
        {"slanting", common, "0,0 4000,800 \"\" 3800,1800"},
        {"looking back", common, "0,1500 5000,1500 \"\" 5000,0"},
        {"with a reference point", common + ", hasReference = 1, referenceLevel = 500",
         "0,0 5000,0 \"\" 5000,1000 700,100"},
        {"made in a turned UCS", common, "0,0 5000,0 \"\" 5000,1000", "UCS 3point 0,0 0,1 -1,0"},
        {"polygon in a turned UCS", kPolygon.fields, kPolygon.picks, "UCS 3point 0,0 0,1 -1,0"},
    };
    const std::string edits[] = {
        "GRIP_MIRROR ALL \"\" 0,0 0,900",
        "GRIP_MIRROR ALL \"\" 0,0 900,0",
        "GRIP_MIRROR ALL \"\" 0,0 900,300",
        "GRIP_MIRROR ALL \"\" 0,0 900,0 ROTATE ALL \"\" 0,0 90",
        "ROTATE ALL \"\" 0,0 30 GRIP_MIRROR ALL \"\" 0,0 0,900",
        "GRIP_MIRROR* 0,0 0,900",
        "GRIP_MIRROR* 0,0 900,0",
    };
    for (const Kind& kind : kinds) {
        draw(kind);
        const auto before = filed();
        for (const std::string& edit : edits) {
            SCOPED_TRACE(kind.name + ": " + edit);
            run("UNDO BEgin " + withSection(edit) + " UNDO End");
            const AcDbObjectId frame = section();
            update("updateFromMark = 0");
            const DrawList updated = pictureOf(wholeSection(frame));
            const std::string filedOnce = filedFields(*openForRead(frame));
            update();
            EXPECT_THAT(pictureOf(wholeSection(frame)), LooksLike(updated));
            EXPECT_EQ(filedFields(*openForRead(frame)), filedOnce);

            ASSERT_EQ(addSection(onMark(), "0,0"), 1);
            const AcDbObjectId newFrame = all<ZIRNSection>().back();
            const AcGeMatrix3d toPlace =
                openForRead<ZIRNSection>(frame)->placementMatrix() *
                openForRead<ZIRNSection>(newFrame)->placementMatrix().inverse();
            EXPECT_GT(toPlace.det(), 0);
            EXPECT_THAT(updated, LooksLike(moved(pictureOf(wholeSection(newFrame)), toPlace)));

            run("UNDO 4");
            EXPECT_EQ(filed(), before);
        }
    }
}

}  // namespace
