#pragma once

#include "editing/pick/database_searchers.h"

/// The text of the prompt at which a part in an external reference is picked.
inline constexpr int kXrefPickPrompt = 30095;

/// The drawings of the working drawing's loaded external references, nested ones too.
std::vector<const AcDbDatabase*> referencedDrawings();

/// A line of sight of the working drawing, in the coordinates of one that it references. Only the
/// first insertion of a reference counts. Nothing when that is squeezed flat.
std::optional<LineOfSight> sightInDrawing(const LineOfSight& sight, const AcDbDatabase& drawing);

/// Runs a database searcher in every external reference. Hits are in the coordinates of their own
/// drawings.
template <class Searcher>
class ReferenceSearcher {
public:
    using Criteria = typename Searcher::Criteria;

    /// Looks along the current view. The criteria must outlive the searcher.
    ReferenceSearcher(const AcGePoint3d& point, double radius, const Criteria& criteria)
        : sight_{point, viewDirection(), radius}, criteria_(criteria) {}

    /// Appends; false when nothing was found.
    bool run(SearchHits& hits) const {
        bool found = false;
        for (const AcDbDatabase* drawing : referencedDrawings()) {
            if (const std::optional<LineOfSight> sight = sightInDrawing(sight_, *drawing)) {
                Searcher searcher(drawing, &criteria_, sight->radius, sight->direction);
                searcher.search(sight->point);
                found |= searcher.appendHits(hits);
            }
        }
        return found;
    }

    /// The hit that the user means; see `chooseHit`.
    std::optional<SearchHit> choose() const {
        SearchHits hits;
        run(hits);
        return chooseHit(hits);
    }

private:
    LineOfSight sight_;
    const Criteria& criteria_;
};

using XRefSearcher = ReferenceSearcher<DatabaseSearcher>;
using XRefAutocadSearcher = ReferenceSearcher<DatabaseAutocadSearcher>;
