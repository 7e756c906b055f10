#pragma once

/// Prints on the host's command line; no line break is added. A long message is cut.
[[gnu::format(printf, 1, 2)]] void printLoaderMessage(const char* format, ...);

/// Goes before each message about a failure.
void beepTwice();
