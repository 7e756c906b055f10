#pragma once

#include <map>
#include <vector>

#include "gs/chain/draw_chain.h"
#include "gs/filters/section_draw_item.h"
#include "gs/output/gm_model.h"

class SectionProgress;
class VolumeBreaker;

/// Draws the items that a line filter has found through a breaker, into geometry models.
class SectionDrawer {
public:
    /// By the items' reference ids.
    using Models = std::multimap<AcDbObjectId, GeometryModel>;

    /// From now on the breaker writes into this drawer. `progress` may be null.
    SectionDrawer(std::vector<SectionDrawItem> items, AcDbDatabase* database,
                  const AcGeVector3d& viewDirection, VolumeBreaker& breaker,
                  SectionProgress* progress);

    /// An item without group gives a model, even an empty one, unless it cannot be opened. Items of
    /// one group that follow each other give one together, under the first one's reference, if
    /// anything of them is left. The models live as long as the drawer.
    ///
    /// Throws `SectionProgressException` when the user cancels.
    const Models& drawItems();

private:
    /// Adds to the holder's model. False when the item cannot be opened.
    bool drawItem(const SectionDrawItem& item);

    GmModelHolder holder_;
    GS::DrawChain chain_;
    std::vector<SectionDrawItem> items_;
    AcDbDatabase* database_;
    AcGeVector3d viewDirection_;
    SectionProgress* progress_;
    Models results_;
};
