#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "platform/host/geometry/point.h"
#include "platform/host/geometry/vector.h"
#include "platform/libraries/util/strings.h"

namespace tinyxml2 {
class XMLDocument;
class XMLElement;
}  // namespace tinyxml2

/// Finds values in one XML request by paths such as "/CreatePart/Part/Connection[]/ConnectedTo".
/// Names are exact until `ignoreCase`; `index` chooses the occurrence of each name that ends in
/// "[]". Comments are skipped.
class XmlRequestReader {
public:
    using Element = tinyxml2::XMLElement;
    /// Gets the path from the walk's first element down, as "/Part/System/ID", and the text as it
    /// stands. False ends the walk.
    using ValueVisitor = std::function<bool(const ustr& path, const ustr& text)>;

    /// Nothing, with the last error set, for a text that is no XML.
    static std::optional<XmlRequestReader> parse(std::u16string_view text);
    /// For a part of a request, which must outlive it. The first piece of a path stands for `base`.
    explicit XmlRequestReader(const Element& base) : base_(&base) {}

    /// Whether the root has this name, in any case; from then on it is the base of all paths.
    /// Otherwise the last error is set.
    bool enterRoot(std::string_view name);

    /// For a request that `checkPaths` has passed, which would else lose elements without a word.
    void ignoreCase() { ignoresCase_ = true; }

    /// A reader for each element below the root. This one must outlive them.
    std::vector<XmlRequestReader> childrenOfRoot() const;
    /// An XML attribute of the root; empty when there is none.
    ustr readAttribute(const char* name) const;

    const Element* findElement(std::string_view path, int index = 0) const;
    bool hasElement(std::string_view path, int index = 0) const;

    /// Trimmed; empty when there is none.
    ustr readText(std::string_view path, int index = 0) const;
    /// As it stands. False, with `text` emptied, when there is none.
    bool readTextTo(std::string_view path, int index, ustr& text) const;
    /// Nothing for what is missing, malformed or not finite, and for coordinates beyond the limit.
    std::optional<double> readDouble(std::string_view path, int index = 0) const;
    std::optional<AcGePoint3d> readPoint(std::string_view path, int index = 0) const;
    std::optional<AcGeVector3d> readVector(std::string_view path, int index = 0) const;

    /// Visits each text at or below the element of `path`, in document order. False when the
    /// visitor has ended the walk.
    bool forEachValue(std::string_view path, const ValueVisitor& visit) const;
    /// Records the first element with a text whose path, in any case, is not allowed. Answers the
    /// last error's code.
    std::int32_t checkPaths(std::span<const std::string_view> allowedPaths) const;

private:
    XmlRequestReader() = default;

    const Element* root() const;

    std::shared_ptr<const tinyxml2::XMLDocument> document_;
    const Element* base_ = nullptr;
    bool ignoresCase_ = false;
};
