#pragma once

#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "pathway/base/pathway_object.h"

class PartDwp;
class ZIRNPathwaySegment;
struct DeviceLineStyle;
struct VerticalExtents;

/// What a device's `setAttribute` answers besides, when it is asked for another product.
namespace AttributeResult {
constexpr int kRefitFailed = -3;  ///< The device has the new product all the same.
constexpr int kUnknownProduct = -5;
constexpr int kNoProductFamily = -6;
}  // namespace AttributeResult

/// Where a device's own symbol for one presentation comes from.
namespace SymbolSource {
constexpr std::int32_t kNone = 0;
constexpr std::int32_t kBlock = 3053201;
constexpr std::int32_t kGeometryModel = 3053202;
constexpr std::int32_t kProductModel = 3053203;
}  // namespace SymbolSource

/// The corners of a radiator. Right is where the caller's side vector points.
namespace RadiatorCorner {
constexpr int kTopRight = 1;
constexpr int kBottomRight = 2;
constexpr int kTopLeft = 3;
constexpr int kBottomLeft = 4;
}  // namespace RadiatorCorner

/// What ends a branch of a network, or stands in it as equipment: an air terminal, a grille, a
/// radiator, a tap, a sprinkler, the stub of another application's part, or a custom device.
///
/// Most devices keep no ports: their product's shape gives them, and a neighbour's system type
/// tells which one it is at. Only predefined ports are kept as data. Either way a device stays
/// where it is put, and the ends of its runs come to it. It is never scaled, and its body is never
/// mirrored.
class ZIRNPathwayDevice : public ZIRNPathwayObject {
public:
    ACRX_DECLARE_MEMBERS(ZIRNPathwayDevice)

    /// The setting of a device that has none.
    static constexpr float kNoSetting = -99999.9F;
    static constexpr int kNoPort = -1;
    /// In place of a `Presentation`, for the setters of symbols.
    static constexpr int kAllPresentations = 0;

    /// Everything that makes a device, but for its place in a drawing's network.
    struct Parameters {
        AcGePoint3d position{};
        AcGeVector3d xDirection{1, 0, 0};
        AcGeVector3d direction{0, 0, 1};
        char partType = PartType::kOpenEnd;
        std::vector<std::int32_t> shape{};
        float sizingFlow = 0;
        SizeTriple size{};
        int systemId = 0;
        float setting = kNoSetting;
        float heatingPower = 0;
        astr productKey{};
        astr productCode{};
        ustr shownProductCode{};
        ustr serieId{};
        astr lookupCode{};
        ustr productId{};
        ustr thirdProductText{};
    };

    /// Its X direction is that of the working drawing's UCS.
    ZIRNPathwayDevice();
    /// From what `writeVariables` wrote.
    explicit ZIRNPathwayDevice(const QVar2& variables);

    EntityKind entityKind() const override { return EntityKind::kDevice; }

    void applyParameters(const Parameters& parameters);
    /// Leaves size and system alone. The product code is composed from key and serie id.
    void setupFromProduct(const AcGePoint3d& position, const AcGeVector3d& xDirection,
                          const AcGeVector3d& direction, char partType,
                          std::vector<std::int32_t> shape, float sizingFlow, astr productKey,
                          ustr shownProductCode, ustr serieId);

    // Kind and frame.

    /// A grille, which sits on the wall of a run and stands in that run's attached devices.
    bool isSegmentMounted() const;
    /// Equipment that stands in its run as a valve does, and cannot stay without the run.
    bool isInLineEquipment() const;

    AcGeVector3d getXDirection() const override;
    AcGeVector3d getReferenceDirection() const override;
    /// Takes the vector as it is.
    void setXDirection(const AcGeVector3d& direction) override;
    /// The size of its connection.
    SizeTriple getDuctSize() const override;
    void setDuctSize(SizeTriple size) override;

    /// Answers 0, or -1 for anything but a plain radiator. An unknown corner leaves `point` alone.
    int radiatorCornerPoint(int corner, const AcGeVector3d& side, AcGePoint3d& point) const;

    /// From the position, along the view's Z axis.
    VerticalExtents verticalExtents(const IViewTransformationHelper& view) const;
    double getTopLevel(const AcGePoint3d& point,
                       const IViewTransformationHelper& view) const override;
    double getCenterLevel(const AcGePoint3d& point,
                          const IViewTransformationHelper& view) const override;
    double getBottomLevel(const AcGePoint3d& point,
                          const IViewTransformationHelper& view) const override;
    double getConnectionLevel(const AcGePoint3d& point,
                              const IViewTransformationHelper& view) const override;

