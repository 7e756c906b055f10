#pragma once

#include <optional>
#include <vector>

#include "annotations/dim_line/dim_text_table.h"
#include "gs/output/auto_drawer.h"
#include "store/product_error.h"

/// What the steps of one drawing pass over a dimension line hand on to each other. All that they
/// have added to `geometry` appears when the pass ends.
class ZIRNDimLineDraw {
public:
    ZIRNDimLineDraw(AcGiWorldDraw* worldDraw, AcGiViewportDraw* viewportDraw,
                    const AcDbEntity& line) {
        if (worldDraw || viewportDraw) {
            scope_.emplace(worldDraw, viewportDraw, &line);
        }
    }

    /// Throws a `ProductError` in a pass that has nothing to draw into.
    GeometryDrawer& geometry() {
        if (!scope_) {
            throw ProductError("Cannot get geometry in ZIRNDimLineDraw");
        }
        return scope_->drawer();
    }

    /// From the objects to the position; at least two.
    std::vector<AcGePoint3d> leaderPoints;
    /// Of a dimension: the attach points farthest from the position and nearest to it.
    AcGePoint3d farPoint;
    AcGePoint3d nearPoint;

    /// Right and up for the reader of the texts, and towards him.
    AcGeVector3d lineX;
    AcGeVector3d lineY;
    AcGeVector3d textNormal;

    /// The block of text lies beyond the end of the leader, the way its last leg points.
    bool blockLiesLeft = false;
    bool blockLiesBelow = false;
    /// From the position into the block.
    AcGeVector3d textX() const { return blockLiesLeft ? -lineX : lineX; }
    AcGeVector3d textY() const { return blockLiesBelow ? -lineY : lineY; }

    DimTextTable table;
    AcDbObjectId textStyle;
    std::vector<double> columnWidths;
    double totalWidth = 0;
    double totalHeight = 0;
    double lineHeight = 0;  ///< Of the highest line.

    /// The free space between columns and between lines; half of each surrounds the block.
    double columnGap() const { return lineHeight * kColumnGap / kUsualHeight; }
    double lineSpacing() const {
        return lineHeight * kExtraLineSpacing / kUsualHeight + columnGap();
    }
    double linePitch() const { return lineHeight + lineSpacing(); }

private:
    // The gaps are given for texts of the usual height, and grow with the text.
    static constexpr double kUsualHeight = 175;
    static constexpr double kColumnGap = 80;
    static constexpr double kExtraLineSpacing = 30;

    std::optional<AutoDrawer> scope_;
};
