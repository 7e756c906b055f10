// A box's product, and what it answers in labels.

#include <optional>
#include <utility>

#include "drawing/text/text_ids.h"
#include "pathway/base/product_texts.h"
#include "pathway/base/property_fields.h"
#include "pathway/box/box.h"
#include "platform/libraries/a2d/part_queries.h"
#include "platform/libraries/util/keyed_text.h"

namespace {

constexpr std::size_t kLongestBoxText = 30;
constexpr std::size_t kLongestOpenEndText = 20;

ustr levelText(const ZIRNPathwayBox& box, LevelField field, const PropertyFormat& format) {
    const double halfHeight = box.getBoxFrame().height / 2;
    const double level = field.pick(box.levelAboveFloor(box.position()), halfHeight, halfHeight);
    if (!field.absolute) {
        return fixedText(level * format.scale, format);
    }
    // An absolute level adds the floor's elevation and is given in thousandths with two decimals:
    // 1500 above a floor at 3000 becomes 4.5 at scale 1. Without a known elevation the text is
    // empty.
    const std::optional<double> elevation = box.floorElevation();
    return elevation ? fixedText((level + *elevation) * 0.001 * format.scale,
                                 {.width = format.width, .precision = 2})
                     : ustr();
}

}  // namespace

bool ZIRNPathwayBox::hasProductCode(bool /*flag*/) const {
    // A well answers false even when a code is stored, so lacksProductCode is true for it.
    return !isWell() && !productCode1().empty();
}

bool ZIRNPathwayBox::lacksProductCode() const {
    return !hasProductCode();
}

astr ZIRNPathwayBox::getProductName() const {
    // Cut one short of kKeyedTextSize, which leaves room for the terminator in the size that
    // util_setKeyNumber is given below.
    astr name(cutAtCharacter(productCode2() + productCode3(), kKeyedTextSize - 1));
    if (isWell()) {
        // A shape that yields no size counts as a default WellSize, so D and H are set either way.
        const WellSize size = za2_wellSize(wellShape()).value_or(WellSize());
        util_setKeyNumber(name, kKeyedTextSize, "D", size.diameter);
        util_setKeyNumber(name, kKeyedTextSize, "H", size.height);
    }
    return name;
}

ustr ZIRNPathwayBox::getProductVariable1() const {
    return productVariable1Of(*this, kLongestBoxText);
}

ustr ZIRNPathwayBox::getDescriptionText() const {
    return descriptionTextOf(*this, kLongestBoxText);
}

bool ZIRNPathwayBox::formatPropertyValue(PropertyCode code, ustr& text,
                                         const PropertyFormat& format) const {
    const auto answer = [&text](ustr value) {
        text = std::move(value);
        return true;
    };
    const auto scaled = [&format](double value) { return fixedText(value * format.scale, format); };

    if (const std::optional<LevelField> level = LevelField::of(code)) {
        return answer(levelText(*this, *level, format));
    }
    // Only a well without ports answers with the open end text. With ports the text is emptied and
    // the answer is false; for a box that is no well the code goes on to the base class.
    if (code == propertyCode("OE") && isWell()) {
        text = ports_.empty() ? ustr(cutAtCharacter(TextId::kOpenEnd.text(), kLongestOpenEndText))
                              : ustr();
        return ports_.empty();
    }
    switch (code) {
        case propertyCode("DC"):
        case propertyCode("DD"):
            // A box of 600, 400 and 300 reads 600x400x300 when the format shows no decimals.
            return answer(fixedText(length_, format) + u"x" + fixedText(width_, format) + u"x" +
                          fixedText(height_, format));
        case propertyCode("L1"):
            return answer(scaled(length_));
        case propertyCode("L2"):
            return answer(scaled(width_));
        case propertyCode("L3"):
            return answer(scaled(height_));
        case propertyCode("PW"):
            // Asking first tells a missing power, which gives an empty text, from a power of 0,
            // which is printed.
            return answer(variables().exists(Var::kPower) ? scaled(variables().get(Var::kPower))
                                                          : ustr());
        default:
            return ZIRNPathwayObject::formatPropertyValue(code, text, format);
    }
}
