#pragma once

/// The one call of ZirnPmv, made when the main module starts. It leaves a line in the call log.
void pmv_startUp();
