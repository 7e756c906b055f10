/*
 * A text stored on the part itself wins and is cut to the given number of characters, while
 * without one the part's own answer is passed on uncut.
 */
#include "pathway/base/product_texts.h"

#include "parts/part.h"
#include "platform/records/packed_fields.h"
#include "store/variable_ids.h"
#include "store/variable_store.h"

ustr productVariable1Of(const ZIRNPart& part, std::size_t longest) {
    const ustr* own = part.variableStore()->find(Var::kProductVariable1);
    return own ? ustr(cutAtCharacter(*own, longest)) : part.productVariable1();
}

ustr descriptionTextOf(const ZIRNPart& part, std::size_t longest) {
    const ustr* own = part.variableStore()->find(Var::kNationalCode);
    return own ? ustr(cutAtCharacter(*own, longest)) : part.getProductText();
}
