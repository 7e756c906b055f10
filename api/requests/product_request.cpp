/*
 * Reads a product data request from its XML into a ProductDataRequest, ending with an exception at
 * the first value it refuses. read() makes the path and open-project checks first, then runs the
 * small readers in turn, all of which take their texts from the one reader. readProductClass()
 * reports failure by an empty result with the last error already set, so read() only has to throw.
 * An unknown function name is kept as an empty operation until the rest has been read.
 */
#include "api/requests/product_request.h"

#include "api/binary_variables.h"
#include "api/call_frame.h"
#include "api/last_error.h"
#include "api/requests/requested_product.h"
#include "api/value_text.h"
#include "api/xml_request.h"
#include "drawing/text/text_conversion.h"
#include "platform/libraries/a2d/part_drawing.h"
#include "platform/libraries/zor/project_link.h"
#include "platform/records/product_records.h"
#include "platform/windows/code_pages.h"
#include "platform/windows/files.h"

using api::refuse;

namespace {

using Operation = ProductDataRequest::Operation;

constexpr std::string_view kFunction = "/ManageProductData/Function/Name";
constexpr std::string_view kSourceFile = "/ManageProductData/ZPK/Filename";
constexpr std::string_view kSourceBuffer = "/ManageProductData/ZPK/binvar";
constexpr std::string_view kProductKey = "/ManageProductData/Productkey";
constexpr std::string_view kProductVariable1 = "/ManageProductData/PV1";
constexpr std::string_view kNationalCode = "/ManageProductData/Nationalcode";
constexpr std::string_view kDeviceIdFormat = "/ManageProductData/DeviceID/FormatID";
constexpr std::string_view kSymbolBuffer = "/ManageProductData/symbol/source/gm_model/binvar";
constexpr std::string_view kSymbolLength = "/ManageProductData/symbol/Length";
constexpr std::string_view kSymbolScaling = "/ManageProductData/symbol/ScalingMethod";

// read() goes on only if checkPaths() accepts the request against this list, so a newly read
// element belongs here too. The two ZPKClass paths must match those that readProductClass() builds
// from the root "ManageProductData".
constexpr std::string_view kAllowedPaths[] = {
    kFunction,
    kSourceFile,
    kSourceBuffer,
    "/ManageProductData/ZPKClass/Name",
    "/ManageProductData/ZPKClass/ID",
    ProductPath::kSerieId,
    ProductPath::kUserCode,
    ProductPath::kFamilyKey,
    kProductKey,
    kProductVariable1,
    kNationalCode,
    kDeviceIdFormat,
    kSymbolBuffer,
    kSymbolLength,
    kSymbolScaling,
};

constexpr double kShortestSymbol = 1;
constexpr double kLongestSymbol = 1e6;
/// What callers write for it.
constexpr int kNoDeviceIdFormat = -1;

[[noreturn]] void refuseValue(std::int32_t code, std::string_view path, const ustr& value) {
    refuse(code, formatText("%s=%s", path, value));
}

// Compares exactly, so the name must come in lower case, as read() passes it. Both spellings of an
// addition give the same operation, and nothing later can tell them apart.
std::optional<Operation> operationNamed(const astr& name) {
    if (name == "add" || name == "addwithdialog") {
        return Operation::kAdd;
    }
    if (name == "modify") {
        return Operation::kModify;
    }
    return name == "delete" ? std::optional(Operation::kDelete) : std::nullopt;
}

// The span does not own its bytes: readSource() copies them before parsing, and readSymbolModel()
// takes only their count.
std::span<const std::uint8_t> contentOfBuffer(const ustr& number) {
    const auto bytes = getBinaryVariable(api::toInteger(number));
    if (!bytes) {
        throw api::Refusal();
    }
    return *bytes;
}

std::string contentOfFile(const ustr& path) {
    std::optional<std::string> bytes = win::isWritable(path) ? win::readFile(path) : std::nullopt;
    if (!bytes) {
        refuse(ApiError::kCannotOpenFile, wideToAstr(path));
    }
    return std::move(*bytes);
}

ProductSource parseSource(std::string_view bytes, std::string_view path, const ustr& value) {
    std::optional<ProductSource> source = ProductSource::fromBytes(bytes, wideToAstr(value));
    if (!source) {
        refuseValue(ApiError::kCannotOpenFile, path, value);
    }
    return std::move(*source);
}

std::optional<ProductSource> readSource(const XmlRequestReader& reader, bool isRequired) {
    const ustr file = reader.readText(kSourceFile);
    const ustr buffer = reader.readText(kSourceBuffer);
    // The two tests agree when both texts are missing and when both are given, so an addition
    // needs exactly one. A modification skips this: with neither it gets no source, and with both
    // the buffer wins, being tested first.
    if (isRequired && file.empty() == buffer.empty()) {
        refuse(ApiError::kExactlyOneRequired, formatText("%s or %s", kSourceFile, kSourceBuffer));
    }
    if (!buffer.empty()) {
        const std::span<const std::uint8_t> bytes = contentOfBuffer(buffer);
        return parseSource(std::string(bytes.begin(), bytes.end()), kSourceBuffer, buffer);
    }
    if (!file.empty()) {
        return parseSource(contentOfFile(file), kSourceFile, file);
    }
    return std::nullopt;
}

/// A text that is to go into such a field of a `ProductListEntry`.
template <class Char, std::size_t N>
astr readField(const XmlRequestReader& reader, std::string_view path,
               PackedText<Char, N> ProductListEntry::*) {
    // The unnamed member pointer is never read; it only lets the compiler deduce Char and N from
    // the field.
    const ustr text = reader.readText(path);
    const astr narrow = wideToAstr(text);
    // Counts the narrow text for a one-byte field and the wide text otherwise. A length of N is
    // already too much: with N = 16, a length of 15 passes and 16 is refused with "max len = 15".
    if ((sizeof(Char) == 1 ? narrow.size() : text.size()) >= N) {
        refuse(ApiError::kValueTooLong, formatText("max len = %d", N - 1));
    }
    return narrow;
}

void readEntry(const XmlRequestReader& reader, ProductDataRequest& request) {
    request.userCode = readField(reader, ProductPath::kUserCode, &ProductListEntry::userCode);
    request.familyKey = readField(reader, ProductPath::kFamilyKey, &ProductListEntry::familyKey);
    if (reader.hasElement(kProductVariable1)) {
        request.productVariable1 =
            readField(reader, kProductVariable1, &ProductListEntry::productVariable1);
    }
    if (reader.hasElement(kNationalCode)) {
        request.nationalCode = readField(reader, kNationalCode, &ProductListEntry::nationalCode);
    }
    if (reader.hasElement(kDeviceIdFormat)) {
        const int format = api::toInteger(reader.readText(kDeviceIdFormat));
        // The caller's -1 is stored as 0, while a missing element leaves the field unset; other
        // numbers go through unchanged.
        request.deviceIdFormat = format == kNoDeviceIdFormat ? 0 : format;
    }
}

GeometryModel readSymbolModel(const XmlRequestReader& reader) {
    GeometryModel model;
    if (const ustr buffer = reader.readText(kSymbolBuffer); !buffer.empty()) {
        // The size is tested first, so a buffer that does not hold a whole number of records is
        // refused before anything is copied. With no buffer named the model stays empty, which
        // readSymbol() takes as no symbol.
        if (contentOfBuffer(buffer).size() % sizeof(GeometryRecord) != 0 ||
            !copyBinaryVariableToModel(api::toInteger(buffer), model)) {
            refuse(ApiError::kIllegalValue, kSymbolBuffer);
        }
    }
    return model;
}

SymbolScaling readScaling(const XmlRequestReader& reader) {
    const ustr text = reader.readText(kSymbolScaling);
    const ustr method = win::toLower(text);
    if (method.empty() || method == u"uniform") {
        return SymbolScaling::kUniform;
    }
    if (method == u"scalebyx") {
        return SymbolScaling::kByLength;
    }
    if (method != u"nonuniform") {
        refuseValue(ApiError::kIllegalValue, kSymbolScaling, text);
    }
    return SymbolScaling::kPerAxis;
}

std::optional<SymbolRow> readSymbol(const XmlRequestReader& reader) {
    const GeometryModel model = readSymbolModel(reader);
    const ustr lengthText = reader.readText(kSymbolLength);
    const double length = api::toDouble(lengthText);
    // A negated range also refuses a NaN, which fails both comparisons. The limits themselves
    // pass: 1 is accepted, 0.5 is not.
    if (!lengthText.empty() && !(length >= kShortestSymbol && length <= kLongestSymbol)) {
        refuseValue(ApiError::kIllegalValue, kSymbolLength, lengthText);
    }
    if (lengthText.empty() && !model.empty()) {
        refuse(ApiError::kElementMissing, kSymbolLength);
    }
    // Read before the test for a model, so a bad method is refused even when there is no symbol,
    // just as a bad length is.
    const SymbolScaling scaling = readScaling(reader);
    if (model.empty()) {
        return std::nullopt;
    }
    return SymbolRow{
        {}, length, static_cast<int>(scaling), {model.records().begin(), model.records().end()}};
}

}  // namespace

