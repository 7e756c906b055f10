/*
 * Creates a dimension line that is tied to one or more objects, from a request that is passed in
 * or asked for at the command line. The request is checked first; then, in one transaction, the
 * objects are attached, the settings taken over, the line appended and formatted, and its id
 * entered in the list of each object. The link thus runs both ways. A return before the commit
 * gives up all of these steps together.
 */
#include "connect/add_dim_line.h"

#include <cmath>

#include "annotations/dim_line/dim_line.h"
#include "annotations/section/section_part.h"
#include "annotations/void_provision/void_provision.h"
#include "drawing/appending.h"
#include "drawing/coordinates/user_coordinates.h"
#include "drawing/text/text_conversion.h"
#include "parts/part.h"
#include "pathway/segment/segment.h"
#include "platform/host/commands/selection_prompt.h"
#include "platform/host/database/open_object.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/command_stack.h"
#include "platform/host/editor/prompts.h"
#include "project/command_scope.h"
#include "store/transaction.h"

namespace {

/// Appends the dimension lines that the entity has. False for one that can have none.
bool getReferences(const AcDbEntity* entity, AcDbObjectIdArray& ids) {
    if (const auto* part = ZIRNPart::cast(entity)) {
        part->getReferenceIds(ids);
    } else if (const auto* provision = ZIRNVoidProvision::cast(entity)) {
        provision->getReferences(ids);
    } else if (const auto* sectionPart = ZIRNSectionPart::cast(entity)) {
        sectionPart->getReferences(ids);
    } else {
        return false;
    }
    return true;
}

// Has to know the same classes as getReferences, since an entity of another class is passed over
// here without a word.
void addReference(AcDbEntity* entity, AcDbObjectId line) {
    if (auto* part = ZIRNPart::cast(entity)) {
        part->addReference(line);
    } else if (auto* provision = ZIRNVoidProvision::cast(entity)) {
        provision->addReference(line);
    } else if (auto* sectionPart = ZIRNSectionPart::cast(entity)) {
        sectionPart->addReference(line);
    }
}

/// Leaves the object open for write in the running transaction.
AddDimLineResult attach(ZIRNDimLine& line, AcDbObjectId object) {
    const actrWrite<AcDbEntity> entity(object);
    if (!entity) {
        return AddDimLineResult::kCannotChangeObject;
    }
    AcDbObjectIdArray references;
    if (!getReferences(entity.get(), references)) {
        return AddDimLineResult::kCannotCarry;
    }
    // The new line is not in the list yet, so a list that already holds kMaxCount has no room for
    // it.
    if (references.length() >= ZIRNConnection::kMaxCount) {
        return AddDimLineResult::kCannotChangeObject;
    }
    // A refusal is reported as a repeated object; addDimLine has already checked that the number
    // of objects is within kMaxCount.
    return line.appendAttached(object) ? AddDimLineResult::kAdded : AddDimLineResult::kObjectTwice;
}

/// A branch or a damper may have cut the run short of the point.
AcGePoint3d startOfLeader(const DimAttachment& attachment) {
    // For an object that is not a pathway segment the open gives nothing, and the point is used as
    // it was given.
    const actrRead<ZIRNPathwaySegment> run(attachment.object);
    return run ? run->clampAlongAxis(attachment.point) : attachment.point;
}

void takeSettings(ZIRNDimLine& line, const DimLineRequest& request) {
    std::vector<AcGePoint3d> points;
    for (const DimAttachment& attachment : request.attachments) {
        // The points follow the order of the attachments, in which attach has also added the
        // objects, so the two lists run in step.
        points.push_back(startOfLeader(attachment));
    }
    line.setAttachPoints(std::move(points));
    line.setPosition(request.position);
    line.setTextPart(request.text, ZIRNDimLine::kWholeText);
    line.setTextHeight(request.textHeight);
    line.setTextColor(ZIRNDimLine::kColorOfFormat);
    line.setDisplayOptions(&request.display);

    // The axes of the UCS are turned in place into world directions, as the points of the request
    // are in world coordinates too.
    AcGeVector3d x = AcGeVector3d::kXAxis;
    AcGeVector3d y = AcGeVector3d::kYAxis;
    ucsToWcsVector(x);
    ucsToWcsVector(y);
    line.setAxes(-viewDirection().normal(), x, y);
}

// These are false after a cancel. Enter keeps the value, where there is one to keep.

bool askPoint(std::string_view prompt, AcGePoint3d& point) {
    acedInitGet(RSG_NONULL);
    // Enter is refused because there is no point to fall back on. The answer comes in UCS
    // coordinates and is converted in place; a failed conversion ends the questions like a cancel.
    return acedGetPoint(nullptr, prompt, point) == RTNORM && ucsToWcs(point);
}

bool askTextHeight(double& height) {
    // The prompt itself refuses zero and negative heights. addDimLine tests the height again, for
    // requests that are not made here.
    acedInitGet(RSG_NOZERO | RSG_NONEG);
    const int answer = acedGetReal(formatText("\nText height <%g>: ", height), height);
    return answer == RTNORM || answer == RTNONE;
}

bool askOption(std::string_view caption, int last, std::uint8_t& option) {
    for (;;) {
        // The answer stays an int until its range is checked: 257 cut down to a byte would be 1
        // and pass. After a number out of range the question is put again with the unchanged
        // option as its default.
        int number = option;
        const int answer = acedGetInt(formatText("\n%s <%d>: ", caption, number), number);
        if (answer != RTNORM && answer != RTNONE) {
            return false;
        }
        if (number >= 0 && number <= last) {
            option = static_cast<std::uint8_t>(number);
            return true;
        }
        printLine(formatText("A number from 0 to %d is needed.", last));
    }
}

bool askDisplayOptions(DimDisplayOptions& display) {
    // Set before the questions, so that Enter at the third of them gives a leader to the first
    // object.
    display.leaderMode = LeaderMode::kLeader;
    // The first cancel skips the remaining questions. Answers given before it are already in the
    // options, but the command then drops the whole request.
    return askOption("Rule under the last line (0 no, 1 yes)", 1, display.ruleUnder) &&
           askOption("Rule over the first line (0 no, 1 yes)", 1, display.ruleOver) &&
           askOption("Leader (0 none, 1 to the first object, 2 across all)", 2,
                     display.leaderMode) &&
           askOption("A column for each object (0 no, 1 yes)", 1, display.columnPerObject) &&
           askOption("Alignment (0 left, 1 centred, 2 right)", 2, display.alignment) &&
           askOption("Frame (0 none, 1 underline, 2 stem, 3 rectangle, 4 circle)", 4,
                     display.frameStyle);
}

bool askRequest(DimLineRequest& request) {
    // Objects on locked layers stay in the selection and are refused later, in attach, with a
    // sentence that gives the reason. An empty selection is not stopped here either: the other
    // questions follow, and addDimLine answers kNoObjects.
    for (const AcDbObjectId object : askSelection(LockedLayers::kInclude)) {
        AcGePoint3d point;
        if (!askPoint(formatText("\nAttach point on %s: ", object.handle().ascii()), point)) {
            return false;
        }
        request.attachments.push_back({object, point});
    }
    std::string text;
    if (!askPoint("\nText position: ", request.position) ||
        acedGetLongString("\nTemplate: ", text) != RTNORM) {
        return false;
    }
    request.text = narrowToUstr(text);
    return askTextHeight(request.textHeight) && askDisplayOptions(request.display);
}

}  // namespace

