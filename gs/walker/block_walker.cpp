#include "gs/walker/block_walker.h"

#include "gs/output/quad_mesh.h"
#include "gs/walker/nesting_budget.h"
#include "gs/walker/typed_casts.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/graphics/draw.h"

namespace {

/// The traits that an insert hands down to the entities of its block.
struct InsertTraits {
    explicit InsertTraits(const AcGiSubEntityTraits& traits)
        : color(traits.color()),
          layer(traits.layerId()),
          linetype(traits.lineTypeId()),
          lineWeight(traits.lineWeight()) {}

    void applyFor(const AcDbEntity& entity, AcGiSubEntityTraits& traits) const {
        const AcDbDatabase& database = *entity.database();
        traits.setColor(entity.color().isByBlock() ? color : entity.colorIndex());
        traits.setLayer(entity.layerId() == database.layerZero() ? layer : entity.layerId());
        traits.setLineType(entity.linetypeId() == database.byBlockLinetype() ? linetype
                                                                             : entity.linetypeId());
        traits.setLineWeight(entity.lineWeight() == AcDb::kLnWtByBlock ? lineWeight
                                                                       : entity.lineWeight());
    }

    std::uint16_t color;
    AcDbObjectId layer;
    AcDbObjectId linetype;
    int lineWeight;
};

/// Marks a block as being walked, for a scope. All walks share the marks: an entity of the block
/// may begin a walk of its own, as a device does whose symbol is a block.
class EnteredBlock {
public:
    explicit EnteredBlock(AcDbObjectId block) {
        if (path_.isEmpty()) {
            budget_ = {};
        }
        path_.push_back(block);
    }
    ~EnteredBlock() { path_.pop_back(); }
    EnteredBlock(const EnteredBlock&) = delete;
    EnteredBlock& operator=(const EnteredBlock&) = delete;

    static bool isEntered(AcDbObjectId block) { return path_.contains(block); }
    static NestingBudget& budget() { return budget_; }

private:
    static inline AcDbObjectIdArray path_;
    static inline NestingBudget budget_;
};

class BlockWalker {
public:
    explicit BlockWalker(AcGiWorldDraw& draw)
        : worldDraw_(&draw), geometry_(draw.geometry()), traits_(draw.subEntityTraits()) {}
    explicit BlockWalker(AcGiViewportDraw& draw)
        : viewportDraw_(&draw), geometry_(draw.geometry()), traits_(draw.subEntityTraits()) {}

    void walk(AcDbObjectId block, const AcGeMatrix3d& transform) {
        walk(block, transform, InsertTraits(traits_));
    }

private:
    void walk(AcDbObjectId block, const AcGeMatrix3d& transform, const InsertTraits& inherited);
    void drawEntity(AcDbEntity* entity, const AcGeMatrix3d& transform);
    void drawCells(const AcDbMInsertBlock& insert, const AcGeMatrix3d& transform);
    void drawQuad(std::array<AcGePoint3d, 4> corners, const std::array<bool, 4>& isVisible,
                  const AcGeMatrix3d& transform);
    void drawFace(const AcDbFace& face, const AcGeMatrix3d& transform);
    void drawPolyFaceMesh(const AcDbPolyFaceMesh& mesh, const AcGeMatrix3d& transform);
    void drawPolygonMesh(const AcDbPolygonMesh& mesh, const AcGeMatrix3d& transform);
    bool drawSimpleCurve(AcDbEntity* entity, const AcGeMatrix3d& transform);
    void drawCopy(const AcDbEntity& entity, const AcGeMatrix3d& transform);

