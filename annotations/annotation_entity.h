#pragma once

// What the annotation and section entities do alike.

#include <string_view>

#include "platform/host/error_status.h"
#include "platform/host/geometry/line.h"

class AcDbDwgFiler;
class AcDbEntity;
class AcGiCommonDraw;
class AcGiTextStyle;
class AcGiViewportDraw;
struct vyllayerinfotype;

/// The last saving release that kept the boundary settings of sections in the project.
inline constexpr int kSectionBoundariesPerViewportStamp = 20050803;

/// The host asks for proxy graphics, and the entity's drawing saves none.
bool skipsProxyGraphics(const AcDbEntity& entity, const AcGiCommonDraw& draw);
/// Rendering, exploding and proxy graphics: no `viewportDraw` follows the world draw.
bool drawsWithoutViewport(const AcGiCommonDraw& draw);
/// The option of the viewport being drawn; for null, that of the current one.
bool viewportShowsSectionBoundaries(AcGiViewportDraw* draw);

/// An estimate where the style cannot measure the text.
double labelWidth(const AcGiTextStyle& style, std::string_view text);

/// Visible, on a layer that is on, thawed and unlocked.
bool isPickable(const AcDbEntity& entity);
/// Whether the line passes the closed outline at less than `distance`.
bool passesOutline(const AcGeLine3d& line, const std::vector<AcGePoint3d>& outline,
                   double distance);

/// A linetype that the drawing lacks gives the entity the drawing's defaults instead.
void setLinetypeOrDefaults(AcDbEntity& entity, std::u16string_view linetype);
/// Puts the entity on the record's main layer, and answers as `ensureLayer` does.
bool putOnMainLayer(AcDbEntity& entity, const vyllayerinfotype& record);
/// The project's style for a `LayerClass`. False without a project; also when the project has no
/// such style, and then the entity has got the drawing's defaults.
bool findProjectStyle(AcDbEntity& entity, char layerClass, vyllayerinfotype& record);

/// One line of LIST: the caption and three coordinates. Points are shown in user coordinates.
void listPoint(std::string_view caption, AcGePoint3d point);
void listVector(std::string_view caption, const AcGeVector3d& vector);

/// What a reader answers behind its last field: the first failure, or `eMakeMeProxy` for an entity
/// of another drawing that is to stay a proxy.
Acad::ErrorStatus statusAfterReading(const AcDbEntity& entity, const AcDbDwgFiler& filer);
