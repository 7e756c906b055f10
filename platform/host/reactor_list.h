#pragma once

#include <algorithm>
#include <cstddef>
#include <vector>

/// Listeners in the order of adding. They may be added and removed during a notification: one that
/// is removed hears no more, one that is added hears the next. The list owns none of them.
template <class Reactor>
class ReactorList {
public:
    /// Both answer false, and do nothing, when there is nothing to do.
    bool add(Reactor* reactor) {
        if (!reactor || contains(reactor)) {
            return false;
        }
        reactors_.push_back(reactor);
        return true;
    }
    bool remove(const Reactor* reactor) {
        return removeIf([reactor](const Reactor& each) { return &each == reactor; }) > 0;
    }

    template <class Test>
    std::size_t removeIf(Test test) {
        std::size_t removed = 0;
        for (Reactor*& reactor : reactors_) {
            if (reactor && test(*reactor)) {
                reactor = nullptr;
                ++removed;
            }
        }
        closeGaps();
        return removed;
    }

    bool contains(const Reactor* reactor) const {
        return reactor && std::find(reactors_.begin(), reactors_.end(), reactor) != reactors_.end();
    }
    bool empty() const { return reactors_.empty(); }

    /// `call` must not throw: where it enters a module it does so behind the barrier.
    template <class Call>
    void notify(Call call) {
        ++depth_;
        for (std::size_t index = 0, count = reactors_.size(); index < count; ++index) {
            if (Reactor* reactor = reactors_[index]) {
                call(*reactor);
            }
        }
        --depth_;
        closeGaps();
    }

private:
    void closeGaps() {
        if (depth_ == 0) {
            std::erase(reactors_, nullptr);
        }
    }

    std::vector<Reactor*> reactors_;
    int depth_ = 0;
};
