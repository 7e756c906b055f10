#pragma once

#include "platform/host/database/entities/text.h"

/// Shows a block definition or an xref at a place. Its grip is its position.
class AcDbBlockReference : public PlanarEntity {
public:
    ACRX_DECLARE_MEMBERS(AcDbBlockReference)

    AcDbBlockReference() = default;
    AcDbBlockReference(const AcGePoint3d& position, AcDbObjectId block)
        : block_(block), position_(position) {}

    AcDbObjectId blockTableRecord() const { return read(block_); }
    /// What it shows, in drawing order: the entities of the block, or of an xref's model space.
    AcDbObjectIdArray contentIds() const;

    AcGePoint3d position() const { return read(position_); }
    void setPosition(const AcGePoint3d& position) { write(position_) = position; }
    /// About the normal.
    double rotation() const { return read(rotation_); }
    void setRotation(double angle) { write(rotation_) = angle; }
    AcGeScale3d scaleFactors() const { return read(scale_); }
    /// `eInvalidInput` when a factor is 0.
    Acad::ErrorStatus setScaleFactors(const AcGeScale3d& factors);

    /// From the coordinates of the block, whose origin lands on the position, to the owner's.
    AcGeMatrix3d blockTransform() const;

    void appendAttribute(std::unique_ptr<AcDbAttribute> attribute);
    std::size_t attributeCount() const { return read(attributes_).size(); }
    const AcDbAttribute& attributeAt(std::size_t index) const { return *read(attributes_)[index]; }
    /// Needs the reference open for write, and holds as long as that.
    AcDbAttribute& editAttributeAt(std::size_t index) { return *write(attributes_)[index]; }

    // With `doSubents` the attributes follow.
    using AcDbEntity::setLayer;
    using AcDbEntity::setLinetype;
    Acad::ErrorStatus setLayer(AcDbObjectId layer, bool doSubents = true) override;
    Acad::ErrorStatus setLinetype(AcDbObjectId linetype, bool doSubents = true) override;
    Acad::ErrorStatus setColorIndex(int index, bool doSubents = true) override;
    Acad::ErrorStatus setLineWeight(AcDb::LineWeight weight, bool doSubents = true) override;

    bool worldDraw(AcGiWorldDraw& draw) override;
    Acad::ErrorStatus getGeomExtents(AcDbExtents& extents) const override;
    /// Into transformed copies of the block's entities, without the attributes. An xref refuses.
    Acad::ErrorStatus explode(AcDbEntitySet& pieces) const override;
    void list() const override;

protected:
    /// One matrix for each time that the block is shown.
    virtual std::vector<AcGeMatrix3d> placements() const { return {blockTransform()}; }
    /// The groups that a multiple insert adds.
    virtual void writeGridGroups(AcDbDxfFiler& /*filer*/) const {}
    virtual const char* dxfSubclass() const { return "AcDbBlockReference"; }

    Acad::ErrorStatus transform(const AcGeMatrix3d& matrix) override;
    Points snaps(AcDb::OsnapMode mode, const AcGeLine3d& sight) const override;
    Points grips() const override;
    void file(FieldFiler& fields) override;
    void writeDxf(AcDbDxfFiler& filer) const override;

private:
    AcGePoint3d blockOrigin() const;
    /// `matrix` carries the block's origin, as the point 0, to the position.
    Acad::ErrorStatus setPlacement(const AcGeMatrix3d& matrix);
    AcGeMatrix3d placement() const;
    /// Answers `own`, and if that is fine and `doSubents` set, changes each attribute too.
    template <class Change>
    Acad::ErrorStatus passOn(Acad::ErrorStatus own, bool doSubents, Change change);

    AcDbObjectId block_;
    AcGePoint3d position_;
    AcGeScale3d scale_;
    double rotation_ = 0;
    std::vector<std::unique_ptr<AcDbAttribute>> attributes_;
};

/// A block shown in columns along its X axis and rows along its Y axis. The spacings are in the
/// owner's units, whatever the scale. It cannot be exploded.
class AcDbMInsertBlock : public AcDbBlockReference {
public:
    ACRX_DECLARE_MEMBERS(AcDbMInsertBlock)

    /// The most columns, and the most rows.
    static constexpr int kMostCells = 1000;

    AcDbMInsertBlock() = default;
    /// The counts are brought between 1 and `kMostCells`.
    AcDbMInsertBlock(const AcGePoint3d& position, AcDbObjectId block, int columns, int rows,
                     double columnSpacing, double rowSpacing);

    int columns() const { return read(columns_); }
    int rows() const { return read(rows_); }
    double columnSpacing() const { return read(columnSpacing_); }
    double rowSpacing() const { return read(rowSpacing_); }

    Acad::ErrorStatus explode(AcDbEntitySet& /*pieces*/) const override {
        return Acad::eNotApplicable;
    }

private:
    std::vector<AcGeMatrix3d> placements() const override;
    void writeGridGroups(AcDbDxfFiler& filer) const override;
    const char* dxfSubclass() const override { return "AcDbMInsertBlock"; }
    Acad::ErrorStatus transform(const AcGeMatrix3d& matrix) override;
    void file(FieldFiler& fields) override;

    std::int32_t columns_ = 1;
    std::int32_t rows_ = 1;
    double columnSpacing_ = 0;
    double rowSpacing_ = 0;
};
