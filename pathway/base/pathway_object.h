#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "parts/part.h"
#include "parts/port_array.h"
#include "pathway/base/port_placement.h"
#include "platform/libraries/qgeom/model.h"
#include "platform/records/part_flags.h"
#include "store/variable_ids.h"
#include "store/variable_store.h"

class ParametricModel;
class ZIRNProject;
struct InsulationStyle;
struct ProductSymbol;
struct ProjectDisplaySettings;
struct vyllayerinfotype;

/// The bits of `ZIRNPathwayObject::packageBehaviour`.
namespace PackageBehaviour {
constexpr std::int32_t kMoveAll = 1;
constexpr std::int32_t kMoveNone = 2;
constexpr std::int32_t kMoveMain = 4;
constexpr std::int32_t kBillMain = 8;  ///< A bill of materials lists the main part alone.
constexpr std::int32_t kBillAll = 16;
constexpr std::int32_t kUnlockedSize = 32;
constexpr std::int32_t kHideWithMainPart = 0x100;
constexpr std::int32_t kMoveSeparately = 0x200;
}  // namespace PackageBehaviour

/// What `ZIRNPathwayObject::setAttribute` answers.
namespace AttributeResult {
constexpr int kOk = 0;
constexpr int kUnknownTag = -1;
constexpr int kBadValue = -2;
}  // namespace AttributeResult

/// What the operations on user attributes answer.
namespace UserAttributeResult {
constexpr int kOk = 0;
constexpr int kEqualsSignInName = -1;
constexpr int kNotFound = -2;
constexpr int kEmptyName = -3;
constexpr int kNameTooLong = -4;
constexpr int kValueTooLong = -5;
constexpr int kTooMany = -1045;
}  // namespace UserAttributeResult

/// What the last calculation of the network has left on an object. The numbered values mean
/// something to the calculation alone.
struct CalculatedValues {
    float sizingFlow = 0;  ///< l/s
    float value2 = 0;
    float pressureDrop = 0;  ///< Pa
    float secondPressureDrop = 0;
    float value5 = 0;
    float value6 = 0;
    float value7 = 0;  ///< Of an object whose system type has the offset, its level.
};

/// A hide model as older drawings keep it: in the object, not in the project's store.
struct CachedShapeRecord {
    std::int32_t viewport = 0;
    AcGeVector3d viewDirection;
    GeometryModel model;
};

/// The base of every object of a duct or pipe network: what system it belongs to, how it is styled,
/// and who its neighbours are.
///
/// A connection stands in the lists of both objects. Every operation here changes its own object
/// alone, so whoever connects or disconnects calls both sides.
class ZIRNPathwayObject : public ZIRNPart {
public:
    ACRX_DECLARE_MEMBERS(ZIRNPathwayObject)

    ~ZIRNPathwayObject() override;

    EntityKind entityKind() const override { return EntityKind::kOtherPathwayObject; }
    EntityPose pose() const override;

    // Ports. `withoutReduction` asks for the part's own port, not for the far end of a reduction
    // that is built into it. Of a system type, that of the object to be served, only devices take
    // notice.

    virtual int getPortCount() const = 0;
    virtual Port getPort(int index, bool withoutReduction = false) const = 0;
    virtual int findNearestPort(const AcGePoint3d& point, int systemType = SystemType::kNone) const;
    virtual NearestPort getPortNearestTo(const AcGePoint3d& point, bool withoutReduction = false,
                                         int systemType = SystemType::kNone) const;
    /// Replaces the array by one record a port. Both answer the number of records.
    virtual int getConnectionInfos(PortArray& ports) const = 0;
    /// Replaces ports and neighbours, in the classes that keep ports as data.
    virtual int rebuildConnections(const PortArray& ports) = 0;
    /// Both answer a base system type.
    virtual int getPortSystemType(int index) const;
    virtual int getSystemTypeAtPoint(const AcGePoint3d& point) const;

    // Neighbours.

