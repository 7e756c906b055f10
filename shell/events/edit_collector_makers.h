#pragma once

/// Fills `editCollectorMakers` with the collectors of editing/. `shutDownProjects` empties it.
void installEditCollectorMakers();
