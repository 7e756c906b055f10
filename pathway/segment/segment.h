#pragma once

#include <optional>

#include "pathway/base/pathway_object.h"

class AcGeLine3d;
class PartDwp;

/// A straight run of duct or pipe.
///
/// Its position is its middle and its direction the side that is up. Port 0 lies at the start and
/// port 1 at the end. The connection list does not say which neighbour is at which end; `isAtStart`
/// does.
class ZIRNPathwaySegment : public ZIRNPathwayObject {
public:
    ACRX_DECLARE_MEMBERS(ZIRNPathwaySegment)

    static constexpr int kStartPort = 0;
    static constexpr int kEndPort = 1;
    /// No run is drawn shorter, and no moved end makes it so: the kept end gives way.
    static constexpr double kShortestLength = 1;

    ZIRNPathwaySegment();
    /// Points that all but coincide give the shortest run along X.
    ZIRNPathwaySegment(const AcGePoint3d& from, const AcGePoint3d& to, const AcGeVector3d& normal);
    /// From what `writeVariables` wrote.
    explicit ZIRNPathwaySegment(const QVar2& variables);

    EntityKind entityKind() const override { return EntityKind::kSegment; }
    EntityPose pose() const override;

    // Geometry.

    /// The length as stored, which may be below the shortest.
    double lengthFactor() const;
    AcGePoint3d startPoint() const;
    AcGePoint3d endPoint() const;
    /// For a point that is as near to both, the start is the nearer end.
    AcGePoint3d nearerEnd(const AcGePoint3d& point) const;
    AcGePoint3d farEnd(const AcGePoint3d& point) const;
    /// Both are the direction from start to end.
    AcGeVector3d getXDirection() const override;
    AcGeVector3d getReferenceDirection() const override;
    /// Takes the vector as it is.
    void setXDirection(const AcGeVector3d& direction) override;
    /// Within a degree.
    bool isVertical() const;
    /// The point of the axis that a plan shows level with `point`. Nothing for a run that is
    /// nearly vertical.
    std::optional<AcGePoint3d> axisPointUnder(const AcGePoint3d& point) const;
    /// Moves a point that lies outside the run's box onto it. False when it lay inside.
    bool clampPointToBody(AcGePoint3d& point) const;
    bool getCenterPoint(AcGePoint3d& point) const override { return clampPointToBody(point); }
    /// Brings a point that lies beyond an end back along the axis, until it is level with that end.
    AcGePoint3d clampAlongAxis(const AcGePoint3d& point) const;

    SizeTriple getDuctSize() const override;
    void setDuctSize(SizeTriple size) override;
    /// False for null.
    virtual bool hasSameSize(const ZIRNPathwaySegment* other) const;
    /// What the serie allows for this size.
    double minimumLength() const;

    /// The point of the run's line that is nearest to `point`.
    AcGePoint3d levelReferencePoint(const AcGePoint3d& point) const;
    /// Top and bottom include the insulation.
    double getTopLevel(const AcGePoint3d& point,
                       const IViewTransformationHelper& view) const override;
    double getCenterLevel(const AcGePoint3d& point,
                          const IViewTransformationHelper& view) const override;
    double getBottomLevel(const AcGePoint3d& point,
                          const IViewTransformationHelper& view) const override;

    // Moving one end. The other stays, and no neighbour follows.

    void setStartPoint(const AcGePoint3d& point);
    void setEndPoint(const AcGePoint3d& point);
    /// The end that is nearer to `reference`.
    void moveNearerEnd(const AcGePoint3d& reference, const AcGePoint3d& point);
    /// The same to the foot of `point` on the axis.
    void moveNearerEndAlongAxis(const AcGePoint3d& reference, const AcGePoint3d& point);
    /// Takes the run's warning away once its cause is gone.
    void recheckWarning();

    // Ports and neighbours.

    int getPortCount() const override { return 2; }
    Port getPort(int index, bool withoutReduction = false) const override;
    int findNearestPort(const AcGePoint3d& point,
                        int systemType = SystemType::kNone) const override;
    /// Both ports are reported free unless the run has two neighbours.
    int getConnectionInfos(PortArray& ports) const override;
    /// Changes nothing.
    int rebuildConnections(const PortArray& ports) override;
    /// At which end a neighbour stands. One that has just been erased still has its end; then it
    /// need not be in the connection list any more.
    bool isAtStart(const ZIRNPathwayObject& neighbour) const;
    AcGePoint3d endAt(const ZIRNPathwayObject& neighbour) const;
    /// `port` is `kStartPort`, or anything else for the end.
    bool hasNeighbourAtEnd(int port) const;

    // Edits that add objects to the working drawing. The run must be in that drawing.

