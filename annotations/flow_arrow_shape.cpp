/*
 * Turns a style word into the strokes of a flat arrow that runs along X from 0. flowArrowShape
 * sends words from 8 up to composedShape, which reads shaft, head and mark from bits, and 0 to 5
 * to classicShape, which has them fixed. Both build from the same pieces, and in both a flag says
 * whether the head sits at the shaft's end or at 0. Nothing is kept between calls.
 */
#include "annotations/flow_arrow_shape.h"

namespace {

using Strokes = std::vector<ArrowStroke>;

constexpr int kFirstComposedStyle = 8;
constexpr int kLastClassicStyle = 5;

constexpr double kShortLength = 400;
constexpr double kMediumLength = 630;
constexpr double kLongLength = 700;
constexpr double kShortestShaft = 0.1;
// A variable shaft that is shorter than these has no room for the mark.
constexpr double kRoomForMiddleMark = 220;
constexpr double kRoomForTailMark = 300;

constexpr double kMiddleMarkLength = 100;

enum class HeadForm { kOpen, kClosed, kFilled };

struct Head {
    HeadForm form;
    double length;
    double width;

    static constexpr Head wide(HeadForm form) { return {form, 100, 150}; }
    static constexpr Head narrow(HeadForm form) { return {form, 200, 100}; }
};

ArrowStroke shaftStroke(double from, double to) {
    return {{{from, 0}, {to, 0}}};
}

ArrowStroke headStroke(const Head& head, bool atEnd, double shaftEnd) {
    const double tip = atEnd ? shaftEnd : 0;
    constexpr double kWingShift = 1;  // Forwards, whichever way the head points.
    // A wide head at the end of a 400 shaft has its tip at 400 and its wings at 301; at the start,
    // the tip is at 0 and the wings are at 101.
    const double wings = (atEnd ? tip - head.length : head.length) + kWingShift;
    ArrowStroke stroke{{{wings, head.width / 2}, {tip, 0}, {wings, -head.width / 2}},
                       head.form == HeadForm::kFilled};
    if (head.form == HeadForm::kClosed) {
        // Repeating the first point closes the outline. The filled form stays at the three points
        // that its triangle needs.
        stroke.points.push_back(stroke.points.front());
    }
    return stroke;
}

/// A zigzag whose first peak lies `firstPeak` behind its start.
ArrowStroke middleMark(double start, double firstPeak, bool headAtEnd) {
    constexpr double kSwing = 75;
    const double side = headAtEnd ? kSwing : -kSwing;
    // With start 150 and firstPeak 25 the corners lie at 150, 175, 225 and 250.
    const double peak = start + firstPeak;
    return {{{start, 0},
             {peak, side},
             {peak + kMiddleMarkLength / 2, -side},
             {start + kMiddleMarkLength, 0}}};
}

/// A zigzag near the end that has no head.
ArrowStroke tailMark(bool headAtEnd, double shaftEnd) {
    constexpr double kInset = 40;
    constexpr double kPitch = 51.49999999999999;
    constexpr double kSwing = 97;
    // Counts inwards from the headless end. On a 400 shaft the mark covers 40 to 143 with the head
    // at the end, and 360 down to 257 otherwise, turned by half a turn.
    const auto at = [&](double inwards, double side) {
        return headAtEnd ? AcGePoint2d(kInset + inwards, -side)
                         : AcGePoint2d(shaftEnd - kInset - inwards, side);
    };
    return {{at(0, 0), at(kPitch / 2, kSwing), at(kPitch * 1.5, -kSwing), at(kPitch * 2, 0)}};
}

/// They come in pairs: short with a mark, long, and short without a mark.
Strokes classicShape(int style) {
    enum Pair { kMarked, kLong };
    const bool forwards = style % 2 == 0;
    // 0 and 1 give kMarked, 2 and 3 kLong; 4 and 5 match neither and end up short without a mark.
    const int pair = style / 2;

    if (pair == kLong) {
        Strokes strokes{shaftStroke(0, kLongLength),
                        headStroke(Head::narrow(HeadForm::kFilled), forwards, kLongLength)};
        if (!forwards) {
            strokes.push_back(tailMark(forwards, kLongLength));
        }
        return strokes;
    }
    const Head head = Head::wide(forwards ? HeadForm::kOpen : HeadForm::kFilled);
    Strokes strokes{shaftStroke(0, kShortLength), headStroke(head, forwards, kShortLength)};
    if (pair == kMarked) {
        constexpr double kFirstPeak = 26;
        // In the half away from the head: 100 to 200 forwards, 200 to 300 backwards.
        const double start = kShortLength / 2 - (forwards ? kMiddleMarkLength : 0);
        strokes.push_back(middleMark(start, kFirstPeak, forwards));
    }
    return strokes;
}

Head composedHead(int style) {
    using namespace ArrowStyle;
    switch (style & (kOpenHead | kClosedHead | kFilledHead)) {
        case kOpenHead:
            return Head::wide(HeadForm::kOpen);
        case kFilledHead:
            return Head::wide(HeadForm::kFilled);
        case kOpenHead | kClosedHead:
            return Head::narrow(HeadForm::kClosed);
        case kOpenHead | kFilledHead:
            return Head::narrow(HeadForm::kFilled);
        // kClosedHead alone, no head bit at all, and closed with filled come here.
        default:
            return Head::wide(HeadForm::kClosed);
    }
}

Strokes composedShape(int style, double variableLength) {
    using namespace ArrowStyle;
    const int shaft = style & (kShortShaft | kLongShaft | kMediumShaft | kVariableShaft);
    const int mark = style & (kMiddleMark | kTailMark | kNoMark);
    const bool atEnd = (style & kHeadAtEnd) != 0;
    const Head head = composedHead(style);
    // The shaft bits are compared as a whole, so none of them, or two at once, gives the short
    // length.
    const double length = shaft == kVariableShaft ? variableLength
                          : shaft == kLongShaft   ? kLongLength
                          : shaft == kMediumShaft ? kMediumLength
                                                  : kShortLength;
    Strokes strokes;
    if (length >= kShortestShaft) {
        // The shaft stops at a hollow head, but for the medium one, which runs to the tip.
        const bool stopsAtHead = head.form == HeadForm::kClosed && shaft != kMediumShaft;
        const double cut = stopsAtHead ? head.length : 0;
        strokes.push_back(atEnd ? shaftStroke(0, length - cut) : shaftStroke(cut, length));
    }
    strokes.push_back(headStroke(head, atEnd, length));
    if (mark == kMiddleMark && length >= kRoomForMiddleMark) {
        // Centres the mark on the part that the head leaves free: a 400 shaft with a 100 head at
        // its end gives 150, so the mark runs from 100 to 200.
        const double middle = (atEnd ? length - head.length : length + head.length) / 2;
        strokes.push_back(middleMark(middle - kMiddleMarkLength / 2, kMiddleMarkLength / 4, atEnd));
    } else if (mark == kTailMark && length >= kRoomForTailMark) {
        strokes.push_back(tailMark(atEnd, length));
    }
    return strokes;
}

}  // namespace

std::vector<ArrowStroke> flowArrowShape(std::int16_t style, double shaftLength) {
    if (style >= kFirstComposedStyle) {
        return composedShape(style, shaftLength);
    }
    // 6, 7 and negative words are no style.
    return style >= 0 && style <= kLastClassicStyle ? classicShape(style) : Strokes();
}
