#pragma once

// What the flat exports share: those that take plain arguments and leave the last error alone.

#include <functional>
#include <string_view>

#include "platform/libraries/util/strings.h"
#include "platform/records/interface_records.h"

namespace api {

/// Does the work behind a barrier, with the working drawing's project open. False when it has
/// thrown, a processor fault included.
bool runFlat(const std::function<void()>& work);

/// The whole body of a flat export: what the work answers, or `failure` when it throws.
template <class Result, class Work>
Result runFlat(Result failure, const Work& work) {
    Result result = failure;
    runFlat([&] { result = work(); });
    return result;
}

/// The same for a `prj_`, `ri_` or `dwg_` function, whose work gets what `needed` points to.
template <class Needed, class Work>
int runFlatOn(Needed* needed, const Work& work) {
    return runFlat(InterfaceResult::kFailed,
                   [&] { return needed ? work(*needed) : InterfaceResult::kFailed; });
}

/// The narrow texts that callers hand in are ANSI.
inline ustr callersText(std::string_view ansi) {
    return ustr::from8bit(ansi, CodePage8::kAnsi);
}

}  // namespace api
