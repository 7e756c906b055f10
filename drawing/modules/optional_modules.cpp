#include "drawing/modules/optional_modules.h"

#include <memory>
#include <utility>

#include "drawing/text/messages.h"
#include "platform/host/editor/command_call.h"
#include "platform/libraries/zor/messages.h"
#include "platform/siblings/common/common_module.h"
#include "platform/windows/module_names.h"
#include "platform/windows/modules.h"

namespace {

constexpr const char* kElectricalModule = "Rod16.ude";

template <class Function>
bool bindExport(Function*& function, HMODULE module, const char* name) {
    function = win::findExport<Function>(module, name);
    return function != nullptr;
}

void showVersionConflict(const char* module) {
    vyp_msgbox(nullptr, MessageKind::kWarning, formatText("Version conflict with %s", module));
}

// The interfaces' own operations are those of a missing module.
using QmeDummy = IQmeInterface;
using QmcDummy = IQmcInterface;

class QmAECCollisionDummy final : public IQmAECCollision {
public:
    bool isAecEntity(AcDbObjectId) override { return false; }
    void setReferenceVolume(const AcGePoint3dArray&) override {}
    bool intersects(AcDbEntity*) override { return false; }
    bool getFaces(AcDbObjectId, AecFaceList&) override { return false; }
    bool getExtents(AcDbObjectId, AcDbExtents&) override { return false; }
    bool isAvailable() override { return false; }
    bool getArchitecturalFaces(AcDbObjectId, AecFaceList&) override { return false; }
};

class CQmeInterfaceRQ final : public IQmeInterface {
public:
    bool load() override {
        loaded_ = false;
        const HMODULE module = findOrLoadModule();
        if (!module) {
            return false;
        }
        loaded_ = bindExports(module);
        if (!loaded_) {
            showVersionConflict(kElectricalModule);
        }
        return loaded_;
    }

    bool isLoaded() const override { return loaded_; }

    bool isCableTrayEntity(QmeEntity entity) const override {
        return loaded_ && isCableTray_(entity) > 0;
    }

    bool entityInside(QmeEntity entity, const AcGeBoundBlock3d& volume) const override {
        return loaded_ && isInside_(entity, volume) > 0;
    }

    bool getSectionModel(QmeEntity entity, gm_model& model) const override {
        return loaded_ && sectionModel_(entity, model) == 0;
    }

    bool getCollisionModel(QmeEntity entity, gm_model& model) const override {
        return loaded_ && collisionModel_(entity, model) == 0;
    }

    bool isSectionEntity(QmeEntity entity) const override {
        return loaded_ && isSectionEntity_(entity) > 0;
    }

    bool cableTraysAreConnected(QmeEntity first, QmeEntity second) const override {
        return loaded_ && areConnected_(first, second) != 0;
    }

    bool getVoidProvisionOptions(ElectricalVoidOptions& options) const override {
        if (loaded_) {
            voidOptions_(options);
        }
        return loaded_;
    }

    int entityType(QmeEntity entity) const override {
        return loaded_ ? entityType_(entity) : QmeType::kForeign;
    }

private:
    static HMODULE findOrLoadModule() {
        if (const HMODULE module = win::moduleByName(kElectricalModule)) {
            return module;
        }
        acedCommand("_.ZIRNLOADE");
        const HMODULE module = win::moduleByName(kElectricalModule);
        if (module) {
            printText("\nQmePlugin loaded - ok\n");
        }
        return module;
    }

    bool bindExports(HMODULE module) {
        // Nothing calls these two, but a module without them is of another version.
        return win::procAddress(module, "qme_get_ctray_for_qmcc") &&
               win::procAddress(module, "qme_ctray_inside") &&
               bindExport(isCableTray_, module, "qme_is_ctray_entity") &&
               bindExport(isSectionEntity_, module, "qme_is_section_entity") &&
               bindExport(areConnected_, module, "qme_ctrays_are_connected") &&
               bindExport(entityType_, module, "qme_get_entity_type") &&
               bindExport(collisionModel_, module, "qme_get_collision_model") &&
               bindExport(sectionModel_, module, "qme_get_section_model") &&
               bindExport(isInside_, module, "qme_entity_inside") &&
               bindExport(voidOptions_, module, "qme_get_voidprovision_options_uc");
    }

