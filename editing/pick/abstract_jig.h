#pragma once

#include <memory>
#include <optional>

#include "editing/pick/pick_circle.h"
#include "platform/host/editor/jig.h"
#include "platform/libraries/util/strings.h"

enum class DragResult {
    kPoint = 0,
    kCancelled = 1,  ///< By Enter too, but for `ZIRNNullJig`.
    kKeyword = 2,
    kEnter = 3,
};

/// Asks for points while a drag entity follows the cursor. Points are in world coordinates.
class ZIRNAbstractJig : public AcEdJig {
public:
    static constexpr int kNoKeyword = -1;

    DragStatus sampler() override;
    bool update() override;
    AcDbEntity* entity() const override { return dragEntity_.get(); }

    /// With `withoutBase`, as at first, it is only where the drag entity starts. Else a rubber band
    /// leads from it.
    virtual void setBasePoint(const AcGePoint3d& point, bool withoutBase = false);
    /// `keyword` is its place in the list, from 1, or `kNoKeyword`.
    virtual DragResult dragPoint(AcGePoint3d& point, int& keyword);
    /// For prompts without keywords: nothing unless a point was given.
    std::optional<AcGePoint3d> askPoint();
    /// 0 without a drag entity.
    virtual double pickRadius() const;

    virtual void hideDragEntity();
    virtual void showDragEntity();
    /// The prompt is shown as it stands.
    virtual void setPrompts(ustr prompt, ustr keywords);
    /// Both from the language files, shown as "Pick part [Xref/Entity]: ".
    void setPromptsFromText(int textId);
    /// A cursor of the caller's choice also makes the points obey the ortho mode.
    virtual void setCursorType(CursorType cursor) { chosenCursor_ = cursor; }

protected:
    virtual void applyInputControls();
    /// After each move of the drag entity.
    virtual void onUpdate() {}

    /// The two halves of `sampler`. Keywords up to `lastKeyword` become `kOther`.
    DragStatus acquireSample();
    DragStatus judgeSample(DragStatus status, DragStatus lastKeyword);

    void setDragEntity(std::unique_ptr<ZIRNAbstractCircle> entity);
    const AcGePoint3d& basePoint() const { return basePoint_; }
    const AcGePoint3d& currentPoint() const { return currentPoint_; }
    void setCurrentPoint(const AcGePoint3d& point) { currentPoint_ = point; }

private:
    ustr prompt_;
    ustr keywords_;
    std::unique_ptr<ZIRNAbstractCircle> dragEntity_;
    AcGePoint3d basePoint_;
    AcGePoint3d currentPoint_;
    /// Of this drag; a derived jig may have changed the current point since.
    std::optional<AcGePoint3d> lastSample_;
    bool withoutBase_ = true;
    int keyword_ = kNoKeyword;
    std::optional<CursorType> chosenCursor_;
};

/// Drags the pick circle, and with it a part that is in no drawing yet.
template <class Part>
class ZIRNJig : public ZIRNAbstractJig {
public:
    /// `carried` may be null, and stays the caller's.
    explicit ZIRNJig(Part* carried = nullptr) {
        setDragEntity(std::make_unique<ZIRNCircle<Part>>(AcGePoint3d::kOrigin,
                                                         ZIRNAbstractCircle::HeldParts(), carried));
    }
};
