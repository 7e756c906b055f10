#pragma once

// ZirnQmodel: parametric product models. Their text is described in docs/parametric-models.md.

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "platform/libraries/qgeom/model.h"

struct dwptype;

/// A product's geometry as a function of its parameters. Destroying it is the release (3).
class ParametricModel {
public:
    /// Null when the data are no such model; the log then names the line.
    static std::unique_ptr<ParametricModel> fromBytes(std::span<const uint8_t> data);
    static std::unique_ptr<ParametricModel> fromText(std::string_view text);
    ~ParametricModel();

    /// Takes the values of a keyed text such as "CL=120;". Parameters that it does not name go back
    /// to their defaults, and keys that are no parameters mean nothing.
    void setParameters(std::string_view keyedText);
    /// Nothing for a key that the model does not have. Case does not matter.
    std::optional<double> parameter(std::string_view key) const;

    /// Solids and connection points for the present values, in the part's axes. A statement with a
    /// value beyond all measure is left out.
    GeometryModel evaluate() const;

private:
    struct Definition;

    explicit ParametricModel(std::unique_ptr<Definition> definition);

    std::unique_ptr<Definition> definition_;
};

/// The part operation by which a library asks the main module for a part's parametric model.
inline constexpr int kGetProductModelOperation = 10009;

/// The buffer of that operation.
struct ProductModelRequest {
    std::unique_ptr<ParametricModel> model;  ///< Stays null for a product that has none.
    std::string parameters;                  ///< The part's keyed text.
};

/// The variables of a part whose product has a parametric model, open for trying other values.
class ParametricSymbol {
public:
    /// Nothing when the part's symbol is not parametric.
    static std::optional<ParametricSymbol> open(const dwptype& part);  // 105 of ZirnUtil

    /// A keyed text, to be changed with util_setKeyNumber.
    std::string& variables() { return product_.parameters; }

    /// Replaces the record's model, and so its ports, by that of the present variables.
    void rebuild(dwptype& part);  // 112 of ZirnUtil

private:
    explicit ParametricSymbol(ProductModelRequest product) : product_(std::move(product)) {}

    ProductModelRequest product_;
};
