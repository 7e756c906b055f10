#pragma once

#include <vector>

#include "pathway/base/pathway_object.h"

class AcGePlane;
struct FittingCalculationRecord;
struct FittingGeometryRecord;

/// A fitting: where a run ends, bends, branches or changes its size. The `PartType` tells which.
///
/// Its ports are data. An ordinary connector has one for each neighbour, in the order of the
/// connection list, and takes its type from them. One that is *type-locked* keeps its type and its
/// ports, which neighbours fill and free.
///
/// Connecting only records a neighbour. It is `redimension` that gives the fitting its shape and
/// brings the ends of its runs onto its ports.
class ZIRNPathwayConnector : public ZIRNPathwayObject {
public:
    ACRX_DECLARE_MEMBERS(ZIRNPathwayConnector)

    /// Of the reduction length and the bend's R/D: the catalogue decides.
    static constexpr std::int16_t kNotSet = -1;

    ZIRNPathwayConnector();
    ZIRNPathwayConnector(const AcGePoint3d& position, const AcGeVector3d& direction, char partType,
                         const SizeRecord* sizeRecord = nullptr);
    /// From what `writeVariables` wrote.
    explicit ZIRNPathwayConnector(const QVar2& variables);

    EntityKind entityKind() const override { return EntityKind::kConnector; }

    // What kind of fitting it is.

    /// Within the type, as the product data define it.
    std::int16_t subtype() const;
    void setSubtype(int subtype);
    std::int16_t reductionLength() const;
    void setReductionLength(int length);
    /// The radius of a bend's centre line, in diameters. Connecting and disconnecting unset it.
    double bendRdCoefficient() const;
    bool setBendRdCoefficient(double coefficient);
    bool isTypeLocked() const;
    void setTypeLocked(bool locked);

    SizeTriple getDuctSize() const override;
    void setDuctSize(SizeTriple size) override;
    /// For texts: its own, or that of its first port where it has none, as a manifold.
    SizeTriple sizeToShow() const;
    /// Clears the subtype too.
    void setSizeRecord(const SizeRecord* record) override;

    // Geometry.

    AcGeVector3d getXDirection() const override;
    /// Takes the vector as it is.
    void setXDirection(const AcGeVector3d& direction) override;
    /// Type-locked the X direction, else that of the first port.
    AcGeVector3d getReferenceDirection() const override;
    /// The first two axes of a bend run along its legs, so they need not be perpendicular.
    void getLocalFrame(AcGePoint3d& origin, AcGeVector3d& xAxis, AcGeVector3d& yAxis,
                       AcGeVector3d& zAxis) const override;
    /// The position of a bend lies outside its body; its centre point lies inside.
    bool getCenterPoint(AcGePoint3d& point) const override;
    /// To the centre line of a round bend.
    bool snapPoint(const AcGePoint3d& point, AcGePoint3d& snapped) const override;

    /// Of the solid body with its insulation. False when there is no body.
    bool bodyExtents(AcGePoint3d& minimum, AcGePoint3d& maximum) const;
    /// Appends the eight corners of that box.
    bool bodyExtentCorners(AcGePoint3dArray& corners) const;
    double getTopLevel(const AcGePoint3d& point,
                       const IViewTransformationHelper& view) const override;
    double getBottomLevel(const AcGePoint3d& point,
                          const IViewTransformationHelper& view) const override;

    // Ports and neighbours.

    int getPortCount() const override;
    /// A connector without ports answers for its position, whatever the index.
    Port getPort(int index, bool withoutReduction = false) const override;
    int findNearestPort(const AcGePoint3d& point,
                        int systemType = SystemType::kNone) const override;
    int getConnectionInfos(PortArray& ports) const override;
    int rebuildConnections(const PortArray& ports) override;
    /// From the position to where that port's run ends, in whole millimetres; 0 for no port.
    int portReach(int index) const;

    bool canAcceptConnection() const override;
    /// Adds a port at that point for the neighbour, and leaves the type alone; false for an id that
    /// the list refuses. A type-locked connector gives it the nearest free port instead, if there
    /// is one, and answers false either way.
    virtual bool connectInDirection(AcDbObjectId id, const AcGePoint3d& point,
                                    const AcGeVector3d& direction, SizeTriple size);
    /// Adds a port that is yet to be placed, and updates the type. False, with nothing changed,
    /// when the connector is type-locked or the list refuses the id.
    virtual bool connectAtPoint(AcDbObjectId id, const AcGeVector3d& direction);
    bool removeConnection(AcDbObjectId id) override;
    /// Both leave a type-locked connector alone.
    void updateTypeLetter();
    /// Brings the straight pair of three ports to the front, with their neighbours. True when
    /// ports have changed places.
    bool orderTeePorts();

    // Fitting it to its neighbours.

    /// Always true. Of a fitting that is in order already it changes nothing.
    bool redimension(bool align = false) override;
    /// Gives a label that sits on a run the product for the run's size.
    void refitOnSegment();

    // Picking.

    bool isEditable(AcGePoint3d& point, double tolerance, const AcGeVector3d& direction,
                    PartPick& pick, bool takePosition, bool testDistance) const override;
    bool isNearLine(const AcGePoint3d& point, double tolerance,
                    const AcGeVector3d& direction) const override;
    /// A type-locked connector describes the port that is nearest to the line of sight.
    bool getConnectionInfo(const AcGePoint3d& point, const AcGeVector3d& direction,
                           ConnectionInfoEx& info) const override;

