#pragma once

// What lies near a line of sight in the model space of one drawing, in that drawing's coordinates
// and order. Each search adds to the hits of the earlier ones.

#include <vector>

#include "drawing/coordinates/user_coordinates.h"
#include "editing/pick/line_of_sight.h"
#include "pathway/walks/search_hit.h"

class ISearchClassifier;
class ZIRNPart;

using SearchHits = std::vector<SearchHit>;

/// Lines, polylines, solids, bodies, architecture, and blocks that are no external references.
class HostEntityCriteria {
public:
    bool accepts(const AcDbEntity& entity) const;
};

/// Finds entities of the host.
class DatabaseAutocadSearcher {
public:
    using Criteria = HostEntityCriteria;

    /// Database and criteria must outlive the searcher.
    DatabaseAutocadSearcher(const AcDbDatabase* database, const HostEntityCriteria* criteria,
                            double radius, const AcGeVector3d& direction = viewDirection());

    /// Both answer whether there are hits. The first throws without database or criteria.
    bool search(const AcGePoint3d& point);
    bool appendHits(SearchHits& hits) const;

private:
    bool isNear(const AcDbEntity& entity) const;

    const AcDbDatabase* database_;
    const HostEntityCriteria* criteria_;
    LineOfSight sight_;
    SearchHits hits_;
};

/// Finds parts, and objects of the electrical module.
class DatabaseSearcher {
public:
    using Criteria = ISearchClassifier;

    /// Database and classifier must outlive the searcher.
    DatabaseSearcher(const AcDbDatabase* database, const ISearchClassifier* classifier,
                     double radius, const AcGeVector3d& direction = viewDirection());

    /// Both answer whether there are hits. The first throws without database or classifier.
    bool search(const AcGePoint3d& point);
    bool appendHits(SearchHits& hits) const;

private:
    void tryPart(const ZIRNPart& part);
    void dropAttachedSegments();

    const AcDbDatabase* database_;
    const ISearchClassifier* classifier_;
    LineOfSight sight_;
    SearchHits hits_;
};

/// The hit that the user means, by `SearchHitChooser`. Nothing without hits and after a cancel.
std::optional<SearchHit> chooseHit(const SearchHits& hits);
