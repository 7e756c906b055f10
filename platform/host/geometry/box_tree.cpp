#include "platform/host/geometry/box_tree.h"

// The only file that sees Boost.Geometry, which is slow to compile.
#define BOOST_ALLOW_DEPRECATED_HEADERS
#include <boost/geometry.hpp>
#include <boost/geometry/index/rtree.hpp>

namespace {

namespace geometry = boost::geometry;

using Corner = geometry::model::point<double, 3, geometry::cs::cartesian>;
using Box = geometry::model::box<Corner>;
using Value = std::pair<Box, std::uint32_t>;

constexpr std::size_t kEntriesPerNode = 16;

Box toBox(const AcDbExtents& box, BoxTree::Axes axes) {
    // In the plane all boxes have the same height, and not none: the tree is split by volumes.
    const bool flat = axes == BoxTree::Axes::kXY;
    const AcGePoint3d low = box.minPoint();
    const AcGePoint3d high = box.maxPoint();
    return {{low.x, low.y, flat ? 0.0 : low.z}, {high.x, high.y, flat ? 1.0 : high.z}};
}

}  // namespace

struct BoxTree::Tree : geometry::index::rtree<Value, geometry::index::quadratic<kEntriesPerNode>> {
    using rtree::rtree;
};

BoxTree::BoxTree(const std::vector<Entry>& entries, Axes axes) : axes_(axes) {
    std::vector<Value> values;
    values.reserve(entries.size());
    for (const Entry& entry : entries) {
        values.emplace_back(toBox(entry.box, axes_), entry.number);
    }
    tree_ = std::make_unique<Tree>(values);
}

BoxTree::~BoxTree() = default;

void BoxTree::insert(const Entry& entry) {
    tree_->insert(Value(toBox(entry.box, axes_), entry.number));
}

void BoxTree::remove(const Entry& entry) {
    tree_->remove(Value(toBox(entry.box, axes_), entry.number));
}

std::vector<std::uint32_t> BoxTree::meeting(const AcDbExtents& box) const {
    std::vector<Value> values;
    tree_->query(geometry::index::intersects(toBox(box, axes_)), std::back_inserter(values));
    std::vector<std::uint32_t> numbers;
    numbers.reserve(values.size());
    for (const Value& value : values) {
        numbers.push_back(value.second);
    }
    return numbers;
}
