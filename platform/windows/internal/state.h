#pragma once

namespace win::internal {

/// The one object of a facility's state. It is made at first use and never destroyed, because
/// static constructors and destructors of modules call in at any time.
template <class State>
State& the() {
    static State& state = *new State;
    return state;
}

// Each facility's share of `reset`.
void resetBeeps();
void resetClock();
void resetCom();
void resetFiles();
void resetMouse();
void resetPaths();
void resetUser();
void resetWindows();

}  // namespace win::internal
