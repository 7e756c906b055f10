/*
 * Draws a revision mark as a block at the world's origin and places a rotated reference to it.
 * createMark first settles text, text style and layer data in mark_ and style_, then builds the
 * block, places it and writes the label data, as these steps read the two fields. When no
 * reference comes about, the block is erased again. replaceRevisionMark makes the successor the
 * same way and erases the old mark only after the new one can be read back as a revision mark.
 */
#include "annotations/labels/revision_mark.h"

#include <vector>

#include "annotations/labels/label_data.h"
#include "drawing/appending.h"
#include "drawing/block_maker.h"
#include "drawing/styles/text_style_handler.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/database/open_object.h"
#include "platform/libraries/ser/zirn_ser.h"

namespace {

constexpr std::size_t kLongestRevisionVariable = 20;

/// A mark at the text height `kHeight`, with its tip at the origin. It is symmetrical about the X
/// axis, and only what lies on the positive side is given.
struct Symbol {
    // Symbols are laid out for this height and scaled to that of the mark: at a text height of 3.5
    // the factor is 3.5 / 175 = 0.02, and a length of 700 becomes 14.
    static constexpr double kHeight = 175.0;

    /// From the tip to the back, which is closed by a line across.
    std::vector<AcGePoint2d> outline;
    /// The corner of a filled triangle at the tip; the origin for none.
    AcGePoint2d headCorner;
    double textCentre;
    /// Around the text; 0 for none.
    double circleRadius = 0;
};

std::optional<Symbol> symbolOf(int markType) {
    switch (markType) {
        case RevisionMarkType::kTriangleWithCircle:
            // The circle spans 525 - 150 = 375 to 675 on the axis, so it ends short of the back
            // line at 700.
            return Symbol{{{0, 0}, {700, 275}}, {255, 100}, 525, 150};
        case RevisionMarkType::kBlockArrow:
            return Symbol{{{0, 0}, {219, 219}, {219, 125}, {969, 125}}, {}, 390};
        case RevisionMarkType::kTriangle:
            return Symbol{{{0, 0}, {475, 275}}, {175, 100}, 320};
        case RevisionMarkType::kArrowHead:
            return Symbol{{}, {125, 150}, 400};
        default:
            return std::nullopt;
    }
}

void drawSymbol(BlockMaker& block, const Symbol& symbol, const CQmRevisionMark& mark) {
    const double scale = mark.textHeight / Symbol::kHeight;
    const auto upper = [&](AcGePoint2d at) { return AcGePoint3d(at.x * scale, at.y * scale, 0); };
    const auto lower = [&](AcGePoint2d at) { return upper({at.x, -at.y}); };

    const std::vector<AcGePoint2d>& outline = symbol.outline;
    for (std::size_t end = 1; end < outline.size(); ++end) {
        block.addLine(upper(outline[end - 1]), upper(outline[end]));
        block.addLine(lower(outline[end - 1]), lower(outline[end]));
    }
    if (!outline.empty()) {
        block.addLine(upper(outline.back()), lower(outline.back()));
    }
    if (symbol.circleRadius > 0) {
        block.addCircle({symbol.textCentre * scale, 0, 0}, symbol.circleRadius * scale);
    }
    if (symbol.headCorner.x > 0) {
        const AcGePoint3d head[] = {{}, upper(symbol.headCorner), lower(symbol.headCorner)};
        block.addSolid(head);
    }
    // The base line lies half a text height below the axis, which puts the middle of the text on
    // the axis. turnTexts relies on that.
    block.addText({symbol.textCentre * scale, -mark.textHeight / 2, 0}, mark.revisionVariable,
                  mark.textStyle, mark.textHeight, AcGeVector3d::kXAxis, AcDb::kTextCenter, false);
}

/// The drawing's style of that name, else its default one.
ustr availableTextStyle(const ustr& wanted) {
    const auto styles = createTextStyleHandler();
    const ustr name = styles->nameAt(styles->indexOf(wanted));
    return name.empty() ? styles->nameAt(styles->defaultIndex()) : name;
}

double angleInPlan(const AcGeVector3d& direction) {
    return AcGeVector3d::kXAxis.angleTo(direction, AcGeVector3d::kZAxis);
}

// A UCS axis clearly shorter than a unit vector counts as not set, and the text then follows the
// world's X axis.
double userAxisAngle() {
    constexpr double kShortestUsableAxis = 0.9;
    const AcGeVector3d axis = acdbWorkingDatabase()->ucsxdir();
    return axis.length() < kShortestUsableAxis ? 0.0 : angleInPlan(axis.normal());
}

/// Each about its middle, which lies on the block's X axis.
void turnTexts(const AcDbBlockReference& reference, double angle) {
    for (const AcDbObjectId id : reference.contentIds()) {
        if (const AcDbObjectPointer<AcDbText> text{id, AcDb::kForWrite, false, true}) {
            // The alignment point is on the base line, below the axis. Turning about it would
            // swing the text off the axis, hence the 0 for y.
            const AcGePoint3d middle(text->alignmentPoint().x, 0, 0);
            text->transformBy(AcGeMatrix3d::rotation(angle, AcGeVector3d::kZAxis, middle));
        }
    }
}

/// Copies of a mark share its block.
void eraseBlockUnlessUsed(AcDbObjectId id) {
    const AcDbObjectPointer<AcDbBlockTableRecord> block(id, AcDb::kForWrite);
    AcDbObjectIdArray references;
    // The status matters too: after a failed query an empty array would not prove that the block
    // is unused.
    if (block && block->getBlockReferenceIds(references) == Acad::eOk && references.isEmpty()) {
        block->erase();
    }
}

// Takes over the open reference. The block's id is read before the erasure, and the reference is
// closed before the block is examined, so that it no longer counts as a user.
void eraseMark(AcDbObjectPointer<AcDbBlockReference> reference) {
    const AcDbObjectId block = reference->blockTableRecord();
    reference->erase();
    reference.close();
    eraseBlockUnlessUsed(block);
}

}  // namespace

