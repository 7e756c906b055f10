#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "annotations/annotation_base.h"
#include "parts/connection_describer.h"
#include "platform/libraries/util/strings.h"
#include "platform/records/style_records.h"
#include "store/connection_list.h"
#include "store/variable_store.h"

class DimTextTable;
class ZIRNDimLineDraw;
struct DimTextItem;

/// The bits of a dimension line's flag word, as filed.
namespace DimLineFlag {
constexpr std::uint32_t kRuleUnder = 0x1;  ///< under the last line of each object
constexpr std::uint32_t kRuleOver = 0x2;   ///< over the first line of each object
constexpr std::uint32_t kColumnPerObject = 0x4;
constexpr std::uint32_t kUnderline = 0x8;
constexpr std::uint32_t kStem = 0x10;
constexpr std::uint32_t kRectangle = 0x20;
constexpr std::uint32_t kCentred = 0x40;
constexpr std::uint32_t kRightAligned = 0x80;
constexpr std::uint32_t kLeader = 0x200;
constexpr std::uint32_t kDimension = 0x400;
constexpr std::uint32_t kTextOnly = 0x800;
constexpr std::uint32_t kHasVersion = 0x1000;
constexpr std::uint32_t kCircle = 0x2000;
constexpr std::uint32_t kPlainText = 0x20000;  ///< The text is one block without placeholders.
}  // namespace DimLineFlag

/// The bits of a cell in `ZIRNDimLine::getCellStates`.
namespace CellState {
constexpr std::uint16_t kRuleUnder = 1;
constexpr std::uint16_t kRuleOver = 2;
}  // namespace CellState

namespace LeaderMode {
constexpr int kTextOnly = 0;
constexpr int kLeader = 1;     ///< From the first attached object.
constexpr int kDimension = 2;  ///< Across all attached objects, with a tick at each.
}  // namespace LeaderMode

namespace EndMarker {
constexpr std::uint8_t kNone = 0;
constexpr std::uint8_t kTick = 1;
constexpr std::uint8_t kArrowhead = 2;
constexpr std::uint8_t kCircle = 3;

/// What `setEndMarker` takes for "as it is".
constexpr std::uint8_t kKeepStyle = 255;
constexpr double kKeepSize = -1;
constexpr double kDefaultSize = 50;
}  // namespace EndMarker

/// The plane in which the texts of a dimension line are drawn.
enum class DimOrientation {
    kOwn = -1,  ///< By the line's normal and X direction.
    kViewPlane = 0,
    kStoredFrame = 1,
};

/// A leader from one or more objects to a block of text that shows their values.
///
/// The line keeps a template, never a formatted text: the values are asked of the objects at every
/// draw. With several objects the template may hold one part for each, separated by ";". Attach
/// points and text parts are indexed like the attached objects, of which there may be more.
///
/// The objects name the line in their own reference lists; keeping both sides in step is the
/// caller's task. Getters need the line open for read, setters for write.
class ZIRNDimLine : public AnnotationBase, public ConnectionDescriber {
public:
    ACRX_DECLARE_MEMBERS(ZIRNDimLine)

    /// The text colour that `applyDimensionFormat` replaces by the format's.
    static constexpr std::uint16_t kColorOfFormat = 301;
    static constexpr double kDefaultTextHeight = 50;

    ZIRNDimLine();

    // Place.

    /// The end of the leader at which the text stands.
    AcGePoint3d position() const;
    virtual void setPosition(const AcGePoint3d& position);
    virtual AcGeVector3d xDirection() const;
    virtual void setXDirection(const AcGeVector3d& direction);
    AcGeVector3d normal() const;
    void setNormal(const AcGeVector3d& normal);

    /// The frame in which the line was made; its normal is the view direction of that moment.
    /// False, with Z, X and Y, for a line that has none.
    bool getAxes(AcGeVector3d& normal, AcGeVector3d& x, AcGeVector3d& y) const;
    void setAxes(const AcGeVector3d& normal, const AcGeVector3d& x, const AcGeVector3d& y);

