#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "drawing/product_entity.h"
#include "drawing/styles/layers.h"
#include "drawing/text/text_conversion.h"
#include "parts/connection_describer.h"
#include "parts/part_guid.h"
#include "parts/texts/property_code.h"
#include "platform/host/database/entity.h"
#include "platform/libraries/util/strings.h"
#include "platform/records/geometry_records.h"
#include "platform/records/part_types.h"
#include "platform/records/system_types.h"
#include "store/connection_list.h"
#include "store/store_version.h"

class IViewTransformationHelper;
class QVar2;
enum class RegenType;
struct deviceIdFormatType;
struct dwptype;
struct ModelView;
struct PartLineStyles;
struct PartPick;
struct PartStyleRecord;
struct PartSystemData;
struct ProductListEntry;
struct RunningIndexRecord;
struct SymbolSettings;
struct VolumeTotals;
struct za2optionstype;

/// What a part record is filled for, or applied from.
namespace RecordMode {
constexpr int kGeneral = 0;
constexpr int kGeometry = 1;  ///< For drawing and fitting; filled without the product texts.
constexpr int kCalculation = 2;
constexpr int kReport = 3;      ///< With every text that a listing may show.
constexpr int kProperties = 4;  ///< To and from the property dialogs.
constexpr int kPicking = 5;     ///< Filled without the product texts.
}  // namespace RecordMode

/// The tags by which a part says its class in a store of exchange.
namespace PartClassCode {
constexpr std::int32_t kAccessory = 1;
constexpr std::int32_t kBox = 2;
constexpr std::int32_t kConnector = 3;
constexpr std::int32_t kComponent = 4;
constexpr std::int32_t kDevice = 5;
constexpr std::int32_t kFlowNode = 6;
constexpr std::int32_t kSegment = 7;
}  // namespace PartClassCode

/// What a cached outline stands for.
enum class OutlineState : std::int16_t {
    kNone = 0,        ///< No outline for this view and presentation.
    kComplete = 1,    ///< The outline is drawn in place of the body.
    kBesideBody = 2,  ///< The body is built as well.
    kHidden = 3,      ///< Nothing of the part shows.
};

/// The base of every design object in a drawing: runs, fittings, devices, boxes and accessories.
///
/// It holds what they all have (place, product, texts, identity), files the first block of their
/// streams, and draws whatever body a subclass builds. Getters need the part open for read, setters
/// for write, unless their comment says otherwise.
class ZIRNPart : public AcDbEntity, public ProductEntity, public ConnectionDescriber {
public:
    ACRX_DECLARE_MEMBERS(ZIRNPart)

    ~ZIRNPart() override;

    // Type and place.

    /// A `PartType`.
    char partType() const;
    char setPartType(char type);

    AcGePoint3d position() const;
    virtual void setPosition(const AcGePoint3d& position);
    /// The part's Z axis; always of unit length, or zero.
    AcGeVector3d direction() const;
    void setDirection(const AcGeVector3d& direction);
    virtual AcGeVector3d getXDirection() const;
    virtual void setXDirection(const AcGeVector3d& /*direction*/) {}
    /// The X axis of the local frame; in the base, that of the working drawing's UCS.
    virtual AcGeVector3d getReferenceDirection() const;
    virtual void getLocalFrame(AcGePoint3d& origin, AcGeVector3d& xAxis, AcGeVector3d& yAxis,
                               AcGeVector3d& zAxis) const;
    AcGePoint3d toLocalPoint(const AcGePoint3d& worldPoint) const;
    AcGePoint3d toWorldPoint(const AcGePoint3d& localPoint) const;

    /// For drag jigs, which need no open part: true remembers the position, false goes back to it.
    void holdPosition(bool hold);
    /// To the remembered position plus the offset.
    void moveHeldPosition(const AcGeVector3d& offset);

    /// Strictly between the two.
    virtual bool isElevationWithin(double low, double high) const;
    /// Heights in the view's system. Parts that slope answer for the place nearest to `point`.
    virtual double getTopLevel(const AcGePoint3d& point,
                               const IViewTransformationHelper& view) const;
    virtual double getCenterLevel(const AcGePoint3d& point,
                                  const IViewTransformationHelper& view) const;
    virtual double getBottomLevel(const AcGePoint3d& point,
                                  const IViewTransformationHelper& view) const;
    virtual double getConnectionLevel(const AcGePoint3d& point,
                                      const IViewTransformationHelper& view) const;

