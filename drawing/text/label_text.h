#pragma once

// The numbers and placeholders of label texts.

#include "platform/libraries/util/strings.h"

/// With about `digits` significant digits, and never with an exponent: for 3 digits "457", "12.3",
/// "0.0123" and "0.0".
ustr formatSignificant(double value, int digits);
/// The same, but with one decimal from 10 upwards, however large the value.
ustr formatSignificantOneDecimal(double value, int digits);
/// The same again, with two decimals at most.
ustr formatSignificantTwoDecimals(double value, int digits);

/// Copies `text` to `out`, with `replacement` for every placeholder that begins with `token`. A
/// placeholder runs from `open` to the next '}'. A text with placeholders is cut at `maxLength`.
/// True when the text holds no `open` at all, so that no other token need be tried.
bool substitutePlaceholder(std::u16string_view text, std::u16string_view token,
                           std::u16string_view replacement, char16_t open, std::size_t maxLength,
                           ustr& out);

/// Whether the text holds "{Hd}".
bool hasHdToken(std::u16string_view text);
/// Whether its first field, which ends at ';', holds "{NO}".
bool hasNoToken(std::u16string_view text);

// What the first field of a dimension format shows.

bool showsFlowBalance(std::u16string_view format);
bool showsSignedFlow(std::u16string_view format);
bool showsSlashedValues(std::u16string_view format);
