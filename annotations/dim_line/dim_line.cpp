/*
 * Holds the place, directions, vertices, attached objects and look of a dimension line, and serves
 * the host's moves, snaps, grips and listing. Attached objects and attach points are parallel
 * lists joined by index; the point list may be the shorter one, so lookups check its bounds. Grips
 * and stretch points are numbered by their order in the getters, and the movers must count the
 * same way. Frame, alignment and leader mode are bits in the flags, while the end marker and the
 * automatic mark live in the variable store. The entity must be open for reading or writing as the
 * accessors assert.
 */
#include "annotations/dim_line/dim_line.h"

#include <algorithm>
#include <cmath>

#include "annotations/annotation_helpers.h"
#include "drawing/text/messages.h"
#include "drawing/text/text_conversion.h"
#include "parts/connection_info.h"
#include "platform/host/geometry/line.h"
#include "platform/host/geometry/matrix.h"
#include "platform/records/part_types.h"
#include "project/database_record.h"
#include "store/variable_ids.h"

ACRX_DXF_DEFINE_MEMBERS(ZIRNDimLine, AcDbEntity, "ZIRNDIMLINE", "\"Korvex\"");

namespace {

// A size this close to EndMarker::kKeepSize means that the stored size is to stay.
constexpr double kKeepSizeTolerance = 0.1;
/// Both lie just outside what is allowed.
constexpr double kTooSmallScale = 0.19;
constexpr double kTooLargeScale = 4.01;

/// By the numbers of `DimDisplayOptions`.
constexpr std::uint32_t kFrameFlags[] = {0, DimLineFlag::kUnderline, DimLineFlag::kStem,
                                         DimLineFlag::kRectangle, DimLineFlag::kCircle};
// The position in the array is the option's number: 1 gives kCentred, 2 gives kRightAligned.
constexpr std::uint32_t kAlignmentFlags[] = {0, DimLineFlag::kCentred, DimLineFlag::kRightAligned};

template <std::size_t Count>
std::uint32_t chosenFlag(const std::uint32_t (&flags)[Count], std::size_t choice) {
    // A number beyond the table gives no flag: alignment 3 yields 0. A negative one becomes huge
    // as a std::size_t and ends the same way.
    return choice < Count ? flags[choice] : 0;
}

bool holds(const std::vector<AcGePoint3d>& points, int index) {
    // The count is signed here, so an index of -1 is compared as such and refused.
    return index >= 0 && index < std::ssize(points);
}

}  // namespace

ZIRNDimLine::ZIRNDimLine() {
    // Stored outright, so a new line has a tick at scale 1; the fallbacks in the getters serve a
    // store that lacks these variables.
    variables_.set(Var::kEndMarkerStyle, EndMarker::kTick);
    variables_.set(Var::kEndMarkerSize, EndMarker::kDefaultSize);
    variables_.set(Var::kEndMarkerScale, 1.0);
}

AcGePoint3d ZIRNDimLine::position() const {
    assertReadEnabled();
    return position_;
}

void ZIRNDimLine::setPosition(const AcGePoint3d& position) {
    assertWriteEnabled();
    position_ = position;
}

AcGeVector3d ZIRNDimLine::xDirection() const {
    assertReadEnabled();
    return xDirection_;
}

void ZIRNDimLine::setXDirection(const AcGeVector3d& direction) {
    assertWriteEnabled();
    xDirection_ = direction;
}

AcGeVector3d ZIRNDimLine::normal() const {
    assertReadEnabled();
    return normal_;
}

void ZIRNDimLine::setNormal(const AcGeVector3d& normal) {
    assertWriteEnabled();
    normal_ = normal;
}

bool ZIRNDimLine::getAxes(AcGeVector3d& normal, AcGeVector3d& x, AcGeVector3d& y) const {
    assertReadEnabled();
    // Without a frame the world axes are handed out, so all three outputs are set either way and
    // the answer tells which kind they are.
    const bool hasFrame = frameState_ > 0;
    normal = hasFrame ? frame_.normal : AcGeVector3d::kZAxis;
    x = hasFrame ? frame_.x : AcGeVector3d::kXAxis;
    y = hasFrame ? frame_.y : AcGeVector3d::kYAxis;
    return hasFrame;
}

