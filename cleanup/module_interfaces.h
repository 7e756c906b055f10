#pragma once

// The modules that are asked whether an entity is the product's.

#include "platform/windows/handles.h"

class AcDbEntity;

/// What their files are called in the release of the host that the utility is built for.
struct ProductFiles {
    const char* designModule;
    const char* electricalModule;
};

/// Holds nothing of its module, so a binding must not outlast the command that made it.
class CQmInterface {
public:
    virtual ~CQmInterface() = default;

    /// Has the module loaded if need be. Tells the user when it is missing or lacks the function.
    bool bind();
    bool isReady() const { return function_ != nullptr; }
    /// False for every entity while the interface is not ready.
    bool isProductEntity(const AcDbEntity& entity) const;

protected:
    explicit CQmInterface(const char* moduleFileName) : moduleFileName_(moduleFileName) {}

private:
    virtual const char* loadCommand() const = 0;
    virtual const char* functionName() const = 0;
    /// Calls the function of that name. 0 is an entity that is not the module's.
    virtual int entityType(void* function, const AcDbEntity& entity) const = 0;

    HMODULE getModule() const;

    const char* moduleFileName_;
    void* function_ = nullptr;
};

/// The design module, or in its place the main module.
class CTavInterface final : public CQmInterface {
public:
    explicit CTavInterface(const char* moduleFileName) : CQmInterface(moduleFileName) {}

private:
    const char* loadCommand() const override { return "_.ZIRNLOADH"; }
    const char* functionName() const override { return "tavGetEntityType"; }
    int entityType(void* function, const AcDbEntity& entity) const override;
};

/// The electrical module.
class CQmeInterface final : public CQmInterface {
public:
    explicit CQmeInterface(const char* moduleFileName) : CQmInterface(moduleFileName) {}

private:
    const char* loadCommand() const override { return "_.ZIRNLOADE"; }
    const char* functionName() const override { return "qme_get_entity_type"; }
    int entityType(void* function, const AcDbEntity& entity) const override;
};
