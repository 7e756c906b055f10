#pragma once

// Each of these prints the name of the function that it calls, and its answer.

/// ZIRNADDMARK asks for a layer, and after a name also for linetype and colour.
void addSectionMarkCommand();
/// ZIRNADDSECTION asks for a layer, and after a name for the rest of the section's and its parts'
/// styles.
void addSectionCommand();
/// ZIRNUPDSECTION takes a selected section, has one picked, or takes one and the layers of its
/// parts.
void updateSectionCommand();
/// ZIRNEDITMARK and ZIRNISSECTION take a selection of one.
void editSectionMarkCommand();
void isSectionCommand();
