#pragma once

/// For state that belongs to the module as a whole. The module may stay mapped when it is unloaded,
/// and must start afresh at the next load. Defined at file scope, beside the state, this has `drop`
/// called at each unload, in no certain order: `drop` must not rely on other such state.
struct UnloadStep {
    explicit UnloadStep(void (*drop)());
};

void runUnloadSteps();