void ZIRNDimLine::setAxes(const AcGeVector3d& normal, const AcGeVector3d& x,
                          const AcGeVector3d& y) {
    assertWriteEnabled();
    frame_ = {normal, x, y};
}

const std::vector<AcGePoint3d>& ZIRNDimLine::vertices() const {
    assertReadEnabled();
    return vertices_;
}

void ZIRNDimLine::setVertices(std::vector<AcGePoint3d> vertices) {
    assertWriteEnabled();
    vertices_ = std::move(vertices);
}

void ZIRNDimLine::translateBy(double dx, double dy, double dz) {
    transformPoints(AcGeMatrix3d::translation({dx, dy, dz}));
}

void ZIRNDimLine::transformPoints(const AcGeMatrix3d& matrix) {
    assertWriteEnabled();
    // Position, vertices and attach points go through the same matrix, or they would drift apart.
    position_.transformBy(matrix);
    for (AcGePoint3d& vertex : vertices_) {
        vertex.transformBy(matrix);
    }
    for (AcGePoint3d& point : attachPoints_) {
        point.transformBy(matrix);
    }
}

bool ZIRNDimLine::isWithinLevels(double bottom, double top) const {
    const double level = position().z;
    // Both ends are excluded: between levels 0 and 3000, a line at exactly 3000 is not within.
    return bottom < level && level < top;
}

bool ZIRNDimLine::isNearLine(const AcGePoint3d& point, double radius,
                             const AcGeVector3d& direction) const {
    // The line has no ends, so points behind the given one count too. One own point nearer than
    // the radius is enough.
    const AcGeLine3d line(point, direction);
    const auto isNear = [&](const AcGePoint3d& own) {
        return own.distanceTo(line.closestPointTo(own)) < radius;
    };
    return isNear(position()) || std::ranges::any_of(attachPoints_, isNear) ||
           std::ranges::any_of(vertices_, isNear);
}

int ZIRNDimLine::attachedCount() const {
    assertReadEnabled();
    return attached_.count();
}

void ZIRNDimLine::getAttachedIds(AcDbObjectIdArray& ids) const {
    assertReadEnabled();
    // Ids are added to the caller's array, which is not cleared first.
    for (const AcDbObjectId id : attached_) {
        ids.append(id);
    }
}

bool ZIRNDimLine::appendAttached(AcDbObjectId id) {
    assertWriteEnabled();
    return attached_.append(id);
}

bool ZIRNDimLine::replaceAttached(AcDbObjectId oldId, AcDbObjectId newId) {
    assertWriteEnabled();
    return attached_.replaceId(oldId, newId);
}

bool ZIRNDimLine::removeAttached(AcDbObjectId id) {
    assertWriteEnabled();
    // The index has to be taken before the removal, since the id cannot be found in the list
    // afterwards.
    const int index = attached_.indexOf(id);
    if (!attached_.remove(id)) {
        return false;
    }
    // When the last object goes, this step is left out, so its attach point and text part stay
    // with the line.
    if (!attached_.isEmpty()) {
        removePointAndTextPart(index);
    }
    return true;
}

AcGePoint3d ZIRNDimLine::getAttachPoint(AcDbObjectId id) const {
    assertReadEnabled();
    const int index = attached_.indexOf(id);
    // A null id, an object that is not attached and one without a point of its own all get the
    // line's position.
    return !id.isNull() && holds(attachPoints_, index) ? attachPoints_[index] : position_;
}

void ZIRNDimLine::setAttachPoint(AcDbObjectId id, const AcGePoint3d& point) {
    assertWriteEnabled();
    // `replaceAttached` may have brought an object into the list twice.
    for (int index = 0; index < attached_.count() && holds(attachPoints_, index); ++index) {
        // A null id matches nothing, and an id that is not attached changes no point.
        if (!id.isNull() && attached_[index] == id) {
            attachPoints_[index] = point;
        }
    }
}

const std::vector<AcGePoint3d>& ZIRNDimLine::attachPoints() const {
    assertReadEnabled();
    return attachPoints_;
}

void ZIRNDimLine::setAttachPoints(std::vector<AcGePoint3d> points) {
    assertWriteEnabled();
    attachPoints_ = std::move(points);
}