const char* describe(AddDimLineResult result) {
    switch (result) {
        case AddDimLineResult::kAdded:
            return "The dimension line is added.";
        case AddDimLineResult::kNoObjects:
            return "A dimension line needs an object.";
        case AddDimLineResult::kTooManyObjects:
            return "That is too many objects for one dimension line.";
        case AddDimLineResult::kObjectTwice:
            return "An object is named twice.";
        case AddDimLineResult::kBadTextHeight:
            return "The text height must be above 0.";
        case AddDimLineResult::kCannotCarry:
            return "Only parts, voids and section parts can carry a dimension line.";
        case AddDimLineResult::kCannotChangeObject:
            return "An object is erased, lies on a locked layer or has too many dimension lines.";
        // Shares the sentence after the switch, which also serves a value outside the enumeration.
        case AddDimLineResult::kCannotWriteDrawing:
            break;
    }
    return "The drawing cannot be changed.";
}

AddDimLineResult addDimLine(const DimLineRequest& request, AcDbObjectId& id) {
    id.setNull();
    if (request.attachments.empty()) {
        return AddDimLineResult::kNoObjects;
    }
    if (request.attachments.size() > ZIRNConnection::kMaxCount) {
        return AddDimLineResult::kTooManyObjects;
    }
    // Comparing NaN with 0 is false, so the second test alone would let it through.
    if (!std::isfinite(request.textHeight) || request.textHeight <= 0) {
        return AddDimLineResult::kBadTextHeight;
    }

    // Has to exist before attach opens the first object, because the objects stay open in it until
    // the end.
    Transaction transaction;
    const auto line = acdbNewObject<ZIRNDimLine>();
    for (const DimAttachment& attachment : request.attachments) {
        // Every object is opened and checked before the line is appended. If the third of three is
        // refused, the first two have not been given a reference yet.
        if (const AddDimLineResult result = attach(*line, attachment.object);
            result != AddDimLineResult::kAdded) {
            return result;
        }
    }
    takeSettings(*line, request);
    if (appendToModelSpace(id, line.get()) != Acad::eOk) {
        return AddDimLineResult::kCannotWriteDrawing;
    }
    // Comes after the append, so that the line is already in the drawing when the format is
    // applied.
    line->applyDimensionFormat();
    // A second pass is needed because the id exists only since the append. The objects are not
    // tested again: attach has opened each of them for write in this same transaction.
    for (const DimAttachment& attachment : request.attachments) {
        addReference(actrWrite<AcDbEntity>(attachment.object).get(), id);
    }
    transaction.commit();
    return AddDimLineResult::kAdded;
}

void addDimLineCommand() {
    DimLineRequest request;
    // All questions come before the command scope, so a cancel ends the command with nothing
    // begun.
    if (!askRequest(request)) {
        return;
    }
    const CommandScope command({});
    if (!command) {
        return;
    }
    AcDbObjectId id;
    if (const AddDimLineResult result = addDimLine(request, id);
        result != AddDimLineResult::kAdded) {
        acedFailCommand(describe(result));
    }
}
