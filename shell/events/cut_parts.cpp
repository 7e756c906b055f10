#include "shell/events/cut_parts.h"

#include <algorithm>
#include <memory>
#include <set>
#include <unordered_map>

#include "platform/host/editor/clipboard.h"

namespace {

using SharedIds = std::shared_ptr<const AcDbObjectIdArray>;

/// What the pasted parts of a drawing were there before they were cut.
struct FormerParts : DatabaseAttachment {
    explicit FormerParts(AcDbDatabase&) {}

    std::unordered_map<AcDbObjectId, SharedIds> of;
};

std::set<SharedIds> formerPartsOf(const AcDbObjectIdArray& ids) {
    std::set<SharedIds> all;
    for (const AcDbObjectId id : ids) {
        const auto* former = id.database()->findAttachment<FormerParts>();
        if (former && former->of.contains(id)) {
            all.insert(former->of.at(id));
        }
    }
    return all;
}

}  // namespace

CutParts* CutParts::onClipboard() {
    return clipboardDatabase() ? clipboardDatabase()->findAttachment<CutParts>() : nullptr;
}

void CutParts::add(const AcDbObjectIdArray& ids, bool areInFile) {
    for (const AcDbObjectId id : ids) {
        parts_.push_back({id, areInFile});
    }
}

void CutParts::addOriginals(const AcDbObjectIdArray& ids) {
    add(ids, /*areInFile=*/true);
    for (const SharedIds& former : formerPartsOf(ids)) {
        add(*former, /*areInFile=*/true);
    }
}

void CutParts::addCopies(const AcDbObjectIdArray& ids) {
    if (ids.isEmpty()) {
        return;
    }
    AcDbDatabase& drawing = *ids.first().database();
    AcDbObjectIdArray former;
    for (const Part& part : parts_) {
        if (part.id.database() == &drawing) {
            former.append(part.id);
        }
    }
    const auto shared = std::make_shared<const AcDbObjectIdArray>(std::move(former));
    for (const AcDbObjectId id : ids) {
        drawing.attachment<FormerParts>().of[id] = shared;
    }
    add(ids, /*areInFile=*/false);
}

bool CutParts::standAnywhere() const {
    return standInClosedDrawing_ ||
           std::ranges::any_of(parts_, [](const Part& part) { return !part.id.isErased(); });
}

void CutParts::noteSaved(const AcDbDatabase& drawing) {
    for (Part& part : parts_) {
        if (part.id.database() == &drawing) {
            part.isInFile = !part.id.isErased();
        }
    }
}

void CutParts::noteClosing(const AcDbDatabase& drawing) {
    std::erase_if(parts_, [&](const Part& part) {
        const bool isHere = part.id.database() == &drawing;
        standInClosedDrawing_ |= isHere && !part.id.isErased() && part.isInFile;
        return isHere;
    });
}
