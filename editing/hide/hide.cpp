/*
 * Collects the entities for a hidden-line pass, drops those that the current viewport does not
 * show, and hands the rest to runHidePass. The list items_ carries the work: a line filter fills
 * it from a window or from the whole drawing, section parts are appended, excluded items are
 * removed, and the pass reads what remains. The interactive commands handle the current viewport,
 * or all of them when unhiding. The path for saving collects once and then repeats the filtering
 * and the pass in each viewport concerned.
 */
#include "editing/hide/hide.h"

#include <algorithm>
#include <array>
#include <exception>
#include <string>

#include "annotations/section/section_part.h"
#include "drawing/coordinates/user_coordinates.h"
#include "drawing/coordinates/view_transformation.h"
#include "drawing/database_queries.h"
#include "drawing/text/messages.h"
#include "drawing/text/text_conversion.h"
#include "drawing/text/text_ids.h"
#include "editing/hide/hide_reset.h"
#include "editing/viewport_preferences.h"
#include "gs/filters/line_filter.h"
#include "gs/hide/hide_model_store.h"
#include "pathway/accessory/accessory.h"
#include "pathway/base/pathway_object.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/viewport.h"
#include "platform/host/database/open_object.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/prompts.h"
#include "platform/host/editor/selection.h"
#include "platform/host/editor/viewports.h"
#include "platform/host/host_context.h"
#include "platform/libraries/zor/messages.h"
#include "project/project.h"
#include "project/viewports/viewport_options.h"

namespace {

constexpr int kOppositeCornerPrompt = 24013;
constexpr int kFirstCornerPrompt = 35702;

constexpr int kHideOptionsTab = 2;
// Serves with both signs as the lower and upper limit of the line filter, a range so wide that it
// shuts nothing out in practice.
constexpr double kNoLevel = 1e25;

/// What the line filter is given when it tests nothing against it.
AcGePoint3dArray allModeBoundary() {
    constexpr double kSide = 100;
    return {{0, 0, 0}, {kSide, 0, 0}, {kSide, kSide, 0}, {0, kSide, 0}};
}

/// False when the user has cancelled.
bool filterParts(const AcGePoint3dArray& boundary, const AcGeMatrix3d& worldToView,
                 bool testBoundary, std::vector<SectionDrawItem>& items) {
    GS::LineFilterEx filter(boundary, -kNoLevel, kNoLevel, acdbWorkingDatabase(),
                            GS::FilterFlag::kParts | GS::FilterFlag::kExternalReferences,
                            worldToView, testBoundary);
    filter.run(items);
    return !filter.wasCancelled();
}

/// `viewport` is null in a tile.
bool isShown(const AcDbEntity* entity, const AcDbViewport* viewport) {
    return entity && entity->visibility() == AcDb::kVisible &&
           isLayerShown(entity->layerId(), viewport);
}

bool isExcludedItem(const SectionDrawItem& item, const AcDbViewport* viewport) {
    const AcDbObjectPointer<AcDbEntity> entity(item.objectId);
    const bool canHide = ZIRNPathwayObject::cast(entity.get()) ||
                         ZIRNAccessory::cast(entity.get()) || ZIRNSectionPart::cast(entity.get());
    // A null id, or the item's own id, means there is no reference to check, so it passes.
    // Otherwise both the reference and the outermost one must be visible themselves, on layers
    // that are shown.
    const auto isReferenceShown = [&](AcDbObjectId id) {
        return id.isNull() || id == item.objectId ||
               isShown(AcDbObjectPointer<AcDbEntity>(id).get(), viewport);
    };
    return !canHide || !isShown(entity.get(), viewport) || !isReferenceShown(item.referenceId) ||
           !isReferenceShown(item.outermostId);
}

/// The current one comes last.
std::vector<int> viewportsToHideWhenSaving(ZIRNProject& project) {
    std::vector<ViewportRecord> records;
    collectHideOnSaveRecords(records, &project);
    std::vector<int> numbers;
    for (const ViewportRecord& record : records) {
        numbers.push_back(int{record.number});
    }
    const int current = getCurrentViewportRecord(/*follow=*/false, /*create=*/false, &project);
    // Moves the current number to the end and keeps the order of the others: with 1 current, 3, 1,
    // 5 becomes 3, 5, 1.
    std::ranges::stable_partition(numbers, [current](int number) { return number != current; });
    return numbers;
}

/// A viewport that follows the main one shows the hidden lines of that, and has none of its own.
void runInViewportOfItsOwn(void (QMHide::*operation)()) {
    const CommandScope command({.keepDialogState = true, .space = CommandSpace::kEither});
    if (!command) {
        return;
    }
    if (isCurrentViewportFollowing()) {
        vyp_msgbox(adsw_acadMainWnd(), MessageKind::kInformation,
                   TextId::kCannotHideInFollower.text());
        return;
    }
    (QMHide().*operation)();
}

}  // namespace

