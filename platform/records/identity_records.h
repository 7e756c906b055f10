#pragma once

#include "platform/records/packed_fields.h"

/// A device id with the format that makes it.
struct [[gnu::packed]] deviceIdFormatType {
    int32_t formatId = -1;  ///< negative: entered by hand
    WideText<31> formatName;
    WideText<151> format;
    WideText<1025> deviceId;

    void clear() { *this = {}; }
};
static_assert(sizeof(deviceIdFormatType) == 2418);

/// The running index of an object, such as "G1 TK-007".
struct [[gnu::packed]] RunningIndexRecord {
    int32_t number = 0;
    WideText<31> text;
    WideText<51> description;
    int32_t startingIndex = 0;
    int32_t textFormatId = 0;
    uint8_t digits = 0;
    uint8_t flag = 0;
    int32_t groupId = 0;
    WideText<31> groupText;
    WideText<51> groupDescription;

    void clear() { *this = {}; }
};
static_assert(sizeof(RunningIndexRecord) == 346);

/// One of the project's text formats for running indexes.
struct [[gnu::packed]] RunningIndexTemplate {
    int32_t id = 0;
    WideText<31> text;
    WideText<51> description;
    int32_t startingIndex = 0;
    uint8_t digits = 0;
    uint8_t flag = 0;
    int32_t groupId = 0;

    void clear() { *this = {}; }
};
static_assert(sizeof(RunningIndexTemplate) == 178);

/// A group of such formats.
struct [[gnu::packed]] TextGroupTemplate {
    int32_t id = 0;
    WideText<31> text;
    WideText<51> description;

    void clear() { *this = {}; }
};
static_assert(sizeof(TextGroupTemplate) == 168);
