/*
 * Times the ZIRNUCLEAN command on a drawing in which the references and the lines of their block
 * grow together. Furniture builds the drawing in its constructor, and secondsToClean runs the
 * command and looks at the block's last line to see that it was reached.
 */
#include <stdexcept>

#include "bench/promise.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/database/entities/line.h"
#include "tests/support/product/product_fixture.h"

namespace {

constexpr int kCalls = 3;
constexpr int kReferencesPerLine = 10;

/// Many references to one large block.
class Furniture : public ProductFixture {
public:
    explicit Furniture(int references) {
        run("LOAD QMUtilities17.arx");
        const AcDbObjectId block = makeBlock("Desk");
        // 5,000 references give a block of 500 lines, 50,000 one of 5,000. Cleaning the block once
        // per reference would therefore cost a hundredfold, far above the limit of 15. Fewer than
        // 10 references would leave lastLine_ unset.
        for (int line = 0; line < references / kReferencesPerLine; ++line) {
            lastLine_ = appendEntity(
                std::make_unique<AcDbLine>(AcGePoint3d(line, 0, 0), AcGePoint3d(line, 800, 0)),
                block);
        }
        for (int reference = 0; reference < references; ++reference) {
            appendNew<AcDbBlockReference>(AcGePoint3d(0, 1000.0 * reference, 0), block);
        }
    }

    double secondsToClean() const {
        return bestSeconds(kCalls, [&] {
            run("ZIRNUCLEAN\ncheck 122\ncheck 124\ncheck 123\ncheck 121\npress 132\npress 1");
            if (!openForRead(lastLine_)->color().isByBlock()) {
                throw std::runtime_error("the block was not recoloured");
            }
        });
    }

private:
    void TestBody() override {}

    AcDbObjectId lastLine_;
};

}  // namespace

BENCH_PROMISE(clean_ten_times_as_many_references_to_ten_times_as_large_a_block, 15) {
    // The small drawing is gone at the end of this statement, before the large one is built.
    const double few = Furniture(5'000).secondsToClean();
    return Furniture(50'000).secondsToClean() / few;
}
