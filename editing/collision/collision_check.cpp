#include "editing/collision/collision_check.h"

#include <algorithm>
#include <iterator>
#include <memory>
#include <vector>

#include "drawing/coordinates/user_coordinates.h"
#include "drawing/modules/optional_modules.h"
#include "drawing/text/messages.h"
#include "drawing/text/text_conversion.h"
#include "drawing/text/text_ids.h"
#include "drawing/user/editor_input.h"
#include "drawing/user/progress.h"
#include "editing/collision/body_builder.h"
#include "editing/collision/collision_collector.h"
#include "editing/collision/collision_markers.h"
#include "parts/warning_dialog.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/prompts.h"
#include "platform/host/geometry/box_tree.h"
#include "platform/libraries/qgeom/intersection.h"
#include "store/unload_step.h"

namespace {

using Records = std::vector<CollisionRecord>;

constexpr int kFirstCornerPrompt = 30220;
constexpr int kOppositeCornerPrompt = 30222;
constexpr AcGeTol kPlanViewTolerance(1e-4);

/// Nothing before the first check.
std::optional<CollisionSettings> userSettings;
const UnloadStep forgetSettingsAtUnload([] { userSettings.reset(); });

bool looksAlongUcsZ() {
    AcGeMatrix3d ucs;
    getUcsMatrix(ucs);
    return viewDirection().isParallelTo(ucs.zAxis(), kPlanViewTolerance);
}

/// Offers the prompt's keywords to the next question, and answers its text.
ustr preparePrompt(int id, int flags) {
    const Qlg::Prompt prompt = Qlg::readPrompt(id);
    acedInitGet(flags, wideToAstr(prompt.keywords));
    return formatText(u"\n%s [%s]: ", prompt.text, prompt.keywords);
}

ZirnProgress progressOver(const Records& records) {
    return {adsw_acadMainWnd(), u"Collision check", 0, static_cast<int>(records.size())};
}

/// False after a cancel.
bool buildBodies(Records& records, const CollisionSettings& settings, const CheckWindow& window) {
    CollisionBodyBuilder builder(settings, window);
    ZirnProgress progress = progressOver(records);
    for (int index = 0; index < std::ssize(records); ++index) {
        if (progress.step(index)) {
            return false;
        }
        builder.build(records[index]);
    }
    return true;
}

/// Neighbours, and parts with a neighbour in common, are too near to each other by nature.
bool areConnected(const CollisionRecord& first, const CollisionRecord& second) {
    if (first.category == CollisionCategory::kElectrical && second.category == first.category) {
        return qmeInterface().cableTraysAreConnected(first.id, second.id);
    }
    return first.connections.contains(second.id) || second.connections.contains(first.id) ||
           std::ranges::any_of(first.connections,
                               [&](AcDbObjectId id) { return second.connections.contains(id); });
}

bool areCompared(const CollisionRecord& first, const CollisionRecord& second,
                 const CollisionSettings& settings) {
    const bool areSmallPipes =
        first.category == second.category && (first.isSmallPipe || second.isSmallPipe);
    return !isPairDisabled(settings, first.category, second.category) && !areSmallPipes &&
           !areConnected(first, second);
}

/// The bodies of a record, made ready for intersection when they are first needed: a whole building
/// may be one block, which every duct comes near.
class Skins {
public:
    explicit Skins(const CollisionRecord& record) : record_(record) {}

    /// The larger of the two clearances counts, not their sum.
    bool collideWith(Skins& later, gm_model& outline) {
        return later.record_.clearance < record_.clearance
                   ? gm_intersect(later.plain(), grown(), outline) > 0
                   : gm_intersect(later.grown(), plain(), outline) > 0;
    }

    void drop() {
        plain_.reset();
        grown_.reset();
    }

private:
    static const ModelSkin& made(std::unique_ptr<ModelSkin>& skin, const gm_model& body) {
        if (!skin) {
            skin = std::make_unique<ModelSkin>(body);
        }
        return *skin;
    }

    const ModelSkin& plain() { return made(plain_, record_.plainBody); }
    const ModelSkin& grown() {
        return record_.grownBody ? made(grown_, *record_.grownBody) : plain();
    }

