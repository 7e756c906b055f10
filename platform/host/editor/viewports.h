#pragma once

#include "platform/host/database/object_id.h"
#include "platform/host/database/tables/editor_view.h"
#include "platform/host/error_status.h"
#include "platform/host/geometry/matrix.h"
#include "platform/host/result_buffer.h"

#include <optional>
#include <string_view>
#include <vector>

// The viewports of the current drawing. With TILEMODE 1 they are tiles that show model space; with
// TILEMODE 0 they are the viewport entities of the current layout, and number 1 is the paper.
// Nothing here draws, but for `acedRegen`.

class AcDbViewport;
struct GraphicsView;

constexpr int kPaperViewportNumber = 1;

/// The size of the whole screen in pixels.
constexpr AcGeVector2d kScreenSize{1000, 800};

struct EditorViewport {
    int number = 0;      ///< What CVPORT says while it is current.
    AcDbObjectId id;     ///< The viewport entity; null for a tile and for the paper.
    AcDbObjectId space;  ///< The block record that it shows.
    /// Fractions of the screen for a tile and the paper, paper coordinates for an entity.
    AcGePoint2d lowerLeft{0, 0};
    AcGePoint2d upperRight{1, 1};
    EditorView view;

    bool operator==(const EditorViewport&) const = default;
};

/// The same for drawing and picking, with the layers that are frozen there.
GraphicsView graphicsViewOf(const EditorViewport& viewport);

/// By ascending number; empty without a drawing.
std::vector<EditorViewport> activeViewports();
/// Without a drawing: number 0, and the start view.
EditorViewport currentViewport();
Acad::ErrorStatus setCurrentView(const EditorView& view);

/// The block record that new entities go to: the space of the current viewport.
AcDbObjectId currentSpaceId();

/// The active viewports as a chain, for the caller to release: for each its number (RTSHORT), then
/// its lower left and upper right corner (RTPOINT). RTNORM or RTERROR.
int acedVports(resbuf*& chain);
/// Writes the tiles and their views to the viewport table, which otherwise lags until a save.
Acad::ErrorStatus acedVports2VportTableRecords();

Acad::ErrorStatus acedSetCurrentVPort(int number);
/// The entity must lie on the current layout.
Acad::ErrorStatus acedSetCurrentVPort(const AcDbViewport* viewport);
/// Null in a tile and on the paper.
AcDbObjectId acedGetCurViewportObjectId();

/// In a layout: enters the viewport that was last current, or goes back to the paper.
Acad::ErrorStatus acedMspace();
Acad::ErrorStatus acedPspace();

/// Draws everything in the active viewports. Unlike the command it sends no notification.
void acedRegen();

class AcApLayoutManager {
public:
    /// Also sets TILEMODE to 0; the layout "Model" sets it to 1.
    Acad::ErrorStatus setCurrentLayoutId(AcDbObjectId layout);
    Acad::ErrorStatus setCurrentLayout(std::string_view name);
    /// The layout that TILEMODE 0 shows.
    AcDbObjectId currentLayoutId() const;
    AcDbObjectId findLayoutNamed(std::string_view name) const;
    /// Of the current layout, in quarter turns: 0 to 3.
    int plotRotation() const;
};

AcApLayoutManager* acLayoutManager();
