#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "platform/host/classes/rx_object.h"

/// Run-time objects by exact name. It owns none of them.
class AcRxDictionary : public AcRxObject {
public:
    ACRX_DECLARE_MEMBERS(AcRxDictionary)

    /// Null when there is no such entry.
    AcRxObject* at(std::string_view name) const;
    void atPut(std::string_view name, AcRxObject* object);
    /// Answers what stood there.
    AcRxObject* remove(std::string_view name);

    auto begin() const { return entries_.begin(); }
    auto end() const { return entries_.end(); }

private:
    std::map<std::string, AcRxObject*, std::less<>> entries_;
};

/// The host's services by name: "ClassDictionary", and what the editor enters.
AcRxDictionary* acrxSysRegistry();
AcRxDictionary* acrxClassDictionary();

/// The classes of one context.
class ClassRegistry {
public:
    /// Knows the host's own classes from the start.
    ClassRegistry();

    AcRxDictionary& systemRegistry() { return systemRegistry_; }
    AcRxDictionary& dictionary() { return dictionary_; }

    void add(AcRxClass& descriptor);
    void remove(const AcRxClass& descriptor);
    /// False when no class was waiting.
    bool makeUsable();
    AcRxClass* findUsable(std::string_view name) const;

    /// The classes that modules have registered. A descriptor lies in its module, which must not
    /// be unmapped before the class is removed.
    const std::vector<AcRxClass*>& moduleClasses() const { return moduleClasses_; }

private:
    AcRxDictionary systemRegistry_;
    AcRxDictionary dictionary_;
    std::vector<AcRxClass*> moduleClasses_;
    std::vector<AcRxClass*> waiting_;
};
