#include "platform/host/database/entities/block_reference.h"

#include <algorithm>
#include <cmath>

#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/database/entities/internal/field_filer.h"
#include "platform/host/database/entities/internal/listing.h"
#include "platform/host/database/entities/internal/pieces.h"
#include "platform/host/database/entities/internal/shapes.h"
#include "platform/host/database/open_object.h"
#include "platform/host/graphics/draw.h"

ACRX_DEFINE_HOST_CLASS(AcDbBlockReference, AcDbEntity, "INSERT");
ACRX_DEFINE_HOST_CLASS(AcDbMInsertBlock, AcDbBlockReference, "INSERT");

namespace {

/// Axes whose cosine is below this stand at a right angle.
constexpr double kSkewTolerance = 1e-9;

/// No attribute is filed in fewer bytes.
constexpr std::size_t kLeastAttributeSize = 100;

/// `length`, or `old` where the two differ only by rounding.
double steadied(double length, double old) {
    constexpr double kRounding = 1e-14;
    return std::abs(length - std::abs(old)) <= kRounding * length ? std::abs(old) : length;
}

}  // namespace

AcDbObjectIdArray AcDbBlockReference::contentIds() const {
    AcDbObjectPointer<AcDbBlockTableRecord> block(blockTableRecord());
    if (block && block->xrefDatabase()) {
        block.open(block->xrefDatabase()->modelSpaceId());
    }
    return block ? block->memberIds() : AcDbObjectIdArray{};
}

AcGePoint3d AcDbBlockReference::blockOrigin() const {
    const AcDbObjectPointer<AcDbBlockTableRecord> block(block_);
    return block ? block->origin() : AcGePoint3d::kOrigin;
}

Acad::ErrorStatus AcDbBlockReference::setScaleFactors(const AcGeScale3d& factors) {
    if (factors.sx == 0 || factors.sy == 0 || factors.sz == 0) {
        return Acad::eInvalidInput;
    }
    write(scale_) = factors;
    return Acad::eOk;
}

AcGeMatrix3d AcDbBlockReference::placement() const {
    const AcGeVector3d x = directionAt(rotation_);
    const AcGeVector3d z = normal();
    return AcGeMatrix3d::coordSystem(position_, x * scale_.sx, z.crossProduct(x) * scale_.sy,
                                     z * scale_.sz);
}

Acad::ErrorStatus AcDbBlockReference::setPlacement(const AcGeMatrix3d& matrix) {
    const AcGeVector3d x = matrix.xAxis().normal();
    const AcGeVector3d y = matrix.yAxis().normal();
    const AcGeVector3d z = matrix.zAxis().normal();
    const double volume = x.crossProduct(y).dotProduct(z);
    const double skew =
        std::max({std::abs(x.dotProduct(y)), std::abs(y.dotProduct(z)), std::abs(z.dotProduct(x))});
    if (!(skew <= kSkewTolerance) || volume == 0) {
        return Acad::eCannotScaleNonUniformly;
    }
    // A mirror image is told by a negative X scale, so that the normal keeps its side.
    const double hand = volume < 0 ? -1 : 1;
    setNormal(z);
    position_ = matrix.origin();
    scale_ = {hand * steadied(matrix.xAxis().length(), scale_.sx),
              steadied(matrix.yAxis().length(), scale_.sy),
              steadied(matrix.zAxis().length(), scale_.sz)};
    if (directionAt(rotation_) != x * hand) {
        rotation_ = (worldToPlane() * (x * hand)).convert2d().angle();
    }
    return Acad::eOk;
}

AcGeMatrix3d AcDbBlockReference::blockTransform() const {
    return placement() * AcGeMatrix3d::translation(-blockOrigin().asVector());
}

void AcDbBlockReference::appendAttribute(std::unique_ptr<AcDbAttribute> attribute) {
    if (attribute->layerId().isNull() && !layerId().isNull()) {
        attribute->setLayer(layerId());
    }
    write(attributes_).push_back(std::move(attribute));
}

