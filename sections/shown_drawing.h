#pragma once

// A section shows the drawing in which it stands, as long as that has its mark and, in the mark's
// volume, something of what it shows; else the last other drawing that it has shown. So it
// remembers the last two: its parent drawing, and before that its origin. One that was copied from
// another drawing has no origin, and always shows what its original did.

#include <string_view>
#include <vector>

#include "platform/libraries/util/strings.h"

class AcDbDatabase;
class AcDbIdMapping;
class ZIRNSection;

/// For an update: the stored path of the drawing, none for that in which the section stands. A
/// second one counts if the first has become a sheet itself, and is not showable any more.
std::vector<ustr> shownDrawings(const ZIRNSection& section);

enum class Wanted { kWhatItShows, kAnythingChosen };
/// Whether a drawing has the section's mark and, in its volume, something of that.
bool isShowable(AcDbDatabase& model, const ZIRNSection& section, Wanted wanted);
/// After an update, which has read that drawing.
void noteShownDrawing(ZIRNSection& section, const AcDbDatabase& shown);

/// For each full save of the working drawing. If that writes a file of another name, what each
/// section shows at this moment is noted, since a sheet may be made of that file.
void noteShownDrawings(std::string_view fileName);
/// For the end of an undo. What a save has noted joins the step before, but must outlive that.
void noteShownDrawingsAgain();

/// For the end of a deep clone. What goes to another drawing gets the one that its original shows.
void nameDrawingsOfCopies(const AcDbIdMapping& mapping);
