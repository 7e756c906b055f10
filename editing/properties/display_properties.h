#pragma once

#include "platform/host/database/object_id.h"

class AcDbObject;

/// Puts a value of a part beside it in the working drawing, as a property line, and takes such
/// lines away again. They lie on the garbage layer and do not follow their part.
class ZIRNDisplayProperties {
public:
    /// What `removeLines` answers.
    static constexpr int kRemoved = 0;
    static constexpr int kHadNone = 1;
    static constexpr int kFailed = -1;

    /// `size` is the text height and the unit of the text's offset; below 1 it is the project's.
    /// False without a project, for a part outside any drawing, and for a code that names no
    /// property. A part that has no such value, or lies on a locked layer, just gets no line.
    bool addLine(const AcDbObject* part, int propertyCode, int size, bool clearFirst);

    /// Erases all of the part's property lines, or none.
    int removeLines(AcDbObjectId part);

    /// Erases the parts and dimension lines of the garbage layer.
    void clearGarbage();
};
