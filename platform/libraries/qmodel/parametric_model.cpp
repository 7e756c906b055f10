/*
 * Parses a line-based text of named parameters and solids, and turns it into geometry for the
 * present parameter values. fromText reads the lines into a Definition, where each value becomes a
 * sum of products that refers to parameters by index. setParameters changes only the parameters'
 * values, and evaluate then computes each statement's numbers and hands them to the add function
 * of its kind. Names are resolved while reading, so a parameter must be declared above the lines
 * that use it.
 */
#include <charconv>
#include <cmath>

#include "platform/libraries/frame/call_log.h"
#include "platform/libraries/frame/version_protocol.h"
#include "platform/libraries/qgeom/building.h"
#include "platform/libraries/qmodel/zirn_qmodel.h"
#include "platform/libraries/util/keyed_text.h"
#include "platform/windows/code_pages.h"
#include "platform/windows/text.h"

LIBRARY_VERSION(zirnqmodel, 2005090)

namespace {

constexpr size_t kMaxTextSize = 64 * 1024;
constexpr size_t kMaxParameters = 64;
constexpr size_t kMaxStatements = 1024;
// Holds both for numbers written in the text and for the results that evaluate computes.
constexpr double kMaxValue = 1e7;
// The largest int16_t, so the cast in addConnection cannot overflow.
constexpr double kMaxConnectionId = 32767;

struct Parameter {
    std::string name;
    double defaultValue = 0;
    double value = 0;
};

/// A number times the parameters with these indexes.
struct Term {
    double factor = 1;
    std::vector<size_t> parameters;
};

using Sum = std::vector<Term>;
using Values = std::span<const double>;

// The span must reach at least two values beyond `first`, as nothing is checked here. addLine sees
// to it by comparing the word count with valueCount.
AcGeVector3d vectorAt(Values values, size_t first) {
    return {values[first], values[first + 1], values[first + 2]};
}

AcGePoint3d pointAt(Values values, size_t first) {
    return AcGePoint3d::kOrigin + vectorAt(values, first);
}

void addBox(gm_model& model, Values values) {
    const AcGeVector3d size = vectorAt(values, 3);
    // A size of zero or less adds no box, so a parameter set to 0 can take one out of the model.
    if (std::min({size.x, size.y, size.z}) > 0) {
        gm_addBox(model, LineKind::kOutline, pointAt(values, 0), AcGeVector3d::kXAxis,
                  AcGeVector3d::kZAxis, size.x, size.y, size.z);
    }
}

void addCylinder(gm_model& model, Values values) {
    const AcGePoint3d start = pointAt(values, 0);
    const AcGePoint3d end = pointAt(values, 3);
    const double diameter = values[6];
    // Equal ends would leave the cylinder without an axis.
    if (diameter > 0 && start != end) {
        gm_addCylinder(model, LineKind::kOutline, midpoint(start, end), end - start, diameter,
                       start.distanceTo(end));
    }
}

void addConnection(gm_model& model, Values values) {
    const auto word = [](double value) {
        // Clamped before the cast, which is undefined for values out of range: -3 becomes 0, 40000
        // becomes 32767, and 12.9 is cut to 12.
        return static_cast<int16_t>(std::clamp(value, 0.0, kMaxConnectionId));
    };
    // The 14 values are two whole numbers, a point, two directions of any length other than zero,
    // and three plain numbers.
    gm_addConnectionPoint(model, {word(values[0]),
                                  word(values[1]),
                                  pointAt(values, 2),
                                  vectorAt(values, 5).normal(),
                                  vectorAt(values, 8).normal(),
                                  {values[11], values[12], values[13]}});
}

struct StatementKind {
    std::string_view keyword;
    size_t valueCount;
    void (*add)(gm_model&, Values);
};

// Each count must be one more than the highest index its add function reads, since those functions
// index the span unchecked: addCylinder reads up to values[6], so it needs 7.
constexpr StatementKind kStatementKinds[] = {
    {"box", 6, addBox},
    {"cylinder", 7, addCylinder},
    {"connection", 14, addConnection},
};

struct Statement {
    const StatementKind* kind = nullptr;
    std::vector<Sum> values;
};

std::vector<std::string_view> wordsOf(std::string_view line) {
    // Without a '#', find gives npos and substr keeps the whole line. The words are views into the
    // text, so whatever outlives the parsing must be copied.
    return win::splitWords(line.substr(0, line.find('#')));
}

// The take functions remove what they read from the front of the text.

bool take(std::string_view& text, char sign) {
    const bool isThere = text.starts_with(sign);
    text.remove_prefix(isThere ? 1 : 0);
    return isThere;
}

/// Empty when the text does not start with a name.
std::string_view takeName(std::string_view& text) {
    const auto isLetter = [](char c) { return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z'); };
    size_t length = 0;
    // Digits count only after the first letter, so "D2" is a name while "2D" yields none.
    while (length < text.size() &&
           (isLetter(text[length]) || (length > 0 && text[length] >= '0' && text[length] <= '9'))) {
        ++length;
    }
    const std::string_view name = text.substr(0, length);
    text.remove_prefix(length);
    return name;
}

std::optional<double> takeNumber(std::string_view& text) {
    double number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The negated comparison also turns away NaN, which from_chars can read. On failure the text
    // is left as it was.
    if (error != std::errc() || !(std::abs(number) <= kMaxValue)) {
        return std::nullopt;
    }
    text.remove_prefix(static_cast<size_t>(end - text.data()));
    return number;
}

}  // namespace

struct ParametricModel::Definition {
    std::vector<Parameter> parameters;
    std::vector<Statement> statements;

