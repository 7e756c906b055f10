/*
 * Turns product entities into plain ones in three stages, each over the whole set: explode every
 * source, append the results to model space, then erase the originals whose replacements were all
 * appended. The sources come from a selection by the user or from a scan of model space. The two
 * options are gathered first and reach the entities through settings installed for the length of
 * the run. A cancel before the first stage leaves the drawing as it was.
 */
#include "editing/hide/explode_commands.h"

#include <algorithm>
#include <memory>
#include <unordered_set>
#include <utility>

#include "annotations/dim_line/dim_line.h"
#include "drawing/appending.h"
#include "drawing/database_queries.h"
#include "drawing/drawing_state.h"
#include "drawing/text/messages.h"
#include "drawing/user/editor_input.h"
#include "editing/pick/select.h"
#include "gs/explode/explode.h"
#include "pathway/base/pathway_object.h"
#include "platform/host/database/open_object.h"
#include "platform/host/editor/command_line.h"
#include "platform/libraries/zor/messages.h"
#include "project/command_scope.h"

namespace {

constexpr int kExplodeQuestion = 12372;

/// While it lives, the product's entities explode, and do so with these options.
class ExplodeScope {
public:
    ExplodeScope(bool lineSpecificLayers, bool setZToZero) {
        installExplodeSettings(lineSpecificLayers, setZToZero);
        setExplodeCommandRunning(true);
    }
    // Undoes the constructor in reverse, so the running flag is never up without the options
    // behind it.
    ~ExplodeScope() {
        setExplodeCommandRunning(false);
        removeExplodeSettings();
    }
    ExplodeScope(const ExplodeScope&) = delete;
    ExplodeScope& operator=(const ExplodeScope&) = delete;
};

/// False, and `answer` stays, unless the user says yes or no.
bool askYesOrNo(std::u16string_view prompt, bool& answer) {
    ustr text;
    if (!promptString(/*allowSpaces=*/false, prompt, text)) {
        return false;
    }
    // True when the first character is one of the letters: "Yes" and "y" both pass for yes, while
    // empty text matches nothing and counts as unidentified.
    const auto beginsWith = [&](std::u16string_view letters) {
        return std::u16string_view(text).find_first_of(letters) == 0;
    };
    if (!beginsWith(u"yYnN")) {
        printText("Unidentified answer, command cancelled");
        return false;
    }
    answer = beginsWith(u"yY");
    return true;
}

/// Those of model space.
AcDbObjectIdArray dimLinesAttachedTo(const AcDbObjectIdArray& objects) {
    const std::unordered_set<AcDbObjectId> wanted(objects.begin(), objects.end());
    AcDbObjectIdArray lines;
    collectModelSpaceIds(lines, ZIRNDimLine::desc());
    // A line stays if at least one of its attached objects is wanted. One that does not open keeps
    // an empty list and is dropped.
    std::erase_if(lines, [&](AcDbObjectId id) {
        AcDbObjectIdArray attached;
        if (const AcDbObjectPointer<ZIRNDimLine> line{id}) {
            line->getAttachedIds(attached);
        }
        return std::ranges::none_of(attached, [&](auto each) { return wanted.contains(each); });
    });
    return lines;
}

// Takes the entity over. The unique_ptr lets go before the append, because an entity in the
// database belongs to the database and must not be deleted from here.
bool post(std::unique_ptr<AcDbEntity> created) {
    const AcDbObjectPointer<AcDbEntity> entity(created.release());
    AcDbObjectId id;
    return appendToModelSpace(id, entity.get()) == Acad::eOk;
}

}  // namespace

void ZirnExplode::run() {
    if (selectObjects()) {
        replaceObjects();
    }
}

void ZirnExplode::runScript() {
    sourceIds_.clear();
    if (askOptions()) {
        collectModelSpaceIds(sourceIds_, ZIRNPathwayObject::desc());
        // Needs the pathway objects already in the list, since the lines are found through them.
        sourceIds_.append(dimLinesAttachedTo(sourceIds_));
        replaceObjects();
    }
}

bool ZirnExplode::selectObjects() {
    ZIRNSelect selection(SelectMask::kUnfiltered & ~SelectMask::kAnyObject);
    return selection.selectWithOptions(lineSpecificLayers_, setZToZero_) &&
           selection.getResult(sourceIds_);
}

bool ZirnExplode::askOptions() {
    return askYesOrNo(u"[Line specific layers Yes/No]:", lineSpecificLayers_) &&
           askYesOrNo(u"[Set z to zero Yes/No]:", setZToZero_);
}

/// All explode before the first is erased, since runs and labels draw from their neighbours.
void ZirnExplode::replaceObjects() const {
    // Lives until the erasing is done, as the nested calls below run from the inside out.
    const ExplodeScope scope(lineSpecificLayers_, setZToZero_);
    eraseOriginals(postCreated(explodeObjects()));
}

std::vector<ZirnExplode::Exploded> ZirnExplode::explodeObjects() const {
    std::vector<Exploded> exploded;
    for (const AcDbObjectId id : sourceIds_) {
        const AcDbObjectPointer<AcDbEntity> entity(id);
        AcDbEntitySet created;
        // Only eExplodeAgain counts as success here; with another status, eOk included, the object
        // is left alone.
        if (entity && entity->explode(created) == Acad::eExplodeAgain) {
            exploded.push_back({id, std::move(created)});
        }
    }
    return exploded;
}

AcDbObjectIdArray ZirnExplode::postCreated(std::vector<Exploded> exploded) {
    AcDbObjectIdArray replaced;
    for (auto& [original, createdEntities] : exploded) {
        bool isReplaced = true;
        for (std::unique_ptr<AcDbEntity>& entity : createdEntities) {
            // The &= goes on posting after a failure. If the second of three entities fails, the
            // third is still added, but the original is not listed for erasing.
            isReplaced &= post(std::move(entity));
        }
        if (isReplaced) {
            replaced.append(original);
        }
    }
    return replaced;
}

void ZirnExplode::eraseOriginals(const AcDbObjectIdArray& ids) {
    for (const AcDbObjectId id : ids) {
        if (const AcDbObjectPointer<AcDbEntity> entity{id, AcDb::kForWrite}) {
            entity->erase();
        }
    }
}

void explodeCommand() {
    const CommandScope command({});
    if (command &&
        vyp_msgboxById(adsw_acadMainWnd(), MessageKind::kConfirmation, kExplodeQuestion) == IDOK) {
        ZirnExplode().run();
    }
}

void explodeScriptCommand() {
    if (const CommandScope command({.allowWithoutFloorOrigin = true, .showMessages = false});
        command) {
        ZirnExplode().runScript();
    }
}
