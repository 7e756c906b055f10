#pragma once

// The COM server. While it is loaded, its two classes can be created; their objects have identity
// and reference count, and nothing else. The DWORD "RegisterComClasses" = 0 under the user's key
// "SOFTWARE\Saldera\Korvex" makes it register neither.

#include "platform/windows/com.h"

struct ComServerClass {
    const char* progId;
    CLSID classId;
};

inline constexpr ComServerClass kComServerClasses[] = {
    {"ZirnComSrv.Drawing",
     {{0x3A, 0x6E, 0x1F, 0xB2, 0x84, 0x5C, 0xD7, 0x41, 0x9B, 0x02, 0x7E, 0xA5, 0x13, 0xC8, 0x6D,
       0x01}}},
    {"ZirnComSrv.Korvex",
     {{0x3A, 0x6E, 0x1F, 0xB2, 0x84, 0x5C, 0xD7, 0x41, 0x9B, 0x02, 0x7E, 0xA5, 0x13, 0xC8, 0x6D,
       0x02}}},
};
