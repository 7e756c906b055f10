/*
 * Takes the user from choosing an object to the editor of its kind. A pass runs one operation
 * inside a command scope: its loop asks process for an object, edits it through editByKind, and
 * repeats until the user quits, an editor fails or custom properties are wanted. Parts and
 * labelled entities are edited in a transaction that is committed unless the edit was cancelled or
 * lies in an external reference. Custom properties run after the pass has ended, and then the
 * dialog returns for the same part. An exception in an editor is printed and counts as a cancel.
 */
#include "editing/properties/part_property.h"

#include <exception>
#include <memory>
#include <optional>
#include <utility>

#include "annotations/dim_line/dim_line_refresh.h"
#include "drawing/coordinates/user_coordinates.h"
#include "drawing/extended_data.h"
#include "drawing/modules/optional_modules.h"
#include "drawing/text/messages.h"
#include "drawing/text/text_ids.h"
#include "editing/pick/copy_jig.h"
#include "editing/pick/object_choice.h"
#include "editing/pick/search_classifiers.h"
#include "editing/pick/xref_searchers.h"
#include "editing/properties/annotation_editors.h"
#include "editing/properties/custom_properties.h"
#include "editing/properties/record_edit.h"
#include "parts/warning_dialog.h"
#include "pathway/base/pathway_object.h"
#include "pathway/classification.h"
#include "platform/host/editor/selection.h"
#include "platform/libraries/util/classify.h"
#include "platform/records/external_function.h"
#include "project/command_scope.h"
#include "project/viewports/viewports.h"
#include "store/transaction.h"

