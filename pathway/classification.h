#pragma once

// Small decisions about the product's objects that several commands need in the same form.

#include <cstdint>
#include <span>
#include <string_view>

#include "platform/host/database/object_id.h"

class AcDbEntity;
class AcDbObject;
class ZIRNPathwayBox;
class ZIRNPathwayComponent;
class ZIRNPathwayConnector;
class ZIRNPathwayDevice;
class ZIRNPathwayFlowNode;

// Kinds of objects. All are false for null.

bool isPathwayObject(const AcDbEntity* entity);
/// A part, a dimension line, a section, its mark, a void provision, or an entity with a label.
bool isProductEntity(const AcDbEntity* entity);
bool isProductEntityId(AcDbObjectId id);

/// Sets the pointer of the object's class and clears the others. False for a segment, and for what
/// is no pathway object.
bool classifyPathwayObject(AcDbObject* object, ZIRNPathwayConnector*& connector,
                           ZIRNPathwayDevice*& device, ZIRNPathwayComponent*& component,
                           ZIRNPathwayFlowNode*& flowNode, ZIRNPathwayBox*& box);

// Whether a part can take a value for one of its display kinds: "by layer" needs a layer of that
// kind.

bool displayKindApplies(int displayKind, const AcDbEntity* entity);
bool checkByLayerLinetype(std::u16string_view linetype, int displayKind, const AcDbEntity* entity);
bool checkByLayerColour(int colour, int displayKind, const AcDbEntity* entity);
bool checkByLayerLineweight(int lineweight, int displayKind, const AcDbEntity* entity);

// Systems.

/// What the next two answer for an object that belongs to no system.
inline constexpr std::uint16_t kNoSystem = 0xFFFF;

/// An accessory answers for the object that carries it.
std::uint16_t partSystemId(AcDbObjectId id);
std::uint16_t partSystemType(AcDbObjectId id);

/// The other types of one family: flow and return; cold, hot and circulating water.
std::span<const std::int16_t> companionSystemTypes(int systemType);

/// As far as the working drawing's project knows.
bool isSystemUndefined(int systemId);

/// The class under which the catalogue keeps the style of a part's dimension line, label or floor
/// origin.
char partSymbolLetter(char partType, int systemType);

/// What a drawing shows all its parts with. 65535 and the null id override nothing.
struct DisplayOverrides {
    std::uint16_t colour = 0xFFFF;
    AcDbObjectId linetype;
};

DisplayOverrides getDisplayOverrides(AcDbDatabase* database);
