// Lines that need outside data: the host's fetchers are asked, and the line is read once more with
// what they brought.
#pragma once

#include <memory>

#include "engine.h"
#include "live/fetching.h"
#include "options.h"

namespace numbrain {

/// A promise of the answer's JSON text. The fetchers must be able to serve the line's requests;
/// they are called at once, one after the other.
binding::Result<napi_value> fetch_and_calculate(napi_env env, const Fetchers& fetchers,
                                                std::shared_ptr<Engine> engine,
                                                calculator::UnansweredLine line);

}  // namespace numbrain