    EntityKind entityKind() const override { return EntityKind::kOtherPart; }
    /// With the X direction; pathway objects give their reference direction instead.
    EntityPose pose() const override;
    /// Gives the new part its device id and its GUID.
    void appendedToDrawing() override;

    // Product.

    const ustr& serieId() const;
    void setSerieId(ustr id);
    const astr& productKey() const;
    void setProductKey(astr key);
    const ustr& shownProductCode() const;
    void setShownProductCode(ustr code);

    /// The stored code; without one, that which the catalogue composes from key and serie id.
    astr getProductCode() const;
    /// The same within the 30 bytes of a family key.
    astr composedProductCode() const;
    /// Has the part update its product variable, record and text, in this order.
    void setProductCode(astr code);
    virtual bool hasProductCode(bool /*flag*/ = false) const { return false; }
    virtual bool lacksProductCode() const { return true; }
    virtual bool hasProductCodeForType() const { return false; }

    /// Negative for a type that has no products.
    int productIndex() const;
    /// The entry of the part's family in the project's product list. False, with a cleared
    /// entry, when the list has none.
    bool findProductRecord(ProductListEntry& entry) const;
    ustr projectProductCode() const;
    ustr productVariable1() const;
    ustr manufacturer() const;
    /// In the base, the national code of the product.
    virtual ustr getProductText() const;
    virtual ustr getDescriptionText() const { return {}; }

    /// The data records that hold the product's bytes and its geometry.
    AcDbObjectId productDataRecordId() const;
    bool setProductDataRecordId(AcDbObjectId record);
    AcDbObjectId productGeometryRecordId() const;
    bool setProductGeometryRecordId(AcDbObjectId record);
    /// The same records, also for a part that is not linked to them but has the names of theirs.
    virtual AcDbObjectId findProductDataRecord() const { return productDataRecordId(); }
    virtual AcDbObjectId findProductGeometryRecord() const { return productGeometryRecordId(); }

    /// Brings the part's layers up to date with the catalogue, but for those that are `done`.
    virtual void updateFromProductDatabase(LayerIdSet& done) = 0;
    virtual void updateProductVariable() = 0;
    virtual void updateProductRecord() = 0;
    virtual void updateProductText() = 0;

    /// Shape and dimension codes. Only their low 16 bits are filed and handed to libraries.
    const std::vector<std::int32_t>& shape() const;
    /// Copies as many as fit, and answers their number.
    int getShape(std::span<std::int16_t> values) const;
    void setShape(std::span<const std::int16_t> values);
    void setShape(std::vector<std::int32_t> values);

    // What the planner has written, and what refers to the part.

    const ustr& description() const;
    void setDescription(ustr text);
    const ustr& userVariable1() const;
    void setUserVariable1(ustr text);
    const ustr& userVariable2() const;
    void setUserVariable2(ustr text);

    /// The value of a property field; empty for a code that the part does not know. An override
    /// answers its own codes and passes the rest to its base.
    virtual bool formatPropertyValue(PropertyCode code, ustr& text,
                                     const PropertyFormat& format = {}) const;

    /// The dimension lines and other objects that follow the part. False when the list is full or
    /// has the id already, respectively lacks it.
    virtual bool addReference(AcDbObjectId id);
    virtual bool removeReference(AcDbObjectId id);
    /// Appends.
    void getReferenceIds(AcDbObjectIdArray& ids) const;

    // The room in which the part lies. Only `updateRoom` needs the part open.

    const ustr& roomCode() const { return roomCode_; }
    const ustr& roomName() const { return roomName_; }
    const ustr& roomGuid() const { return roomGuid_; }
    void clearRoom();
    /// False when the part stands in no room, or outside model space.
    bool updateRoom(bool clearFirst, bool requireFloorAccess);

    // Identity. The GUID is mirrored in the variable store, which is what a drawing keeps.

    /// Forty hex digits; empty while the part has none. Neither needs the part open.
    const astr& guidText() const { return guid_.text(); }
    std::uint32_t guidCounter() const { return guid_.counter(); }
    /// Takes the GUID from the store, else makes one. False when the part had one already.
    virtual bool ensureGuid();
    /// For the end of a subclass's reader. Answers whether the part has a GUID now.
    virtual bool loadGuidFromVariable();
    virtual bool renewGuid();
    /// Answers as `PartGuid::setFromText` does.
    virtual int setGuid(const char* text);

