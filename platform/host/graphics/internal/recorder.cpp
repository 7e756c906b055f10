/*
 * Lets an entity draw itself and collects the result as a list of primitives. `recordInViews` ties
 * entity, views and output together in a `DrawState`; `drawEntity` then asks the entity for its
 * attributes, for a drawing common to all the views and, if it declines that, for one in each
 * view. The draw classes are what the entity sees meanwhile: they answer its questions from the
 * state and pass its geometry on to be recorded. The copies made of a state share one output, so
 * their order of drawing is the order in the list.
 */
#include "platform/host/graphics/internal/recorder.h"

#include "platform/host/barrier.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entity.h"
#include "platform/host/graphics/internal/recording_geometry.h"
#include "platform/host/host_context.h"

/// A view that names no space is the plan in tiled model space, whichever layout is current. While
/// it is drawn, entities that ask must find TILEMODE on. Neither undo nor reactors hear of that.
class TiledSpaceScope {
public:
    // Switches the mode only where it was off, so the destructor may simply switch it off again.
    // In a nested scope the inner one finds it on, leaves `header_` null and restores nothing.
    explicit TiledSpaceScope(const GraphicsView& view) {
        AcDbDatabase* drawing = hostContext().workingDatabase;
        if (view.spaceId.isNull() && view.viewportId.isNull() && drawing && !drawing->tilemode()) {
            header_ = &drawing->header_;
            header_->tileMode = true;
        }
    }
    ~TiledSpaceScope() {
        if (header_) {
            header_->tileMode = false;
        }
    }
    TiledSpaceScope(const TiledSpaceScope&) = delete;
    TiledSpaceScope& operator=(const TiledSpaceScope&) = delete;

private:
    HeaderValues* header_ = nullptr;
};

namespace {

constexpr int kIsolines = 4;
constexpr double kDeviationPixels = 0.5;

class WorldGeometry final : public RecordingGeometry<AcGiWorldGeometry> {
public:
    using RecordingGeometry::RecordingGeometry;

    void setExtents(const AcGePoint3d&, const AcGePoint3d&) override {}
    void startAttributesSegment() override {}
};

class ViewportGeometry final : public RecordingGeometry<AcGiViewportGeometry> {
public:
    using RecordingGeometry::RecordingGeometry;

    // What comes in eye or display coordinates is taken back to the entity's own first, so that it
    // can go through the same `polyline` and `polygon` as the rest.
    bool polylineEye(Points points) override {
        return polyline(inModel(points, {}), nullptr, kNoSelectionMarker);
    }
    bool polygonEye(Points points) override { return polygon(inModel(points, {})); }
    bool polylineDc(Points points) override {
        return polyline(inModel(points, displayToEye()), nullptr, kNoSelectionMarker);
    }
    bool polygonDc(Points points) override { return polygon(inModel(points, displayToEye())); }
    bool rasterImageDc(const AcGePoint2d&, int, int, std::span<const std::uint32_t>) override {
        return false;
    }
    bool ownerDrawDc(const AcGePoint2d&, const AcGePoint2d&) override { return false; }

private:
    const GraphicsView& view() const { return *state_.views().front(); }

    // Display coordinates run from 0 to 1 across the view. With centre (10, 5), width 8 and height
    // 4 the lower left is (6, 3), and (0.5, 0.5) leads to (6 + 4, 3 + 2), the centre again.
    AcGeMatrix3d displayToEye() const {
        const AcGePoint3d lowerLeft(view().center.x - view().width / 2,
                                    view().center.y - view().height / 2, 0);
        return AcGeMatrix3d::coordSystem(lowerLeft, {view().width, 0, 0}, {0, view().height, 0},
                                         AcGeVector3d::kZAxis);
    }

    std::vector<AcGePoint3d> inModel(Points points, const AcGeMatrix3d& toEye) const {
        // Applied from right to left: to the eye, to the world, then out of whatever transform the
        // entity is drawn under.
        const AcGeMatrix3d toModel = state_.modelToWorld().inverse() * view().eyeToWorld() * toEye;
        std::vector<AcGePoint3d> result;
        for (const AcGePoint3d& point : points) {
            result.push_back(toModel * point);
        }
        return result;
    }
};

// Describes the first view of the state to the entity. It holds references, so state and view must
// outlive it; the model transform is read at each call and may change in between.
class Camera final : public AcGiViewport {
public:
    explicit Camera(const DrawState& state) : state_(state), view_(*state.views().front()) {}

