#pragma once

#include "pathway/base/pathway_object.h"
#include "platform/libraries/duc/zirn_duc.h"

/// What the shape values of an angle component say of its two legs. A round one has no height and
/// no widths.
struct AngleDimensions {
    double height = 0;
    std::array<double, 2> widths{};  ///< By port.
    std::array<double, 2> legs{};
};

/// A part with two ports that sits in a run: a valve, a damper, a silencer.
///
/// Its ports are not kept but follow from its place and its length. Port 0 faces against the X
/// direction and port 1 along it; of an angle component, port 0 faces along X and port 1 upwards.
/// Which neighbour is at which port follows from where the neighbours stand.
class ZIRNPathwayComponent : public ZIRNPathwayObject {
public:
    ACRX_DECLARE_MEMBERS(ZIRNPathwayComponent)

    static constexpr float kNoSetting = -99999.9f;

    /// How far the body reaches from the position; neither is negative.
    struct VerticalReach {
        double above = 0;
        double below = 0;
    };

    /// The creator gives it its type letter.
    ZIRNPathwayComponent();
    /// From what `writeVariables` wrote.
    explicit ZIRNPathwayComponent(const QVar2& variables);

    EntityKind entityKind() const override { return EntityKind::kComponent; }

    // Geometry.

    /// Both are the axis of the flow.
    AcGeVector3d getXDirection() const override;
    AcGeVector3d getReferenceDirection() const override;
    /// Takes the vector as it is.
    void setXDirection(const AcGeVector3d& direction) override;
    SizeTriple getDuctSize() const override;
    void setDuctSize(SizeTriple size) override;
    /// The length goes from port to port; of an angle component, from its position to either port.
    ComponentDimensions getDimensions() const;
    /// Its ports stand at a right angle, like those of a corner valve.
    bool isAngleComponent() const;
    AngleDimensions angleDimensions() const;

    VerticalReach getVerticalExtents(const IViewTransformationHelper& view) const;
    double getTopLevel(const AcGePoint3d& point,
                       const IViewTransformationHelper& view) const override;
    double getCenterLevel(const AcGePoint3d& point,
                          const IViewTransformationHelper& view) const override;
    double getBottomLevel(const AcGePoint3d& point,
                          const IViewTransformationHelper& view) const override;

    // Ports and neighbours.

    int getPortCount() const override { return 2; }
    Port getPort(int index, bool withoutReduction = false) const override;
    int findNearestPort(const AcGePoint3d& point,
                        int systemType = SystemType::kNone) const override;
    /// Both ports are reported free unless the component has two neighbours.
    int getConnectionInfos(PortArray& ports) const override;
    /// Changes nothing.
    int rebuildConnections(const PortArray& ports) override;
    bool canAcceptConnection() const override;
    /// Also turns the axis of the flow to that direction.
    virtual bool connectInDirection(AcDbObjectId id, const AcGeVector3d& direction);
    /// The reductions of both ports go with it.
    bool removeConnection(AcDbObjectId id) override;
    /// A component keeps its size: always false.
    bool redimension(bool align = false) override;

    // Picking.

    /// A component with both its neighbours is left alone, unless `testDistance`.
    bool isEditable(AcGePoint3d& point, double tolerance, const AcGeVector3d& direction,
                    PartPick& pick, bool takePosition, bool testDistance) const override;
    bool getConnectionInfo(const AcGePoint3d& point, const AcGeVector3d& direction,
                           ConnectionInfoEx& info) const override;

    // Product and texts.

    /// The position of a valve or damper; `kNoSetting` when it has none.
    float settingValue() const;
    void setPercentValue(float percent) override;
    /// Whether the product tables know it as a valve.
    bool hasValveData() const;
    bool hasProductCode(bool flag = false) const override;
    bool hasProductCodeForType() const override;
    bool lacksProductCode() const override;
    astr getProductName() const override;
    ustr getProductVariable1() const override;
    ustr getDescriptionText() const override;
    bool formatPropertyValue(PropertyCode code, ustr& text,
                             const PropertyFormat& format = {}) const override;

    int fillPartRecord(dwptype& record, int mode) const override;
    int applyPartRecord(const dwptype& record, int mode) override;
    bool writeVariables(QVar2& store, PartStyleRecord* style = nullptr) const override;
    bool readVariables(const QVar2& store) override;

    // Drawing.

    void buildBodyModel(gm_model& model, const ModelView& view,
                        const za2optionstype& options) const override;
    void buildViewModel(gm_model& model, const ModelView& view,
                        const za2optionstype& options) const override;
    void drawSymbol(gm_model& model, const AcGeVector3d& viewDirection, int presentation,
                    const SymbolSettings& settings) const override;

    // The host's operations.

    /// MIRROR turns the up axis over, but for angle components and labels.
    Acad::ErrorStatus transformBy(const AcGeMatrix3d& matrix) override;
    using ZIRNPathwayObject::getGripPoints;
    Acad::ErrorStatus getGripPoints(AcGePoint3dArray& gripPoints, AcDbIntArray& snapModes,
                                    AcDbIntArray& geometryIds) const override;
    void list() const override;
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;
    Acad::ErrorStatus dxfOutFields(AcDbDxfFiler& filer) const override;
    Acad::ErrorStatus dxfInFields(AcDbDxfFiler& filer) override;

protected:
    Acad::ErrorStatus writeFields(AcDbDwgFiler& filer, StreamLayout layout) const override;
    KeptPorts presentPorts() const override;
    /// Of two, that with the thicker insulation. A component with insulation of its own has none.
    AcDbObjectId insulationCarrier() const override;

private:
    /// What the libraries need to know the shape. A full record asks for these answers itself.
    void fillRecordShape(dwptype& record) const;
    void fillRecordPorts(dwptype& record) const;
    /// With the product's model and what the neighbours add to the ports.
    void completeForDrawing(dwptype& record) const;

    float setting_ = kNoSetting;
    AcGeVector3d xDirection_;
    SizeTriple size_{0, 1, 1};
};
