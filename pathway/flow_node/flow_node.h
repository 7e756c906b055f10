#pragma once

#include <cstdint>
#include <string_view>

#include "pathway/base/pathway_object.h"

/// Where the partner of a flow node lies. The numbers are filed.
namespace FlowNodeType {
constexpr int kNone = 0;  ///< Nowhere: the node ends the network with a flow of its own.
constexpr int kThis = 1;  ///< In the same drawing.
constexpr int kUp = 2;
constexpr int kDown = 3;
constexpr int kLeft = 4;
constexpr int kRight = 5;
constexpr int kFront = 6;
constexpr int kBack = 7;
}  // namespace FlowNodeType

/// How far two flow nodes are partners: the first thing that speaks against it.
enum class PartnerMatch : std::int16_t {
    kUnrelated = 0,  ///< By id, node type or system type.
    kOtherSystem = 2,
    kTooFarApart = 3,
    kNoDestination = 4,
    kOtherDestination = 5,
    kPartners = 6,
};

/// The end of a run at which the network goes on in another drawing, or elsewhere in this one.
///
/// Partners hold no pointer to each other. They have the same node id and system, opposite node
/// types, and each names the other's drawing as its destination.
class ZIRNPathwayFlowNode : public ZIRNPathwayObject {
public:
    ACRX_DECLARE_MEMBERS(ZIRNPathwayFlowNode)

    /// In characters. A longer destination is kept, but leads nowhere.
    static constexpr std::size_t kLongestPath = 260;

    ZIRNPathwayFlowNode();
    /// From what `writeVariables` wrote.
    explicit ZIRNPathwayFlowNode(const QVar2& variables);

    EntityKind entityKind() const override { return EntityKind::kFlowNode; }

    std::int32_t nodeId() const;
    void setNodeId(std::int32_t id);
    /// A `FlowNodeType`.
    int flowNodeType() const;
    void setFlowNodeType(int type);
    /// The way in which the network runs on; the port faces the other way.
    AcGeVector3d getReferenceDirection() const override;
    void setNodeDirection(const AcGeVector3d& direction);
    /// In l/s.
    void setFlow(double flow);
    void setUserPressureDrop(double drop) override;

    // The partner.

    /// As stored: relative to the node's drawing where that was possible.
    const ustr& getDestination() const;
    /// Empty without a destination, and for one that is too long.
    ustr getDestinationFullPath() const;
    /// The code is only carried.
    void setDestination(const ustr& path, std::int16_t code);
    /// Forgets the destination, and with `updatePartner` has the partner forget its own; a drawing
    /// that is not open is saved for that. After false both are as they were.
    bool unlinkPartner(bool updatePartner);

    /// `drawingPath` names the drawing of `candidate`, and the points are where the two stand.
    static PartnerMatch matchPartner(const ZIRNPathwayFlowNode& candidate,
                                     const ZIRNPathwayFlowNode& node, const ustr& drawingPath,
                                     const AcGePoint3d& candidatePoint,
                                     const AcGePoint3d& nodePoint);
    /// Tells the user when the drawing is too old to be changed from outside.
    static bool checkDestinationFormat(AcDbDatabase* database, const ustr& path);

    // Searches of the working drawing. Supply and extract air share their node ids, and
    // `SystemType::kNone` stands for every system type.

    /// An id of `FlowNodeType::kThis` is in use once a pair has it. True also when the drawing
    /// cannot be searched.
    static bool isNodeIdInUse(int systemType, std::int32_t nodeId, int nodeType,
                              AcDbObjectId excluded);
    /// 0 without nodes; -1 when the drawing cannot be searched.
    static std::int32_t highestNodeId(int systemType);
    /// Of exactly that system type.
    static bool findThisPartner(std::int32_t nodeId, AcDbObjectId& partner, AcDbObjectId excluded,
                                int systemType);

    // The one port.

    int getPortCount() const override { return 1; }
    Port getPort(int index, bool withoutReduction = false) const override;
    int getConnectionInfos(PortArray& ports) const override;
    /// Changes nothing.
    int rebuildConnections(const PortArray& ports) override;
    bool canAcceptConnection() const override;
    SizeTriple getDuctSize() const override;
    void setDuctSize(SizeTriple size) override;
    /// Takes size, serie and insulation of its run. False unless it hangs on exactly one.
    bool redimension(bool align = false) override;
    int reloadSerieData() override;

    /// A connected node is picked only with `testDistance`.
    bool isEditable(AcGePoint3d& point, double tolerance, const AcGeVector3d& direction,
                    PartPick& pick, bool takePosition, bool testDistance) const override;
    bool getConnectionInfo(const AcGePoint3d& point, const AcGeVector3d& direction,
                           ConnectionInfoEx& info) const override;
    bool formatPropertyValue(PropertyCode code, ustr& text,
                             const PropertyFormat& format = {}) const override;

    int fillPartRecord(dwptype& record, int mode) const override;
    /// The destination is never taken from a record.
    int applyPartRecord(const dwptype& record, int mode) override;
    bool writeVariables(QVar2& store, PartStyleRecord* style = nullptr) const override;
    bool readVariables(const QVar2& store) override;

    // Drawing.

    void getDisplayTraits(za2optionstype& display, int displayKind,
                          PartLineStyles* styles = nullptr) const override;
    void buildBodyModel(gm_model& model, const ModelView& view,
                        const za2optionstype& options) const override;
    void buildViewModel(gm_model& model, const ModelView& view,
                        const za2optionstype& options) const override;
    /// Always for the editor's view direction.
    void drawSymbol(gm_model& model, const AcGeVector3d& viewDirection, int presentation,
                    const SymbolSettings& settings) const override;

    // The host's operations.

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

private:
    AcGeVector3d nodeDirection_;
    SizeTriple size_{SizeShape::kRound, 1, 1};
    std::int32_t nodeId_ = 0;
    std::int8_t nodeType_ = FlowNodeType::kNone;
    ustr destination_;
    std::int16_t destinationCode_ = 0;
    double flow_ = 0;
    double nodePressureDrop_ = 0;
};

/// The command ZIRNFNV: lists the flow nodes of the working drawing that have a partner.
void showFlowNodeViewer();
