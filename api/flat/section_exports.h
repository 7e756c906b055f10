#pragma once

// What sibling modules may do with sections and their marks, from a command of their own; see
// docs/sections.md. They bind these by name. The functions that make or update ask the user, and
// answer false when nothing could be made or updated, also after an exception; a cancel is no
// failure. Texts may be null, narrow ones are ANSI, and colours count by their low 16 bits.
//
// `setSectionBoundaryDrawState` belongs here too; see annotations/section/section_boundaries.h.

#include "platform/host/database/object_id.h"
#include "platform/windows/exports.h"

/// False without a layer name.
MODULE_EXPORT bool makeNewSectionMarkU(const char16_t* layer, const char16_t* linetype, int colour);
MODULE_EXPORT bool makeNewSectionMarkA(const char* layer, const char* linetype, int colour);

/// Unless all four layers are named, the section and its parts take the project's styles.
MODULE_EXPORT bool makeNewSectionU(const char16_t* layer, const char16_t* linetype, int colour,
                                   int labelColour, const char16_t* plainLayer,
                                   const char16_t* electricalLayer, const char16_t* designLayer,
                                   int plainColour);
MODULE_EXPORT bool makeNewSectionA(const char* layer, const char* linetype, int colour,
                                   int labelColour, const char* plainLayer,
                                   const char* electricalLayer, const char* designLayer,
                                   int plainColour);

/// New parts go to the project's layers. True also when the volume has become empty.
MODULE_EXPORT bool updateSection(AcDbObjectId section);
/// The same, but to these layers when all three are named.
MODULE_EXPORT bool updateOldSectionU(AcDbObjectId section, const char16_t* plainLayer,
                                     const char16_t* electricalLayer, const char16_t* designLayer,
                                     int plainColour);
MODULE_EXPORT bool updateOldSectionA(AcDbObjectId section, const char* plainLayer,
                                     const char* electricalLayer, const char* designLayer,
                                     int plainColour);

MODULE_EXPORT bool isZirnSection(AcDbObjectId id);
MODULE_EXPORT bool isZirnSectionMark(AcDbObjectId id);

/// Shows the mark's dialog. False for what is no mark that can be changed.
MODULE_EXPORT bool editSectionMark(AcDbObjectId mark);
