/*
 * Keeps one shared log, which `post` fills only between `startDialog` and `stopDialog`.
 */
#include "platform/libraries/duc/message_centre.h"

#include <vector>

#include "platform/libraries/duc/internal/library.h"

namespace MsgCenter {
namespace {

struct State {
    bool running = false;
    ustr command;
    std::vector<Message> log;
} state;

}  // namespace

void startDialog(HWND /*mainWindow*/) {
    enterDucCall("MsgCenter::startDialog");
    // A fresh state also forgets the current command.
    state = {.running = true};
}

void stopDialog() {
    enterDucCall("MsgCenter::stopDialog");
    state = {};
}

void setCurrentCommand(std::u16string_view name) {
    state.command = name;
}

void post(int type, std::u16string_view text, const dwptype* part) {
    enterDucCall("MsgCenter::post");
    if (state.running) {
        // The message holds its own copy, so the caller's part may go.
        state.log.push_back({type, text, state.command, part ? keepRecord(*part) : nullptr});
    }
}

std::span<const Message> messages() {
    // The view ends with the next post, start or stop.
    return state.log;
}

}  // namespace MsgCenter