    const ZIRNConnection& connections() const;
    int connectionCount() const;
    /// Appends those that the array lacks.
    void getConnections(AcDbObjectIdArray& ids) const;
    /// False when the list is full or has the id already.
    virtual bool addConnection(AcDbObjectId id);
    /// These three are false when the id is no neighbour. Classes that keep ports drop the port.
    virtual bool removeConnection(AcDbObjectId id);
    virtual bool removeConnectionAndCount(AcDbObjectId id, int& remaining);
    virtual bool replaceConnection(AcDbObjectId oldId, AcDbObjectId newId);
    bool getConnectionInfo(const AcGePoint3d& point, const AcGeVector3d& direction,
                           ConnectionInfoEx& info) const override;

    // What sits on the object without being in line with it: accessories, grilles and collars. The
    // getters append.

    virtual bool addAttachedAccessory(AcDbObjectId id);
    virtual bool removeAttachedAccessory(AcDbObjectId id);
    void getAttachedAccessories(AcDbObjectIdArray& ids) const;
    virtual bool addAttachedDevice(AcDbObjectId id);
    virtual bool removeAttachedDevice(AcDbObjectId id);
    void getAttachedDevices(AcDbObjectIdArray& ids) const;
    virtual bool addAttachedConnector(AcDbObjectId id);
    virtual bool removeAttachedConnector(AcDbObjectId id);
    virtual bool hasAttachedConnector(AcDbObjectId id) const;
    void getAttachedConnectors(AcDbObjectIdArray& ids) const;

    // Reductions that are built into the object, at most one a port.

    const std::vector<PortReduction>& getPortReductions() const;
    /// Null when the port has none.
    const PortReduction* findPortReduction(int port) const;
    void clearPortReductions();
    /// For a port that goes: the reductions of the later ports move down by one.
    void removePortReduction(int port);
    /// The reduction from the object's port to where that neighbour's port lies now. Nothing when
    /// there is no such neighbour, or it does not open as a pathway object.
    std::optional<PortReduction> makePortReduction(int connectionIndex) const;
    /// Gives the port that faces the neighbour the reduction that their sizes need, or takes it
    /// away. Answers the reduction's position in the list, else -1. `runEnd` is where the neighbour
    /// must end in either case. A `code` above 0 is kept in place of the calculated one.
    int fitPortReduction(std::int16_t code, const ZIRNPathwayObject& neighbour,
                         AcGePoint3d& runEnd);

    // Size and geometry.

    /// Moves `point` to the place on the object that belongs to it, in the base to the position.
    /// False when it could stay.
    virtual bool getCenterPoint(AcGePoint3d& point) const;
    /// All zero for an object that has no size.
    virtual SizeTriple getDuctSize() const;
    virtual void setDuctSize(SizeTriple size);
    /// All zero stands for the project's default, which is answered when a project is given.
    SizeRecord getSizeRecord(const ZIRNProject* project = nullptr) const;
    /// Null clears it.
    virtual void setSizeRecord(const SizeRecord* record);
    /// Fits the object and the ends of its runs to each other; false when that cannot be done. With
    /// `align` a device also turns to face its run.
    virtual bool redimension(bool align = false);
    /// False, with the point itself, for an object that offers nothing to snap to.
    virtual bool snapPoint(const AcGePoint3d& point, AcGePoint3d& snapped) const;

    // System and insulation.

    std::int16_t systemId() const;
    void setSystemId(int id);
    /// As filed, which may be with `SystemType::kOffset`.
    int systemType() const;
    void setSystemType(int type);
    int baseSystemType() const override;
    int secondarySystemType() const;
    void setSecondarySystemType(int type);
    void getSystemData(PartSystemData& data) const override;

