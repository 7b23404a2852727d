// The options with which the host makes a calculator.
#pragma once

#include <optional>
#include <span>

#include "context/calculator_options.h"
#include "context/evaluation_context.h"
#include "live/external_request.h"
#include "node-binding/enumeration.h"
#include "node-binding/reference.h"

namespace numbrain {

/// The host's functions that bring outside data, as far as it has given them.
struct Fetchers {
  std::optional<binding::Reference> travel_time;
  std::optional<binding::Reference> flight;
  std::optional<binding::Reference> place;
  std::optional<binding::Reference> weather;
  std::optional<binding::Reference> historical_rate;
  std::optional<binding::Reference> stock;

  const std::optional<binding::Reference>& serving(
      const calculator::ExternalRequest& request) const;
  bool any() const;
  /// All or none: a line isn't answered with a part of its data.
  bool can_serve(std::span<const calculator::ExternalRequest> requests) const;
};

struct HostOptions {
  Fetchers fetchers;
  std::vector<std::string> unsupported_weather_functions;
  calculator::CalculatorOptions calculation;
};

/// In the order of `calculator::InputMode`.
extern const binding::Enumeration kInputModes;

using calculator::HostRates;

}  // namespace numbrain

template <>
struct binding::Js<numbrain::HostOptions> {
  static Result<numbrain::HostOptions> read(napi_env env, napi_value value);
};
