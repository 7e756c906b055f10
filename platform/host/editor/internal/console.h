#pragma once

#include <cstdio>
#include <mutex>
#include <string>
#include <string_view>

constexpr std::string_view kCommandPrompt = "Command: ";

/// The text window. It keeps what it is given until it is connected to a stream. Any thread may
/// print, since the modules' log is echoed here.
class Console {
public:
    void connectTo(std::FILE* stream) { stream_ = stream; }

    void print(std::string_view text);
    void printLine(std::string_view text);

    /// Begins a line with the prompt, for somebody to type behind it.
    void showPrompt(std::string_view prompt);
    /// Shows a prompt with the answer that nobody had to type.
    void showAnswer(std::string_view prompt, std::string_view answer);

    /// What was printed since the last call, without prompts and answers.
    std::string takePrinted();
    /// The prompts and answers since the last call.
    std::string takePrompts();

private:
    void write(std::string& kept, std::string_view text);
    void beginPrompt(std::string_view prompt);

    std::mutex mutex_;
    std::FILE* stream_ = nullptr;
    bool isAtLineStart_ = true;
    std::string printed_;
    std::string prompts_;
};

/// Shows prompt and answer unless CMDECHO is 0.
void echoAnswer(std::string_view prompt, std::string_view answer);
