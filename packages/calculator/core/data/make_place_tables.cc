// Joins the records of data/places/ into the gazetteer's tables:
//
//   make_place_tables DATA_FOLDER OUTPUT_FOLDER
//
// places.inc has a row for each place, place_names.inc the names under which they are found, in
// byte order. README.md in the data folder describes the records.

#include <fstream>
#include <iostream>
#include <map>
#include <set>
#include <stdexcept>
#include <string>
#include <vector>

#include <fmt/format.h>
#include <nlohmann/json.hpp>

#include "places/place_name.h"

namespace calculator {
namespace {

using Json = nlohmann::json;

// Short names that mean something else in a calculation: "5pm in Tokyo" is not about Indiana, and
// "100 km in mi" not about Michigan.
const std::set<std::string> kCalculatorWords = {
    "and", "as", "ct", "day", "de", "for", "hi", "in", "mb",  "me",  "mi",  "min", "mo",  "mon",
    "ms",  "nl", "nm", "ns",  "nt", "ok",  "on", "or", "per", "sat", "sec", "sun", "the",
};

// The constructor does all the joining: it indexes countries and cities, then passes the records
// of each file through one of the add_ methods, which end in add(). That appends a row to places_
// and files the place's names under the number of that row. The numbers in names() therefore only
// fit the places() of the same object. The index maps point into countries_ and cities_, whose
// records must stay where they are.
class Gazetteer {
 public:
  explicit Gazetteer(const std::string& folder)
      : countries_(read(folder, "countries")), cities_(read(folder, "cities")) {
    for (const Json& country : countries_) {
      codes_.emplace(country.at("code"), &country);
      // A country is found by its aliases too. emplace keeps the first entry, so an alias that two
      // countries share belongs to the earlier one.
      for (const std::string& name : names_of(country)) country_names_.emplace(name, &country);
    }
    for (const Json& city : cities_) {
      // Airports and short names refer to a city by its identifier, so a second one would make
      // them ambiguous.
      if (!city_identifiers_.emplace(city.at("identifier"), &city).second) {
        throw std::runtime_error(fmt::format("two cities are {}", city["identifier"].dump()));
      }
    }
    // Of places with one name the first gets it: "ny" is the city, "georgia" the state.
    add_all(read(folder, "short_names"), &Gazetteer::add_short_name);
    add_all(read(folder, "states"), &Gazetteer::add_state);
    add_all(cities_, &Gazetteer::add_city);
    add_all(countries_, &Gazetteer::add_country);
    // An airport is only found by its code, and coming last the code gives way to any equal name
    // above.
    add_all(read(folder, "airports"), &Gazetteer::add_airport);
  }

  const std::string& places() const { return places_; }

  std::string names() const {
    std::string rows;
    // The map iterates in byte order of its keys, which gives the rows their order.
    for (const auto& [name, place] : names_) rows += fmt::format("{{\"{}\", {}}},\n", name, place);
    return rows;
  }

 private:
  struct Row {
    std::string name;
    // Copies the name unless a caller sets it. Members are initialized in order of declaration, so
    // this must stay below name.
    std::string display_name = name;
    std::string time_zone;
    std::string country_name = {};
    std::string country_code = {};
    std::string kind;
  };

  static Json read(const std::string& folder, const std::string& file) {
    std::ifstream stream(folder + "/" + file + ".json");
    if (!stream) throw std::runtime_error("cannot read " + file);
    return Json::parse(stream);
  }

  static std::vector<std::string> names_of(const Json& record) {
    std::vector<std::string> names = record.value("aliases", std::vector<std::string>());
    // The name goes before the aliases. It is required, while a record without aliases just has
    // none.
    names.insert(names.begin(), record.at("name"));
    return names;
  }

  static std::string country_label(const Json& country) {
    if (country["code"] == "US") return "USA";
    if (country["code"] == "GB") return "UK";
    return country["name"];
  }

  // Puts the record's text before the message of whatever fails in it, such as a lookup of an
  // unknown city.
  void add_all(const Json& records, void (Gazetteer::*add)(const Json& record)) {
    for (const Json& record : records) {
      try {
        (this->*add)(record);
      } catch (const std::exception& error) {
        throw std::runtime_error(fmt::format("{}: {}", record.dump(), error.what()));
      }
    }
  }

