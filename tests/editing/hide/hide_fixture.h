#pragma once

#include <algorithm>
#include <cmath>
#include <sstream>
#include <string>
#include <vector>

#include "gs/hide/hide_model_store.h"
#include "platform/host/database/symbol_table.h"
#include "platform/host/editor/viewports.h"
#include "project/viewports/viewport_options.h"
#include "tests/support/draw_list.h"
#include "tests/support/product/network_builder.h"
#include "tests/support/product/product_fixture.h"

/// A line in a picture: it runs along one world axis, at some place on another.
struct Ruler {
    int along;
    int across;
    double place;
};

inline Ruler atX(double x) {
    return {1, 0, x};
}
inline Ruler atY(double y) {
    return {0, 1, y};
}
/// In the front view.
inline Ruler atZ(double z) {
    return {0, 2, z};
}

/// Each part begins its picture with a speck.
constexpr double kLongestSpeck = 0.2;

inline bool isDashed(const DrawnPrimitive& primitive) {
    return acdbSymbolName(primitive.traits.linetype) == "HIDDEN";
}

/// What lies on the ruler, to a tenth: "0-770 800~1200" is solid and then dashed.
inline std::string linesOn(const Ruler& ruler, const DrawList& drawn) {
    std::vector<std::tuple<double, char, double>> lines;
    for (const DrawnPrimitive& polyline : only(PrimitiveKind::kPolyline, drawn)) {
        for (std::size_t index = 1; index < polyline.points.size(); ++index) {
            const AcGePoint3d& start = polyline.points[index - 1];
            const AcGePoint3d& end = polyline.points[index];
            const auto [from, to] = std::minmax({start[ruler.along], end[ruler.along]});
            if (std::abs(start[ruler.across] - ruler.place) < 0.01 &&
                std::abs(end[ruler.across] - ruler.place) < 0.01 && to - from > kLongestSpeck) {
                lines.emplace_back(from, isDashed(polyline) ? '~' : '-', to);
            }
        }
    }
    std::ranges::sort(lines);
    const auto tenths = [](double value) { return std::round(value * 10) / 10 + 0.0; };
    std::ostringstream text;
    for (const auto& [from, mark, to] : lines) {
        text << (text.tellp() > 0 ? " " : "") << tenths(from) << mark << tenths(to);
    }
    return text.str();
}

class HideFixture : public ProductFixture {
protected:
    using Ids = std::vector<AcDbObjectId>;

    /// With an open end on both sides.
    static AcDbObjectId openRun(const AcGePoint3d& from, const AcGePoint3d& to,
                                const network::RunKind& kind = network::spiro(250)) {
        const AcDbObjectId id = network::run(from, to, kind);
        network::cap(id, from, PartType::kOpenEnd);
        network::cap(id, to, PartType::kOpenEnd);
        return id;
    }

    /// A round duct along X, a rectangular one across and above it, and a pipe across and below.
    void crossing() {
        lower = openRun({0, 0, 2000}, {2000, 0, 2000});
        upper = openRun({1000, -1000, 2500}, {1000, 1000, 2500}, network::rectangular(400, 200));
        pipe = openRun({500, -1000, 1500}, {500, 1000, 1500}, network::steelPipe(25));
    }

    static network::Route corner() {
        network::Route made = network::route({{0, 0, 2000}, {2000, 0, 2000}, {2000, 2000, 2000}});
        network::cap(made.runs[0], {0, 0, 2000}, PartType::kOpenEnd);
        network::cap(made.runs[1], {2000, 2000, 2000}, PartType::kOpenEnd);
        return made;
    }

    /// In the current viewport.
    static DrawList drawn(AcDbObjectId id) {
        return recordEntity(id, graphicsViewOf(currentViewport()));
    }
    static DrawList drawn() { return recordView(drawing(), graphicsViewOf(currentViewport())); }

    /// The parts that have a hide model in the current viewport, for any direction.
    static Ids hiddenParts() {
        const int viewport = getCurrentViewportRecord(false, false);
        Ids ids = modelSpaceEntities();
        std::erase_if(ids, [&](AcDbObjectId id) {
            return !project().hideModelStore().findModel(openForRead(id).get(), viewport, {}, {});
        });
        return ids;
    }

    template <class Change>
    static void changeViewportOptions(Change change) {
        ViewportOptions options;
        getCurrentViewportOptions(options, false);
        change(options);
        ASSERT_TRUE(setCurrentViewportOptions(options));
    }

    static std::string selection(AcDbObjectId id) {
        return " Handle " + id.handle().ascii() + " \"\" ";
    }

    /// The three runs are found again afterwards.
    void reopen() {
        const AcDbHandle handles[] = {lower.handle(), upper.handle(), pipe.handle()};
        saveAndRestart();
        lower = idOf(handles[0]);
        upper = idOf(handles[1]);
        pipe = idOf(handles[2]);
    }

    static constexpr char kLowerHidden[] = "0-770 800~1200 1230-2000";
    static constexpr char kLowerWhole[] = "0-2000";
    static constexpr char kPipeHidden[] = "-1000--130 -125~125 130-1000";
    static constexpr char kPipeWhole[] = "-1000-1000";

    AcDbObjectId lower;
    AcDbObjectId upper;
    AcDbObjectId pipe;
};
