// The flat exports about labels and their values, void provisions and property dialogs.

#include <functional>
#include <memory>

#include "annotations/dim_line/dim_line.h"
#include "annotations/section/section_part.h"
#include "annotations/void_provision/void_provision.h"
#include "api/flat/entity_exports.h"
#include "api/flat_call.h"
#include "drawing/text/text_conversion.h"
#include "editing/properties/annotation_editors.h"
#include "editing/repair/relink.h"
#include "parts/connection_info.h"
#include "parts/part.h"
#include "platform/host/editor/documents.h"
#include "platform/libraries/ser/property_dialog.h"
#include "store/transaction.h"

namespace {

// Answer of the calls that return a number; those that return a bool use false.
constexpr std::int32_t kFailed = -1;

// Tries the three kinds of entity that have property fields, one after the other. Anything else
// gives false and leaves the text as it was.
bool formatField(const AcDbEntity& entity, PropertyCode code, ustr& text,
                 const PropertyFormat& format) {
    if (const ZIRNPart* part = ZIRNPart::cast(&entity)) {
        return part->formatPropertyValue(code, text, format);
    }
    if (const ZIRNSectionPart* sectionPart = ZIRNSectionPart::cast(&entity)) {
        // A section part has no values of its own here: a temporary part stands in for its source
        // and does the formatting. The proxy may be null, which counts as no value, and it is
        // freed on return, after the text has been filled.
        const std::unique_ptr<ZIRNPart> source = sectionPart->makeSourceProxy();
        return source && source->formatPropertyValue(code, text, format);
    }
    const ZIRNVoidProvision* provision = ZIRNVoidProvision::cast(&entity);
    return provision && provision->formatField(code, text, format);
}

/// `encode` makes the caller's kind of text.
template <class Char, class Encode>
bool getDimValue(AcDbObjectId id, PropertyCode code, Char* buffer, const PropertyFormat& format,
                 Encode encode) {
    // The first argument is the answer if the body throws, so no exception reaches the sibling
    // module.
    return api::runFlat(false, [&] {
        const AcDbObjectPointer<AcDbEntity> entity{id};
        if (!entity || !buffer) {
            return false;
        }
        ustr text;
        const bool formatted = formatField(*entity, code, text, format);
        const auto encoded = encode(text);
        // The copy returns how many characters it wrote, and the terminator goes right behind
        // them. At most 102399 are copied, which leaves one place of the 102400 for the zero. This
        // happens even if formatting failed, so the buffer then still holds a terminated text.
        buffer[encoded.copy(buffer, kDimValueLimit - 1)] = 0;
        return formatted;
    });
}

// Shared path of erasing and disconnecting: lock the document, make sure that the id is a
// dimension line, then let the given function change it. A nonzero result of that function becomes
// -1.
std::int32_t changeDimLine(AcDbObjectId id,
                           std::int16_t (*change)(const AcDbObjectIdArray&, OnLock)) {
    return api::runFlat(kFailed, [&] {
        const DocumentLock lock;
        // The pointer is a temporary, so the line is closed again at the end of this statement,
        // before the change needs to open it.
        const bool isLine = AcDbObjectPointer<ZIRNDimLine>(id).get() != nullptr;
        // A locked layer is thrown, which takes back what was changed before it.
        return isLine && change({id}, OnLock::kRefuse) == 0 ? 0 : kFailed;
    });
}

}  // namespace

bool tavGetDimValueU(AcDbObjectId id, PropertyCode code, char16_t* text, double scale, int width,
                     int precision, AcGePoint3d referencePoint, int useReferencePoint) {
    // The flag comes in as an int, and any nonzero value switches the reference point on. The
    // identity passes the wide text through unconverted.
    return getDimValue(id, code, text,
                       {scale, width, precision, referencePoint, useReferencePoint != 0},
                       std::identity());
}

bool tavGetDimValueA(AcDbObjectId id, PropertyCode code, char* text, double scale, int width,
                     int precision, AcGePoint3d referencePoint, int useReferencePoint) {
    return getDimValue(id, code, text,
                       {scale, width, precision, referencePoint, useReferencePoint != 0},
                       wideToAnsi);
}

bool tavDimlineDefaultRefPoint(const AcDbEntity* entity, AcGePoint3d picked, AcGePoint3d* point) {
    return api::runFlat(false, [&] {
        const ZIRNVoidProvision* provision = ZIRNVoidProvision::cast(entity);
        ConnectionInfoEx description;
        // The point is looked up from the picked one along the Z axis. The output is written only
        // after this succeeds.
        if (!provision || !point ||
            !provision->getConnectionInfo(picked, AcGeVector3d::kZAxis, description)) {
            return false;
        }
        *point = description.position();
        return true;
    });
}

std::int32_t tavEraseDimLine(AcDbObjectId id) {
    return changeDimLine(id, eraseDimLines);
}

std::int32_t tavDisconnectDimLine(AcDbObjectId id) {
    return changeDimLine(id, detachDimLines);
}

bool tavPartProperties(AcDbObjectId id) {
    return api::runFlat(false, [&] {
        const DocumentLock lock;
        // Opening for write serves as a test that the provision exists and can be changed. The
        // temporary closes it again before the dialog opens it by id.
        if (!AcDbObjectPointer<ZIRNVoidProvision>(id, AcDb::kForWrite)) {
            return false;
        }
        return selectCommonModuleApp() && editVoidProvisionById(id);
    });
}

bool tavVoidDimensions(AcDbObjectId id, std::int32_t* shape, double* width, double* height,
                       double* length) {
    return api::runFlat(false, [&] {
        const AcDbObjectPointer<ZIRNVoidProvision> provision{id};
        // Everything is checked before the first output is written, so a false answer leaves all
        // four as they were.
        if (!provision || !shape || !width || !height || !length || !selectCommonModuleApp()) {
            return false;
        }
        VoidProvisionData data;
        provision->getProvisionData(data);
        *shape = data.shape;
        *width = data.diameterOrWidth;
        *height = data.height;
        *length = data.length;
        return true;
    });
}

std::int16_t showKTProperties(AcDbObjectId id) {
    constexpr int kDialogKind = 9;
    // The fallback is given as a 16-bit value to match the dialog's own result type.
    return api::runFlat(std::int16_t{kFailed}, [&] {
        return ser_show_property_dlg(nullptr, kDialogKind, id, /*isEditable=*/false);
    });
}