QMHide::QMHide() : project_(ZIRNProject::ofDatabase()) {}

void QMHide::hide() {
    // The project is tested before the questions because the options keyword dereferences it.
    if (!project_ || !askWindow() || !requireViewportSelected(/*showMessage=*/false)) {
        return;
    }
    // The old lines go before anything is collected, so after a cancelled collection the viewport
    // is left without hidden lines. Regeneration waits for the end of the method, which runs in
    // either case.
    resetViewportHide(/*regenerate=*/false, /*sectionParts=*/false);
    if (collectItems()) {
        addSectionParts();
        dropExcludedItems();
        hidePass();
    }
    if (isCurrentMainViewport(project_)) {
        refreshProductGraphics(/*reloadXrefs=*/true);
    } else {
        regenerate();
    }
}

bool QMHide::askWindow() {
    const auto askFirst = [this](std::string_view prompt) {
        return acedGetPoint(nullptr, prompt, corner1_);
    };
    const auto askOpposite = [this](std::string_view prompt) {
        return acedGetCorner(corner1_, prompt, corner2_);
    };
    Answer answer = Answer::kAskAgain;
    // Options or unusable input at either prompt starts again at the first corner, so both corners
    // always come from the same round.
    while (answer == Answer::kAskAgain) {
        answer = askCorner(kFirstCornerPrompt, askFirst);
        if (answer == Answer::kPoint) {
            answer = askCorner(kOppositeCornerPrompt, askOpposite);
        }
    }
    hideAll_ = answer == Answer::kAll;
    return answer != Answer::kCancel;
}

template <class Ask>
QMHide::Answer QMHide::askCorner(int textId, Ask ask) {
    const Qlg::Prompt prompt = Qlg::readPrompt(textId);
    // The words after the underscore are the language-independent forms of the localized keywords,
    // so handleKeyword can test for O and A in any language. RSG_OTHER also lets other typed text
    // through as a keyword.
    acedInitGet(RSG_OTHER, wideToAstr(prompt.keywords) + " _ O A");
    printText("\n");
    switch (ask(wideToAstr(prompt.text) + " ")) {
        case RTNORM:
            return Answer::kPoint;
        case RTKWORD:
            return handleKeyword();
        case RTCAN:
        case RTERROR:
            return Answer::kCancel;
        // Reached for instance by a bare Enter.
        default:
            return Answer::kAskAgain;
    }
}

QMHide::Answer QMHide::handleKeyword() {
    std::string keyword;
    acedGetInput(keyword);
    if (keyword.starts_with('O')) {
        editViewportOptions(*project_, kHideOptionsTab);
    }
    return keyword.starts_with('A') ? Answer::kAll : Answer::kAskAgain;
}

void QMHide::unhide() {
    if (!project_) {
        return;
    }
    acedInitGet(0, wideToAstr(TextId::kUnhideKeywords.text()) + " _ C A");
    printText("\n");
    // A bare Enter gives RTNONE and so means the current viewport, as does every accepted answer
    // other than A.
    std::string answer = "C";
    const int status = acedGetKword(wideToAstr(TextId::kUnhideQuestion.text()) + " ", answer);
    if (status != RTNORM && status != RTNONE) {
        return;
    }
    if (answer == "A") {
        resetAllViewportsHide(/*regenerate=*/true, /*sectionParts=*/false);
    } else {
        resetViewportHide(/*regenerate=*/true, /*sectionParts=*/false);
    }
}

bool QMHide::collectItems() {
    // Stays the identity when everything is taken, since only windowBoundary sets it.
    AcGeMatrix3d worldToView;
    const AcGePoint3dArray boundary = hideAll_ ? allModeBoundary() : windowBoundary(worldToView);
    return filterParts(boundary, worldToView, /*testBoundary=*/!hideAll_, items_);
}