    /// The bends of the leader, from the objects towards the text.
    const std::vector<AcGePoint3d>& vertices() const;
    void setVertices(std::vector<AcGePoint3d> vertices);

    /// Moves position, vertices and attach points.
    void translateBy(double dx, double dy, double dz);
    /// Strictly between the two.
    virtual bool isWithinLevels(double bottom, double top) const;
    /// Whether the position, an attach point or a vertex lies within `radius` of that line.
    bool isNearLine(const AcGePoint3d& point, double radius, const AcGeVector3d& direction) const;

    // Attached objects.

    int attachedCount() const;
    /// Appends.
    void getAttachedIds(AcDbObjectIdArray& ids) const;
    /// Adds no attach point. False when the list is full or has the id already.
    bool appendAttached(AcDbObjectId id);
    bool replaceAttached(AcDbObjectId oldId, AcDbObjectId newId);
    /// The object's attach point and text part go with it, unless it is the last one left.
    bool removeAttached(AcDbObjectId id);

    /// The position for an object that has no attach point.
    AcGePoint3d getAttachPoint(AcDbObjectId id) const;
    /// Does nothing for an object that has no attach point.
    void setAttachPoint(AcDbObjectId id, const AcGePoint3d& point);
    const std::vector<AcGePoint3d>& attachPoints() const;
    void setAttachPoints(std::vector<AcGePoint3d> points);

    // The template.

    /// The index that means the whole text, however many objects there are.
    static constexpr int kWholeText = -1;

    /// With fewer than two objects the whole text stands for every index. The getter is false for
    /// an empty text; neither finds a part that the text or the list of objects lacks.
    bool getTextPart(ustr& text, int index) const;
    void setTextPart(const ustr& text, int index);

    /// Bit 0 for "{M1}" in the text, and so on to bit 4 for "{M5}".
    std::uint32_t measureTokenMask() const;
    /// Replaces those tokens for which the line has a measure value.
    void expandMeasureTokens(ustr& text) const;
    /// For the measure values, `Var::kFirstMeasureValue` and the four ids behind it.
    bool getStringVariable(int id, ustr& text) const;
    bool setStringVariable(int id, const ustr& text);

    /// The texts as they would be drawn now, with their rules; not measured or placed.
    DimTextTable laidOutTexts() const;
    /// Sixteen `CellState` bits for each cell of that table, column by column. Empty when the
    /// planner has set none.
    std::vector<std::uint8_t> getCellStates() const;
    void setCellStates(const std::vector<std::uint16_t>& cellStates);

    // Appearance.

    virtual double textHeight() const;
    /// Both answer what was stored before.
    double setTextHeight(double height);
    std::uint16_t setTextColor(std::uint16_t color);
    /// Null stands for the project's annotation style.
    void setTextStyleId(AcDbObjectId style);

    /// `DimLineFlag`s.
    std::uint32_t flags() const;
    void toggleFlags(std::uint32_t bits);
    void clearFlags();
    bool hasPropertyLineFlag() const;
    /// Any number that is no other `LeaderMode` counts as `kDimension`.
    void setLeaderMode(int mode);
    /// Replaces all flags. False for null.
    bool setDisplayOptions(const DimDisplayOptions* options);

    /// The outputs may be null.
    void getEndMarker(std::uint8_t* style, double* size) const;
    bool setEndMarker(std::uint8_t style, double size);
    /// Of the end markers. A value outside 0.2 to 4 is ignored.
    void scale(double* value) const;
    bool setScale(double value);

    /// Lines made by automatic dimensioning carry a mark, and keep their own orientation. The
    /// value is -1 for a line without.
    bool automaticDimensionMark(std::int16_t* value) const;
    bool isAutomaticDimension() const;

    ustr layerName() const;

    // The dimension format, which the catalogue chooses for the first attached object.

