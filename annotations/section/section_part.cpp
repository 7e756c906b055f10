/*
 * Holds the life of one part in a section view: taking over geometry and origin from a source,
 * belonging to a section, getting layer and colour, being moved, and being listed. The
 * constructors copy the source's model and shift it so that the reference point falls on the
 * origin; from then on edits that move the part go through transformBy(). Which module the source
 * came from, kept in fromTav_ and fromQme_, steers the choice of layer and colour. Moving or
 * restyling empties viewCache_, so a hidden-line picture has to be set after those calls, not
 * before.
 */
#include "annotations/section/section_part.h"

#include "annotations/annotation_helpers.h"
#include "annotations/section/section.h"
#include "drawing/coordinates/geometry.h"
#include "drawing/drawing_paths.h"
#include "drawing/styles/symbol_tables.h"
#include "drawing/text/messages.h"
#include "parts/running_index.h"
#include "platform/host/database/open_object.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/records/style_records.h"
#include "store/open_guards.h"
#include "store/variable_ids.h"

// These names identify the entity in stored drawings, so renaming them would keep existing parts
// from being recognised.
ACRX_DXF_DEFINE_MEMBERS(ZIRNSectionPart, AcDbEntity, "ZIRNSECTIONPART", "\"Korvex\"");

namespace {

/// The point of a part that is nearest to this one tells how far an edit has moved it.
constexpr AcGePoint3d kFarLowerLeft(-1e6, -1e6, 0);

const char* truthLetter(bool value) {
    return value ? "t" : "f";
}

}  // namespace

// Gives isVertical() a value to read before a source or a file has filled the part.
ZIRNSectionPart::ZIRNSectionPart() {
    ownVariables_.set(Var::kVerticalSection, false);
}

ZIRNSectionPart::ZIRNSectionPart(const gm_model& model, const SectionPartSource& source,
                                 const SectionPartCut& cut)
    : pipePoints_(cut.pipePoints), cutKind_(cut.kind), isPipe_(cut.isPipe), flat_(cut.flat) {
    // The pipe points must be in place by now, because takeSource() shifts them together with the
    // model. rememberRun() comes last, when geometry and source data are both there.
    takeSource(model, source);
    copySourceData(source.id);
    rememberRun();
}

// No source data is copied here, and the cut keeps its defaults: an outline, neither pipe nor
// flat. The colour passed in stays, since applyStyleRecord() does not replace it for such parts.
ZIRNSectionPart::ZIRNSectionPart(const gm_model& model, const SectionPartSource& source,
                                 std::int16_t colour)
    : fromQme_(true) {
    colours_.front() = colour;
    takeSource(model, source);
}

void ZIRNSectionPart::takeSource(const gm_model& model, const SectionPartSource& source) {
    model_ = GeometryModel(model);
    dimLinePosition_ = source.dimLinePosition;
    // Must follow the two assignments above, or the model and the dimension line position would
    // stay in source coordinates. With the reference point at (100,50,0), a model point (103,50,0)
    // comes to (3,0,0). The class is named because a virtual call in a constructor reaches no
    // further than this class anyway.
    ZIRNSectionPart::transformBy(AcGeMatrix3d::translation(-source.referencePoint.asVector()));
    sourceHandle_ = source.id.handle();
    if (!source.file.empty()) {
        // A handle is unique only within its drawing, so the file is needed to tell sources in
        // external references apart.
        sourceFile_ = toProjectRelativePath(source.file);
    }
    ownVariables_.set(Var::kVerticalSection, source.vertical);
}

bool ZIRNSectionPart::isVertical() const {
    return ownVariables_.get(Var::kVerticalSection) != 0;
}

AcGePoint3d ZIRNSectionPart::basePoint() const {
    assertReadEnabled();
    return model_.empty() ? dimLinePosition_ : model_.records().front().point.get();
}

bool ZIRNSectionPart::getDrawingPlane(AcGePlane& plane) const {
    // A plane is set in either case, so a caller that only draws may ignore the result.
    const AcDbObjectPointer<ZIRNSection> owner(section_);
    plane = owner ? owner->basePlane() : AcGePlane::kXYPlane;
    return static_cast<bool>(owner);
}

AcDbObjectId ZIRNSectionPart::section() const {
    assertReadEnabled();
    return section_;
}

void ZIRNSectionPart::setSection(AcDbObjectId section) {
    assertWriteEnabled();
    section_ = section;
}

// Comparing needs the part open for reading only; the check for writing comes in setSection(), and
// so only for a part that really changes.
void ZIRNSectionPart::replaceSection(AcDbObjectId oldSection, AcDbObjectId newSection) {
    if (section() == oldSection) {
        setSection(newSection);
    }
}

bool ZIRNSectionPart::addReference(AcDbObjectId id) {
    assertWriteEnabled();
    return references_.append(id);
}

bool ZIRNSectionPart::removeReference(AcDbObjectId id) {
    assertWriteEnabled();
    return references_.remove(id);
}

void ZIRNSectionPart::getReferences(AcDbObjectIdArray& ids) const {
    assertReadEnabled();
    ids.append(references_.ids());
}

// The answer concerns the main layer alone. Colour and linetype are set even when the layer is not
// usable.
bool ZIRNSectionPart::applyStyleRecord(const vyllayerinfotype& record) {
    assertWriteEnabled();
    const bool layerUsable = putOnMainLayer(*this, record);
    // Three cases: a product part keeps its colours and its colour index is left alone, an
    // electrical one applies the colour that it was made with, and any other takes the record's
    // colour.
    if (!fromTav_) {
        if (!fromQme_) {
            colours_.front() = static_cast<std::int16_t>(record.colour);
        }
        setColorIndex(colours_.front());
    }
    viewCache_.clear();
    setLinetypeOrDefaults(*this, kContinuousLinetypeName);
    return layerUsable;
}

