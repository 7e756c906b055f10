#pragma once

#include <map>
#include <string>

#include "platform/host/database/object_id.h"

class AcGiSubEntityTraits;

/// Sorts the pieces of an exploded entity onto layers named after its own: the hidden lines of a
/// duct on DUCT go to DUCT-Hidden. Missing layers are added to the working drawing.
class ExplodeLayerMap {
public:
    /// Without derived layers everything goes to the base layer.
    explicit ExplodeLayerMap(bool derivedLayers) : derivedLayers_(derivedLayers) {}

    void setBaseLayer(AcDbObjectId layer);
    /// `layerKind` is a line kind's extra value in the draw-traits table. The traits keep their
    /// layer when it is DEFPOINTS, when the kind has none, and while there is no base layer.
    void applyToTraits(int layerKind, AcGiSubEntityTraits& traits);

private:
    AcDbObjectId layerOfKind(int layerKind);

    bool derivedLayers_;
    AcDbObjectId baseLayer_;
    std::string baseName_;
    std::map<int, AcDbObjectId> layers_;
};
