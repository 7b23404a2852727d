/*
 * Turns the JSON that the host fetched into one of the records of ProviderData, or into a single
 * error text. The type of the request picks the decoder; the JSON itself isn't asked what it is.
 * Records are described by field tables, which serve objects by key and arrays by position, so the
 * order of a table is part of the array format. Flights and stocks carry a status that decides
 * whether their fields are read at all. Faults go up through TRY as they are, and decoded puts the
 * name of the data in front of them at the end.
 */
#include "live/provider_data.h"

#include <utility>

#include "live/weather_record.h"
#include "text/json_record.h"
#include "value/calc_value.h"

namespace calculator {

// Takes a mode in two shapes: "transit" and {"transit":null} both give Transit. Names are compared
// exactly, so "Driving" is a fault.
template <>
struct JsonReader<TravelMode> {
  /// The name, or an object that has it as its only key.
  static JsonReading<TravelMode> read(const Json& value) {
    if (value.is_string()) return from_name(value.get_ref<const std::string&>());
    if (!value.is_object()) return invalid_type(value, "string or map");
    if (value.size() != 1) {
      return std::unexpected(JsonFault{"invalid value: map, expected map with a single key"});
    }
    // The size check above makes sure that there is a member here. Its name is judged before its
    // value, so an unknown name is what gets reported even when the value is wrong too.
    const auto member = value.begin();
    const TravelMode mode = TRY(from_name(member.key()));
    if (!member->is_null()) return invalid_type(*member, "unit");
    return mode;
  }

