#pragma once

#include "annotations/dim_line/dim_line.h"
#include "connect/add_dim_line.h"
#include "tests/support/draw_list.h"
#include "tests/support/product/network_builder.h"
#include "tests/support/product/product_fixture.h"

/// Texts are 175 high, so a character is 105 wide; columns lie 80 apart and lines 110.
class DimLineFixture : public ProductFixture {
protected:
    static constexpr DimDisplayOptions kLeader{.leaderMode = LeaderMode::kLeader};
    static constexpr DimDisplayOptions kDimension{.leaderMode = LeaderMode::kDimension};

    /// Along X, from 0 to 4000.
    static AcDbObjectId duct(int diameter, double y = 0, double z = 0) {
        return network::run({0, y, z}, {4000, y, z}, network::spiro(diameter));
    }

    /// Ducts 200, 250 and 315, 600 apart, each met at x = 1000.
    static std::vector<DimAttachment> threeDucts() {
        return {{duct(200), {1000, 0, 0}},
                {duct(250, 600), {1000, 600, 0}},
                {duct(315, 1200), {1000, 1200, 0}}};
    }

    static AcDbObjectId add(std::vector<DimAttachment> attachments, const AcGePoint3d& position,
                            ustr text, DimDisplayOptions display = kLeader) {
        AcDbObjectId id;
        const DimLineRequest request{std::move(attachments), position, std::move(text), 175,
                                     display};
        EXPECT_EQ(addDimLine(request, id), AddDimLineResult::kAdded);
        return id;
    }

    static AcDbObjectPointer<ZIRNDimLine> edit(AcDbObjectId line) {
        return openForWrite<ZIRNDimLine>(line);
    }

    static std::vector<std::string> texts(AcDbObjectId line) { return textsOf(recordEntity(line)); }

    /// Without the speck with which a line kind begins.
    static DrawList strokes(AcDbObjectId line) {
        DrawList drawn = only(PrimitiveKind::kPolyline, recordEntity(line));
        std::erase_if(drawn, [](const DrawnPrimitive& stroke) {
            return stroke.points.size() == 2 && stroke.points[0].distanceTo(stroke.points[1]) < 0.2;
        });
        return drawn;
    }
};

/// A text that begins there in plan.
MATCHER_P3(Writes, text, x, y, "") {
    return arg.kind == PrimitiveKind::kText && arg.text == text &&
           arg.points[0].convert2d().distanceTo(AcGePoint2d(x, y)) < 0.01;
}

MATCHER_P(PassesInPlan, corners, "") {
    return std::ranges::equal(arg.points, corners, [](const auto& drawn, const auto& wanted) {
        return drawn.convert2d().distanceTo(wanted) < 0.01;
    });
}

/// A primitive with these points in plan.
inline auto Through(std::vector<AcGePoint2d> corners) {
    return PassesInPlan(std::move(corners));
}
