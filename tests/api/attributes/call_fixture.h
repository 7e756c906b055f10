/*
 * Reads and writes part attributes through the exported ITAV calls and turns each answer into
 * narrow text that a test can compare. A failed read becomes text as well, so expectReadings can
 * hold values and error codes in one list. No document lock may be left when a test ends.
 */
#pragma once

#include <gmock/gmock.h>

#include "api/exports.h"
#include "api/last_error.h"
#include "api/value_text.h"
#include "drawing/text/text_conversion.h"
#include "platform/windows/automation_string.h"
#include "tests/support/product/product_fixture.h"

/// Calls the exports with narrow texts.
class InterfaceCall : public ProductFixture {
protected:
    ~InterfaceCall() override { EXPECT_EQ(acDocManager()->totalLockCount(), 0); }

    /// The value; after a failure, "error" and the code.
    static std::string get(AcDbObjectId part, std::string_view path) {
        char16_t* value = nullptr;
        // Starts at 1, so a call that returns 0 without filling in its code fails the comparison
        // below.
        std::int32_t code = 1;
        const std::int32_t result = ITAVGetPartAtt(api::handleTextOfId(part).c_str(),
                                                   narrowToUstr(path).c_str(), &value, &code);
        // Takes over the returned string, so value may be used only inside this scope; the result
        // is copied out first.
        const win::AutomationString owned(value);
        EXPECT_EQ(result, code);
        return code == 0 ? std::string(wideToAstr(value)) : "error " + std::to_string(code);
    }

    static std::int32_t set(AcDbObjectId part, std::string_view path, std::string_view value) {
        return ITAVSetPartAtt(api::handleTextOfId(part).c_str(), narrowToUstr(path).c_str(),
                              narrowToUstr(value).c_str(), nullptr);
    }

    static std::string lastError() {
        char16_t* xml = nullptr;
        EXPECT_EQ(ITAVGetLastError(&xml), 0);
        return wideToAstr(win::AutomationString(xml).get());
    }

    static std::string handleOf(AcDbObjectId part) { return part.handle().ascii(); }

    struct Reading {
        std::string_view path;
        std::string value;
    };

    static void expectReadings(AcDbObjectId part, std::initializer_list<Reading> readings) {
        for (const Reading& reading : readings) {
            EXPECT_EQ(get(part, reading.path), reading.value) << reading.path;
        }
    }
};
