/*
 * Measures what it costs to enter and leave a CommandScope in a connected drawing of 100,000 parts
 * against one of 100; the ratio may be 2 at most. The drawing is built and connected once for each
 * measurement, outside the timed calls.
 */
#include <stdexcept>

#include "bench/promise.h"
#include "gs/hide/hide_model_store.h"
#include "platform/libraries/qgeom/building.h"
#include "tests/support/product/project_fixture.h"
#include "tests/support/product/test_part.h"

namespace {

/// A connected drawing whose floor origin comes after all its parts, a tenth of which are hidden.
class LargeDrawing : public ProjectFixture {
public:
    explicit LargeDrawing(int parts) {
        TestPart::registerClass();
        GeometryModel model;
        gm_addLine(model, LineKind::kOutline, {0, 0, 0}, {100, 0, 0});
        for (int index = 0; index < parts; ++index) {
            const AcDbObjectId id =
                appendNew<TestPart>(PartType::kSegment, AcGePoint3d(index * 200.0, 0, 0));
            // Takes the indexes 0, 10, 20 and so on: 100 parts give 10 stored models, all of the
            // same single line.
            if (index % 10 == 0) {
                project().hideModelStore().storeModel(openForRead(id).get(), 1,
                                                      AcGeVector3d::kZAxis, model, {});
            }
        }
        saveAndConnect(kDrawing, kProjectFile);
    }

private:
    void TestBody() override {}
};

double secondsOfCommandBracketAmong(int parts) {
    const LargeDrawing drawing(parts);
    return bestSeconds(200, [] {
        // The temporary scope ends with the condition, so one timed call covers both its
        // construction and its destruction.
        if (!CommandScope({})) {
            throw std::runtime_error("the command was refused");
        }
    });
}

}  // namespace

BENCH_PROMISE(command_bracket_among_many, 2) {
    return secondsOfCommandBracketAmong(100'000) / secondsOfCommandBracketAmong(100);
}
