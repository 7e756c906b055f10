#pragma once

#include <unordered_map>
#include <utility>
#include <vector>

#include "platform/host/database/database.h"
#include "platform/host/database/types.h"

class AcDbIdMapping;

/// Goes with the content of a clipboard that CUTCLIP has filled: where its parts are. A paste may
/// finish its copies only while none of them stands anywhere.
class CutParts final : public DatabaseAttachment {
public:
    explicit CutParts(AcDbDatabase& /*clipboard*/) {}

    /// Null unless the parts on the clipboard were cut.
    static CutParts* onClipboard();

    /// The clone that fills the clipboard, or that a paste makes of it.
    void noteClone(const AcDbIdMapping& mapping);
    /// Of what that clone has copied, these were cut. Each is also what it was before an earlier
    /// cut and paste in its drawing, since U can bring that back.
    void addOriginals(const AcDbObjectIdArray& cut);
    /// What that clone has made of the cut parts stands.
    void addCopies();

    bool standAnywhere() const;
    /// From now on the drawing is as in its file.
    void noteClosing(const AcDbDatabase& drawing);

private:
    /// Originals and their clones.
    std::vector<std::pair<AcDbObjectId, AcDbObjectId>> lastClone_;
    /// Of each part on the clipboard, its originals and copies, the latest first.
    std::unordered_map<AcDbObjectId, std::vector<AcDbObjectId>> places_;
    bool standInClosedDrawing_ = false;
};
