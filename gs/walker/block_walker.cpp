/*
 * Draws the contents of a block into a world or viewport draw. Where the draw accepts a model
 * transform, that is pushed and the host draws the entities. Otherwise BlockWalker recurses
 * through the block, hands transformed copies to the world draw and works out which colour, layer,
 * linetype and lineweight an entity inherits. The draw's traits carry state along: they are set
 * before an entity is drawn, and for a nested reference they are read back as what its block
 * inherits. The path of entered blocks and the budget are static, shared by all walkers, and stop
 * circular or excessive nesting.
 */
#include "gs/walker/block_walker.h"

#include "gs/walker/nesting_budget.h"
#include "gs/walker/typed_casts.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/polyline.h"
#include "platform/host/database/memory_filer.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/graphics/draw.h"

namespace {

/// The traits that an insert hands down to the entities of its block. These may lie on other
/// layers, so what the insert has "by layer" is that of its own.
struct InsertTraits {
    // Reads what the draw has set for the insert, then replaces "by layer" values by those of the
    // insert's layer. If the layer cannot be opened, they stay as read.
    explicit InsertTraits(const AcGiSubEntityTraits& traits)
        : color(traits.color()),
          layer(traits.layerId()),
          linetype(traits.lineTypeId()),
          lineWeight(traits.lineWeight()) {
        const AcDbObjectPointer<AcDbLayerTableRecord> record(layer);
        if (!record) {
            return;
        }
        if (color == AcDb::kColorByLayer) {
            color = record->color().colorIndex();
        }
        // A null linetype counts as "by layer". The record did open, so the layer id is not null
        // and has a database to ask.
        if (linetype.isNull() || linetype == layer.database()->byLayerLinetype()) {
            linetype = record->linetypeObjectId();
        }
        if (lineWeight == AcDb::kLnWtByLayer) {
            lineWeight = record->lineWeight();
        }
    }

    void applyFor(const AcDbEntity& entity, const AcDbDatabase& database,
                  AcGiSubEntityTraits& traits) const {
        // Under an insert of colour 1, a "by block" line gets 1, while a line of colour 3 keeps
        // its 3.
        traits.setColor(entity.color().isByBlock() ? color : entity.colorIndex());
        // An entity on layer "0" moves to the insert's layer, so a "by layer" property of its own
        // then follows that layer.
        const bool inheritsLayer =
            entity.layerId().isNull() || entity.layerId() == database.layerZero();
        traits.setLayer(inheritsLayer ? layer : entity.layerId());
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
    // An empty path means that this is the outermost walk, which gets a new budget; nested ones go
    // on spending the same one.
    explicit EnteredBlock(AcDbObjectId block) {
        if (path_.isEmpty()) {
            budget_ = {};
        }
        path_.push_back(block);
    }
    // Scopes nest, so the last entry is this object's own. A copy would remove an entry twice,
    // hence the deleted copying.
    ~EnteredBlock() { path_.pop_back(); }
    EnteredBlock(const EnteredBlock&) = delete;
    EnteredBlock& operator=(const EnteredBlock&) = delete;

    static bool isEntered(AcDbObjectId block) { return path_.contains(block); }
    static NestingBudget& budget() { return budget_; }

private:
    static inline AcDbObjectIdArray path_;
    static inline NestingBudget budget_;
};

/// DXF has no attribute without its block reference, so that becomes a plain text. Its fields begin
/// with those of a text.
void readText(const AcDbAttribute& attribute, AcDbText& text) {
    AcDbMemoryFiler fields;
    attribute.dwgOutFields(fields);
    text.dwgInFields(fields);
}

/// Takes a block apart for an explosion, which has neither transforms nor blocks.
class BlockWalker {
public:
    explicit BlockWalker(AcGiWorldDraw& draw) : draw_(draw), traits_(draw.subEntityTraits()) {}

    void walk(AcDbObjectId block, const AcGeMatrix3d& transform) {
        // The traits are captured here, before the walk starts to change them.
        walk(block, transform, InsertTraits(traits_));
    }

private:
    void walk(AcDbObjectId block, const AcGeMatrix3d& transform, const InsertTraits& inherited);
    void drawReference(const AcDbBlockReference& reference, const AcGeMatrix3d& transform);
    void drawCells(const AcDbMInsertBlock& insert, const AcGeMatrix3d& transform,
                   const InsertTraits& inherited);
    void drawCopy(const AcDbEntity& entity, const AcGeMatrix3d& transform);

