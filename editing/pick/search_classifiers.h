#pragma once

#include "editing/pick/search_context.h"

/// Says which objects a `DatabaseSearcher` reports.
class ISearchClassifier {
public:
    virtual bool acceptsOwnPart(const AcDbEntity* entity) const = 0;
    /// Of another module.
    virtual bool acceptsOutsideObject(AcDbObjectId /*id*/) const { return false; }
    /// What `ZIRNPart::isEditable` gets as `testDistance`.
    virtual bool testFlag() const { return true; }
    /// Whether a run loses to a part at its end that was hit too.
    virtual bool dropsAttachedSegments() const { return true; }

protected:
    ~ISearchClassifier() = default;
};

/// Pathway objects and accessories.
class PartProSearchClassifier : public ISearchClassifier {
public:
    bool acceptsOwnPart(const AcDbEntity* entity) const override;
};

/// Those, and the objects of the electrical module.
class SurfPosSearchClassifier final : public PartProSearchClassifier {
public:
    bool acceptsOutsideObject(AcDbObjectId id) const override;
};

/// Which objects of a component type are wanted. Every other value counts as `kAll`.
namespace IndexMode {
inline constexpr int kAll = 1;
inline constexpr int kWithoutIndex = 2;
inline constexpr int kWithIndex = 4;
}  // namespace IndexMode

/// `componentType` may be `ComponentType::kAny`; `mode` is an `IndexMode`.
bool componentTypeMatches(AcDbObjectId id, int componentType, int mode);

class ComponentSearchClassifier final : public ISearchClassifier {
public:
    ComponentSearchClassifier(int componentType, int mode)
        : componentType_(componentType), mode_(mode) {}

    bool acceptsOwnPart(const AcDbEntity* entity) const override;

private:
    int componentType_;
    int mode_;
};

/// The same choice, for a pick in the working drawing.
class ComponentTypeContext final : public CircleSearchContext {
public:
    ComponentTypeContext(int componentType, int mode)
        : CircleSearchContext(SearchOption::kEverything),
          componentType_(componentType),
          mode_(mode) {}

    bool acceptObject(AcDbObjectId id) const override {
        return componentTypeMatches(id, componentType_, mode_);
    }

private:
    int componentType_;
    int mode_;
};
