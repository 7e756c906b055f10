#pragma once

// A section shows what stands before its mark. That may have been erased, as on a sheet that was
// made of a plan; then the section shows the last file of its drawing that has it. One that has
// come from another drawing without its mark always shows that drawing, its parent drawing.

#include <map>
#include <memory>
#include <vector>

#include "platform/host/database/object_id.h"
#include "platform/libraries/util/strings.h"

class AcDbDatabase;
class AcDbIdMapping;
class ZIRNSection;

/// Finds the drawings that sections show, and reads each file once. What was read goes with it.
class ShownDrawings {
public:
    ShownDrawings();
    ~ShownDrawings();

    /// The section's own drawing, another open one, or a file that was read for the purpose. Null
    /// when there is none, or when one that may have the mark cannot be read.
    AcDbDatabase* of(const ZIRNSection& section);
    /// The same for the day when the section's own mark is gone. Null also for a section that has
    /// none.
    AcDbDatabase* withoutOwnMark(const ZIRNSection& section);
    /// The file of what a section shows. It is read only if others may have the mark too.
    ustr fileOf(const ZIRNSection& section);

private:
    AcDbDatabase* firstWithMark(const std::vector<ustr>& files, AcDbHandle mark);
    AcDbDatabase* read(const ustr& file, int shareMode);

    std::map<ustr, std::unique_ptr<AcDbDatabase>> read_;
};

/// After an update, which has read that drawing.
void noteShownDrawing(ZIRNSection& section, const AcDbDatabase& shown);

/// For the end of a deep clone. A section that is copied together with its mark shows the copy of
/// that, and its parts stand for the copies of what they show.
void followCopiedMarks(const AcDbIdMapping& mapping);
