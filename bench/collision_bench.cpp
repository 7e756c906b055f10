/*
 * Times ZIRNCOLLIDE on floors of 2,000 and 20,000 objects. The constructor of Floor draws the bays
 * and sets the command's options once; secondsToCheck then repeats the check and compares the
 * number of warnings with what the bays must give.
 */
#include <cmath>
#include <stdexcept>
#include <string>

#include "bench/promise.h"
#include "platform/libraries/duc/warnings.h"
#include "tests/support/product/network_builder.h"
#include "tests/support/product/product_fixture.h"

namespace {

constexpr int kCalls = 3;

/// Rows of bays. In each, two ducts cross, one of them passes a wall, and a third climbs over that.
class Floor : public ProductFixture {
public:
    // A bay has four objects, three ducts and a wall: 2,000 objects make 500 bays. Fewer than 4
    // would leave no bay and no column to divide by.
    explicit Floor(int objects) : bays_(objects / 4) {
        run("LOAD architecture/AecArchbase.dbx");
        const int columns = static_cast<int>(std::sqrt(bays_));
        for (int bay = 0; bay < bays_; ++bay) {
            const double x = bay % columns * 3000.0;
            const double y = bay / columns * 3000.0;
            network::run({x, y, 2500}, {x + 2500, y, 2500}, network::rectangular(400, 200));
            network::run({x + 500, y - 1000, 2600}, {x + 500, y + 1000, 2600});
            // At the wall, 1500 of the 2000 along x, this duct has risen to 2500 + 1050 = 3550,
            // above the 2800 of the wall.
            network::run({x + 500, y - 1000, 2500}, {x + 2500, y + 1000, 3900});
            run(formatText("AECWALL %f,%f %f,%f 200 2800", x + 2000, y - 1000, x + 2000, y + 1000));
        }
        run("ZIRNCOLLIDE \"\"\nfield withArchitecture = 1\nbutton OK\n^C");
    }

    double secondsToCheck() const {
        return bestSeconds(kCalls, [&] {
            // The window holds the largest floor too: 5,000 bays in 70 columns and 72 rows end
            // below 220,000.
            run("ZIRNCOLLIDE \"\" -9000,-9000 900000,900000");
            // Two for each bay, the crossing and the wall, so 500 bays must give at least 1,000.
            if (warn_count() < 2 * bays_) {
                throw std::runtime_error("collisions were missed");
            }
        });
    }

private:
    void TestBody() override {}

    int bays_;
};

}  // namespace

BENCH_PROMISE(check_ten_times_as_large_a_floor, 15) {
    const double few = Floor(2'000).secondsToCheck();
    return Floor(20'000).secondsToCheck() / few;
}
