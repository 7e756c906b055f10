#pragma once

#include <deque>
#include <optional>
#include <string>
#include <unordered_map>

#include "platform/host/database/types.h"
#include "platform/host/geometry/matrix.h"

/// Where a file shows in the outermost drawing. Two ways may lead to one place.
struct XrefPlace {
    AcDbObjectId layer;  ///< Of the outermost drawing's own reference, on which all of this hangs.
    /// Null, or the last record on the way that does not show just once in model space. What is
    /// nested in that has its place only within it.
    AcDbObjectId anchor;
    /// From where the file's insertion base lies to the outermost drawing, or to the anchor.
    AcGeMatrix3d placement;
};

/// A loaded drawing, the outermost one or what a reference shows.
struct ShownFile {
    std::string path;
    std::optional<XrefPlace> place;  ///< None while it is hidden.
    bool isNested = false;           ///< Another reference brings it.
    AcDbDatabase* content = nullptr;
};

/// The place of what `block` refers to, a record of the drawing `above`.
std::optional<XrefPlace> placeOfXref(AcDbObjectId block, const ShownFile& above);

/// The drawings that show together. They stay where they are while others are added.
class ShownFiles {
public:
    explicit ShownFiles(AcDbDatabase& outermost);

    void add(ShownFile file);
    /// Whether a nested file shows already wherever it would show. One that is hidden need only be
    /// there at all.
    bool cover(const ShownFile& nested) const;

    std::size_t size() const { return files_.size(); }
    const ShownFile& operator[](std::size_t index) const { return files_[index]; }

private:
    std::deque<ShownFile> files_;
    std::unordered_multimap<std::string, const ShownFile*> byPath_;  ///< In capitals.
};
