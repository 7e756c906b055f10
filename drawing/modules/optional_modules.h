#pragma once

// Three modules of the product may be missing. Each is reached through an interface that answers
// "no" to everything until the module is bound, so callers never ask which one they hold.

#include "drawing/modules/aec_collision.h"
#include "platform/siblings/electrical/electrical_module.h"

/// The electrical module. Entities are given by id, or by pointer while they are open.
class IQmeInterface {
public:
    virtual ~IQmeInterface() = default;

    virtual bool load() { return false; }
    virtual bool isLoaded() const { return false; }

    virtual bool isCableTrayEntity(QmeEntity) const { return false; }
    virtual bool entityInside(QmeEntity, const AcGeBoundBlock3d& /*volume*/) const { return false; }
    /// Both append to the model.
    virtual bool getSectionModel(QmeEntity, gm_model&) const { return false; }
    virtual bool getCollisionModel(QmeEntity, gm_model&) const { return false; }
    /// Whether it draws its sections itself.
    virtual bool isSectionEntity(QmeEntity) const { return false; }
    virtual bool cableTraysAreConnected(QmeEntity, QmeEntity) const { return false; }
    virtual bool getVoidProvisionOptions(ElectricalVoidOptions&) const { return false; }

    /// A `QmeType`.
    virtual int entityType(QmeEntity) const { return QmeType::kForeign; }

    bool isModuleEntity(QmeEntity entity) const;
    bool isStraightTray(QmeEntity entity) const;
    bool isElectricalDevice(QmeEntity entity) const;
    /// What carries cables: trays, their fittings and conduits.
    bool isCableCarrier(QmeEntity entity) const;
    bool isCarrierOrSwitchboard(QmeEntity entity) const;
    /// Equipment is switchboards and devices.
    bool isCarrierOrEquipment(QmeEntity entity) const;

    /// The electrical module moves its objects itself, so this does nothing, bound or not.
    void moveObject(QmeEntity, const AcGeVector3d& /*offset*/) const {}
};

/// The name under which the common module is found. The main module never loads it.
inline constexpr const char* kCommonModule = "DEVurize16.ved";

/// The common module.
class IQmcInterface {
public:
    virtual ~IQmcInterface() = default;

    virtual bool load() { return false; }
    virtual bool isLoaded() const { return false; }
    /// Which application the user works in: `kDesignApplication` or `kElectricalApplication`.
    virtual bool selectApp(int& /*application*/) const { return false; }
};

/// Each makes one attempt while the main module is loaded, and answers the interface as it is then.
/// The first and the last may run a command that loads the module. A binding ends the life of the
/// interface that was there before, and keeps its module's code in memory until it is released.
IQmeInterface& bindQmeInterface();
IQmcInterface& bindQmcInterface();
IQmAECCollision& bindAECCollision();

/// The interfaces as they are, without an attempt to bind.
IQmeInterface& qmeInterface();
IQmcInterface& qmcInterface();
IQmAECCollision& aecCollision();

/// Lets go of all three and forgets the attempts. For the module's start and end.
void releaseOptionalModules();
