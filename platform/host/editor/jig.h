#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/host/geometry/point.h"
#include "platform/host/graphics/primitive.h"

class AcDbEntity;

/// Drags an entity while the user looks for a point. At its prompt `~x,y,z` moves the cursor there
/// without a click.
class AcEdJig {
public:
    /// A keyword is answered by its place in the list, from `kKW1` to `kKW30`.
    enum DragStatus : int {
        kNoChange = -6,
        kCancel = -4,
        kOther = -3,
        kNull = -1,  ///< Enter.
        kNormal = 0,
        kKW1 = 1,
        kKW9 = 9,
        kKW30 = 30,
    };

    /// Flags of `setUserInputControls`.
    enum UserInputControls {
        kGovernedByOrthoMode = 1,
        kNullResponseAccepted = 2,
        kAccept3dCoordinates = 128,  ///< Without it, points lie at the current elevation.
    };

    enum CursorType { kCrosshair = 0, kRubberBand = 2 };

    AcEdJig() = default;
    virtual ~AcEdJig() = default;
    AcEdJig(const AcEdJig&) = delete;
    AcEdJig& operator=(const AcEdJig&) = delete;

    /// Calls `sampler` until the user is done. A cursor move that it answers with `kNormal` gets
    /// `update`, and the entity is drawn. An entered point gets both also after `kNoChange`, and
    /// ends the drag with `kNormal`. All else ends it with what the sampler answers. A jig that
    /// throws fails the running command, and the answer is `kCancel`.
    DragStatus drag();

    /// Asks once, with `acquirePoint`.
    virtual DragStatus sampler() = 0;
    /// Brings the entity up to the last sample. False when it need not be drawn again.
    virtual bool update() = 0;
    /// What is dragged; may be null. It need not belong to a database.
    virtual AcDbEntity* entity() const = 0;

    void setDispPrompt(std::string_view prompt) { prompt_ = prompt; }
    /// As `acedInitGet` takes them. They hold until the drag ends.
    void setKeywordList(std::string_view keywords) { keywords_ = keywords; }
    void setUserInputControls(int controls) { controls_ = controls; }
    void setSpecialCursorType(CursorType cursor) { cursor_ = cursor; }
    CursorType specialCursorType() const { return cursor_; }

    /// In world coordinates, like `base`, from which "@dx,dy" counts. `point` changes only with
    /// `kNormal`.
    DragStatus acquirePoint(AcGePoint3d& point);
    DragStatus acquirePoint(AcGePoint3d& point, const AcGePoint3d& base);

    /// What the entity last drew in the current viewport.
    const DrawList& picture() const { return picture_; }

private:
    enum class Input { kNoPoint, kCursorMove, kEnteredPoint };

    DragStatus sampleUntilDone();
    DragStatus acquire(AcGePoint3d& point, const std::optional<AcGePoint3d>& base);
    void follow();

    std::string prompt_;
    std::string keywords_;
    int controls_ = 0;
    CursorType cursor_ = kCrosshair;
    Input input_ = Input::kNoPoint;
    DrawList picture_;
};
