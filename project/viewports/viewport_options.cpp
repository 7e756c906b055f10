/*
 * Finds which record of the project decides what a viewport shows, and reads, writes and removes
 * the display options kept there. A lookup turns a `ViewportKey` into a record, by corners for a
 * tile and by object id for a viewport on a layout, then may pass on to the record of the main
 * viewport, and ends at the defaults when there is no record. What the setters store goes through
 * `storedFormOf` first. The records lie in one vector of the project, so a pointer to one is good
 * only until a record is added or removed. Removals come before `trimHideModels`, which keeps just
 * the models whose records are left.
 */
#include "project/viewports/viewport_options.h"

#include <cstring>

#include "drawing/text/text_ids.h"
#include "gs/hide/hide_model_store.h"
#include "platform/host/editor/command_line.h"
#include "platform/libraries/zor/messages.h"
#include "platform/libraries/zor/project_data.h"
#include "platform/records/line_kinds.h"
#include "project/project.h"

namespace {

constexpr std::uint16_t kHiddenLineStyle = 16;
constexpr HiddenLineBlock kUsualDuctHidden{LineKind::kHidden, kHiddenLineStyle, 30.0, 10.0};
constexpr HiddenLineBlock kUsualPipeHidden{LineKind::kHidden, kHiddenLineStyle, 5.0, 10.0};
constexpr std::uint8_t kTextsFollowUcs = 1;
constexpr std::int32_t kMainViewportGone = 0;

/// Puts the working drawing's project in the place of null. False when there is none.
bool resolve(ZIRNProject*& project) {
    // The reference changes the caller's own pointer, so callers may dereference it after this has
    // answered true, but not before.
    project = project ? project : ZIRNProject::ofDatabase();
    return project != nullptr;
}

/// Between a viewport's options and the project library's shorter form of them.
template <class To, class From>
To convertOptions(const From& from) {
    // Fields go over one by one, so a new option reaches the project library's preferences, or
    // comes back from them, only with a line of its own here.
    To to;
    to.main = from.main;
    to.ductHidden = from.ductHidden;
    to.pipeHidden = from.pipeHidden;
    to.hideWhenSaving = from.hideWhenSaving;
    to.followMain = from.followMain;
    to.textViews = from.textViews;
    to.textViewMask = from.textViewMask;
    to.textOrientation = from.textOrientation;
    to.noAutoOrientation = from.noAutoOrientation;
    return to;
}

/// Without what is set for one drawing call only.
ViewportOptions storedFormOf(ViewportOptions options) {
    // The parameter is a copy, so the caller goes on drawing with its own values.
    za2optionstype& display = options.main;
    display.insulationMode = 0;
    display.presentation = 0;
    display.dragging = 0;
    display.bodyForHide = 0;
    display.accessorySymbolSize = 0;
    // A mask, not an assignment: the valve bit stays as the caller had it, and the other bits are
    // cleared.
    display.options &= DisplayOption::kValvesAsBodies;
    display.bodyEnlargement = 0;
    return options;
}

// The result points into the project's vector, and adding or erasing a record can leave it
// dangling. When several records fit, the first one wins.
template <class Predicate>
ViewportRecord* firstRecord(ZIRNProject& project, Predicate predicate) {
    const auto found = std::ranges::find_if(project.viewportRecords(), predicate);
    return found == project.viewportRecords().end() ? nullptr : &*found;
}

// Finds the default record too, by its number -1.
ViewportRecord* recordNumbered(ZIRNProject& project, int number) {
    return firstRecord(project, [=](const ViewportRecord& each) { return each.number == number; });
}

// The test for a positive number keeps out 0, which marks a main viewport that is gone, and -1,
// which would give the default record. A number that no record has gives null as well.
ViewportRecord* mainRecord(ZIRNProject& project) {
    const int number = project.mainViewportNumber();
    return number > 0 ? recordNumbered(project, number) : nullptr;
}

// A tile is known by where it lies on the screen, within the tolerance of `matches`, and a paper
// viewport by its object id. The id must be valid, or a null one would match a paper record whose
// own id is null.
ViewportRecord* recordAt(ZIRNProject& project, ViewportSpace space, const ViewportCorners& corners,
                         AcDbObjectId id) {
    return firstRecord(project, [&](const ViewportRecord& record) {
        if (spaceOf(record) != space) {
            return false;
        }
        return space == ViewportSpace::kModel ? cornersOf(record).matches(corners)
                                              : id.isValid() && record.viewport.get() == id;
    });
}

// The host's number of a tile is not in the record, so it is first turned into corners through the
// tile list. A tile that is not listed has no record here. For paper the corners stay unused.
ViewportRecord* recordOf(ZIRNProject& project, const ViewportKey& viewport) {
    ViewportCorners corners;
    if (viewport.space == ViewportSpace::kModel &&
        !tiledViewportCorners(viewport.number, corners)) {
        return nullptr;
    }
    return recordAt(project, viewport.space, corners, viewport.id);
}

/// The record that a viewport shows whose own one this is.
const ViewportRecord* shownRecord(ZIRNProject& project, const ViewportRecord* own) {
    // This goes one step only: the mark on the main record itself leads back to that record. A
    // follower without a main viewport to follow falls back on its own options.
    const ViewportRecord* main = own && own->options.followMain ? mainRecord(project) : nullptr;
    return main ? main : own;
}

// Without a record the defaults are filled in, and the answer is that of `getViewportOptions`, so
// false can come with usable options. Without `follow`, a follower gives the options stored in its
// own record.
bool optionsInEffect(ZIRNProject& project, const ViewportRecord* record, ViewportOptions& options,
                     bool follow) {
    if (const ViewportRecord* shown = follow ? shownRecord(project, record) : record) {
        options = shown->options;
        return true;
    }
    return getViewportOptions(options, &project);
}

// The default record stands for no viewport, so it never counts as vanished. A paper record does
// when its id is null or its entity is erased.
bool isVanishedPaperViewport(const ViewportRecord& record) {
    const AcDbObjectId id = record.viewport;
    return record.number != kDefaultViewportRecord && spaceOf(record) == ViewportSpace::kPaper &&
           (!id.isValid() || id.isEffectivelyErased());
}

// Only a tile list without these corners proves that the tile is gone. While no list exists,
// `tiledViewportNumberAt` gives another answer and the record counts as present.
bool isVanishedTile(const ViewportRecord& record) {
    return record.number != kDefaultViewportRecord && spaceOf(record) == ViewportSpace::kModel &&
           tiledViewportNumberAt(cornersOf(record)) == kNoSuchTiledViewport;
}

// The record must be an element of the project's own vector, as its index comes from the
// difference of the pointers. Its number is read before the erasure, after which the pointer no
// longer stands for it.
void removeRecord(ZIRNProject& project, const ViewportRecord* record) {
    if (isMainViewportNumber(record->number, &project)) {
        project.setMainViewportNumber(kMainViewportGone);
    }
    std::vector<ViewportRecord>& records = project.viewportRecords();
    records.erase(records.begin() + (record - records.data()));
}

}  // namespace

