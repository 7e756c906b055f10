#pragma once

#include <cstdint>

#include "platform/libraries/util/strings.h"

struct vypvoidprovisiondatatype;

// All three families of numbers stand in drawings.

namespace VoidShape {
constexpr std::int32_t kNone = 0;
constexpr std::int32_t kRectangular = 1;
constexpr std::int32_t kRound = 2;
}  // namespace VoidShape

/// Bits: the trades that need the opening.
namespace VoidDiscipline {
constexpr std::uint32_t kPlumbing = 1;
constexpr std::uint32_t kVentilation = 2;
constexpr std::uint32_t kPiping = 4;
constexpr std::uint32_t kElectrical = 8;
constexpr std::uint32_t kSprinkler = 16;
}  // namespace VoidDiscipline

namespace ConstructorStatus {
constexpr std::int32_t kNotSet = 0;
constexpr std::int32_t kAccepted = 1;
constexpr std::int32_t kAcceptedButChanged = 2;
constexpr std::int32_t kNotAccepted = 3;
}  // namespace ConstructorStatus

/// What the user and the programming interface see of a provision for void.
struct VoidProvisionData {
    /// The levels of a void without a shape.
    static constexpr double kNoLevel = -9999999.0;

    std::int32_t shape = VoidShape::kRound;
    double length = 0;
    double height = 0;
    double diameterOrWidth = 0;
    std::uint32_t disciplines = 0;
    ustr owner;
    std::int32_t existing = 1;  ///< 0 for an opening that is yet to be made.
    ustr note;
    std::int32_t constructorStatus = ConstructorStatus::kNotSet;
    ustr constructorFeedback;
    // Above the floor.
    double centerLevel = 0;
    double topLevel = 0;
    double bottomLevel = 0;
    double optionValue = 5.0;
};

/// What the user last entered for a new provision.
VoidProvisionData& lastVoidProvisionData();

/// Binds the electrical and the common module. True when the latter names the active application;
/// until then there are no options and no owner texts.
bool selectCommonModuleApp();

/// Those of the active application.
bool readVoidProvisionOptions(vypvoidprovisiondatatype& options);

/// The owner text for some `VoidDiscipline` bits, such as "V+P"; `whenUnknown` where neither a
/// project nor the electrical module tells how disciplines are called.
ustr formatVoidProvisionText(std::uint32_t disciplines, const ustr& whenUnknown = {});
