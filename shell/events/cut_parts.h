#pragma once

#include <vector>

#include "platform/host/database/database.h"
#include "platform/host/database/types.h"

/// Goes with the content of a clipboard that CUTCLIP has filled: where its parts are. A paste may
/// finish its copies only while none of them stands anywhere.
class CutParts final : public DatabaseAttachment {
public:
    explicit CutParts(AcDbDatabase& /*clipboard*/) {}

    /// Null unless the parts on the clipboard were cut.
    static CutParts* onClipboard();

    /// With what they were before an earlier cut and paste in their drawing, since U can bring that
    /// back.
    void addOriginals(const AcDbObjectIdArray& ids);
    void addCopies(const AcDbObjectIdArray& ids);
    /// An original in a drawing that was closed since stands if it did then. A copy must have been
    /// saved, too.
    bool standAnywhere() const;

    /// The drawing is as in its file.
    void noteSaved(const AcDbDatabase& drawing);
    void noteClosing(const AcDbDatabase& drawing);

private:
    struct Part {
        AcDbObjectId id;
        bool isCopy;
        bool isSaved = false;
    };

    void add(const AcDbObjectIdArray& ids, bool isCopy);

    std::vector<Part> parts_;
    bool standInClosedDrawing_ = false;
};