  // Callers without coordinates pass {}, which becomes a null value that contains no key, so both
  // columns read std::nullopt.
  void add(const Row& row, const Json& coordinates, const std::vector<std::string>& names) {
    const auto number = [&coordinates](const char* key) {
      return coordinates.contains(key) ? coordinates[key].dump() : "std::nullopt";
    };
    places_ += fmt::format(R"({{{}, {}, "{}", "{}", "{}", "{}", "{}", PlaceKind::{}}},)"
                           "\n",
                           number("latitude"), number("longitude"), row.name, row.display_name,
                           row.time_zone, row.country_name, row.country_code, row.kind);
    for (const std::string& name : names) {
      const std::string key = normalize_place_name(name);
      // A calculator word is dropped as a name, but its place keeps the row and its other names.
      // emplace leaves a name with the place that took it first.
      if (!kCalculatorWords.contains(key)) names_.emplace(key, count_);
    }
    // Comes after the names, because until here count_ is the index of the row just written: 0 for
    // the first.
    ++count_;
  }

  Row city_row(const Json& city, const std::string& name) const {
    // A city names its country by code, whereas states and short names use the country's name or
    // alias.
    const std::string code = city.at("country");
    return {.name = name,
            .display_name = city.at("name"),
            .time_zone = city.at("timeZone"),
            .country_name = country_label(*codes_.at(code)),
            .country_code = code,
            .kind = "City"};
  }

  void add_city(const Json& city) {
    std::vector<std::string> names = names_of(city);
    // The constructor has read this key with at(), so it exists, as [] on a const record requires.
    names.push_back(city["identifier"]);
    add(city_row(city, city["name"]), city, names);
  }

  /// A country without a zone only serves as the country of its cities.
  void add_country(const Json& country) {
    if (!country.contains("timeZone")) return;
    add({.name = country["name"],
         .display_name = country_label(country),
         .time_zone = country["timeZone"],
         .country_code = country["code"],
         .kind = "Country"},
        {}, names_of(country));
  }

  // A state is a row of kind Country with its country's label but no country code.
  void add_state(const Json& state) {
    add({.name = state.at("name"),
         .time_zone = state.at("timeZone"),
         .country_name = country_label(*country_names_.at(state.at("country"))),
         .kind = "Country"},
        {}, names_of(state));
  }

  void add_airport(const Json& airport) {
    // Zone and country come from the airport's city. The coordinates are the airport's own, as
    // add() gets its record.
    Row row = city_row(*city_identifiers_.at(airport.at("city")), airport.at("name"));
    // city_row() has put the city's name here.
    row.display_name = row.name;
    row.kind = "Airport";
    add(row, airport, {airport.at("code")});
  }

  // A short name gets a row of its own, with facts from the city or country it refers to. With
  // neither, it only stands for the time zone in its record.
  void add_short_name(const Json& record) {
    const std::string name = record.at("name");
    if (record.contains("city")) {
      const Json& city = *city_identifiers_.at(record["city"]);
      add(city_row(city, name), city, names_of(record));
    } else if (record.contains("country")) {
      const Json& country = *country_names_.at(record["country"]);
      add({.name = name,
           .display_name = country_label(country),
           .time_zone = country.at("timeZone"),
           .country_code = country["code"],
           .kind = "Country"},
          {}, names_of(record));
    } else {
      add({.name = name, .time_zone = record.at("timeZone"), .kind = "Plain"}, {},
          names_of(record));
    }
  }

  const Json countries_;
  const Json cities_;
  std::map<std::string, const Json*> codes_;
  std::map<std::string, const Json*> country_names_;
  std::map<std::string, const Json*> city_identifiers_;

  std::string places_;
  std::size_t count_ = 0;
  std::map<std::string, std::size_t> names_;
};

void write(const std::string& path, const std::string& text) {
  std::ofstream file(path);
  file << text;
  // Flushing first brings write errors to light here; the destructor would swallow them.
  if (!file.flush()) throw std::runtime_error("cannot write " + path);
}

}  // namespace
}  // namespace calculator

int main(int, char** arguments) {
  try {
    // All records are read and checked before the first file is opened for writing, so a bad
    // record leaves both tables as they were.
    const calculator::Gazetteer gazetteer(arguments[1]);
    const std::string folder = std::string(arguments[2]) + "/";
    calculator::write(folder + "places.inc", gazetteer.places());
    calculator::write(folder + "place_names.inc", gazetteer.names());
  } catch (const std::exception& error) {
    std::cerr << "place data: " << error.what() << '\n';
    return 1;
  }
}