    ustr deviceId() const;
    bool isDeviceIdManual() const;
    void getDeviceIdFormat(deviceIdFormatType& format) const;
    void setDeviceIdFormat(const deviceIdFormatType& format);
    /// The format that the part's product or serie asks for; false when it names none.
    bool findDeviceIdFormat(deviceIdFormatType& format) const;
    /// Takes that format and the id that it gives; without one, the device id is cleared. While no
    /// project is open, only one that was entered by hand is.
    bool updateDeviceId();
    /// The same for a part that stays what it was: an id that was entered by hand is kept.
    void refreshDeviceId();
    /// For copies, which must not carry the text that belongs to the original alone.
    void clearTextOfOriginalOnly();

    /// 0 for none.
    int statusId() const;
    /// An id below 1 removes the status. True when one was stored.
    bool setStatusId(int id);

    /// False unless the part has all fields of the record.
    bool getRunningIndex(RunningIndexRecord& index) const;
    /// False, with nothing changed, for a record that is no valid index.
    bool setRunningIndex(const RunningIndexRecord& index);
    bool hasRunningIndex() const;
    /// False when there was none.
    bool clearRunningIndex();

    // The network, as far as the base knows of it.

    /// The attributes of a pathway object or an accessory. No other part has a store.
    virtual const QVar2* variableStore() const { return nullptr; }
    virtual int baseSystemType() const { return SystemType::kNone; }
    virtual void getSystemData(PartSystemData& /*data*/) const {}
    virtual bool canAcceptConnection() const { return true; }
    virtual void collectForSection(VolumeTotals& totals) const;

    /// The base gives type and position.
    bool getConnectionInfo(const AcGePoint3d& point, const AcGeVector3d& direction,
                           ConnectionInfoEx& info) const override;
    /// Whether a pick along `direction` may take the part; an override moves `point` onto it. The
    /// base asks only that the part is visible, and its layer on, thawed and unlocked.
    virtual bool isEditable(AcGePoint3d& point, double tolerance, const AcGeVector3d& direction,
                            PartPick& pick, bool takePosition, bool testDistance) const;
    virtual bool isNearLine(const AcGePoint3d& point, double tolerance,
                            const AcGeVector3d& direction) const;
    bool isNearLineIfEditable(const AcGePoint3d& point, double tolerance,
                              const AcGeVector3d& direction) const;

    // Exchange with the libraries and with sections. Overrides call their base first.

    /// Clears the record and fills it for a `RecordMode`. Answers the status id.
    virtual int fillPartRecord(dwptype& record, int mode) const;
    /// The base acts in `RecordMode::kGeometry` and `kProperties`. A field that is only the cut
    /// form of what the part holds leaves that as it is; a record that was filled without the
    /// product texts empties them. Answers 0.
    virtual int applyPartRecord(const dwptype& record, int mode);
    virtual bool writeVariables(QVar2& store, PartStyleRecord* style = nullptr) const;
    virtual bool readVariables(const QVar2& store);

    // Drawing.

    bool worldDraw(AcGiWorldDraw& draw) override;
    void viewportDraw(AcGiViewportDraw& draw) override;
    /// One of the two draws is given. The modes that were chosen come back in `options`.
    virtual void drawPart(AcGiWorldDraw* worldDraw, AcGiViewportDraw* viewportDraw,
                          RegenType regenType, za2optionstype& options, ModelView& view);
    /// Turns a viewport's preferences into the presentation, insulation and centre lines of this
    /// part, whose own modes go before them.
    void chooseDisplayModes(za2optionstype& options) const;
    /// Appends what `drawPart` draws. With `axisIfEmpty` there is always something to pick.
    void buildDrawModel(const ModelView& view, RegenType regenType, gm_model& model,
                        za2optionstype& options, bool axisIfEmpty) const;

    /// While set, the part draws nothing. Needs no open part.
    void setCancelDraw(bool cancel) { cancelDraw_ = cancel; }

    /// Appends the part's lines and surfaces, in world coordinates.
    virtual void buildBodyModel(gm_model& /*model*/, const ModelView& /*view*/,
                                const za2optionstype& /*options*/) const {}
    /// Appends the surfaces with which the part covers others.
    virtual void buildViewModel(gm_model& /*model*/, const ModelView& /*view*/,
                                const za2optionstype& /*options*/) const {}
    /// Makes hidden lines of those stretches that lie behind what always covers the part.
    virtual void coverLines(gm_model& /*lines*/, const ModelView& /*view*/,
                            const za2optionstype& /*options*/) const {}
    virtual void addAxisToModel(gm_model& model, const AcGeVector3d& axis) const;
    /// Appends what stands for the part in a section, in a `Presentation`.
    virtual void drawSymbol(gm_model& /*model*/, const AcGeVector3d& /*viewDirection*/,
                            int /*presentation*/, const SymbolSettings& /*settings*/) const {}
    /// True when a symbol of the part's own was drawn in place of its body.
    virtual bool drawPresentationSymbol(AcGiViewportDraw* /*viewportDraw*/,
                                        AcGiWorldDraw* /*worldDraw*/,
                                        const za2optionstype* /*options*/) {
        return false;
    }
    virtual void drawAccessoryGraphics(AcGiWorldDraw* /*worldDraw*/,
                                       AcGiViewportDraw* /*viewportDraw*/,
                                       RegenType /*regenType*/) {}

