/*
 * Creates an empty anonymous block first and then fills it one entity at a time, reopening the
 * block by its id for each. Positions are shifted by the base point before they are stored, so a
 * reference inserted at that base point shows the symbol where its world coordinates put it. The
 * maker's style goes to members without one of their own and to the inserted reference.
 */
#include "drawing/block_maker.h"

#include "drawing/appending.h"
#include "drawing/text/text_conversion.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/database/entities/circle.h"
#include "platform/host/database/entities/hatch.h"
#include "platform/host/database/entities/line.h"

namespace {

// Centred modes need no change, since such text keeps its place when it is turned round its own
// point.
AcDb::TextHorzMode opposite(AcDb::TextHorzMode mode) {
    switch (mode) {
        case AcDb::kTextLeft:
            return AcDb::kTextRight;
        case AcDb::kTextRight:
            return AcDb::kTextLeft;
        default:
            return mode;
    }
}

}  // namespace

// Afterwards blockId_ names a block in the table; otherwise an int has been thrown and there is no
// maker. The block table is opened for write because the new record is added to it here.
BlockMaker::BlockMaker(const AcGePoint3d& base, const vyllayerinfotype& style, bool useContinuous)
    : base_(base.asVector()), style_(style, useContinuous, /*requireProject=*/true) {
    const AcDbDatabase* database = acdbWorkingDatabase();
    const AcDbObjectPointer<AcDbBlockTable> table(
        database ? database->blockTableId() : AcDbObjectId(), AcDb::kForWrite);
    if (!table) {
        throw kNoBlockTable;
    }
    const auto block = acdbNewObject<AcDbBlockTableRecord>();
    block->setName(kAnonymousBlockName);
    if (table->add(blockId_, block.get()) != Acad::eOk) {
        throw kNoBlockRecord;
    }
}

// Takes over the entity whatever the result. Coordinates are stored as given, so a caller must
// already have subtracted the base, as the add methods do.
bool BlockMaker::appendEntity(std::unique_ptr<AcDbEntity> entity, const ExtraHelper* style) {
    const AcDbObjectPointer<AcDbEntity> member(entity.release());
    (style ? *style : style_).applyStyle(member.get());
    const AcDbObjectPointer<AcDbBlockTableRecord> block(blockId_, AcDb::kForWrite);
    return member && block && block->appendAcDbEntity(member.get()) == Acad::eOk;
}

bool BlockMaker::addLine(const AcGePoint3d& start, const AcGePoint3d& end,
                         const ExtraHelper* style) {
    // With a base of (100, 50, 0), a start at (110, 50, 0) is stored as (10, 0, 0).
    return appendEntity(std::make_unique<AcDbLine>(start - base_, end - base_), style);
}

bool BlockMaker::addCircle(const AcGePoint3d& centre, double radius) {
    return appendEntity(std::make_unique<AcDbCircle>(centre - base_, AcGeVector3d::kZAxis, radius));
}

bool BlockMaker::addText(const AcGePoint3d& position, std::u16string_view text,
                         std::u16string_view textStyle, double height,
                         const AcGeVector3d& direction, AcDb::TextHorzMode mode, bool mirror) {
    const AcDbObjectId styleId =
        acdbSymbolId(blockId_.database()->textStyleTableId(), wideToAstr(textStyle));
    // Measuring about Z gives the full turn: direction (0, 1, 0) gives 90 degrees and (0, -1, 0)
    // gives 270, not 90 again.
    const double rotation = AcGeVector3d::kXAxis.angleTo(direction, AcGeVector3d::kZAxis);
    auto entity =
        std::make_unique<AcDbText>(position - base_, wideToAstr(text), styleId, height, rotation);
    // Mirroring in both X and Y equals half a turn about the alignment point, which would send
    // left-aligned text off to the other side. Swapping left and right brings it back over the
    // same stretch.
    entity->setHorizontalMode(mirror ? opposite(mode) : mode);
    // Text that is not left-aligned is placed by its alignment point rather than its position, so
    // both get the same point.
    entity->setAlignmentPoint(position - base_);
    entity->mirrorInX(mirror);
    entity->mirrorInY(mirror);
    return appendEntity(std::move(entity));
}

bool BlockMaker::addSolid(std::span<const AcGePoint3d> points) {
    // The first point supplies the elevation below, so there must be one.
    if (points.empty()) {
        return false;
    }
    AcDbHatch::Loop outline;
    for (const AcGePoint3d& point : points) {
        // The outline is flat: the Z of the later points is dropped.
        outline.push_back({(point - base_).convert2d()});
    }
    auto hatch = std::make_unique<AcDbHatch>();
    hatch->setElevation(points.front().z);
    hatch->appendLoop(std::move(outline));
    return appendEntity(std::move(hatch));
}

bool BlockMaker::insertReference(const AcGePoint3d& position) {
    const auto reference = acdbNewObject<AcDbBlockReference>(position, blockId_);
    style_.applyStyle(reference.get());
    return appendToCurrentSpaceAndClose(reference.get()) == Acad::eOk;
}
