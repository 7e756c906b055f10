#pragma once

#include <array>
#include <optional>
#include <vector>

#include "pathway/base/pathway_object.h"

/// Where a box stands and how large it is.
struct BoxFrame {
    AcGePoint3d centre;
    AcGeVector3d xDirection;
    AcGeVector3d up;
    double length = 0;  ///< Along the X direction.
    double width = 0;
    double height = 0;  ///< Along the up axis.
};

/// A distribution box: a node of a network into which any number of runs lead.
///
/// Its position is its centre. Port i belongs to connection i, and is made anew from that run
/// whenever the box is redimensioned. The type letter tells three kinds apart:
///
///     kDistributionBox   a cuboid, which a run must meet with its whole cross-section
///     kPipeEquipment     a cuboid for two runs, which meet it with their axes
///     kSewerDevice       a well, whose outline the shape library takes from the shape values
///
/// A box of any other letter can be neither picked nor fitted.
class ZIRNPathwayBox : public ZIRNPathwayObject {
public:
    ACRX_DECLARE_MEMBERS(ZIRNPathwayBox)

    enum class Axis { kLength, kWidth, kHeight };

    /// No grip makes a dimension smaller.
    static constexpr double kSmallestDraggedSize = 50;

    ZIRNPathwayBox();

    EntityKind entityKind() const override { return EntityKind::kBox; }

    // Geometry.

    BoxFrame getBoxFrame() const;
    void setLength(double length);
    void setWidth(double width);
    void setHeight(double height);
    /// Both are the direction of the length.
    AcGeVector3d getXDirection() const override;
    AcGeVector3d getReferenceDirection() const override;
    /// Takes the vector as it is.
    void setXDirection(const AcGeVector3d& direction) override;
    /// Width and height, as a rectangle.
    SizeTriple getDuctSize() const override;
    /// To the nearest of the twelve edges.
    bool snapPoint(const AcGePoint3d& point, AcGePoint3d& snapped) const override;

    /// Half the dimension that is most nearly parallel to the direction, were the box upright.
    double halfExtentAlong(const AcGeVector3d& direction) const;
    double getTopLevel(const AcGePoint3d& point,
                       const IViewTransformationHelper& view) const override;
    double getCenterLevel(const AcGePoint3d& point,
                          const IViewTransformationHelper& view) const override;
    double getBottomLevel(const AcGePoint3d& point,
                          const IViewTransformationHelper& view) const override;

    // Ports and neighbours.

    int getPortCount() const override;
    /// A box without ports answers its own frame. Else a wrong index throws a `BoundsError`.
    Port getPort(int index, bool withoutReduction = false) const override;
    int findNearestPort(const AcGePoint3d& point,
                        int systemType = SystemType::kNone) const override;
    int getConnectionInfos(PortArray& ports) const override;
    /// Ports that bring no neighbour of their own go to the end, until the box next changes.
    int rebuildConnections(const PortArray& ports) override;
    bool canAcceptConnection() const override;
    /// The new port lies at the centre until the box is redimensioned. False, with nothing changed,
    /// when the list refuses the id.
    virtual bool connectInDirection(AcDbObjectId id, const AcGeVector3d& direction);
    bool removeConnection(AcDbObjectId id) override;

    /// Moves `point` along a run that leaves in `direction` to where that run meets the box. False,
    /// with the point as it was, when it does not. A well takes any run.
    bool fitPointToBox(AcGePoint3d& point, const AcGeVector3d& direction, const AcGeVector3d& up,
                       double runWidth, double runHeight) const;
    bool portsFitBox() const;
    /// Moves the near end of each run onto the box. False when one does not fit, or ends off the
    /// wall and lies on a locked layer: that one stays where it is, and the others are fitted all
    /// the same.
    bool redimension(bool align = false) override;

    // Picking.

    /// A box that is full is left alone, unless `testDistance`.
    bool isEditable(AcGePoint3d& point, double tolerance, const AcGeVector3d& direction,
                    PartPick& pick, bool takePosition, bool testDistance) const override;
    bool isNearLine(const AcGePoint3d& point, double tolerance,
                    const AcGeVector3d& direction) const override;
    bool getConnectionInfo(const AcGePoint3d& point, const AcGeVector3d& direction,
                           ConnectionInfoEx& info) const override;

    // Product and texts.

    bool hasProductCode(bool flag = false) const override;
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

    // Grips: the centre, the middles of the six faces, then the ports, which cannot be dragged. The
    // form with grip data offers the centre alone.

    /// The middles of the two faces across that axis, the positive one first.
    std::array<AcGePoint3d, 2> sizeGripPoints(Axis axis) const;
    /// How far a dragged grip goes along `outwards`; at most back to the opposite face.
    static double gripTravel(const AcGePoint3d& grip, const AcGePoint3d& opposite,
                             const AcGeVector3d& offset, const AcGeVector3d& outwards);
    Acad::ErrorStatus getGripPoints(AcGePoint3dArray& gripPoints, AcDbIntArray& snapModes,
                                    AcDbIntArray& geometryIds) const override;
    Acad::ErrorStatus getGripPoints(AcDbGripDataArray& grips, double viewUnitSize, int gripSize,
                                    const AcGeVector3d& viewDirection, int flags) const override;
    Acad::ErrorStatus moveGripPointsAt(const AcDbIntArray& indices,
                                       const AcGeVector3d& offset) override;
    /// The first grip's data point to its index, an `int`; null stands for the centre.
    Acad::ErrorStatus moveGripPointsAt(const AcDbVoidPtrArray& appData, const AcGeVector3d& offset,
                                       int flags) override;

    // The host's other operations.

    Acad::ErrorStatus transformBy(const AcGeMatrix3d& matrix) override;
    void list() const override;
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;
    Acad::ErrorStatus dxfOutFields(AcDbDxfFiler& filer) const override;
    Acad::ErrorStatus dxfInFields(AcDbDxfFiler& filer) override;

protected:
    Acad::ErrorStatus writeFields(AcDbDwgFiler& filer, StreamLayout layout) const override;
    void forgetConnectionAt(int position) override;
    KeptPorts presentPorts() const override;
    void takePorts(KeptPorts kept) override;

private:
    bool isCuboid() const;
    bool isWell() const;
    std::vector<std::int16_t> wellShape() const;
    AcGeVector3d directionOf(Axis axis) const;
    double& dimension(Axis axis);
    double dimension(Axis axis) const;
    /// Where a line first meets the outline, which is taken `margin` larger.
    std::optional<AcGePoint3d> firstHit(const AcGePoint3d& point, const AcGeVector3d& direction,
                                        double margin) const;
    /// The opposite face stays. Answers how far the centre has moved.
    AcGeVector3d dragFace(int grip, const AcGeVector3d& offset);
    /// Each port then names the connection of its own number.
    void resizePorts(int count);
    void fillRecordPorts(dwptype& record, int mode) const;

    std::int16_t subtype_ = 0;  ///< As the product data define it. Not filed.
    AcGeVector3d xDirection_;
    std::vector<PortPlacement> ports_;
    double length_ = 0;
    double width_ = 0;
    double height_ = 0;
};