    /// What the part asks for in place of the viewport's preference; 0 for nothing.
    virtual int presentationMode() const { return 0; }
    virtual int insulationDisplayMode() const { return 0; }
    /// Fills the display record, and the styles when they are given, for the `Presentation` that
    /// `displayKind` names. The base clears the record.
    virtual void getDisplayTraits(za2optionstype& display, int displayKind,
                                  PartLineStyles* styles = nullptr) const;
    void fillDrawTraits(DrawTraitsTable& table) override = 0;
    /// Lays the drawing's override colour and linetype over the styles.
    virtual void fillDisplayDefaults(PartLineStyles& styles) const;
    virtual void getDrawLinetype(PartLineStyles& /*styles*/) const {}
    virtual void applyCustomLineStyle(PartStyleRecord& /*style*/) const {}

    ustr layerName() const;
    /// By `LayerKind`.
    AcDbObjectId layerIdOfKind(int kind) const;
    virtual AcDbObjectId getKindLayerId(int /*kind*/) const { return {}; }

    // Caches. A subclass drops them after every change of its geometry.

    /// An outline for one presentation, seen along one direction.
    void setCachedOutline(const AcGeVector3d& viewDirection, int presentation, OutlineState state,
                          const gm_model& model);
    /// Appends it when the presentation is the same and the view lies within a degree.
    OutlineState getCachedOutline(const AcGeVector3d& viewDirection, int presentation,
                                  gm_model& model) const;
    /// The outline, the cached shapes and the part's hide models.
    void dropCachedGeometry();
    virtual void clearCachedShapes() {}
    /// Overrides derive layers and styles anew; from mode 2 on only their linetypes.
    virtual bool invalidateCaches(int mode = 0);

    // Filing.

    /// As last read; current for a new part and after `upgradeVersion`. Needs no open part.
    std::int16_t formatVersion() const { return formatVersion_; }
    /// Converts what an older drawing holds. Answers 0 for success.
    virtual int upgradeVersion();
    /// Turns the hidden lines of the oldest streams into a cached outline.
    virtual void applyPendingUpdate();

    /// Both writers run `writeFields`, which is what a subclass overrides.
    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const override;
    virtual Acad::ErrorStatus dwgOutLegacyFields(AcDbDwgFiler& filer) const;
    /// `eMakeMeProxy` for a newer stream, and for a foreign object that is to stay a proxy.
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;
    /// DXF carries the position alone. The reader ends a section with `eEndOfFile`.
    Acad::ErrorStatus dxfOutFields(AcDbDxfFiler& filer) const override;
    Acad::ErrorStatus dxfInFields(AcDbDxfFiler& filer) override;
    /// The product's data records go along into another drawing.
    Acad::ErrorStatus deepClone(AcDbObject* owner, AcDbObject*& clone, AcDbIdMapping& mapping,
                                bool isPrimary = true) const override;
    Acad::ErrorStatus wblockClone(AcDbObject* owner, AcDbObject*& clone, AcDbIdMapping& mapping,
                                  bool isPrimary = true) const override;

protected:
    /// A visible stretch of one of a run's lines, as the oldest streams have it.
    struct [[gnu::packed]] LegacyBlock {
        std::uint8_t line = 0;
        float from = 0;  ///< along the run
        float to = 0;
    };

    /// The reference list is the first list of every part's stream; a subclass counts on from here.
    static constexpr int kFirstOwnListIndex = 1;

    ZIRNPart();

    /// An override writes its base's fields first, and gives up when that fails.
    virtual Acad::ErrorStatus writeFields(AcDbDwgFiler& filer, StreamLayout layout) const;

    /// What the base has no room for in its own block: the rest of a long reference list, the room
    /// and the device id. A subclass calls the first on the copy of its store that it is about to
    /// write, and the second on its store once that is read.
    void savePartVariables(QVar2& filedStore) const;
    void loadPartVariables(QVar2& store);

