#pragma once

// Looks at what `recordEntity` and `recordView` have recorded:
//
//     EXPECT_THAT(only(PrimitiveKind::kCircle, recordEntity(id)), ElementsAre(DrawsCircle(0, 0, 0,
//     50))); EXPECT_THAT(textsOf(recordView(database)), ElementsAre("Ø125"));

#include "platform/host/graphics/pipeline.h"
#include "tests/support/geometry_matchers.h"

inline DrawList only(PrimitiveKind kind, DrawList drawn) {
    std::erase_if(drawn, [&](const DrawnPrimitive& primitive) { return primitive.kind != kind; });
    return drawn;
}

inline std::vector<std::string> textsOf(const DrawList& drawn) {
    std::vector<std::string> texts;
    for (const DrawnPrimitive& text : only(PrimitiveKind::kText, drawn)) {
        texts.push_back(text.text);
    }
    return texts;
}

/// A circle with this centre and radius, in world coordinates.
MATCHER_P4(DrawsCircle, x, y, z, radius, "") {
    return arg.kind == PrimitiveKind::kCircle &&
           testing::Value(arg.points.front(), IsAt(x, y, z)) &&
           std::abs(arg.radius * (arg.modelToWorld * arg.direction).length() - radius) <= 1e-6;
}

/// A polyline of these two points, either way round.
MATCHER_P2(DrawsLine, start, end, "") {
    const AcGeTol near(1e-6);
    const auto runs = [&](const AcGePoint3d& from, const AcGePoint3d& to) {
        return arg.points.front().isEqualTo(from, near) && arg.points.back().isEqualTo(to, near);
    };
    return arg.kind == PrimitiveKind::kPolyline && arg.points.size() == 2 &&
           (runs(start, end) || runs(end, start));
}
