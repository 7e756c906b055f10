/*
 * Runs one collision check from the questions to the result: settings, window, selection, bodies,
 * comparison, then the message and the warnings. The records pass through these steps in order,
 * since the comparison needs the bodies that the builder puts into them. Settings outlive a check
 * in userSettings, while the steps after the pick work on one copy. A cancelled pick or progress
 * window ends the run with false.
 */
#include "editing/collision/collision_check.h"

#include <iterator>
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
#include "editing/collision/collision_comparison.h"
#include "editing/collision/collision_markers.h"
#include "parts/warning_dialog.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/prompts.h"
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
    // Parallel holds for both directions, so a view from below counts like one from above.
    return viewDirection().isParallelTo(ucs.zAxis(), kPlanViewTolerance);
}

/// Offers the prompt's keywords to the next question, and answers its text.
ustr preparePrompt(int id, int flags) {
    const Qlg::Prompt prompt = Qlg::readPrompt(id);
    // Holds for the next question only, so each question needs its own call right before it.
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
        // Records after a cancel stay without bodies, so the caller must not compare them.
        if (progress.step(index)) {
            return false;
        }
        builder.build(records[index]);
    }
    return true;
}

/// The number of collisions; nothing after a cancel.
std::optional<int> compareBodies(const Records& records, const CollisionSettings& settings) {
    ZirnProgress progress = progressOver(records);
    return reportCollisions(records, settings, progress);
}

}  // namespace

// Availability is settled at construction; a later change of view does not alter it.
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
    // Only the first check opens the settings unasked; later ones reach them through a keyword at
    // the first corner.
    if (isFirstRun && !askSettings()) {
        return false;
    }
    const std::optional<CheckWindow> window = pickWindow();
    if (!window || !window->hasArea()) {
        return false;
    }
    // Copied after the pick, because a keyword at the first corner can still change userSettings.
    const CollisionSettings settings = *userSettings;
    CollisionCollector collector(settings, *window);
    if (!collector.selectWindow()) {
        return false;
    }
    setMarkerLayer(settings.useMarkerLayer ? markerLayer : u"", markerColour);
    // Reached only after a successful selection, so an abandoned pick leaves the old markers.
    if (settings.useMarkerLayer) {
        eraseOldMarkers();
    }
    Records records = collector.collect();
    if (records.empty() || !buildBodies(records, settings, *window)) {
        return false;
    }
    const std::optional<int> collisions = compareBodies(records, settings);
    // Zero collisions is a result and goes on to the message; only a cancel gives nothing.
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
    // A keyword opens the settings and asks again. The dialog's result is not needed: either way
    // the question returns.
    while ((answer = askFirstCorner()) == RTKWORD) {
        askSettings();
    }
    // The prompt is prepared while the arguments are evaluated, thus before promptCorner asks.
    if (answer != RTNORM ||
        !promptCorner(window.corner, preparePrompt(kOppositeCornerPrompt, RSG_NONULL | RSG_DASH),
                      &window.opposite)) {
        return std::nullopt;
    }
    getUcsMatrix(window.ucsToWorld);
    return window;
}
