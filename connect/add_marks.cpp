/*
 * Adds flow arrows and void provisions to model space, by functions that take ready values and by
 * commands that ask for them. A command chains its questions with &&, so the first cancel or bad
 * answer ends it before anything is made. The add functions return a null id for a direction
 * without length or a failed append, and the shared wrapper turns that null id into a failed
 * command.
 */
#include "connect/add_marks.h"

#include <limits>

#include "annotations/flow_arrow.h"
#include "annotations/void_provision/void_provision.h"
#include "drawing/appending.h"
#include "drawing/coordinates/user_coordinates.h"
#include "drawing/styles/entity_defaults.h"
#include "platform/host/database/open_object.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/command_stack.h"
#include "platform/host/editor/prompts.h"
#include "project/command_scope.h"

namespace {

// Keeps the later cast of the style to 16 bits free of loss.
constexpr int kLargestStyleWord = std::numeric_limits<std::int16_t>::max();
constexpr int kMostArrows = 4;
// The sum of the flags in the prompt: 1 + 2 + 4 + 8 + 16.
constexpr int kAllDisciplines = 31;

AcDbObjectId append(AcDbEntity& entity) {
    AcDbObjectId id;
    if (appendToModelSpace(id, &entity) != Acad::eOk) {
        // A new null id is returned, so the result does not depend on what a failed append leaves
        // in the variable.
        return {};
    }
    applyDatabaseDefaults(entity);
    return id;
}

// These are false after a cancel, and after an answer that has failed the command.

bool askPlace(AcGePoint3d& position, AcGeVector3d& direction) {
    acedInitGet(RSG_NONULL);
    if (acedGetPoint(nullptr, "\nPosition: ", position) != RTNORM) {
        return false;
    }
    // Enter leaves this value in place, which is the default that the prompt names.
    AcGePoint3d tip(1, 0, 0);
    if (const int answer = acedGetPoint(nullptr, "\nDirection <1,0,0>: ", tip);
        answer != RTNORM && answer != RTNONE) {
        return false;
    }
    // The answer is read as a vector from the UCS origin and not from the position: 0,2,0 means
    // along y wherever the mark stands.
    direction = tip.asVector();
    if (direction.isZeroLength()) {
        acedFailCommand("The direction has no length.");
        return false;
    }
    // The direction has a conversion of its own, because a vector is turned with the UCS but not
    // shifted by its origin.
    return ucsToWcs(position) && ucsToWcsVector(direction);
}

/// Enter keeps the number.
bool askNumber(std::string_view caption, int least, int greatest, int& number) {
    const int answer = acedGetInt(formatText("\n%s <%d>: ", caption, number), number);
    if (answer != RTNORM && answer != RTNONE) {
        return false;
    }
    // A number out of range fails the command at once and is not asked for again.
    if (number < least || number > greatest) {
        acedFailCommand(formatText("A number from %d to %d is needed.", least, greatest));
        return false;
    }
    return true;
}

bool askSize(std::string_view prompt, double& size) {
    acedInitGet(RSG_NONULL | RSG_NOZERO | RSG_NONEG);
    return acedGetReal(prompt, size) == RTNORM;
}

bool askShape(std::int32_t& shape) {
    std::string word;
    acedInitGet(0, "ROund REctangular");
    const int answer = acedGetKword("\nShape [ROund/REctangular] <ROund>: ", word);
    // After Enter the word is empty, which gives the round shape that the prompt offers.
    shape = word == "REctangular" ? VoidShape::kRectangular : VoidShape::kRound;
    return answer == RTNORM || answer == RTNONE;
}

template <class Add>
void runAsProductCommand(Add add) {
    const CommandScope command({});
    // When the scope is refused, nothing is added and no message is given here.
    if (command && add().isNull()) {
        acedFailCommand("The drawing cannot be changed.");
    }
}

}  // namespace

AcDbObjectId addFlowArrow(const AcGePoint3d& position, const AcGeVector3d& direction,
                          std::int16_t style, std::int16_t count) {
    if (direction.isZeroLength()) {
        return {};
    }
    const auto arrow = acdbNewObject<ZIRNFlowArrow>();
    arrow->setPosition(position);
    arrow->setVector(direction.normal());
    arrow->setStyle(style);
    arrow->setArrowCount(count);
    return append(*arrow);
}

AcDbObjectId addVoidProvision(const AcGePoint3d& position, const AcGeVector3d& direction,
                              VoidProvisionData data) {
    if (direction.isZeroLength()) {
        return {};
    }
    // The data is a copy, so the caller's height stays as it was. A round void of diameter 200
    // gets the height 200, which is why the command does not ask for it.
    if (data.shape == VoidShape::kRound) {
        data.height = data.diameterOrWidth;
    }
    // World z without its share along the direction: (1,0,1) gives (-0.5,0,0.5). For a vertical
    // direction nothing is left, and the y axis takes its place below.
    const AcGeVector3d up = AcGeVector3d::kZAxis.orthoProject(direction.normal());
    selectCommonModuleApp();

    const auto provision = acdbNewObject<ZIRNVoidProvision>();
    provision->setPlacement(position, direction, up.isZeroLength() ? AcGeVector3d::kYAxis : up);
    provision->setProvisionData(data);
    return append(*provision);
}

void addFlowArrowCommand() {
    AcGePoint3d position;
    AcGeVector3d direction;
    int style = 0;
    int count = 1;
    if (askPlace(position, direction) && askNumber("Style word", 0, kLargestStyleWord, style) &&
        askNumber("Number of arrows", 1, kMostArrows, count)) {
        runAsProductCommand([&] {
            return addFlowArrow(position, direction, static_cast<std::int16_t>(style),
                                static_cast<std::int16_t>(count));
        });
    }
}

void addVoidProvisionCommand() {
    AcGePoint3d position;
    AcGeVector3d direction;
    VoidProvisionData data;
    int disciplines = 0;
    if (askShape(data.shape) && askPlace(position, direction) &&
        askSize("\nLength: ", data.length) &&
        askSize("\nWidth or diameter: ", data.diameterOrWidth) &&
        (data.shape == VoidShape::kRound || askSize("\nHeight: ", data.height)) &&
        askNumber("Disciplines (1 plumbing, 2 ventilation, 4 piping, 8 electrical, 16 sprinkler)",
                  0, kAllDisciplines, disciplines)) {
        data.disciplines = static_cast<std::uint32_t>(disciplines);
        data.existing = 0;
        runAsProductCommand([&] { return addVoidProvision(position, direction, data); });
    }
}
