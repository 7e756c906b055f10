/*
 * Holds the text style names of the working drawing in table order. `load` fills the list, and the
 * other methods work on that copy, so an index is good only for the handler that gave it.
 */
#include "drawing/styles/text_style_handler.h"

#include "drawing/text/text_conversion.h"
#include "drawing/walkers.h"
#include "platform/host/database/database.h"
#include "platform/libraries/ser/zirn_ser.h"

bool TextStyleHandler::load() {
    const AcDbDatabase* database = acdbWorkingDatabase();
    const AcDbObjectPointer<AcDbSymbolTable> table(database ? database->textStyleTableId()
                                                            : AcDbObjectId());
    if (!table) {
        return false;
    }
    for (const auto style : SymbolTableWrapper(*table)) {
        // Dependent styles are those of xrefs.
        if (style && !style->isDependent() && !style->name().empty()) {
            names_.push_back(narrowToUstr(style->name()));
        }
    }
    return !names_.empty();
}

bool TextStyleHandler::publishToSeriesLibrary() const {
    // Tested before the release, so that an empty list leaves the library's old one standing.
    if (names_.empty()) {
        return false;
    }
    vyltxtstyle_release_stylelist();
    for (const ustr& name : names_) {
        ser_addTextStyle(name);
    }
    return true;
}

int TextStyleHandler::indexOf(std::u16string_view name) const {
    const auto found = std::find(names_.begin(), names_.end(), name);
    return found == names_.end() ? kNoStyle : static_cast<int>(found - names_.begin());
}

ustr TextStyleHandler::nameAt(int index) const {
    return index >= 0 && index < std::ssize(names_) ? names_[index] : ustr();
}

int TextStyleHandler::defaultIndex() const {
    // Without "Standard", `indexOf` gives -1, which is raised to 0, the first style.
    return names_.empty() ? kNoStyle : std::max(indexOf(u"Standard"), 0);
}

std::unique_ptr<ITextStyleHandler> createTextStyleHandler() {
    auto handler = std::make_unique<TextStyleHandler>();
    // The handler is returned even when this fails, with an empty list.
    handler->load();
    return handler;
}
