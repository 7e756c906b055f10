#pragma once

#include "platform/host/database/object_id.h"

/// After a run was cut in two: of the accessories, dimension lines, grilles and collars of the kept
/// piece, those behind the cut go over to the new one, also when they lie beyond its far end or on
/// a locked layer. What lies on the cut itself stays. So it is where a tee has slid along its main:
/// the piece that has become shorter is the kept one.
///
/// A part between the pieces leaves a gap. What lies there goes to the nearer piece: a dimension
/// line keeps its point, and an accessory moves onto the piece's end. For a grille, a collar or a
/// locked accessory there is no place.
///
/// With `moveAll`, where two runs become one, they all go over, wherever they lie. `CannotChange`
/// is thrown when one of them is locked.
///
/// Answers 0, or -1 with nothing changed when one of the two does not open for write as a segment,
/// something has no place, or a list of the new piece is full.
int transferAttachments(AcDbObjectId keptId, AcDbObjectId newId, bool moveAll);