AcGePoint3dArray QMHide::windowBoundary(AcGeMatrix3d& worldToView) const {
    AcGeVector3d right;
    AcGeVector3d up;
    viewAxes(right, up);
    // The coordinate system built from the view axes leads from view to world, hence the inverse.
    // Its third axis points at the viewer.
    worldToView = AcGeMatrix3d::coordSystem({}, right, up, viewDirection().normal()).inverse();

    const auto inView = [&](AcGePoint3d corner) {
        return worldToView * currentViewTransformation().pointFromView(corner);
    };
    const AcGePoint3d first = inView(corner1_);
    const AcGePoint3d opposite = inView(corner2_);
    // In view axes the window is upright, so two corners give the other two: (2, 1) and (8, 5)
    // yield (2, 1), (2, 5), (8, 5), (8, 1). Depth is dropped.
    return {{first.x, first.y, 0},
            {first.x, opposite.y, 0},
            {opposite.x, opposite.y, 0},
            {opposite.x, first.y, 0}};
}

/// The line filter never takes them.
void QMHide::addSectionParts() {
    AcDbObjectIdArray ids;
    if (hideAll_) {
        collectModelSpaceIds(ids, ZIRNSectionPart::desc());
    } else {
        // A crossing selection, which also takes parts that the window only touches. It returns
        // entities of every kind, so those that do not open as section parts are removed next.
        acedSSGet("_C", std::array{corner1_, corner2_}, nullptr, ids);
        std::erase_if(ids, [](AcDbObjectId id) { return !AcDbObjectPointer<ZIRNSectionPart>(id); });
    }
    addItems(ids);
}

void QMHide::addItems(const AcDbObjectIdArray& ids) {
    // All items of one call share this handle. The pass compares handles to tell whether two items
    // lie in the same reference, and only then treats them as possible neighbours.
    const TransformStack::Handle identity = TransformStack::instance().push({});
    for (const AcDbObjectId id : ids) {
        items_.push_back({id, id, acdbWorkingDatabase(), identity, identity});
    }
}

void QMHide::dropExcludedItems() {
    const AcDbObjectPointer<AcDbViewport> viewport(acedGetCurViewportObjectId());
    std::erase_if(
        items_, [&](const SectionDrawItem& item) { return isExcludedItem(item, viewport.get()); });
}

HideResult QMHide::hidePass() {
    // The reach matters for section parts: only when all objects took part does an uncovered one
    // lose its stored view.
    return runHidePass(*project_, items_,
                       hideAll_ ? HideReach::kAllObjects : HideReach::kSomeObjects);
}

HideResult QMHide::hideObjects(const AcDbObjectIdArray& ids) {
    if (!project_) {
        return HideResult::kFailed;
    }
    if (ids.isEmpty()) {
        return HideResult::kDone;
    }
    // Has to come before addItems, which pushes a new transform. Items of an earlier run refer to
    // the old stack and are cleared before the pass reads them. Visibility is not checked on this
    // path; the caller's choice stands.
    TransformStack::destroy();
    hideAll_ = false;
    items_.clear();
    addItems(ids);
    return hidePass();
}

void QMHide::refreshAllViewports() {
    try {
        const std::vector<int> numbers =
            project_ ? viewportsToHideWhenSaving(*project_) : std::vector<int>();
        // Set before collectItems, which reads it to choose between window and whole drawing.
        // Section parts are not added on this path.
        hideAll_ = true;
        if (!numbers.empty() && collectItems() && !items_.empty()) {
            hideInViewports(numbers);
        }
    } catch (const std::exception& failure) {
        hostReport(failure.what());
    }
}

void QMHide::hideInViewports(const std::vector<int>& numbers) {
    // dropExcludedItems shrinks items_ for one viewport, and a part frozen there may be shown in
    // the next, so each viewport starts from this full copy.
    const std::vector<SectionDrawItem> collected = items_;
    bool hasHiddenMain = false;
    {
        ViewportRound round;
        for (const int number : numbers) {
            ViewportRecord record;
            if (!takeViewportRecord(number, record, project_) || !round.visit(record)) {
                continue;
            }
            items_ = collected;
            dropExcludedItems();
            // The pass stores nothing for a part that no cover touches, so without this its old
            // hidden lines would remain.
            project_->hideModelStore().forgetViewport(number);
            // Gives up the remaining viewports too, but the main one is still refreshed below if
            // it was done earlier.
            if (hidePass() == HideResult::kCancelled) {
                break;
            }
            regenerate();
            hasHiddenMain |= isMainViewportNumber(number, project_);
        }
    }
    if (hasHiddenMain) {
        refreshProductGraphics(/*reloadXrefs=*/false);
    }
}

void hideCommand() {
    runInViewportOfItsOwn(&QMHide::hide);
}

void unhideCommand() {
    runInViewportOfItsOwn(&QMHide::unhide);
}