template <class Change>
Acad::ErrorStatus AcDbBlockReference::passOn(Acad::ErrorStatus own, bool doSubents, Change change) {
    if (own == Acad::eOk && doSubents) {
        for (const auto& attribute : attributes_) {
            change(*attribute);
        }
    }
    return own;
}

Acad::ErrorStatus AcDbBlockReference::setLayer(AcDbObjectId layer, bool doSubents) {
    return passOn(AcDbEntity::setLayer(layer), doSubents,
                  [&](AcDbEntity& attribute) { attribute.setLayer(layer); });
}

Acad::ErrorStatus AcDbBlockReference::setLinetype(AcDbObjectId linetype, bool doSubents) {
    return passOn(AcDbEntity::setLinetype(linetype), doSubents,
                  [&](AcDbEntity& attribute) { attribute.setLinetype(linetype); });
}

Acad::ErrorStatus AcDbBlockReference::setColorIndex(int index, bool doSubents) {
    return passOn(AcDbEntity::setColorIndex(index), doSubents,
                  [&](AcDbEntity& attribute) { attribute.setColorIndex(index); });
}

Acad::ErrorStatus AcDbBlockReference::setLineWeight(AcDb::LineWeight weight, bool doSubents) {
    return passOn(AcDbEntity::setLineWeight(weight), doSubents,
                  [&](AcDbEntity& attribute) { attribute.setLineWeight(weight); });
}

bool AcDbBlockReference::worldDraw(AcGiWorldDraw& draw) {
    AcGiWorldGeometry& geometry = draw.geometry();
    const AcDbObjectIdArray content = contentIds();
    for (const AcGeMatrix3d& matrix : placements()) {
        if (draw.regenAbort() || !geometry.pushModelTransform(matrix)) {
            break;
        }
        for (const AcDbObjectId id : content) {
            if (const AcDbObjectPointer<AcDbEntity> entity{id}) {
                geometry.draw(*entity);
            }
        }
        geometry.popModelTransform();
    }
    for (const auto& attribute : attributes_) {
        geometry.draw(*attribute);
    }
    return true;
}

Acad::ErrorStatus AcDbBlockReference::getGeomExtents(AcDbExtents& extents) const {
    return AcDbEntity::getGeomExtents(extents);
}

Acad::ErrorStatus AcDbBlockReference::explode(AcDbEntitySet& pieces) const {
    const AcDbObjectPointer<AcDbBlockTableRecord> block(blockTableRecord());
    if (!block || block->isFromExternalReference()) {
        return Acad::eNotApplicable;
    }
    const AcGeMatrix3d matrix = blockTransform();
    AcDbEntitySet copies;
    for (const AcDbObjectId id : block->memberIds()) {
        const AcDbObjectPointer<AcDbEntity> entity(id);
        const Acad::ErrorStatus status =
            entity ? appendTransformed(*entity, matrix, copies) : entity.openStatus();
        if (status != Acad::eOk) {
            return status;
        }
    }
    std::ranges::move(copies, std::back_inserter(pieces));
    return Acad::eOk;
}

void AcDbBlockReference::list() const {
    AcDbEntity::list();
    listValue("Block", acdbSymbolName(block_));
    listValue("Position", position_);
    listValue("Scale", AcGePoint3d(scale_.sx, scale_.sy, scale_.sz));
    listAngle("Rotation", rotation_);
    for (const auto& attribute : attributes_) {
        listValue(attribute->tag().c_str(), attribute->textString());
    }
}

Acad::ErrorStatus AcDbBlockReference::transform(const AcGeMatrix3d& matrix) {
    return passOn(setPlacement(matrix * placement()), true,
                  [&](AcDbEntity& attribute) { attribute.transformBy(matrix); });
}

AcDbBlockReference::Points AcDbBlockReference::snaps(AcDb::OsnapMode mode,
                                                     const AcGeLine3d&) const {
    return mode == AcDb::kOsModeIns ? grips() : Points{};
}

AcDbBlockReference::Points AcDbBlockReference::grips() const {
    return {position_};
}