    /// The insulation.
    SerieKey serieKey() const;
    /// With the style of the new insulation.
    void setSerieKey(const SerieKey& key);
    const ustr& serieName() const;
    void setSerieName(ustr name);
    /// For a drawing whose project may have been away: the names of serie and insulation are the
    /// catalogue's again, and what else the part has lost comes back. Answers 0.
    virtual int reloadSerieData();
    void setSerieSelection(int systemId, int systemType, const SerieKey& key,
                           int presentationMode = 0, int insulationDisplayMode = 0);
    void setSerieSelectionWithSecondary(int systemId, int systemType, int secondarySystemType,
                                        const SerieKey& key, int presentationMode = 0,
                                        int insulationDisplayMode = 0);
    /// For a new piece of the same network: system, insulation, styles, locks and status.
    void copyProductFrom(const ZIRNPathwayObject& other);

    std::uint8_t lockFlags() const;
    void setLockFlags(std::uint8_t flags);
    std::uint16_t flags() const;
    void addFlags(std::uint16_t flags);
    void clearFlags(std::uint16_t flags);
    /// Carried for the libraries. A collar whose byte is not 0 is drawn in its other form.
    std::uint8_t fourthByte() const;

    // Flows in l/s and pressures in Pa.

    const CalculatedValues& calculatedValues() const;
    float sizingFlow() const;
    void setSizingFlow(float flow);
    float pressureDrop() const;
    /// Both pressure drops together.
    double totalPressureDrop() const;
    virtual double getUserPressureDrop(double whenAbsent = 0) const;
    virtual void setUserPressureDrop(double drop);
    /// The setting of a valve or damper, which components and devices keep. No other class has one.
    virtual void setPercentValue(float percent);
    /// 100 times the root of the ratio; 0 when either is next to nothing, -1 for opposite signs.
    static double valueRatioRoot(double numerator, double denominator);

    // Product.

    /// The first names the product's data; the other two make up its name.
    const astr& productCode1() const;
    const astr& productCode2() const;
    const astr& productCode3() const;
    virtual astr getProductName() const;
    virtual ustr getProductVariable1() const { return {}; }
    virtual ustr getSerieProductText() const { return {}; }
    /// These two are the insulation's.
    virtual ustr getNationalCode() const;
    virtual ustr getMaterial() const;
    /// Of a duct, the cross-section that its serie gives it, in mm²; else 0.
    double serieProductValue() const;

    /// For callers that have changed product, system, size or collar. Answers 0.
    int productChanged();
    /// 0 when nothing has changed.
    virtual int updateShapeFromProduct() { return 0; }
    void updateFromProductDatabase(LayerIdSet& done) override;
    void updateProductVariable() override {}
    void updateProductRecord() override {}
    void updateProductText() override {}

    /// The names of the drawing's data records for the product.
    astr geometryModelKey() const;
    astr productDataKey() const;
    AcDbObjectId findProductDataRecord() const override;
    AcDbObjectId findProductGeometryRecord() const override;
    /// Replaces the model by the product's, in the part's axes. False when it has none.
    bool getGeometryModel(gm_model& model) const;
    /// Empty when the drawing has none for the product.
    ByteBlock getProductData() const;
    /// What those data describe; null when they are no parametric model.
    std::unique_ptr<ParametricModel> productModelValue() const;
    /// Of the product's model, in the part's axes.
    std::optional<AcDbExtents> getModelExtents() const;
    /// The corners of that box, in the world.
    std::optional<std::array<AcGePoint3d, 8>> getModelBoxCorners() const;
    GeometryModel getFirstStoredModel() const;
    GeometryModel getSecondStoredModel() const;
    /// The first of them with its length and scaling, as the shape library takes it.
    ProductSymbol setupSymbol() const;

    // Texts and levels.

    bool formatPropertyValue(PropertyCode code, ustr& text,
                             const PropertyFormat& format = {}) const override;
    /// Answers an `AttributeResult`; devices add to them.
    virtual int setAttribute(std::string_view tag, std::u16string_view value);