std::uint16_t ZIRNDimLine::setTextColor(std::uint16_t color) {
    assertWriteEnabled();
    // The former colour goes back to the caller, who can restore it with a second call.
    return std::exchange(textColor_, color);
}

void ZIRNDimLine::setTextStyleId(AcDbObjectId style) {
    assertWriteEnabled();
    textStyle_ = style;
}

std::uint32_t ZIRNDimLine::flags() const {
    assertReadEnabled();
    return flags_;
}

void ZIRNDimLine::toggleFlags(std::uint32_t bits) {
    assertWriteEnabled();
    // Bits that are set go off and the others come on: 0101 toggled with 0100 gives 0001. The same
    // call twice changes nothing.
    flags_ ^= bits;
}

void ZIRNDimLine::clearFlags() {
    assertWriteEnabled();
    flags_ = 0;
}

bool ZIRNDimLine::hasPropertyLineFlag() const {
    assertReadEnabled();
    // The bit behind this is kPlainText; getEndMarker uses it to choose its fallback style.
    return hasFlag(DimLineFlag::kPlainText);
}

void ZIRNDimLine::setLeaderMode(int mode) {
    using namespace DimLineFlag;
    assertWriteEnabled();
    // The three modes exclude each other, so the old one is cleared first. A mode that is neither
    // text only nor leader counts as a dimension.
    flags_ &= ~(kTextOnly | kLeader | kDimension);
    if (mode == LeaderMode::kTextOnly) {
        flags_ |= kTextOnly;
    } else {
        flags_ |= mode == LeaderMode::kLeader ? kLeader : kDimension;
    }
}

bool ZIRNDimLine::setDisplayOptions(const DimDisplayOptions* options) {
    if (!options) {
        return false;
    }
    assertWriteEnabled();
    // This assigns instead of adding, so flags not named here are lost, the leader mode among
    // them. That is why setLeaderMode has to come afterwards.
    flags_ = DimLineFlag::kHasVersion | chosenFlag(kFrameFlags, options->frameStyle) |
             chosenFlag(kAlignmentFlags, options->alignment);
    // Automatic dimensions have their rules in the cell states.
    if (!isAutomaticDimension()) {
        flags_ |= options->ruleUnder ? DimLineFlag::kRuleUnder : 0;
        flags_ |= options->ruleOver ? DimLineFlag::kRuleOver : 0;
        flags_ |= options->columnPerObject ? DimLineFlag::kColumnPerObject : 0;
    }
    setLeaderMode(options->leaderMode);
    return true;
}

void ZIRNDimLine::getEndMarker(std::uint8_t* style, double* size) const {
    assertReadEnabled();
    if (style) {
        // Counts just where no style is stored. Either pointer may be null when the caller wants
        // one value alone.
        const std::uint8_t usual = hasPropertyLineFlag() ? EndMarker::kNone : EndMarker::kTick;
        *style = variables_.get(Var::kEndMarkerStyle, usual);
    }
    if (size) {
        *size = variables_.get(Var::kEndMarkerSize, EndMarker::kDefaultSize);
    }
}

bool ZIRNDimLine::setEndMarker(std::uint8_t style, double size) {
    assertWriteEnabled();
    // Each value has its own mark for keeping it, so style and size can be changed separately in
    // one call.
    if (style != EndMarker::kKeepStyle) {
        variables_.set(Var::kEndMarkerStyle, style);
    }
    if (std::abs(size - EndMarker::kKeepSize) > kKeepSizeTolerance) {
        variables_.set(Var::kEndMarkerSize, size);
    }
    return true;
}

void ZIRNDimLine::scale(double* value) const {
    assertReadEnabled();
    if (value) {
        *value = variables_.get(Var::kEndMarkerScale, 1.0);
    }
}

bool ZIRNDimLine::setScale(double value) {
    assertWriteEnabled();
    // 0.2 and 4.0 pass, while 0.19 and 4.01 do not. A refused value leaves the old scale in place,
    // and the answer is true all the same.
    if (kTooSmallScale < value && value < kTooLargeScale) {
        variables_.set(Var::kEndMarkerScale, value);
    }
    return true;
}