ViewportCorners cornersOf(const ViewportRecord& record) {
    return {{record.lowerLeft[0], record.lowerLeft[1]},
            {record.upperRight[0], record.upperRight[1]}};
}

ViewportSpace spaceOf(const ViewportRecord& record) {
    return record.modelSpace ? ViewportSpace::kModel : ViewportSpace::kPaper;
}

// Compares the bytes of the whole structure, so that 0.0 and -0.0 count as different. To ignore
// the follow mark, the copy of the second takes over that of the first beforehand.
bool viewportOptionsEqual(const ViewportOptions& first, const ViewportOptions& second,
                          bool ignoreFollow) {
    ViewportOptions other = second;
    if (ignoreFollow) {
        other.followMain = first.followMain;
    }
    return std::memcmp(&first, &other, sizeof first) == 0;
}

// The library answers 0 for success. On failure the caller's options stay untouched, which lets
// `getViewportOptions` go on to its next source.
bool loadDefaultViewportPreferences(ViewportOptions& options) {
    vypviewportoptionstype preferences;
    if (zor_getdefviewportpreferencies(preferences) != 0) {
        return false;
    }
    options = convertOptions<ViewportOptions>(preferences);
    return true;
}

bool saveDefaultViewportPreferences(const ViewportOptions& options) {
    const auto preferences = convertOptions<vypviewportoptionstype>(storedFormOf(options));
    return zor_setdefviewportpreferencies(preferences) == 0;
}

