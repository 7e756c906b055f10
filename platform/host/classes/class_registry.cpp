/*
 * Keeps the class dictionary of a context and decides which classes can be found by name. Host
 * classes collect in a static list and are copied in when a registry is constructed. A module's
 * class is entered by `acrxRegisterClass` but stays hidden from `acrxFindClass` until
 * `acrxBuildClassHierarchy` empties the waiting list.
 */
#include "platform/host/classes/class_registry.h"

#include <algorithm>

#include "platform/host/barrier.h"
#include "platform/host/host_context.h"

namespace {

/// Filled while the host library is loaded.
std::vector<AcRxClass*>& hostClasses() {
    // Local, so that it exists at first use, whichever source file's static initialisation adds a
    // class first.
    static std::vector<AcRxClass*> classes;
    return classes;
}

}  // namespace

ACRX_DEFINE_ABSTRACT_HOST_CLASS(AcRxDictionary, AcRxObject);

AcRxObject* AcRxDictionary::at(std::string_view name) const {
    const auto found = entries_.find(name);
    return found == entries_.end() ? nullptr : found->second;
}

void AcRxDictionary::atPut(std::string_view name, AcRxObject* object) {
    entries_.insert_or_assign(std::string(name), object);
}

AcRxObject* AcRxDictionary::remove(std::string_view name) {
    const auto removed = entries_.extract(std::string(name));
    return removed ? removed.mapped() : nullptr;
}

ClassRegistry::ClassRegistry() {
    systemRegistry_.atPut("ClassDictionary", &dictionary_);
    // These skip both vectors, so they are usable at once and `remove` passes them over.
    for (AcRxClass* descriptor : hostClasses()) {
        dictionary_.atPut(descriptor->name(), descriptor);
    }
}

void ClassRegistry::add(AcRxClass& descriptor) {
    if (const AcRxObject* known = dictionary_.at(descriptor.name())) {
        // The same descriptor again changes nothing, not even its waiting; another one aborts
        // before anything is entered.
        if (known != &descriptor) {
            acrx_abort("Class mismatch");
        }
        return;
    }
    dictionary_.atPut(descriptor.name(), &descriptor);
    moduleClasses_.push_back(&descriptor);
    waiting_.push_back(&descriptor);
}

void ClassRegistry::remove(const AcRxClass& descriptor) {
    // The dictionary entry goes only if this very descriptor was added, so one that merely shares
    // a name cannot take out another's.
    if (std::erase(moduleClasses_, &descriptor) > 0) {
        std::erase(waiting_, &descriptor);
        dictionary_.remove(descriptor.name());
    }
}

bool ClassRegistry::makeUsable() {
    const bool anyWaiting = !waiting_.empty();
    waiting_.clear();
    return anyWaiting;
}

AcRxClass* ClassRegistry::findUsable(std::string_view name) const {
    // An unknown name gives null, which never waits, and so null is the answer.
    auto* descriptor = dynamic_cast<AcRxClass*>(dictionary_.at(name));
    const bool waits = std::find(waiting_.begin(), waiting_.end(), descriptor) != waiting_.end();
    return waits ? nullptr : descriptor;
}

AcRxDictionary* acrxSysRegistry() {
    return &hostContext().classes->systemRegistry();
}

AcRxDictionary* acrxClassDictionary() {
    return &hostContext().classes->dictionary();
}

bool acrxAddHostClass(AcRxClass* descriptor) {
    hostClasses().push_back(descriptor);
    return true;
}

void acrxRegisterClass(AcRxClass* descriptor) {
    if (descriptor) {
        hostContext().classes->add(*descriptor);
    }
}

void acrxBuildClassHierarchy() {
    HostContext& context = hostContext();
    // Observers hear of it after the waiting list is cleared, so they can already find the new
    // classes.
    if (context.classes->makeUsable()) {
        context.observers.notify([](HostObserver& observer) { observer.classHierarchyBuilt(); });
    }
}

void deleteAcRxClass(AcRxClass* descriptor) {
    // Does nothing when there is no current context, as there is then no registry to take it from.
    if (descriptor && HostContext::current()) {
        hostContext().classes->remove(*descriptor);
    }
}

AcRxClass* acrxFindClass(std::string_view name) {
    return hostContext().classes->findUsable(name);
}
