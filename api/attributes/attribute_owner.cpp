#include "api/attributes/attribute_owner.h"

#include <algorithm>

#include "api/attributes/attribute_context.h"

namespace {

void route(std::span<const AttributeOwner> owners, AttributeHandler AttributeOwner::*handler,
           AttributeAccessContext& context) {
    const auto owner = std::ranges::find_if(
        owners, [&](const AttributeOwner& candidate) { return candidate.owns(context.id()); });
    if (owner != owners.end() && (*owner).*handler) {
        ((*owner).*handler)(context);
    } else {
        context.refuseAttribute();
    }
}

}  // namespace

void routeGet(std::span<const AttributeOwner> owners, AttributeAccessContext& context) {
    route(owners, &AttributeOwner::get, context);
}

void routeSet(std::span<const AttributeOwner> owners, AttributeAccessContext& context) {
    route(owners, &AttributeOwner::set, context);
}
