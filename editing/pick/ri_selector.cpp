/*
 * Asks for a point and looks there for an object of one component type, either in the working
 * drawing or in the external references. The prompt is chosen to match, then the drag runs, and
 * only an actual point leads to a search. The id is cleared at the start, so it stays null after a
 * keyword or a cancel.
 */
#include "editing/pick/ri_selector.h"

#include <algorithm>

#include "drawing/text/messages.h"
#include "editing/pick/copy_jig.h"
#include "editing/pick/search_classifiers.h"
#include "editing/pick/xref_searchers.h"
#include "store/product_error.h"

namespace {

// No hit, a cancelled choice and a `ProductError` all come out as the null id.
AcDbObjectId findInReferences(const AcGePoint3d& point, double radius,
                              const ISearchClassifier& classifier) {
    try {
        return XRefSearcher(point, radius, classifier).choose().value_or(SearchHit()).id;
    } catch (const ProductError&) {
        return {};
    }
}

}  // namespace

RISelector::RISelector(ustr prompt, ustr keywords)
    : prompt_(std::move(prompt)), keywords_(std::move(keywords)) {
    setJig(std::make_unique<ZIRNCopyJig>());
}

RISelector::Result RISelector::select(int componentType, int mode, int& keywordIndex,
                                      AcDbObjectId& id, AcGePoint3d& point, bool xrefMode) {
    id.setNull();
    if (xrefMode) {
        jig().setPromptsFromText(kXrefPickPrompt);
    } else {
        jig().setPrompts(prompt_, keywords_);
    }
    printText("\n");
    if (const DragResult answer = jig().dragPoint(point, keywordIndex);
        answer != DragResult::kPoint) {
        return answer == DragResult::kKeyword ? kKeyword : kCancelled;
    }
    if (xrefMode) {
        id = findInReferences(point, pickRadius(), ComponentSearchClassifier(componentType, mode));
    } else if (ComponentTypeContext context(componentType, mode);
               pickObject(point, id, context) != PickResult::kFound) {
        // Whatever is not found, a cancel in the list of candidates included, is reported as
        // `kNothingThere`.
        id.setNull();
    }
    return id.isNull() ? kNothingThere : kPicked;
}

int keywordPosition(std::u16string_view keywords, char16_t letter) {
    const std::size_t at = keywords.find(letter);
    if (at == std::u16string_view::npos) {
        return -1;
    }
    // In "A B C" the letter C is at offset 4 with two blanks before it, which gives 5 - 2 = 3.
    return static_cast<int>(at + 1) -
           static_cast<int>(std::ranges::count(keywords.substr(0, at), u' '));
}
