/*
 * Looks up values in a parsed XML document by path. `findElement` splits the path and descends
 * with `childOf`; the typed readers go through `readText` and `readTextTo`, which gather the text
 * with `takeText`. `walk` serves the visits of whole subtrees, for `forEachValue` and
 * `checkPaths`. A reader starts either from the document it shares or from a base element, and the
 * latter takes precedence once set.
 */
#include "api/xml_request.h"

#include <tinyxml2.h>

#include <algorithm>
#include <cmath>

#include "api/last_error.h"
#include "api/value_text.h"
#include "drawing/text/text_conversion.h"
#include "platform/windows/code_pages.h"
#include "platform/windows/text.h"

namespace {

using tinyxml2::XMLElement;
using tinyxml2::XMLNode;

constexpr std::string_view kRepeated = "[]";

const XMLElement* childOf(const XMLNode& parent, std::string_view name, int index,
                          bool ignoresCase) {
    // Without "[]" the index is dropped and the first match is taken, so one index can be passed
    // down a whole path.
    if (name.ends_with(kRepeated)) {
        name.remove_suffix(kRepeated.size());
    } else {
        index = 0;
    }
    for (auto* child = parent.FirstChildElement(); child; child = child->NextSiblingElement()) {
        const bool matches =
            name == child->Name() || (ignoresCase && win::equalsIgnoringCase(name, child->Name()));
        // The index goes down on matches alone, because the left side is tested first: with index
        // 2, two matches are passed over and the third is returned.
        if (matches && index-- <= 0) {
            return child;
        }
    }
    return nullptr;
}

/// The text from `node` up to the next element, which `node` then is. A comment does not end it.
std::optional<ustr> takeText(const XMLNode*& node) {
    // Stays empty when there is no text node, which callers tell apart from a text. Pieces on both
    // sides of a comment are joined.
    std::optional<ustr> text;
    for (; node && !node->ToElement(); node = node->NextSibling()) {
        if (node->ToText()) {
            text = text.value_or(u"") + narrowToUstr(node->Value());
        }
    }
    return text;
}

bool walk(const XMLElement& element, const ustr& prefix,
          const XmlRequestReader::ValueVisitor& visit) {
    const ustr path = prefix + u'/' + narrowToUstr(element.Name());
    // The loop has no step of its own: `takeText` moves `node` to the next element or to the end.
    // Text before and after a child element is therefore visited as two values with the same path.
    for (const XMLNode* node = element.FirstChild(); node;) {
        if (const XMLElement* child = node->ToElement()) {
            if (!walk(*child, path, visit)) {
                return false;
            }
            node = node->NextSibling();
        } else if (const std::optional<ustr> text = takeText(node); text && !visit(path, *text)) {
            return false;
        }
    }
    return true;
}

}  // namespace

std::optional<XmlRequestReader> XmlRequestReader::parse(std::u16string_view text) {
    // Entities are decoded, and blanks within a text are kept for `readTextTo`; indentation
    // between elements makes no text node, so `walk` does not report it.
    auto document = std::make_shared<tinyxml2::XMLDocument>(true, tinyxml2::PRESERVE_WHITESPACE);
    const bool isParsed = document->Parse(wideToAstr(text).c_str()) == tinyxml2::XML_SUCCESS;
    // The parser takes several roots, and all but the first would be lost without a word.
    if (!isParsed || document->FirstChildElement() != document->LastChildElement()) {
        setLastErrorText(ApiError::kBadXml, "XML not wellformed");
        return std::nullopt;
    }
    XmlRequestReader reader;
    reader.document_ = std::move(document);
    return reader;
}

// Null for a document without elements, such as a lone comment, which `parse` lets through;
// callers have to test for it.
const XMLElement* XmlRequestReader::root() const {
    return base_ ? base_ : document_->RootElement();
}