bool ZIRNDimLine::automaticDimensionMark(std::int16_t* value) const {
    assertReadEnabled();
    if (!value) {
        return false;
    }
    *value = variables_.get(Var::kAutomaticDimensionMark, -1);
    // An absent mark reads as -1 and answers false, though the value is written even then. Zero is
    // a valid mark.
    return *value >= 0;
}

bool ZIRNDimLine::isAutomaticDimension() const {
    std::int16_t mark = 0;
    return automaticDimensionMark(&mark);
}

ustr ZIRNDimLine::layerName() const {
    return narrowToUstr(layer());
}

bool ZIRNDimLine::getConnectionInfo(const AcGePoint3d&, const AcGeVector3d&,
                                    ConnectionInfoEx& info) const {
    // The answer does not depend on the point or direction asked about. System and duct size are
    // emptied so that nothing from an earlier use of info remains.
    info.setPartType(PartType::kDimensionLine);
    info.setPosition(position());
    info.setSystemType(0);
    info.setSystemId(0);
    info.setDuctSize({});
    return true;
}

Acad::ErrorStatus ZIRNDimLine::transformBy(const AcGeMatrix3d& matrix) {
    const DatabaseRecord* record = findDatabaseRecord(database());
    // While the drawing's record reports scaling, the points are left alone and the host still
    // hears success. Without a record the matrix is applied as usual.
    if (!record || !record->isScaling()) {
        transformPoints(matrix);
    }
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNDimLine::getOsnapPoints(AcDb::OsnapMode mode, int, const AcGePoint3d&,
                                              const AcGePoint3d&, const AcGeMatrix3d&,
                                              AcGePoint3dArray& snapPoints, AcDbIntArray&) const {
    // The position is offered wherever the cursor is; for other modes the list stays as it was,
    // which is no error.
    if (snapsToPosition(mode)) {
        snapPoints.append(position());
    }
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNDimLine::getGripPoints(AcGePoint3dArray& gripPoints, AcDbIntArray&,
                                             AcDbIntArray&) const {
    // Vertices come first and the position last, and gripPoint relies on that: with three
    // vertices, grips 0 to 2 are vertices and 3 is the position.
    for (const AcGePoint3d& vertex : vertices()) {
        gripPoints.append(vertex);
    }
    gripPoints.append(position_);
    return Acad::eOk;
}

AcGePoint3d& ZIRNDimLine::gripPoint(int index) {
    // An index outside the vertices means the position, which has the number just behind them.
    return holds(vertices_, index) ? vertices_[index] : position_;
}

Acad::ErrorStatus ZIRNDimLine::moveGripPointsAt(const AcDbIntArray& indices,
                                                const AcGeVector3d& offset) {
    assertWriteEnabled();
    for (const int index : indices) {
        gripPoint(index) += offset;
    }
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNDimLine::getStretchPoints(AcGePoint3dArray& stretchPoints) const {
    // Attach points come ahead of the grips, and moveStretchPointsAt takes the numbers apart in
    // this order.
    for (const AcGePoint3d& point : attachPoints()) {
        stretchPoints.append(point);
    }
    AcDbIntArray unused;
    // One scrap array can stand for both outputs, because getGripPoints does not touch them.
    return getGripPoints(stretchPoints, unused, unused);
}

Acad::ErrorStatus ZIRNDimLine::moveStretchPointsAt(const AcDbIntArray& indices,
                                                   const AcGeVector3d& offset) {
    assertWriteEnabled();
    const int firstGrip = static_cast<int>(attachPoints_.size());
    for (const int index : indices) {
        // With two attach points and three vertices, index 1 is an attach point, 4 becomes grip 2,
        // the last vertex, and 5 becomes grip 3, the position.
        AcGePoint3d& point =
            holds(attachPoints_, index) ? attachPoints_[index] : gripPoint(index - firstGrip);
        point += offset;
    }
    return Acad::eOk;
}

void ZIRNDimLine::list() const {
    printMessage("              Layer       : %s\n", layerName());
    // An entity that is not in a drawing has a null id and no handle to show.
    if (!objectId().isNull()) {
        printMessage("              Handle      : %s", handle().ascii());
    }
    attached_.list();
    listPoint("              position,", position());
    printMessage("\n");
}
