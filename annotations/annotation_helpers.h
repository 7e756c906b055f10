#pragma once

// What the annotation and section entities do alike.

#include <string_view>

#include "platform/host/database/entity.h"
#include "platform/host/error_status.h"
#include "platform/host/geometry/line.h"

class AcGiCommonDraw;
class AcGiTextStyle;
class AcGiViewportDraw;
struct ViewportOptions;
struct vyllayerinfotype;

/// The last saving release that kept the boundary settings of sections in the project.
inline constexpr int kSectionBoundariesPerViewportStamp = 20050803;

/// The host asks for proxy graphics, and the entity's drawing saves none.
bool skipsProxyGraphics(const AcDbEntity& entity, const AcGiCommonDraw& draw);
/// Rendering, exploding and proxy graphics: no `viewportDraw` follows the world draw.
bool drawsWithoutViewport(const AcGiCommonDraw& draw);
/// Those of the viewport being drawn, or of the main one where it follows that.
ViewportOptions viewportOptionsOf(AcGiViewportDraw& draw);
/// The option of the viewport being drawn; for null, that of the current one.
bool viewportShowsSectionBoundaries(AcGiViewportDraw* draw);

/// The colour and the linetype that an entity's drawing shows in place of the entity's own.
class ShownStyle {
public:
    explicit ShownStyle(const AcDbEntity& entity);

    int colour(int own) const;
    AcDbObjectId linetype() const { return linetype_; }

private:
    std::uint16_t overrideColour_;
    AcDbObjectId linetype_;
};

/// The snap modes for which an entity that is a symbol at one point offers that point.
bool snapsToPosition(AcDb::OsnapMode mode);

/// An estimate where the style cannot measure the text.
double labelWidth(const AcGiTextStyle& style, std::string_view text);

/// Visible, on a layer that is on, thawed and unlocked.
bool isPickable(const AcDbEntity& entity);
/// Whether the line passes the closed outline at less than `distance`.
bool passesOutline(const AcGeLine3d& line, const std::vector<AcGePoint3d>& outline,
                   double distance);

/// A linetype that the drawing lacks gives the entity the drawing's defaults instead. Unlike with
/// `applyLinetypeOrDefaults`, so does the empty name.
void setLinetypeOrDefaults(AcDbEntity& entity, std::u16string_view linetype);
/// Puts the entity on the record's main layer, and answers as `ensureLayer` does.
bool putOnMainLayer(AcDbEntity& entity, const vyllayerinfotype& record);
/// The project's style for a `LayerClass`. False without a project; also when the project has no
/// such style, and then the entity has got the drawing's defaults.
bool findProjectStyle(AcDbEntity& entity, char layerClass, vyllayerinfotype& record);

/// One line of LIST: the caption and three coordinates. Points are shown in user coordinates.
void listPoint(std::string_view caption, AcGePoint3d point);
void listVector(std::string_view caption, const AcGeVector3d& vector);
