#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "platform/windows/ui/user.h"

/// Stands in for the user, and does something in the middle of the next dialog before he cancels.
/// Lines that are queued come first.
class Interruption : public win::User {
public:
    explicit Interruption(std::function<void()> action)
        : action_(std::move(action)), before_(win::setUser(this)) {}
    ~Interruption() override { win::setUser(before_); }

private:
    std::optional<std::string> peekScriptLine() override {
        if (const auto action = std::exchange(action_, nullptr)) {
            action();
        }
        return "press 2";
    }
    void takeScriptLine() override {}
    std::optional<std::string> ask(std::string_view) override { return std::nullopt; }
    void show(std::string_view) override {}
    void fail(std::string_view) override {}

    std::function<void()> action_;
    win::User* before_;
};
