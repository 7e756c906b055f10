#pragma once

#include "editing/draw_operation.h"
#include "platform/libraries/util/strings.h"

/// Lets the user pick an object of one component type, for its running index.
class RISelector : public ZIRNDraw {
public:
    enum Result { kPicked = 0, kCancelled = 1, kKeyword = 2, kNothingThere = 3 };

    RISelector(ustr prompt, ustr keywords);

    /// Asks for one point. `componentType` and `mode` are those of `componentTypeMatches`. With
    /// `xrefMode` the search goes into the external references, under a prompt of its own.
    Result select(int componentType, int mode, int& keywordIndex, AcDbObjectId& id,
                  AcGePoint3d& point, bool xrefMode);

private:
    ustr prompt_;
    ustr keywords_;
};

/// The place of a letter among those that are no blanks, from 1; -1 when it is not there. In a list
/// of one-letter keywords that is the keyword's index.
int keywordPosition(std::u16string_view keywords, char16_t letter);
