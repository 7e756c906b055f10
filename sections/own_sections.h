#pragma once

#include <optional>
#include <unordered_map>
#include <vector>

#include "platform/host/database/object_id.h"

class AcDbDatabase;
class AcDbIdMapping;
class ZIRNSection;

/// The sections of a drawing that show the drawing itself. Each section names the drawing that it
/// shows; but one that shows its own goes on with that under another name, for which each full save
/// lists it in the project. On a sheet that is made of such a drawing nothing is left of what a
/// section shows, and there the name holds.
class OwnSections {
public:
    explicit OwnSections(const AcDbDatabase& drawing);

    bool contains(const ZIRNSection& section) { return names(section) || isMisnamed(section); }
    /// It shows the drawing, but names it as it was called before.
    bool isMisnamed(const ZIRNSection& section);
    /// It does not show another drawing, unless this one has lost what it shows.
    bool isBoundTo(const ZIRNSection& section) const { return isListed(section) || names(section); }

private:
    bool isListed(const ZIRNSection& section) const;
    bool names(const ZIRNSection& section) const;
    bool hasWhatItShows(const ZIRNSection& section);
    void findObjectsLeft();

    const AcDbDatabase& drawing_;
    std::vector<AcDbObjectId> listed_;
    /// For each section that shows objects of this drawing: whether any of them is left.
    std::optional<std::unordered_map<AcDbObjectId, bool>> objectsLeft_;
};

/// For each full save of the working drawing. Before one under another name its sections also get
/// the present name, since a sheet may be made of the other drawing.
void listOwnSections(bool getsAnotherName);

/// For the end of a deep clone. Copies are on no list, so they must name what their originals show.
void nameDrawingsOfCopies(const AcDbIdMapping& mapping);
