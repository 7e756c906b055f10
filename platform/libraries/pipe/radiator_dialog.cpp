/*
 * Shows a radiator's record as dialog fields and writes what the form answers straight back into
 * it. The layout passed to LibraryDialog runs anew for each form, with the record as it then
 * stands, so an entry reaches the record during the run that carries it. The part's common fields
 * come first, because a new product can change the shape values laid out after them.
 */
#include "platform/libraries/pipe/radiator_dialog.h"

#include <algorithm>
#include <string>
#include <utility>

#include "platform/libraries/a2d/shape_registry.h"
#include "platform/libraries/frame/library_dialog.h"
#include "platform/libraries/ser/part_fields.h"

namespace {

template <class Text>
void layOutText(DialogForm& form, const char* name, Text& text) {
    // The limit is one less than the array, which leaves room for the closing zero.
    text = form.text(name, text.str(), std::size(text.characters) - 1);
}

void layOutShapeValue(DialogForm& form, const char* name, dwptype& radiator, std::size_t index) {
    // A shape too short for this value gets no such field. The comparison is safe for signs: a
    // negative count is less than any index, where a plain one would turn it into a huge number.
    if (std::cmp_less(index, +radiator.shapeCount)) {
        radiator.shape.set(index, form.number(name, radiator.shape[index], 1));
    }
}

/// A new product keeps the connection codes, or a mirrored radiator would jump onto its own pipes.
void layOutPart(DialogForm& form, dwptype& radiator) {
    // Copies from before the call, which may overwrite both.
    const auto shape = radiator.shape;
    const int count = radiator.shapeCount;
    if (!ser_layOutPart(form, radiator, "Radiator", /*offersProducts=*/true)) {
        return;
    }
    for (const int index : {RadiatorShape::kFlowConnection, RadiatorShape::kReturnConnection}) {
        // Codes the old shape did not reach are not carried over.
        if (index < count) {
            radiator.shape.set(index, shape[index]);
            // The new shape may be shorter than the code's index: with an index of 5 and a count
            // of 3, the count becomes 6 so that the code still belongs to the shape.
            radiator.shapeCount = std::max<std::int16_t>(+radiator.shapeCount, index + 1);
        }
    }
}

}  // namespace

int RadiatorDialog::show() {
    const LibraryDialog dialog{.library = "ZirnPipe",
                               .name = "pipe_radiatorDialog",
                               .title = "Radiator properties",
                               .okCode = kOk,
                               .cancelCode = kCancelled,
                               .isEditable = isEditable_};
    return dialog.show([&](DialogForm& form) {
        layOutPart(form, radiator_);
        layOutShapeValue(form, "width", radiator_, RadiatorShape::kWidth);
        layOutShapeValue(form, "height", radiator_, RadiatorShape::kHeight);
        radiator_.sizingFlow = form.number("sizingFlow", radiator_.sizingFlow);
        radiator_.heatingPower = form.number("heatingPower", radiator_.heatingPower);
        layOutText(form, "productId", radiator_.productId);
        layOutText(form, "lookupCode", radiator_.lookupCode);
        layOutText(form, "thirdProductText", radiator_.thirdProductText);
        // With pipes connected the field is absent and `variant_` keeps its value.
        if (radiator_.connectionCount == 0) {
            // The first showing starts from `kNoVariant`, which is none of the four choices, so
            // "not entered" stays distinct from "upright".
            variant_ = form.choice("variant", variant_,
                                   {{"0", "upright, along the user's X axis"},
                                    {"1", "a quarter turn"},
                                    {"2", "upside down"},
                                    {"3", "three quarter turns"}});
        }
        form.button("Index", kRunningIndex);
    });
}