const ViewportRecord* shownViewportRecord(const ViewportKey& viewport, ZIRNProject* project) {
    return resolve(project) ? shownRecord(*project, recordOf(*project, viewport)) : nullptr;
}

// Compares the number of the record shown with that of the viewport's own. With main viewport 1, a
// follower with record 3 gives 1 against 3, so true; the main viewport gives 1 against 1, so
// false, even if its record has the mark.
bool isCurrentViewportFollowing(ZIRNProject* project) {
    const ViewportRecord* shown = shownViewportRecord(ViewportKey::current(), project);
    return shown && shown->number != getCurrentViewportRecord(false, false, project);
}

// `resolve` has to stand before `mainRecord`, since it replaces a null project. The options do not
// tell whose they are, so those of the main viewport pass too if they bear the mark.
bool followsMainViewport(const ViewportOptions& options, ZIRNProject* project) {
    return options.followMain && resolve(project) && mainRecord(*project);
}

bool getViewportOptions(ViewportOptions& options, ZIRNProject* project) {
    if (!resolve(project)) {
        return false;
    }
    // Older releases have stored the mark of the main viewport with them.
    if (zor_getdefvppreferenciesfromprj() && loadDefaultViewportPreferences(options)) {
        options.followMain = false;
        return true;
    }
    // Reached also when the library's preferences are switched on but could not be loaded.
    if (const ViewportRecord* defaults = recordNumbered(*project, kDefaultViewportRecord)) {
        options = defaults->options;
        options.followMain = false;
        return true;
    }
    // The last resort starts from cleared options, so that nothing the caller had in them shows
    // through. They are complete enough to use although the answer is false.
    options.clear();
    project->getDisplayOptions(options.main);
    options.ductHidden = kUsualDuctHidden;
    options.pipeHidden = kUsualPipeHidden;
    options.textOrientation = kTextsFollowUcs;
    return false;
}

bool setDefaultViewportOptions(const ViewportOptions& options, ZIRNProject* project) {
    if (!resolve(project)) {
        return false;
    }
    ViewportOptions defaults = options;
    defaults.followMain = false;
    // The same switch that `getViewportOptions` asks, so that the defaults are read from where
    // they were written. The project's default record stays as it is in this case.
    if (zor_getdefvppreferenciesfromprj()) {
        return saveDefaultViewportPreferences(defaults);
    }
    // `setViewportOptionsByNumber` changes existing records only, so the default one has to be
    // there first.
    if (!recordNumbered(*project, kDefaultViewportRecord)) {
        project->viewportRecords().emplace_back().number = kDefaultViewportRecord;
    }
    return setViewportOptionsByNumber(kDefaultViewportRecord, defaults, project);
}

// True does not prove that the number has a record: for an unknown one, stored defaults answer
// true as well.
bool getViewportOptionsByNumber(int number, ViewportOptions& options, bool follow,
                                ZIRNProject* project) {
    return resolve(project) &&
           optionsInEffect(*project, recordNumbered(*project, number), options, follow);
}

bool findViewportOptions(const ViewportKey& viewport, ViewportOptions& options, bool follow,
                         ZIRNProject* project) {
    return resolve(project) &&
           optionsInEffect(*project, recordOf(*project, viewport), options, follow);
}

bool getCurrentViewportOptions(ViewportOptions& options, bool follow, ZIRNProject* project) {
    return findViewportOptions(ViewportKey::current(), options, follow, project);
}

bool getMainViewportOptions(ViewportOptions& options, ZIRNProject* project) {
    if (!resolve(project)) {
        return false;
    }
    const ViewportRecord* record = mainRecord(*project);
    // The answer of this call is dropped, since the defaults could make it true without a main
    // viewport. Only the record decides.
    optionsInEffect(*project, record, options, false);
    return record != nullptr;
}

