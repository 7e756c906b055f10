#pragma once

#include "drawing/styles/extra_helper.h"
#include "platform/host/database/entities/text.h"

#include <memory>
#include <span>
#include <string_view>

/// Builds a symbol as an anonymous block of the working database, in the style of one record.
/// Points are given in world coordinates; the base point becomes the block's origin.
class BlockMaker {
public:
    // What the constructor throws.
    static constexpr int kNoBlockTable = -100;
    static constexpr int kNoBlockRecord = -101;

    /// The record must outlive the maker. It is applied only in a drawing with a project.
    BlockMaker(const AcGePoint3d& base, const vyllayerinfotype& style, bool useContinuous);

    AcDbObjectId blockId() const { return blockId_; }

    /// An entity in the block's coordinates. With `style` it takes that one instead.
    bool appendEntity(std::unique_ptr<AcDbEntity> entity, const ExtraHelper* style = nullptr);

    bool addLine(const AcGePoint3d& start, const AcGePoint3d& end,
                 const ExtraHelper* style = nullptr);
    bool addCircle(const AcGePoint3d& centre, double radius);
    /// `mirror` turns the text round within its place, so that it reads from the other side. An
    /// unknown text style gives the drawing's default.
    bool addText(const AcGePoint3d& position, std::u16string_view text,
                 std::u16string_view textStyle, double height, const AcGeVector3d& direction,
                 AcDb::TextHorzMode mode, bool mirror);
    /// A filled polygon. Its elevation is the Z of the first point, whatever that of the base.
    bool addSolid(std::span<const AcGePoint3d> points);

    /// Into the current space.
    bool insertReference(const AcGePoint3d& position);

private:
    AcDbObjectId blockId_;
    AcGeVector3d base_;
    ExtraHelper style_;
};
