// ITAVSelectPart: finds entities by place, layer state, class and attribute values.

#include <algorithm>
#include <array>
#include <cmath>

#include "api/attributes/attribute_context.h"
#include "api/call_frame.h"
#include "api/exports.h"
#include "api/last_error.h"
#include "api/requests/class_filter.h"
#include "api/value_text.h"
#include "api/xml_request.h"
#include "drawing/text/text_conversion.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/editor/selection.h"
#include "platform/host/host_context.h"
#include "platform/windows/code_pages.h"
#include "platform/windows/text.h"

namespace {

constexpr int kLargestStartIndex = 100'000'000;

bool isFinite(double number) {
    return std::isfinite(number);
}

// Candidates. Who answers nothing has set the last error.

using Candidates = std::optional<AcDbObjectIdArray>;

AcDbObjectIdArray allOfModelSpace() {
    AcDbObjectIdArray ids;
    if (const AcDbDatabase* drawing = acdbWorkingDatabase()) {
        const AcDbObjectPointer<AcDbBlockTableRecord> space(drawing->modelSpaceId());
        for (const AcDbObjectId id : space->memberIds()) {
            ids.append(id);
        }
    }
    return ids;
}

/// Empty unless the numbers are pairs of X and Y.
std::vector<AcGePoint3d> planPoints(std::span<const double> numbers) {
    std::vector<AcGePoint3d> points;
    if (numbers.size() % 2 == 0 && std::ranges::all_of(numbers, isFinite)) {
        for (std::size_t index = 0; index < numbers.size(); index += 2) {
            points.emplace_back(numbers[index], numbers[index + 1], 0);
        }
    }
    return points;
}

std::vector<AcGePoint3d> readCorners(const ustr& text) {
    std::array<double, 4> numbers{};
    if (api::scanNumbers(text, numbers) < numbers.size()) {
        return {};
    }
    return planPoints(numbers);
}

std::vector<AcGePoint3d> readPointList(const ustr& text) {
    std::vector<double> numbers;
    for (const std::u16string_view word : win::splitWords(text)) {
        numbers.push_back(api::toDouble(word));
    }
    return planPoints(numbers);
}

Candidates selectByHost(const XmlRequestReader& request) {
    const astr method = win::toUpper(wideToAstr(request.readText("/SelectPart/SSGetMethod")));
    const ustr text = request.readText("/SelectPart/Points");
    const bool isWindow = method == "C" || method == "W";
    if (!isWindow && method != "CP" && method != "WP" && method != "F") {
        setLastErrorText(ApiError::kUnknownHostSelectionMethod, method);
        return std::nullopt;
    }

    const std::vector<AcGePoint3d> points = isWindow ? readCorners(text) : readPointList(text);
    if (isWindow && points.empty()) {
        setLastErrorText(ApiError::kExpectedTwoCorners, text);
        return std::nullopt;
    }
    constexpr int kHostNotAsked = 0;
    AcDbObjectIdArray selected;
    const int result =
        points.empty() ? kHostNotAsked : acedSSGet(method, points, nullptr, selected);
    if (result != RTNORM) {
        setLastErrorInt(ApiError::kHostSelectionFailed, result);
        return std::nullopt;
    }
    return selected;
}

Candidates findCandidates(const XmlRequestReader& request) {
    const ustr method = request.readText("/SelectPart/Method");
    if (qm_wcsicmp(method, u"ALL") == 0) {
        return allOfModelSpace();
    }
    if (qm_wcsicmp(method, u"SSGET") == 0) {
        return selectByHost(request);
    }
    setLastErrorText(ApiError::kUnknownSelectionMethod, method);
    return std::nullopt;
}

// Filters.

bool readFlag(const XmlRequestReader& request, std::string_view path) {
    return qm_wcsicmp(request.readText(path), u"true") == 0;
}

class SelectionFilter {
public:
    /// An attribute path that names nothing sets the last error.
    explicit SelectionFilter(const XmlRequestReader& request);

    bool accepts(AcDbObjectId id);

private:
    struct Expectation {
        AttributeId id;
        ustr path;
        ustr value;
    };

    bool acceptsLayer(AcDbObjectId layerId) const;
    bool acceptsAttributes(AcDbEntity& entity);

    bool skipsHidden_;
    bool skipsFrozen_;
    ClassFilter class_;
    std::vector<Expectation> expectations_;
    /// One for all candidates, since making it refreshes the project.
    std::optional<AttributeAccessContext> context_;
};

SelectionFilter::SelectionFilter(const XmlRequestReader& request)
    : skipsHidden_(readFlag(request, "/SelectPart/Filter/SkipHidden")),
      skipsFrozen_(readFlag(request, "/SelectPart/Filter/SkipFrozen")),
      class_(request.readText("/SelectPart/Filter/Class")) {
    request.forEachValue("/SelectPart/Filter/Part", [this](const ustr& path, const ustr& text) {
        std::vector<ustr> indexes;
        expectations_.push_back({attributeIdOfPath(path, indexes), path, win::trimmed(text)});
        return lastErrorCode() == ApiError::kNone;
    });
}

bool SelectionFilter::accepts(AcDbObjectId id) {
    const AcDbObjectPointer<AcDbEntity> entity(id);
    return entity && acceptsLayer(entity->layerId()) && class_.accepts(*entity) &&
           acceptsAttributes(*entity);
}

bool SelectionFilter::acceptsLayer(AcDbObjectId layerId) const {
    if (!skipsHidden_ && !skipsFrozen_) {
        return true;
    }
    const AcDbObjectPointer<AcDbLayerTableRecord> layer(layerId);
    return layer && !(skipsHidden_ && layer->isOff()) && !(skipsFrozen_ && layer->isFrozen());
}

bool SelectionFilter::acceptsAttributes(AcDbEntity& entity) {
    if (expectations_.empty()) {
        return true;
    }
    if (!context_) {
        context_.emplace();
    }
    context_->bindEntity(&entity);
    const bool matches = std::ranges::all_of(expectations_, [this](const Expectation& expected) {
        context_->setResolvedPath(expected.id, expected.path);
        return context_->getAttribute() == ApiError::kNone &&
               qm_wcsicmp(context_->value(), expected.value) == 0;
    });
    context_->release();
    // That an entity lacks an attribute is no failure of the request.
    clearLastError();
    return matches;
}

int readStartIndex(const XmlRequestReader& request) {
    const int index = api::toInteger(request.readText("/SelectPart/StartIndex"));
    return index >= 0 && index <= kLargestStartIndex ? index : 0;
}

std::int32_t selectParts(const XmlRequestReader& request, char16_t** handles) {
    SelectionFilter filter(request);
    if (lastErrorCode() != ApiError::kNone) {
        return lastErrorCode();
    }
    const Candidates candidates = findCandidates(request);
    if (!candidates) {
        return lastErrorCode();
    }

    const int startIndex = readStartIndex(request);
    int accepted = 0;
    ustr answer;
    for (const AcDbObjectId id : *candidates) {
        if (filter.accepts(id) && accepted++ >= startIndex) {
            answer += answer.empty() ? u"" : u" ";
            answer += api::handleTextOfId(id);
        }
    }
    api::handOut(answer, handles);
    return ApiError::kNone;
}

}  // namespace

std::int32_t ITAVSelectPart(const char16_t* request, char16_t** handles, std::int32_t* code) {
    return api::runRequest(request, code, [handles](XmlRequestReader& reader) {
        return selectParts(reader, handles);
    });
}