std::vector<XmlRequestReader> XmlRequestReader::childrenOfRoot() const {
    std::vector<XmlRequestReader> children;
    for (const Element* child = root() ? root()->FirstChildElement() : nullptr; child;
         child = child->NextSiblingElement()) {
        // The child gets a bare pointer and no share in the document, and the case setting must be
        // handed on or its lookups would be exact again.
        children.emplace_back(*child).ignoresCase_ = ignoresCase_;
    }
    return children;
}

ustr XmlRequestReader::readAttribute(const char* name) const {
    return narrowToUstr(astr(root() ? root()->Attribute(name) : nullptr));
}

bool XmlRequestReader::enterRoot(std::string_view name) {
    if (!root() || qm_wcsicmp(narrowToUstr(root()->Name()), narrowToUstr(name)) != 0) {
        setLastErrorText(ApiError::kBadXml, formatText("<%s> missing", name));
        return false;
    }
    base_ = root();
    return true;
}

const XMLElement* XmlRequestReader::findElement(std::string_view path, int index) const {
    const std::vector<ustr> names = api::splitPath(narrowToUstr(path));
    if (names.empty()) {
        return nullptr;
    }
    // With a base the first name is not compared at all. Further down, the same index applies to
    // each name with "[]": index 1 in "/A/B[]/C[]" is the second C of the second B.
    const Element* element =
        base_ ? base_ : childOf(*document_, wideToAstr(names.front()), 0, ignoresCase_);
    for (std::size_t depth = 1; element && depth < names.size(); ++depth) {
        element = childOf(*element, wideToAstr(names[depth]), index, ignoresCase_);
    }
    return element;
}

bool XmlRequestReader::hasElement(std::string_view path, int index) const {
    return findElement(path, index) != nullptr;
}

ustr XmlRequestReader::readText(std::string_view path, int index) const {
    ustr text;
    readTextTo(path, index, text);
    return win::trimmed(text);
}

bool XmlRequestReader::readTextTo(std::string_view path, int index, ustr& text) const {
    const Element* element = findElement(path, index);
    const XMLNode* node = element ? element->FirstChild() : nullptr;
    // If no text comes first, `node` now stands at the first child element, or is null when there
    // is none.
    std::optional<ustr> found = takeText(node);
    if (!found && node) {
        // An element in the place of a text reads as its name.
        found = narrowToUstr(node->Value());
    }
    text = found.value_or(u"");
    return found.has_value();
}

std::optional<double> XmlRequestReader::readDouble(std::string_view path, int index) const {
    const std::optional<double> number = api::scanNumber(readText(path, index));
    return number && std::isfinite(*number) ? number : std::nullopt;
}

std::optional<AcGePoint3d> XmlRequestReader::readPoint(std::string_view path, int index) const {
    const std::optional<AcGePoint3d> point = api::scanPoint(readText(path, index));
    return point && api::isWithinLimits(*point) ? point : std::nullopt;
}

std::optional<AcGeVector3d> XmlRequestReader::readVector(std::string_view path, int index) const {
    const std::optional<AcGePoint3d> point = readPoint(path, index);
    return point ? std::optional(point->asVector()) : std::nullopt;
}

bool XmlRequestReader::forEachValue(std::string_view path, const ValueVisitor& visit) const {
    const Element* element = findElement(path);
    // A missing element counts as a finished walk. The prefix is empty, so values below "/A/B" are
    // reported from "/B" on.
    return !element || walk(*element, {}, visit);
}

std::int32_t XmlRequestReader::checkPaths(std::span<const std::string_view> allowedPaths) const {
    if (root()) {
        // Only elements with a text reach the visitor, so an unknown but empty element goes
        // unnoticed. Returning false stops at the first path that is not allowed, which keeps that
        // one as the recorded error.
        walk(*root(), {}, [&](const ustr& path, const ustr&) {
            const bool allowed = std::ranges::any_of(allowedPaths, [&](std::string_view each) {
                return qm_wcsicmp(path, narrowToUstr(each)) == 0;
            });
            if (!allowed) {
                setUnhandledAttribute(path);
            }
            return allowed;
        });
    }
    // An error recorded earlier would be answered too, so the last error should be clear before
    // the call.
    return lastErrorCode();
}
