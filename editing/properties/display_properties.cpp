/*
 * Writes a property of a part beside it and finds such lines again. For a new line, the code
 * becomes a placeholder, the placeholder a text with its unit, and the system type and direction
 * of the part decide on which side the text goes. Removal keeps no list of its own: it collects
 * what lies on the garbage layer and asks each property line for the objects attached to it.
 */
#include "editing/properties/display_properties.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <memory>

#include "annotations/dim_line/property_line.h"
#include "drawing/appending.h"
#include "drawing/coordinates/user_coordinates.h"
#include "drawing/database_queries.h"
#include "editing/repair/erase_operation.h"
#include "parts/texts/pexa_format.h"
#include "pathway/base/pathway_object.h"
#include "pathway/walks/collect.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "project/project.h"
#include "store/transaction.h"

namespace {

// The largest signed 16-bit value, 32767; greater sizes are cut down to it.
constexpr double kLargestTextSize = std::numeric_limits<std::int16_t>::max();
/// In text sizes.
constexpr double kDistanceBesideRun = 1.5;

/// Such as "{QV}"; empty for a code that names no property.
ustr placeholderOfCode(int propertyCode) {
    const char* letters = ser_propertyCodeText(propertyCode);
    return letters ? formatText(u"{%s}", letters) : ustr();
}

/// The first line that the placeholder gives, with its unit.
ustr formatPropertyText(const ustr& placeholder, const ZIRNPart& part) {
    PexaFormat format;
    // A failed format, no item and an empty first item all give an empty text, for which
    // `createLine` draws nothing.
    if (!format.formatForPart(placeholder, part, AcGePoint3d::kOrigin, false) ||
        format.count() == 0 || format.itemAt(0)->text.empty()) {
        return {};
    }
    ustr text = format.itemAt(0)->text;
    if (ustr unit; PexaFormat::unitOf(placeholder, unit)) {
        text += u' ' + unit;
    }
    return text;
}

/// In text sizes. The two pipes of a pair get their texts on opposite sides.
AcGeVector3d textOffset(int systemType, const AcGeVector3d& portDirection) {
    // Only the larger of x and y counts. A vertical port has neither, so it is treated as running
    // along y and its text moves along x.
    const bool runsAlongX = std::abs(portDirection.y) < std::abs(portDirection.x);
    const AcGeVector3d beside =
        kDistanceBesideRun * (runsAlongX ? AcGeVector3d::kYAxis : AcGeVector3d::kXAxis);
    // The comparison takes in every system type numbered up to the heating flow. At a text size of
    // 200, a flow pipe along x has its text 300 up in y, and the return pipe 300 down.
    if (systemType <= SystemType::kHeatingFlow || systemType == SystemType::kColdWater ||
        systemType == SystemType::kSewer) {
        return beside;
    }
    if (systemType == SystemType::kHeatingReturn || systemType == SystemType::kHotWater) {
        return -beside;
    }
    // The remaining systems get a diagonal offset of one text size in each direction.
    return runsAlongX ? AcGeVector3d(1, 1, 0) : AcGeVector3d(-1, -1, 0);
}

void createLine(const ZIRNPathwayObject& part, const ustr& placeholder, double textSize) {
    const ustr text = formatPropertyText(placeholder, part);
    if (part.systemType() >= SystemType::kOffset || text.empty()) {
        return;
    }
    const AcGePoint3d position = part.position();
    const AcGeVector3d offset =
        textOffset(part.systemType(), part.getPortNearestTo(position, true).direction);
    // The part's id attaches the line to it, and `removeLines` recognises the line by that.
    auto line = std::make_unique<ZIRNPropertyLine>(text, position, position + textSize * offset,
                                                   part.objectId(), textSize);
    AcGeVector3d x = AcGeVector3d::kXAxis;
    AcGeVector3d y = AcGeVector3d::kYAxis;
    // The axes of the user's coordinate system are turned into world directions, so that the text
    // reads straight in that system, while its normal points against the view, towards the user.
    ucsToWcsVector(x);
    ucsToWcsVector(y);
    line->setXDirection(x);
    line->setAxes(-viewDirection().normal(), x, y);
    line->applyDimensionFormat();
    if (postToModelSpace(line.get()) == Acad::eOk) {
        // Once posted, the line belongs to the drawing. After a failure the pointer keeps it and
        // deletes it.
        line.release();
    }
}

AcDbObjectIdArray productGarbage() {
    const auto collector = ZIRNCollect::createForLayer(kGarbageLayerName);
    collector->collectOnLayer();
    AcDbObjectIdArray ids;
    collector->result(ids);
    return ids;
}

}  // namespace

bool ZIRNDisplayProperties::addLine(const AcDbObject* part, int propertyCode, int size,
                                    bool clearFirst) {
    const ZIRNProject* project = ZIRNProject::ofDatabase();
    const ustr placeholder = placeholderOfCode(propertyCode);
    // All refusals come before the clearing, so a call that returns false has erased nothing.
    if (!project || !part || part->objectId().isNull() || placeholder.empty()) {
        return false;
    }
    const AcDbObjectId id = part->objectId();
    // The project's height loses its fraction: 250.8 becomes 250.
    const double textSize = size >= 1 ? size : std::trunc(project->record().textHeight);
    if (clearFirst) {
        // Done ahead of the transaction, so the old lines go even when the part then gets no new
        // one.
        clearGarbage();
    }
    Transaction transaction;
    // Opened for writing although it is only read: this is how a part on a locked layer ends up
    // without a line.
    if (const auto* object = writeLive<ZIRNPathwayObject>(id)) {
        createLine(*object, placeholder, std::min(textSize, kLargestTextSize));
    }
    transaction.commit();
    return true;
}

int ZIRNDisplayProperties::removeLines(AcDbObjectId part) {
    AcDbObjectIdArray lines;
    for (const AcDbObjectId id : productGarbage()) {
        const AcDbObjectPointer<ZIRNPropertyLine> line(id);
        if (line) {
            AcDbObjectIdArray attached;
            line->getAttachedIds(attached);
            if (attached.contains(part)) {
                lines.append(id);
            }
        } else if (line.openStatus() != Acad::eNotThatKindOfClass) {
            // Objects of another class on the layer are passed over. Any other failure to open
            // stops the search, and as the erasing comes only after the loop, no line is gone by
            // then.
            return kFailed;
        }
    }
    if (lines.isEmpty()) {
        return kHadNone;
    }
    // All the lines go to one eraser, which answers for them together.
    return ZIRNErase(lines).eraseObjects() ? kRemoved : kFailed;
}

void ZIRNDisplayProperties::clearGarbage() {
    ZIRNErase(productGarbage()).eraseObjects();
}
