/*
 * Runs one drag at a time: `dragPoint` places the drag entity, then the host's drag loop calls
 * `sampler` for input and `update` to move the entity. Samples leave their result in
 * `currentPoint_` and `keyword_`, from which `dragPoint` builds its answer once the loop has
 * ended. The prompt is handed over once for each drag, keywords and cursor again at each sample.
 */
#include "editing/pick/abstract_jig.h"

#include <algorithm>
#include <utility>

#include "drawing/text/text_conversion.h"
#include "platform/libraries/util/texts.h"

void ZIRNAbstractJig::applyInputControls() {
    setUserInputControls(kNullResponseAccepted | kAccept3dCoordinates |
                         (chosenCursor_ ? kGovernedByOrthoMode : 0));
    setSpecialCursorType(chosenCursor_.value_or(withoutBase_ ? kCrosshair : kRubberBand));
}

AcEdJig::DragStatus ZIRNAbstractJig::sampler() {
    const DragStatus status = acquireSample();
    // Enter turns into `kOther` while `keyword_` is still `kNoKeyword`, and `dragPoint` reports
    // that pair as cancelled.
    return status == kNull ? kOther : judgeSample(status, kKW30);
}

AcEdJig::DragStatus ZIRNAbstractJig::acquireSample() {
    applyInputControls();
    setKeywordList(wideToAstr(keywords_));
    keyword_ = kNoKeyword;
    return withoutBase_ ? acquirePoint(currentPoint_) : acquirePoint(currentPoint_, basePoint_);
}

AcEdJig::DragStatus ZIRNAbstractJig::judgeSample(DragStatus status, DragStatus lastKeyword) {
    if (status >= kKW1 && status <= lastKeyword) {
        keyword_ = status;
        return kOther;
    }
    // `lastSample_` is empty at the start of a drag, and an empty optional equals no point. So the
    // first sample counts as a move even where the previous drag ended. The exchange stores the
    // new point in either case.
    if (status == kNormal && std::exchange(lastSample_, currentPoint_) == currentPoint_) {
        return kNoChange;
    }
    return status;
}

bool ZIRNAbstractJig::update() {
    if (dragEntity_) {
        dragEntity_->moveTo(currentPoint_);
    }
    onUpdate();
    return true;
}

void ZIRNAbstractJig::setBasePoint(const AcGePoint3d& point, bool withoutBase) {
    basePoint_ = point;
    withoutBase_ = withoutBase;
}

DragResult ZIRNAbstractJig::dragPoint(AcGePoint3d& point, int& keyword) {
    if (dragEntity_) {
        dragEntity_->moveTo(withoutBase_ ? basePoint_ : currentPoint_);
    }
    lastSample_.reset();
    setDispPrompt(wideToAstr(prompt_));
    const DragStatus status = drag();
    point = currentPoint_;
    keyword = keyword_;
    if (status == kNormal) {
        return DragResult::kPoint;
    }
    if (status == kOther && keyword_ != kNoKeyword) {
        return DragResult::kKeyword;
    }
    return status == kNull ? DragResult::kEnter : DragResult::kCancelled;
}

std::optional<AcGePoint3d> ZIRNAbstractJig::askPoint() {
    AcGePoint3d point;
    int keyword = kNoKeyword;
    return dragPoint(point, keyword) == DragResult::kPoint ? std::optional(point) : std::nullopt;
}

double ZIRNAbstractJig::pickRadius() const {
    return dragEntity_ ? dragEntity_->halfSize() : 0;
}

void ZIRNAbstractJig::hideDragEntity() {
    if (dragEntity_) {
        dragEntity_->hide();
    }
}

void ZIRNAbstractJig::showDragEntity() {
    if (dragEntity_) {
        dragEntity_->show();
    }
}

void ZIRNAbstractJig::setPrompts(ustr prompt, ustr keywords) {
    prompt_ = std::move(prompt);
    keywords_ = std::move(keywords);
}

void ZIRNAbstractJig::setPromptsFromText(int textId) {
    const Qlg::Prompt prompt = Qlg::readPrompt(textId);
    std::string choices = wideToAstr(prompt.keywords);
    // Only the part before " _" is shown: "Xref Entity _Xref Entity" becomes " [Xref/Entity]: ".
    // Without that mark `find` gives `npos`, and the whole list stays. The host still gets the
    // full list.
    choices = choices.substr(0, choices.find(" _"));
    std::ranges::replace(choices, ' ', '/');
    ustr line = prompt.text;
    line += narrowToUstr(choices.empty() ? ": " : " [" + choices + "]: ");
    setPrompts(line, prompt.keywords);
}

void ZIRNAbstractJig::setDragEntity(std::unique_ptr<ZIRNAbstractCircle> entity) {
    dragEntity_ = std::move(entity);
}