    // Ports and neighbours.

    int getPortCount() const override;
    /// A port that the shape lacks lies at the position. A predefined one that is not there throws
    /// the bounds error of a `PortArray`.
    Port getPort(int index, bool withoutReduction = false) const override;
    int findNearestPort(const AcGePoint3d& point,
                        int systemType = SystemType::kNone) const override;
    int getConnectionInfos(PortArray& ports) const override;
    /// Answers 0, or -1 with nothing changed unless the ports are predefined.
    int rebuildConnections(const PortArray& ports) override;

    /// `kNoPort` when the device does not serve that type.
    int portForSystemType(int systemType) const;
    /// The port that serves the type, with its direction into the device, and 0. Without such a
    /// port: port 0 as it faces, and -1.
    int getSystemConnection(int systemType, AcGePoint3d& point, AcGeVector3d& direction) const;
    int getPortSystemType(int index) const override;
    int getSystemTypeAtPoint(const AcGePoint3d& point) const override;
    /// A tap with one port takes the water that its product names; any other device says yes.
    bool acceptsSystemTypeBySide(int systemType) const;

    bool canAcceptConnection() const override;
    /// An air device or a sprinkler without a product code takes `direction` as its X direction,
    /// which leads from the run into the device. False when the neighbour is refused.
    virtual bool connectAtPoint(AcDbObjectId neighbour, const AcGeVector3d& direction,
                                const AcGePoint3d& point);
    /// The same at the device's position.
    virtual bool connectInDirection(AcDbObjectId neighbour, const AcGeVector3d& direction);
    /// The port stays, free. All reductions go.
    bool removeConnection(AcDbObjectId id) override;

    // Fitting.

    /// Moves the ends of the runs onto the ports; a radiator leaves its pipes alone. False without
    /// a neighbour, for a grille, and for a terminal whose neighbour is no run that can be changed.
    bool redimension(bool align = false) override;
    /// Turns the device about its position until port 0 faces against `target`, when that is given.
    /// With `move`, the port then takes the place of the position. A grille stays as it is.
    void alignToConnection(bool move, const AcGeVector3d* target);
    /// Moves and turns the device so that its port goes where the mirror takes it, and warns when
    /// the body does not cover its mirror image. False, with nothing done, under a scaling command.
    bool mirrorRigidly(const AcGeMatrix3d& mirror);
    /// Takes the radiator's connections to its other end and turns it round. False when they have
    /// no counterparts there.
    bool swapMirroredRadiatorConnections();

    // Picking.

    /// A device that is fully connected cannot be picked, unless `ignoreLimit`.
    bool isEditable(AcGePoint3d& point, double tolerance, const AcGeVector3d& direction,
                    PartPick& pick, bool takePosition, bool ignoreLimit) const override;
    bool isNearLine(const AcGePoint3d& point, double tolerance,
                    const AcGeVector3d& direction) const override;
    bool getConnectionInfo(const AcGePoint3d& point, const AcGeVector3d& direction,
                           ConnectionInfoEx& info) const override;

    // Product.

    bool hasProductCode(bool flag = false) const override;
    bool lacksProductCode() const override { return !hasProductCode(); }
    astr getProductName() const override;
    ustr getProductVariable1() const override;
    ustr getDescriptionText() const override;
    int updateShapeFromProduct() override;

    /// Product id and lookup code name a radiator's valve. Setting either refreshes its value.
    const ustr& getProductId() const;
    void setProductId(ustr id);
    const astr& getProductLookupCode() const;
    void setProductLookupCode(astr code);
    const ustr& getThirdProductText() const;
    void setThirdProductText(ustr text);
    /// False, with 0, when the catalogue has no such valve.
    bool lookupProductValue(float& value) const;
    void refreshProductValue();

    /// In W.
    float heatingPower() const;
    bool setHeatingPower(float power);
    /// The position of its valve or damper; `kNoSetting` when it has none.
    float settingValue() const;
    void setPercentValue(float percent) override;

    /// What was set on the device, else what its shape or its product says, else 0.
    double collarLength() const;
    double collarDiameter() const;
    /// In degrees.
    double grilleAngle() const;
    bool hasCollarDiameter() const;
    void refreshCollarDiameter();
    /// Without a product code the shape follows. Both are true when it had to grow for the value.
    bool setCollarLength(double length);
    bool setGrilleAngle(double degrees);

