/*
 * Tests models described as text, with parameters that can change the shape. ParametricModel
 * parses the text, takes new values through setParameters and builds geometry in evaluate.
 * ParametricSymbol gets such a model for a part through the part operation callback, keeps its
 * variables as keyed text and writes the geometry into the part on rebuild.
 */
#include "platform/libraries/frame/call_log.h"
#include "platform/libraries/qgeom/elements.h"
#include "platform/libraries/qmodel/zirn_qmodel.h"
#include "platform/libraries/util/callbacks.h"
#include "platform/libraries/util/keyed_text.h"
#include "platform/records/part_record.h"
#include "tests/support/geometry_matchers.h"

namespace {

constexpr std::string_view kTerminal =
    "korvex-model 1\r\n"
    "parameter CL 150  # collar length\n"
    "parameter D 125\n"
    "\n"
    "box 0 0 0  500 2*D+150 200\n"
    "cylinder -250 0 0  -250-CL 0 0  D\n"
    "connection 1 1  -250-CL 0 0  -1 0 0  0 0 1  D D 0\n";

AcGePoint3d portOf(const gm_model& model) {
    return gm_findConnectionPoint(model, 1).value().position;
}

TEST(ParametricModel, FollowsItsParameters) {
    const auto model = ParametricModel::fromText(kTerminal);
    ASSERT_TRUE(model);
    EXPECT_THAT(gm_extents(model->evaluate())->minPoint(), IsAt(-400, -200, -100));

    // Names match in any case and an undeclared one is ignored. D = 200 widens the box to 550,
    // hence y = -275, and a collar of length 0 adds nothing beyond x = -250.
    model->setParameters("cl=0;D=200;OTHER=3;");
    EXPECT_THAT(gm_extents(model->evaluate())->minPoint(), IsAt(-250, -275, -100));
    EXPECT_THAT(portOf(model->evaluate()), IsAt(-250, 0, 0));

    model->setParameters("D=1e300;");
    // A new set of values starts from the defaults: CL is 150 again, not the 0 set before.
    EXPECT_EQ(model->parameter("cl"), 150);
    EXPECT_EQ(model->parameter("OTHER"), std::nullopt);
    EXPECT_TRUE(model->evaluate().empty());
}

TEST(ParametricModel, ABadLineRefusesTheWholeTextAndIsNamed) {
    // The listener has no captures, and a static variable can be reached without one.
    static std::string problem;
    setLibraryProblemListener([](std::string_view line) { problem = line; });
    // In turn: a size too few, an unknown name, a missing operator, a missing operand, a number
    // out of range, brackets, a name already taken in another case, a name that is a number, a
    // value that is not finite and an unknown shape.
    for (const char* line :
         {"box 0 0 0 1 1", "box 0 0 0 1 1 W", "box 0 0 0 1 1 2D", "box 0 0 0 1 1 D+",
          "box 0 0 0 1 1 1e99", "box 0 0 0 1 1 (D)", "parameter d 1", "parameter 5 1",
          "parameter W nan", "sphere 0 0 0 1"}) {
        // Cleared first, so that the message of the line before cannot satisfy the check.
        problem.clear();
        EXPECT_FALSE(ParametricModel::fromText(std::string(kTerminal) + line)) << line;
        EXPECT_THAT(problem, ::testing::EndsWith("line 8")) << line;
    }
    EXPECT_FALSE(ParametricModel::fromBytes({}));
    // Blank lines are allowed, so it is the sheer length that refuses this text.
    EXPECT_FALSE(ParametricModel::fromText(std::string(kTerminal) + std::string(70'000, '\n')));
    setLibraryProblemListener(nullptr);
}

TEST(ParametricSymbol, ANewCollarLengthMovesThePort) {
    dwptype part;
    EXPECT_FALSE(ParametricSymbol::open(part));
    util_setPartOperationCallback([](void*, const char*, int, void* buffer, int) {
        *static_cast<ProductModelRequest*>(buffer) = {ParametricModel::fromText(kTerminal),
                                                      "CL=100;"};
        return 0;
    });
    std::optional<ParametricSymbol> symbol = ParametricSymbol::open(part);
    // The callback is gone before the first rebuild, so the symbol has to work from what it took
    // over in open().
    util_setPartOperationCallback(nullptr);
    ASSERT_TRUE(symbol);

    symbol->rebuild(part);
    EXPECT_THAT(portOf(part.model), IsAt(-350, 0, 0));
    // The keyed text is edited in place, and the next rebuild reads it: x = -250 - 20 = -270.
    util_setKeyNumber(symbol->variables(), kKeyedTextSize, "CL", 20);
    symbol->rebuild(part);
    EXPECT_THAT(portOf(part.model), IsAt(-270, 0, 0));
    gm_free(part.model);
}

}  // namespace