    /// Names match in any case, and an empty value removes the attribute. All four answer a
    /// `UserAttributeResult`.
    int getCustomAttribute(std::u16string_view name, ustr& value) const;
    int setCustomAttribute(std::u16string_view name, std::u16string_view value);
    int getIfcPropertyAttribute(std::u16string_view name, ustr& value) const;
    int setIfcPropertyAttribute(std::u16string_view name, std::u16string_view value);

    /// A copy outside any drawing may say in which reference its original lies, by the stored path:
    /// that drawing knows its system.
    void setReferenceFile(ustr storedFile) { referenceFile_ = std::move(storedFile); }
    const ustr& referenceFile() const { return referenceFile_; }

    /// An object outside any drawing goes by the floor that it was read with.
    AcGePoint3d toFloorCoordinatesOfObject(const AcGePoint3d& point) const;
    /// The world Z of its floor. Only an object outside any drawing may know none.
    std::optional<double> floorElevation() const;
    /// The height of a point of the object above its floor, or the level that an object with
    /// `SystemType::kOffset` carries.
    double levelAboveFloor(const AcGePoint3d& point) const;

    // Packages: a main part, and the parts that go with it.

    bool isInPackage() const;
    /// `PackageBehaviour` bits. Those of the main part count.
    std::int32_t packageBehaviour() const;
    void setPackageBehaviour(std::int32_t behaviour);
    AcDbObjectId packageMainPart() const;
    void setPackageMainPart(AcDbObjectId id);
    /// Replaces the array's content, and answers the count.
    int getPackageParts(AcDbObjectIdArray& ids) const;
    /// Null for a part that is in no package, as is one whose main part is erased.
    AcDbObjectId livePackageMainPart() const;
    /// Of a main part: its members, and last itself, but for those that are erased.
    AcDbObjectIdArray livePackageParts() const;
    /// Makes this the main part of those. Answers 0, or with nothing changed -1 when an old member
    /// does not open and -2 when a new one does not.
    int setPackageParts(const AcDbObjectIdArray& ids);
    /// The other members, if the package hides as one.
    AcDbObjectIdArray packageCovers() const;
    /// Replaces the model by the view models of those.
    void addPackageHideModels(gm_model& model, const ModelView& view,
                              const za2optionstype& options) const;
    void coverLines(gm_model& lines, const ModelView& view,
                    const za2optionstype& options) const override;

    // Styles. They are derived from the catalogue; a display kind is a `Presentation`.

    /// Under which the catalogue keeps the object's layers and styles.
    virtual char getClassCode() const;
    /// With no project to ask, layer and styles stay, and it answers false.
    bool invalidateCaches(int mode = 0) override;
    /// For a new fitting of that run: the catalogue's styles, or without a project the run's.
    void takeStylesBeside(const ZIRNPathwayObject& run);
    void applyInsulationStyle();
    virtual void reapplyInsulationStyle();
    /// Nothing for an object without insulation.
    std::optional<InsulationStyle> getInsulationStyle() const;
    /// Those of the double line serve the other two kinds too.
    virtual void copyKindStyles();
    /// "By block" becomes white.
    virtual void defaultZeroColours();

    int presentationMode() const override;
    void setPresentationMode(int mode);
    int insulationDisplayMode() const override;
    void setInsulationDisplayMode(int mode);
    /// The object's own mode, else the drawing's: 1 with the part, 2 hidden, 3 alone.
    int insulationDisplayCode(const ProjectDisplaySettings& settings) const;
    /// The nearest valid `Presentation`.
    static int symbolKind(int presentation);

    void getDisplayTraits(za2optionstype& display, int displayKind,
                          PartLineStyles* styles = nullptr) const override;
    void fillDrawTraits(DrawTraitsTable& table) override;
    AcDbObjectId getKindLayerId(int kind) const override;

    const std::vector<CachedShapeRecord>& cachedShapes() const;
    void dropCachedShapes();
    void clearCachedShapes() override;

    // Exchange with the libraries and with sections.