 private:
  static JsonReading<TravelMode> from_name(std::string_view name) {
    // The modes are written out here and again in the message below; a new mode has to be added in
    // both places, or its name is refused.
    for (const TravelMode mode : {TravelMode::Walking, TravelMode::Driving, TravelMode::Transit}) {
      if (travel_mode_name(mode) == name) return mode;
    }
    return std::unexpected(JsonFault{fmt::format(
        "unknown variant `{}`, expected one of `walking`, `driving`, `transit`", name)});
  }
};

template <>
struct JsonRecord<TravelTimeEstimate> {
  static constexpr std::string_view description = "struct TravelTimeEstimate";
  static constexpr auto fields = std::to_array<RecordField<TravelTimeEstimate>>({
      record_field<&TravelTimeEstimate::mode>("mode"),
      record_field<&TravelTimeEstimate::seconds>("seconds"),
  });
};

template <>
struct JsonRecord<TravelTimeData> {
  using enum WhenAbsent;
  static constexpr std::string_view description = "struct TravelTimeData";
  // The time zones may be left out of an object but not out of an array: [[]] fails with "invalid
  // length 1, expected struct TravelTimeData with 3 elements".
  static constexpr auto fields = std::to_array<RecordField<TravelTimeData>>({
      record_field<&TravelTimeData::estimates>("estimates"),
      record_field<&TravelTimeData::origin_time_zone>("originTimeZone", DefaultInObject),
      record_field<&TravelTimeData::destination_time_zone>("destinationTimeZone", DefaultInObject),
  });
};

template <>
struct JsonRecord<FetchedPlace> {
  using enum WhenAbsent;
  static constexpr std::string_view description = "struct PlaceData";
  // In an array the time zone comes before the coordinates: ["S",48.85,2,"UTC"] fails at 48.85,
  // where a string is due.
  static constexpr auto fields = std::to_array<RecordField<FetchedPlace>>({
      record_field<&FetchedPlace::name>("name"),
      record_field<&FetchedPlace::time_zone>("timeZone"),
      record_field<&FetchedPlace::latitude>("latitude", DefaultInObject),
      record_field<&FetchedPlace::longitude>("longitude", DefaultInObject),
  });
};

template <>
struct JsonRecord<HistoricalRateData> {
  static constexpr std::string_view description = "struct HistoricalCurrencyRateData";
  static constexpr auto fields = std::to_array<RecordField<HistoricalRateData>>({
      record_field<&HistoricalRateData::rate>("rate"),
  });
};

template <>
struct JsonRecord<StockExtended> {
  using enum WhenAbsent;
  static constexpr std::string_view description = "struct StockExtended";
  // Makes the fault for surplus elements name the expected number: "invalid length 4, expected 3
  // elements in sequence". Records without it say "expected fewer elements in array".
  static constexpr bool counts_elements = true;
  static constexpr auto fields = std::to_array<RecordField<StockExtended>>({
      record_field<&StockExtended::price>("price"),
      record_field<&StockExtended::time>("time", Default),
      record_field<&StockExtended::session>("session", Default),
  });
};

template <>
struct JsonRecord<StockQuote> {
  using enum WhenAbsent;
  // Used in the fault for a value that is neither object nor array, before any status is known;
  // the description below is for arrays that end too early.
  static constexpr std::string_view tagged = "internally tagged enum StockData";
  static constexpr std::string_view description = "struct variant StockData::Found";
  static constexpr bool counts_elements = true;
  // Positions count from after the status, so price is element 0 here but element 1 of the array
  // that was sent. Default also lets an array stop early: ["found",12,"USD"] is enough.
  static constexpr auto fields = std::to_array<RecordField<StockQuote>>({
      record_field<&StockQuote::price>("price"),
      record_field<&StockQuote::currency>("currency"),
      record_field<&StockQuote::symbol>("symbol", Default),
      record_field<&StockQuote::name>("name", Default),
      record_field<&StockQuote::exchange>("exchange", Default),
      record_field<&StockQuote::previous_close>("previousClose", Default),
      record_field<&StockQuote::time>("time", Default),
      record_field<&StockQuote::delayed>("delayed", Default),
      record_field<&StockQuote::extended>("extended", Default),
      record_field<&StockQuote::chart>("chart", Default),
  });
};

template <>
struct JsonRecord<Flight> {
  static constexpr std::string_view tagged = "internally tagged enum FlightData";
  static constexpr std::string_view description = "struct variant FlightData::Found";
  static constexpr bool counts_elements = true;
  static constexpr auto fields = std::to_array<RecordField<Flight>>({
      record_field<&Flight::route>("route"),
  });
};

namespace {

// True for "found" and false for "not-found". Any other text is a fault, so a misspelt status
// can't pass for a missing stock or flight.
JsonReading<bool> read_status(const Json& status) {
  if (!status.is_string()) return invalid_type(status, "variant identifier");
  const auto& text = status.get_ref<const std::string&>();
  if (text == "found") return true;
  if (text == "not-found") return false;
  return std::unexpected(
      JsonFault{fmt::format("unknown variant `{}`, expected `found` or `not-found`", text)});
}

template <class Record>
JsonReading<std::optional<Record>> read_tagged_object(const Json& object) {
  const auto status = object.find("status");
  if (status == object.end()) return missing_field("status");
  // Leaves before the other fields are looked at, so {"status":"not-found","price":[]} is accepted
  // despite its price.
  if (!TRY(read_status(*status))) return std::nullopt;
  return read_record_object<Record>(object);
}

template <class Record>
JsonReading<std::optional<Record>> read_tagged_array(std::span<const Json> elements) {
  if (elements.empty()) return missing_field("status");
  const bool found = TRY(read_status(elements.front()));
  const std::span<const Json> fields = elements.subspan(1);
  if (found) return read_record_array<Record>(fields);
  // Stricter than the object form: ["not-found",1] has one element left after the status and fails
  // with length 1 where 0 is expected.
  if (!fields.empty()) return invalid_length(fields.size(), element_count(0) + " in sequence");
  return std::nullopt;
}

/// A record with a status in front of its fields: "found", or "not-found" and no fields.
template <class Record>
JsonReading<std::optional<Record>> read_tagged(const Json& value) {
  if (value.is_object()) return read_tagged_object<Record>(value);
  if (value.is_array()) return read_tagged_array<Record>(value.get_ref<const Json::array_t&>());
  return invalid_type(value, JsonRecord<Record>::tagged);
}

// T has to be an alternative of ProviderData. For flights and stocks it is an optional, so
// "not-found" comes out as a success that holds an empty optional, not as an error.
template <class T>
std::expected<ProviderData, std::string> decoded(std::string_view kind, JsonReading<T> reading) {
  if (reading) return *std::move(reading);
  return std::unexpected(
      fmt::format("Invalid {} provider data: {}", kind, reading.error().message));
}

}  // namespace

std::expected<ProviderData, std::string> deserialize_provider_data(const ExternalRequest& request,
                                                                   const Json& fetched) {
  // Only the type of the request matters, not what it asks for. A new kind of request needs its
  // own lambda here, or the visit doesn't compile.
  return std::visit(
      Overloaded{
          [&](const TravelTimeRequest&) {
            return decoded("travel time", read_json<TravelTimeData>(fetched));
          },
          [&](const FlightRequest&) { return decoded("flight", read_tagged<Flight>(fetched)); },
          [&](const WeatherRequest&) { return decoded("weather", read_weather_data(fetched)); },
          [&](const PlaceRequest&) { return decoded("place", read_json<FetchedPlace>(fetched)); },
          [&](const HistoricalRateRequest&) {
            return decoded("historical currency", read_json<HistoricalRateData>(fetched));
          },
          [&](const StockRequest&) { return decoded("stock", read_tagged<StockQuote>(fetched)); },
      },
      request);
}

}  // namespace calculator
