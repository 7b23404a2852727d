/*
 * Turns a line that lacks outside data into a promise of its answer. The host's fetchers are
 * called one after the other, and a weather request without a place goes to the place fetcher
 * first and to the weather fetcher once the place is there. When the joined promises settle, the
 * values are read back and the line is evaluated again. The callbacks run later, so they own what
 * they need: the engine, the line and a reference to the weather fetcher.
 */
#include "fetch.h"

#include <algorithm>

#include "node-binding/json.h"
#include "node-binding/object.h"
#include "node-binding/promise.h"

namespace numbrain {
namespace {

using binding::failure;
using binding::from_js;
using binding::Js;
using binding::Reference;
using binding::Result;
using calculator::Json;
using calculator::UnansweredLine;
using calculator::WeatherRequest;

/// What the fetcher returns: a promise or the data itself.
Result<napi_value> ask(napi_env env, napi_value fetcher, const Json& question) {
  const napi_value argument = TRY(Js<Json>::write(env, question));
  const napi_value nothing = TRY(Js<void>::write(env));
  auto answer = binding::call(env, nothing, fetcher, {argument});
  // An exception thrown by the fetcher is taken out of the environment, since most Node-API calls
  // fail while one is pending. It travels on as a failure, so other requests can still be asked.
  if (!answer && answer.error().status == napi_pending_exception) {
    return binding::Failure(binding::take_exception(env));
  }
  return answer;
}

// Kept for the callback that runs after the place has arrived. By then a plain napi_value would no
// longer be valid, so the fetcher is held by a reference.
struct WeatherQuestion {
  WeatherRequest request;
  Reference fetcher;
};

/// Fetches the place, and with its position and time zone the weather.
Result<napi_value> ask_for_place_and_weather(napi_env env, const Fetchers& fetchers,
                                             const WeatherRequest& request) {
  const napi_value weather_fetcher = TRY(fetchers.weather->value());
  auto kept_fetcher = TRY(from_js<Reference>(env, weather_fetcher));
  const napi_value place_fetcher = TRY(fetchers.place->value());
  const napi_value place = TRY(ask(env, place_fetcher, place_question(request)));
  return binding::then(
      env, place,
      [question = binding::Once(WeatherQuestion{request, std::move(kept_fetcher)})](
          napi_env env, napi_value settled) mutable -> Result<napi_value> {
        const auto fetched = TRY(from_js<std::optional<Json>>(env, settled));
        const WeatherQuestion asked = TRY(question.take());
        const auto complete = complete_with_place(asked.request, fetched);
        if (!complete) return failure(complete.error());
        return ask(env, TRY(asked.fetcher.value()), request_to_json(*complete));
      });
}

Result<napi_value> fetch(napi_env env, const Fetchers& fetchers,
                         const calculator::ExternalRequest& request) {
  const auto* weather = std::get_if<WeatherRequest>(&request);
  if (weather && needs_place(*weather)) return ask_for_place_and_weather(env, fetchers, *weather);
  return ask(env, TRY(fetchers.serving(request)->value()), request_to_json(request));
}

/// The settled values, each of them JSON or nothing. More than were asked for have no meaning.
Result<std::vector<std::optional<Json>>> read_fetched(napi_env env, napi_value settled,
                                                      std::size_t asked) {
  const std::uint32_t length = TRY(binding::array_length(env, settled));
  std::vector<std::optional<Json>> fetched;
  // Of 3 values for 2 requests the third is ignored; with only 1 value the list is shorter than
  // the requests.
  for (std::uint32_t i = 0; i < std::min<std::size_t>(length, asked); ++i) {
    const napi_value element = TRY(binding::array_element(env, settled, i));
    fetched.push_back(TRY(from_js<std::optional<Json>>(env, element)));
  }
  return fetched;
}

}  // namespace

Result<napi_value> fetch_and_calculate(napi_env env, const Fetchers& fetchers,
                                       std::shared_ptr<Engine> engine, UnansweredLine line) {
  // A fetcher may have other lines calculated.
  const LineClock::Moment moment = engine->clock->moment();
  // Taken now, because the line is moved into the callback below.
  const std::size_t count = line.requests.size();
  std::vector<napi_value> promises;
  for (const auto& request : line.requests) {
    auto promise = fetch(env, fetchers, request);
    // Beside others a failure must not keep the rest from being fetched.
    if (!promise && count > 1) promise = rejected_promise(env, promise.error());
    // A single request that fails ends the call with its error at once. With two or more, the
    // failure has become a rejected promise by now and the loop goes on.
    promises.push_back(TRY(std::move(promise)));
  }

  const napi_value all_fetched = TRY(binding::join_promises(env, promises));
  return binding::then(
      env, all_fetched,
      [engine = std::move(engine), moment, count, waiting = binding::Once(std::move(line))](
          napi_env env, napi_value settled) mutable -> Result<napi_value> {
        const auto fetched = TRY(read_fetched(env, settled, count));
        const UnansweredLine line = TRY(waiting.take());
        // Other lines may have restarted the shared clock while this one waited. Without this step
        // "now" could differ between the first reading and this one.
        engine->clock->resume_line(moment);
        auto outcome = evaluate_with_fetched(engine->context, line, fetched);
        if (!outcome) return failure(outcome.error());
        return Js<std::string>::write(env, outcome_to_json(line.text, *std::move(outcome)));
      });
}

}  // namespace numbrain
