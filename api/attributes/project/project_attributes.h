#pragma once

// The handlers of the attributes that need no entity; see `AttributeHandler`.

class AttributeAccessContext;

/// These two choose among those below. Only the electrical module's data can be changed.
void getProjectAttribute(AttributeAccessContext& context);
void setProjectAttribute(AttributeAccessContext& context);

void getDuctSerieAttribute(AttributeAccessContext& context);
void getPipeSerieAttribute(AttributeAccessContext& context);
void getSewerSerieAttribute(AttributeAccessContext& context);
void getDuctInsulationAttribute(AttributeAccessContext& context);
void getPipeInsulationAttribute(AttributeAccessContext& context);
void getSewerInsulationAttribute(AttributeAccessContext& context);
void getListedProductAttribute(AttributeAccessContext& context);

void getMediumAttribute(AttributeAccessContext& context);
void getIndexFormatAttribute(AttributeAccessContext& context);
void getIndexGroupAttribute(AttributeAccessContext& context);
void getDeviceIdFormatAttribute(AttributeAccessContext& context);
void getProjectStatusAttribute(AttributeAccessContext& context);
void getProjectLayerAttribute(AttributeAccessContext& context);

/// The working drawing itself.
void getDrawingAttribute(AttributeAccessContext& context);
void setDrawingAttribute(AttributeAccessContext& context);