    /// Cuts out what lies between the feet of the two points, which may be the same. This run keeps
    /// its start; a new one gets the end, with the neighbour there. The gap is the caller's to
    /// close. After false everything is as it was.
    bool splitAt(const AcGePoint3d& first, const AcGePoint3d& second, AcDbObjectId& newId);
    /// Forgets the neighbours that are gone, and marks each end that has none as open.
    void capOpenEnds();
    void addEndCap(const AcGePoint3d& point, const AcGeVector3d& outwards);

    // Picking.

    /// A pick at an end that has a neighbour is left to that neighbour, unless `testDistance`.
    bool isEditable(AcGePoint3d& point, double tolerance, const AcGeVector3d& direction,
                    PartPick& pick, bool takePosition, bool testDistance) const override;
    bool isNearLine(const AcGePoint3d& point, double tolerance,
                    const AcGeVector3d& direction) const override;
    bool getConnectionInfo(const AcGePoint3d& point, const AcGeVector3d& direction,
                           ConnectionInfoEx& info) const override;

    // Product and texts.

    /// Moves nothing: it takes the names of serie and insulation anew. Always true.
    bool redimension(bool align = false) override;
    int reloadSerieData() override;
    void updateProductVariable() override;
    void updateProductRecord() override;
    void updateProductText() override;
    ustr getDescriptionText() const override;
    ustr getSerieProductText() const override;
    void getSystemData(PartSystemData& data) const override;
    bool formatPropertyValue(PropertyCode code, ustr& text,
                             const PropertyFormat& format = {}) const override;
    /// Adds the run's content.
    void collectForSection(VolumeTotals& totals) const override;

    int fillPartRecord(dwptype& record, int mode) const override;
    int applyPartRecord(const dwptype& record, int mode) override;
    bool writeVariables(QVar2& store, PartStyleRecord* style = nullptr) const override;
    bool readVariables(const QVar2& store) override;

    // Drawing.

    /// Whether the serie is drawn unbroken, whatever its system's linetype.
    bool isDrawnContinuous() const;
    void getDrawLinetype(PartLineStyles& styles) const override;
    /// Into two cleared records; that of an end without a neighbour stays so.
    void fillNeighbourRecords(PartDwp& atStart, PartDwp& atEnd,
                              const za2optionstype& options) const;
    void buildBodyModel(gm_model& model, const ModelView& view,
                        const za2optionstype& options) const override;
    void buildViewModel(gm_model& model, const ModelView& view,
                        const za2optionstype& options) const override;
    void addAxisToModel(gm_model& model, const AcGeVector3d& axis) const override;
    void drawSymbol(gm_model& model, const AcGeVector3d& viewDirection, int presentation,
                    const SymbolSettings& settings) const override;
    void applyPendingUpdate() override;

    // The host's operations. Every grip moves the whole run; stretching moves its ends.

    Acad::ErrorStatus transformBy(const AcGeMatrix3d& matrix) override;
    Acad::ErrorStatus getGripPoints(AcGePoint3dArray& gripPoints, AcDbIntArray& snapModes,
                                    AcDbIntArray& geometryIds) const override;
    Acad::ErrorStatus getGripPoints(AcDbGripDataArray& grips, double viewUnitSize, int gripSize,
                                    const AcGeVector3d& viewDirection, int flags) const override;
    Acad::ErrorStatus getStretchPoints(AcGePoint3dArray& stretchPoints) const override;
    Acad::ErrorStatus moveStretchPointsAt(const AcDbIntArray& indices,
                                          const AcGeVector3d& offset) override;
    void list() const override;
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;
    Acad::ErrorStatus dxfOutFields(AcDbDxfFiler& filer) const override;
    Acad::ErrorStatus dxfInFields(AcDbDxfFiler& filer) override;

protected:
    Acad::ErrorStatus writeFields(AcDbDwgFiler& filer, StreamLayout layout) const override;
    bool keepsLegacyBlocks() const override { return true; }
    void addOwnSnapPoints(AcDb::OsnapMode mode, int marker, const AcGePoint3d& pickPoint,
                          const AcGePoint3d& lastPoint, const AcGeMatrix3d& viewTransform,
                          AcGePoint3dArray& snapPoints, AcDbIntArray& geometryIds) const override;

private:
    AcGeLine3d axis() const;
    /// From the middle; negative towards the start.
    double offsetAlongRun(const AcGePoint3d& point) const;
    /// A tie is the start's.
    bool isNearerToStart(const AcGePoint3d& point) const;
    void setEnds(const AcGePoint3d& start, const AcGePoint3d& end);

    AcGeVector3d runDirection_;
    double length_ = kShortestLength;
    SizeTriple size_;
};

/// The linetype that shows: that of the layer in place of "ByLayer".
AcDbObjectId effectiveLinetypeId(AcDbObjectId layerId, AcDbObjectId linetypeId);