    const CollisionRecord& record_;
    std::unique_ptr<ModelSkin> plain_;
    std::unique_ptr<ModelSkin> grown_;
};

/// The space that each record with a body may claim, under its index.
std::vector<BoxTree::Entry> reachesOf(const Records& records) {
    std::vector<BoxTree::Entry> reaches;
    for (std::uint32_t index = 0; index < records.size(); ++index) {
        const CollisionRecord& record = records[index];
        if (std::optional<AcDbExtents> box = gm_surfaceExtents(record.plainBody)) {
            if (record.grownBody) {
                box->addExt(gm_surfaceExtents(*record.grownBody).value_or(*box));
            }
            reaches.push_back({*box, index});
        }
    }
    return reaches;
}

/// Reports the pairs that collide in the order of the list, and answers their number; nothing after
/// a cancel.
std::optional<int> compareAll(const Records& records, const CollisionSettings& settings) {
    ZirnProgress progress = progressOver(records);
    const std::vector<BoxTree::Entry> reaches = reachesOf(records);
    const BoxTree tree(reaches, BoxTree::Axes::kXYZ);
    std::vector<Skins> skins(records.begin(), records.end());
    int steps = 0;
    int collisions = 0;
    for (const auto& [box, index] : reaches) {
        if (progress.step(steps++)) {
            return std::nullopt;
        }
        std::vector<std::uint32_t> near = tree.meeting(box);
        std::ranges::sort(near);
        for (const std::uint32_t other : near) {
            GeometryModel outline;
            if (other > index && areCompared(records[index], records[other], settings) &&
                skins[index].collideWith(skins[other], outline)) {
                ++collisions;
                reportCollision(records[index], records[other], outline);
            }
        }
        skins[index].drop();
    }
    return collisions;
}

}  // namespace

QmCollisionCheck::QmCollisionCheck()
    : available_{.architecture = bindAECCollision().isAvailable(),
                 .externalReferences = looksAlongUcsZ(),
                 .electrical = bindQmeInterface().isLoaded()} {
    warningMarkerStyle() = {};
}

bool QmCollisionCheck::run(std::u16string_view markerLayer, std::int16_t markerColour) {
    const bool isFirstRun = !userSettings;
    if (isFirstRun) {
        userSettings = firstCollisionSettings();
    }
    duc_applyAvailability(*userSettings, available_);
    if (isFirstRun && !askSettings()) {
        return false;
    }
    const std::optional<CheckWindow> window = pickWindow();
    if (!window || !window->hasArea()) {
        return false;
    }
    const CollisionSettings settings = *userSettings;
    CollisionCollector collector(settings, *window);
    if (!collector.selectWindow()) {
        return false;
    }
    setMarkerLayer(settings.useMarkerLayer ? markerLayer : u"", markerColour);
    if (settings.useMarkerLayer) {
        eraseOldMarkers();
    }
    Records records = collector.collect();
    if (records.empty() || !buildBodies(records, settings, *window)) {
        return false;
    }
    const std::optional<int> collisions = compareAll(records, settings);
    if (!collisions) {
        return false;
    }
    printMessage(wideToAstr(TextId::kCollisionsFound.text()), *collisions);
    showWarnings();
    return true;
}

bool QmCollisionCheck::askSettings() const {
    return duc_collisionSettings(adsw_acadMainWnd(), *userSettings, available_) ==
           kCollisionSettingsAccepted;
}

std::optional<CheckWindow> QmCollisionCheck::pickWindow() const {
    CheckWindow window;
    const auto askFirstCorner = [&] {
        const ustr prompt = preparePrompt(kFirstCornerPrompt, RSG_NONULL | RSG_OTHER);
        return acedGetPoint(nullptr, wideToAstr(prompt), window.corner);
    };
    int answer = RTKWORD;
    while ((answer = askFirstCorner()) == RTKWORD) {
        askSettings();
    }
    if (answer != RTNORM ||
        !promptCorner(window.corner, preparePrompt(kOppositeCornerPrompt, RSG_NONULL | RSG_DASH),
                      &window.opposite)) {
        return std::nullopt;
    }
    getUcsMatrix(window.ucsToWorld);
    return window;
}
