#include "drawing/styles/entity_defaults.h"

#include "drawing/database_queries.h"
#include "drawing/styles/layers.h"
#include "drawing/styles/symbol_tables.h"
#include "drawing/text/text_conversion.h"
#include "platform/host/database/entity.h"

namespace {

bool liesOnGarbageLayer(const AcDbEntity& entity) {
    return qm_wcsicmp(narrowToUstr(entity.layer()), kGarbageLayerName) == 0;
}

}  // namespace

void applyDatabaseDefaults(AcDbEntity& entity) {
    AcDbObjectId ownLayer = liesOnGarbageLayer(entity) ? AcDbObjectId() : entity.layerId();
    entity.setDatabaseDefaults();
    if (!liesOnGarbageLayer(entity)) {
        return;
    }
    if (ownLayer.isNull()) {
        addLayer(kDefaultLayerName);
        getLayerId(kDefaultLayerName, ownLayer);
    }
    entity.setLayer(ownLayer);
}

void applyLinetypeOrDefaults(AcDbEntity& entity, std::u16string_view linetypeName) {
    AcDbObjectId linetype;
    if (!linetypeName.empty() && (getLinetypeId(linetypeName, linetype) != Acad::eOk ||
                                  entity.setLinetype(linetype) != Acad::eOk)) {
        applyDatabaseDefaults(entity);
    }
}