    void getModelToEyeTransform(AcGeMatrix3d& matrix) const override {
        matrix = view_.worldToEye() * state_.modelToWorld();
    }
    void getEyeToModelTransform(AcGeMatrix3d& matrix) const override {
        matrix = state_.modelToWorld().inverse() * view_.eyeToWorld();
    }
    void getWorldToEyeTransform(AcGeMatrix3d& matrix) const override {
        matrix = view_.worldToEye();
    }
    void getEyeToWorldTransform(AcGeMatrix3d& matrix) const override {
        matrix = view_.eyeToWorld();
    }

    // The projection is parallel, so the points are left as they are.
    bool isPerspective() const override { return false; }
    bool doPerspective(AcGePoint3d&) const override { return false; }
    bool doInversePerspective(AcGePoint3d&) const override { return false; }

    void getNumPixelsInUnitSquare(const AcGePoint3d&, AcGePoint2d& pixels) const override {
        // The same at any point, for lack of perspective. A pixel size of 0.25 gives 4 pixels per
        // unit both ways.
        pixels.set(1 / view_.pixelSize(), 1 / view_.pixelSize());
    }
    void getViewportDcCorners(AcGePoint2d& lowerLeft, AcGePoint2d& upperRight) const override {
        lowerLeft = view_.lowerLeft;
        upperRight = view_.upperRight;
    }

    // `direction` leads from the target to the camera, so its length is their distance; `viewDir`
    // gives it with length 1.
    AcGePoint3d getCameraLocation() const override { return view_.target + view_.direction; }
    AcGePoint3d getCameraTarget() const override { return view_.target; }
    AcGeVector3d getCameraUpVector() const override { return view_.eyeToWorld().yAxis(); }
    AcGeVector3d viewDir() const override { return view_.direction.normal(); }

    int viewportId() const override { return view_.number; }
    int acadWindowId() const override { return view_.number; }

    bool getFrontAndBackClipValues(bool& clipsFront, bool& clipsBack, double& front,
                                   double& back) const override {
        clipsFront = view_.frontClip.has_value();
        clipsBack = view_.backClip.has_value();
        // A missing clip gives 0, which is also a valid distance, so callers must look at the
        // flags first.
        front = view_.frontClip.value_or(0);
        back = view_.backClip.value_or(0);
        return clipsFront || clipsBack;
    }
    double linetypeScaleMultiplier() const override { return 1; }
    double linetypeGenerationCriteria() const override { return view_.pixelSize(); }
    bool layerVisible(AcDbObjectId layer) const override { return state_.showsLayer(view_, layer); }

private:
    const DrawState& state_;
    const GraphicsView& view_;
};

// What both kinds of drawing answer alike. The object is its own context and owns its geometry, so
// neither may be used once it is gone.
template <class Interface, class Geometry>
class CommonDraw : public Interface, private AcGiContext {
public:
    explicit CommonDraw(DrawState& state) : state_(state), geometry_(state) {}

    RegenType regenType() const override { return state_.options().regenType; }
    // Entities may ask this to stop early, either because the output is full or because the caller
    // wants it. The caller need not supply a function, hence the test before the call.
    bool regenAbort() const override {
        return state_.output().isExhausted() ||
               (state_.options().abort && state_.options().abort());
    }
    AcGiSubEntityTraits& subEntityTraits() override { return state_.traits(); }
    AcGiGeometry* rawGeometry() override { return &geometry_; }
    bool isDragging() const override { return state_.options().dragging; }
    int numberOfIsolines() const override { return kIsolines; }
    AcGiContext* context() override { return this; }
    Geometry& geometry() override { return geometry_; }

