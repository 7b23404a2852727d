// Runs tables of lines through the whole calculator: run_cases [file.jsonl ...] [part of an input].
//
// Each row of a table is one JSON object:
//   input     the line
//   options   as the JavaScript Calculator takes them, and
//             now       the clock, else 2026-06-10T12:00:00Z
//             timeZone  the system's zone, else UTC
//             fetch     what the host's fetchers answer, call by call; without it there are none
//   expect    description, type, error  exactly
//             json_prefix               how the JSON text begins
//             result, metadata, tokens, requests (what the fetchers were asked)
//                                       objects may have more members than are listed here
#include <algorithm>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <memory>

#include <absl/time/time.h>

#include "context/calculator_options.h"
#include "engine/engine.h"
#include "live/fetching.h"

namespace calculator {
namespace {

/// An option that is not given stays as it is.
template <class T>
void read(const Json& options, const char* name, T& target) {
  if (options.contains(name)) target = options[name].get<T>();
}
template <class T>
void read(const Json& options, const char* name, std::optional<T>& target) {
  if (options.contains(name)) target = options[name].get<T>();
}

LocaleProfileOptions read_profile(const Json& options) {
  LocaleProfileOptions profile;
  read(options, "decimalSeparator", profile.decimal_separator);
  read(options, "groupingSeparator", profile.grouping_separator);
  read(options, "inputGroupingSeparators", profile.input_grouping_separators);
  read(options, "primaryGroupingSize", profile.primary_grouping_size);
  read(options, "secondaryGroupingSize", profile.secondary_grouping_size);
  read(options, "minimumGroupingDigits", profile.minimum_grouping_digits);
  read(options, "dateStyle", profile.date_style);
  read(options, "hourCycle", profile.hour_cycle);
  read(options, "monthNames", profile.month_names);
  read(options, "weekdayNames", profile.weekday_names);
  read(options, "presentation", profile.presentation);
  return profile;
}

InputMode read_input_mode(const Json& options) {
  const std::string mode = options.value("inputMode", "calculator");
  if (mode == "calculator") return InputMode::Calculator;
  if (mode == "datePicker") return InputMode::DatePicker;
  if (mode == "durationPicker") return InputMode::DurationPicker;
  if (mode == "color") return InputMode::Color;
  throw std::runtime_error("no such inputMode: " + mode);
}

std::shared_ptr<const Clock> read_clock(const Json& options) {
  const std::string now = options.value("now", "2026-06-10T12:00:00Z");
  const std::string zone_name = options.value("timeZone", "UTC");
  absl::Time instant;
  std::string error;
  if (!absl::ParseTime(absl::RFC3339_full, now, &instant, &error)) throw std::runtime_error(error);
  // UTC is there without the database.
  const auto zone = zone_name == "UTC" ? TimeZone() : TimeZone::named(zone_name);
  if (!zone) throw std::runtime_error("no such timeZone: " + zone_name);
  return std::make_shared<FixedClock>(instant, *zone);
}

EvaluationContext read_context(const Json& options) {
  CalculatorOptions given;
  given.locale = options.value("locale", "en-US");
  given.input_mode = read_input_mode(options);
  given.has_stock_fetcher = options.contains("fetch");
  if (options.contains("rates")) {
    for (const auto& [code, rate] : options["rates"].items()) given.rates[code] = rate;
  }
  read(options, "remToPxRate", given.rem_to_px_rate);
  read(options, "workHoursPerDay", given.work_hours_per_day);
  read(options, "decimalSeparator", given.decimal_separator);
  read(options, "groupingSeparator", given.grouping_separator);
  read(options, "colorDetection", given.color_detection);
  if (options.contains("localeProfile")) {
    given.locale_profile = read_profile(options["localeProfile"]);
  }
  std::vector<WeatherFunction> unsupported;
  for (const std::string name : options.value("unsupportedWeatherFunctions", Json::array())) {
    unsupported.push_back(weather_function_from_name(name).value());
  }
  auto config = make_config(given, read_clock(options));
  if (!config) throw std::runtime_error(config.error());
  return EvaluationContext(*std::move(config), std::move(unsupported));
}

/// Answers each question with the next row of `fetch`, and keeps the questions.
class Fetchers {
 public:
  explicit Fetchers(const Json& answers) : answers_(answers) {}

  std::optional<Json> ask(Json question) {
    const std::size_t call = questions_.size();
    questions_.push_back(std::move(question));
    if (call >= answers_.size() || answers_[call].is_null()) return std::nullopt;
    return answers_[call];
  }
  const Json& questions() const { return questions_; }