    bool getDimensionFormat(DimFormatRecord& format) const;
    /// Takes layers, colours, lineweights and linetype from it; with `useDefaultLayer` the line
    /// itself goes to the product's default layer. False without a project, and without a format:
    /// then the line has the drawing's defaults.
    virtual bool applyDimensionFormat(bool useDefaultLayer = false);
    bool measuresVoidProvision() const;
    ustr voidProvisionOwnerText() const;

    /// Sets the text part of one object and applies the format. A line with a single object takes
    /// the other settings too.
    bool applyTextSettings(const vyldimformattype* settings, int index);
    /// The same for every attached part of that system code and class letter. Answers their
    /// number, or -1 for null.
    int applyTextSettingsToMatching(int systemCode, char classLetter,
                                    const vyldimformattype* settings);

    // Drawing.

    bool worldDraw(AcGiWorldDraw& draw) override;
    void viewportDraw(AcGiViewportDraw& draw) override;
    /// One of the two draws is given. The two directions count in `kViewPlane` alone.
    void drawDimension(AcGiWorldDraw* worldDraw, AcGiViewportDraw* viewportDraw,
                       const AcGeVector3d& viewDirection, DimOrientation orientation,
                       const AcGeVector3d& upDirection);
    /// Whether the frame's normal lies within `tolerance` (radians) of the view direction, or of
    /// one of the standard views in the mask.
    bool matchesViewDirection(const AcGeVector3d& viewDirection, unsigned standardViews,
                              double tolerance) const;
    bool isShownInCurrentView() const;

    // As an entity of the product and of the host.

    EntityKind entityKind() const override { return EntityKind::kDimLine; }
    void fillDrawTraits(DrawTraitsTable& table) override;
    bool getConnectionInfo(const AcGePoint3d& point, const AcGeVector3d& direction,
                           ConnectionInfoEx& info) const override;

    /// Moves the points; the texts keep their directions. Scaling leaves the line alone.
    Acad::ErrorStatus transformBy(const AcGeMatrix3d& matrix) override;
    Acad::ErrorStatus getOsnapPoints(AcDb::OsnapMode mode, int marker, const AcGePoint3d& pickPoint,
                                     const AcGePoint3d& lastPoint,
                                     const AcGeMatrix3d& viewTransform,
                                     AcGePoint3dArray& snapPoints,
                                     AcDbIntArray& geometryIds) const override;
    using AcDbEntity::getGripPoints;
    using AcDbEntity::moveGripPointsAt;
    /// The vertices, then the position.
    Acad::ErrorStatus getGripPoints(AcGePoint3dArray& gripPoints, AcDbIntArray& snapModes,
                                    AcDbIntArray& geometryIds) const override;
    Acad::ErrorStatus moveGripPointsAt(const AcDbIntArray& indices,
                                       const AcGeVector3d& offset) override;
    /// The attach points, then the grips.
    Acad::ErrorStatus getStretchPoints(AcGePoint3dArray& stretchPoints) const override;
    Acad::ErrorStatus moveStretchPointsAt(const AcDbIntArray& indices,
                                          const AcGeVector3d& offset) override;
    void list() const override;

    /// DXF carries none of the line's data.
    Acad::ErrorStatus dxfOutFields(AcDbDxfFiler& filer) const override;
    Acad::ErrorStatus dxfInFields(AcDbDxfFiler& filer) override;

protected:
    void writeFields(AcDbDwgFiler& filer, StreamLayout layout) const override;
    Acad::ErrorStatus readFields(AcDbDwgFiler& filer) override;
    /// As last read; current for a new line.
    std::int16_t formatVersion() const { return version_; }

    /// Fills the pass's table. With false the leader alone is drawn.
    virtual bool layoutText(ZIRNDimLineDraw& draw) const;

    /// Null when nothing is attached.
    AcDbObjectId firstAttached() const { return attached_[0]; }
    /// A colour of the format, in which one code stands for that of the first object's system.
    std::uint16_t resolveFormatColor(std::uint16_t color) const;

private:
    struct Frame {
        AcGeVector3d normal;
        AcGeVector3d x;
        AcGeVector3d y;
    };