bool setViewportOptionsByNumber(int number, const ViewportOptions& options, ZIRNProject* project) {
    ViewportRecord* record = resolve(project) ? recordNumbered(*project, number) : nullptr;
    if (record) {
        record->options = storedFormOf(options);
    }
    return record != nullptr;
}

// Goes by the plain number, not through `mainRecord`, which would turn away the -1 of the default
// record.
bool setMainViewportOptions(const ViewportOptions& options, ZIRNProject* project) {
    // While there never was a main viewport, its number is that of the default record.
    return resolve(project) &&
           setViewportOptionsByNumber(project->mainViewportNumber(), options, project);
}

bool setViewportOptionsAt(ViewportSpace space, const ViewportCorners& corners, AcDbObjectId id,
                          const ViewportOptions& options, ZIRNProject* project) {
    // The paper of a layout has no id, so a record for it could never be found again.
    if (!resolve(project) || (space == ViewportSpace::kPaper && !id.isValid())) {
        return false;
    }
    if (ViewportRecord* record = recordAt(*project, space, corners, id)) {
        record->options = storedFormOf(options);
        return true;
    }
    ViewportRecord record;
    // The number comes from the project, not from the host, whose numbers for viewports are a
    // separate count.
    record.number = project->nextViewportNumber();
    record.modelSpace = space == ViewportSpace::kModel;
    record.viewport = id;
    record.lowerLeft = {{corners.lowerLeft.x, corners.lowerLeft.y}};
    record.upperRight = {{corners.upperRight.x, corners.upperRight.y}};
    record.options = storedFormOf(options);
    // May move all the records, so pointers from earlier lookups must be fetched again.
    project->viewportRecords().push_back(record);
    return true;
}

// A tile that the list does not have is refused, as there would be no corners to store for it.
bool setViewportOptions(const ViewportKey& viewport, const ViewportOptions& options,
                        ZIRNProject* project) {
    ViewportCorners corners;
    if (viewport.space == ViewportSpace::kModel &&
        !tiledViewportCorners(viewport.number, corners)) {
        return false;
    }
    return setViewportOptionsAt(viewport.space, corners, viewport.id, options, project);
}

bool setCurrentViewportOptions(const ViewportOptions& options, ZIRNProject* project) {
    return setViewportOptions(ViewportKey::current(), options, project);
}

bool setViewportSectionBoundaryFlag(bool draw) {
    ViewportOptions options;
    // Read without following, so that the main viewport's options are not copied into this one. If
    // there is no record, the defaults come back and the setter below makes a record from them. A
    // follower keeps showing the main viewport's flag.
    getCurrentViewportOptions(options, false);
    options.main.drawSectionMarkBoundary = draw;
    return setCurrentViewportOptions(options);
}

int findViewportRecordNumber(const ViewportKey& viewport, bool follow, bool create,
                             ZIRNProject* project) {
    if (!resolve(project)) {
        return 0;
    }
    const ViewportRecord* record = recordOf(*project, viewport);
    if (follow) {
        record = shownRecord(*project, record);
    }
    if (!record && create) {
        ViewportOptions defaults;
        // The answer does not matter here, as the options are filled in either way.
        getViewportOptions(defaults, project);
        setViewportOptions(viewport, defaults, project);
        // Looked up anew, since the new record is a copy inside the vector. It stays null, and the
        // answer 0, when the setter refused, as for a paper viewport without a valid id. The
        // defaults never follow, so `shownRecord` need not be asked again.
        record = recordOf(*project, viewport);
    }
    return record ? record->number : 0;
}

int getCurrentViewportRecord(bool follow, bool create, ZIRNProject* project) {
    return findViewportRecordNumber(ViewportKey::current(), follow, create, project);
}

// Equal numbers are refused too if the record exists, because it has the new number already.
bool renumberViewportRecord(int from, int to, ZIRNProject* project) {
    if (!resolve(project) || recordNumbered(*project, to)) {
        return false;
    }
    ViewportRecord* record = recordNumbered(*project, from);
    if (record) {
        record->number = to;
    }
    return record != nullptr;
}

// A viewport without a record has number 0, and so does a main viewport that is gone. Without the
// test for a positive number, the two would match and that viewport would pass for the main one.
bool isMainViewportNumber(int number, ZIRNProject* project) {
    return resolve(project) && number > 0 && number == project->mainViewportNumber();
}

