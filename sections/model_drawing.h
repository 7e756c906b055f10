#pragma once

#include <map>
#include <optional>

#include "platform/host/database/object_id.h"
#include "platform/host/editor/documents.h"
#include "platform/libraries/util/strings.h"

class ZIRNSection;
class ZIRNSectionPart;

/// The drawing that holds a section's mark and what the section shows, for the span of an update:
/// the working drawing, another open one, or a file that is read for the purpose. It is only read.
/// Ids that it hands out die with it.
class ModelDrawing {
public:
    /// When the file cannot be read or lacks the mark, and the working drawing has such a one, the
    /// user may take that.
    explicit ModelDrawing(const ZIRNSection& section);
    ~ModelDrawing();
    ModelDrawing(const ModelDrawing&) = delete;
    ModelDrawing& operator=(const ModelDrawing&) = delete;

    /// Both are null when there is no such drawing.
    AcDbDatabase* database() const { return database_; }
    AcDbObjectId markId() const { return markId_; }

    /// The entity that a part shows, in this drawing or one of its references. Null when it is
    /// gone, or its reference is not loaded.
    AcDbObjectId sourceOf(const ZIRNSectionPart& part);
    /// The one of these drawings that holds that entity, or once held it; null when not loaded.
    AcDbDatabase* drawingOf(const ZIRNSectionPart& part);

private:
    AcDbDatabase* open(const ustr& path);

    AcDbDatabase* database_ = nullptr;
    AcDbObjectId markId_;
    std::optional<DocumentLock> lock_;
    /// By their names as parts keep them; null for one that is not loaded.
    std::map<ustr, AcDbDatabase*> references_;
};
