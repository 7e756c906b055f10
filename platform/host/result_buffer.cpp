/*
 * Makes, fills and releases chains of result buffers, in which the type of a buffer decides what
 * its value is. One table of types serves both ends: filling uses it to accept or refuse a value,
 * and releasing to tell which buffers own a string. The builder appends at the end and owns the
 * chain until `take` hands it over.
 */
#include "platform/host/result_buffer.h"

#include <cstdlib>
#include <new>

namespace {

struct TypeRange {
    int first;
    int last;
    ResultKind kind;
};

// The first range that fits counts. Types in the gaps, such as 1004, have the kind None.
constexpr TypeRange kTypeRanges[] = {
    // DXF groups, and the operators of selection filters
    {-4, -4, ResultKind::Text},
    {-2, -1, ResultKind::Name},
    {0, 9, ResultKind::Text},
    {10, 18, ResultKind::Point},
    {38, 59, ResultKind::Real},
    {60, 79, ResultKind::Short},
    {90, 99, ResultKind::Long},
    {100, 102, ResultKind::Text},
    {210, 210, ResultKind::Point},
    {270, 299, ResultKind::Short},
    {330, 369, ResultKind::Name},
    {370, 389, ResultKind::Short},
    {410, 419, ResultKind::Text},
    // Extended data
    {1000, 1003, ResultKind::Text},
    {1005, 1005, ResultKind::Text},
    {1010, 1013, ResultKind::Point},
    {1040, 1042, ResultKind::Real},
    {1070, 1070, ResultKind::Short},
    {1071, 1071, ResultKind::Long},
    // The editor's types
    {RTREAL, RTREAL, ResultKind::Real},
    {RTPOINT, RTPOINT, ResultKind::Point},
    {RTSHORT, RTSHORT, ResultKind::Short},
    {RTSTR, RTSTR, ResultKind::Text},
    {RTENAME, RTENAME, ResultKind::Name},
    {RT3DPOINT, RT3DPOINT, ResultKind::Point},
    {RTLONG, RTLONG, ResultKind::Long},
};

void* zeroedMemory(std::size_t size) {
    // The zeros matter: they give a new buffer its null `rbnext` and a copied string its final
    // null. What comes from here is released with `free`.
    void* memory = std::calloc(1, size);
    if (!memory) {
        throw std::bad_alloc();
    }
    return memory;
}

/// Puts a value into a buffer; false when the buffer's type holds something else.
struct Filler {
    resbuf& buffer;
    ResultKind kind;

    bool operator()(int value) const {
        if (kind == ResultKind::Short) {
            buffer.resval.rint = static_cast<std::int16_t>(value);
            // Compared after storing, to refuse what 16 bits cannot hold: 40000 would come back as
            // -25536.
            return buffer.resval.rint == value;
        }
        if (kind == ResultKind::Long) {
            buffer.resval.rlong = value;
            return true;
        }
        // A type without a value accepts an integer and stores nothing. For a Real the integer is
        // converted, and the remaining kinds refuse it.
        return kind == ResultKind::None || (*this)(static_cast<double>(value));
    }
    bool operator()(double value) const {
        if (kind == ResultKind::Real) {
            buffer.resval.rreal = value;
        }
        return kind == ResultKind::Real;
    }
    bool operator()(const std::string& text) const {
        if (kind == ResultKind::Text) {
            buffer.resval.rstring = acutNewString(text);
        }
        return kind == ResultKind::Text;
    }
    bool operator()(const AcGePoint2d& point) const {
        return (*this)(AcGePoint3d(point.x, point.y, 0));
    }
    bool operator()(const AcGePoint3d& point) const {
        if (kind == ResultKind::Point) {
            buffer.resval.rpoint[0] = point.x;
            buffer.resval.rpoint[1] = point.y;
            buffer.resval.rpoint[2] = point.z;
        }
        return kind == ResultKind::Point;
    }
    bool operator()(AcDbObjectId id) const {
        if (kind == ResultKind::Name) {
            buffer.resval.rlname[0] = id.value();
        }
        return kind == ResultKind::Name;
    }
};

}  // namespace

ResultKind resultKindOf(int type) {
    for (const TypeRange& range : kTypeRanges) {
        if (type >= range.first && type <= range.last) {
            return range.kind;
        }
    }
    return ResultKind::None;
}

resbuf* acutNewRb(int type) {
    auto* buffer = static_cast<resbuf*>(zeroedMemory(sizeof(resbuf)));
    buffer->restype = static_cast<std::int16_t>(type);
    return buffer;
}

int acutRelRb(resbuf* chain) {
    while (chain) {
        // Read now, because the link goes with the buffer.
        resbuf* next = chain->rbnext;
        // Ownership follows from the type, so `restype` must not change once a buffer is filled. A
        // text that was never set is null, which `free` accepts.
        if (resultKindOf(chain->restype) == ResultKind::Text) {
            std::free(chain->resval.rstring);
        }
        std::free(chain);
        chain = next;
    }
    return RTNORM;
}

char* acutNewString(std::string_view text) {
    auto* copy = static_cast<char*>(zeroedMemory(text.size() + 1));
    text.copy(copy, text.size());
    return copy;
}

// Null when a value does not fit its type, and also for an empty list, which has no first buffer.
ResultChain acutBuildList(std::initializer_list<ResultValue> values) {
    ResultChainBuilder builder;
    for (const ResultValue& value : values) {
        if (!builder.add(value)) {
            return nullptr;
        }
    }
    return builder.take();
}

bool ResultChainBuilder::add(const ResultValue& value) {
    // Filled apart from the chain, so that a refused value leaves the chain as it was.
    resbuf filled{};
    if (!std::visit(Filler{filled, resultKindOf(value.type)}, value.value)) {
        return false;
    }
    // Only the value is copied, which keeps the type and link of the new buffer. A string goes
    // along as a pointer and belongs to the chain from here on.
    addEmpty(value.type).resval = filled.resval;
    return true;
}

resbuf& ResultChainBuilder::addEmpty(int type) {
    resbuf* buffer = acutNewRb(type);
    if (last_) {
        last_->rbnext = buffer;
    } else {
        first_.reset(buffer);
    }
    last_ = buffer;
    return *buffer;
}

ResultChain ResultChainBuilder::take() {
    // It points into the chain that is given away; cleared, it makes the next value start a new
    // one.
    last_ = nullptr;
    return std::move(first_);
}
