#pragma once

#include "cleanup/cleaning_options.h"
#include "cleanup/module_interfaces.h"

/// ZIRNUCLEAN: asks for the options, starting from those of the last run, and cleans the current
/// drawing in one step of undo. A cancelled dialog changes neither options nor drawing.
void runClean(CleaningOptions& options, const ProductFiles& files);
