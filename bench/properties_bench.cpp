/*
 * Times two edits: resizing one duct through its dialog, and clearing the property lines of a
 * duct. The resize is compared between networks of about 100 and 100,000 parts and may take twice
 * as long. The clearing is compared between 1,000 and 10,000 lines in equally small networks and
 * may take 15 times as long. Both also check the drawing, so that an edit without effect throws.
 */
#include <stdexcept>
#include <vector>

#include "annotations/dim_line/property_line.h"
#include "bench/promise.h"
#include "bench/zigzag.h"
#include "drawing/database_queries.h"
#include "editing/properties/display_properties.h"
#include "parts/running_index.h"
#include "tests/support/product/network_builder.h"
#include "tests/support/product/product_fixture.h"

namespace {

class NetworkToEdit : public ProductFixture {
public:
    explicit NetworkToEdit(int parts) : ducts_(zigzag(parts).runs) {}

    double secondsToResizeOneDuctAndUndo() const {
        const AcDbObjectId duct = ducts_[ducts_.size() / 2];
        return bestSeconds(50, [&] {
            run("SELECT Handle " + duct.handle().ascii() +
                " \"\"\nZIRNPPX\nbutton Size\nfield size = 315\nbutton OK\nbutton OK");
            if (openForRead<ZIRNPathwaySegment>(duct)->getDuctSize().first != 315) {
                throw std::runtime_error("the duct has kept its size");
            }
            // Brings the old size back for the next call, which would otherwise find 315 already
            // there and prove nothing.
            run("U");
        });
    }

    double secondsToClearPropertyLines(int count) const {
        constexpr int kRunningIndexCode = 116;
        RunningIndexRecord index{.number = 7, .digits = 3};
        index.text = u"TK";
        setObjectRunningIndex(ducts_.front(), index);
        ZIRNDisplayProperties properties;
        const auto addLines = [&] {
            for (int line = 0; line < count; ++line) {
                properties.addLine(openForRead(ducts_.front()).get(), kRunningIndexCode, 0, false);
            }
            // Also shows that the clearing before has left nothing behind, since leftover lines
            // would make the count too high.
            requireLines(count);
        };
        // The lines are added again before each call and outside the timed part, because clearing
        // removes them.
        const double seconds = bestSeconds(
            3, [&] { properties.clearGarbage(); }, addLines);
        // The check inside addLines runs only before a call, so the result of the last clearing is
        // checked here.
        requireLines(0);
        return seconds;
    }

private:
    void TestBody() override {}

    static void requireLines(int count) {
        AcDbObjectIdArray lines;
        collectModelSpaceIds(lines, ZIRNPropertyLine::desc());
        if (lines.length() != count) {
            throw std::runtime_error("the drawing has the wrong number of property lines");
        }
    }

    std::vector<AcDbObjectId> ducts_;
};

}  // namespace

BENCH_PROMISE(resize_one_duct_among_many, 2) {
    const double few = NetworkToEdit(100).secondsToResizeOneDuctAndUndo();
    return NetworkToEdit(100'000).secondsToResizeOneDuctAndUndo() / few;
}

BENCH_PROMISE(clear_ten_times_as_many_property_lines, 15) {
    const double few = NetworkToEdit(100).secondsToClearPropertyLines(1'000);
    return NetworkToEdit(100).secondsToClearPropertyLines(10'000) / few;
}