void AcDbBlockReference::file(FieldFiler& fields) {
    fields.hardPointer(block_);
    fields(position_, scale_, rotation_);
    fileExtrusion(fields);
    fields.length(attributes_, kLeastAttributeSize);
    AcDbDwgFiler& filer = fields.filer();
    for (auto& attribute : attributes_) {
        if (fields.isReading()) {
            attribute = std::make_unique<AcDbAttribute>();
        }
        filer.setFilerStatus(fields.isReading() ? attribute->dwgInFields(filer)
                                                : attribute->dwgOutFields(filer));
    }
}

void AcDbBlockReference::writeDxf(AcDbDxfFiler& filer) const {
    if (!block_.isValid() || block_.isErased()) {
        filer.setFilerStatus(Acad::eInvalidResBuf);
        return;
    }
    filer.writeSubclassMarker(dxfSubclass());
    if (!attributes_.empty()) {
        filer.writeBool(66, true);
    }
    filer.writeString(2, acdbSymbolName(block_));
    filer.writePoint3d(10, worldToPlane() * position_);
    filer.writeDouble(41, scale_.sx);
    filer.writeDouble(42, scale_.sy);
    filer.writeDouble(43, scale_.sz);
    filer.writeAngle(50, rotation_);
    writeGridGroups(filer);
    writeExtrusion(filer);

    // In DXF each attribute is a record of its own behind the reference, as is the end of the row.
    for (const auto& attribute : attributes_) {
        filer.writeString(0, "ATTRIB");
        attribute->dxfOutFields(filer);
    }
    if (!attributes_.empty()) {
        filer.writeString(0, "SEQEND");
        AcDbEntity::dxfOutFields(filer);
    }
}

AcDbMInsertBlock::AcDbMInsertBlock(const AcGePoint3d& position, AcDbObjectId block, int columns,
                                   int rows, double columnSpacing, double rowSpacing)
    : AcDbBlockReference(position, block),
      columns_(std::clamp(columns, 1, kMostCells)),
      rows_(std::clamp(rows, 1, kMostCells)),
      columnSpacing_(columnSpacing),
      rowSpacing_(rowSpacing) {}

std::vector<AcGeMatrix3d> AcDbMInsertBlock::placements() const {
    const AcGeMatrix3d first = blockTransform();
    const AcGeVector3d toNextColumn = first.xAxis().normal() * columnSpacing_;
    const AcGeVector3d toNextRow = first.yAxis().normal() * rowSpacing_;
    std::vector<AcGeMatrix3d> cells;
    for (int column = 0; column < columns_; ++column) {
        for (int row = 0; row < rows_; ++row) {
            cells.push_back(AcGeMatrix3d::translation(toNextColumn * column + toNextRow * row) *
                            first);
        }
    }
    return cells;
}

void AcDbMInsertBlock::writeGridGroups(AcDbDxfFiler& filer) const {
    // The grid of DXF does not follow a mirrored axis.
    const AcGeScale3d scale = scaleFactors();
    filer.writeInt32(70, columns_);
    filer.writeInt32(71, rows_);
    filer.writeDouble(44, scale.sx < 0 ? -columnSpacing_ : columnSpacing_);
    filer.writeDouble(45, scale.sy < 0 ? -rowSpacing_ : rowSpacing_);
}

Acad::ErrorStatus AcDbMInsertBlock::transform(const AcGeMatrix3d& matrix) {
    const AcGeScale3d before = scaleFactors();
    const Acad::ErrorStatus status = AcDbBlockReference::transform(matrix);
    columnSpacing_ *= std::abs(scaleFactors().sx / before.sx);
    rowSpacing_ *= std::abs(scaleFactors().sy / before.sy);
    return status;
}

void AcDbMInsertBlock::file(FieldFiler& fields) {
    AcDbBlockReference::file(fields);
    fields(columns_, rows_, columnSpacing_, rowSpacing_);
    fields.require(std::min(columns_, rows_) >= 1 && std::max(columns_, rows_) <= kMostCells);
}
