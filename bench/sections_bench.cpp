/*
 * Times the making and the updating of a section through a row of tees, for 20,000 parts against
 * 2,000. Comb builds the network and draws the section mark in its constructor; the timed methods
 * then drive the product through its commands and check what was printed and how many parts exist.
 * An update needs a section to work on, so secondsToUpdate makes one and labels it before the
 * clock starts.
 */
#include <stdexcept>
#include <string>

#include "annotations/section/section.h"
#include "annotations/section/section_part.h"
#include "bench/promise.h"
#include "connect/add_dim_line.h"
#include "drawing/database_queries.h"
#include "tests/support/product/network_builder.h"
#include "tests/support/product/product_fixture.h"

namespace {

constexpr int kMany = 20'000;
constexpr int kCalls = 3;
constexpr int kPartsPerLabel = 10;

/// A main with a row of tees behind a section line that cuts their branches: about that many parts.
class Comb : public ProductFixture {
public:
    explicit Comb(int parts) : parts_(parts) {
        // A tee adds three parts: itself, its branch and the next piece of main. 2,000 parts give
        // 666 tees and a main 667,000 long.
        const int tees = parts / 3;
        const double length = (tees + 1) * 1000.0;
        // The main lies at y 1000 and the branches reach down to -1000, so the section line at y 0
        // crosses each branch and misses the main.
        AcDbObjectId main = network::run({0, 1000, 2000}, {length, 1000, 2000});
        for (int tee = 1; tee <= tees; ++tee) {
            const double x = tee * 1000.0;
            main = network::tee(main, {x, 1000, 2000}, {x, -1000, 2000}, network::spiro(125)).after;
        }
        run("ZIRNADDMARK \"\"\nfield depth = 2000\nbutton OK\n0,0 " + std::to_string(length) +
            ",0 \"\" @0,500");
    }

    double secondsToMake() {
        return bestSeconds(
            kCalls, [&] { make(); },
            [&] {
                // Before the first call there is no section yet, and an undo would take back
                // earlier work that the command needs.
                if (!idsOf<ZIRNSection>().isEmpty()) {
                    run("U");
                }
            });
    }

    double secondsToUpdate() {
        make();
        const AcDbObjectIdArray parts = idsOf<ZIRNSectionPart>();
        for (int index = 0; index < parts.length(); index += kPartsPerLabel) {
            const AcGePoint3d point =
                openForRead<ZIRNSectionPart>(parts[index])->closestPointTo({});
            AcDbObjectId label;
            // Every tenth part gets a label, anchored at its point nearest the origin.
            addDimLine({{{parts[index], point}}, point + AcGeVector3d(300, 500, 0), u"{DC}"},
                       label);
        }
        const std::string handle = idsOf<ZIRNSection>().first().handle().ascii();
        return bestSeconds(kCalls, [&] {
            expectWhole(run("ZIRNUPDSECTION Select H " + handle + " \"\"\nbutton OK"));
        });
    }

private:
    void TestBody() override {}

    template <class Entity>
    static AcDbObjectIdArray idsOf() {
        AcDbObjectIdArray ids;
        collectModelSpaceIds(ids, Entity::desc());
        return ids;
    }

    void make() { expectWhole(run("ZIRNADDSECTION \"\" 500,0\nbutton OK\n0,-9000")); }

    // The slack of 2 covers the division by three: for 20,000 parts, 6,666 tees account for
    // 19,998.
    void expectWhole(const std::string& printed) const {
        if (!linesOf(printed).back().ends_with(" 1") ||
            idsOf<ZIRNSectionPart>().length() < parts_ - 2) {
            throw std::runtime_error("the section lacks parts");
        }
    }

    int parts_;
};

}  // namespace

BENCH_PROMISE(section_through_ten_times_the_parts, 15) {
    const double tenth = Comb(kMany / 10).secondsToMake();
    return Comb(kMany).secondsToMake() / tenth;
}

BENCH_PROMISE(update_section_of_ten_times_the_parts, 15) {
    const double tenth = Comb(kMany / 10).secondsToUpdate();
    return Comb(kMany).secondsToUpdate() / tenth;
}
