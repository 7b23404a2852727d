// For maintainers: writes into the records of data/places/ where the places lie.
//
//   locate_places CITIES500_TXT AIRPORTS_JSON DATA_FOLDER
//
// Which places there are and what they are called is decided in the records. GeoNames tells the
// country, zone and coordinates of a city by its number there, OurAirports the coordinates of an
// airport by its code. README.md beside the records names where the two files come from.

#include <cmath>
#include <fstream>
#include <iostream>
#include <map>
#include <sstream>
#include <stdexcept>
#include <string>
#include <vector>

#include <fmt/format.h>
#include <nlohmann/json.hpp>

namespace {

using Json = nlohmann::ordered_json;

std::ifstream open(const std::string& path) {
  std::ifstream file(path);
  if (!file) throw std::runtime_error("cannot read " + path);
  return file;
}

/// The facts by GeoNames number. The file has a line a city and a tab between its 19 columns.
std::map<int, Json> read_cities(const std::string& path) {
  constexpr std::size_t kNumber = 0, kLatitude = 4, kLongitude = 5, kCountry = 8, kZone = 17;
  std::map<int, Json> cities;
  std::ifstream file = open(path);
  for (std::string line; std::getline(file, line);) {
    std::vector<std::string> cells;
    std::istringstream columns(line);
    for (std::string cell; std::getline(columns, cell, '\t');) cells.push_back(cell);
    cities[std::stoi(cells.at(kNumber))] = {{"country", cells.at(kCountry)},
                                            {"timeZone", cells.at(kZone)},
                                            {"latitude", std::stod(cells.at(kLatitude))},
                                            {"longitude", std::stod(cells.at(kLongitude))}};
  }
  return cities;
}

/// The facts by three-letter code.
std::map<std::string, Json> read_airports(const std::string& path) {
  const auto coordinate = [](const Json& text) {
    constexpr double kSteps = 1e5;  // a metre
    return std::round(std::stod(text.get<std::string>()) * kSteps) / kSteps;
  };
  std::map<std::string, Json> airports;
  for (const Json& airport : Json::parse(open(path))) {
    airports[airport.at("iata_code")] = {{"latitude", coordinate(airport.at("latitude_deg"))},
                                         {"longitude", coordinate(airport.at("longitude_deg"))}};
  }
  return airports;
}

std::string line_of(const Json& record) {
  std::string line;
  for (const auto& [key, value] : record.items()) {
    line += fmt::format(R"({}"{}": {})", line.empty() ? "{" : ", ", key, value.dump());
  }
  return line + "}";
}

/// Gives each record what is known under its `key`; the file keeps a record a line.
template <class Key>
void update(const std::string& path, const char* key, const std::map<Key, Json>& known) {
  Json records = Json::parse(open(path));
  std::string text;
  for (Json& record : records) {
    const auto facts = known.find(record.at(key).template get<Key>());
    if (facts == known.end()) throw std::runtime_error("unknown: " + record.dump());
    record.update(facts->second);
    text += fmt::format("{}{}", text.empty() ? "[\n" : ",\n", line_of(record));
  }
  std::ofstream file(path);
  file << text << "\n]\n";
  if (!file.flush()) throw std::runtime_error("cannot write " + path);
}

}  // namespace

int main(int count, char** arguments) {
  try {
    if (count != 4) throw std::runtime_error("needs two files and a folder, see its README");
    const std::string folder = arguments[3];
    update(folder + "/cities.json", "geonames", read_cities(arguments[1]));
    update(folder + "/airports.json", "code", read_airports(arguments[2]));
  } catch (const std::exception& error) {
    std::cerr << "locate_places: " << error.what() << '\n';
    return 1;
  }
}
