#pragma once

#include <map>
#include <optional>
#include <set>
#include <vector>

#include "platform/host/database/object_id.h"
#include "platform/host/editor/documents.h"
#include "platform/libraries/util/strings.h"
#include "project/xrefs.h"
#include "sections/shown_drawing.h"

class ZIRNSection;
class ZIRNSectionPart;

/// The drawing that holds a section's mark and what the section shows, for the span of an update:
/// the working drawing, another open one, or a file that is read for the purpose. It is only read.
/// Ids that it hands out die with it.
class ModelDrawing {
public:
    /// When there is none, and the working drawing has a mark of that handle, the user may take
    /// that.
    explicit ModelDrawing(const ZIRNSection& section);

    /// Both are null when there is no such drawing.
    AcDbDatabase* database() const { return database_; }
    AcDbObjectId markId() const { return markId_; }
    /// The file that the section would show if its own mark were gone; empty for none.
    ustr fileWithoutOwnMark(const ZIRNSection& section);

    /// The entity that a part shows, in this drawing or one of its references. Null when it is
    /// gone, or its reference is not loaded. One in the next delivery of a reference is of the same
    /// kind and system.
    AcDbObjectId sourceOf(const ZIRNSectionPart& part);
    /// The one of these drawings that holds that entity, or once held it; null when not loaded.
    AcDbDatabase* drawingOf(const ZIRNSectionPart& part);

    // A reference that was detached is followed by its next delivery. Before anybody asks for what
    // a section has shown, these tell which references may be one.

    /// None that these parts show already: it might be another floor.
    void expectNoDeliveryIn(const std::vector<const ZIRNSectionPart*>& oldParts);
    /// Only those of which new parts show something.
    void expectDeliveriesAmong(const std::set<const AcDbDatabase*>& shownNow);

private:
    struct Holder {
        AcDbDatabase* drawing = nullptr;
        bool isNextDelivery = false;
    };

    const Holder& holderOf(const ustr& storedFile);

    ShownDrawings shown_;
    AcDbDatabase* database_ = nullptr;
    AcDbObjectId markId_;
    std::optional<DocumentLock> lock_;
    References references_;
    References deliveries_;
    std::map<ustr, Holder> holders_;  ///< By their files as parts keep them.
};
