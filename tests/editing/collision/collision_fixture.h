/*
 * Drives the collision check through its command and turns the result into something matchers can
 * test. A test places runs, check() types settings and a window, compares the printed count with
 * the warning list and returns that list. checkLines() stops at the open warning dialog, so a test
 * can append buttons of its own. Settings stay from one check to the next, so the order of checks
 * within a test matters.
 */
#pragma once

#include <initializer_list>
#include <ostream>
#include <string>
#include <vector>

#include "platform/host/geometry/extents.h"
#include "platform/libraries/duc/warnings.h"
#include "tests/support/product/network_builder.h"
#include "tests/support/product/product_fixture.h"

inline void PrintTo(const Warning& warning, std::ostream* out) {
    *out << warning.type << " at " << testing::PrintToString(warning.position);
}

MATCHER_P(OfType, type, "") {
    return arg.type == type;
}

MATCHER_P2(HasOutlineBox, low, high, "") {
    // Only the extents of the outline are compared, so neither the order nor the number of its
    // points matters.
    AcDbExtents box;
    for (const AcGePoint3d& point : arg.points) {
        box.addPoint(point);
    }
    *result_listener << "from " << testing::PrintToString(box.minPoint()) << " to "
                     << testing::PrintToString(box.maxPoint());
    const AcGeTol near(0.1);
    return box.minPoint().isEqualTo(low, near) && box.maxPoint().isEqualTo(high, near);
}

/// A warning of that type, whose outline fills that box.
inline auto Collision(int type, const AcGePoint3d& low, const AcGePoint3d& high) {
    return testing::AllOf(OfType(type), HasOutlineBox(low, high));
}

class CollisionFixture : public ProductFixture {
protected:
    using Fields = std::initializer_list<const char*>;

    static constexpr double kLevel = 2500;
    static constexpr char kEverything[] = "-99000,-99000 99000,99000";

    /// With both ends open.
    static AcDbObjectId openRun(const AcGePoint3d& from, const AcGePoint3d& to,
                                const network::RunKind& kind) {
        const AcDbObjectId run = network::run(from, to, kind);
        network::cap(run, from, PartType::kOpenEnd);
        network::cap(run, to, PartType::kOpenEnd);
        return run;
    }

    static AcDbObjectId alongX(double y, double from, double to, const network::RunKind& kind,
                               double z = kLevel) {
        return openRun({from, y, z}, {to, y, z}, kind);
    }

    // Reaches from y -1000 to 1000, so it crosses a run that lies along x at y 0, at right angles
    // and in the middle.
    static AcDbObjectId alongY(double x, const network::RunKind& kind, double z = kLevel) {
        return openRun({x, -1000, z}, {x, 1000, z}, kind);
    }

    /// The lines of a check up to its warning dialog. Settings of earlier checks stay.
    static std::string checkLines(Fields settings, const std::string& window = kEverything,
                                  const std::string& markerLayer = "\"\"") {
        // A check that is given up makes sure that this is not the first, which asks by itself.
        std::string lines = "ZIRNCOLLIDE \"\" ^C\nZIRNCOLLIDE " + markerLayer + " Settings\n";
        for (const char* field : settings) {
            lines += std::string("field ") + field + '\n';
        }
        return lines + "button OK\n" + window + '\n';
    }

    // Returns copies of the entries, so a vector taken from one check can be compared after the
    // next one has run.
    static std::vector<Warning> warnings() {
        std::vector<Warning> all;
        for (int number = 0; number < warn_count(); ++number) {
            all.push_back(*warn_at(number));
        }
        return all;
    }

    /// Expects it to run to its end.
    static std::vector<Warning> check(Fields settings = {},
                                      const std::string& window = kEverything) {
        // The printed count must agree with the list that warnings() reads. Both expectations let
        // the test go on, so the caller's matcher still shows which warnings were there.
        const std::string printed = run(checkLines(settings, window));
        EXPECT_THAT(printed, testing::HasSubstr('\n' + std::to_string(warn_count()) +
                                                " collisions found\n"));
        EXPECT_THAT(printed, testing::EndsWith("doCollisionCheckU 1\n"));
        return warnings();
    }
};