ProductDataRequest ProductDataRequest::read(XmlRequestReader& reader) {
    if (reader.checkPaths(kAllowedPaths) != ApiError::kNone) {
        throw api::Refusal();
    }
    reader.ignoreCase();
    // Has to come before readProductClass(), which looks the class up in the project.
    if (!vyp_isProjectOpen()) {
        setNotInProject(ApiError::kProjectNotOpen);
        throw api::Refusal();
    }

    ProductDataRequest request;
    const astr function = win::toLower(wideToAstr(reader.readText(kFunction)));
    const std::optional<Operation> operation = operationNamed(function);
    // A deletion or an unknown function reads no source, even if the request names one.
    if (operation == Operation::kAdd || operation == Operation::kModify) {
        request.source = readSource(reader, operation == Operation::kAdd);
    }
    const std::optional<RequestedClass> productClass =
        readProductClass(reader, "ManageProductData");
    if (!productClass) {
        throw api::Refusal();
    }
    request.classId = productClass->id;
    request.classIndex = productClass->number;
    readEntry(reader, request);
    request.productKey = wideToAstr(reader.readText(kProductKey));
    request.serieId = wideToAstr(reader.readText(ProductPath::kSerieId));
    request.symbol = readSymbol(reader);
    // Refused only now, so a bad class, field or symbol is reported ahead of a bad function name.
    if (!operation) {
        refuse(ApiError::kIllegalValue, function);
    }
    request.operation = *operation;
    return request;
}