    int fillPartRecord(dwptype& record, int mode) const override;
    int applyPartRecord(const dwptype& record, int mode) override;
    bool writeVariables(QVar2& store, PartStyleRecord* style = nullptr) const override;
    bool readVariables(const QVar2& store) override;

    // Every attribute without a member of its own is a variable.

    const QVar2& variables() const;
    QVar2& writableVariables();
    const QVar2* variableStore() const override { return &variables_; }

    // The same by ids that are known only at run time. They answer as the store does.

    bool setVariableDouble(std::int32_t id, double value);
    bool setVariableString(std::int32_t id, ustr text);
    bool setVariableGeometryModel(std::int32_t id, const gm_model& model);
    /// What the block does not fill is zeroed.
    bool getVariableBlob(std::int32_t id, void* buffer, std::size_t size) const;
    /// Empties the model first.
    bool getVariableGeometryModel(std::int32_t id, gm_model& model) const;
    void removeVariable(std::int32_t id);

    // The host's operations. Each class calls these first.

    /// Moves nothing itself: it takes along the package members that were cloned with the object.
    Acad::ErrorStatus transformBy(const AcGeMatrix3d& matrix) override;
    /// The ports, what `addOwnSnapPoints` adds, and the points of the drawn body.
    Acad::ErrorStatus getOsnapPoints(AcDb::OsnapMode mode, int marker, const AcGePoint3d& pickPoint,
                                     const AcGePoint3d& lastPoint,
                                     const AcGeMatrix3d& viewTransform,
                                     AcGePoint3dArray& snapPoints,
                                     AcDbIntArray& geometryIds) const override;
    Acad::ErrorStatus explode(AcDbEntitySet& pieces) const override;
    void list() const override;
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;
    /// Takes the sizes of ports and reductions from the neighbours, if the object came without.
    int upgradeVersion() override;
    Acad::ErrorStatus dxfOutFields(AcDbDxfFiler& filer) const override;
    Acad::ErrorStatus dxfInFields(AcDbDxfFiler& filer) override;

protected:
    ZIRNPathwayObject();
    ZIRNPathwayObject(const AcGePoint3d& position, const AcGeVector3d& direction, char partType);

    Acad::ErrorStatus writeFields(AcDbDwgFiler& filer, StreamLayout layout) const override;
    /// Members that are filed as variables: into the copy of the store that is written, and out of
    /// the store once it is read. The connection list is not read yet by then.
    virtual void saveToVariableStore(QVar2& filedStore) const;
    virtual void loadFromVariableStore();

    /// Streams from before `FormatVersion::kProductCode` tell only the port of each reduction. More
    /// of them than could be saved again fail the filer.
    void readOldestReductions(AcDbDwgFiler& filer);

    /// What an object keeps of its ports. Only a class whose ports are data has any in `ports`.
    struct KeptPorts {
        std::vector<PortPlacement> ports;
        std::vector<PortReduction> reductions;
    };

    /// Objects from before `FormatVersion::kProductCode` came with bare ports and reductions. Their
    /// sizes follow from the neighbours, which do not open while an object is read.
    bool hasBarePorts() const { return hasBarePorts_; }
    /// Those that hold now: the stored ones, or what the neighbours make of bare ones.
    virtual KeptPorts presentPorts() const;
    virtual void takePorts(KeptPorts kept);
    /// Only an undo stream, which is never stored, keeps bare ports: neighbours that move in the
    /// same step lie elsewhere when it is written.
    bool filesBarePorts(const AcDbDwgFiler& filer) const;

    /// For the end of the reader of a class that addresses neighbours by position. Calls
    /// `forgetConnectionAt` for each null id that the list has dropped, the highest position first.
    void forgetDroppedConnections();
    /// The list has lost its entry at this position already; ports and indexes are to follow.
    virtual void forgetConnectionAt(int /*position*/) {}

    /// The neighbour whose insulation passes over this object; null where none does.
    virtual AcDbObjectId insulationCarrier() const { return {}; }

