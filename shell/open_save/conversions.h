#pragma once

// Walks that bring the pathway objects of the working drawing's model space up to date. Objects on
// locked layers are reached only while an `UnlockedLayers` lives. All answer 0 for success.

// These two stop at the first object that fails, and tell the user.

/// For drawings from before November 1999.
int convertPathwayObjectsToCurrent();
/// For every drawing, since the catalogue may have changed. A part without a GUID gets one.
int reloadSerieDataInModelSpace();

/// Before 2005 a run listed the grilles that sit on it among its accessories.
int convertGrilles();
