#pragma once

// The viewports of the working drawing. A tile of model space is known by its number while it
// lasts, and by its corners over time; a viewport of a layout by its id.

#include <vector>

#include "platform/host/database/object_id.h"
#include "platform/host/geometry/point.h"

class AcDbViewport;
class ZIRNProject;
struct ViewportRecord;

/// The numbers stand in drawings.
enum class ViewportSpace : std::uint8_t { kPaper = 0, kModel = 1 };

struct ViewportCorners {
    AcGePoint2d lowerLeft;
    AcGePoint2d upperRight;

    /// Both corners lie nearer than 0.01 to the other's.
    bool matches(const ViewportCorners& other) const;
};

struct ListedTile {
    int number = 0;
    ViewportCorners corners;
};

/// A viewport as the host names it now: `number` counts in model space, `id` in paper space.
struct ViewportKey {
    ViewportSpace space = ViewportSpace::kModel;
    int number = 0;
    AcDbObjectId id;

    static ViewportKey current();
    /// In the space that is active, as a drawing routine learns of its viewport.
    static ViewportKey inActiveSpace(int number, AcDbObjectId id);
};

// The host lists its tiles only while model space is active, so each drawing's last list is kept.
// It is read anew when the drawing opens, and at both ends of each host command.

void refreshTiledViewportList();
/// That of one drawing, or with null all.
void forgetTiledViewportList(const AcDbDatabase* database);
/// Null while none is kept.
const std::vector<ListedTile>* listTiledViewports();
int countTiledViewports();
bool tiledViewportCorners(int number, ViewportCorners& corners);
constexpr int kNoTiledViewportList = 0;
constexpr int kNoSuchTiledViewport = -1;
/// The tile's number, or one of the two above.
int tiledViewportNumberAt(const ViewportCorners& corners);

/// 0 when it cannot be read.
int currentViewportNumber();
bool isModelSpaceActive();
bool isPaperSpaceActive();
bool setTileMode(bool on);
bool switchToPaperSpace();
void regenerate();
/// False on the paper of a layout, outside its viewports.
bool requireViewportSelected(bool showMessage);
bool makeViewportCurrent(const ViewportKey& viewport);

/// A round through other viewports. It ends where it began, be that on the paper of a layout.
class ViewportRound {
public:
    ViewportRound();
    ~ViewportRound();
    ViewportRound(const ViewportRound&) = delete;
    ViewportRound& operator=(const ViewportRound&) = delete;

    /// Makes the viewport of a record current. False when it is gone or cannot be entered.
    bool visit(const ViewportRecord& record);

private:
    /// A layout that was visited is left on its paper.
    void leaveLayout();

    ViewportKey start_;
    AcDbObjectId startLayout_;
    bool isInLayout_ = false;
};

/// Neither off nor frozen, nor frozen in the viewport, which may be null.
bool isLayerShown(AcDbObjectId layer, const AcDbViewport* viewport);

/// Both null when there is none.
AcDbObjectId viewportTableRecordAt(const ViewportCorners& corners);
AcDbObjectId layoutOfViewport(AcDbObjectId viewport);

// Unit vectors towards the viewer. Tiles are read from the viewport table, which lags behind the
// screen unless `synchronise` has the host write it first.

bool viewDirectionOf(AcGeVector3d& direction, ViewportSpace space, const ViewportCorners& corners,
                     AcDbObjectId id, bool synchronise);
bool viewDirectionOfRecord(AcGeVector3d& direction, int recordNumber, bool synchronise);
bool viewDirectionAt(AcGeVector3d& direction, const ViewportKey& viewport, bool synchronise);
bool currentViewDirection(AcGeVector3d& direction, bool synchronise);

/// Ends in the viewport where it began. False without a project; null is the working drawing's.
bool regenerateFollowingViewports(ZIRNProject* project = nullptr);

/// Marks the visible parts, sections and floor origins of model space for redrawing.
void refreshProductGraphics(bool reloadXrefs);
/// The same for visible entities of any class.
void markAllGraphicsModified();
void reloadProductXrefs();
