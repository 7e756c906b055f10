/*
 * Times what the product does when it's told that a drawing was opened, for 100,000 ducts against
 * 10,000. The constructor fills a drawing and restarts on the saved file; each timed call then
 * sends the editor's notification by hand. The caches are emptied through bestSeconds, so that a
 * call doesn't profit from the one before.
 */
#include <stdexcept>

#include "bench/promise.h"
#include "pathway/segment/segment.h"
#include "platform/host/editor/editor_reactor.h"
#include "tests/support/product/product_fixture.h"

namespace {

class DrawingOfDucts : public ProductFixture {
public:
    explicit DrawingOfDucts(int ducts) {
        for (int index = 0; index < ducts; ++index) {
            appendNew<ZIRNPathwaySegment>(AcGePoint3d(0, index * 500.0, 0),
                                          AcGePoint3d(1000, index * 500.0, 0),
                                          AcGeVector3d::kZAxis);
        }
        saveAndRestart();
    }

    /// The product's share of an open, without the host's reading of the file.
    void announceAsOpened() {
        acedEditor()->notify("dwgFileOpened", [](AcEditorReactor& reactor) {
            reactor.dwgFileOpened(&drawing(), kDrawing);
        });
        // Looks at the last entity, so a load that stopped partway is noticed too.
        if (!project().isLoaded() ||
            openForRead<ZIRNPart>(modelSpaceEntities().back())->guidText().empty()) {
            throw std::runtime_error("the drawing was not taken in");
        }
    }

private:
    void TestBody() override {}
};

double secondsToTakeIn(int ducts) {
    DrawingOfDucts drawing(ducts);
    return bestSeconds(
        5, [&] { drawing.announceAsOpened(); }, emptyCaches);
}

}  // namespace

BENCH_PROMISE(open_ten_times_the_parts, 12) {
    return secondsToTakeIn(100'000) / secondsToTakeIn(10'000);
}
