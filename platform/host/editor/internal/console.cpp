#include "platform/host/editor/internal/console.h"

#include "platform/host/editor/internal/editor_state.h"

#include <algorithm>
#include <utility>

void Console::print(std::string_view text) {
    const std::lock_guard lock(mutex_);
    write(printed_, text);
}

void Console::printLine(std::string_view text) {
    const std::lock_guard lock(mutex_);
    write(printed_, isAtLineStart_ ? "" : "\n");
    write(printed_, text);
    write(printed_, "\n");
}

void Console::showPrompt(std::string_view prompt) {
    const std::lock_guard lock(mutex_);
    beginPrompt(prompt);
    isAtLineStart_ = true;  // The terminal echoes the Enter.
}

void Console::showAnswer(std::string_view prompt, std::string_view answer) {
    const std::lock_guard lock(mutex_);
    beginPrompt(prompt);
    write(prompts_, answer);
    write(prompts_, "\n");
}

std::string Console::takePrinted() {
    const std::lock_guard lock(mutex_);
    isAtLineStart_ |= !stream_;
    return std::exchange(printed_, {});
}

std::string Console::takePrompts() {
    const std::lock_guard lock(mutex_);
    return std::exchange(prompts_, {});
}

void Console::beginPrompt(std::string_view prompt) {
    prompt.remove_prefix(std::min(prompt.find_first_not_of("\r\n"), prompt.size()));
    write(printed_, isAtLineStart_ || !stream_ ? "" : "\n");
    write(prompts_, prompt);
}

void Console::write(std::string& kept, std::string_view text) {
    if (text.empty()) {
        return;
    }
    if (stream_) {
        std::fwrite(text.data(), 1, text.size(), stream_);
        std::fflush(stream_);
    } else {
        kept += text;
    }
    if (stream_ || &kept == &printed_) {
        isAtLineStart_ = text.ends_with('\n');
    }
}

void echoAnswer(std::string_view prompt, std::string_view answer) {
    if (editorState().commandEcho != 0) {
        editorState().console.showAnswer(prompt, answer);
    }
}
