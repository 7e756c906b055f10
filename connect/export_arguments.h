#pragma once

// How a script gives the arguments of an export, and gets its outputs. An `Argument` of each type
// has `ask`, which is false when the prompt is cancelled or the answer is no such value; `pass`,
// for the call; and `report`, for after it.

#include <cstdint>
#include <string>
#include <vector>

#include "api/flat/entity_exports.h"
#include "connect/record_text.h"
#include "parts/texts/property_code.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/open_object.h"
#include "platform/libraries/util/record_array.h"
#include "platform/libraries/util/strings.h"

using Answers = std::vector<std::string>;

template <class Type>
struct Argument;

struct Input {
    void report(Answers&) const {}
};

struct Output {
    bool ask() const { return true; }
};

/// The rest of the line.
bool askText(std::string_view prompt, std::string& text);
/// Fails the command, and is false.
bool refuseAnswer(const std::string& answer, std::string_view expected);

// Inputs

template <>
struct Argument<const char16_t*> : Input {
    ustr text;

    bool ask();
    const char16_t* pass() const { return text.c_str(); }
};

template <>
struct Argument<const char*> : Input {
    std::string ansi;

    bool ask();
    const char* pass() const { return ansi.c_str(); }
};

template <>
struct Argument<std::int32_t> : Input {
    int number = 0;

    bool ask();
    std::int32_t pass() const { return number; }
};

template <>
struct Argument<double> : Input {
    double number = 0.0;

    bool ask();
    double pass() const { return number; }
};

template <>
struct Argument<AcGePoint3d> : Input {
    AcGePoint3d point;

    bool ask();
    AcGePoint3d pass() const { return point; }
};

template <>
struct Argument<std::int16_t> : Argument<std::int32_t> {
    bool ask();
    std::int16_t pass() const { return static_cast<std::int16_t>(number); }
};

template <>
struct Argument<bool> : Argument<std::int32_t> {
    bool pass() const { return number != 0; }
};

/// Two letters. Its type is that of any short number, so the table of exports tells it.
struct FieldCodeInput : Input {
    PropertyCode code = 0;

    bool ask();
    PropertyCode pass() const { return code; }
};

/// By its handle; null when the working drawing has no such object.
template <>
struct Argument<AcDbObjectId> : Input {
    AcDbObjectId id;

    bool ask();
    const AcDbObjectId& pass() const { return id; }
};

template <>
struct Argument<const AcDbObjectId&> : Argument<AcDbObjectId> {};

/// Open for read during the call.
template <>
struct Argument<AcDbEntity*> : Argument<AcDbObjectId> {
    AcDbObjectPointer<AcDbEntity> entity;

    AcDbEntity* pass() {
        entity.open(id);
        return entity.get();
    }
};

template <>
struct Argument<const AcDbEntity*> : Argument<AcDbEntity*> {};

template <>
struct Argument<const AcDbObject*> : Argument<AcDbEntity*> {};

template <class Record>
struct Argument<const Record*> : Input {
    Record record;

    bool ask() {
        std::string text;
        return askText("\nFields, parted by |: ", text) &&
               (parseRecord(text, record) || refuseAnswer(text, "such record"));
    }
    const Record* pass() const { return &record; }
};

// Outputs

/// A number, a flag, a point, an id or a record.
template <class Value>
struct Argument<Value*> : Output {
    Value value{};

    Value* pass() { return &value; }
    void report(Answers& answers) const { answers.push_back(textOf(value)); }
};

/// An automation string.
template <>
struct Argument<char16_t**> : Output {
    char16_t* text = nullptr;

    Argument() = default;
    Argument(const Argument&) = delete;
    Argument& operator=(const Argument&) = delete;
    ~Argument();

    char16_t** pass() { return &text; }
    void report(Answers& answers) const;
};

/// In characters: what the most exacting export may write into a buffer.
inline constexpr std::size_t kTextBufferSize = kDimValueLimit;

template <>
struct Argument<char16_t*> : Output {
    std::vector<char16_t> buffer = std::vector<char16_t>(kTextBufferSize);

    char16_t* pass() { return buffer.data(); }
    void report(Answers& answers) const;
};

template <>
struct Argument<char*> : Output {
    std::vector<char> buffer = std::vector<char>(kTextBufferSize);

    char* pass() { return buffer.data(); }
    void report(Answers& answers) const;
};

// Arrays. Their type does not tell their records, so the table of exports does.

template <class Record>
struct ArrayInput : Input {
    gwarraytype array;

    bool ask() {
        std::string text;
        if (!askText("\nRecords, parted by ; and their fields by |: ", text)) {
            return false;
        }
        gwarray_init(array, sizeof(Record));
        for (const std::string& piece : text.empty() ? Answers() : splitAt(';', text)) {
            Record record;
            if (!parseRecord(piece, record)) {
                return refuseAnswer(piece, "such record");
            }
            gwarray_append(array, record);
        }
        return true;
    }
    const gwarraytype* pass() const { return &array; }
};

template <class Record>
struct ArrayOutput : Output {
    gwarraytype array;

    gwarraytype* pass() {
        gwarray_init(array, sizeof(Record));
        return &array;
    }
    void report(Answers& answers) const {
        Answers records;
        for (Record record; gwarray_get(array, static_cast<int>(records.size()), record);) {
            records.push_back(textOf(record));
        }
        answers.push_back(std::to_string(records.size()));
        answers.push_back(joinWith(';', records));
    }
};
