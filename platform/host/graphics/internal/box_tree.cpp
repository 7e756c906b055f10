/*
 * Keeps numbered boxes in an R-tree of Boost and finds those that meet a given box. Heights are
 * dropped on the way in, for entries and queries alike, so boxes far apart in Z still meet.
 */
#include "platform/host/graphics/internal/box_tree.h"

// The only file that sees Boost.Geometry, which is slow to compile.
#define BOOST_ALLOW_DEPRECATED_HEADERS
#include <boost/geometry.hpp>
#include <boost/geometry/index/rtree.hpp>

namespace {

namespace geometry = boost::geometry;

using Corner = geometry::model::point<double, 2, geometry::cs::cartesian>;
using Box = geometry::model::box<Corner>;
using Value = std::pair<Box, std::uint32_t>;

// The most entries a node holds before it is split.
constexpr std::size_t kEntriesPerNode = 16;

Box flat(const AcDbExtents& box) {
    return {{box.minPoint().x, box.minPoint().y}, {box.maxPoint().x, box.maxPoint().y}};
}

}  // namespace

struct BoxTree::Tree : geometry::index::rtree<Value, geometry::index::quadratic<kEntriesPerNode>> {
    using rtree::rtree;
};

BoxTree::BoxTree(const std::vector<Entry>& entries) {
    std::vector<Value> values;
    values.reserve(entries.size());
    for (const Entry& entry : entries) {
        values.emplace_back(flat(entry.box), entry.number);
    }
    // Given all values at once, Boost packs the tree, which is quicker than inserting them singly.
    tree_ = std::make_unique<Tree>(values);
}

// Defined here because unique_ptr needs the complete Tree to delete it.
BoxTree::~BoxTree() = default;

void BoxTree::insert(const Entry& entry) {
    tree_->insert(Value(flat(entry.box), entry.number));
}

void BoxTree::remove(const Entry& entry) {
    // Boost looks for an equal pair of box and number; with another box the entry stays.
    tree_->remove(Value(flat(entry.box), entry.number));
}

std::vector<std::uint32_t> BoxTree::meeting(const AcDbExtents& box) const {
    std::vector<Value> values;
    // Boxes that only share a border count as meeting.
    tree_->query(geometry::index::intersects(flat(box)), std::back_inserter(values));
    std::vector<std::uint32_t> numbers;
    numbers.reserve(values.size());
    for (const Value& value : values) {
        numbers.push_back(value.second);
    }
    return numbers;
}
