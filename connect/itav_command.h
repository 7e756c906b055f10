#pragma once

/// ITAV calls one export of the programming interface, as any sibling module would, with arguments
/// from the script: `ITAV [kept=]Export argument...`. See docs/interface.md.
void itavCommand();