namespace {

constexpr int kPickPrompt = 30096;
constexpr int kXrefKeyword = 1;

/// False when the work has thrown, which is told to the user.
template <class Work>
bool survives(Work work) {
    try {
        work();
        return true;
    } catch (const std::exception& failure) {
        printMessage("\n%s\n", failure.what());
    } catch (...) {
        printMessage("\n%s\n", TextId::kCommandAborted.text());
    }
    return false;
}

// Editors by kind.

EditOutcome editPart(AcDbObjectId id, bool inXref, bool reopened) {
    // The part is closed again at the end of this statement. The editors receive a record and the
    // id, and open the part anew when they write.
    const PartDwp record = recordForDialog(*AcDbObjectPointer<ZIRNPart>(id));
    if (!AcDbObjectPointer<ZIRNPathwayObject>(id)) {
        return editAccessoryProperties(record, id, inXref);
    }
    // The order of these tests decides: a radiator with an external function goes to the connector
    // editor, not to the radiator's.
    if (record.externalFunction != ExternalFunction::kNone) {
        return editExternalConnectorProperties(record, id, inXref);
    }
    if (record.typeCode == PartType::kRadiator) {
        return editRadiatorProperties(record, id, inXref);
    }
    if (Classify::partIsGenericManifold(record)) {
        return editManifoldProperties(record, id, inXref);
    }
    return editPathwayPartProperties(record, id, inXref, reopened);
}

EditOutcome editPartOrLabelled(AcDbObjectId id, bool isLabelled, bool inXref, bool reopened) {
    Transaction transaction;
    const EditOutcome outcome =
        isLabelled ? editLabeledObjectProperties(id, inXref) : editPart(id, inXref, reopened);
    // Leaving here drops the transaction uncommitted, which takes back what the dialog's actions
    // did.
    if (outcome == EditOutcome::kCancelled || inXref) {
        return outcome;
    }
    // A failed edit is committed as well, but its dimension lines are not refreshed.
    if (outcome != EditOutcome::kFailed) {
        refreshReferencingDimLines(id, /*applyFormat=*/false);
    }
    transaction.commit();
    return outcome;
}

// Only parts and labelled entities report how their editor ended. The other kinds count as
// confirmed, so the pick goes on after them. The kind is tested first: a dimension line goes to
// its own editor even if it carries extended data.
EditOutcome editByKind(AcDbObjectId id, bool inXref, bool reopened) {
    const EntityKind kind = entityKindOf(AcDbObjectPointer<AcDbEntity>(id).get());
    const bool isLabelled = hasZirnXData(AcDbObjectPointer<AcDbEntity>(id).get());
    if (kind == EntityKind::kDimLine) {
        editDimLineProperties(id);
    } else if (kind == EntityKind::kSection) {
        if (isModelSpaceActive()) {
            editSectionProperties(id);
        }
    } else if (kind == EntityKind::kSectionMark) {
        editSectionMarkById(id);
    } else if (kind == EntityKind::kVoidProvision) {
        editVoidProvisionById(id, inXref);
    } else if (isLabelled || isPartKind(kind)) {
        return editPartOrLabelled(id, isLabelled, inXref, reopened);
    }
    return EditOutcome::kConfirmed;
}

// The choice among preselected objects.

std::optional<AcGePoint3d> firstSnapPoint(const AcDbEntity& entity) {
    // End points are preferred. A circle has none, so its centre is taken in the second round.
    for (const AcDb::OsnapMode mode : {AcDb::kOsModeEnd, AcDb::kOsModeCen}) {
        AcGePoint3dArray points;
        AcDbIntArray geometryIds;
        entity.getOsnapPoints(mode, 0, AcGePoint3d::kOrigin, AcGePoint3d::kOrigin, AcGeMatrix3d(),
                              points, geometryIds);
        if (!points.isEmpty()) {
            return points[0];
        }
    }
    return std::nullopt;
}

std::optional<AcGePoint3d> preselectedCandidatePoint(const AcDbEntity* entity) {
    const EntityKind kind = entityKindOf(entity);
    if (isPartKind(kind) || kind == EntityKind::kDimLine || kind == EntityKind::kSection ||
        kind == EntityKind::kSectionMark) {
        return referencePointOf(*entity);
    }
    return hasZirnXData(entity) ? firstSnapPoint(*entity) : std::nullopt;
}

std::optional<ReferenceLine> sightOfPreselected(AcDbObjectId id) {
    const auto point = preselectedCandidatePoint(AcDbObjectPointer<AcDbEntity>(id).get());
    return point ? std::optional(ReferenceLine{*point, viewDirection()}) : std::nullopt;
}

// The command.

AcDbObjectIdArray preselectedProductEntities() {
    AcDbObjectIdArray selected;
    // "I" asks for the implied selection, the objects picked before the command. When there is
    // none the array stays empty, and so does the answer.
    acedSSGet("I", {}, nullptr, selected);
    AcDbObjectIdArray ids;
    for (const AcDbObjectId id : selected) {
        if (isProductEntityId(id)) {
            ids.append(id);
        }
    }
    return ids;
}

// Carries the result out of runPass, where the operation itself is destroyed on return.
struct Pass {
    EditOutcome outcome;
    AcDbObjectId lastObject;
};

/// Without ids the user picks. Nothing when the drawing refuses a command.
std::optional<Pass> runPass(const AcDbObjectIdArray& ids, bool reopened) {
    const CommandScope command(
        {.keepDialogState = true, .allowWithoutFloorOrigin = true, .space = CommandSpace::kEither});
    if (!command) {
        return std::nullopt;
    }
    const std::unique_ptr<ZIRNPartProperty> operation =
        ids.isEmpty() ? std::make_unique<ZIRNPartProperty>()
                      : std::make_unique<ZIRNPartPropertyPreselected>(ids, reopened);
    return Pass{operation->run(), operation->pickedId()};
}

/// The function runs between two passes, so that it may use the product's interface. Cancelling
/// the dialog that follows takes back what it did.
void runCustomProperties(AcDbObjectId part) {
    // One transaction spans all rounds, so a cancel in the third round takes back the work of the
    // first two as well.
    Transaction transaction;
    std::optional<Pass> pass;
    do {
        if (!survives([&] { runCustomPropertiesFunction(part); })) {
            // Nothing has been committed yet, so a function that throws also undoes the earlier
            // rounds.
            return;
        }
        pass = runPass({part}, /*reopened=*/true);
    } while (pass && pass->outcome == EditOutcome::kCustomProperties);
    // Without a pass there was no dialog in which to cancel, so the function's work is kept.
    if (!pass || pass->outcome != EditOutcome::kCancelled) {
        transaction.commit();
    }
}

}  // namespace

