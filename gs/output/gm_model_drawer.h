#pragma once

#include "gs/output/drawer.h"

class AcGePoint3d;
class IFlattener;
struct gm_model;

/// Draws the lines, curves and surfaces of a geometry model, but for those of the invisible kind.
class GmModelDrawer : public IDrawer {
public:
    GmModelDrawer(IFlattener& flattener, const gm_model* model)
        : flattener_(flattener), model_(model) {}

    void draw() override;
    /// Marks the place of an entity that has drawn nothing.
    void drawPoint(const AcGePoint3d& position);

private:
    IFlattener& flattener_;
    const gm_model* model_;
};