    /// While the drawing is being scaled, `transformBy` must leave the object alone.
    bool isDrawingScaling() const;
    bool isDrawingMirroring() const;

    /// For a run, which snaps like a line.
    virtual void addOwnSnapPoints(AcDb::OsnapMode /*mode*/, int /*marker*/,
                                  const AcGePoint3d& /*pickPoint*/,
                                  const AcGePoint3d& /*lastPoint*/,
                                  const AcGeMatrix3d& /*viewTransform*/,
                                  AcGePoint3dArray& /*snapPoints*/,
                                  AcDbIntArray& /*geometryIds*/) const {}

    /// Both assert write access.
    ZIRNConnection& writableConnections();
    std::vector<PortReduction>& writablePortReductions();

    /// Part of `transformBy`: the reductions' offsets are kept in world axes.
    void transformPortReductions(const AcGeMatrix3d& matrix);

    /// The end of `getConnectionInfos`: copies each reduction into the record of its port. One
    /// whose port is not there throws the array's bounds error.
    void addPortReductions(PortArray& ports) const;
    /// The start of `rebuildConnections`: replaces the connection list and the reductions by those
    /// of the records, and answers their ports, each with its neighbour's index in the new list.
    std::vector<PortPlacement> takeConnections(const PortArray& ports);
    /// Into a part record and out of it, as many as a record holds.
    void fillRecordReductions(dwptype& record, int mode) const;
    void applyRecordReductions(const dwptype& record);

    /// The catalogue's name for the insulation, or the stored one; empty without insulation.
    void refreshSerieName();
    /// The display record with which `drawSymbol` calls the shape library.
    za2optionstype symbolDisplay(int presentation, const SymbolSettings& settings) const;
    /// The line of LIST that gives the position, in the user's coordinates.
    void listPosition() const;

private:
    static constexpr std::int16_t kWhite = 7;
    static constexpr std::int16_t kDefaultLineweight = -3;
    static constexpr std::int16_t kDefaultLinetypeMode = 4;

    struct LineStyle {
        AcDbObjectId linetype;
        std::int16_t colour = kWhite;
        std::int16_t lineweight = kDefaultLineweight;
    };

    /// Outline and details, in one display kind. Solids have no first linetype.
    struct KindStyle {
        LineStyle first;
        LineStyle second;
    };

    struct Styles {
        KindStyle singleLine;
        KindStyle doubleLine;
        KindStyle solid;
        LineStyle insulation;
        LineStyle solidInsulation;  ///< Without a linetype.
        std::int16_t insulationLinetypeMode = kDefaultLinetypeMode;
    };

    /// Hands each style and layer that is filed as a variable to `visit`, with its id and default.
    template <class Self, class Visit>
    static void forEachStyleVariable(Self& object, Visit visit);
    void readCalculatedValues(AcDbDwgFiler& filer);
    void readCachedShapes(AcDbDwgFiler& filer);
    void readVariableStore(AcDbDwgFiler& filer);

    /// With all that is kept of the insulation, but for its style.
    void changeInsulation(const SerieKey& key);

    /// Null for what is no display kind.
    KindStyle* writableKindStyle(int displayKind);
    bool findStyleDefinition(vyllayerinfotype& definition) const;
    void resetStyles();
    bool takeLayers(const vyllayerinfotype& definition);
    void takeColoursAndLineweights(const vyllayerinfotype& definition);
    void takeLinetypes(const vyllayerinfotype& definition);
    void takeInsulationColoursAndLineweights(const vyllayerinfotype& definition);
    void takeInsulationLinetype(const vyllayerinfotype& definition);
    void fillLineStyles(PartLineStyles& styles, int displayKind,
                        const ProjectDisplaySettings& settings,
                        const std::array<std::int16_t, 3>& systemColours) const;
    PartLineStyles drawnLineStyles(int displayKind) const;
    void fillStyleRecord(PartStyleRecord& style) const;

