/*
 * Builds the order in one growing list: first the trees of the symbol tables, then those of the
 * block table and the named objects dictionary, and last whatever these did not reach. An id is
 * placed at most once, so an object that can be reached in two ways stays where it was met first.
 */
#include "platform/host/database/file/reading_order.h"

#include <algorithm>

#include "platform/host/database/entity.h"
#include "platform/host/database/internal/object_table.h"
#include "platform/host/database/tables/optional_tables.h"

namespace {

class ReadingOrder {
public:
    ReadingOrder(const std::vector<AcDbObjectId>& all, ErasedObjects erased) : erased_(erased) {
        if (!all.empty()) {
            const auto [lowest, highest] = std::ranges::minmax(all);
            lowestId_ = lowest.value();
            // One flag for each value in the span, gaps included: ids from 100 to 104 take five
            // flags, and 102 has index 2.
            placed_.resize(highest.value() - lowestId_ + 1);
        }
        order_.reserve(all.size());
    }

    /// The container, then its members, then theirs.
    void placeTree(AcDbObjectId root) {
        // The list is its own queue. A root with members A and B, where A holds C, gives root, A,
        // B, C. If the root is refused, next already equals the size and the loop ends at once.
        std::size_t next = order_.size();
        for (place(root); next < order_.size(); ++next) {
            const AcDbObject& object = *ObjectTable::peek(order_[next]);
            const HostAccess access(object);
            for (const AcDbObjectId member : object.memberIds()) {
                place(member);
            }
        }
    }

    /// The object, behind those of its owners that have no place yet.
    void placeWithOwners(AcDbObjectId id) {
        // Climbs until an owner is refused, usually because it has its place, then turns round
        // only the new part. Entity E in an unplaced block B is appended as E, B and becomes B, E.
        const std::size_t first = order_.size();
        while (place(id)) {
            id = ObjectTable::peek(id)->ownerId();
        }
        std::reverse(order_.begin() + first, order_.end());
    }

    std::vector<AcDbObjectId> take() { return std::move(order_); }

private:
    bool place(AcDbObjectId id) {
        // An id below the lowest wraps round to a huge index, so the one comparison with the size
        // refuses ids on both sides of the span.
        const std::size_t index = id.value() - lowestId_;
        if (index >= placed_.size() || placed_[index] || !ObjectTable::peek(id) ||
            (erased_ == ErasedObjects::kLeaveOut && id.isEffectivelyErased())) {
            return false;
        }
        placed_[index] = true;
        order_.push_back(id);
        return true;
    }

    ErasedObjects erased_;
    std::uint32_t lowestId_ = 0;
    std::vector<bool> placed_;
    std::vector<AcDbObjectId> order_;
};

}  // namespace

std::vector<AcDbObjectId> readingOrderOf(const AcDbDatabase& database, ErasedObjects erased) {
    const std::vector<AcDbObjectId>& all = database.objects().ids();
    ReadingOrder order(all, erased);
    for (const AcDbObjectId root :
         {database.regAppTableId(), database.linetypeTableId(), database.layerTableId(),
          database.textStyleTableId(), database.viewportTableId()}) {
        order.placeTree(root);
    }
    for (const OptionalTableKind& kind : optionalTableKinds()) {
        order.placeTree(optionalTableId(database, kind.table));
    }
    order.placeTree(database.blockTableId());
    order.placeTree(database.namedObjectsDictionaryId());
    for (const AcDbObjectId id : all) {
        order.placeWithOwners(id);
    }
    return order.take();
}