bool ZIRNSectionPart::setLayerByNames(std::u16string_view plainLayer,
                                      std::u16string_view electricalLayer,
                                      std::u16string_view designLayer, std::uint16_t colour) {
    vyllayerinfotype record;
    // The electrical module is asked first and would win if both flags were set. Only the last
    // branch fills in a colour, because applyStyleRecord() ignores the record's colour in the
    // other two.
    if (fromQme_) {
        record.layerName = electricalLayer;
    } else if (fromTav_) {
        record.layerName = designLayer;
    } else {
        record.layerName = plainLayer;
        record.colour = colour;
    }
    return applyStyleRecord(record);
}

bool ZIRNSectionPart::setLayerByProduct() {
    const char layerClass = fromQme_   ? LayerClass::kSectionElectricalPart
                            : fromTav_ ? LayerClass::kSectionProductPart
                                       : LayerClass::kSectionOtherPart;
    vyllayerinfotype record;
    // Without a style applyStyleRecord() is not reached, so layer, colour and hidden-line picture
    // stay as they were.
    return findProjectStyle(*this, layerClass, record) && applyStyleRecord(record);
}

void ZIRNSectionPart::takeLookOf(const ZIRNSectionPart& old) {
    assertWriteEnabled();
    setPropertiesFrom(old);
    // lineStyles() draws with colours_ and not with the entity's colour index, so copying the
    // entity properties is not enough. A product part keeps the colours of its own source.
    if (!fromTav_) {
        colours_.front() = old.colours_.front();
    }
}

EntityPose ZIRNSectionPart::pose() const {
    const AcGePoint3d point = closestPointTo(kFarLowerLeft);
    return {EntityPose::kSectionPartCode, point, point};
}

// Everything that has a position moves together: the model, the dimension line position and the
// ends of the pipe axes. A new field with a position has to be added here, and would then also be
// shifted to the origin by takeSource().
Acad::ErrorStatus ZIRNSectionPart::transformBy(const AcGeMatrix3d& matrix) {
    assertWriteEnabled();
    gm_transform(model_, matrix);
    dimLinePosition_ = matrix * dimLinePosition_;
    transformPoints(pipePoints_, matrix);
    // The stored picture shows the lines at the old place and for the old orientation.
    viewCache_.clear();
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNSectionPart::getGripPoints(AcGePoint3dArray& gripPoints, AcDbIntArray&,
                                                 AcDbIntArray&) const {
    AcGePoint3d grip = basePoint();
    // A vertical part is drawn flattened, so its grip is put on level 0 too. The stretch point
    // keeps its height.
    if (isVertical()) {
        grip.z = 0;
    }
    gripPoints.append(grip);
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNSectionPart::getStretchPoints(AcGePoint3dArray& stretchPoints) const {
    stretchPoints.append(basePoint());
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNSectionPart::moveStretchPointsAt(const AcDbIntArray& indices,
                                                       const AcGeVector3d& offset) {
    // There is just one stretch point, with index 0. It moves the whole part, and a list without
    // it changes nothing and still succeeds.
    return indices.contains(0) ? transformBy(AcGeMatrix3d::translation(offset)) : Acad::eOk;
}

void ZIRNSectionPart::list() const {
    AcDbEntity::list();
    listPoint("                at point,", basePoint());
    printMessage("          length of model:  %d\n", model_.size());
    printMessage("                 filename:  %s\n", shownPathOf(sourceFile_));
    printMessage("                   handle:  %s\n", sourceHandle_.ascii());
    printMessage("             owner handle:  %s\n", section_.handle().ascii());
    for (const AcGePoint3d& point : pipePoints_) {
        listPoint("                    pipe,", point);
    }
    listPoint("              dimLinePos,", dimLinePosition_);
    printMessage("                   Colors: %d %d %d %d\n", colours_[0], colours_[1], colours_[2],
                 colours_[3]);
    printMessage("                 From QME: %s\n", truthLetter(fromQme_));
    printMessage("                 From TAV: %s\n", truthLetter(fromTav_));
    printMessage("                  Is pipe: %s\n", truthLetter(isPipe_));
    listIdentity();
}

// Prints only what is stored in full: a missing running index is passed over, and a missing device
// id ends the list.
void ZIRNSectionPart::listIdentity() const {
    if (RunningIndexRecord index; getRunningIndex(index)) {
        printMessage("            Running index: %s\n\n", formatRunningIndex(index));
    }
    deviceIdFormatType format;
    if (!getDeviceId(format)) {
        return;
    }
    // Format ids start at 1. Anything lower marks an id entered by hand, which has no format name
    // or pattern to show.
    if (format.formatId < 1) {
        printMessage("Device Id manual: %s\n", format.deviceId.str());
        return;
    }
    printMessage("Device Id format id:   %ld\n", std::int32_t{format.formatId});
    printMessage("Device Id format name: %s\n", format.formatName.str());
    printMessage("Device Id format:      %s\n", format.format.str());
    printMessage("Device Id: %s\n", deviceIdText());
}

// The opened part belongs to the transaction, which closes it; callers must not close it
// themselves.
Acad::ErrorStatus getSectionPartInTransaction(ZIRNSectionPart*& part, AcDbObjectId id,
                                              AcDb::OpenMode mode, bool openErased) {
    return actrPtr<ZIRNSectionPart>::openObject(part, id, mode, openErased);
}
