#pragma once

#include <cstddef>
#include <initializer_list>
#include <optional>
#include <string_view>
#include <variant>

#include "api/attributes/attribute_context.h"

/// One read of the project's lists, which nest. A path either counts a list or names a field of an
/// item, and has an index for each item on the way:
///
///     count(/project/ductwork/insulation[0]/circular)
///     /project/ductwork/insulation[0]/circular[1]/dmax
///
/// A handler steps down from item to item, and answers with the fields of the last.
class ProjectQuery {
public:
    /// A double has six decimals.
    using Value = std::variant<int, double, std::string_view, std::u16string_view>;
    struct Field {
        std::string_view name;  ///< What follows the item in the path.
        Value value;
    };

    /// For a position outside a list: -1006 with the number, or -1068 with the text.
    enum class Refusal { kOutOfRange, kIllegalIndex };

    explicit ProjectQuery(AttributeAccessContext& context);

    /// False, with the last error set, unless the drawing has a project and that is open.
    bool requireOpenProject() const;

    /// Whether the path goes on from the present item into the list of that name.
    bool leadsInto(std::string_view list) const;
    /// Steps into a list of that length, and answers the position. Nothing when the query is over:
    /// it has asked for the count and got it, or the index is refused.
    std::optional<int> enter(std::size_t count, Refusal refusal = Refusal::kOutOfRange);
    /// The two halves of that, for a list whose items go by name.
    bool answersCount(std::size_t count) const;
    ustr takeName();
    /// Records that the list has no item for the index last taken.
    void refuseIndex() const;

    /// With the field that the path names. One that is not among them is refused.
    void answer(std::initializer_list<Field> fields) const;

private:
    AttributeAccessContext& context_;
    std::string_view rest_;  ///< Of the path as the table has it, behind the present item.
    std::size_t depth_ = 0;
};