    // Product and texts.

    bool hasProductCode(bool flag = false) const override;
    bool lacksProductCode() const override { return !hasProductCode(); }
    ustr getProductVariable1() const override;
    ustr getProductText() const override;
    ustr getDescriptionText() const override;
    ustr getSerieProductText() const override;
    int reloadSerieData() override;
    void updateProductVariable() override;
    void updateProductRecord() override;
    void updateProductText() override;
    bool formatPropertyValue(PropertyCode code, ustr& text,
                             const PropertyFormat& format = {}) const override;
    /// Adds the fitting's content, and the fitting itself when it is an open end.
    void collectForSection(VolumeTotals& totals) const override;

    int fillPartRecord(dwptype& record, int mode) const override;
    int applyPartRecord(const dwptype& record, int mode) override;
    bool writeVariables(QVar2& store, PartStyleRecord* style = nullptr) const override;
    bool readVariables(const QVar2& store) override;

    // Drawing.

    /// Whether the serie is drawn unbroken, whatever its system's linetype.
    bool isDrawnContinuous() const;
    void getDisplayTraits(za2optionstype& display, int displayKind,
                          PartLineStyles* styles = nullptr) const override;
    void getDrawLinetype(PartLineStyles& styles) const override;
    /// Describes the fitting to the shape library. Both pointers may be null.
    void fillFittingRecord(FittingGeometryRecord& fitting, const dwptype* record,
                           const AcGeVector3d* viewDirection) const;
    void buildBodyModel(gm_model& model, const ModelView& view,
                        const za2optionstype& options) const override;
    void buildViewModel(gm_model& model, const ModelView& view,
                        const za2optionstype& options) const override;
    void drawSymbol(gm_model& model, const AcGeVector3d& viewDirection, int presentation,
                    const SymbolSettings& settings) const override;

    // The host's operations. Every grip moves the whole fitting.

    Acad::ErrorStatus transformBy(const AcGeMatrix3d& matrix) override;
    Acad::ErrorStatus getGripPoints(AcGePoint3dArray& gripPoints, AcDbIntArray& snapModes,
                                    AcDbIntArray& geometryIds) const override;
    Acad::ErrorStatus getGripPoints(AcDbGripDataArray& grips, double viewUnitSize, int gripSize,
                                    const AcGeVector3d& viewDirection, int flags) const override;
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
    struct Geometry;
    struct Neighbour;

    /// What records carry for a connector that has never had a connection.
    static constexpr double kBendRdWhenAbsent = 1;
    /// Added to a collar's subtype in records, when `fourthByte` asks for its other form.
    static constexpr std::int16_t kOtherCollarForm = 10;

    bool appendPort(AcDbObjectId id, const PortPlacement& port);
    void fillNearestFreePort(AcDbObjectId id, const AcGePoint3d& point);
    void exchangePorts(int first, int second);
    void renumberPorts();
    /// -1 when that connection has none.
    int portOfConnection(int connectionIndex) const;
    /// Null for a free port.
    AcDbObjectId neighbourAtPort(int port) const;
    /// A bend that has both its ports.
    bool hasTwoLegs() const;

    // These open the neighbours in the transaction of `redimension`.
    void fitToNeighbours();
    void alignToSingleSegment(Geometry& fitted) const;
    void takePortSizesFromNeighbours(Geometry& fitted) const;
    Neighbour readNeighbour(int connectionIndex) const;
    void stretchNeighbours(const std::vector<Neighbour>& neighbours);

    void fillCalculation(FittingCalculationRecord& calculation, const Geometry& fitted,
                         const std::vector<Neighbour>& neighbours) const;
    void takeCalculatedProduct(const FittingCalculationRecord& calculation,
                               const std::vector<Neighbour>& neighbours);
    Geometry geometry() const;
    void setGeometry(const Geometry& geometry);

    std::int16_t subtypeInRecord(int mode) const;
    std::vector<PortReduction> reductionsOfRecord(const dwptype& record) const;
    void applyRecordPorts(const dwptype& record);
    void applyReductionsOfPredefinedPorts(const dwptype& record);
    void fillFittingPorts(FittingGeometryRecord& fitting) const;

    void convertLegacySubtype();
    /// Bare ports and reductions with the sizes that follow from the runs. A port whose neighbour
    /// is no run, or does not open, has the fitting's own.
    KeptPorts migrateLegacyPorts() const;

    SizeTriple size_;
    std::vector<PortPlacement> ports_;
    std::int16_t subtype_ = 0;
    AcGeVector3d xDirection_{1, 0, 0};
    std::int16_t reductionLength_ = kNotSet;
    /// Until the next fit, the legs of what is left of a branch say nothing of a bend's radius. Not
    /// filed.
    bool hasLegsOfBranch_ = false;
};

/// The points that lie farthest in front of the plane and behind it, the first of equals. Without
/// points both stay as they are.
void extremePointsAlongPlane(const AcGePoint3dArray& points, const AcGePlane& plane,
                             AcGePoint3d& highest, AcGePoint3d& lowest);
