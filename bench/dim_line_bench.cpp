/*
 * Times the drawing of dimension lines whose text contains a level, for 1,000 and 10,000 labels.
 * LabelledDucts prepares the drawing once, and drawLabels then asks for the texts of each label
 * and checks the level.
 */
#include <stdexcept>

#include "bench/promise.h"
#include "project/floor_origin.h"
#include "tests/annotations/dim_line/dim_line_fixture.h"

namespace {

/// Ducts with a label each, and behind them all the floor origin, which every level text needs.
class LabelledDucts : public DimLineFixture {
public:
    explicit LabelledDucts(int count) {
        drawing().setSaveproxygraphics(false);
        for (int index = 0; index < count; ++index) {
            const double y = index * 1000.0;
            labels_.push_back(add({{duct(200, y, 2500), {1000, y, 2500}}}, {1500, y + 500, 2500},
                                  u"{DD}{\\n}{HC}"));
        }
        // Done after the labels are added and before connect(), so that the origin ends up last
        // and a search from the front would pass everything else.
        ZIRNFloorOrigo::removeFromModelSpace();
        connect();
    }

    void drawLabels() const {
        for (const AcDbObjectId label : labels_) {
            // The line break in the label makes the level the second text; 2500 is the height at
            // which the ducts lie.
            if (texts(label).at(1) != "2500") {
                throw std::runtime_error("a label shows the wrong level");
            }
        }
    }

private:
    void TestBody() override {}

    std::vector<AcDbObjectId> labels_;
};

double secondsToDrawLabels(int count) {
    const LabelledDucts ducts(count);
    return bestSeconds(3, [&ducts] { ducts.drawLabels(); });
}

}  // namespace

BENCH_PROMISE(draw_ten_times_as_many_dimension_lines, 12) {
    return secondsToDrawLabels(10'000) / secondsToDrawLabels(1'000);
}
