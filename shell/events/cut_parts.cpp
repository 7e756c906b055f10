#include "shell/events/cut_parts.h"

#include <algorithm>

#include "platform/host/editor/clipboard.h"

CutParts* CutParts::onClipboard() {
    return clipboardDatabase() ? clipboardDatabase()->findAttachment<CutParts>() : nullptr;
}

void CutParts::add(const AcDbObjectIdArray& ids, bool isCopy) {
    for (const AcDbObjectId id : ids) {
        parts_.push_back({id, isCopy});
    }
}

bool CutParts::standAnywhere() const {
    return standInClosedDrawing_ ||
           std::ranges::any_of(parts_, [](const Part& part) { return !part.id.isErased(); });
}

void CutParts::noteSaved(const AcDbDatabase& drawing) {
    for (Part& part : parts_) {
        if (part.id.database() == &drawing) {
            part.isSaved = !part.id.isErased();
        }
    }
}

void CutParts::noteClosing(const AcDbDatabase& drawing) {
    std::erase_if(parts_, [&](const Part& part) {
        const bool isHere = part.id.database() == &drawing;
        standInClosedDrawing_ |= isHere && !part.id.isErased() && (part.isSaved || !part.isCopy);
        return isHere;
    });
}
