#pragma once

#include <memory>

#include "gs/output/edge_flag_map.h"
#include "platform/libraries/qgeom/model.h"

class AcGeCircArc3d;

/// A geometry model into which cut pieces are written, all as outlines.
class GmModel {
public:
    void addCircle(const AcGePoint3d& centre, double radius, const AcGeVector3d& normal);
    void addArc(const AcGeCircArc3d& arc);
    /// Fewer than two points add nothing.
    void addPolyline(std::span<const AcGePoint3d> points);
    /// Closed or not. Fewer than three corners add nothing.
    void addFace(std::span<const AcGePoint3d> points, const EdgeFlagMap* flags = nullptr);

    GeometryModel* heldPointer() { return &model_; }
    const GeometryModel* heldPointer() const { return &model_; }

private:
    GeometryModel model_;
};

/// Always holds a model.
class GmModelHolder {
public:
    /// Replaces the model by a new, empty one.
    void reset() { model_ = std::make_unique<GmModel>(); }
    GmModel* heldPointer() const { return model_.get(); }

private:
    std::unique_ptr<GmModel> model_ = std::make_unique<GmModel>();
};
