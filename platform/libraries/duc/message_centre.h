#pragma once

#include <memory>
#include <span>

#include "platform/libraries/util/strings.h"
#include "platform/windows/handles.h"

struct dwptype;

/// The log of messages about single objects.
namespace MsgCenter {

struct Message {
    int type = 0;
    ustr text;
    ustr command;                         ///< The host command that ran; empty for none.
    std::shared_ptr<const dwptype> part;  ///< Null for none.
};

/// Starts with an empty log.
void startDialog(HWND mainWindow);
/// Drops the log. Messages that come before the next start are not kept.
void stopDialog();

/// Empty when no command runs.
void setCurrentCommand(std::u16string_view name);
void post(int type, std::u16string_view text, const dwptype* part);

std::span<const Message> messages();

}  // namespace MsgCenter