    /// "ATT_PRODUCTID" exchanges the product for another of its family, and refits the run.
    int setAttribute(std::string_view tag, std::u16string_view value) override;
    bool formatPropertyValue(PropertyCode code, ustr& text,
                             const PropertyFormat& format = {}) const override;
    /// Adds the content of a plain radiator.
    void collectForSection(VolumeTotals& totals) const override;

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
    /// The block that is drawn in place of the body; null for none.
    AcDbObjectId shownSymbolBlock(const za2optionstype& options) const;
    bool drawPresentationSymbol(AcGiViewportDraw* viewportDraw, AcGiWorldDraw* worldDraw,
                                const za2optionstype* options) override;
    void fillDrawTraits(DrawTraitsTable& table) override;

    /// Outside the solid presentation, a model may be wanted as the lines that a view shows of it.
    enum class SymbolForm { kLines, kWhole };
    /// Appends the model that was given for the presentation, or a cube of a metre.
    void buildSymbolModel(gm_model& model, const ModelView& view, const za2optionstype& options,
                          SymbolForm form) const;

    // A symbol of the device's own for each `Presentation`. An empty argument takes it away.

    bool setSymbolModel(int presentation, const gm_model* model);
    /// Evaluates the parametric model anew, without parameters by its defaults. False when the
    /// presentation has none to take them.
    bool setSymbolParameters(int presentation, std::string_view parameters);
    bool setSymbolProductModel(int presentation, std::span<const std::uint8_t> data,
                               std::string_view parameters);
    /// A block of the working drawing, but no space; with `capture`, a model of what it shows now.
    bool setSymbolBlock(int presentation, std::u16string_view blockName, bool capture);

    // The line styles of a custom device, one for each pair of regen type and line kind.

    /// For outlines in every regen type, all by layer.
    static DeviceLineStyle defaultLineStyle();
    int lineStyleCount() const;
    /// Merges them into the table; none at all empties it.
    void setLineStyles(std::span<const DeviceLineStyle> styles);
    /// Nothing when there is no table, or its layers and linetypes do not match it.
    std::optional<std::vector<DeviceLineStyle>> getLineStyles() const;
    /// Without one for the table's regen type, a plain white line.
    void registerLineStyles(DrawTraitsTable& table) const;
    void applyCustomLineStyle(PartStyleRecord& style) const override;

    // The host's operations. The one grip moves the whole device.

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
    KeptPorts presentPorts() const override;
    void saveToVariableStore(QVar2& filedStore) const override;
    void loadFromVariableStore() override;
    void forgetConnectionAt(int position) override;

private:
    bool isCustom() const;
    bool isRadiator() const;
    /// One whose shape gives width and height.
    bool isPlainRadiator() const;
    /// 0 beyond the shape's end.
    std::int32_t shapeValue(std::size_t index) const;
    /// As the libraries take it.
    std::vector<std::int16_t> shortShape() const;
    bool setShapeValue(int index, std::int32_t value);
    /// Nothing unless the product has a parametric model with that parameter.
    std::optional<double> modelParameter(std::string_view key) const;
    double collarValue(DoubleVariable own, int shapeIndex, std::string_view key) const;
    int changeProduct(std::u16string_view productKey);
    std::optional<ustr> ownPropertyText(PropertyCode code, const PropertyFormat& format) const;
    std::optional<ustr> radiatorText(PropertyCode code, const PropertyFormat& format) const;

    /// Of air devices and taps, whatever their ports.
    std::optional<int> fixedConnectionLimit() const;
    void fillRecordPorts(dwptype& record) const;
    /// Predefined ports and reductions, which are kept in world axes, go with it.
    void transformBody(const AcGeMatrix3d& matrix);
    void turnToFace(const AcGeVector3d& target, const AcGePoint3d& pivot);
    void mirrorRadiator();
    bool swapShapeConnections();
    void fitRunsBySystem();
    bool fitFirstRun(bool align);

    AcGeVector3d xDirection_;
    SizeTriple size_{0, 1, 1};
    float setting_ = kNoSetting;  ///< Of its valve or damper, as the calculation has found it.
    float heatingPower_ = 0;
    float value4009_ = 0;  ///< It means something to the calculation alone.
    ustr productId_;
    astr lookupCode_;
    ustr thirdProductText_;
    std::int16_t carriedShort_ = 0;  ///< These two are carried for the libraries.
    std::int32_t carriedWord_ = 0;
};

/// A device's part record together with its product's model, which the shape library needs to
/// answer for ports and body.
PartDwp recordWithModel(const ZIRNPathwayDevice& device, int mode = RecordMode::kGeneral);

namespace PartClassify {
/// No grille, and with a neighbour.
bool isConnectedStandaloneDevice(const ZIRNPathwayDevice& device);
}  // namespace PartClassify