void partPropertyCommand(bool preselected) {
    bindQmeInterface();
    bindQmcInterface();
    const AcDbObjectIdArray ids = preselected ? preselectedProductEntities() : AcDbObjectIdArray();
    // An empty list must not reach runPass, which would take it as a request to let the user pick.
    if (preselected && ids.isEmpty()) {
        return;
    }
    const std::optional<Pass> pass = runPass(ids, /*reopened=*/false);
    if (pass && pass->outcome == EditOutcome::kCustomProperties) {
        runCustomProperties(pass->lastObject);
    }
}

EditOutcome editPartProperties(AcDbObjectId id, bool inXref, bool reopened) {
    // Stays cancelled when the editor throws, because the assignment is then never reached.
    EditOutcome outcome = EditOutcome::kCancelled;
    survives([&] { outcome = editByKind(id, inXref, reopened); });
    return outcome;
}

ZIRNPartProperty::ZIRNPartProperty() {
    setJig(std::make_unique<ZIRNCopyJig>());
}

EditOutcome ZIRNPartProperty::run() {
    EditOutcome outcome = EditOutcome::kCancelled;
    prompt();
    // Starting as cancelled lets the loop begin. Cancelled and confirmed edits lead to the next
    // choice; failure and custom properties end the loop. Quitting keeps the last outcome, so a
    // confirmed edit followed by a quit answers confirmed.
    while (outcome == EditOutcome::kCancelled || outcome == EditOutcome::kConfirmed) {
        const Choice choice = process(pickedId_);
        if (choice == Choice::kQuit) {
            break;
        }
        if (choice == Choice::kObject) {
            outcome = editPartProperties(pickedId_, inXref_, reopened_);
            // Done only after an edit: a missed pick in an external reference stays in that mode
            // for the next try.
            prompt();
        }
    }
    if (outcome == EditOutcome::kFailed) {
        showWarnings();
    }
    return outcome;
}

void ZIRNPartProperty::prompt() {
    inXref_ = false;
    jig().showDragEntity();
    jig().setPromptsFromText(kPickPrompt);
    jig().setBasePoint(AcGePoint3d::kOrigin, /*withoutBase=*/true);
}

ZIRNPartProperty::Choice ZIRNPartProperty::process(AcDbObjectId& id) {
    printText("\n");
    AcGePoint3d point;
    int keyword = ZIRNAbstractJig::kNoKeyword;
    const DragResult result = jig().dragPoint(point, keyword);
    if (result == DragResult::kKeyword) {
        if (keyword == kXrefKeyword) {
            jig().setPromptsFromText(kXrefPickPrompt);
            inXref_ = true;
        }
        return Choice::kAskAgain;
    }
    if (result != DragResult::kPoint) {
        return Choice::kQuit;
    }
    const bool isFound = inXref_
                             ? pickInExternalReference(point, id)
                             : pickObject(point, id, *newPartSearchContext()) == PickResult::kFound;
    return isFound ? Choice::kObject : Choice::kAskAgain;
}

bool ZIRNPartProperty::pickInExternalReference(const AcGePoint3d& point, AcDbObjectId& id) const {
    const auto hit = XRefSearcher(point, pickRadius(), PartProSearchClassifier()).choose();
    if (hit) {
        // On a miss the id keeps its value, so that run still holds the object edited last.
        id = hit->id;
    }
    return hit.has_value();
}

ZIRNPartPropertyPreselected::ZIRNPartPropertyPreselected(AcDbObjectIdArray ids, bool reopened)
    : preselectedIds_(std::move(ids)) {
    // A member of the base class cannot stand in the initializer list of a derived one.
    reopened_ = reopened;
}

ZIRNPartProperty::Choice ZIRNPartPropertyPreselected::process(AcDbObjectId& id) {
    // Taking the ids out leaves an empty list, so when run asks again after an edit, a single
    // preselected object is not edited a second time.
    const AcDbObjectIdArray ids = std::exchange(preselectedIds_, {});
    const AcDbObjectId chosen = ids.length() == 1 ? ids[0] : chooseObject(ids, sightOfPreselected);
    if (chosen.isNull()) {
        return Choice::kQuit;
    }
    id = chosen;
    return Choice::kObject;
}