    void fillRecordResults(dwptype& record) const;
    void fillRecordReportTexts(dwptype& record) const;

    std::int16_t systemId_ = 0;
    std::uint8_t systemType_ = 0;
    std::int8_t secondarySystemType_ = SystemType::kNone;
    std::uint8_t lockFlags_ = 0;
    std::uint8_t fourthByte_ = 0;
    std::uint16_t flags_ = 0;
    std::array<std::int16_t, 2> extraShorts_{};  ///< Carried for the libraries.

    ustr referenceFile_;  ///< Not filed.

    SerieKey serieKey_;
    ustr serieName_;
    std::uint8_t presentationMode_ = 0;
    std::uint8_t insulationDisplayMode_ = 0;
    std::array<std::int16_t, 3> insulationShorts_{};
    Styles styles_;
    std::array<AcDbObjectId, 4> layers_{};  ///< Of layer kinds 1 to 4.

    std::array<astr, 3> productCodes_;
    SizeRecord sizeRecord_;
    CalculatedValues calculated_;
    QVar2 variables_;

    ZIRNConnection connections_;
    ZIRNConnection attachedAccessories_;
    ZIRNConnection attachedDevices_;
    ZIRNConnection attachedConnectors_;
    std::vector<PortReduction> portReductions_;
    bool hasBarePorts_ = false;
    std::vector<CachedShapeRecord> cachedShapes_;

public:
    // These belong to the interface of the class, though nothing in this module calls them.

    void addLockFlags(std::uint8_t flags);
    void clearLockFlags(std::uint8_t flags);
    void setPortReductionCodes(std::int16_t code);
    void setPressureDrop(float drop);
    void setProductCodes(astr first, astr second, astr third);
    /// Cut to fit. Answers the length.
    int getProductNameText(std::span<char> buffer) const;

    void setFirstColour(int colour, int displayKind);
    void setSecondColour(int colour, int displayKind);
    void setFirstLinetype(AcDbObjectId linetype, int displayKind);
    void setSecondLinetype(AcDbObjectId linetype, int displayKind);
    void setFirstLineweight(int lineweight, int displayKind);
    void setSecondLineweight(int lineweight, int displayKind);

    bool setVariableBool(std::int32_t id, std::uint8_t value);
    bool setVariableShort(std::int32_t id, std::int16_t value);
    bool setVariableInt(std::int32_t id, std::int32_t value);
    bool setVariableFloat(std::int32_t id, float value);
    bool setVariablePoint(std::int32_t id, const AcGePoint3d& point);
    bool setVariableVector(std::int32_t id, const AcGeVector3d& vector);
    bool setVariableBlob(std::int32_t id, const void* data, std::size_t length);
    bool setVariableSoftPointer(std::int32_t id, AcDbObjectId target);
    bool setVariableHardPointer(std::int32_t id, AcDbObjectId target);
    bool setVariableHardPointerArray(std::int32_t id, std::vector<AcDbObjectId> targets);
    bool getVariableBool(std::int32_t id, std::uint8_t& value) const;
    bool getVariableShort(std::int32_t id, std::int16_t& value) const;
    bool getVariableInt(std::int32_t id, std::int32_t& value) const;
    bool getVariableFloat(std::int32_t id, float& value) const;
    bool getVariableDouble(std::int32_t id, double& value) const;
    bool getVariableString(std::int32_t id, std::span<char16_t> buffer) const;
    bool getVariableUstr(std::int32_t id, ustr& text) const;
    bool getVariablePoint(std::int32_t id, AcGePoint3d& point) const;
    bool getVariableVector(std::int32_t id, AcGeVector3d& vector) const;
    int getVariableBlobLength(std::int32_t id) const;
    bool getVariableSoftPointer(std::int32_t id, AcDbObjectId& target) const;
    bool getVariableHardPointer(std::int32_t id, AcDbObjectId& target) const;
    bool getVariableHardPointerArray(std::int32_t id, std::vector<AcDbObjectId>& targets) const;
};
