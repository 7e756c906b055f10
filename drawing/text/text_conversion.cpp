/*
 * Upper-cases in place without a locale: "aä1" becomes "Aä1", equally long.
 */
#include "drawing/text/text_conversion.h"

void upperCaseAscii(ustr& text) {
    for (char16_t& character : text) {
        if (character >= u'a' && character <= u'z') {
            character = static_cast<char16_t>(character - u'a' + u'A');
        }
    }
}
