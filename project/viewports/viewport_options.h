#pragma once

// Each viewport may have display options of its own, in a numbered record of the project. Others
// follow the main viewport, or take the defaults.
//
// A null project is that of the working drawing. Without one, nothing happens and the answer is
// false, 0 or null. With `follow`, a viewport answers by its `shownViewportRecord`.

#include <vector>

#include "platform/records/viewport_records.h"
#include "platform/windows/handles.h"
#include "project/viewports/viewports.h"

constexpr std::int32_t kDefaultViewportRecord = -1;

ViewportCorners cornersOf(const ViewportRecord& record);
ViewportSpace spaceOf(const ViewportRecord& record);
bool viewportOptionsEqual(const ViewportOptions& first, const ViewportOptions& second,
                          bool ignoreFollow);

/// The record whose options and hidden lines a viewport shows: its own, or that of the main
/// viewport when it follows one. Null for a viewport without a record, which shows the defaults and
/// no hidden lines. Good until the project's records change.
const ViewportRecord* shownViewportRecord(const ViewportKey& viewport,
                                          ZIRNProject* project = nullptr);
/// Whether the current viewport shows what another one does, the main viewport.
bool isCurrentViewportFollowing(ZIRNProject* project = nullptr);
/// Whether a viewport with these options would show what the main viewport does.
bool followsMainViewport(const ViewportOptions& options, ZIRNProject* project = nullptr);

/// The defaults, which never follow: those of the project library, else of the default record.
/// False when there are neither, and they were built from the project's display settings.
bool getViewportOptions(ViewportOptions& options, ZIRNProject* project = nullptr);
bool setDefaultViewportOptions(const ViewportOptions& options, ZIRNProject* project = nullptr);
bool loadDefaultViewportPreferences(ViewportOptions& options);
bool saveDefaultViewportPreferences(const ViewportOptions& options);

// Where there is no record, these getters give the defaults, and answer as `getViewportOptions`.

bool getViewportOptionsByNumber(int number, ViewportOptions& options, bool follow,
                                ZIRNProject* project = nullptr);
bool findViewportOptions(const ViewportKey& viewport, ViewportOptions& options, bool follow,
                         ZIRNProject* project = nullptr);
bool getCurrentViewportOptions(ViewportOptions& options, bool follow,
                               ZIRNProject* project = nullptr);
/// False, with the defaults, when there is no main viewport.
bool getMainViewportOptions(ViewportOptions& options, ZIRNProject* project = nullptr);

/// These two need the record.
bool setViewportOptionsByNumber(int number, const ViewportOptions& options,
                                ZIRNProject* project = nullptr);
bool setMainViewportOptions(const ViewportOptions& options, ZIRNProject* project = nullptr);
/// These make it when it is missing.
bool setViewportOptionsAt(ViewportSpace space, const ViewportCorners& corners, AcDbObjectId id,
                          const ViewportOptions& options, ZIRNProject* project = nullptr);
bool setViewportOptions(const ViewportKey& viewport, const ViewportOptions& options,
                        ZIRNProject* project = nullptr);
bool setCurrentViewportOptions(const ViewportOptions& options, ZIRNProject* project = nullptr);
/// Whether the current viewport draws the boundaries of section marks.
bool setViewportSectionBoundaryFlag(bool draw);

/// 0 for a viewport without a record, or with `create` the number of a new one with the defaults.
int findViewportRecordNumber(const ViewportKey& viewport, bool follow, bool create,
                             ZIRNProject* project = nullptr);
int getCurrentViewportRecord(bool follow, bool create, ZIRNProject* project = nullptr);
/// Refused when a record has the new number.
bool renumberViewportRecord(int from, int to, ZIRNProject* project = nullptr);

bool isMainViewportNumber(int number, ZIRNProject* project = nullptr);
bool isCurrentMainViewport(ZIRNProject* project = nullptr);
/// Whether there is a record of the main viewport, but no longer its tile.
bool isMainViewportGone(ZIRNProject* project = nullptr);
/// Whether some record is the main viewport. The message goes over `owner`, or
/// else over the host's main window.
bool requireMainViewport(bool showMessage, HWND owner = nullptr, ZIRNProject* project = nullptr);

// With `refresh`, the hide models of the removed records go too.

bool removeViewportRecord(const ViewportKey& viewport, bool refresh,
                          ZIRNProject* project = nullptr);
/// Drops the records of the active space whose viewports are gone.
bool pruneViewportRecords(bool refresh, ZIRNProject* project = nullptr);
bool dropVanishedPaperViewports(bool refresh, ZIRNProject* project = nullptr);
bool trimHideModels(ZIRNProject* project = nullptr);

/// Appends the viewports that are hidden at each save, but for those that follow the main one.
bool collectHideOnSaveRecords(std::vector<ViewportRecord>& records, ZIRNProject* project = nullptr);
/// A copy with the options in effect. When the viewport is gone, false, and its record goes too.
bool takeViewportRecord(int number, ViewportRecord& record, ZIRNProject* project = nullptr);
bool viewportRecordExists(const ViewportRecord& record);
