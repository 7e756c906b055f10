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
    /// In a drawing that was closed since, a part stands if it did then, and its file has it.
    bool standAnywhere() const;

    /// The drawing is as in its file.
    void noteSaved(const AcDbDatabase& drawing);
    void noteClosing(const AcDbDatabase& drawing);

private:
    struct Part {
        AcDbObjectId id;
        bool isInFile;  ///< An original until its drawing is saved without it.
    };

    void add(const AcDbObjectIdArray& ids, bool areInFile);

    std::vector<Part> parts_;
    bool standInClosedDrawing_ = false;
};
