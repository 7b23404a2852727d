// The class `Calculator` as JavaScript sees it.
#pragma once

#include <memory>

#include "engine.h"
#include "node-binding/class.h"
#include "options.h"

namespace numbrain {

/// What the host asks about: a text, a number or an object with the text as `expression`.
struct Request {
  std::optional<std::string> line;  // nothing when it was something else
};

class Calculator {
 public:
  static constexpr const char* kClassName = "Calculator";
  static constexpr napi_type_tag kTypeTag = {0x8e1f6c0b52d94a37, 0xb3a47d9e60f1c825};

  using Options = HostOptions;
  static binding::Result<std::unique_ptr<Calculator>> create(HostOptions options);

  binding::Result<std::string> build_profile(napi_env env);
  /// The answer as JSON text, or a promise of it when outside data must be fetched first.
  binding::Result<napi_value> calculate(napi_env env, Request request);
  /// What a line would have the fetchers asked.
  binding::Result<calculator::Json> external_fetchers(napi_env env, Request request);
  binding::Result<calculator::Json> stock_change(napi_env env, double current, double previous,
                                                 std::string currency);
  binding::Result<calculator::Json> supported_currencies(napi_env env);
  binding::Result<void> update_rates(napi_env env, HostRates rates);

 private:
  Calculator(Fetchers fetchers, std::shared_ptr<Engine> engine)
      : fetchers_(std::move(fetchers)), engine_(std::move(engine)) {}

  Fetchers fetchers_;
  std::shared_ptr<Engine> engine_;
};

}  // namespace numbrain

template <>
struct binding::Js<numbrain::Request> {
  static Result<numbrain::Request> read(napi_env env, napi_value value);
};
