#pragma once

#include "platform/host/editor/viewports.h"

#include <vector>

class AcApDocument;

/// The tiles of model space by ascending number: never empty, and together the whole screen.
std::vector<EditorViewport>& tilesOf(AcApDocument& document);
EditorViewport& currentTileOf(AcApDocument& document);

/// Gives a tile another place on the screen; its view keeps centre and height.
void placeTile(EditorViewport& tile, const AcGePoint2d& lowerLeft, const AcGePoint2d& upperRight);

/// The lowest number that a new viewport can have beside these.
int freeViewportNumber(const std::vector<EditorViewport>& viewports);
void sortByNumber(std::vector<EditorViewport>& viewports);