    std::optional<size_t> indexOf(std::string_view name) const {
        for (size_t index = 0; index < parameters.size(); ++index) {
            if (win::equalsIgnoringCase(parameters[index].name, name)) {
                return index;
            }
        }
        return std::nullopt;
    }

    // With D at 50, "2*D+10" is the terms 2 * 50 and 10, which make 110. An empty sum is 0.
    double valueOf(const Sum& sum) const {
        double total = 0;
        for (const Term& term : sum) {
            double product = term.factor;
            for (const size_t index : term.parameters) {
                product *= parameters[index].value;
            }
            total += product;
        }
        return total;
    }

    // Takes one name or number into the term. An unknown name fails here, and with it the whole
    // text.
    bool takeFactor(std::string_view& text, Term& term) const {
        if (const std::string_view name = takeName(text); !name.empty()) {
            const std::optional<size_t> index = indexOf(name);
            if (index) {
                term.parameters.push_back(*index);
            }
            return index.has_value();
        }
        const std::optional<double> number = takeNumber(text);
        term.factor *= number.value_or(1);
        return number.has_value();
    }

    std::optional<Sum> parseSum(std::string_view text) const {
        Sum sum;
        while (!text.empty()) {
            const bool isNegative = take(text, '-');
            // Only the first term may go without a sign. In "2*D-10" the '-' opens a second term
            // with factor -1, which the 10 turns into -10. "2D" is refused, because D follows the
            // finished term 2 with no sign between them.
            if (!isNegative && !take(text, '+') && !sum.empty()) {
                return std::nullopt;
            }
            sum.push_back({isNegative ? -1.0 : 1.0, {}});
            do {
                if (!takeFactor(text, sum.back())) {
                    return std::nullopt;
                }
            } while (take(text, '*'));
        }
        return sum;
    }

    bool addParameter(std::string_view nameWord, std::string_view valueWord) {
        const std::string_view name = takeName(nameWord);
        const std::optional<double> value = takeNumber(valueWord);
        // Whatever is left of either word after taking the name or number makes the line invalid,
        // which also catches a word that starts with no letter. Names that differ only in case
        // count as duplicates, as indexOf ignores case.
        if (!nameWord.empty() || !value || !valueWord.empty() || indexOf(name) ||
            parameters.size() == kMaxParameters) {
            return false;
        }
        // The value starts as the default, so evaluate works before setParameters is ever called.
        parameters.push_back({std::string(name), *value, *value});
        return true;
    }

