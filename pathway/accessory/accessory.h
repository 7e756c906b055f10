#pragma once

#include <array>
#include <span>

#include "parts/part.h"
#include "store/variable_store.h"

class ZIRNPathwaySegment;

/// A part that sits on a pathway object, its host, without being in line with it: a label, chiefly.
/// It takes system, layer and colour from the host, which lists it among its attached accessories.
class ZIRNAccessory : public ZIRNPart {
public:
    ACRX_DECLARE_MEMBERS(ZIRNAccessory)

    ZIRNAccessory();
    /// From what `writeVariables` wrote.
    explicit ZIRNAccessory(const QVar2& variables);

    EntityKind entityKind() const override { return EntityKind::kAccessory; }

    /// A soft pointer: the host may be gone.
    AcDbObjectId hostId() const;
    void setHostId(AcDbObjectId id);
    /// Seats a label anew on a run that has moved or changed its size.
    void updateFromHost();
    bool canAcceptConnection() const override { return false; }

    AcGeVector3d getXDirection() const override;
    AcGeVector3d getReferenceDirection() const override;
    void setXDirection(const AcGeVector3d& direction) override;

    bool isEditable(AcGePoint3d& point, double tolerance, const AcGeVector3d& direction,
                    PartPick& pick, bool takePosition, bool testDistance) const override;
    /// False without a host.
    bool getConnectionInfo(const AcGePoint3d& point, const AcGeVector3d& direction,
                           ConnectionInfoEx& info) const override;

    // Product.

    ustr getDescriptionText() const override;
    virtual ustr getProductVariable1() const;
    void updateFromProductDatabase(LayerIdSet& done) override;
    void updateProductVariable() override {}
    void updateProductRecord() override {}
    void updateProductText() override {}

    // Variables. Those by plain id answer as the store does.

    const QVar2& variables() const;
    QVar2& writableVariables();
    const QVar2* variableStore() const override { return &variables_; }
    bool getVariableByte(std::int32_t id, std::uint8_t& value) const;
    bool getVariableInt16(std::int32_t id, std::int16_t& value) const;
    bool getVariableInt32(std::int32_t id, std::int32_t& value) const;
    bool getVariableText(std::int32_t id, std::span<char16_t> buffer) const;
    bool getVariableText(std::int32_t id, ustr& text) const;
    bool setVariableByte(std::int32_t id, std::uint8_t value);
    bool setVariableInt32(std::int32_t id, std::int32_t value);
    bool setVariableText(std::int32_t id, ustr text);
    void removeVariable(std::int32_t id);

    // Exchange with the libraries and with sections.

    int fillPartRecord(dwptype& record, int mode) const override;
    /// Its own, then those of its host that it has not written itself. False without a host.
    bool writeVariables(QVar2& store, PartStyleRecord* style = nullptr) const override;
    bool readVariables(const QVar2& store) override;

    // Drawing.

    bool invalidateCaches(int mode = 0) override;
    AcDbObjectId getKindLayerId(int kind) const override;
    void getDisplayTraits(za2optionstype& display, int displayKind,
                          PartLineStyles* styles = nullptr) const override;
    void fillDrawTraits(DrawTraitsTable& table) override;
    void buildBodyModel(gm_model& model, const ModelView& view,
                        const za2optionstype& options) const override;
    void buildViewModel(gm_model& model, const ModelView& view,
                        const za2optionstype& options) const override;
    /// Always solid, and for the editor's view direction.
    void drawSymbol(gm_model& model, const AcGeVector3d& viewDirection, int presentation,
                    const SymbolSettings& settings) const override;
    void drawAccessoryGraphics(AcGiWorldDraw* worldDraw, AcGiViewportDraw* viewportDraw,
                               RegenType regenType) override;

    // The host's operations.

    Acad::ErrorStatus transformBy(const AcGeMatrix3d& matrix) override;
    Acad::ErrorStatus getOsnapPoints(AcDb::OsnapMode mode, int marker, const AcGePoint3d& pickPoint,
                                     const AcGePoint3d& lastPoint,
                                     const AcGeMatrix3d& viewTransform,
                                     AcGePoint3dArray& snapPoints,
                                     AcDbIntArray& geometryIds) const override;
    using ZIRNPart::getGripPoints;
    Acad::ErrorStatus getGripPoints(AcGePoint3dArray& gripPoints, AcDbIntArray& snapModes,
                                    AcDbIntArray& geometryIds) const override;
    using ZIRNPart::moveGripPointsAt;
    Acad::ErrorStatus moveGripPointsAt(const AcDbIntArray& indices,
                                       const AcGeVector3d& offset) override;
    Acad::ErrorStatus explode(AcDbEntitySet& pieces) const override;
    void list() const override;
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;
    Acad::ErrorStatus dxfOutFields(AcDbDxfFiler& filer) const override;
    Acad::ErrorStatus dxfInFields(AcDbDxfFiler& filer) override;

protected:
    Acad::ErrorStatus writeFields(AcDbDwgFiler& filer, StreamLayout layout) const override;
    /// Members that are filed as variables: into the copy of the store that is written, and out of
    /// the store once it is read.
    virtual void saveToVariableStore(QVar2& filedStore) const;
    virtual void loadFromVariableStore();

private:
    void seatOnRoundRun(const ZIRNPathwaySegment& run);
    void seatOnRectangularRun(const ZIRNPathwaySegment& run);
    void turnAlong(const ZIRNPathwaySegment& run);

    AcGeVector3d xDirection_;
    AcDbObjectId hostId_;
    AcDbObjectId lineLayer_;  ///< Of `LayerKind::kSingleLine`, on which all its lines lie.
    QVar2 variables_;

    // Carried for the libraries.
    std::int16_t accessoryWord_ = 0;
    std::array<std::int16_t, 2> extraShorts_{};
};
