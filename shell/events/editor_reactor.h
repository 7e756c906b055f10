#pragma once

/// While the module's reactor is attached, the product follows what the host does: its commands
/// and clones, and the opening, saving and closing of drawings.
void attachEditorReactor();
void detachEditorReactor();