void RevisionMarkMaker::createMark(AcDbObjectId& id, const AcGePoint3d& position,
                                   const AcGeVector3d& direction, const CQmRevisionMark& mark) {
    mark_ = mark;
    mark_.revisionVariable = ustr(cutAtCharacter(mark.revisionVariable, kLongestRevisionVariable));
    mark_.textStyle = availableTextStyle(mark.textStyle);
    vyllayer_get_layer_rv(LayerClass::kRevisionMark, mark_.systemId, 0.0, mark_.revisionVariable,
                          style_);

    const AcDbObjectId block = buildBlock();
    id = block.isNull() ? AcDbObjectId() : place(block, position, angleInPlan(direction));
    if (id.isNull()) {
        eraseBlockUnlessUsed(block);
    } else {
        writeMarkData(id);
    }
}

AcDbObjectId RevisionMarkMaker::buildBlock() const {
    try {
        BlockMaker block({}, style_, true);
        // A type without a symbol leaves the block empty. It still has an id, so the mark is
        // placed all the same.
        if (const std::optional<Symbol> symbol = symbolOf(mark_.markType)) {
            drawSymbol(block, *symbol, mark_);
        }
        return block.blockId();
    } catch (int /*noBlock*/) {
        return {};
    }
}

AcDbObjectId RevisionMarkMaker::place(AcDbObjectId block, const AcGePoint3d& position,
                                      double rotation) const {
    auto reference = std::make_unique<AcDbBlockReference>(position, block);
    reference->setRotation(rotation);
    ExtraHelper(style_, true, true).applyStyle(reference.get());
    // The reference's rotation turns the text as well, so the text gets the difference. For a mark
    // at 90 degrees and a user axis at 0 it is turned by -90 in the block and reads at 0.
    turnTexts(*reference, userAxisAngle() - rotation);

    AcDbObjectId id;
    if (appendToCurrentSpace(reference.get(), id) != Acad::eOk) {
        return {};
    }
    reference.release();
    return id;
}

void RevisionMarkMaker::writeMarkData(AcDbObjectId reference) {
    mark_.systemTypeName = vylsystemtype_get_name(mark_.systemTypeId);
    mark_.systemName = ser_systemName(mark_.systemId);
    writeLabelDataById(reference, mark_);
}

bool replaceRevisionMark(AcDbEntity*& entity, const CQmRevisionMark& mark) {
    AcDbBlockReference* old = AcDbBlockReference::cast(entity);
    if (!old || !old->isWriteEnabled()) {
        return false;
    }
    AcGeVector3d direction = AcGeVector3d::kXAxis;
    direction.rotateBy(old->rotation(), AcGeVector3d::kZAxis);
    AcDbObjectId id;
    RevisionMarkMaker().createMark(id, old->position(), direction, mark);

    // Opened even on a locked layer, since a block that got no label data must be erased below.
    AcDbObjectPointer<AcDbBlockReference> successor(id, AcDb::kForWrite, false, true);
    if (!successor) {
        return false;
    }
    // On a locked layer, or without a system, the new block has not become a mark.
    if (!readRevisionObject(successor.get())) {
        eraseMark(std::move(successor));
        return false;
    }
    // eraseMark takes over the open old mark and closes it, so `old` must not be used afterwards.
    eraseMark(AcDbObjectPointer<AcDbBlockReference>(old));
    entity = successor.release();
    return true;
}
