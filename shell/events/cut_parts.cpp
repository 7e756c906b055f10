/*
 * Keeps, for each cut part on the clipboard, the list of objects it was or has become in the
 * drawings. noteClone stores the pairs of the last clone; addOriginals turns them into lists after
 * a cut, and addCopies extends the lists after a paste, so noteClone must come first. A closing
 * drawing's ids leave the lists, and one flag remembers whether parts still stand in its file.
 */
#include "shell/events/cut_parts.h"

#include <algorithm>
#include <set>

#include "platform/host/database/clone/id_mapping.h"
#include "platform/host/editor/clipboard.h"

namespace {

/// What the pasted parts of a drawing were there before they were cut.
struct FormerParts : DatabaseAttachment {
    explicit FormerParts(AcDbDatabase&) {}

    std::unordered_map<AcDbObjectId, AcDbObjectId> of;
};

AcDbObjectId formerPartOf(AcDbObjectId id) {
    const auto* former = id.database()->findAttachment<FormerParts>();
    return former && former->of.contains(id) ? former->of.at(id) : AcDbObjectId::kNull;
}

bool isStanding(AcDbObjectId id) {
    return !id.isErased();
}

/// Whether the drawing still holds one of its parts when all changes since its last save are gone.
bool fileHoldsAnyOf(const AcDbObjectIdArray& ids, const AcDbDatabase& drawing) {
    if (!drawing.isModified()) {
        // Without changes the file matches the drawing, so the standing parts it was asked about
        // are in it.
        return true;
    }
    AcDbDatabase file(/*buildDefaultDrawing=*/false);
    // Ids differ between the two databases, so parts are matched by handle. A file that cannot be
    // read counts as holding none.
    return file.readDwgFile(drawing.getFilename(), AcDb::kDenyNone) == Acad::eOk &&
           std::ranges::any_of(
               ids, [&](AcDbObjectId id) { return !file.idOfHandle(id.handle()).isNull(); });
}

}  // namespace

CutParts* CutParts::onClipboard() {
    CutParts* parts =
        clipboardDatabase() ? clipboardDatabase()->findAttachment<CutParts>() : nullptr;
    return parts && !parts->places_.empty() ? parts : nullptr;
}

void CutParts::noteClone(const AcDbIdMapping& mapping) {
    lastClone_.clear();
    for (const AcDbIdPair& pair : mapping) {
        if (pair.isCloned()) {
            lastClone_.emplace_back(pair.key(), pair.value());
        }
    }
}

void CutParts::addOriginals(const AcDbObjectIdArray& cut) {
    const std::set<AcDbObjectId> originals(cut.begin(), cut.end());
    for (const auto& [original, clone] : lastClone_) {
        if (originals.contains(original)) {
            // If A was cut and pasted as B, and B is cut now, the list becomes B, A.
            for (AcDbObjectId id = original; !id.isNull(); id = formerPartOf(id)) {
                places_[clone].push_back(id);
            }
        }
    }
}

void CutParts::addCopies() {
    for (const auto& [part, copy] : lastClone_) {
        const auto found = places_.find(part);
        if (found == places_.end()) {
            continue;
        }
        AcDbDatabase* drawing = copy.database();
        std::vector<AcDbObjectId>& places = found->second;
        // The latest place comes first, so this finds the part's most recent place in the drawing.
        const auto former = std::ranges::find(places, drawing, &AcDbObjectId::database);
        if (former != places.end()) {
            drawing->attachment<FormerParts>().of[copy] = *former;
        }
        places.insert(places.begin(), copy);
    }
}

bool CutParts::standAnywhere() const {
    return standInClosedDrawing_ || std::ranges::any_of(places_, [](const auto& part) {
               return std::ranges::any_of(part.second, isStanding);
           });
}

void CutParts::noteClosing(const AcDbDatabase& drawing) {
    AcDbObjectIdArray standing;
    for (auto& [part, places] : places_) {
        std::erase_if(places, [&](AcDbObjectId id) {
            const bool isHere = id.database() == &drawing;
            if (isHere && isStanding(id)) {
                standing.append(id);
            }
            // Erased ids go too, as none may be used once the drawing is closed.
            return isHere;
        });
    }
    standInClosedDrawing_ |= !standing.isEmpty() && fileHoldsAnyOf(standing, drawing);
}