    AcGiWorldDraw* worldDraw_ = nullptr;
    AcGiViewportDraw* viewportDraw_ = nullptr;
    AcGiGeometry& geometry_;
    AcGiSubEntityTraits& traits_;
};

void BlockWalker::walk(AcDbObjectId block, const AcGeMatrix3d& transform,
                       const InsertTraits& inherited) {
    const AcDbObjectPointer<AcDbBlockTableRecord> record(block);
    if (!record || EnteredBlock::isEntered(block)) {
        return;
    }
    const EnteredBlock entered(block);
    for (const AcDbObjectId id : record->newIterator()) {
        if (!EnteredBlock::budget().take()) {
            return;
        }
        if (const AcDbObjectPointer<AcDbEntity> entity{id}) {
            inherited.applyFor(*entity, traits_);
            drawEntity(entity.get(), transform);
        }
    }
}

void BlockWalker::drawEntity(AcDbEntity* entity, const AcGeMatrix3d& transform) {
    if (const auto* insert = asMInsertBlock(entity)) {
        drawCells(*insert, transform);
    } else if (const auto* reference = asBlockReference(entity)) {
        walk(reference->blockTableRecord(), transform * reference->blockTransform());
    } else if (const auto* face = asFace(entity)) {
        drawFace(*face, transform);
    } else if (const auto* grid = asPolygonMesh(entity)) {
        drawPolygonMesh(*grid, transform);
    } else if (const auto* faces = asPolyFaceMesh(entity)) {
        drawPolyFaceMesh(*faces, transform);
    } else if (worldDraw_ || !drawSimpleCurve(entity, transform)) {
        drawCopy(*entity, transform);
    }
}

/// The spacings are not scaled.
void BlockWalker::drawCells(const AcDbMInsertBlock& insert, const AcGeMatrix3d& transform) {
    const InsertTraits inherited(traits_);
    const AcGeMatrix3d first = transform * insert.blockTransform();
    const AcGeVector3d toNextColumn = first.xAxis().normal() * insert.columnSpacing();
    const AcGeVector3d toNextRow = first.yAxis().normal() * insert.rowSpacing();
    for (int column = 0; column < insert.columns(); ++column) {
        for (int row = 0; row < insert.rows(); ++row) {
            const auto shift = AcGeMatrix3d::translation(toNextColumn * column + toNextRow * row);
            walk(insert.blockTableRecord(), shift * first, inherited);
        }
    }
}

void BlockWalker::drawQuad(std::array<AcGePoint3d, 4> corners, const std::array<bool, 4>& isVisible,
                           const AcGeMatrix3d& transform) {
    for (AcGePoint3d& corner : corners) {
        corner.transformBy(transform);
    }
    const QuadMesh quad(corners, isVisible);
    geometry_.mesh(QuadMesh::kSide, QuadMesh::kSide, quad.points(), quad.edges());
}

void BlockWalker::drawFace(const AcDbFace& face, const AcGeMatrix3d& transform) {
    std::array<AcGePoint3d, 4> corners;
    std::array<bool, 4> isVisible;
    for (int corner = 0; corner < AcDbFace::kCorners; ++corner) {
        corners[corner] = face.vertexAt(corner);
        isVisible[corner] = face.isEdgeVisibleAt(corner);
    }
    drawQuad(corners, isVisible, transform);
}

void BlockWalker::drawPolyFaceMesh(const AcDbPolyFaceMesh& mesh, const AcGeMatrix3d& transform) {
    const std::span<const AcGePoint3d> vertices = mesh.vertices();
    if (vertices.size() < 3) {
        return;
    }
    const auto numberOf = [](std::int64_t corner) { return corner < 0 ? -corner : corner; };
    const auto isVertex = [&](std::int32_t corner) {
        return corner != 0 && numberOf(corner) <= std::ssize(vertices);
    };
    for (AcDbFaceRecord face : mesh.faces()) {
        if (face.corners[3] == 0) {
            face.corners[3] = face.corners[2];
        }
        if (!std::all_of(face.corners.begin(), face.corners.end(), isVertex)) {
            continue;
        }
        std::array<AcGePoint3d, 4> corners;
        std::array<bool, 4> isVisible;
        for (int corner = 0; corner < AcDbFace::kCorners; ++corner) {
            corners[corner] = vertices[numberOf(face.corners[corner]) - 1];
            isVisible[corner] = face.isEdgeVisibleAt(corner);
        }
        drawQuad(corners, isVisible, transform);
    }
}

void BlockWalker::drawPolygonMesh(const AcDbPolygonMesh& mesh, const AcGeMatrix3d& transform) {
    if (mesh.mSize() < 2 || mesh.nSize() < 2) {
        return;
    }
    AcDbPolygonMesh::Grid grid = mesh.grid();
    for (AcGePoint3d& point : grid.points) {
        point.transformBy(transform);
    }
    geometry_.mesh(grid.rows, grid.columns, grid.points);
}

/// Lines, circles and arcs draw nothing of themselves in a viewport draw. False for other entities.
bool BlockWalker::drawSimpleCurve(AcDbEntity* entity, const AcGeMatrix3d& transform) {
    if (const auto* line = asLine(entity)) {
        geometry_.polyline(
            std::array{transform * line->startPoint(), transform * line->endPoint()});
    } else if (const auto* circle = asCircle(entity)) {
        const AcGeVector3d radius = transform * (circle->normal().perpVector() * circle->radius());
        geometry_.circle(transform * circle->center(), radius.length(),
                         transform * circle->normal());
    } else if (const auto* arc = asArc(entity)) {
        const AcGeVector3d start = transform * (arc->startPoint() - arc->center());
        const AcGeVector3d normal = transform * arc->normal();
        // A mirror image turns the other way.
        geometry_.circularArc(transform * arc->center(), start.length(),
                              transform.det() < 0 ? -normal : normal, start, arc->sweep());
    } else {
        return false;
    }
    return true;
}

void BlockWalker::drawCopy(const AcDbEntity& entity, const AcGeMatrix3d& transform) {
    const std::unique_ptr<AcDbObject> clone(entity.clone());
    AcDbEntity* copy = asEntity(clone.get());
    if (!copy || copy->transformBy(transform) != Acad::eOk) {
        return;
    }
    if (worldDraw_) {
        copy->worldDraw(*worldDraw_);
    } else {
        copy->viewportDraw(*viewportDraw_);
    }
}

}  // namespace

void walkBlockDefinition(AcGiWorldDraw* worldDraw, AcGiViewportDraw* viewportDraw,
                         AcDbObjectId block, const AcGeMatrix3d& transform) {
    if (viewportDraw) {
        BlockWalker(*viewportDraw).walk(block, transform);
    } else if (worldDraw) {
        BlockWalker(*worldDraw).walk(block, transform);
    }
}
