#pragma once

#include <array>
#include <memory>
#include <optional>
#include <vector>

#include "annotations/annotation_base.h"
#include "parts/connection_describer.h"
#include "parts/texts/property_source.h"
#include "platform/host/geometry/arrays.h"
#include "platform/host/geometry/line.h"
#include "platform/host/geometry/plane.h"
#include "platform/libraries/qgeom/model.h"
#include "store/connection_list.h"
#include "store/variable_store.h"

class ZIRNPart;
enum class OutlineState : std::int16_t;
struct deviceIdFormatType;
struct ModelView;
struct PartLineStyles;
struct RunningIndexRecord;
struct vyllayerinfotype;
struct za2optionstype;

/// How a section shows a part. The numbers stand in drawings.
namespace CutKind {
constexpr std::int16_t kSingleLine = 1;
constexpr std::int16_t kOutline = 2;
constexpr std::int16_t kOutlineWithoutCentreLines = 3;
}  // namespace CutKind

/// Where a section part comes from. Its points are in the coordinates of its model.
struct SectionPartSource {
    /// Comes to lie on the origin, as does the position of the section.
    AcGePoint3d referencePoint;
    AcDbObjectId id;
    /// The path of the external reference that holds the object; empty for none.
    ustr file;
    AcGePoint3d dimLinePosition;
    /// Cut along a section line, as against a plan section.
    bool vertical = false;
};

/// How a section has cut an object that is not the electrical module's.
struct SectionPartCut {
    std::int16_t kind = CutKind::kOutline;
    bool isPipe = false;  ///< It is a duct or pipe run.
    bool flat = false;    ///< The model is drawn as it is, and never projected.
    /// The ends of the pieces of a run's axis, in pairs.
    AcGePoint3dArray pipePoints;
};

/// A duct or pipe in the coordinates of its own drawing.
struct SectionPartRun {
    AcGeLineSeg3d axis;
    int systemId = 0;
    int systemType = 0;  ///< Without its offset.
};

