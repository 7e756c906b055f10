/*
 * Feeds a fixed list of items to the command runner as if they were typed. The loop takes an item
 * as a command name, and the command then draws its answers from the same source, so the next name
 * is the first item that it left over.
 */
#include "platform/host/editor/command_call.h"

#include "platform/host/editor/command_line.h"
#include "platform/host/editor/internal/command_runner.h"
#include "platform/host/editor/internal/editor_state.h"
#include "platform/host/editor/internal/input_source.h"
#include "platform/host/editor/internal/typed_values.h"

#include <utility>

namespace {

class ItemInput : public InputSource {
public:
    explicit ItemInput(std::vector<CommandItem> items) : items_(std::move(items)) {}

    std::optional<CommandItem> answer(std::string_view prompt, AnswerExtent) override {
        // To a running command this means a cancel; to the loop below it is the normal end.
        if (next_ == items_.size()) {
            return std::nullopt;
        }
        echoAnswer(prompt, typedText(items_[next_]));
        return items_[next_++];
    }

    void reject(std::string_view reason) override { printLine(std::string(reason) + "."); }

private:
    std::vector<CommandItem> items_;
    std::size_t next_ = 0;
};

}  // namespace

int acedCommandItems(std::vector<CommandItem> items) {
    ItemInput input(std::move(items));
    const ScopedInput scope(input);
    while (const auto item = input.answer(kCommandPrompt, AnswerExtent::kWord)) {
        const std::string name = typedText(*item);
        // An empty item between commands runs nothing and does not end the list.
        const CommandOutcome outcome = name.empty() ? CommandOutcome::kEnded : runCommand(name);
        if (outcome != CommandOutcome::kEnded) {
            return outcome == CommandOutcome::kCancelled ? RTCAN : RTERROR;
        }
    }
    return RTNORM;
}