    AcGiWorldDraw& draw_;
    AcGiSubEntityTraits& traits_;
};

void BlockWalker::walk(AcDbObjectId block, const AcGeMatrix3d& transform,
                       const InsertTraits& inherited) {
    const AcDbObjectPointer<AcDbBlockTableRecord> record(block);
    // Asked before the block is entered, or it would find its own mark. When A holds B and B holds
    // A, the inner A is left out and the rest of B is still drawn.
    if (!record || EnteredBlock::isEntered(block)) {
        return;
    }
    const EnteredBlock entered(block);
    for (const AcDbObjectId id : record->newIterator()) {
        // A spent budget stays spent, so the loops further out end at their next entity too and
        // the whole recursion unwinds.
        if (!EnteredBlock::budget().take()) {
            return;
        }
        const AcDbObjectPointer<AcDbEntity> entity(id);
        if (!entity || entity->visibility() != AcDb::kVisible) {
            continue;
        }
        // Has to come before drawReference, which reads these traits back as those of the
        // reference.
        inherited.applyFor(*entity, *id.database(), traits_);
        if (const auto* reference = asBlockReference(entity.get())) {
            drawReference(*reference, transform);
        } else {
            drawCopy(*entity, transform);
        }
    }
}

void BlockWalker::drawReference(const AcDbBlockReference& reference,
                                const AcGeMatrix3d& transform) {
    // Kept as a copy because walking the block overwrites the draw's traits, while the attributes
    // below still need those of the reference.
    const InsertTraits inherited(traits_);
    if (const auto* insert = AcDbMInsertBlock::cast(&reference)) {
        drawCells(*insert, transform, inherited);
    } else {
        walk(reference.blockTableRecord(), transform * reference.blockTransform(), inherited);
    }
    for (std::size_t index = 0; index < reference.attributeCount(); ++index) {
        const AcDbAttribute& attribute = reference.attributeAt(index);
        inherited.applyFor(attribute, *reference.database(), traits_);
        AcDbText text;
        readText(attribute, text);
        // An attribute is placed in the space that holds the reference, so the reference's own
        // block transform is not applied to it.
        drawCopy(text, transform);
    }
}

/// The spacings are not scaled.
void BlockWalker::drawCells(const AcDbMInsertBlock& insert, const AcGeMatrix3d& transform,
                            const InsertTraits& inherited) {
    const AcGeMatrix3d first = transform * insert.blockTransform();
    // Normalised axes keep the insert's rotation but drop its scale: at scale 2 and a column
    // spacing of 10, column 2 is shifted by 20, not 40.
    const AcGeVector3d toNextColumn = first.xAxis().normal() * insert.columnSpacing();
    const AcGeVector3d toNextRow = first.yAxis().normal() * insert.rowSpacing();
    for (int column = 0; column < insert.columns(); ++column) {
        for (int row = 0; row < insert.rows(); ++row) {
            const auto shift = AcGeMatrix3d::translation(toNextColumn * column + toNextRow * row);
            walk(insert.blockTableRecord(), shift * first, inherited);
        }
    }
}

void BlockWalker::drawCopy(const AcDbEntity& entity, const AcGeMatrix3d& transform) {
    std::unique_ptr<AcDbEntity> copy;
    if (entity.getTransformedCopy(transform, copy) == Acad::eOk && copy) {
        // An entity that the geometry does not take is asked to draw itself.
        if (!draw_.geometry().draw(*copy)) {
            copy->worldDraw(draw_);
        }
        return;
    }
    // The arcs of a polyline do not stretch, but single ones become ellipses.
    AcDbEntitySet pieces;
    // Reached when no copy could be made, as under a scale that differs by axis. The pieces are
    // lines and arcs, not polylines, so the recursion ends one level down. Entities of other
    // classes are left out.
    if (AcDbPolyline::cast(&entity) && entity.explode(pieces) == Acad::eOk) {
        for (const std::unique_ptr<AcDbEntity>& piece : pieces) {
            drawCopy(*piece, transform);
        }
    }
}

/// As a block reference draws its block. False where the draw takes no transforms.
bool drawNested(AcGiGeometry& geometry, AcDbObjectId block, const AcGeMatrix3d& transform) {
    // On false nothing has been drawn yet, so the caller can start afresh with BlockWalker.
    if (!geometry.pushModelTransform(transform)) {
        return false;
    }
    if (const AcDbObjectPointer<AcDbBlockTableRecord> record{block}) {
        for (const AcDbObjectId id : record->newIterator()) {
            if (const AcDbObjectPointer<AcDbEntity> entity{id}) {
                geometry.draw(*entity);
            }
        }
    }
    // Runs even if the block did not open, to balance the push.
    geometry.popModelTransform();
    return true;
}

}  // namespace

bool walkBlockDefinition(AcGiWorldDraw* worldDraw, AcGiViewportDraw* viewportDraw,
                         AcDbObjectId block, const AcGeMatrix3d& transform) {
    // The viewport draw wins if both are given. Without it worldDraw is dereferenced and must not
    // be null.
    if (viewportDraw) {
        return drawNested(viewportDraw->geometry(), block, transform);
    }
    if (!drawNested(worldDraw->geometry(), block, transform)) {
        BlockWalker(*worldDraw).walk(block, transform);
    }
    return true;
}