/// One object as a section view shows it. It keeps the cut geometry and a copy of the object's
/// variables, and does not follow the object: only an update of the section brings it up to date.
class ZIRNSectionPart : public AnnotationBase,
                        public ConnectionDescriber,
                        public PartRepresentative {
public:
    ACRX_DECLARE_MEMBERS(ZIRNSectionPart)

    ZIRNSectionPart();
    /// Takes the source's variables and styles when it is a part of the product.
    ZIRNSectionPart(const gm_model& model, const SectionPartSource& source,
                    const SectionPartCut& cut);
    /// For an object of the electrical module.
    ZIRNSectionPart(const gm_model& model, const SectionPartSource& source, std::int16_t colour);

    // The source.

    /// Whether it is a part of the product, respectively an object of the electrical module.
    bool fromTav() const;
    bool fromQme() const;
    /// The file is as `toProjectRelativePath` has it, and empty for the drawing of the section's
    /// mark.
    void getSourceFile(ustr& file, AcDbHandle& handle) const;
    /// In the same drawing.
    void setSource(AcDbHandle handle);
    /// Replaces the variables and styles by those of a part; for any other id, by no variables.
    void copySourceData(AcDbObjectId source);
    const QVar2& getSourceVariables() const;
    void setSourceVariables(QVar2 variables);
    /// Whether an object is of the kind that it shows, and in the same system.
    bool showsOneLike(const AcDbEntity& object) const;
    /// The source as it was, outside any drawing: for its property texts. Null unless it was a
    /// part of the product.
    std::unique_ptr<ZIRNPart> makeSourceProxy() const override;
    /// The source's system type, without its offset.
    int sourceCode() const;
    /// The duct or pipe that it shows, as it lay when the part was made. Nothing for other objects,
    /// nor when an older release has not kept it.
    std::optional<SectionPartRun> sourceRun() const;

    /// The getters are false unless all fields of the record are there.
    bool getRunningIndex(RunningIndexRecord& index) const;
    void setRunningIndex(const RunningIndexRecord& index);
    bool getDeviceId(deviceIdFormatType& format) const;
    astr deviceIdText() const;

    // Its section and its dimension lines.

    AcDbObjectId section() const;
    void setSection(AcDbObjectId section);
    /// Nothing happens to a part of another section.
    void replaceSection(AcDbObjectId oldSection, AcDbObjectId newSection);

    /// False when the list is full or has the id already, respectively lacks it.
    bool addReference(AcDbObjectId id);
    bool removeReference(AcDbObjectId id);
    /// Appends.
    void getReferences(AcDbObjectIdArray& ids) const;

    // Layer and style. These answer as `ensureLayer` does for the main layer.

    bool applyStyleRecord(const vyllayerinfotype& record);
    /// The layer that suits the source. The colour is for one that belongs to neither module.
    bool setLayerByNames(std::u16string_view plainLayer, std::u16string_view electricalLayer,
                         std::u16string_view designLayer, std::uint16_t colour);
    /// False also without a project, or without a style for such parts in it.
    bool setLayerByProduct();
    /// Layer, linetype and colour of the part that this one replaces.
    void takeLookOf(const ZIRNSectionPart& old);

    // Geometry.

    /// Of a section along a line: it is drawn flat and as in the plan, from wherever one looks.
    bool isVertical() const;
    /// Where a dimension line attaches: on the axis of a run, else at the source's position.
    AcGePoint3d closestPointTo(const AcGePoint3d& point) const;
    /// Only what shows a part of the product is ever near.
    bool isNearLine(const AcGePoint3d& point, double distance, const AcGeVector3d& direction) const;
    bool fillConnectionInfo(const AcGePoint3d& point, ConnectionInfoEx& info) const;
    bool getConnectionInfo(const AcGePoint3d& point, const AcGeVector3d& direction,
                           ConnectionInfoEx& info) const override;

    /// Both replace what the model holds. In the second, runs and fittings that are single lines
    /// have thin bodies to cover others with.
    void copyModel(gm_model& model) const;
    void getHideModel(gm_model& model) const;
    /// The hidden-line picture for views within a degree of the direction. `key` is the
    /// presentation of `fillDisplayRecord`; for a flat part nothing is kept.
    void setViewCache(const AcGeVector3d& direction, const gm_model& model, OutlineState result,
                      int key);
    void clearViewCache();
    /// Sets presentation and insulation mode, and fills the styles when they are given.
    void fillDisplayRecord(za2optionstype& display, PartLineStyles* styles = nullptr) const;

    /// While a jig drags it, the part is drawn moved by the offset. Neither is filed, or needs the
    /// part open.
    void setDragging(bool dragging) { dragging_ = dragging; }
    void setDragOffset(const AcGeVector3d& offset) { dragOffset_ = offset; }

    EntityKind entityKind() const override { return EntityKind::kSectionPart; }
    EntityPose pose() const override;
    void fillDrawTraits(DrawTraitsTable& table) override;

    bool worldDraw(AcGiWorldDraw& draw) override;
    void viewportDraw(AcGiViewportDraw& draw) override;
    Acad::ErrorStatus transformBy(const AcGeMatrix3d& matrix) override;
    Acad::ErrorStatus getOsnapPoints(AcDb::OsnapMode mode, int marker, const AcGePoint3d& pickPoint,
                                     const AcGePoint3d& lastPoint,
                                     const AcGeMatrix3d& viewTransform,
                                     AcGePoint3dArray& snapPoints,
                                     AcDbIntArray& geometryIds) const override;
    /// One grip, which moves the whole part.
    using AcDbEntity::getGripPoints;
    Acad::ErrorStatus getGripPoints(AcGePoint3dArray& gripPoints, AcDbIntArray& snapModes,
                                    AcDbIntArray& geometryIds) const override;
    Acad::ErrorStatus getStretchPoints(AcGePoint3dArray& stretchPoints) const override;
    Acad::ErrorStatus moveStretchPointsAt(const AcDbIntArray& indices,
                                          const AcGeVector3d& offset) override;
    void list() const override;

private:
    template <std::size_t Count>
    static std::array<std::int16_t, Count> allOf(std::int16_t value) {
        std::array<std::int16_t, Count> values;
        values.fill(value);
        return values;
    }

    void takeSource(const gm_model& model, const SectionPartSource& source);
    /// Where it lay when the part was made, since its variables are renewed without the picture.
    void rememberRun();
    /// The first point of the model; without one, where dimension lines attach.
    AcGePoint3d basePoint() const;
    /// The XY plane, and false, when the part has no section that opens.
    bool getDrawingPlane(AcGePlane& plane) const;
    AcGePoint3d closestPointOnRun(const AcGePoint3d& point) const;
    void listIdentity() const;

    int viewKey() const;
    PartLineStyles lineStyles() const;
    /// False when the hidden-line picture says that nothing of the part shows.
    bool getModelInView(const ModelView& view, gm_model& shown) const;
    void drawModel(AcGiWorldDraw* worldDraw, AcGiViewportDraw* viewportDraw, gm_model& shown) const;

    void writeFields(AcDbDwgFiler& filer, StreamLayout layout) const override;
    Acad::ErrorStatus readFields(AcDbDwgFiler& filer) override;

    AcDbObjectId section_;
    ZIRNConnection references_;
    QVar2 ownVariables_;

    bool fromTav_ = false;
    bool fromQme_ = false;
    ustr sourceFile_;
    AcDbHandle sourceHandle_;
    QVar2 sourceVariables_;

    GeometryModel model_;
    AcGePoint3d dimLinePosition_;
    AcGePoint3dArray pipePoints_;
    std::int16_t cutKind_ = CutKind::kOutline;
    bool isPipe_ = false;
    bool flat_ = false;
    /// The first record is a header: key, result and view direction.
    std::vector<GeometryRecord> viewCache_;

    /// The first five colours and the lineweights as in a `PartStyleRecord`.
    std::array<std::int16_t, 9> colours_ = allOf<9>(AcDb::kColorWhite);
    std::array<std::int16_t, 5> lineweights_ = allOf<5>(AcDb::kLnWtByLwDefault);
    AcDbObjectId linetype_;
    std::array<AcDbObjectId, 7> reservedIds_;

    bool dragging_ = false;
    AcGeVector3d dragOffset_;
};

/// Opens through the current transaction; `eNotThatKindOfClass`, and null, for any other object.
Acad::ErrorStatus getSectionPartInTransaction(ZIRNSectionPart*& part, AcDbObjectId id,
                                              AcDb::OpenMode mode, bool openErased = false);
