#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "parts/texts/dim_text_item.h"
#include "parts/texts/property_code.h"

class ZIRNPart;

/// Turns a template into lines of text with the values of one object.
///
///     {QV}  {QV|6.1}   a property by its two-letter code, with width and precision
///     {\n}             ends a line
///     {Hd}             ends the heading
///     {Ft}             begins the footer
class PexaFormat {
public:
    /// Replaces the items. `anchor` is the place on the object for which the values are wanted, if
    /// `useAnchor`. False, without items, for a faulty template or a value that cannot be had.
    ///
    /// For what is neither a part, a section part nor a void provision, the text is only split at
    /// its newline characters, and braces mean nothing.
    bool formatForObject(std::u16string_view text, AcDbObjectId object, const AcGePoint3d& anchor,
                         bool useAnchor);
    /// The same for a part that is open, or in no database.
    bool formatForPart(std::u16string_view text, const ZIRNPart& part, const AcGePoint3d& anchor,
                       bool useAnchor);

    int count() const { return static_cast<int>(items_.size()); }
    /// Null outside the items.
    const DimTextItem* itemAt(int index) const;
    const std::vector<DimTextItem>& items() const { return items_; }

    /// The unit of a placeholder such as "{QV}". False, with the empty text, when it has none.
    static bool unitOf(std::u16string_view placeholder, ustr& unit);

private:
    using ValueSource = std::function<bool(PropertyCode, ustr&, const PropertyFormat&)>;

    void splitPlainText(std::u16string_view text);
    bool expand(std::u16string_view text, AcDbObjectId object, const ValueSource& source,
                const PropertyFormat& place);

    std::vector<DimTextItem> items_;
};