 private:
  const Json& answers_;
  Json questions_ = Json::array();
};

std::expected<EvaluationOutcome, std::string> evaluate(const EvaluationContext& context,
                                                       const std::string& line,
                                                       Fetchers* fetchers) {
  auto outcome = evaluate_request(context.config(), line);
  if (outcome) return *std::move(outcome);
  UnansweredLine unanswered{line, outcome.error().message(), {}};
  if (fetchers) unanswered.requests = external_requests(context, line, true).requests;
  if (unanswered.requests.empty()) return std::unexpected(unanswered.error);

  std::vector<std::optional<Json>> fetched;
  for (ExternalRequest request : unanswered.requests) {
    if (auto* weather = std::get_if<WeatherRequest>(&request); weather && needs_place(*weather)) {
      auto place = complete_with_place(*weather, fetchers->ask(place_question(*weather)));
      if (!place) return std::unexpected(place.error());
      request = *std::move(place);
    }
    fetched.push_back(fetchers->ask(request_to_json(request)));
  }
  return evaluate_with_fetched(context, unanswered, fetched);
}

Json answer(const std::string& line, const Json& options) {
  const EvaluationContext context = read_context(options);
  std::optional<Fetchers> fetchers;
  if (options.contains("fetch")) fetchers.emplace(options["fetch"]);
  auto outcome = evaluate(context, line, fetchers ? &*fetchers : nullptr);
  Json got;
  if (outcome) {
    got = {{"description", outcome->description},
           {"type", outcome->type},
           {"result", Json::parse(outcome->result.str())},
           {"metadata", Json::parse(outcome->metadata.str())},
           {"tokens", highlights_to_json(outcome->tokens)},
           {"json_prefix", outcome_to_json(line, *std::move(outcome))}};
  } else {
    got = {{"error", outcome.error()}};
  }
  if (fetchers) got["requests"] = fetchers->questions();
  return got;
}

bool matches(const Json& wanted, const Json& got) {
  if (wanted.is_number() && got.is_number()) {
    const double a = wanted, b = got;
    return std::abs(a - b) <= 1e-12 * std::max(1.0, std::abs(a));
  }
  if (wanted.is_object() && got.is_object()) {
    return std::ranges::all_of(wanted.items(), [&](const auto& member) {
      return got.contains(member.key()) && matches(member.value(), got[member.key()]);
    });
  }
  if (wanted.is_array() && got.is_array()) return std::ranges::equal(wanted, got, matches);
  return wanted == got;
}

bool agrees(const std::string& name, const Json& wanted, const Json& got) {
  if (name != "json_prefix") return matches(wanted, got);
  return got.get<std::string>().starts_with(wanted.get<std::string>());
}

/// What was wanted and what came instead, for each member that differs; empty when none does.
std::string differences(const Json& expect, const Json& got) {
  std::string report;
  for (const auto& [name, wanted] : expect.items()) {
    if (got.contains(name) && agrees(name, wanted, got[name])) continue;
    const std::string instead = got.contains(name)      ? name
                                : got.contains("error") ? "error"
                                                        : "description";
    report += "  wanted " + name + " " + wanted.dump() + "\n";
    report += "  got    " + instead + " " + got[instead].dump() + "\n";
    if (instead != name) break;
  }
  return report;
}

struct Tally {
  int passed = 0;
  int failed = 0;
};

void run_table(const std::string& file, const std::string& filter, Tally& tally) {
  std::ifstream rows(file);
  if (!rows) throw std::runtime_error(file + " cannot be read");
  std::string row;
  for (int number = 1; std::getline(rows, row); ++number) {
    if (row.empty()) continue;
    std::string input, report;
    try {
      const Json test = Json::parse(row);
      input = test.at("input");
      if (input.find(filter) == std::string::npos) continue;
      report = differences(test.at("expect"), answer(input, test.value("options", Json::object())));
    } catch (const std::exception& error) {
      report = std::string("  ") + error.what() + "\n";
    }
    ++(report.empty() ? tally.passed : tally.failed);
    if (!report.empty()) {
      std::cout << file << ":" << number << ": " << input << "\n" << report << std::flush;
    }
  }
}

int run(std::vector<std::string> arguments) {
  std::string filter;
  std::vector<std::string> files;
  for (std::string& argument : arguments) {
    (argument.ends_with(".jsonl") ? files.emplace_back() : filter) = std::move(argument);
  }
  if (files.empty()) {
    for (const auto& entry : std::filesystem::directory_iterator(CASES_DIRECTORY)) {
      if (entry.path().extension() == ".jsonl") files.push_back(entry.path());
    }
    std::ranges::sort(files);
  }
  Tally tally;
  for (const std::string& file : files) run_table(file, filter, tally);
  std::cout << tally.passed << " passed, " << tally.failed << " failed\n";
  return tally.failed == 0 ? 0 : 1;
}

}  // namespace
}  // namespace calculator

int main(int count, char** arguments) {
  try {
    return calculator::run({arguments + 1, arguments + count});
  } catch (const std::exception& error) {
    std::cerr << error.what() << "\n";
    return 2;
  }
}