    bool loaded_ = false;
    decltype(qme_is_ctray_entity)* isCableTray_ = nullptr;
    decltype(qme_is_section_entity)* isSectionEntity_ = nullptr;
    decltype(qme_ctrays_are_connected)* areConnected_ = nullptr;
    decltype(qme_get_entity_type)* entityType_ = nullptr;
    decltype(qme_get_collision_model)* collisionModel_ = nullptr;
    decltype(qme_get_section_model)* sectionModel_ = nullptr;
    decltype(qme_entity_inside)* isInside_ = nullptr;
    decltype(qme_get_voidprovision_options_uc)* voidOptions_ = nullptr;
};

class CQmcInterfaceRQ final : public IQmcInterface {
public:
    bool load() override {
        selectApp_ = nullptr;
        const HMODULE module = win::moduleByName(kCommonModule);
        if (module && !bindExport(selectApp_, module, "commonPrj_selectApp")) {
            showVersionConflict(kCommonModule);
        }
        return isLoaded();
    }

    bool isLoaded() const override { return selectApp_ != nullptr; }

    bool selectApp(int& application) const override {
        return isLoaded() && selectApp_(&application) == 0;
    }

private:
    decltype(commonPrj_selectApp)* selectApp_ = nullptr;
};

/// An interface, and the module whose code it runs: the host may unload that at any time.
template <class Interface>
struct Binding {
    win::HeldModule module;
    std::unique_ptr<Interface> interface;  ///< Null when the attempt failed. Goes first.
};

template <class Interface, class Real>
Binding<Interface> loadBinding(const char* moduleName) {
    auto real = std::make_unique<Real>();
    if (!real->load()) {
        return {};
    }
    return {win::holdModule(moduleName), std::move(real)};
}

Binding<IQmAECCollision> loadArchitectureExtension() {
    acedCommand("_.ZIRNLOADAEC");
    // It answers to the names of all its builds.
    win::HeldModule module =
        win::holdModule(win::namesOf(win::KnownModule::ArchitectureExtension).front());
    IQmAECCollision::Factory* factory = nullptr;
    IQmAECCollision* instance = nullptr;
    if (module && bindExport(factory, module.get(), "getQmAECCollisionInstance")) {
        factory(&instance, &IQmAECCollision::kVersion);
    }
    if (!instance) {
        return {};
    }
    return {std::move(module), std::unique_ptr<IQmAECCollision>(instance)};
}

/// The interface to one module: `Dummy` until the one attempt to bind it succeeds.
template <class Interface, class Dummy>
class Holder {
public:
    Interface& get() { return binding_.interface ? *binding_.interface : dummy_; }

    template <class Attempt>
    Interface& bindOnce(Attempt attempt) {
        if (!std::exchange(attempted_, true)) {
            binding_ = attempt();
        }
        return get();
    }

    void release() {
        binding_.interface.reset();
        binding_.module.reset();
        attempted_ = false;
    }

private:
    Dummy dummy_;
    Binding<Interface> binding_;
    bool attempted_ = false;
};

Holder<IQmeInterface, QmeDummy> electrical;
Holder<IQmcInterface, QmcDummy> common;
Holder<IQmAECCollision, QmAECCollisionDummy> architecture;

bool carriesCables(int type) {
    return type == QmeType::kCableTray || type == QmeType::kCableTrayBend ||
           type == QmeType::kCableTrayBranch || type == QmeType::kConduit;
}

}  // namespace

bool IQmeInterface::isModuleEntity(QmeEntity entity) const {
    return entityType(entity) != QmeType::kForeign;
}

bool IQmeInterface::isStraightTray(QmeEntity entity) const {
    return entityType(entity) == QmeType::kCableTray;
}

bool IQmeInterface::isElectricalDevice(QmeEntity entity) const {
    return entityType(entity) == QmeType::kDevice;
}

bool IQmeInterface::isCableCarrier(QmeEntity entity) const {
    return carriesCables(entityType(entity));
}

bool IQmeInterface::isCarrierOrSwitchboard(QmeEntity entity) const {
    const int type = entityType(entity);
    return carriesCables(type) || type == QmeType::kSwitchboard;
}

bool IQmeInterface::isCarrierOrEquipment(QmeEntity entity) const {
    const int type = entityType(entity);
    return carriesCables(type) || type == QmeType::kSwitchboard || type == QmeType::kDevice;
}

IQmeInterface& bindQmeInterface() {
    return electrical.bindOnce(
        [] { return loadBinding<IQmeInterface, CQmeInterfaceRQ>(kElectricalModule); });
}

IQmcInterface& bindQmcInterface() {
    return common.bindOnce(
        [] { return loadBinding<IQmcInterface, CQmcInterfaceRQ>(kCommonModule); });
}

IQmAECCollision& bindAECCollision() {
    return architecture.bindOnce(loadArchitectureExtension);
}

IQmeInterface& qmeInterface() {
    return electrical.get();
}

IQmcInterface& qmcInterface() {
    return common.get();
}

IQmAECCollision& aecCollision() {
    return architecture.get();
}

void releaseOptionalModules() {
    electrical.release();
    common.release();
    architecture.release();
}
