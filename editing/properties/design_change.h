#pragma once

// Another size, serie or insulation for parts that are drawn, with their neighbours following.

#include "platform/host/database/types.h"

struct dwptype;
struct vyldesignoptionstype;

enum class DesignChange {
    kSizeAndSerie,  ///< Of runs; other parts stay as they are.
    kInsulation,
};

/// Changes the parts and refits what touches them; a neighbour on a locked layer stays as it is.
/// False, with nothing changed, when one of the parts cannot be changed, or a run has no room for
/// its new fittings.
bool applyDesignChange(const AcDbObjectIdArray& ids, const vyldesignoptionstype& options,
                       DesignChange kind);

/// Two actions of the part dialog: each lets the user choose, starting from the record, and changes
/// the part. False after a cancel, and after a failure, which is told to the user.
bool changeSizeAndSeries(const dwptype& record, AcDbObjectId id);
bool changeInsulationSeries(const dwptype& record, AcDbObjectId id);