    bool addLine(std::span<const std::string_view> words) {
        // There must be at least one word; fromText skips empty lines for that reason. Keywords
        // are matched with their case, unlike parameter names.
        if (words[0] == "parameter") {
            return words.size() == 3 && addParameter(words[1], words[2]);
        }
        const auto* kind = std::ranges::find(kStatementKinds, words[0], &StatementKind::keyword);
        if (kind == std::end(kStatementKinds) || words.size() != kind->valueCount + 1 ||
            statements.size() == kMaxStatements) {
            return false;
        }
        Statement statement{kind, {}};
        for (const std::string_view word : words.subspan(1)) {
            std::optional<Sum> sum = parseSum(word);
            if (!sum) {
                return false;
            }
            statement.values.push_back(std::move(*sum));
        }
        statements.push_back(std::move(statement));
        return true;
    }
};

ParametricModel::ParametricModel(std::unique_ptr<Definition> definition)
    : definition_(std::move(definition)) {}

// Defined here because Definition is incomplete in the header, and the unique_ptr needs the whole
// type to delete it.
ParametricModel::~ParametricModel() = default;

std::unique_ptr<ParametricModel> ParametricModel::fromBytes(std::span<const uint8_t> data) {
    // Stored data may be padded with zeros.
    while (!data.empty() && data.back() == 0) {
        data = data.first(data.size() - 1);
    }
    return fromText({reinterpret_cast<const char*>(data.data()), data.size()});
}

std::unique_ptr<ParametricModel> ParametricModel::fromText(std::string_view text) {
    if (text.size() > kMaxTextSize) {
        reportLibraryProblem("Parametric model: the text is too long");
        return nullptr;
    }
    const std::vector<std::string_view> heading{"korvex-model", "1"};
    auto definition = std::make_unique<Definition>();
    // The first round runs even for an empty text, which then fails the heading check instead of
    // passing as an empty model.
    for (int number = 1; number == 1 || !text.empty(); ++number) {
        const std::string_view line = text.substr(0, text.find('\n'));
        const std::vector<std::string_view> words = wordsOf(line);
        if (number == 1 ? words != heading : !words.empty() && !definition->addLine(words)) {
            reportLibraryProblem("Parametric model: cannot read line " + std::to_string(number));
            return nullptr;
        }
        // The added 1 drops the line break. The last line may have none, and the minimum keeps the
        // removal within the text.
        text.remove_prefix(std::min(text.size(), line.size() + 1));
    }
    // make_unique cannot reach the private constructor.
    return std::unique_ptr<ParametricModel>(new ParametricModel(std::move(definition)));
}

void ParametricModel::setParameters(std::string_view keyedText) {
    for (Parameter& parameter : definition_->parameters) {
        // The number is taken as given; evaluate is what keeps values beyond kMaxValue out of the
        // geometry.
        parameter.value =
            util_findKeyNumber(keyedText, parameter.name).value_or(parameter.defaultValue);
    }
}

std::optional<double> ParametricModel::parameter(std::string_view key) const {
    const std::optional<size_t> index = definition_->indexOf(key);
    return index ? std::optional(definition_->parameters[*index].value) : std::nullopt;
}

GeometryModel ParametricModel::evaluate() const {
    GeometryModel model;
    for (const Statement& statement : definition_->statements) {
        std::vector<double> values;
        for (const Sum& sum : statement.values) {
            values.push_back(definition_->valueOf(sum));
        }
        // Sums can outgrow the limit even when each number in the text is within it. NaN fails the
        // comparison too. Only the statement concerned is left out.
        if (std::ranges::all_of(values,
                                [](double value) { return std::abs(value) <= kMaxValue; })) {
            statement.kind->add(model, values);
        }
    }
    return model;
}