    static constexpr std::int16_t kFrameOfNewLine = 2;
    static constexpr std::uint16_t kDefaultColor = AcDb::kColorWhite;

    bool hasFlag(std::uint32_t bits) const { return (flags_ & bits) != 0; }
    /// The plane in which the line is read: the stored axes, with the normal that they give. That
    /// is +Z in every plan, where the stored normal of old lines points up and that of others down.
    Frame readingPlane() const;
    AcGePoint3d& gripPoint(int index);
    void transformPoints(const AcGeMatrix3d& matrix);
    /// What belongs to the object that stood at this place in the list.
    void removePointAndTextPart(int index);
    double markerSize() const;

    double filedTextHeight() const;
    QVar2 filedVariables() const;
    void takeFiledVariables();
    void forgetDroppedObjects();

    /// Nothing for a view in which the line is not shown.
    std::optional<DimOrientation> orientationIn(AcGiViewportDraw& draw,
                                                const AcGeVector3d& viewDirection) const;
    void chooseTextAxes(ZIRNDimLineDraw& draw, const AcGeVector3d& viewDirection,
                        DimOrientation orientation, const AcGeVector3d& upDirection) const;

    void buildLeaderPoints(ZIRNDimLineDraw& draw) const;
    void drawLeader(ZIRNDimLineDraw& draw) const;
    AcGeVector3d markerDirection(const ZIRNDimLineDraw& draw) const;
    void drawEndMarker(ZIRNDimLineDraw& draw, const AcGePoint3d& point,
                       const AcGeVector3d& direction) const;
    void drawTicks(ZIRNDimLineDraw& draw) const;
    /// The last leg of the leader before this point, which its text or first vertex begins.
    AcGeVector3d leaderTo(const AcGePoint3d& point) const;
    void adjustTick(AcGeVector3d& tick, const ZIRNDimLineDraw& draw, std::size_t index) const;

    /// What stands between the separators; the whole text when it has none.
    ustr textFieldOf(int index) const;
    std::vector<DimTextItem> formatLines(AcDbObjectId object, ustr text) const;
    void addFlowBalanceLine(ZIRNDimLineDraw& draw) const;
    void applyCellStates(ZIRNDimLineDraw& draw) const;
    void measureTexts(ZIRNDimLineDraw& draw) const;
    void placeTexts(ZIRNDimLineDraw& draw) const;
    void drawTextFrame(ZIRNDimLineDraw& draw) const;
    void drawTexts(ZIRNDimLineDraw& draw) const;

    std::int16_t version_ = FormatVersion::kCurrent;
    std::uint32_t flags_ = DimLineFlag::kHasVersion;
    /// In the oldest streams it tells a dimension from a free text; since then only carried.
    std::int16_t legacyKind_ = 0;

    AcGePoint3d position_;
    AcGeVector3d xDirection_ = AcGeVector3d::kXAxis;
    AcGeVector3d normal_ = AcGeVector3d::kZAxis;
    std::int16_t frameState_ = kFrameOfNewLine;  ///< The frame counts while this is above 0.
    Frame frame_;

    ZIRNConnection attached_;
    std::vector<AcGePoint3d> attachPoints_;
    std::vector<AcGePoint3d> vertices_;

    ustr text_;
    /// In the oldest streams a factor of the project's annotation height.
    double storedTextHeight_ = kDefaultTextHeight;
    AcDbObjectId textStyle_;
    std::uint16_t textColor_ = kDefaultColor;
    std::uint16_t ruleColor_ = kDefaultColor;
    AcDb::LineWeight textLineWeight_ = AcDb::kLnWtByLwDefault;
    AcDb::LineWeight ruleLineWeight_ = AcDb::kLnWtByLwDefault;
    AcDbObjectId lineLayer_;
    AcDbObjectId ruleLayer_;

    QVar2 variables_;
};