bool isCurrentMainViewport(ZIRNProject* project) {
    return isMainViewportNumber(getCurrentViewportRecord(false, false, project), project);
}

// Only tiles are tested: a main viewport on paper gives false, and so does a tile while there is
// no tile list.
bool isMainViewportGone(ZIRNProject* project) {
    const ViewportRecord* record = resolve(project) ? mainRecord(*project) : nullptr;
    return record && isVanishedTile(*record);
}

bool requireMainViewport(bool showMessage, HWND owner, ZIRNProject* project) {
    if (!resolve(project)) {
        return false;
    }
    if (mainRecord(*project)) {
        return true;
    }
    if (showMessage) {
        vyp_msgbox(owner ? owner : adsw_acadMainWnd(), MessageKind::kInformation,
                   TextId::kNoMainViewport.text());
    }
    return false;
}

bool removeViewportRecord(const ViewportKey& viewport, bool refresh, ZIRNProject* project) {
    const ViewportRecord* record = resolve(project) ? recordOf(*project, viewport) : nullptr;
    if (!record) {
        return false;
    }
    removeRecord(*project, record);
    return !refresh || trimHideModels(project);
}

bool pruneViewportRecords(bool refresh, ZIRNProject* project) {
    const bool inModelSpace = isModelSpaceActive();
    // In model space the tile list is the only evidence that a tile is gone, so without one
    // nothing is pruned.
    if (!resolve(project) || (inModelSpace && !listTiledViewports())) {
        return false;
    }
    std::erase_if(project->viewportRecords(),
                  inModelSpace ? isVanishedTile : isVanishedPaperViewport);
    // The erasure above does not go through `removeRecord`, so the main viewport's number is
    // checked afterwards.
    if (!mainRecord(*project)) {
        project->setMainViewportNumber(kMainViewportGone);
    }
    return !refresh || trimHideModels(project);
}

// Works whichever space is active, since object ids can be tested without a tile list.
bool dropVanishedPaperViewports(bool refresh, ZIRNProject* project) {
    if (!resolve(project)) {
        return false;
    }
    std::erase_if(project->viewportRecords(), isVanishedPaperViewport);
    return !refresh || trimHideModels(project);
}

// The numbers to keep come from the records as they are now, so call this after removing some, not
// before.
bool trimHideModels(ZIRNProject* project) {
    if (!resolve(project)) {
        return false;
    }
    std::set<int> numbers;
    for (const ViewportRecord& record : project->viewportRecords()) {
        numbers.insert(int{record.number});
    }
    project->hideModelStore().keepViewports(numbers);
    return true;
}

bool collectHideOnSaveRecords(std::vector<ViewportRecord>& records, ZIRNProject* project) {
    if (!resolve(project)) {
        return false;
    }
    for (const ViewportRecord& record : project->viewportRecords()) {
        // Compares addresses, which works because the loop variable refers to the element in the
        // project. A copy there would never be equal. A marked viewport still counts as having its
        // own options when no main viewport exists.
        const bool hasOwnOptions = shownRecord(*project, &record) == &record;
        if (record.number != kDefaultViewportRecord && record.options.hideWhenSaving &&
            hasOwnOptions) {
            records.push_back(record);
        }
    }
    return true;
}

bool takeViewportRecord(int number, ViewportRecord& record, ZIRNProject* project) {
    const ViewportRecord* found = resolve(project) ? recordNumbered(*project, number) : nullptr;
    if (!found) {
        return false;
    }
    if (!viewportRecordExists(*found)) {
        // The pointer is dead after this. Hide models stay until `trimHideModels` is called.
        removeRecord(*project, found);
        return false;
    }
    record = *found;
    // Only the options are replaced. If record 3 follows main record 1, the copy keeps number 3
    // and its own corners, but has the options of record 1.
    optionsInEffect(*project, found, record.options, true);
    return true;
}

// Each test looks at one space only, so at most one of them can apply to a record. The default
// record always exists in this sense.
bool viewportRecordExists(const ViewportRecord& record) {
    return !isVanishedPaperViewport(record) && !isVanishedTile(record);
}
