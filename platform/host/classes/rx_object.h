#pragma once

#include <string_view>

class AcRxClass;

/// The root of everything that knows its class at run time.
class AcRxObject {
public:
    virtual ~AcRxObject() = default;

    static AcRxClass* desc();
    virtual AcRxClass* isA() const { return desc(); }
    /// Of that class or one derived from it. False for null.
    bool isKindOf(const AcRxClass* base) const;
};

/// Describes a class. Each descriptor is a static object of the module that defines the class, so
/// `desc` and `cast` work whether or not the class is registered; making objects by name does not.
class AcRxClass final : public AcRxObject {
public:
    using Constructor = AcRxObject* (*)();

    /// The texts are literals; those that a class lacks are empty.
    AcRxClass(const char* name, AcRxClass* parent, const char* dxfName, const char* appName,
              Constructor constructor)
        : name_(name),
          dxfName_(dxfName),
          appName_(appName),
          parent_(parent),
          constructor_(constructor) {}
    AcRxClass(const AcRxClass&) = delete;
    AcRxClass& operator=(const AcRxClass&) = delete;

    std::string_view name() const { return name_; }
    std::string_view dxfName() const { return dxfName_; }
    std::string_view appName() const { return appName_; }
    AcRxClass* myParent() const { return parent_; }

    /// A class counts as derived from itself.
    bool isDerivedFrom(const AcRxClass* base) const;

    /// A new object for the caller to own; null for a class without constructor.
    AcRxObject* create() const { return constructor_ ? constructor_() : nullptr; }

private:
    std::string_view name_;
    std::string_view dxfName_;
    std::string_view appName_;
    AcRxClass* parent_;
    Constructor constructor_;
};

/// Enters a class in the class dictionary; a second time does no harm. Another class under the same
/// name is the host abort "Class mismatch".
void acrxRegisterClass(AcRxClass* descriptor);
/// Makes the classes registered so far usable, and turns their proxies into real objects.
void acrxBuildClassHierarchy();
/// Takes a class out of the class dictionary. Null and unregistered classes are passed over.
void deleteAcRxClass(AcRxClass* descriptor);
/// The usable class of that name, or null.
AcRxClass* acrxFindClass(std::string_view name);

/// Enters one of the host's own classes in every context to come. For the macros below.
bool acrxAddHostClass(AcRxClass* descriptor);

/// In the public part of a class. `cast` answers null for null and for an object of another class.
#define ACRX_DECLARE_MEMBERS(Class)                                                              \
    static AcRxClass* desc();                                                                    \
    AcRxClass* isA() const override;                                                             \
    static Class* cast(AcRxObject* object) {                                                     \
        return object && object->isKindOf(desc()) ? static_cast<Class*>(object) : nullptr;       \
    }                                                                                            \
    static const Class* cast(const AcRxObject* object) {                                         \
        return object && object->isKindOf(desc()) ? static_cast<const Class*>(object) : nullptr; \
    }                                                                                            \
    static void rxInit() {                                                                       \
        acrxRegisterClass(desc());                                                               \
    }

#define ACRX_DEFINE_DESCRIPTOR(Class, Parent, dxfName, appName, constructor)                \
    AcRxClass* Class::isA() const {                                                         \
        return desc();                                                                      \
    }                                                                                       \
    AcRxClass* Class::desc() {                                                              \
        static AcRxClass descriptor(#Class, Parent::desc(), dxfName, appName, constructor); \
        return &descriptor;                                                                 \
    }                                                                                       \
    static_assert(true)

/// In a module's source file: a class that is filed in drawings, and one that is never made by
/// name.
#define ACRX_DXF_DEFINE_MEMBERS(Class, Parent, dxfName, appName) \
    ACRX_DEFINE_DESCRIPTOR(Class, Parent, dxfName, appName,      \
                           []() -> AcRxObject* { return new Class; })
#define ACRX_NO_CONS_DEFINE_MEMBERS(Class, Parent) \
    ACRX_DEFINE_DESCRIPTOR(Class, Parent, "", "", nullptr)

/// The same two for the host's own classes, which need no `rxInit`.
#define ACRX_DEFINE_HOST_CLASS(Class, Parent, dxfName)   \
    ACRX_DXF_DEFINE_MEMBERS(Class, Parent, dxfName, ""); \
    [[maybe_unused]] static const bool k##Class##Added = acrxAddHostClass(Class::desc())
#define ACRX_DEFINE_ABSTRACT_HOST_CLASS(Class, Parent) \
    ACRX_NO_CONS_DEFINE_MEMBERS(Class, Parent);        \
    [[maybe_unused]] static const bool k##Class##Added = acrxAddHostClass(Class::desc())
