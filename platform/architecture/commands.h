#pragma once

// AECWALL, AECOPENING, AECSLAB, AECCOLUMN and AECSPACE. What they make stands upright in the user's
// coordinate system, at the level of its first point.

void addArchitectureCommands();
void removeArchitectureCommands();
