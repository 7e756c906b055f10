/*
 * Turns sizes, lengths and points into text for dialogs, a point being three lengths joined by
 * commas.
 */
#include "platform/libraries/duc/internal/dialog_texts.h"

#include <cmath>

#include "platform/libraries/frame/dialog_form.h"

std::string sizeText(SizeTriple size) {
    if (size.first == 0) {
        return {};
    }
    const std::string first = std::to_string(size.first);
    return size.isRectangular() ? first + 'x' + std::to_string(size.second) : first;
}

std::string lengthText(double length) {
    // Rounds in tenths: 12.34 becomes 123.4, then 123, then 12.3.
    return DialogForm::textOf(std::round(length * 10) / 10);
}

std::string pointText(const AcGePoint3d& point) {
    return lengthText(point.x) + ',' + lengthText(point.y) + ',' + lengthText(point.z);
}
