/*
 * Answers calls from JavaScript: a request is read into a line of text, the line is evaluated and
 * the outcome is written as JSON. A line that can't be answered is searched for requests for
 * outside data, and if the host's fetchers can serve them, the answer comes later as a promise.
 * The methods share one engine, whose clock must be started anew before a line is read, so that
 * its words agree on the time.
 */
#include "calculator.h"

#include "fetch.h"
#include "node-binding/json.h"

namespace numbrain {
namespace {

using binding::failure;
using binding::Js;
using binding::Result;
using calculator::Json;

Result<std::string> line_of(Request request) {
  if (!request.line) return failure("Invalid expression request");
  return *std::move(request.line);
}

}  // namespace

Result<std::unique_ptr<Calculator>> Calculator::create(HostOptions options) {
  std::vector<calculator::WeatherFunction> unsupported;
  for (const std::string& name : options.unsupported_weather_functions) {
    const auto function = calculator::weather_function_from_name(name);
    if (!function) return failure("Unknown weather function " + name);
    unsupported.push_back(*function);
  }
  // The config and the engine get the same clock, so start_line on the engine's clock also resets
  // the time that evaluation sees.
  auto clock = std::make_shared<LineClock>();
  auto config = make_config(options.calculation, clock);
  if (!config) return failure(config.error());
  calculator::EvaluationContext context(*std::move(config), std::move(unsupported));
  auto engine = std::make_shared<Engine>(std::move(context), std::move(clock));
  // make_unique can't reach the private constructor.
  return std::unique_ptr<Calculator>(
      new Calculator(std::move(options.fetchers), std::move(engine)));
}

Result<std::string> Calculator::build_profile(napi_env) { return "release"; }

Result<napi_value> Calculator::calculate(napi_env env, Request request) {
  const std::string line = TRY(line_of(std::move(request)));
  const calculator::EvaluationContext& context = engine_->context;
  engine_->clock->start_line();
  auto outcome = evaluate_request(context.config(), line);
  if (outcome) return Js<std::string>::write(env, outcome_to_json(line, *std::move(outcome)));

  calculator::UnansweredLine unanswered{line, outcome.error().message(), {}};
  // Without fetchers the list of requests stays empty, and the caller gets the evaluation's own
  // error.
  if (fetchers_.any()) unanswered.requests = external_requests(context, line, true).requests;
  if (unanswered.requests.empty() || !fetchers_.can_serve(unanswered.requests)) {
    return failure(unanswered.error);
  }
  return fetch_and_calculate(env, fetchers_, engine_, std::move(unanswered));
}

Result<Json> Calculator::external_fetchers(napi_env, Request request) {
  const std::string line = TRY(line_of(std::move(request)));
  engine_->clock->start_line();
  auto [requests, tokens] = external_requests(engine_->context, line, false);
  Json questions = Json::array();
  // When the fetchers can't serve the requests, the list is empty and the tokens are left out as
  // well.
  if (!fetchers_.can_serve(requests)) return Json{{"requests", questions}};
  for (const auto& needed : requests) {
    const auto* weather = std::get_if<calculator::WeatherRequest>(&needed);
    // Weather without a known place takes two entries, the place first, in the order in which
    // fetch_and_calculate asks for them.
    if (weather && needs_place(*weather)) questions.push_back(place_question(*weather));
    questions.push_back(request_to_json(needed));
  }
  Json result = {{"requests", std::move(questions)}};
  if (tokens) result["tokens"] = highlights_to_json(*tokens);
  return result;
}

Result<Json> Calculator::stock_change(napi_env, double current, double previous,
                                      std::string currency) {
  const auto now = calculator::price_from_f64(current);
  const auto before = calculator::price_from_f64(previous);
  // A price that can't be converted makes the answer JSON null, not an error.
  if (!now || !before) return nullptr;
  return stock_change_direction(*now, *before, currency, engine_->context.config());
}

Result<Json> Calculator::supported_currencies(napi_env) {
  return Json{{"crypto", calculator::crypto_currencies()}, {"fiat", calculator::fiat_currencies()}};
}

Result<void> Calculator::update_rates(napi_env, HostRates rates) {
  calculator::CurrencyRates usable = calculator::rates_from_host(rates);
  // Without a usable rate the earlier rates stay in force.
  if (usable.empty()) return {};
  // Lines still waiting for fetched data share this engine, so they are finished with the new
  // rates.
  engine_->context.update_rates(complete_currency_rates(std::move(usable)));
  return {};
}

}  // namespace numbrain

namespace binding {

Result<numbrain::Request> Js<numbrain::Request>::read(napi_env env, napi_value value) {
  const napi_valuetype type = TRY(type_of(env, value));
  // The text replaces the BigInt in value, while type still says bigint; that is why the next test
  // accepts both. 10n is read as the line "10".
  if (type == napi_bigint) {  // of any size
    TRY(check(napi_coerce_to_string(env, value, &value), "Failed to write a BigInt as text"));
  }
  if (type == napi_string || type == napi_bigint) {
    return numbrain::Request{TRY(from_js<std::string>(env, value))};
  }
  const auto request = TRY(from_js<nlohmann::json>(env, value));
  if (request.is_number()) return numbrain::Request{calculator::write_json(request)};
  if (request.is_object() && request.contains("expression") && request["expression"].is_string()) {
    return numbrain::Request{request["expression"].get<std::string>()};
  }
  // Not a failure yet: the empty request makes line_of report an invalid expression.
  return numbrain::Request();
}

}  // namespace binding
