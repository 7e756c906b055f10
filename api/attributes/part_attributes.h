#pragma once

// The handlers of the attributes of parts; see `AttributeHandler`.

class AttributeAccessContext;
class ZIRNPart;

/// These two choose among all the others.
void getPartAttribute(AttributeAccessContext& context);
void setPartAttribute(AttributeAccessContext& context);

// What a part is, and what is written on it.

void getClassAttribute(AttributeAccessContext& context);
void getTypeAttribute(AttributeAccessContext& context);
void setTypeAttribute(AttributeAccessContext& context);
void getProductAttribute(AttributeAccessContext& context);
void setProductCodeAttribute(AttributeAccessContext& context);
void getPartTextAttribute(AttributeAccessContext& context);
void setPartTextAttribute(AttributeAccessContext& context);
void getStatusAttribute(AttributeAccessContext& context);
void setStatusAttribute(AttributeAccessContext& context);

// Where it lies. With `redraw` the host is told that its graphics have changed; a part that is
// being dragged needs no such thing.

void getPositionAttribute(AttributeAccessContext& context);
void setPositionAttribute(AttributeAccessContext& context, bool redraw);
/// Its X axis.
void getDirectionAttribute(AttributeAccessContext& context);
void setDirectionAttribute(AttributeAccessContext& context, bool redraw);
/// Its Z axis.
void getNormalAttribute(AttributeAccessContext& context);
void setNormalAttribute(AttributeAccessContext& context, bool redraw);
/// All three for a caller that drags the part, and the switch that keeps it from being drawn.
void setSpecialAttribute(AttributeAccessContext& context);

// Its system.

void getSystemAttribute(AttributeAccessContext& context);
void setSystemIdAttribute(AttributeAccessContext& context);
void getSystemTypeAttribute(AttributeAccessContext& context);
void setSystemTypeAttribute(AttributeAccessContext& context);

/// For a part of another status or system type, which the name of its layer may tell. A custom part
/// stays on its caller's layer.
void moveToItsLayer(ZIRNPart& part);

// What only pathway objects have.

void getConnectionAttribute(AttributeAccessContext& context);
void getPathwayGeometryAttribute(AttributeAccessContext& context);
void getPathwayPropertyAttribute(AttributeAccessContext& context);
void setPathwayPropertyAttribute(AttributeAccessContext& context);
void getInsulationAttribute(AttributeAccessContext& context);
/// Custom attributes and IFC property sets, whose names end their paths.
void getUserAttribute(AttributeAccessContext& context);
void setUserAttribute(AttributeAccessContext& context);
/// What the dialog library computes from the part's record.
void getNamedAttribute(AttributeAccessContext& context);

// How it is numbered.

void getRunningIndexAttribute(AttributeAccessContext& context);
void setRunningIndexAttribute(AttributeAccessContext& context);
void getDeviceIdAttribute(AttributeAccessContext& context);
void setDeviceIdAttribute(AttributeAccessContext& context);

// Its place in the building.

void getFlowNodeAttribute(AttributeAccessContext& context);
void getRoomAttribute(AttributeAccessContext& context);
/// The rooms that a run passes.
void getRoomSplitAttribute(AttributeAccessContext& context);

// What a calculation works with.

void getFlowAttribute(AttributeAccessContext& context);
void setFlowAttribute(AttributeAccessContext& context);
void getFlowLimitAttribute(AttributeAccessContext& context);
void setFlowLimitAttribute(AttributeAccessContext& context);
void getSoundAttribute(AttributeAccessContext& context);
void setSoundAttribute(AttributeAccessContext& context);
void getExternalPartAttribute(AttributeAccessContext& context);
void setExternalPartAttribute(AttributeAccessContext& context);

// How it looks, and what goes with it.

void getCustomGeometryAttribute(AttributeAccessContext& context);
void setCustomGeometryAttribute(AttributeAccessContext& context);
void getPackageAttribute(AttributeAccessContext& context);
void setPackageAttribute(AttributeAccessContext& context);
void setDimTextUpdateAttribute(AttributeAccessContext& context);