    /// The subclass section that each class of part adds to DXF: its marker and one point.
    static Acad::ErrorStatus dxfOutSection(AcDbDxfFiler& filer, std::string_view marker,
                                           const AcGePoint3d& point);
    /// Reads the points of such a section as the position, once its marker is passed.
    Acad::ErrorStatus dxfInPosition(AcDbDxfFiler& filer);
    /// The same for a section that holds a vector. The last one counts.
    static Acad::ErrorStatus dxfInVector(AcDbDxfFiler& filer, AcGeVector3d& vector);

    /// True for a class that calls `applyPendingUpdate` itself, once it has read its geometry.
    virtual bool keepsLegacyBlocks() const { return false; }
    bool hasPendingUpdate() const { return pendingUpdate_; }
    const std::vector<LegacyBlock>& legacyBlocks() const { return legacyBlocks_; }
    /// Clears the flag and the blocks.
    void finishPendingUpdate();

    /// As filed: empty when the code is composed.
    const astr& storedProductCode() const { return productCode_; }
    /// For readers: the oldest streams name a run's serie by its id alone.
    void takeProductCodeFromSerieId() { productCode_ = wideToAstr(serieId_); }

private:
    /// The texts of a `deviceIdFormatType`, without its 2400 bytes in every part.
    struct DeviceId {
        std::int32_t formatId = -1;
        ustr formatName;
        ustr format;
        ustr text;
    };

    /// Asserts write access; null for a part without a store.
    QVar2* writableStore();
    /// Those that the part finds by their names.
    void copyNamedProductRecords(const AcDbIdMapping& mapping) const;
    AcGeMatrix3d localToWorld() const;
    /// That of the working drawing's floor.
    static ustr floorName();
    void mirrorGuid();
    void loadDeviceId(const QVar2& store);

    void readProductFields(AcDbDwgFiler& filer);
    void readOutlineFields(AcDbDwgFiler& filer);

    bool isVisibleAndUnlocked() const;
    /// True when the part was drawn from the hidden-line model that the viewport has for it.
    bool drawHiddenModel(int viewportNumber, const ModelView& view, za2optionstype& options,
                         AcGiViewportDraw* viewportDraw, AcGiWorldDraw* worldDraw);

    std::int16_t formatVersion_ = FormatVersion::kCurrent;
    char partType_ = PartType::kOpenEnd;
    bool pendingUpdate_ = false;
    bool positionHeld_ = false;
    bool cancelDraw_ = false;
    std::uint32_t extraWord_ = 0;  ///< Carried and filed; it means nothing here.
    AcGePoint3d position_;
    AcGeVector3d direction_;
    AcGePoint3d heldPosition_;

    ustr serieId_;
    astr productCode_;
    astr productKey_;
    ustr shownProductCode_;
    std::vector<std::int32_t> shape_;
    AcDbObjectId productDataRecord_;
    AcDbObjectId productGeometryRecord_;

    ustr description_;
    ustr userVariable1_;
    ustr userVariable2_;
    ZIRNConnection references_;

    /// The first record is a header: presentation, state and view direction.
    std::vector<GeometryRecord> outline_;
    std::vector<LegacyBlock> legacyBlocks_;

    PartGuid guid_;
    DeviceId deviceId_;
    ustr roomCode_;
    ustr roomName_;
    ustr roomGuid_;

public:
    // These belong to the interface of the class, though nothing in this module calls them.

    void getSerieId(std::span<char16_t> buffer) const;
    void getProductKey(std::span<char> buffer) const;
    /// These five need no open part.
    bool isPositionHeld() const { return positionHeld_; }
    bool isDrawCancelled() const { return cancelDraw_; }
    void setRoomCode(ustr code) { roomCode_ = std::move(code); }
    void setRoomName(ustr name) { roomName_ = std::move(name); }
    void setRoomGuid(ustr guid) { roomGuid_ = std::move(guid); }
    /// A 16-bit count and the bytes. With `legacy`, wide text stands in the ANSI code page.
    static Acad::ErrorStatus dwgOutWideString(AcDbDwgFiler& filer, const ustr& text, bool legacy);
    static Acad::ErrorStatus dwgInWideString(AcDbDwgFiler& filer, ustr& text, bool legacy);
    static Acad::ErrorStatus dwgOutNarrowString(AcDbDwgFiler& filer, const astr& text);
    static Acad::ErrorStatus dwgInNarrowString(AcDbDwgFiler& filer, astr& text);
};
