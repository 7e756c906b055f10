#pragma once

#include <vector>

#include "platform/host/database/entity.h"
#include "platform/host/editor/editor_reactor.h"

class ZIRNAbstractCircle;
class ZIRNPart;

/// Listens for as long as it lives: a transparent command may have zoomed.
class ZIRNCircleEditorReactor final : public AcEditorReactor {
public:
    explicit ZIRNCircleEditorReactor(ZIRNAbstractCircle& circle);
    ~ZIRNCircleEditorReactor() override;
    ZIRNCircleEditorReactor(const ZIRNCircleEditorReactor&) = delete;
    ZIRNCircleEditorReactor& operator=(const ZIRNCircleEditorReactor&) = delete;

    void commandEnded(std::string_view command) override;

private:
    ZIRNAbstractCircle& circle_;
};

/// The circle at the cursor, which keeps its size on the screen at every zoom. It never enters a
/// drawing.
class ZIRNAbstractCircle : public AcDbEntity {
public:
    /// Open, with their positions held; they must outlive the circle.
    using HeldParts = std::vector<ZIRNPart*>;

    virtual void moveTo(const AcGePoint3d& point) = 0;
    /// From the current view.
    virtual void recomputeSize();
    virtual double halfSize() const { return size_ / 2; }

    void show();
    void hide() { shown_ = false; }

    bool worldDraw(AcGiWorldDraw& /*draw*/) override { return false; }
    /// The circle, facing the viewer, and the held parts.
    void viewportDraw(AcGiViewportDraw& draw) override;

protected:
    /// The held parts keep their places relative to `centre`.
    explicit ZIRNAbstractCircle(const AcGePoint3d& centre, HeldParts heldParts = {});

    /// Takes the held parts along.
    void setCentre(const AcGePoint3d& centre);

private:
    AcGePoint3d centre_;
    AcGePoint3d firstCentre_;
    HeldParts heldParts_;
    double pixels_;
    double size_ = 0;  ///< The diameter in drawing units.
    bool shown_ = true;
    AcGeVector3d viewXAxis_;
    AcGeVector3d viewYAxis_;
    ZIRNCircleEditorReactor reactor_{*this};
};

/// The circle, and with it a part that is in no drawing yet.
template <class Part>
class ZIRNCircle final : public ZIRNAbstractCircle {
public:
    /// `carried` may be null, and stays the caller's.
    explicit ZIRNCircle(const AcGePoint3d& centre = {}, HeldParts heldParts = {},
                        Part* carried = nullptr)
        : ZIRNAbstractCircle(centre, std::move(heldParts)), carried_(carried) {}

    void moveTo(const AcGePoint3d& point) override {
        setCentre(point);
        if (carried_) {
            carried_->setPosition(point);
        }
    }

    void viewportDraw(AcGiViewportDraw& draw) override {
        ZIRNAbstractCircle::viewportDraw(draw);
        if (carried_) {
            carried_->viewportDraw(draw);
        }
    }

private:
    Part* carried_;
};