    // The finest view decides, as one drawing has to serve them all. The result is in model units:
    // with pixels of 0.2 and 0.05 and a model scale of 2 it is 0.5 * 0.05 / 2 = 0.0125. A scale of
    // 0 counts as 1, to avoid the division.
    double deviation(DeviationType, const AcGePoint3d&) const override {
        double pixel = state_.views().front()->pixelSize();
        for (const GraphicsView* view : state_.views()) {
            pixel = std::min(pixel, view->pixelSize());
        }
        const double scale = state_.modelToWorld().scale();
        return kDeviationPixels * pixel / (scale > 0 ? scale : 1);
    }

protected:
    DrawState& state_;

private:
    bool isPsOut() const override { return state_.options().postScript; }
    bool isPlotGeneration() const override { return state_.options().plotting; }
    AcDbDatabase* database() const override { return state_.database(); }
    bool isBoundaryClipping() const override { return false; }

    Geometry geometry_;
};

using WorldDraw = CommonDraw<AcGiWorldDraw, WorldGeometry>;

class ViewportDraw final : public CommonDraw<AcGiViewportDraw, ViewportGeometry> {
public:
    explicit ViewportDraw(DrawState& state) : CommonDraw(state), camera_(state) {}

    AcGiViewport& viewport() override { return camera_; }
    int sequenceNumber() const override { return state_.sequenceNumber(); }
    bool isValidId() const override { return viewportObjectId().isValid(); }
    AcDbObjectId viewportObjectId() const override { return state_.views().front()->viewportId; }

private:
    Camera camera_;
};

/// Each viewport starts from what `setAttributes` has set.
void drawInEachViewport(const DrawState& start) {
    for (const GraphicsView* view : start.views()) {
        DrawState state = start;
        // Has to come before `ViewportDraw` is made, whose camera takes the first view of the
        // state when constructed.
        state.narrowTo(view);
        const TiledSpaceScope tiled(*view);
        ViewportDraw draw(state);
        state.entity().viewportDraw(draw);
    }
}

}  // namespace

// All or nothing: false means that the entity is not shown or failed, and has left nothing in the
// output.
bool drawEntity(DrawState& state) {
    if (!state.isShown()) {
        return false;
    }
    AcDbEntity& entity = state.entity();
    DrawList& primitives = state.output().primitives;
    // A count, because an iterator could become invalid as the list grows.
    const auto drawnBefore = std::ssize(primitives);
    const bool complete = behindBarrier(Callee::of(entity), "drawing", [&] {
        entity.setAttributes(state.traits());
        // A copy, so that traits which `worldDraw` sets do not reach the viewports if it returns
        // false.
        DrawState worldState = state;
        WorldDraw draw(worldState);
        // What it recorded before returning false stays, and the viewports add to it.
        if (!entity.worldDraw(draw)) {
            drawInEachViewport(state);
        }
    });
    if (!complete) {
        // Takes back the failed entity's part alone: with 12 primitives before and 5 added, the
        // first 12 remain.
        primitives.erase(primitives.begin() + drawnBefore, primitives.end());
    }
    return complete;
}

DrawList recordInViews(AcDbEntity& entity, std::span<const GraphicsView* const> views,
                       const DrawOptions& options, LayerRules layers) {
    // Declared before the state, which refers to it. If the entity fails or is not shown, the list
    // returned is empty.
    DrawOutput output;
    DrawState state(entity, views, options, layers, output);
    drawEntity(state);
    if (output.isExhausted()) {
        hostReport("Object " + entity.handle().ascii() + " nests too much to be drawn in full.");
    }
    // A member is not moved on return by itself; without this the whole list would be copied.
    return std::move(output.primitives);
}

DrawList recordInView(AcDbEntity& entity, const GraphicsView& view, const DrawOptions& options,
                      LayerRules layers) {
    const GraphicsView* const views[] = {&view};
    return recordInViews(entity, views, options, layers);
}

AcDbObjectId spaceShownBy(const GraphicsView& view, const AcDbDatabase& database) {
    return view.spaceId.isNull() ? database.modelSpaceId() : view.spaceId;
}

AcDbMemberIterator entitiesOf(AcDbObjectId block) {
    const AcDbObjectPointer<AcDbBlockTableRecord> record(block);
    // A block that cannot be opened gives an iterator without entries, so callers can loop without
    // a test.
    return record ? record->newIterator() : AcDbMemberIterator();
}
