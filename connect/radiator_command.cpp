/*
 * Changes the size and connection codes of one selected radiator. The stored record is read twice
 * over: one copy stays as it was, the other collects the answers, and the sizing step needs both
 * to compare the old shape with the new. The drawing is first written to after the last answer,
 * inside one transaction, so a cancel during the questions has nothing to take back.
 */
#include "connect/radiator_command.h"

#include <algorithm>
#include <limits>

#include "connect/picking_commands.h"
#include "editing/radiator/radiator_sizing.h"
#include "parts/part_dwp.h"
#include "pathway/device/device.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/prompts.h"
#include "platform/libraries/a2d/shape_registry.h"
#include "platform/records/external_function.h"
#include "project/command_scope.h"
#include "store/transaction.h"

namespace {

// Shape values are stored in 16 bits, so an answer above 32767 has to be refused before the cast
// in ask.
constexpr int kLargestShapeValue = std::numeric_limits<std::int16_t>::max();

struct Question {
    const char* caption;
    std::size_t shapeIndex;
};

// The questions are put in this order, and the index says which shape value an answer replaces.
constexpr Question kQuestions[] = {
    {"Width", RadiatorShape::kWidth},
    {"Height", RadiatorShape::kHeight},
    {"Connection code of the flow", RadiatorShape::kFlowConnection},
    {"Connection code of the return", RadiatorShape::kReturnConnection},
};

/// Enter keeps the value. False after a cancel.
bool ask(const Question& question, dwptype& record) {
    const int value = record.shape[question.shapeIndex];
    for (;;) {
        // Reset on every round, so that a refused number is not carried into the next prompt.
        int entered = value;
        // The flags hold for one prompt only and are set again in the loop. They rule out zero and
        // negative numbers, which is why only the upper limit is tested below.
        acedInitGet(RSG_NOZERO | RSG_NONEG);
        const int answer = acedGetInt(formatText("\n%s <%d>: ", question.caption, value), entered);
        if (answer != RTNORM) {
            return answer == RTNONE;
        }
        if (entered <= kLargestShapeValue) {
            record.shape.set(question.shapeIndex, static_cast<std::int16_t>(entered));
            // The count grows to take in the new value and never shrinks: an answer for index 3
            // turns a count of 2 into 4 and leaves a count of 6 alone. An answer of Enter returns
            // earlier and leaves the count as it was.
            record.shapeCount = std::max(std::int16_t{record.shapeCount},
                                         static_cast<std::int16_t>(question.shapeIndex + 1));
            return true;
        }
        printLine(formatText("A number from 1 to %d is needed.", kLargestShapeValue));
    }
}

bool resize(AcDbObjectId id, const dwptype& before, const dwptype& after) {
    try {
        Transaction transaction;
        // Sizing runs before the radiator is opened for write here. When it refuses or throws
        // ProductError, the function returns without reaching the commit.
        if (!RadiatorSizing(id, before).run(after)) {
            return false;
        }
        const actrWrite<ZIRNPathwayDevice> radiator(id);
        radiator->setShape(after.shape.first(after.shapeCount));
        radiator->productChanged();
        radiator->dropCachedGeometry();
        transaction.commit();
        return true;
    } catch (const ProductError&) {
        return false;
    }
}

}  // namespace

void radiatorSizeCommand() {
    const CommandScope command({});
    if (!command) {
        return;
    }
    const AcDbObjectId id = askOneObject();
    const PartDwp before(id, RecordMode::kProperties);
    PartDwp after(before);
    // A stub is as large as its own application makes it.
    const bool isRadiator = before.filledByDevice && before.typeCode == PartType::kRadiator &&
                            before.externalFunction == ExternalFunction::kNone;
    const bool isResized =
        isRadiator &&
        std::ranges::all_of(kQuestions, [&](const Question& each) { return ask(each, after); }) &&
        resize(id, before, after);
    printLine(isResized ? "Resized." : "Not resized.");
}
